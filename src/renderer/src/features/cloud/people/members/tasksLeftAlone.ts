import type { TaskSummary, UserSummary } from '@contract/index'
import { printersOfTask } from '@/core/cloudRules/taskPrinters'

/** The service answers one task at a time; an office may have hundreds open. */
const REQUESTS_AT_ONCE = 8

/** The names of open tasks that nobody could go on with, were this operator not at his print point. */
export async function tasksLeftAlone(
  leaving: UserSummary,
  users: readonly UserSummary[],
): Promise<string[]> {
  if (leaving.role !== 'printer' || leaving.status !== 'active') return []
  const listed = await api.cloud.listTasks()
  if (!listed.ok) return []
  const activePrinters = users.filter(
    ({ role, status }) => role === 'printer' && status === 'active',
  )
  const isLeftAlone = async ({ id }: TaskSummary) => {
    const answer = await api.cloud.getTask(id)
    if (!answer.ok) return false
    const [first, ...others] = printersOfTask(answer.value.assignments, activePrinters)
    return first?.id === leaving.id && others.length === 0
  }
  const open = listed.value.filter(({ displayStatus }) => isOpen(displayStatus))
  const names: string[] = []
  for (let start = 0; start < open.length; start += REQUESTS_AT_ONCE) {
    const some = open.slice(start, start + REQUESTS_AT_ONCE)
    const found = await Promise.all(some.map(isLeftAlone))
    names.push(...some.filter((_, index) => found[index]).map(({ name }) => name))
  }
  return names
}

function isOpen(status: TaskSummary['displayStatus']): boolean {
  return status === 'not_started' || status === 'in_progress'
}
