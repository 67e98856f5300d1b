import type { Plugin } from 'vite'

/** The font, and where else browsers would look for it: at a stranger's, each time that a bad line has cost them ours. */
const FONT = /url\(["']?data:font\/woff2;[^,]*base64,([^"')]+)["']?\)[^;}]*/

/**
 * The component library's icons are a font inside its style sheet, a fifth of all that a first visit would wait for. As a
 * file beside the sheet it comes with the first icon that is shown.
 */
export function iconFont(): Plugin {
  return {
    name: 'icon-font',
    apply: 'build',
    enforce: 'post',
    generateBundle(_options, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type !== 'asset' || !file.fileName.endsWith('.css')) continue
        const sheet = String(file.source)
        const [address, content] = FONT.exec(sheet) ?? []
        if (!address || !content) continue
        const font = this.emitFile({ type: 'asset', name: 'icons.woff2', source: Buffer.from(content, 'base64') })
        file.source = sheet.replace(address, `url(/${this.getFileName(font)}) format("woff2")`)
      }
    },
  }
}
