import type { PlannedStart } from '@bridge/records'
import { brand } from '@brands/registry'
import { scene } from '@/config/scene'
import { columnsRead } from '@/core/document/columnBinding'
import type { LabelElement } from '@/core/document/records'
import type { LabelSource } from '@/core/printJobs/labelSource'
import type { LabelPlan } from '@/core/printJobs/planLabels'
import {
  bindingIssues,
  checkBindings,
  unboundElements,
  type BindingIssue,
} from '@/core/templates/bindingCheck'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { showElement } from '../template/showElement'
import type { IsNew } from './acceptedFacts'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

const texts = scene.startConcerns

/** A column that labels print is not there, or another one stands in its place. */
export function missingColumns(
  { source }: PlannedStart,
  { layout }: LabelPlan,
  isNew: IsNew,
): StartConcern | null {
  const { isPrinterMode } = usePrinterPolicyStore()
  const found = findMissing(layout.templates, source).filter(({ elementId, wanted, instead }) =>
    isNew('missing-column', elementId, wanted, instead),
  )
  const [first] = found
  if (!first) return null
  const lines = found.map(({ text }) => text)
  const advice = found.every(({ isUnbound }) => isUnbound) ? texts.chooseAdvice : texts.bindAdvice
  return {
    id: 'missing-columns',
    text: [...lines, isPrinterMode ? texts.officeAdvice : advice].join('\n'),
    actions: isPrinterMode
      ? []
      : [
          {
            text: scene.bindingCheck.showSource,
            run: () => showElement(first.elementId, 'dataSource'),
          },
        ],
  }
}

/** The columns that the labels of the open templates print and an imported table does not have. */
export function columnsLacking(importedNames: readonly (string | undefined)[]): string[] {
  const imported = new Set(importedNames.map((name) => name?.trim()))
  const elements = usePrintStore().selectedTemplates.flatMap((template) => template.elements)
  const printed = elements
    // Elements of a kind that only newer versions know may have no source.
    .filter(({ visible, source }: Partial<LabelElement>) => visible && source)
    .flatMap(({ source }) => columnsRead(source))
    .map(({ columnName }) => columnName.trim())
  return [...new Set(printed)].filter((name) => name !== '' && !imported.has(name))
}

function findMissing(templates: LabelPlan['layout']['templates'], source: LabelSource) {
  const printed = templates.flatMap(({ elements }) => elements).filter(({ visible }) => visible)
  const unbound = unboundElements(printed)
  const others = printed.filter((element) => !unbound.includes(element))
  const issues = bindingIssues(checkBindings(others, source.columns), others)
  return [
    ...unbound.map(({ id: elementId, name }) => {
      const text = texts.columnUnbound(name)
      return { elementId, text, isUnbound: true, wanted: '', instead: '' }
    }),
    ...issues.map((issue) => {
      const index = source.columns.findIndex(({ key }) => key === issue.result.resolvedColumnKey)
      return {
        elementId: issue.elementId,
        text: tellIssue(issue, index, source),
        isUnbound: false,
        wanted: issue.columnName,
        instead: source.columns[index]?.name ?? '',
      }
    }),
  ]
}

function tellIssue(
  { elementName, columnKey, columnName }: BindingIssue,
  index: number,
  { columns, rows }: LabelSource,
): string {
  const column = columns[index]
  const wanted = columnName.trim() || columnKey
  if (!column) return texts.columnLost(elementName, wanted)
  const example = rows.map(({ cells }) => cells[index]?.trim()).find(Boolean) ?? ''
  const elsewhere = columns.find(({ name }) => name.trim() === wanted)?.key ?? null
  const tell = brand.features.bindsByColumnLetter ? texts.letterHasOther : texts.columnReplaced
  return tell({ elementName, wanted, key: column.key, name: column.name, example, elsewhere })
}
