// Runs inside the app's page: counts its frames while a finger from outside turns a knob.
import { frames } from './frames.ts'

Object.assign(window, { bench: { frames: (count: number) => frames(() => {}, count) } })
