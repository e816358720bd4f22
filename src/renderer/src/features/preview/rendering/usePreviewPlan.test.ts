/*
 * Checks the label count of usePreviewPlan for a sheet of two rows and two templates that take
 * turns by row.
 */
import { expect, it } from 'vitest'
import type { JobTemplate } from '@/core/printJobs/labelSource'
import { openSheet } from '@/stores/sheet/testing/openSheet'
import { usePreviewPlan } from './usePreviewPlan'

it('counts no label that a template of a reprint leaves out', () => {
  const { store } = openSheet(['数量'], ['4'], ['3'])
  store.setPrintConfig({ ...store.printConfig, qtyColumnKey: 'A', rangeMode: 'all' })
  const templates = ['tag', 'card'].map((id): JobTemplate => ({ id, name: id, elements: [] }))
  const reprint = [{ ...templates[0]!, omitted: { row0: 4, row1: 1 } }, templates[1]!]
  const piecesOf = (selected: JobTemplate[]) =>
    usePreviewPlan(() => ({ templates: selected, multiTemplateMode: 'row' })).displayPieces.value
  // The quantities 4 and 3 give 7 labels for one template, so the plain selection of two counts 7
  // * 2 = 14.
  expect([piecesOf(templates), piecesOf(reprint)]).toEqual([14, 9])
})
