import { z } from 'zod'
import { ordinal } from '../common/fields'

/** Further keys of a project's print configuration, such as the multiplier, are kept. */
export const printConfigSchema = z.looseObject({
  qtyColumnKey: z.string().nullable(),
  barcodeColumnKey: z.string().nullable(),
  rangeMode: z.enum(['checked', 'all', 'rows']),
  /** Sheet row numbers: the first data row is 2. */
  rangeStart: ordinal,
  rangeEnd: ordinal,
})
export type PublishedPrintConfig = z.infer<typeof printConfigSchema>
