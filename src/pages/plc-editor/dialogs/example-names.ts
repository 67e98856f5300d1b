/** A ready-made program's name without the family of its PLC, which stands in brackets at the end. */
export const withoutFamily = (name: string) => name.replace(/\s*\([^()]*\)$/, '')

/** The name that a program is offered to be saved under: the family goes where there is no room for it. */
export const titleFor = (name: string, most: number) => (name.length > most ? withoutFamily(name).slice(0, most) : name)
