import { onScopeDispose } from 'vue'
import { LOST_COLUMN_KEY } from '@/core/document/columnKeys'
import type { PrintLog } from '@/core/document/records'
import type { MoveKey } from '@/stores/sheet/sheetContract'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ProjectContext } from './projectContext'

type LoggedColumns = Pick<PrintLog, 'barcodeColumnKey' | 'qtyColumnKey'>

/**
 * Whoever reprints a record finds its rows by the barcode column, and what its labels said by the
 * quantity column, wherever these stand by then.
 */
export function printLogColumns({ document: { printLogs } }: ProjectContext): void {
  function followerOfStep(): (moveKey: MoveKey) => void {
    // By record. Only this brings back the keys of columns that the step took away.
    let otherSide: ReadonlyMap<string, LoggedColumns> = new Map()
    return (moveKey) => {
      const logs = printLogs.value
      printLogs.value = logs.map((log) => {
        const { barcodeColumnKey, qtyColumnKey } = otherSide.get(log.id) ?? {
          barcodeColumnKey: moveKey(log.barcodeColumnKey) ?? '',
          qtyColumnKey: moveKey(log.qtyColumnKey) ?? LOST_COLUMN_KEY,
        }
        const isSame =
          barcodeColumnKey === log.barcodeColumnKey && qtyColumnKey === log.qtyColumnKey
        // The next save works through every record that is another one than before.
        return isSame ? log : { ...log, barcodeColumnKey, qtyColumnKey }
      })
      otherSide = new Map(
        logs.map(({ id, barcodeColumnKey, qtyColumnKey }) => {
          return [id, { barcodeColumnKey, qtyColumnKey }]
        }),
      )
    }
  }
  onScopeDispose(useSheetStore().addColumnFollower(followerOfStep))
}
