import { shallowRef } from 'vue'
import { ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { TaskPublishRequest } from '@bridge/cloud/publishRecords'
import type { TaskDetail } from '@contract/index'
import { isCurrentIdentity } from '@/stores/cloud/identityChanges'
import { useCloud } from '@/stores/cloud/useCloud'

/** A new task without members, else the next revision of one. */
export type TaskTarget = Pick<TaskPublishRequest, 'existingTaskId' | 'expectedRevision'>

interface SameName {
  /** Newest first. */
  readonly tasks: readonly TaskDetail[]
  readonly wanted: Pick<TaskPublishRequest, 'name' | 'assignments'>
  readonly answer: (target: TaskTarget | null) => void
}

/**
 * A corrected order that goes out as a task of its own is printed from its beginning. Only its user
 * knows whether the task of the same name is this order, a colleague's or last week's.
 */
export function useSameName() {
  const cloud = useCloud()
  const question = shallowRef<SameName | null>(null)

  /** Null when he would rather not publish. */
  async function chooseTarget(wanted: SameName['wanted']): Promise<CloudResult<TaskTarget | null>> {
    const identity = cloud.state?.identity
    const found = await api.cloud.findActiveTasks(wanted.name)
    // Whoever may publish but see no tasks can only send another one.
    if (!found.ok && found.code !== 'FORBIDDEN') return found
    const tasks = found.ok
      ? found.value.toSorted((a, b) => b.publishedAt.localeCompare(a.publishedAt))
      : []
    const target = tasks.length === 0 ? {} : await ask({ tasks, wanted })
    // An account that has taken over meanwhile has another office behind it.
    return ok(!identity || isCurrentIdentity(cloud.state, identity) ? target : null)
  }

  async function ask(asked: Omit<SameName, 'answer'>): Promise<TaskTarget | null> {
    const target = await new Promise<TaskTarget | null>((answer) => {
      question.value = { ...asked, answer }
    })
    question.value = null
    return target
  }

  return { question, chooseTarget }
}
