import { expect, it } from 'vitest'
import { PERMISSION_CODES } from '@contract/index'
import { distributionActions } from './distributionActions'
import { computeSharedBanner, sharedPrintBlock } from './sharedBanner'
import { signedIn } from './testing/signedIn'

it.each([
  {
    status: 'active',
    outside: 0,
    flags: 'create publishVersion rename assign setLimits status viewUsage',
  },
  { status: 'disabled', outside: 0, flags: 'create rename assign setLimits status viewUsage' },
  { status: 'active', outside: 1, flags: 'create viewUsage scopeLocked' },
] as const)('a distribution, $status, with $outside out of scope', ({ status, outside, flags }) => {
  const distribution = { status, outOfScopeRecipientCount: outside }
  const actions = distributionActions(signedIn('admin', [...PERMISSION_CODES]), distribution)
  const allowed = Object.entries(actions).flatMap(([name, isOn]) => (isOn ? [name] : []))
  expect(allowed.join(' ')).toBe(flags)
})

const SHARED = { kind: 'shared', distributionId: 'd', revision: 1 } as const
const TASK = { kind: 'task', taskId: 't', revision: 1 } as const

it.each([
  { status: 'active', rights: { content: SHARED }, banner: 'update' },
  { status: 'removed', rights: { content: SHARED, canPrint: true }, banner: 'removed' },
  {
    status: 'active',
    rights: { content: SHARED, canPrint: false, block: 'disabled' },
    banner: 'disabled',
  },
  { status: 'active', rights: { content: SHARED, canPrint: false }, banner: 'permission' },
  { status: 'active', rights: { content: TASK, canPrint: false }, banner: 'update' },
] as const)('an old shared template, $status, under $rights', ({ status, rights, banner }) => {
  const opened = { status, openedRevision: 1, latestRevision: 2 }
  const policy = { isPrinterMode: true, canEditQty: true, canExport: false, ...rights }
  expect(computeSharedBanner(opened, sharedPrintBlock(opened, policy))?.kind).toBe(banner)
})
