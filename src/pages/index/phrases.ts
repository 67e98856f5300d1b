import { type FunctionalComponent, h } from 'vue'

/**
 * A short text whose lines may break at its "|" marks and after a comma. Chinese has no spaces, so a browser left alone
 * breaks inside words. What holds the text is set to `word-break: keep-all`.
 */
export const Phrases: FunctionalComponent<{ text: string }> = ({ text }) =>
  text.split('|').flatMap((part) => [part, h('wbr')])
Phrases.props = ['text']
