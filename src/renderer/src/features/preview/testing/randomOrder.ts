import type {
  ElementSource,
  ElementType,
  LabelElement,
  LookupSource,
  Project,
  SerialSource,
  SourceAffixes,
} from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'
import type { Random } from '@/testing/seededRandom'

const NAMES = ['', ' ', '1290', '羽绒服', '长'.repeat(90), '羊毛 90 %\n羊绒 10 %\n'] as const
const CODES = ['', 'SKU-1', '690'] as const
const QUANTITIES = ['', '0', '1', '2', '07', '3 ', '１', '-1', '1.5', 'x'] as const

/** Rows, templates and a print range as users leave them behind, also damaged ones. */
export function randomOrder(random: Random): Project {
  const { below, pick, some } = random
  const rows = some(9, () => [pick(NAMES), pick(CODES), pick(QUANTITIES)])
  const project = orderProject(rows, ['吊牌', '合格证', '洗标'].slice(0, 1 + below(3)))
  const papers = 1 + below(2)
  for (const template of project.templates) {
    template.label = { ...project.label, height: 30 + 5 * below(papers), cols: 1 + below(papers) }
    template.elements = some(6, () => randomElement(random))
  }
  for (const row of project.sheet.rows) row.checked = below(4) > 0
  return {
    ...project,
    label: project.templates[0]?.label ?? project.label,
    printConfig: {
      ...project.printConfig,
      qtyColumnKey: pick(['C', 'C', 'C', null, 'Z']),
      rangeMode: pick(['checked', 'all', 'rows']),
      rangeStart: 2 + below(4),
      rangeEnd: 2 + below(9),
      serialContinuation: {
        enabled: below(2) === 0,
        nextPieceIndex: below(9),
        nextRowIndex: below(9),
      },
    },
  }
}

function randomElement(random: Random): LabelElement {
  const { pick, below } = random
  const type = pick<ElementType>([
    'text',
    'field',
    'field',
    'field',
    'barcode',
    'qrcode',
    'rect',
    'line',
  ])
  const width = type === 'barcode' ? 46 : 4 + below(40)
  const height = type === 'qrcode' ? width : 4 + below(24)
  const columnBinding = { columnKey: 'B', columnName: '条码' }
  const place = { x: below(20), y: below(15) }
  const element = newElement(type, place, { width, height, columnBinding }, [])
  const takesAnySource = type === 'text' || type === 'field'
  return takesAnySource ? { ...element, source: randomSource(random) } : element
}

function randomSource({ pick, below }: Random): ElementSource {
  const column = {
    columnKey: pick(['A', 'B', 'C', 'D']),
    columnName: pick(['品名', '条码', '数量', '没有']),
  }
  const source = {
    ...column,
    prefix: pick(['', '№ ']),
    suffix: pick(['', ' 元']),
    emptyBehavior: pick<SourceAffixes['emptyBehavior']>(['blank', 'hide', 'placeholder']),
  }
  const increment = pick<SerialSource['increment']>(['piece', 'row'])
  const fallback = pick<LookupSource['fallback']>(['original', 'blank', 'mark'])
  return pick<ElementSource>([
    { ...source, mode: 'static', value: pick(NAMES) },
    { ...source, mode: 'column' },
    { ...source, mode: 'price', decimals: below(3), thousandsSeparator: true },
    { ...source, mode: 'lookup', mapping: { 690: '六九〇' }, fallback },
    { ...source, mode: 'date', format: 'YYYY-MM-DD', offsetDays: below(40) },
    { ...source, mode: 'batch', value: '批次' },
    { ...source, mode: 'serial', start: 1, step: 2, padLength: 3, increment },
    { ...source, mode: 'serial', start: 1, step: 2, padLength: 3, increment },
    {
      ...source,
      mode: 'concat',
      parts: [
        { kind: 'text', value: '#' },
        { kind: 'column', ...column },
      ],
    },
  ])
}
