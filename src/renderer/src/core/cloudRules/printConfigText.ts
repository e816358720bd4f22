/*
 * Puts the quantity column, barcode column and print range of a published configuration into one
 * line of text.
 */
import type { PublishedPrintConfig } from '@contract/index'
import { scene } from '@/config/scene'

type ShownConfig = Pick<
  PublishedPrintConfig,
  'qtyColumnKey' | 'barcodeColumnKey' | 'rangeMode' | 'rangeStart' | 'rangeEnd'
>

/**
 * Unless the caller can look up names, a column is shown by its key.
 */
export function printConfigText(config: ShownConfig, columnName = (key: string) => key): string {
  const texts = scene.cloud.distributions.printConfig
  const column = (key: string | null) => (key === null ? texts.none : columnName(key))
  // The text for 'rows' is a function that needs both ends of the range; the other modes have
  // fixed texts.
  const range =
    config.rangeMode === 'rows'
      ? texts.rangeModes.rows(config.rangeStart, config.rangeEnd)
      : texts.rangeModes[config.rangeMode]
  return texts.line(column(config.qtyColumnKey), column(config.barcodeColumnKey), range)
}
