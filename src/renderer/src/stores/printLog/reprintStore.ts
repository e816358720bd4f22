import { defineStore } from 'pinia'
import type { PrintLog } from '@/core/document/records'
import { projectRef } from '../project/projectLife'

/** The record that the user is about to print again. */
interface ReprintSubject {
  readonly log: PrintLog
  /** What it has not sent of these templates is ticked at first. */
  readonly restOf?: readonly string[]
  /** The only rows that are wanted: they are ticked at first. */
  readonly rowIds?: ReadonlySet<string>
}

export const useReprintStore = defineStore('reprint', () => ({
  subject: projectRef<ReprintSubject | null>(null),
}))
