// Copies the embedded database into an empty PostgreSQL one; docs/operating.md tells more.
import { runForOperator } from './for-operator.mjs'

await runForOperator('copy-to-postgres.ts')
