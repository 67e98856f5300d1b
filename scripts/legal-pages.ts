/*
 * Turns the texts of the agreement and the privacy policy into standalone HTML pages under fixed
 * addresses. One table pairs file names with texts, and the plugin walks it in both modes: the
 * development server renders a page anew at each request, while a build of the app emits each page
 * as an asset. Vite calls configResolved before the other hooks, which is how generateBundle knows
 * what kind of build it is in.
 */
import type { Plugin } from 'vite'
import { USER_AGREEMENT } from '../src/content/legal/agreement.ts'
import { operatorSection } from '../src/content/legal/operator.ts'
import { PRIVACY_POLICY } from '../src/content/legal/privacy.ts'
import { toHtml } from '../src/content/markdown.ts'

/** Kept for a start without a network. */
export const LEGAL_FILES = ['legal/agreement.html', 'legal/privacy.html'] as const
/**
 * Typed by LEGAL_FILES, so a name added there without a text here fails type checking.
 */
const PAGES: Record<(typeof LEGAL_FILES)[number], string> = {
  'legal/agreement.html': USER_AGREEMENT,
  'legal/privacy.html': PRIVACY_POLICY,
}

/**
 * The title comes from the first line that starts with "# "; a text without one throws here.
 */
const page = (text: string) => `<!doctype html>
<html lang="zh-CN">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <title>${/^# (.*)$/m.exec(text)![1]}</title>
    <style>
      body { max-width: 640px; margin: 0 auto; padding: 20px 20px 40px; color: #000; font: 15px/1.75 -apple-system, "PingFang SC", "Noto Sans SC", "Noto Sans CJK SC", "Microsoft YaHei", sans-serif; overflow-wrap: anywhere }
      h1 { margin: 0 0 16px; font-size: 22px }
      h2 { margin: 28px 0 8px; font-size: 17px }
      p, ul { margin: 8px 0 }
      ul { padding-left: 1.3em }
    </style>
  </head>
  <body>
${toHtml(text + operatorSection(process.env))}
  </body>
</html>
`

/** The agreement and the privacy policy as pages of the website: stores and people without the app read them there. */
export function legalPages(): Plugin {
  // Stays false in a server build, which therefore gets no pages.
  let isApp = false
  return {
    name: 'legal-pages',
    configResolved({ command, build }) {
      isApp = command === 'build' && !build.ssr
    },
    configureServer({ middlewares }) {
      for (const [file, text] of Object.entries(PAGES)) {
        middlewares.use(`/${file}`, (_request, response) => {
          response.setHeader('Content-Type', 'text/html')
          response.end(page(text))
        })
      }
    },
    generateBundle() {
      if (!isApp) return
      for (const [fileName, text] of Object.entries(PAGES))
        this.emitFile({ type: 'asset', fileName, source: page(text) })
    },
  }
}
