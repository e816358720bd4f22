/** The headers of each table that was imported. Its rows name it by its place in this list. */
export type ImportedTables = readonly (readonly string[])[]

/** Empty where the file does not say. */
export function readImportedTables(value: unknown): ImportedTables {
  return Array.isArray(value) && value.every(isListOfTexts) ? value : []
}

function isListOfTexts(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((text) => typeof text === 'string')
}
