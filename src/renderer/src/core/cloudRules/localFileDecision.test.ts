/*
 * Runs the decision on a local file through each of its outcomes, and the cleaning of copied file
 * names. Each case changes only a few fields of one usual situation, which by itself ends in
 * 'shared'.
 */
import { expect, it } from 'vitest'
import { decideLocalFile, fileStem, type LocalFileSituation } from './localFileDecision'

const link = {
  version: 1,
  teamId: 't',
  distributionId: 'd',
  linkedAt: '',
  accountKey: 'k',
} as const
const usual: LocalFileSituation = {
  link,
  items: [{ id: 'd', status: 'active' }],
  account: { teamId: 't', accountKey: 'k' },
  printerMode: false,
  canReadList: true,
}

it.each<[string, Partial<LocalFileSituation>]>([
  ['shared', {}],
  ['shared', { link: { ...link, accountKey: undefined } }],
  ['ask', { link: null }],
  ['ask', { link: null, items: [], printerMode: true }],
  ['none', { link: null, items: [{ id: 'd', status: 'disabled' }] }],
  ['none', { link: null, account: null, printerMode: true }],
  ['keep', { link: { version: 1, keepLocal: true } }],
  ['loginRequired', { account: null }],
  ['otherTeam', { account: { teamId: 'u', accountKey: 'l' } }],
  ['otherAccount', { account: { teamId: 't', accountKey: 'l' } }],
  ['notAvailable', { canReadList: false, items: [] }],
  ['removed', { items: [] }],
  ['disabled', { items: [{ id: 'd', status: 'disabled' }] }],
])('%s with %j', (expected, difference) => {
  const decision = decideLocalFile({ ...usual, ...difference })
  // Only an unavailable file has a `reason`; for the others the `kind` is compared.
  expect('reason' in decision ? decision.reason : decision.kind).toBe(expected)
})

// In the last case only the copy mark goes: the number before it belongs to the name, since the
// number pattern is tried once, at the very end.
it.each([
  ['C:\\桌面\\订单 - 副本 (2).BVKP', '订单'],
  ['/home/订单（3）.bvkp', '订单'],
  ['订单 (2) - 副本.bvkp', '订单 (2)'],
])('%s is a copy of %s', (path, stem) => {
  expect(fileStem(path)).toBe(stem)
})
