// Reports, works, accounts and schools, beside a running server or without one; docs/operating.md tells more.
import { runForOperator } from './for-operator.mjs'

await runForOperator('type-command.ts')
