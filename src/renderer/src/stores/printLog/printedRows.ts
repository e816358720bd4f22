import { printedRowIds } from '@/core/productData/linkedColumns'
import { usePreviewLinkStore } from '../preview/previewLinkStore'
import { useUnbookedJobs } from '../print/unbookedJobs'
import { useProjectStore } from '../project/projectStore'

/** With those of a job under way: its labels show what the sheet said when it began. */
export async function findPrintedRows(): Promise<ReadonlySet<string>> {
  const project = useProjectStore()
  await useUnbookedJobs().booked()
  const rowsInPrint = await api.print.rowsInPrint(project.loadId)
  const { isStartWaiting } = usePreviewLinkStore()
  // Read afterwards: the job may have been booked meanwhile.
  return new Set([...printedRowIds(project.printLogs), ...(isStartWaiting ? [] : rowsInPrint)])
}
