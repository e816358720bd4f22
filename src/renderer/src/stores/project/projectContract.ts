import type { BoundFilePlan } from '@/core/productData/boundFileText'

/** The file on the disk is not the one that was read or written last. */
export type DiskChange = 'changed' | 'missing'

export type DiskConflictAnswer = 'cancel' | 'saveAs' | 'reload' | 'overwrite'

export type ProductFileSyncOutcome = BoundFilePlan | { readonly kind: 'failed' }

/** Asked again after every wait: true while the open project must stay as it is. */
export type Blocked = () => boolean
