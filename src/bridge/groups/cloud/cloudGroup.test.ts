/*
 * Runs the cloud group over the `connect` harness, which records what is sent and can fire events.
 * The cases show that a bad argument rejects before a request is sent, that omitted arguments stay
 * omitted, and that malformed answers or events do not reach the page. Several bad values are
 * spreads of a valid sample with one field changed.
 */
import { expect, it } from 'vitest'
import type { Api } from '@bridge/api'
import { connect } from '@bridge/testing/connect'

type Cloud = Api['cloud']
/** Nothing keeps a wrong value from coming at run time. */
const any = (value: unknown) => value as never
const ID = '00000000-0000-1000-8000-000000000000'
const login = { loginName: 'a', password: 'b', remember: false }
const signup = {
  phone: '1',
  code: '1',
  companyName: '1',
  teamCode: '1',
  adminName: '1',
  adminDisplayName: '1',
  password: '1',
}
const state = {
  mode: 'live',
  connection: 'online',
  session: null,
  rememberedLoginName: null,
  pendingRecords: 0,
  printerPolicy: {},
  identity: { kind: 'account', accountKey: 'a'.repeat(16) },
  accounts: [],
  localAvailable: false,
  accountLimit: 5,
  pendingRecordsTotal: 0,
}

// Several cases sit one step past a limit: 41 characters for a name of at most 40, 201 for the
// code, revision 0 where 1 is the least.
it.each<[string, (cloud: Cloud) => Promise<unknown>]>([
  ['参数 request 包含未知字段', (cloud) => cloud.login(any({ ...login, extra: 1 }))],
  ['remember 必须是布尔值', (cloud) => cloud.login(any({ ...login, remember: undefined }))],
  ['身份 kind 无效', (cloud) => cloud.switchIdentity(any({ kind: 'none' }))],
  ['身份参数包含未知字段', (cloud) => cloud.switchIdentity(any({ kind: 'local', accountKey: '' }))],
  ['参数 loginName 最多 40 个字符', (cloud) => cloud.checkAddAccount('a'.repeat(41))],
  ['参数 revision 必须是大于 0 的整数', (cloud) => cloud.openTask('t', 0)],
  ['打印记录格式无效', (cloud) => cloud.enqueuePrintRecord(any([]))],
  ['发布参数缺少有效字段', (cloud) => cloud.publish(any({}))],
  ['注册参数包含未知字段或缺少字段', (cloud) => cloud.signup.submit(any({ phone: '1' }))],
  ['参数 code 太长', (cloud) => cloud.signup.submit({ ...signup, code: '1'.repeat(201) })],
  ['账号状态无效', (cloud) => cloud.team.listUsers(any('gone'))],
  ['参数 userId 必须是 UUID', (cloud) => cloud.permissions.getUserPermissions('u')],
])('rejects with "%s" and sends nothing', async (message, ask) => {
  const { api, sent } = connect()
  await expect(ask(api.cloud)).rejects.toThrow(message)
  // A rejection alone could also come after sending; the empty list shows that the check ran
  // first.
  expect(sent).toEqual([])
})

it('names the desktop only when the page did', async () => {
  const { api, sent } = connect()
  await api.cloud.distributions.openShared(ID)
  await api.cloud.distributions.openShared(ID, 2, { mode: 'update' })
  // The first entry is the channel, so `slice(1)` leaves the arguments. The first call must give
  // one argument, not a list padded with undefined.
  expect(sent.map((request) => request.slice(1))).toEqual([[ID], [ID, 2, { mode: 'update' }]])
})

it('takes no malformed state for an answer', async () => {
  // With a limit of 5 this same state passes in the event cases below, so the 6 alone causes the
  // rejection.
  await expect(connect({ ...state, accountLimit: 6 }).api.cloud.getState()).rejects.toThrow(
    '云端状态格式无效',
  )
})

const shared = { kind: 'removed', distributionId: ID, revision: 1 }
const change = { from: { kind: 'none' }, to: { kind: 'local' }, reason: 'restored' }
it.each<[string, object, object]>([
  ['cloud:state', state, { ...state, identity: { kind: 'account', accountKey: 'A'.repeat(16) } }],
  [
    'cloud:taskEvent',
    { kind: 'created', taskId: 't', revision: 1, more: 1 },
    { kind: 'created', taskId: 't', revision: 0 },
  ],
  ['cloud:sharedEvent', shared, { ...shared, more: 1 }],
  [
    'cloud:identityChanged',
    change,
    { ...change, to: { kind: 'local', accountKey: 'a'.repeat(16) } },
  ],
])('delivers a sound %s and drops a malformed one', (channel, sound, malformed) => {
  const {
    api: { cloud },
    fire,
  } = connect()
  const heard: unknown[] = []
  // Four subscriptions share one list, so the final comparison also fails if a sound event is
  // heard twice.
  for (const subscribe of [
    cloud.onStateChanged,
    cloud.onTaskEvent,
    cloud.onIdentityChanged,
    cloud.distributions.onSharedEvent,
  ]) {
    subscribe((payload: unknown) => heard.push(payload))
  }
  // Firing the malformed payload first also shows that dropping it leaves the subscription working
  // for the sound one.
  fire(channel, malformed)
  fire(channel, sound)
  expect(heard).toEqual([sound])
})
