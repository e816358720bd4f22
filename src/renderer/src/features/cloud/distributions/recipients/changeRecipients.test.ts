import { expect, it, vi } from 'vitest'
import { selectionFromRecipients, type RecipientSelection } from '@/core/cloudRules/recipients'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { find } from '@tests/cloud/standIn/routeHandlers'
import { useSignedInClient } from '@tests/cloud/useClient'
import { addMember } from '@tests/people/peopleScreens'
import { changeRecipients } from './changeRecipients'
import { DEFAULT_LIMITS } from './recipientLimits'

const { distributionNew: id, factoryA, factoryB, warehouse, printer } = MOCK_IDS

it("keeps a colleague's recipients, and the limits of single printers until they are changed", async () => {
  const { cloud, client } = await useSignedInClient('brenvik-admin')
  vi.stubGlobal('api', { cloud: client })
  const other = addMember(cloud.team, { displayName: '李师傅' }).id
  const distribution = find(cloud.team.distributions, id)
  const exportRights = () =>
    distribution.recipients.map(({ printPointId, userId, limits }) => [
      printPointId,
      userId,
      limits.allowExport,
    ])
  const printers = [
    {
      printPointId: factoryA,
      userIds: [printer],
      limits: { ...DEFAULT_LIMITS, allowExport: true },
    },
    { printPointId: factoryA, userIds: [other], limits: DEFAULT_LIMITS },
  ]
  await client.distributions.setRecipients(id, printers)
  const before = selectionFromRecipients(distribution.recipients)
  const change = (after: RecipientSelection) => changeRecipients(id, { before, after }, true)

  await client.distributions.setRecipients(id, [...printers, { printPointId: factoryB }])
  await change(new Map(before).set(warehouse, { userIds: [], limits: DEFAULT_LIMITS }))
  const added = [
    [factoryB, null, false],
    [warehouse, null, false],
  ]
  expect(exportRights()).toEqual([[factoryA, printer, true], [factoryA, other, false], ...added])

  const whole = { userIds: [printer, other], limits: DEFAULT_LIMITS }
  await change(new Map(before).set(factoryA, whole))
  expect(exportRights()).toEqual([[factoryA, printer, false], [factoryA, other, false], ...added])
})
