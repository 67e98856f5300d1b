/*
 * Passes each message to one path runtime and posts its answers.
 */
import '#older-browsers.ts'
import { createPathWorkerRuntime } from './path-runtime.ts'

const runtime = createPathWorkerRuntime((answer) => postMessage(answer))
addEventListener('message', ({ data }) => runtime.handleMessage(data))
