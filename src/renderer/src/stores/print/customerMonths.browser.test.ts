import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { scene } from '@/config/scene'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { LABEL_DEFAULTS, type LabelElement, type LabelLayout } from '@/core/document/records'
import { seededRandom, type Random } from '@/testing/seededRandom'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useBindingCheck } from '../template/useBindingCheck'
import { useDirectPrint } from './directPrint'
import { usePrintStore } from './printStore'
import { customerWorkbooks, QUANTITY, type Article } from './testing/customerWorkbooks'
import { openPrintingPage } from './testing/openPrintingPage'
import { seenLabels } from './testing/seenLabels'

// Hundreds by hand: VITE_SEEDS=1-300 VELMORA_BRAND=norlune npm test -- customerMonths
const [firstSeed = 1, lastSeed = firstSeed] = (import.meta.env.VITE_SEEDS ?? '1-3')
  .split('-')
  .map(Number)
const SEEDS = Array.from({ length: lastSeed - firstSeed + 1 }, (_, index) => firstSeed + index)
const STEPS = 16

const PREFERENCES = {
  keepPrintLogs: false,
  autoClearQtyAfterPrint: false,
  printBatchSize: 1000,
  printMethod: 'tspl',
}

/** What an element was designed to say. */
interface Design {
  readonly prefix: string
  /** Null for a field that nobody has bound. */
  readonly header: string | null
  readonly isUpc: boolean
}

type Page = Awaited<ReturnType<typeof openPrintingPage>>

interface Month {
  readonly page: Page
  readonly random: Random
  readonly note: (step: string) => void
  readonly nextWorkbook: ReturnType<typeof customerWorkbooks>
  /** Of the workbook that the user looks at while he designs. */
  headers: readonly string[]
  articles: readonly Article[]
  /** The articles before each step of the sheet. */
  readonly before: (readonly Article[])[]
  /** By the names of elements, which their copies keep. */
  readonly designs: Map<string, Design>
}

type Step = (month: Month) => void | Promise<void>

const STEPS_OF_A_MONTH: readonly [Step, ...Step[]] = [
  (month) => importWorkbook(month, 'overwrite'),
  (month) => importWorkbook(month, 'overwrite'),
  (month) => importWorkbook(month, 'append'),
  (month) => importWorkbook(month, 'append'),
  undoInSheet,
  editCell,
  design,
  resize,
  copyElements,
  importTemplate,
  chooseTemplates,
  chooseTemplates,
  undoResize,
  reopen,
]

it.each(SEEDS)(
  'labels say what their designs and the workbooks of several customers say, or a start asks (seed %i)',
  async (seed) => {
    const trail: string[] = []
    const random = seededRandom(seed)
    const page = await openPrintingPage(createEmptyProject(), PREFERENCES)
    const scope = effectScope()
    const [sheet, templates] = [useSheetStore(), useTemplateStore()]
    const elements = () => templates.activeTemplate?.elements ?? []
    scope.run(() => useBindingCheck({ elements, columns: () => sheet.columns }))
    onTestFinished(({ task }) => {
      scope.stop()
      if (task.result?.state === 'fail') console.error(trail.join('\n'))
    })
    const month: Month = {
      page,
      random,
      note: (step) => trail.push(step),
      nextWorkbook: customerWorkbooks(random),
      headers: [],
      articles: [],
      before: [],
      designs: new Map(),
    }
    importWorkbook(month, 'overwrite')
    design(month)
    await print(month)
    for (let step = 0; step < STEPS; step++) {
      await random.pick(STEPS_OF_A_MONTH)(month)
      await print(month)
    }
  },
)

function importWorkbook(month: Month, mode: 'append' | 'overwrite'): void {
  const { headers, articles } = month.nextWorkbook()
  month.note(`${mode} ${JSON.stringify(articles)}`)
  const rows = articles.map(({ texts }) => headers.map((header) => texts[header]))
  useSheetStore().importRows(mode, headers, rows)
  month.headers = headers
  changeArticles(month, mode === 'overwrite' ? articles : [...month.articles, ...articles])
}

function changeArticles(month: Month, articles: readonly Article[]): void {
  month.before.push(month.articles)
  month.articles = articles
}

