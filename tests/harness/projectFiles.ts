import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createEmptyProject } from '@/core/document/fillDefaults'
import type { Project } from '@/core/document/records'

/** Writes a project whose sheet has one column with these cells, and answers its path. */
export function writeProject(
  folder: string,
  fileName: string,
  cells: string[],
  more: Record<string, unknown> = {},
): string {
  const project = createEmptyProject()
  const sheet: Project['sheet'] = {
    ...project.sheet,
    columns: [{ key: 'A', name: '品名', width: 120, isBlank: false }],
    rows: cells.map((cell, index) => ({ id: `row_${index}`, checked: true, cells: [cell] })),
  }
  const path = join(folder, fileName)
  writeFileSync(path, JSON.stringify({ ...project, sheet, ...more }))
  return path
}

export function readProject(path: string): Project & Record<string, unknown> {
  return JSON.parse(readFileSync(path, 'utf8'))
}

export function cellsOf(path: string): (string | undefined)[] {
  return readProject(path).sheet.rows.map(({ cells }) => cells[0])
}
