/*
 * Runs sample values through the schemas and the route table that the package index exports. Most
 * cases are table rows that give a schema's name and its values; `parse` looks the schema up by
 * that name and returns zod's result without throwing. One table pins where acceptance turns into
 * refusal, another pins the exact messages, and single tests cover parsed output and issue paths.
 * The last test holds the routes against the permission table and against their own paths. The
 * sample builders at the top are shared, so changing one moves many rows.
 */
import { describe, expect, it } from 'vitest'
import type { z } from 'zod'
import * as wire from './index'

/**
 * UTC with milliseconds, the form `isoTimeSchema` asks for; the same time without `.000` is a
 * failing row below.
 */
const TIME = '2026-10-01T01:00:00.000Z'
/**
 * The digits 4 and 8 that open the third and fourth groups make this a version 4 UUID; the first
 * row shows that a version 1 is refused. `id(12)` ends in `000000000012`.
 */
const id = (number: number) => `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`
/**
 * Runs from `id(0)` to `id(length - 1)` without repeats, so a list that is one too long fails for
 * its length and not for a duplicate.
 */
const ids = (length: number) => Array.from({ length }, (_, index) => id(index))
const limits = { allowQtyEdit: true, allowCellEdit: false, allowExport: false }
const scope = (printPointIds: string[]) => ({
  mode: 'selected_print_points',
  printPointIds,
  includeOwnPrintPoint: false,
})
/**
 * Passed pieces and failures have to add up to the checked ones: 0 + 1 = 1 by default, while
 * `scan('x', 2)` breaks the sum on purpose.
 */
const scan = (value: string, checkedPieces = 1) => ({
  checkedPieces,
  passedPieces: 0,
  failures: [{ value, reason: 'duplicate', scannedAt: TIME }],
  lastCheckedAt: TIME,
})
/**
 * Names neither a task nor a `source`, so that each row can add the origin it wants to test.
 */
const job = {
  id: id(1),
  templateVersionId: id(2),
  datasetVersionId: id(3),
  status: 'completed',
  startedAt: TIME,
  finishedAt: TIME,
  plannedPieces: 1,
  submittedPieces: 1,
  rows: [],
  isReprint: false,
  reprintOf: null,
  printerName: '机',
  clientAppVersion: '1',
}
/**
 * A record gives its origin either by these two fields or by `source`; a row below shows that both
 * together are refused.
 */
const taskJob = { ...job, taskId: id(4), taskRevision: 1 }
const source = { kind: 'distribution', distributionId: id(5), revision: 1 }

type Name = Extract<keyof typeof wire, `${string}Schema`>
/**
 * `pageSchema` is left out because it is a function that takes an item schema, not a schema with a
 * `safeParse` of its own.
 */
const parse = (name: Exclude<Name, 'pageSchema'>, value: unknown) =>
  (Reflect.get(wire, name) as z.ZodType).safeParse(value)
/**
 * Ties the first cell to the real export names, so a renamed schema breaks the type check and not
 * just the run.
 */
type Row<Rest extends unknown[]> = [Exclude<Name, 'pageSchema'>, ...Rest]

