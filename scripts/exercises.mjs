// Makes scenes and pictures of exercises: of those whose keys are given, else of all. After a change of their texts, or of
// how the editors draw.
import { runWithApp } from './run-with-app.mjs'

await runWithApp('tests/exercises.ts')
