// Films the solutions of exercises and the home page's guide: those whose keys are given (the guide's is "guide"), else all.
// After a change of what they show. Needs ffmpeg.
import { runWithApp } from './run-with-app.mjs'

await runWithApp('tests/films.ts')
