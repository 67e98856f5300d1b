import { toast } from '#kit/dialogs.ts'

/** Emoji, their joining signs, flags, and signs that only some phones know: the panel's font has none of them. */
const SPECIAL = /[\p{Emoji_Presentation}\p{Regional_Indicator}\p{Co}\p{Cc}]|\u200d|\ufe0f|\u20e3/u

/** False, with a word to the user, for a text that can't be shown everywhere. Only some fields have several lines. */
export function isPlainText(text: string, { lines = false } = {}): boolean {
  const plain = !SPECIAL.test(lines ? text.replace(/\r?\n/g, '') : text)
  if (!plain) toast('不支持emoji等特殊字符')
  return plain
}
