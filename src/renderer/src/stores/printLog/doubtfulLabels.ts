import { defineStore } from 'pinia'
import { computed } from 'vue'
import { doubtfulPiecesOf, withoutDoubt } from '@/core/printLogs/doubtfulPieces'
import { projectRef } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'

/** Labels of which nobody knows whether they are out. They are named until somebody has read it. */
export const useDoubtfulLabels = defineStore('doubtfulLabels', () => {
  const project = useProjectStore()
  /** Of a user who keeps no records. */
  const unlogged = projectRef(0)
  const log = computed(() => project.printLogs.findLast((each) => doubtfulPiecesOf(each) > 0))

  return {
    /** The last ones of the newest job that has any. */
    pieces: computed(() => (log.value ? doubtfulPiecesOf(log.value) : unlogged.value)),
    noteUnlogged(pieces: number): void {
      if (pieces > 0) unlogged.value = pieces
    },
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
