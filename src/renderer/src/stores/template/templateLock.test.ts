import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import type { Template } from '@/core/document/records'
import { useTemplateStore } from './templateStore'

beforeEach(() => setActivePinia(createPinia()))

const LOCKED: Template = {
  id: 'locked',
  name: '锁定的',
  createdAt: '',
  updatedAt: '',
  elements: [],
  passwordLock: {
    algorithm: 'scrypt',
    salt: 'AAECAwQFBgcICQoLDA0ODw==',
    hash: 'XeN37wqcEBxAVM3Z4h8eBBk0qQCNase+qJ8uVgJwTRA=',
    cost: 16384,
    blockSize: 8,
    parallelization: 1,
    keyLength: 32,
  },
}
const { passwordLock: _none, ...OPEN } = { ...LOCKED, id: 'open', name: '打开的' }

function openStore() {
  const store = useTemplateStore()
  store.setTemplates([LOCKED, OPEN], 'locked')
  return store
}

it('a locked template opens with its password only, and one undo locks it again', async () => {
  const store = openStore()
  expect(await store.unlockTemplate('locked', '秘密124')).toMatchObject({
    reason: 'wrong-password',
  })
  expect(store.isTemplateLocked('locked')).toBe(true)

  expect(await store.unlockTemplate('locked', '秘密123')).toEqual({ ok: true })
  expect(store.addElement('text', 1, 1)).toBe(true)
  store.undo()
  store.undo()
  expect(store.templates[0]).toEqual(LOCKED)
  expect([store.addElement('text', 1, 1), store.canRedo]).toEqual([false, false])
})

it('a locked template refuses every edit, the others only to undo', async () => {
  const store = openStore()
  const [locked] = store.templates
  expect([
    store.addElement('text', 1, 1),
    store.renameTemplate('locked', '新'),
    store.deleteTemplate('locked'),
    store.setActiveTemplateBarcodeFormat('QRCODE'),
  ]).toEqual([false, false, false, 0])

  store.setActiveTemplate('open')
  expect(store.addElement('text', 1, 1)).toBe(true)
  expect([store.canUndo, store.undo()]).toEqual([false, false])
  expect(store.templates[0]).toBe(locked)
})

it.each([
  { action: 'lockTemplate', id: 'none', password: 'x', reason: 'missing' },
  { action: 'lockTemplate', id: 'locked', password: 'x', reason: 'already-locked' },
  { action: 'lockTemplate', id: 'open', password: '', reason: 'empty-password' },
  { action: 'unlockTemplate', id: 'none', password: 'x', reason: 'missing' },
  { action: 'unlockTemplate', id: 'open', password: 'x', reason: 'not-locked' },
  { action: 'unlockTemplate', id: 'locked', password: '', reason: 'empty-password' },
] as const)('$action of $id with "$password" is refused: $reason', async (refused) => {
  const { action, id, password, reason } = refused
  expect(await openStore()[action](id, password)).toMatchObject({ ok: false, reason })
})

it('a template that changed while the password was worked on is not reported as locked', async () => {
  const store = openStore()
  const both = await Promise.all([
    store.lockTemplate('open', '一'),
    store.lockTemplate('open', '二'),
  ])
  expect(both.filter(({ ok }) => ok)).toHaveLength(1)

  const locking = store.lockTemplate('new', '三')
  expect(await locking).toMatchObject({ reason: 'missing' })
})

it('a lock that was begun in one project does not close on the next', async () => {
  const store = openStore()
  const locking = store.lockTemplate('open', '一')
  store.setTemplates(store.templates, 'open')
  expect(await locking).toMatchObject({ reason: 'missing' })
  expect(store.isTemplateLocked('open')).toBe(false)
})

it('only the lock that was verified is removed', async () => {
  const store = openStore()
  const unlocking = store.unlockTemplate('locked', '秘密123')
  const other = { ...LOCKED.passwordLock, hash: 'AAAA' } as const
  store.setTemplates(
    [{ ...LOCKED, passwordLock: Object.assign({}, LOCKED.passwordLock, other) }],
    '',
  )
  expect(await unlocking).toMatchObject({ reason: 'wrong-password' })
  expect(store.isTemplateLocked('locked')).toBe(true)
})
