import { defineStore } from 'pinia'
import type { RepeatedRecord } from '@/core/printLogs/recordToRepeat'
import { projectRef } from '../project/projectLife'

/** The record that the user is about to print again, with the rows that are ticked at first. */
export const useReprintStore = defineStore('reprint', () => ({
  subject: projectRef<RepeatedRecord | null>(null),
}))
