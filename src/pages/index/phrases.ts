import { type FunctionalComponent, h } from 'vue'

const words = new Intl.Segmenter('zh', { granularity: 'word' })

/**
 * Chinese has no spaces, so a browser breaks a line inside a word as soon as anywhere else. These are the parts between
 * which a short text may be broken: after a comma, or where one word of several characters meets the next.
 */
export function phrases(text: string): string[] {
  const parts: string[] = []
  let before = ''
  for (const { segment, isWordLike } of words.segment(text)) {
    const breaks = isWordLike && (/[\s\p{P}]$/u.test(before) || (before.length > 1 && segment.length > 1))
    if (breaks || !parts.length) parts.push(segment)
    else parts[parts.length - 1] += segment
    before = segment
  }
  return parts
}

/** A short text that breaks there only; what holds it is set to `word-break: keep-all`. */
export const Phrases: FunctionalComponent<{ text: string }> = ({ text }) =>
  phrases(text).flatMap((part) => [part, h('wbr')])
Phrases.props = ['text']
