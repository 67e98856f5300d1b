import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import type { CheckContext } from './context.ts'
import type { CheckIssue } from './issue.ts'

/** An issue as its rule makes it; the engine numbers it and offers what can be done. */
export type Finding = Omit<CheckIssue, 'id' | 'actions'> & Partial<Pick<CheckIssue, 'actions'>>

export type Rule = (context: CheckContext) => Iterable<Finding>

type Words = Pick<Finding, 'severity' | 'title' | 'detail' | 'suggestedAction'>

/** A finding about one symbol; its title begins with the symbol's name. */
export const about = (symbol: SchemaSymbol, category: string, { title, ...words }: Words): Finding => ({
  ...words,
  category,
  title: `${displayNameOf(symbol)} ${title}`,
  symbolId: symbol.id,
  ...(symbol.deviceId && { deviceId: symbol.deviceId }),
})
