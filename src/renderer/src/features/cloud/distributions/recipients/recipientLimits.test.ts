import { expect, it } from 'vitest'
import type { DistributionRecipient } from '@contract/index'
import { selectionFromRecipients } from '@/core/cloudRules/recipients'
import { changedRecipientInputs, DEFAULT_LIMITS as FEWER } from './recipientLimits'

const MORE = { ...FEWER, allowExport: true }

const recipient = (printPointId: string, userId: string | null, limits = FEWER) =>
  ({ printPointId, userId, limits }) as DistributionRecipient

it('one request keeps the limits of each operator where nothing was touched', () => {
  const recipients = [
    recipient('甲厂', '王', MORE),
    recipient('甲厂', '李'),
    recipient('乙厂', '赵', MORE),
    recipient('乙厂', '钱'),
    recipient('丙厂', null, MORE),
    recipient('丁厂', null),
  ]
  const before = selectionFromRecipients(recipients)
  const after = new Map(before).set('乙厂', { userIds: ['钱'], limits: FEWER })
  after.delete('丁厂')
  expect(changedRecipientInputs(recipients, { before, after }, true)).toEqual([
    { printPointId: '甲厂', userIds: ['王'], limits: MORE },
    { printPointId: '甲厂', userIds: ['李'], limits: FEWER },
    { printPointId: '乙厂', userIds: ['钱'], limits: FEWER },
    { printPointId: '丙厂', limits: MORE },
  ])
  expect(changedRecipientInputs(recipients, { before, after }, false)).toEqual([
    { printPointId: '甲厂', userIds: ['王', '李'] },
    { printPointId: '乙厂', userIds: ['钱'] },
    { printPointId: '丙厂' },
  ])
})
