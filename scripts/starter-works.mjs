// Draws the works that every square begins with anew: after a change of their texts, or of how the editors draw.
import { runWithApp } from './run-with-app.mjs'

await runWithApp('tests/starter-works.ts')
