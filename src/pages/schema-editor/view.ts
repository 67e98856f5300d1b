/**
 * Loads the schematic view module on demand and gives its default export.
 */
export const fetchView = async () => (await import('#view/schematic/index.ts')).default
