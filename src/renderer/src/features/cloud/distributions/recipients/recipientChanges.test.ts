import { expect, it, vi } from 'vitest'
import { selectionFromRecipients, type RecipientSelection } from '@/core/cloudRules/recipients'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { find } from '@tests/cloud/standIn/routeHandlers'
import { useSignedInClient } from '@tests/cloud/useClient'
import { addMember } from '@tests/people/peopleScreens'
import { changeLimits, changeRecipients } from './recipientChanges'
import { DEFAULT_LIMITS, limitsSummary } from './recipientLimits'

const { distributionNew: id, factoryA, factoryB, warehouse, printer } = MOCK_IDS
const MAY_EXPORT = { ...DEFAULT_LIMITS, allowExport: true }

it("changes recipients and limits without undoing a colleague's changes", async () => {
  const { cloud, client } = await useSignedInClient('brenvik-admin')
  vi.stubGlobal('api', { cloud: client })
  const colleague = client.distributions
  const distribution = find(cloud.team.distributions, id)
  const shown = () =>
    distribution.recipients.map(
      ({ printPointName, userDisplayName, limits }) =>
        `${userDisplayName ?? printPointName}: ${limitsSummary(limits)}`,
    )
  const other = addMember(cloud.team, { displayName: '李师傅' }).id
  const printers = [
    { printPointId: factoryA, userIds: [printer], limits: MAY_EXPORT },
    { printPointId: factoryA, userIds: [other], limits: DEFAULT_LIMITS },
  ]
  await colleague.setRecipients(id, printers)
  const before = structuredClone(distribution.recipients)
  const selection = selectionFromRecipients(before)
  const change = (after: RecipientSelection) =>
    changeRecipients(id, { before: selection, after }, true)

  await colleague.setRecipients(id, [...printers, { printPointId: factoryB }])
  await change(new Map(selection).set(warehouse, { userIds: [], limits: DEFAULT_LIMITS }))
  expect(shown()).toEqual([
    '王师傅: 可改数量 · 不可改表格 · 可导出',
    '李师傅: 可改数量 · 不可改表格 · 不可导出',
    '临江服装厂: 可改数量 · 不可改表格 · 不可导出',
    '本公司仓库: 可改数量 · 不可改表格 · 不可导出',
  ])

  await colleague.setLimits(id, [
    { recipientId: distribution.recipients[0]!.id, limits: DEFAULT_LIMITS },
  ])
  await changeLimits(id, before, new Map([[before[0]!.id, { ...MAY_EXPORT, allowCellEdit: true }]]))
  expect(shown()[0]).toBe('王师傅: 可改数量 · 可改表格 · 不可导出')

  const userIds = [printer, other]
  await change(
    new Map(selection).set(factoryA, { userIds, limits: { ...MAY_EXPORT, allowQtyEdit: false } }),
  )
  expect(shown().slice(0, 2)).toEqual([
    '王师傅: 不可改数量 · 可改表格 · 不可导出',
    '李师傅: 不可改数量 · 不可改表格 · 不可导出',
  ])
})

it('leaves nobody with a right that nobody gave him, whichever request fails', async () => {
  const { cloud, client } = await useSignedInClient('brenvik-admin')
  vi.stubGlobal('api', { cloud: client })
  const distribution = find(cloud.team.distributions, id)
  const other = addMember(cloud.team, { displayName: '李师傅' }).id
  const exporting = () =>
    distribution.recipients.filter(({ limits }) => limits.allowExport).map(({ userId }) => userId)

  for (const canSetLimits of [true, false]) {
    for (const route of ['getDistribution', 'replaceDistributionRecipients'] as const) {
      for (const fault of [{ cut: 'before' }, { cut: 'after' }, { refuse: 'FORBIDDEN' }] as const) {
        await client.distributions.setRecipients(id, [
          { printPointId: factoryA, userIds: [printer], limits: MAY_EXPORT },
          { printPointId: factoryA, userIds: [other], limits: DEFAULT_LIMITS },
        ])
        const before = selectionFromRecipients(distribution.recipients)
        const after = new Map(before).set(warehouse, { userIds: [], limits: DEFAULT_LIMITS })
        const save = () => changeRecipients(id, { before, after }, canSetLimits)
        const disturbance = cloud.disturb(route, { ...fault, times: 1 })
        expect(await save()).toMatchObject({ ok: false })
        disturbance.end()
        expect(exporting()).toEqual([printer])
        expect(await save()).toMatchObject({ ok: true })
        expect([exporting(), distribution.recipients.length]).toEqual([[printer], 3])
      }
    }
  }
})
