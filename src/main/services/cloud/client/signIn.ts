import type {
  AddAccountCheck,
  CloudLoginRequest,
  LoginOutcome,
  SignedIn,
} from '@bridge/cloud/accountRecords'
import type { CloudAccountApi } from '@bridge/cloud/cloudApi'
import { ACCOUNT_LIMIT } from '@bridge/cloud/cloudState'
import { teamCodeOfLoginName } from '../accounts/accountIndex'
import { CloudRequestError } from '../http/cloudRequestError'
import type { ClientContext } from './cloudClientDeps'
import type { LoginChoices, Membership } from './membership'
import { call, perform } from './operations'
import type { RememberedLogin } from './rememberedLogin'

interface PendingPasswordChange {
  choices: LoginChoices
  token: string
}

type SignInApi = Pick<
  CloudAccountApi,
  'checkAddAccount' | 'login' | 'changeInitialPassword' | 'changePassword' | 'logout'
>

export function createSignIn(
  context: ClientContext,
  membership: Membership,
  remembered: RememberedLogin,
): SignInApi {
  const { kept, transport, deviceInfo } = context
  let pendingChange: PendingPasswordChange | null = null

  /** Answers from the index alone. */
  async function precheck(loginName: string): Promise<AddAccountCheck> {
    const { accounts } = kept.index
    const known = accounts.find((entry) => entry.loginName === loginName)
    if (known) return { kind: 'relogin', accountKey: known.accountKey }
    const teamCode = context.sameTeamMultiAccount ? null : teamCodeOfLoginName(loginName)
    const colleague = accounts.find((entry) => entry.teamCode === teamCode)
    if (!colleague)
      return accounts.length >= ACCOUNT_LIMIT
        ? { kind: 'limit', limit: ACCOUNT_LIMIT }
        : { kind: 'new' }
    const { accountKey, displayName } = colleague
    const pendingRecords = (await kept.runtimes.get(accountKey)?.pendingRecords()) ?? 0
    return {
      kind: 'replace',
      accountKey,
      loginName: colleague.loginName,
      displayName,
      pendingRecords,
    }
  }

  async function login(request: CloudLoginRequest): Promise<LoginOutcome> {
    const { password, remember, activate = true, replaceAccountKey } = request
    const loginName = plainName(request.loginName)
    const check = await precheck(loginName)
    if (check.kind === 'limit') throw new CloudRequestError('ACCOUNT_LIMIT')
    if (check.kind === 'replace' && check.accountKey !== replaceAccountKey)
      throw new CloudRequestError('ACCOUNT_SAME_TEAM')
    const answer = await transport.call(
      'login',
      { body: { loginName, password, device: await deviceInfo() } },
      null,
    )
    await remembered.rememberLoginName(remember ? loginName : null)
    const choices = { loginName, activate, replaceAccountKey }
    if (answer.kind === 'ok') return complete(answer, choices)
    const { kind, changeToken, changeTokenExpiresAt } = answer
    pendingChange = { choices, token: changeToken }
    context.emitState()
    return { kind, changeTokenExpiresAt }
  }

  async function changeInitialPassword(newPassword: string): Promise<SignedIn> {
    if (!pendingChange) throw new CloudRequestError('NOT_LOGGED_IN')
    const { choices, token } = pendingChange
    const answer = await transport.call(
      'firstPassword',
      { body: { newPassword, device: await deviceInfo() } },
      token,
    )
    if (answer.kind !== 'ok') throw new CloudRequestError('INTERNAL_ERROR')
    return complete(answer, choices)
  }

  async function complete(...args: Parameters<Membership['completeLogin']>): Promise<SignedIn> {
    const signedIn = await membership.completeLogin(...args)
    pendingChange = null
    return signedIn
  }

  return {
    checkAddAccount: (loginName) =>
      perform(context, '云端操作', () => precheck(plainName(loginName))),
    login: (request) => perform(context, '登录', () => login(request)),
    changeInitialPassword: (newPassword) =>
      perform(context, '首次修改密码', () => changeInitialPassword(newPassword)),
    changePassword: (oldPassword, newPassword) =>
      call(context, async (send, runtime) => {
        const { tokens } = await send('changePassword', { body: { oldPassword, newPassword } })
        await runtime.storeTokens(tokens)
      }),
    logout: () =>
      call(context, async (_, runtime) => {
        const pendingRecords = await runtime.pendingRecords()
        await runtime.revokeRefreshToken()
        await membership.removeAccount(runtime.accountKey, runtime, null)
        return { pendingRecords }
      }),
  }
}

function plainName(loginName: string): string {
  return loginName.trim().toLowerCase()
}
