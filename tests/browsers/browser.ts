import type { Page } from 'playwright-core'

/** What each of these browsers can do, however it is driven. Places are in CSS px. */
export interface Browser extends Pick<Page, 'evaluate'> {
  /** Loads the page anew. */
  open(url: string): Promise<unknown>
  tapAt(x: number, y: number): Promise<unknown>
  /** Into the field that has the focus. */
  type(text: string): Promise<unknown>
  /** What is seen, as a PNG. */
  look(): Promise<Buffer>
  close(): Promise<unknown>
}

/** Opens a page as large as a phone's. `packages` is the folder of what only these browsers need. */
export type OpenBrowser = (packages: string) => Promise<Browser>

export const SIZE = { width: 390, height: 844 }
