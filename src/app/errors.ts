import type { App } from 'vue'
import { toast } from '#kit/dialogs.ts'

const TOAST_MS = 4000

/** An error in a page is logged and told; the app goes on. */
export function handleErrors(app: App) {
  app.config.errorHandler = (error, _component, info) => report(error, info)
  addEventListener('error', (event) => event.error && report(event.error, 'window'))
}

function report(error: unknown, info: string) {
  console.error('[app-ui-error]', info, error)
  toast((error as Error | null)?.message || String(error), { duration: TOAST_MS })
}
