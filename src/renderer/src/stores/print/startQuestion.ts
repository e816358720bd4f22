import { computed } from 'vue'
import type { PlannedStart, PrintJobReport, ShownConcern } from '@bridge/records'
import type { PrintSource } from '@/core/printJobs/printSource'
import { projectRef } from '../project/projectLife'

type FindConcerns = (start: PlannedStart) => Promise<readonly ShownConcern[]>

/** The concerns that the user has read and prints in spite of. */
export type Accepted = readonly ShownConcern[]

export function areSame(found: readonly ShownConcern[], accepted: Accepted): boolean {
  return JSON.stringify(found) === JSON.stringify(accepted)
}

/**
 * Holds a start back until its user has read what it would print. His answer begins the start anew,
 * so it holds for what he was told and for nothing that has come since.
 */
export function startQuestion(find: FindConcerns) {
  const concerns = projectRef<readonly ShownConcern[]>([])

  async function holdsBack(
    source: PrintSource,
    { purpose, reprintOf, isRest, isUpdate, templateId, templates }: PrintJobReport,
    accepted: Accepted,
  ): Promise<boolean> {
    const job = { purpose, reprintOf, isRest, isUpdate, templateId, templates }
    const found = await find({ source, ...job, accepted })
    concerns.value = areSame(found, accepted) ? [] : found
    return concerns.value.length > 0
  }

  return {
    /** Empty while nothing is asked. */
    concerns: computed(() => concerns.value),
    holdsBack,
    /** Takes the question off the screen, and answers what it was. */
    close(): Accepted {
      const asked = concerns.value
      concerns.value = []
      return asked
    },
  }
}
