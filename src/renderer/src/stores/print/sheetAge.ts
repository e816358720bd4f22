import type { PreviewSnapshot } from '@bridge/records'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { useProductUpdates } from '../productData/productUpdates'

/** Whatever was taken out of the sheet at another age has old prices or old quantities. */
export function sheetAge(): Pick<PreviewSnapshot, 'productUpdates' | 'bookedJobs'> {
  return {
    productUpdates: useProductUpdates().count,
    bookedJobs: useAutoClearApplier().lastAutoClearResult?.sequence,
  }
}
