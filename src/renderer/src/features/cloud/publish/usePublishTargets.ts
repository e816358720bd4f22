import { computed, reactive, shallowRef } from 'vue'
import type { PrintPoint, UserSummary } from '@contract/index'
import { buildPublishAssignments } from '@/core/cloudRules/recipients'

export type PublishTargets = ReturnType<typeof usePublishTargets>

/** The print points and operators that a task can go to, and which of them are ticked. */
export function usePublishTargets() {
  /** Null until they have been read. */
  const points = shallowRef<readonly PrintPoint[] | null>(null)
  const users = shallowRef<readonly UserSummary[]>([])
  /** In the order of ticking. */
  const selectedPointIds = reactive(new Set<string>())
  const selectedUserIds = reactive(new Set<string>())

  const printers = computed(() =>
    users.value.filter(({ role, status }) => role === 'printer' && status === 'active'),
  )
  const selectedPoints = computed(() =>
    (points.value ?? []).filter(({ id }) => selectedPointIds.has(id)),
  )

  function togglePoint(pointId: string): void {
    if (!selectedPointIds.delete(pointId)) return void selectedPointIds.add(pointId)
    for (const { id, printPointId } of printers.value) {
      if (printPointId === pointId) selectedUserIds.delete(id)
    }
  }

  function togglePrinter({ id, printPointId }: UserSummary): void {
    if (selectedUserIds.delete(id)) return
    selectedUserIds.add(id)
    if (printPointId !== null) selectedPointIds.add(printPointId)
  }

  return {
    points,
    users,
    printers,
    selectedPointIds,
    selectedUserIds,
    selectedPoints,
    togglePoint,
    togglePrinter,
    assignments: () => buildPublishAssignments(selectedPointIds, printers.value, selectedUserIds),
  }
}
