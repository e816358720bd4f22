import { toRaw } from 'vue'
import { labelSourceOf, type LabelDesign, type LabelSource } from '@/core/printJobs/labelSource'
import type { PrintRange } from '@/core/quantity/printRange'
import { usePrintStore } from './printStore'
import { useSheetStore } from '../sheet/sheetStore'

/** The labels that the sheet gives now, of its print range or of another. */
export function sheetLabels(design: LabelDesign, range?: PrintRange): LabelSource {
  const { rows, columns, printConfig } = useSheetStore()
  const { rowNumbers } = usePrintStore()
  // Raw: a reader of each row would be told of every edit.
  const sheet = { rows: toRaw(rows), columns, rowNumbers }
  return labelSourceOf(sheet, { ...printConfig, ...range }, design)
}
