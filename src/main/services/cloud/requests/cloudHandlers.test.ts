/*
 * Sends requests through an opened program, as its windows would, and looks at how they come back.
 * Malformed arguments must reject with their own message; well-formed ones must resolve, here with
 * a failure code. The last test is about who may ask. The tests share one program, which is opened
 * before the first and ended after the last.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { openProgram } from '@main/services/testing/openProgram'
import { fixedPrintConfig, MOCK_IDS, versionIdsOf } from '../demo/fixtures/fixedValues'
import '../demo/openDemonstration'
import { taskRecord } from '../testing/sampleRecords'

/**
 * Filled in `beforeAll`, which runs after the tables below are built, so a table row cannot use
 * it.
 */
let run: ReturnType<typeof openProgram>
beforeAll(() => {
  vi.stubEnv('VELMORA_CLOUD_MOCK', '1')
  run = openProgram()
})
afterAll(() => run.end())

const ID = MOCK_IDS.distributionNew
const login = { loginName: 'a', password: 'b', remember: false }
const limit = {
  recipientId: ID,
  limits: { allowQtyEdit: true, allowCellEdit: true, allowExport: true },
}
const versions = { kind: 'versions', ...versionIdsOf(1) }
const project = { kind: 'project', templateFileText: '', datasetSnapshotText: '', link: null }
/**
 * The arguments of `publishRevision`, sound apart from the source, so that the source alone
 * decides the outcome.
 */
const revision = (source: object) => [
  ID,
  { expectedRevision: 1, source, printConfig: fixedPrintConfig() },
]
const INVALID = '云端请求参数格式无效'

// Several rows hold two faults, and the expected message shows which check comes first: `no id`
// with the status `gone` must complain of the status. Others sit just past a limit, such as 41
// characters for a login name, 10 extra templates or 201 limits. The 201 are also duplicates, yet
// the length is refused first.
it.each<[string, unknown[], string]>([
  ['login', [{ ...login, extra: 1 }], '登录参数格式无效'],
  ['login', [{ ...login, loginName: 'a'.repeat(41) }], '登录参数格式无效'],
  ['login', [{ ...login, replaceAccountKey: 'A'.repeat(16) }], '登录参数格式无效'],
  ['checkAddAccount', [''], '账号名格式无效'],
  ['switchIdentity', [{ kind: 'none' }], '身份参数格式无效'],
  ['switchIdentity', [{ kind: 'local', accountKey: 'a'.repeat(16) }], '身份参数格式无效'],
  ['noteClipboardWrite', [undefined], '记录剪贴板写入不接受参数'],
  ['openTask', ['t', 0], '参数 revision 必须是大于 0 的整数'],
  ['enqueuePrintRecord', [{ ...taskRecord(), source: {} }], INVALID],
  [
    'restoreDatasetVersion',
    ['d', 1, -1],
    '参数 expectedCurrentVersionNo 必须是大于或等于 0 的整数',
  ],
  ['publish', [{}], '发布参数格式无效'],
  ['publishTaskFromVersions', [{ task: { extra: 1 } }], '任务发布参数包含未知字段'],
  ['signup:sendCode', ['123'], INVALID],
  ['team:setUserStatus', ['no id', 'gone'], '账号状态无效'],
  ['team:updateUser', [ID, { role: undefined }], INVALID],
  ['permissions:copyPreset', ['no id', '名'.repeat(31)], '预设名称最多 30 个字符'],
  ['distributions:list', [{ status: 'active', page: 2 }], '分发列表参数包含未知字段'],
  ['distributions:create', [{ name: '' }], '模板分发参数格式无效'],
  [
    'distributions:publishRevision',
    revision({ ...versions, extraTemplateVersionIds: Array(10).fill(ID) }),
    '内容来源格式无效',
  ],
  [
    'distributions:publishRevision',
    revision({ ...project, extraTemplates: [{ name: '' }] }),
    '附加模板包含未知字段',
  ],
  ['distributions:setRecipients', [ID, []], '接收方格式无效'],
  ['distributions:setLimits', ['no id', [limit, limit]], '接收方限制不能重复'],
  ['distributions:setLimits', [ID, Array.from({ length: 201 }, () => limit)], '接收方限制格式无效'],
  ['distributions:openShared', ['../x'], INVALID],
  ['distributions:openShared', ['..\\x'], INVALID],
])('rejects cloud:%s (%#)', async (channel, args, message) => {
  await expect(run.ask(run.main, `cloud:${channel}`, ...args)).rejects.toThrow(message)
})

// Nine extra templates are still accepted, one fewer than in the row refused above. The handler of
// `publishRevision` has no failure code of its own, so `NOT_LOGGED_IN` shows that the arguments
// reached the backend.
it.each<[string, unknown[], string]>([
  [
    'publishRevision',
    revision({ ...versions, extraTemplateVersionIds: Array(9).fill(ID) }),
    'NOT_LOGGED_IN',
  ],
  [
    'publishRevision',
    revision({ ...project, extraTemplates: [{ templateFileText: '' }] }),
    'NOT_LOGGED_IN',
  ],
  ['openShared', [ID, undefined, { mode: 'receive' }], 'CLIENT_TOO_OLD'],
])('answers cloud:distributions:%s (%#)', async (channel, args, code) => {
  expect(await run.ask(run.main, `cloud:distributions:${channel}`, ...args)).toEqual({
    ok: false,
    code,
  })
})

it('tells the preview window the state and nothing else, and a frame not even that', async () => {
  expect(await run.ask(run.preview, 'cloud:getState')).toMatchObject({ mode: 'mock' })
  await expect(run.ask(run.preview, 'cloud:listTasks')).rejects.toThrow(
    '仅主窗口可操作工程生命周期',
  )
  // The frame lies in the main window, whose own requests are accepted; being a frame is what gets
  // it refused.
  await expect(run.askFromFrame(run.main, 'cloud:getState')).rejects.toThrow(
    '仅主窗口与预览窗口可读取专业版状态',
  )
})
