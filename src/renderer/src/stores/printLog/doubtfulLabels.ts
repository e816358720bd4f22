import { defineStore } from 'pinia'
import { computed } from 'vue'
import { scene } from '@/config/scene'
import { doubtfulPiecesOf, withoutDoubt } from '@/core/printLogs/doubtfulPieces'
import { projectRef } from '../project/projectLife'
import type { StartConcern } from '../print/startConcerns'
import { useProjectStore } from '../project/projectStore'

/** Labels of which nobody knows whether they are out. They are named until somebody has read it. */
export const useDoubtfulLabels = defineStore('doubtfulLabels', () => {
  const project = useProjectStore()
  /** The labels in doubt of a user who keeps no records. */
  const unlogged = projectRef(0)
  const log = computed(() => project.printLogs.findLast((each) => doubtfulPiecesOf(each) > 0))

  return {
    /** The last ones of the newest job that has any. */
    pieces: computed(() => (log.value ? doubtfulPiecesOf(log.value) : unlogged.value)),
    noteUnlogged(pieces: number): void {
      if (pieces > 0) unlogged.value = pieces
    },
    /** Also by whoever prints on: the start has asked him. */
    markRead(): void {
      const read = log.value
      if (!read) unlogged.value = 0
      else
        project.printLogs = project.printLogs.map((each) =>
          each === read ? withoutDoubt(each) : each,
        )
    },
  }
})

export function doubtfulLabels(): StartConcern | null {
  const { pieces } = useDoubtfulLabels()
  if (pieces === 0) return null
  return { id: 'doubtful-labels', text: scene.controlBar.directPrint.doubtful(pieces) }
}