function undoInSheet(month: Month): void {
  // Without its first workbook a sheet prints nothing.
  const before = month.before.length > 1 && month.before.pop()
  if (!before) return
  month.note('undo in the sheet')
  void useSheetStore().undo()
  month.articles = before
}

function editCell(month: Month): void {
  const { random, articles } = month
  const sheet = useSheetStore()
  const [row, column] = [random.below(articles.length), random.below(sheet.columns.length)]
  const header = sheet.columns[column]?.name ?? ''
  const article = articles[row]
  if (!article?.texts[header] || header === QUANTITY || header.includes('码')) return
  const text = random.pick(['', '改过', '改过的内容比标签还要长得多 ABCDEFG'] as const)
  month.note(`edit ${header} of article ${row}: ${text}`)
  if (!sheet.setCell(row, column, text)) return
  const edited = { ...article, texts: { ...article.texts, [header]: text } }
  changeArticles(month, articles.with(row, edited))
}

function someLabel({ below }: Random): LabelLayout {
  const [width, height] = [40 + 5 * below(5), 30 + 5 * below(5)]
  return { ...LABEL_DEFAULTS, rowGap: 2, width, height, cols: width <= 45 ? 1 + below(2) : 1 }
}

/** One element below the other, as far as the label goes. */
function design(month: Month): void {
  const { random, designs } = month
  const templates = useTemplateStore()
  const label = someLabel(random)
  month.note(`design ${label.width} × ${label.height}: ${month.headers.join(' ')}`)
  templates.createTemplate(`模板 ${designs.size}`, label)
  let y = 1
  for (const header of month.headers) {
    if (header === QUANTITY || random.below(4) === 0) continue
    const isCode = header.startsWith('条')
    const isUpc = isCode && label.width >= 50 && month.articles.at(-1)?.upc !== null
    const height = isUpc ? 24 : isCode ? 14 : 5
    if (y + height > label.height) continue
    const made = {
      prefix: header.includes('价') ? '¥' : '',
      header: random.below(15) === 0 ? null : header,
      isUpc,
    }
    const name = `${header} ${designs.size}`
    designs.set(name, made)
    addElement(month, name, made, { y, width: label.width - 2, height })
    y += height + 0.5
  }
}

function addElement(
  { random }: Month,
  name: string,
  { prefix, header, isUpc }: Design,
  { y, ...size }: Record<'y' | 'width' | 'height', number>,
): void {
  const templates = useTemplateStore()
  const column = useSheetStore().columns.find((each) => each.name === header)
  const columnBinding = { columnKey: column?.key ?? '', columnName: column?.name ?? '' }
  const isCode = name.startsWith('条')
  templates.addElement(isCode ? 'barcode' : 'field', 1, y, { name, ...size, columnBinding })
  const id = templates.activeTemplate?.elements.at(-1)?.id ?? ''
  if (isUpc) templates.updateElement(id, { barcode: { symbology: 'upca' } })
  if (isCode) return
  templates.updateElement(id, {
    source: { prefix },
    text: {
      align: random.pick(['left', 'center', 'right'] as const),
      overflow: random.pick(['shrink', 'ellipsis'] as const),
      fontSize: 8 + random.below(3),
    },
  })
}

function resize({ random, note }: Month): void {
  const label = someLabel(random)
  note(`resize to ${label.width} × ${label.height}`)
  useTemplateStore().setActiveTemplateLabel(label)
}

function undoResize({ note }: Month): void {
  const { history, undo } = useTemplateStore()
  const step = history.commands()[history.length - 1]
  if (step?.label !== scene.paperDialog.title) return
  note('undo in the designer')
  undo()
}

function copyElements({ random, note }: Month): void {
  const templates = useTemplateStore()
  const copied = templates.activeTemplate?.elements ?? []
  const label = someLabel(random)
  note(`copy to ${label.width} × ${label.height}`)
  templates.createTemplate('复制', label)
  templates.pasteElements(copied, 0)
}

