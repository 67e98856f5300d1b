import type { ViewPort } from '#view/bridge/view-link.ts'
import type { FrameEvents } from './commands.ts'

/** What the parts of a view tell the page. */
export interface PageLink<Events = FrameEvents> extends Pick<ViewPort<Events>, 'emit' | 'publish' | 'forget'> {
  /** For whoever looks into how the view is doing; no page depends on it. */
  status(key: string, value: string, ok?: boolean): void
}

export const linkTo = (port: ViewPort<FrameEvents>): PageLink => ({
  emit: (type, ...payload) => port.emit(type, ...payload),
  publish: (key, state) => port.publish(key, state),
  forget: (key) => port.forget(key),
  status: (key, value, ok = true) => port.emit('runtime.status', { key, value, ok }),
})

export const NOT_READY = 'editor runtime 尚未准备好'

/** The words of a failure, whatever was thrown. */
export function errorText(error: unknown): string {
  if (!error) return '未知错误'
  if (typeof error === 'string') return error
  return (error as { message?: string }).message || JSON.stringify(error)
}
