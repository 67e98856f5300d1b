/** The few forms of Markdown that our own texts use, as HTML: headings, lists, paragraphs and bold words. */
export const toHtml = (markdown: string): string =>
  markdown
    .trim()
    .split(/\n{2,}/)
    .map(toBlock)
    .join('\n')

function toBlock(block: string): string {
  const lines = block.split('\n').map(toInline)
  if (block.startsWith('- ')) return `<ul>${lines.map((line) => `<li>${line.slice(2)}</li>`).join('')}</ul>`
  const heading = /^(##?) (.*)$/.exec(lines.join(''))
  return heading ? `<h${heading[1]!.length}>${heading[2]}</h${heading[1]!.length}>` : `<p>${lines.join('')}</p>`
}

const toInline = (line: string) =>
  line.replace(/[&<>]/g, (char) => `&#${char.charCodeAt(0)};`).replace(/\*\*(.+?)\*\*/g, '<b>$1</b>')
