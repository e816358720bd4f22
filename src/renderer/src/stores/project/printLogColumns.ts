import { onScopeDispose } from 'vue'
import type { MoveKey } from '@/stores/sheet/sheetContract'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ProjectContext } from './projectContext'

/** Whoever reprints a record finds its rows by the barcode column, wherever that stands by then. */
export function printLogColumns({ document: { printLogs } }: ProjectContext): void {
  function followerOfStep(): (moveKey: MoveKey) => void {
    // By record. Only this brings back the key of a column that the step took away.
    let otherSide: ReadonlyMap<string, string> = new Map()
    return (moveKey) => {
      const logs = printLogs.value
      printLogs.value = logs.map((log) => {
        const barcodeColumnKey = otherSide.get(log.id) ?? moveKey(log.barcodeColumnKey) ?? ''
        // The next save works through every record that is another one than before.
        return barcodeColumnKey === log.barcodeColumnKey ? log : { ...log, barcodeColumnKey }
      })
      otherSide = new Map(logs.map(({ id, barcodeColumnKey }) => [id, barcodeColumnKey]))
    }
  }
  onScopeDispose(useSheetStore().addColumnFollower(followerOfStep))
}
