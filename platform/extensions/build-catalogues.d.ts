/**
 * Returns the generated modules' text by file name, without writing anything.
 */
export function buildCatalogues(): Record<string, string>;
