import { indexToColumnKey } from '@/core/document/columnKeys'
import { parseProject, serializeProject } from '@/core/document/parseProject'
import { validateProjectForSave } from '@/core/document/validateProject'
import { atMost, median, type BenchResult } from './benchResult'

const ROWS = 20_000
const COLUMNS = 20
const TEMPLATES = 10
const ELEMENTS = 30
const ROUNDS = 9
const LIMIT = 4

/** Opening and saving a large project, against bare JSON that reads and writes the same text. */
export async function benchDocument(): Promise<BenchResult[]> {
  const text = serializeProject(parseProject(JSON.stringify(largeProject())).project)
  const ratios: number[] = []
  // Both halves of a round run next to each other, so that a busy computer slows both.
  for (let round = 0; round < ROUNDS; round++) {
    const bareMs = durationMs(() => JSON.stringify(JSON.parse(text), null, 2))
    const documentMs = durationMs(() => {
      const { project } = parseProject(text)
      if (!validateProjectForSave(project).ok) throw new Error('the measured project is invalid')
      return serializeProject(project)
    })
    ratios.push(documentMs / bareMs)
  }
  const name = 'project of 20,000 rows: parse, check and write against bare JSON of the same text'
  return [atMost(name, median(ratios), '×', LIMIT)]
}

function durationMs(work: () => string): number {
  const start = performance.now()
  work()
  return performance.now() - start
}

function largeProject() {
  const columns = list(COLUMNS, (index) => ({ key: indexToColumnKey(index), name: `列${index}` }))
  const rows = list(ROWS, (row) => ({
    id: `row_${row}`,
    checked: row % 2 === 0,
    cells: list(COLUMNS, (column) => (column === 0 ? `SKU-${row}` : `${column * row}`)),
  }))
  const templates = list(TEMPLATES, (template) => ({
    id: `template_${template}`,
    elements: list(ELEMENTS, (element) => elementOf(element)),
  }))
  return { sheet: { columns, rows }, templates, activeTemplateId: 'template_0' }
}

function elementOf(index: number) {
  const types = ['text', 'field', 'barcode', 'qrcode', 'rect', 'line']
  return {
    id: `element_${index}`,
    type: types[index % types.length],
    x: index,
    y: index,
    source: { mode: 'column', columnKey: 'A', columnName: '列0' },
  }
}

function list<T>(length: number, create: (index: number) => T): T[] {
  return Array.from({ length }, (_, index) => create(index))
}
