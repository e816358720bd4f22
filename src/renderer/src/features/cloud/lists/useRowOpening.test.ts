import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import { useCloud } from '@/stores/cloud/useCloud'
import { openProjectPage } from '@/stores/project/testing/openProjectPage'
import { useRowOpening } from './useRowOpening'

it.each([
  { name: 'closes its list', isLeft: false, shown: null },
  { name: 'leaves a list that was opened since', isLeft: true, shown: 'taskList' },
])('$name once the row is open', async ({ isLeft, shown }) => {
  await openProjectPage()
  const cloud = useCloud()
  cloud.openDialog('taskList')
  const list = effectScope()
  await list.run(() =>
    useRowOpening('taskList').openRow('task', async () => {
      if (isLeft) list.stop()
      return { ok: true }
    }),
  )
  expect(cloud.dialog).toBe(shown)
})
