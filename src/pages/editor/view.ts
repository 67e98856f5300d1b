/**
 * Imports the wiring view on demand and resolves to its default export.
 */
export const fetchView = async () => (await import('#view/wiring/index.ts')).default
