import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { CloudState } from '@bridge/cloud/cloudState'
import { scene } from '@/config/scene'
import { useActivityStore } from '../ui/activityStore'
import { useSharedTemplates } from './sharedTemplates'
import { signedIn } from './testing/signedIn'
import { useCloud } from './useCloud'

type Answer = (result: CloudResult<object[]>) => void

const PRINTER = signedIn('printer', ['print.open_assigned'])
const task = (id: string, revision = 1, status = 'active') => ({ id, revision, status })
const settle = () => new Promise((resolve) => setTimeout(resolve))

beforeEach(() => localStorage.clear())

/** A page just loaded, whose lists are answered when and in the order that the test says. */
async function startCloud(first = PRINTER) {
  const asked = { tasks: [] as Answer[], shared: [] as Answer[] }
  const heard = { state: (_state: CloudState) => {} }
  const ignored = () => () => {}
  vi.stubGlobal('api', {
    cloud: {
      getState: async () => first,
      onStateChanged: (listener: typeof heard.state) => (heard.state = listener),
      onIdentityChanged: ignored,
      onTaskEvent: ignored,
      listTasks: () => new Promise((resolve) => asked.tasks.push(resolve)),
      distributions: {
        onSharedEvent: ignored,
        listShared: () => new Promise((resolve) => asked.shared.push(resolve)),
      },
    },
  })
  setActivePinia(createPinia())
  const cloud = useCloud()
  await cloud.start()
  async function answer(list: keyof typeof asked, result: CloudResult<object[]>, at = -1) {
    asked[list].at(at)?.(result)
    await settle()
  }
  return { cloud, answer, push: (state: CloudState) => heard.state(state) }
}

it('shows a task as new until its revision has been listed, also after a restart', async () => {
  const { cloud, answer } = await startCloud()
  await answer('tasks', ok([task('a'), task('gone', 1, 'revoked')]))
  expect(cloud.unseenCount).toBe(1)
  cloud.openDialog('taskList')
  await answer('tasks', ok([task('a'), task('b')]))
  expect([cloud.unseenCount, [...cloud.newInList]]).toEqual([0, ['a#1', 'b#1']])

  const again = await startCloud()
  await again.answer('tasks', ok([task('a'), task('b', 2)]))
  again.cloud.openDialog('taskList')
  expect([...again.cloud.newInList]).toEqual(['b#2'])
})

it('stores the last 500 marks, and takes damaged ones for none', async () => {
  localStorage.setItem('velmora.cloud.seenTasks.u', '{"0#1"')
  const tasks = Array.from({ length: 600 }, (_, index) => task(String(index)))
  for (const unseen of [600, 100]) {
    const { cloud, answer } = await startCloud()
    await answer('tasks', ok(tasks))
    expect(cloud.unseenCount).toBe(unseen)
    cloud.openDialog('taskList')
    expect(cloud.unseenCount).toBe(0)
  }
})

it('drops an overtaken answer, and keeps the list through a failed one', async () => {
  const { cloud, answer, push } = await startCloud()
  push({ ...PRINTER, lastSyncedAt: '2026-03-01T10:00:00.000Z' })
  await answer('tasks', ok([task('new')]), 1)
  await answer('tasks', ok([task('old')]), 0)
  void cloud.refreshTasks()
  await answer('tasks', fail('NOT_LOGGED_IN'))
  expect([cloud.tasks, cloud.tasksError]).toEqual([[task('new')], 'NOT_LOGGED_IN'])
})

it('reads an open list again when a print has ended', async () => {
  const { cloud, answer, push } = await startCloud()
  cloud.openDialog('taskList')
  await answer('tasks', ok([task('a')]))
  push({ ...PRINTER, pendingRecords: 1 })
  await answer('tasks', ok([task('a', 2)]))
  expect(cloud.tasks).toEqual([task('a', 2)])
})

it('lets nothing of an account arrive after it has gone, and closes its dialog', async () => {
  const { cloud, answer, push } = await startCloud()
  cloud.openDialog('sharedTemplates')
  push({ ...PRINTER, identity: { kind: 'local' }, session: null, connection: 'logged_out' })
  await answer('tasks', ok([task('a')]))
  await answer('shared', ok([{ id: 'd' }]))
  expect([cloud.tasks, useSharedTemplates().items, cloud.dialog]).toEqual([[], [], null])
})

it('leaves no account while a job runs', async () => {
  const { cloud } = await startCloud()
  useActivityStore().printSources.add({ isPrinting: () => true, stop() {} })
  const { printingBlocked: message } = scene.cloud.identity
  expect(await cloud.switchIdentity({ kind: 'local' })).toBe(false)
  expect([cloud.switchError, await cloud.logout()]).toEqual([message, { ok: false, message }])
})

it('ignores a hidden menu action, and explains the limit of accounts', async () => {
  const { cloud } = await startCloud({ ...PRINTER, accounts: Array.from({ length: 5 }) })
  cloud.handleMenuAction('cloudTeam')
  expect(cloud.dialog).toBeNull()
  cloud.handleMenuAction('cloudAddAccount')
  expect([cloud.dialog, cloud.noticeParagraphs]).toEqual([
    'identityNotice',
    [scene.cloud.accountLogin.limit(5)],
  ])
})
