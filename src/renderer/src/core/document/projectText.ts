import type { Project, SheetData } from './records'

/**
 * What `JSON.stringify` gives. For tens of thousands of rows at once that takes many times as long
 * as row by row, and the page stands still meanwhile.
 */
export function projectText(project: Project): string {
  return recordText(project, (key, value) =>
    key === 'sheet' ? sheetText(project.sheet) : JSON.stringify(value),
  )
}

function sheetText(sheet: SheetData): string {
  return recordText(sheet, (key, value) =>
    key === 'rows' ? rowsText(sheet.rows) : JSON.stringify(value),
  )
}

/** Appending copies nothing yet, as joining would. */
function rowsText(rows: SheetData['rows']): string {
  let text = ''
  for (const row of rows) text += `${text && ','}${JSON.stringify(row)}`
  return `[${text}]`
}

function recordText(record: object, textOf: (key: string, value: unknown) => string): string {
  let text = ''
  for (const [key, value] of Object.entries(record)) {
    if (value !== undefined) text += `${text && ','}${JSON.stringify(key)}:${textOf(key, value)}`
  }
  return `{${text}}`
}
