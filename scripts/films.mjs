// Films the solutions of exercises: of those whose keys are given, else of all. After a change of what they show. Needs ffmpeg.
import { runWithApp } from './run-with-app.mjs'

await runWithApp('tests/films.ts')
