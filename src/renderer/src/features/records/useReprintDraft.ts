import { computed, reactive, ref } from 'vue'
import { scene } from '@/config/scene'
import type { ElementSource, PrintLog, SheetColumn, Template } from '@/core/document/records'
import type { LabelBalance } from '@/core/printLogs/labelBalance'
import { loggedTemplateIds, lostTemplateIds } from '@/core/printLogs/loggedLabels'
import type { OlderLabels } from '@/core/printLogs/olderLabels'
import type { Garments } from '@/core/printLogs/rowAccount'
import { resolve } from '@/core/printLogs/reprintResolution'
import {
  olderShare,
  piecesOf,
  reprintShare,
  type ReprintShare,
} from '@/core/printLogs/reprintShare'
import { handOut } from '@/core/printLogs/submittedPieces'
import { rowNumberOf } from '@/core/quantity/printRange'
import type { ReprintRequest } from './reprintSnapshot'
import { reviewDialogTexts } from './reviewDialogTexts'

export interface ReprintSubject {
  readonly log: PrintLog
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
  readonly columns: readonly SheetColumn[]
  readonly qtyColumnKey: string | null
  readonly templates: readonly Template[]
  readonly balance: LabelBalance
  /** Labels on garments that are to be replaced: ticked at first, and on top of the list. */
  readonly due?: readonly OlderLabels[]
  /** What the job has not sent is ticked at first. */
  readonly isRestWanted?: boolean
}

/** A row of the record that the sheet still has. */
export interface ReprintLine {
  readonly rowId: string
  readonly rowNumber: number
  readonly keyValue: string
  /** Of the article that the record spoke of, where the row holds another one now. */
  readonly formerKeyValue: string | null
  readonly originalQty: number
  /** What is left of it for each of the templates that are to print now. */
  readonly missing: readonly number[]
  /** Those of them that were out before. */
  readonly repeated: readonly number[]
  /** Labels that no template has had. */
  readonly unsent: number
  readonly submitted: boolean
  /** Its labels would say something else now. */
  readonly isChanged: boolean | null
}

