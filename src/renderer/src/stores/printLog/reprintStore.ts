import { defineStore } from 'pinia'
import type { PrintLog } from '@/core/document/records'
import type { RepeatedRecord } from '@/core/printLogs/recordToRepeat'
import { projectRef } from '../project/projectLife'

/** The record that the user is about to print again, and what of it is ticked at first. */
type ReprintSubject = RepeatedRecord | { readonly log: PrintLog; readonly isRestWanted?: boolean }

export const useReprintStore = defineStore('reprint', () => ({
  subject: projectRef<ReprintSubject | null>(null),
}))