function importTemplate({ random, note }: Month): void {
  const templates = useTemplateStore()
  const text = templates.exportActiveTemplate(someLabel(random), '1')
  if (text === null) return
  const label = someLabel(random)
  const choice = random.pick(['current', 'imported'] as const)
  note(`by file, ${choice} ${label.width} × ${label.height}`)
  const file = templates.inspectTemplateImport(text, label, useSheetStore().columns)
  templates.importTemplate(file, choice)
}

function chooseTemplates({ random, note }: Month): void {
  const { templates, setActiveTemplate } = useTemplateStore()
  const chosen = [0, 0].flatMap(() => random.pick(templates) ?? [])
  const selected = random.below(3) === 0 ? chosen : []
  note(`choose ${(selected.length > 0 ? selected : [chosen[0]]).map((each) => each?.name).join()}`)
  setActiveTemplate(chosen[0]?.id ?? '')
  usePrintStore().setSelectedTemplateIds(selected.map(({ id }) => id))
}

async function reopen({ page, note, before, articles }: Month): Promise<void> {
  const { selectedTemplateIds, setSelectedTemplateIds } = usePrintStore()
  note('reopen')
  await page.open(page.project.snapshot())
  setSelectedTemplateIds(selectedTemplateIds)
  // No undo leads back beyond it.
  before.splice(0, Infinity, articles)
}

/** Null where no start is possible. One that asks nothing prints. */
async function ask() {
  const direct = useDirectPrint()
  void direct.start()
  await vi.waitUntil(() => !direct.starting, { timeout: 20_000, interval: 2 })
  return direct.feedback === null ? direct.closeQuestion() : null
}

async function print(month: Month): Promise<void> {
  const { batches, batch } = month.page
  const [direct, templates] = [useDirectPrint(), usePrintStore().selectedTemplates]
  if (templates.some(({ elements }) => elements.length === 0)) return
  const jobIndex = batches.length
  // What was accepted before would not be asked again.
  localStorage.clear()
  const asked = await ask()
  month.note(`  refused: ${direct.feedback}`)
  if (asked === null) return
  if (asked.length > 0 && month.random.below(3) === 0) {
    await reopen(month)
    expect(await ask()).toEqual(asked)
  }
  const question = asked.map(({ text }) => text).join('\n')
  month.note(`  asked: ${question}`)
  if (asked.length > 0) void direct.start(asked)
  const sent = await batch(jobIndex)
  const labels = await seenLabels(sent.html, sent.copies)
  await sent.answer()

  const planned = month.articles.flatMap((article) =>
    templates.flatMap(({ elements }) =>
      Array.from({ length: Number(article.texts[QUANTITY]) }, () => ({ article, elements })),
    ),
  )
  expect(labels).toHaveLength(planned.length)
  const isNamed = (name: string) =>
    // Of many cuts only the first are named.
    question.includes(`「${name}」`) || question.includes('另外还有')
  const wrong = planned.flatMap(({ article, elements }, index) => {
    const seen = labels[index] ?? []
    const wanted = elements
      .map((element) => ({ name: element.name, text: textOf(month, element, article) }))
      .filter(({ name }) => !isNamed(name))
    const missing = wanted.filter(({ text }) => !['', ...seen].some((each) => shows(each, text)))
    const isExplained = (each: string) =>
      each === '' || wanted.some(({ text }) => shows(each, text)) || wanted.length < elements.length
    return [...missing, ...seen.filter((each) => !isExplained(each))].map((what) => ({
      what,
      seen,
    }))
  })
  expect(wrong).toEqual([])
}

/** The design may cut a text short. */
function shows(seen: string, text: string): boolean {
  return seen === text || (seen.endsWith('…') && text.startsWith(seen.slice(0, -1)))
}

/** Empty also where the article's workbook has no such column. */
function textOf({ designs }: Month, { name }: LabelElement, { texts, upc }: Article) {
  const { prefix, header, isUpc } = designOf(designs, name)
  const text = (header !== null && texts[header]) || ''
  return text === '' ? '' : ((isUpc && upc) || prefix + text).replaceAll(/\s/g, '')
}

function designOf(designs: Month['designs'], name: string): Design {
  const found = designs.get(name)
  if (!found) throw new Error(`Nobody has designed ${name}.`)
  return found
}
