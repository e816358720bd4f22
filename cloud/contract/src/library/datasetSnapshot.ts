/*
 * Validates the content of a dataset version, first its shape and then the rules that tie rows to
 * columns and to each other. Loose objects let unknown keys through, while the format name and
 * version must match exactly.
 */
import { z } from 'zod'
import { filledText, text } from '../common/fields'
import { isoTimeSchema } from '../common/primitives'
import { MAX_DATASET_COLUMNS, MAX_DATASET_ROWS } from './libraryFields'

export const snapshotColumnSchema = z.looseObject({
  key: filledText,
  name: z.string(),
  width: z.number().positive(),
  isBlank: z.boolean().optional(),
})

export const snapshotRowSchema = z.looseObject({ id: filledText, cells: z.array(text(0, 1000)) })

/** The content of a dataset version. Keys of later versions are kept at every level. */
export const datasetSnapshotSchema = z
  .looseObject({
    format: z.literal('velmora.dataset'),
    formatVersion: z.literal(1),
    meta: z.looseObject({
      name: filledText,
      exportedAt: isoTimeSchema,
      appVersion: filledText,
      sourceFileName: z.string().optional(),
    }),
    sheet: z.looseObject({
      name: z.string(),
      columns: z.array(snapshotColumnSchema).max(MAX_DATASET_COLUMNS),
      rows: z.array(snapshotRowSchema).max(MAX_DATASET_ROWS),
      frozenHeader: z.boolean(),
    }),
  })
  .superRefine(({ sheet }, context) => {
    // Created anew for each parse, so ids need to be unique only within one snapshot.
    const seenIds = new Set<string>()
    sheet.rows.forEach(({ id, cells }, index) => {
      const report = (field: string, message: string) =>
        context.addIssue({ code: 'custom', path: ['sheet', 'rows', index, field], message })
      // With 3 columns, a row of 2 cells is reported at its own index. There is no early exit, so
      // one row can report both problems.
      if (cells.length !== sheet.columns.length) report('cells', '单元格数量必须与列数一致')
      if (seenIds.has(id)) report('id', '行 id 不能重复')
      // Added after the check, so for ids a, b, a only index 2 is reported.
      seenIds.add(id)
    })
  })
export type DatasetSnapshotRecord = z.infer<typeof datasetSnapshotSchema>
