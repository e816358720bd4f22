import { createHash } from 'node:crypto'
import { isRecord } from '@/core/document/jsonRecord'
import { sha256Of } from '@main/services/files/digest'

interface ProjectFingerprint {
  templates: string
  /** Leaves out the quantities, which a print operator may change. */
  sheet: string
}

/** What the office published, to hold a working copy against. */
export interface SharedReference extends ProjectFingerprint {
  qtyColumnKey: string | null
}

/** Null for what has not the shape of a project. */
export function projectFingerprint(
  project: unknown,
  qtyColumnKey: string | null,
): ProjectFingerprint | null {
  if (!isRecord(project) || !Array.isArray(project.templates) || !isRecord(project.sheet))
    return null
  const { columns, rows } = project.sheet
  if (!Array.isArray(columns) || !Array.isArray(rows)) return null
  const sheet = sheetDigest(columns, rows, qtyColumnKey)
  return sheet ? { templates: sha256Of(stableStringify(project.templates)), sheet } : null
}

function sheetDigest(columns: unknown[], rows: unknown[], qtyColumnKey: string | null) {
  const heads = columns.map((column) =>
    isRecord(column) ? [textOf(column.key), textOf(column.name)] : ['', ''],
  )
  const qtyIndex = heads.findIndex(([key]) => key === qtyColumnKey)
  const hash = createHash('sha256').update(`${JSON.stringify(heads)}\n`)
  for (const row of rows) {
    if (!isRecord(row) || !Array.isArray(row.cells)) return null
    const cells = row.cells.filter((_, index) => index !== qtyIndex).map(textOf)
    hash.update(`${JSON.stringify([textOf(row.id), cells])}\n`)
  }
  return hash.digest('hex')
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : String(value ?? '')
}

/** Equal values give equal texts, in whatever order their members were set. */
function stableStringify(value: unknown): string {
  if (Array.isArray(value)) return `[${Array.from(value, stableStringify).join(',')}]`
  if (!isRecord(value)) return JSON.stringify(value) ?? 'null'
  const members = Object.keys(value)
    .filter((key) => value[key] !== undefined)
    .toSorted()
    .map((key) => `${JSON.stringify(key)}:${stableStringify(value[key])}`)
  return `{${members.join(',')}}`
}