/** What the user wants printed again of one record. `subject` is reactive. */
export function useReprintDraft(subject: ReprintSubject) {
  const resolution = computed(() => resolve(subject.log, subject, subject.templates))
  const isDeleted = computed(() => resolution.value.templateStatus === 'deleted')
  const offersAll = computed(() => (subject.log.templates?.length ?? 0) > 1 && !isDeleted.value)

  const requestId = crypto.randomUUID()
  const due = new Map<string, OlderLabels[]>()
  for (const labels of subject.due ?? []) {
    due.set(labels.rowId, [...(due.get(labels.rowId) ?? []), labels])
  }
  const ticked = reactive(new Set(due.keys()))
  const isRestWanted = reactive(new Set<string>())
  /** As typed. */
  const quantities = reactive(new Map<string, number>())
  const loggedIds = loggedTemplateIds(subject.log)
  const isWanted = (id: string) =>
    subject.log.rowIds.some((rowId) =>
      due.size > 0
        ? due.get(rowId)?.some((labels) => labels.templateId === id)
        : subject.balance.leftOf(subject.log, rowId, id) > 0,
    )
  const lostIds = lostTemplateIds(
    subject.log,
    subject.templates.map(({ id }) => id),
  )
  const replacedId = lostIds.find(isWanted) ?? lostIds[0]!
  /** As the record names it: another template may take the place of one that is gone. */
  const recordedId = (id: string) => (loggedIds.includes(id) ? id : replacedId)
  const firstId = isDeleted.value
    ? (subject.templates.find(({ id }) => isWanted(recordedId(id))) ?? subject.templates[0])?.id
    : subject.log.templateId
  const templateId = ref(firstId ?? '')
  const mode = ref<'all' | 'one'>(offersAll.value ? 'all' : 'one')

  const printedIds = computed(() =>
    mode.value === 'all' ? loggedIds : [recordedId(templateId.value)],
  )
  const isVarying = computed(() =>
    subject.templates.some(
      ({ id, elements }) =>
        printedIds.value.includes(id) && elements.some(({ source }) => variesByGarment(source)),
    ),
  )
  const formerKeyValues = computed(
    () => new Map(subject.log.rowSnapshots?.map((row) => [row.rowId, row.barcodeValue])),
  )
  const lines = computed(() => {
    const { log, rows, columns, balance } = subject
    const column = columns.findIndex(({ key }) => key === log.barcodeColumnKey)
    return resolution.value.items.flatMap(({ rowIndex, ...item }): ReprintLine[] => {
      if (rowIndex === null) return []
      const { rowId } = item
      const keyValue = rows[rowIndex]?.cells[column] ?? scene.reprint.noValue
      const former = formerKeyValues.value.get(rowId)
      const left = loggedIds.map((id) => balance.leftOf(log, rowId, id))
      return [
        {
          ...item,
          rowNumber: rowNumberOf(rowIndex),
          keyValue,
          formerKeyValue: former && former !== keyValue ? former : null,
          missing: printedIds.value.map((id) => left[loggedIds.indexOf(id)] ?? 0),
          repeated: printedIds.value.map((id) => balance.repeatedLeftOf(log, rowId, id)),
          unsent: Math.min(...left),
          submitted: left.every((pieces) => pieces === 0),
        },
      ]
    })
  })
  const order = ({ rowId, isChanged }: ReprintLine) => (due.has(rowId) || isChanged ? 0 : 1)

  /** For each template that prints, labels of the row that are to be replaced. */
  function dueOf(rowId: string): Garments[][] | null {
    const labels = isRestWanted.has(rowId) ? undefined : due.get(rowId)
    if (!labels) return null
    return printedIds.value.map((id) => {
      const { pieces = 0, text = null } = labels.find((one) => one.templateId === id) ?? {}
      const garments = subject.balance.garments(subject.log, rowId, id)
      return firstOf(pieces, text === null ? garments : garments.filter((one) => one.text !== text))
    })
  }

  function quantityOf({ rowId, originalQty, missing }: ReprintLine): number {
    const proposed =
      dueOf(rowId)?.map(piecesOf) ?? (isRestWanted.has(rowId) ? missing : [originalQty])
    return quantities.get(rowId) ?? Math.max(0, ...proposed)
  }

  function shareOf(line: ReprintLine): ReprintShare {
    const older = dueOf(line.rowId)
    const quantity = quantityOf(line)
    return older
      ? olderShare(quantity, older, isVarying.value)
      : reprintShare(quantity, line.originalQty, line.missing, line.repeated)
  }

  /** Null until a row is ticked and a template chosen. */
  const request = computed((): ReprintRequest | null => {
    const selections = lines.value
      .filter(({ rowId }) => ticked.has(rowId))
      .map((line) => ({
        rowId: line.rowId,
        quantity: quantityOf(line),
        ...shareOf(line),
      }))
    const hasTemplate = subject.templates.some(({ id }) => id === templateId.value)
    if (selections.length === 0 || !hasTemplate) return null
    return {
      id: requestId,
      originalLog: subject.log,
      reprintOf: subject.log.id,
      templateId: templateId.value,
      selections,
      allTemplates: offersAll.value && mode.value === 'all',
    }
  })

  function selectUnsubmitted(): void {
    for (const { rowId, submitted } of lines.value) {
      if (submitted) continue
      ticked.add(rowId)
      isRestWanted.add(rowId)
    }
  }
  if (subject.isRestWanted) selectUnsubmitted()

  return {
    templateStatus: computed(() => resolution.value.templateStatus),
    missingRows: computed(() => describeMissingRows(subject.log, resolution.value.missingRowIds)),
    offersAll,
    lines,
    listed: computed(() => lines.value.toSorted((a, b) => order(a) - order(b))),
    ticked,
    templateId,
    mode,
    request,
    quantityOf,
    setQuantity(rowId: string, typed: string): void {
      const quantity = Number(typed)
      quantities.set(rowId, Number.isFinite(quantity) && quantity > 0 ? Math.floor(quantity) : 0)
    },
    tick(rowId: string, isTicked: boolean): void {
      if (isTicked) ticked.add(rowId)
      else ticked.delete(rowId)
    },
    selectUnsubmitted,
  }
}

/** Whether labels of the same row may differ: by their numbers, or by the day of their job. */
function variesByGarment(source: ElementSource): boolean {
  if (source.mode !== 'concat') return ['serial', 'date', 'batch'].includes(source.mode)
  return source.parts.some((part) => part.kind === 'variable' && variesByGarment(part.source))
}

function firstOf(wanted: number, garments: readonly Garments[]): Garments[] {
  const take = handOut(wanted)
  return garments.flatMap((one) => {
    const pieces = take(one.pieces)
    return pieces > 0 ? { ...one, pieces } : []
  })
}

function describeMissingRows(log: PrintLog, rowIds: readonly string[]): string[] {
  const snapshots = new Map(log.rowSnapshots?.map((snapshot) => [snapshot.rowId, snapshot]))
  const places = new Map(log.rowIds.map((rowId, index) => [rowId, index + 1]))
  return rowIds.map((rowId) => {
    const { barcodeValue, rowNumber = 0 } = snapshots.get(rowId) ?? {}
    if (barcodeValue) return reviewDialogTexts.missingBarcode(barcodeValue)
    return Number.isInteger(rowNumber) && rowNumber >= rowNumberOf(0)
      ? reviewDialogTexts.missingRow(rowNumber)
      : reviewDialogTexts.missingBatchRow(places.get(rowId) ?? 1)
  })
}
