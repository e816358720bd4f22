import { expect, it, vi } from 'vitest'
import { ok } from '@bridge/cloud/cloudResult'
import { useLoginForm } from './useLoginForm'

const cloud = vi.hoisted(() => ({
  loginPurpose: 'add',
  loginPrefill: '',
  state: null,
  checkAddAccount: vi.fn(),
  login: vi.fn(async () => ({ ok: false, message: '密码不对' })),
}))
vi.mock('@/stores/cloud/useCloud', () => ({ useCloud: () => cloud }))

it('never lets the check of one name replace its account by a name typed meanwhile', async () => {
  cloud.checkAddAccount
    .mockResolvedValueOnce(ok({ kind: 'relogin', accountKey: 'first' }))
    .mockResolvedValueOnce(ok({ kind: 'new' }))
  const form = useLoginForm(vi.fn())
  form.loginName.value = 'first-li'
  form.password.value = 'secret12'

  const submitted = form.submit()
  form.loginName.value = 'second-li'
  await submitted
  expect(cloud.login).not.toHaveBeenCalled()

  await form.submit()
  expect(cloud.login).toHaveBeenCalledExactlyOnceWith('second-li', 'secret12', false, {})
})
