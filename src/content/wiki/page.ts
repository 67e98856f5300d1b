/** What the study page of a component tells. Each field becomes a section, in this order. */
export interface ComponentPage {
  purpose: string
  principle: string
  /** Terminals as they are marked on the panel, several with a space between, and what belongs on them. */
  terminals: readonly (readonly [marks: string, use: string])[]
  wiring: string
  faults: readonly string[]
  cautions: readonly string[]
}

export type ComponentPages = Readonly<Record<string, ComponentPage>>

/** The page in the Markdown that `toHtml` knows. */
export const toMarkdown = (page: ComponentPage): string =>
  [
    ['用途', page.purpose],
    ['工作原理', page.principle],
    ['接线端子', list(page.terminals.map(([marks, use]) => `**${marks.replaceAll(' ', '、')}**：${use}`))],
    ['接线方法', page.wiring],
    ['常见故障', list(page.faults)],
    ['注意事项', list(page.cautions)],
  ]
    .map(([heading, text]) => `## ${heading}\n\n${text}`)
    .join('\n\n')

const list = (lines: readonly string[]) => lines.map((line) => `- ${line}`).join('\n')
