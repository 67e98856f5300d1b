/** What there is to know about a component, in Markdown, by the device's type ("AcContactorSprite"). */
export const WIKI: Readonly<Record<string, string>> = {}
