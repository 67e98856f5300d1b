/**
 * Loads the ladder view when it is first asked for, and gives its default export.
 */
export const fetchView = async () => (await import('#view/ladder/index.ts')).default