describe('a record of the contract', () => {
  // Each row holds a value that must pass and one that must fail, often just either side of a
  // limit, such as 200 and 201 print points. Explicit `undefined` is no change to a user, whereas
  // `null` is one. The batch row repeats a single record 100 times, so equal ids do not stop a
  // batch from parsing.
  it.each<Row<[passes: unknown, fails: unknown]>>([
    ['uuidSchema', 'ABCDEF00-0000-4000-A000-000000000000', '00000000-0000-1000-8000-000000000000'],
    ['sha256HexSchema', 'a'.repeat(64), 'A'.repeat(64)],
    ['paginationQuerySchema', { limit: '200' }, { limit: '' }],
    ['paginationQuerySchema', { cursor: 'x' }, { cursor: '' }],
    ['listDistributionsQuerySchema', { cursor: '' }, { page: 2 }],
    ['queryBooleanSchema', 'false', 'TRUE'],
    ['emptyRequestSchema', {}, { any: 1 }],
    [
      'errorBodySchema',
      { error: { code: 'NOT_FOUND', message: '无' } },
      { error: { code: 'NETWORK_OFFLINE', message: '无' } },
    ],
    ['copyPermissionPresetRequestSchema', { name: '😀'.repeat(15) }, { name: '😀'.repeat(16) }],
    [
      'assetDownloadUrlsResponseSchema',
      { items: [{ sha256: 'a'.repeat(64), url: 'http://127.0.0.1:8/a', expiresAt: TIME }] },
      { items: [{ sha256: 'a'.repeat(64), url: '/a', expiresAt: TIME }] },
    ],
    ['dataScopeSchema', scope([]), { mode: 'all', printPointIds: [] }],
    ['dataScopeSchema', scope(ids(200)), scope(ids(201))],
    [
      'dataScopeViewSchema',
      { mode: 'all', printPoints: [] },
      { mode: 'all', printPoints: [{ id: id(1), name: '厂' }] },
    ],
    ['signupTeamCodeSchema', 'abc', '1bc'],
    ['updateUserRequestSchema', { printPointId: null }, { printPointId: undefined }],
    ['updateTemplateRequestSchema', { archived: false }, {}],
    [
      'updatePermissionPresetRequestSchema',
      { expectedVersion: 1, description: '' },
      { expectedVersion: 1, name: '名', other: 1 },
    ],
    ['templateVersionParamsSchema', { id: id(1), no: '3' }, { id: id(1), no: '' }],
    ['extraTemplateVersionIdsSchema', ids(9), ids(10)],
    ['scanCheckSchema', scan('x'.repeat(4096)), scan('x'.repeat(4097))],
    ['printRecordInputSchema', { ...job, source, scanCheck: null }, { ...taskJob, source }],
    [
      'printRecordBatchRequestSchema',
      { records: Array.from({ length: 100 }, () => taskJob) },
      { records: Array.from({ length: 101 }, () => taskJob) },
    ],
  ])('%s draws its line (%#)', (name, passes, fails) => {
    // Comparing both results at once shows in the failure output which of the two values crossed
    // the line.
    expect([parse(name, passes).success, parse(name, fails).success]).toEqual([true, false])
  })

  const form = '必须是 UTC ISO 8601 时间（含毫秒）'
  const unchanged = '至少提供一个修改字段'
  // The strings after the value are all the messages expected, in order. `2026-02-30` has the
  // right form but is no real day, so it gets one message, while `soon` fails on form and on
  // validity and gets two. Allowing and denying the same code counts as a repeat, since only the
  // code is compared.
  it.each<Row<[value: unknown, ...messages: string[]]>>([
    ['isoTimeSchema', '2026-10-01T01:00:00Z', form],
    ['isoTimeSchema', '2026-02-30T01:00:00.000Z', '时间无效'],
    ['isoTimeSchema', 'soon', form, '时间无效'],
    ['codesSchema', ['tasks.view', 'tasks.view'], '权限代码不能重复'],
    [
      'overridesSchema',
      ['allow', 'deny'].map((effect) => ({ code: 'tasks.view', effect })),
      '权限代码不能重复',
    ],
    ['dataScopeSchema', scope([id(1), id(1)]), '打印点不能重复'],
    ['updatePrintPointRequestSchema', { other: 1 }, unchanged],
    ['updatePermissionPresetRequestSchema', { expectedVersion: 1, name: undefined }, unchanged],
    ['mainlandPhoneSchema', '12000000000', '手机号必须是 11 位中国大陆手机号'],
    [
      'distributionRecipientInputSchema',
      { printPointId: id(1), userIds: [id(2), id(2)] },
      '打印员不能重复',
    ],
    [
      'setDistributionLimitsRequestSchema',
      { limits: Array.from({ length: 2 }, () => ({ recipientId: id(1), limits })) },
      '接收方不能重复',
    ],
    ['scanCheckSchema', scan('x', 2), '扫码核对的通过数与失败明细必须等于核对张数'],
  ])('%s says what is wrong (%#)', (name, value, ...messages) => {
    // If the value parses after all, `error` is undefined and the comparison fails, so a lost rule
    // cannot pass unnoticed.
    expect(parse(name, value).error?.issues.map(({ message }) => message)).toEqual(messages)
  })

  it('fills defaults, trims, drops and keeps unknown keys as each asks', () => {
    expect(wire.listTasksQuerySchema.parse({ other: 1 })).toEqual({ limit: 50 })
    expect(wire.listPermissionPresetsQuerySchema.parse({})).toEqual({ includeDeleted: false })
    // With a space on each side the input has 62 characters; a result of 60 shows that the outer
    // spaces are gone.
    expect(wire.signupRequestSchema.shape.companyName.parse(` ${'名'.repeat(60)} `)).toHaveLength(
      60,
    )
    // The start lies after the end, which has to be accepted here, where `rangeMode` is `all`.
    const config = {
      qtyColumnKey: null,
      barcodeColumnKey: 'A',
      rangeMode: 'all',
      rangeStart: 2,
      rangeEnd: 1,
      multiplier: 3,
    }
    expect(wire.printConfigSchema.parse(config)).toEqual(config)
  })

  it('names every faulty row of a dataset', () => {
    // With no columns a row must have no cells. The first row is right, the second has one cell
    // too many and a used id, and the third only repeats the id. The first holder of an id is not
    // reported, and the empty sheet name raises no issue.
    const { error } = wire.datasetSnapshotSchema.safeParse({
      format: 'velmora.dataset',
      formatVersion: 1,
      meta: { name: '资料', exportedAt: TIME, appVersion: '1' },
      sheet: {
        name: '',
        frozenHeader: true,
        columns: [],
        rows: [[], ['x'], []].map((cells) => ({ id: 'same', cells })),
      },
    })
    expect(error?.issues.map(({ path, message }) => `${path.join('.')} ${message}`)).toEqual([
      'sheet.rows.1.cells 单元格数量必须与列数一致',
      'sheet.rows.1.id 行 id 不能重复',
      'sheet.rows.2.id 行 id 不能重复',
    ])
  })
})

it('each route has its rule, its own address and a record for its parameters', () => {
  const routes: wire.Route[] = Object.values(wire.ROUTES)
  // Sorted because the two tables may list their ids in different orders. The cast in `routes.ts`
  // takes every declared key for a `RouteId`, so a route without a rule shows up here.
  expect(Object.keys(wire.ROUTES).toSorted()).toEqual(
    Object.keys(wire.ROUTE_PERMISSIONS).toSorted(),
  )
  // Two routes may share a path as long as their methods differ.
  const addresses = routes.map(({ method, path }) => `${method} ${path}`)
  expect(new Set(addresses).size).toBe(addresses.length)
  for (const { path, request } of routes) {
    const checked = Object.keys((request.params as z.ZodObject | undefined)?.shape ?? {})
    // The order counts too: `/v1/users/:userId/devices/:deviceId` needs a params schema whose keys
    // are `userId`, then `deviceId`. A route without params gives an empty list, which matches a
    // path without colons.
    expect(checked, path).toEqual([...path.matchAll(/:(\w+)/g)].map(([, name]) => name))
  }
})
