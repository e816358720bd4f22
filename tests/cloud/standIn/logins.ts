/*
 * Keeps accounts, devices and token chains in memory and decides who a token belongs to. Signing
 * in, or setting a first password, leads to `#begin`, which binds the device and opens a `Login`;
 * `#issue` then gives that login its token pair, and does so again on each refresh or password
 * change. The token maps point to shared `Login` objects, so setting `endedWith` on one cuts off
 * all its tokens at once. Accounts are created on first use, and `loginRoutes` only unpacks
 * requests for these methods.
 */
import { randomUUID } from 'node:crypto'
import { now } from '@/core/identifiers'
import type {
  Device,
  DeviceInfo,
  ErrorCode,
  LoginRequest,
  LoginResponse,
  TokenPair,
  UserSummary,
} from '@contract/index'
import { isoTime } from '@main/services/cloud/http/timing'
import { refuse, type RouteHandlers } from './routeHandlers'
import { sessionOf, type Team } from './teams'

const DEVICE_LIMIT = 2
const CHANGE_TOKEN_LIFE_MS = 10 * 60_000
const REFRESH_LIFE_MS = 30 * 24 * 60 * 60_000

export interface Account {
  team: Team
  user: UserSummary
  password: string | undefined
  mustChangePassword: boolean
  /** By device hash. */
  devices: Map<string, Device>
}

/** One chain of tokens. */
export interface Login {
  account: Account
  device: Device
  /**
   * Only the newest one; an older token of the chain is recognised by differing from it.
   */
  refreshToken: string | null
  /** What every later use of its tokens is answered. */
  endedWith: ErrorCode | null
}

/** Who may sign in, and who has. */
export class Logins {
  /** Of the tokens that are issued from now on. */
  accessLifeMs = 15 * 60_000
  /**
   * Ended logins stay in the list, marked by `endedWith`.
   */
  readonly all: Login[] = []
  readonly #teams: Team[]
  readonly #password: string | undefined
  readonly #accounts = new Map<string, Account>()
  readonly #accessTokens = new Map<string, { login: Login; expiresAt: number }>()
  /**
   * Spent tokens are kept on purpose: a reused one must still lead to its login so that the chain
   * can be ended.
   */
  readonly #refreshTokens = new Map<string, Login>()
  readonly #changeTokens = new Map<string, Account>()

  constructor(teams: Team[], password: string | undefined) {
    this.#teams = teams
    this.#password = password
  }

  /** Every member of every team has one, with the common password until it is changed. */
  account(loginName: string): Account {
    // With the same login name in two teams, the first team in order wins.
    const [member] = this.#teams.flatMap((team) =>
      team.users.filter((user) => user.loginName === loginName).map((user) => ({ team, user })),
    )
    if (!member) refuse('INVALID_CREDENTIALS')
    const account = this.#accounts.get(loginName) ?? {
      ...member,
      password: this.#password,
      mustChangePassword: false,
      devices: new Map(),
    }
    // Stored so that the next call returns the same object, with its changed password and bound
    // devices.
    this.#accounts.set(loginName, account)
    return account
  }

  signIn({ loginName, password, device }: LoginRequest): LoginResponse {
    const account = this.account(loginName)
    // Checked before the status, so a wrong password for a disabled account is answered as wrong
    // credentials.
    if (password !== account.password) refuse('INVALID_CREDENTIALS')
    if (account.user.status === 'disabled') refuse('ACCOUNT_DISABLED')
    // While a password change is due, no device is bound and no login begins; the client gets a
    // change token instead.
    if (!account.mustChangePassword) return this.#begin(account, device)
    const changeToken = newToken()
    this.#changeTokens.set(changeToken, account)
    return {
      kind: 'password_change_required',
      changeToken,
      changeTokenExpiresAt: isoTime(Date.now() + CHANGE_TOKEN_LIFE_MS),
    }
  }

  setFirstPassword(changeToken: string, newPassword: string, device: DeviceInfo): LoginResponse {
    const account = this.#changeTokens.get(changeToken) ?? refuse('TOKEN_INVALID')
    // Runs before the token is deleted, so a password refused as weak leaves the change token
    // usable for another try.
    setPassword(account, newPassword)
    this.#changeTokens.delete(changeToken)
    return this.#begin(account, device)
  }

  changePassword(login: Login, oldPassword: string, newPassword: string): TokenPair {
    if (oldPassword !== login.account.password) refuse('INVALID_CREDENTIALS')
    setPassword(login.account, newPassword)
    // The member's other logins end, while the one that made the change lives on and gets a new
    // pair below.
    this.end('TOKEN_INVALID', (other) => other !== login && other.account === login.account)
    return this.#issue(login)
  }

  /** A spent token ends its whole chain: somebody else may hold it. */
  refresh(refreshToken: string, deviceHash: string): TokenPair {
    const login = this.#refreshTokens.get(refreshToken) ?? refuse('TOKEN_INVALID')
    // If R1 was exchanged for R2 and R1 turns up again, the chain ends, and R2 is refused with the
    // same code afterwards. `??=` keeps an earlier reason, such as a logout.
    if (login.refreshToken !== refreshToken) login.endedWith ??= 'REFRESH_REUSED'
    assertAlive(login)
    // Compares the device objects themselves: the hash must lead to the very device the login
    // began on. An unknown hash gives undefined and is refused too. The refresh token is not spent
    // by this refusal.
    if (login.account.devices.get(deviceHash) !== login.device) refuse('DEVICE_MISMATCH')
    return this.#issue(login)
  }

  authenticate(accessToken: string): Login {
    const { login, expiresAt } = this.#accessTokens.get(accessToken) ?? refuse('TOKEN_INVALID')
    // Comes before the expiry check, so a token that is both ended and expired reports why its
    // login ended and does not invite a refresh.
    assertAlive(login)
    if (Date.now() >= expiresAt) refuse('TOKEN_EXPIRED')
    return login
  }

  end(code: ErrorCode, isMeant: (login: Login) => boolean): void {
    for (const login of this.all.filter(isMeant)) login.endedWith ??= code
  }

  /** Sooner than their holders were told. */
  expireAccessTokens(): void {
    // Zero lies before any current time, so the next use is answered `TOKEN_EXPIRED`. Refresh
    // tokens keep working.
    for (const token of this.#accessTokens.values()) token.expiresAt = 0
  }

  #begin(account: Account, { hash, ...description }: DeviceInfo): LoginResponse {
    const { devices, team, user } = account
    // A known device may always sign in again. With two bound, only a third hash is refused.
    if (!devices.has(hash) && devices.size >= DEVICE_LIMIT) refuse('DEVICE_LIMIT')
    const device = devices.get(hash) ?? {
      id: randomUUID(),
      ...description,
      boundAt: now(),
      lastSeenAt: now(),
      isCurrent: false,
    }
    // `Map.set` returns the map, so this binds the device and takes the new count in one step.
    user.boundDeviceCount = devices.set(hash, device).size
    user.lastLoginAt = now()
    // Signing in again on the same device opens another chain and leaves the earlier one alive.
    const login: Login = { account, device, refreshToken: null, endedWith: null }
    this.all.push(login)
    return { kind: 'ok', tokens: this.#issue(login), session: sessionOf(team, user) }
  }

  #issue(login: Login): TokenPair {
    const [accessToken, refreshToken] = [newToken(), newToken()]
    const expiresAt = Date.now() + this.accessLifeMs
    this.#accessTokens.set(accessToken, { login, expiresAt })
    this.#refreshTokens.set(refreshToken, login)
    // From here on the previous refresh token counts as spent. Access tokens already issued stay
    // valid until their own expiry.
    login.refreshToken = refreshToken
    return {
      accessToken,
      accessExpiresAt: isoTime(expiresAt),
      refreshToken,
      refreshExpiresAt: isoTime(Date.now() + REFRESH_LIFE_MS),
    }
  }
}

function assertAlive({ endedWith, account }: Login): void {
  // A disabled account outranks the reason for which the login ended.
  if (account.user.status === 'disabled') refuse('ACCOUNT_DISABLED')
  if (endedWith) refuse(endedWith)
}

function setPassword(account: Account, password: string): void {
  // Requires 8 to 64 characters with at least one letter from a to z, in either case, and one
  // digit: "abcdefg1" passes, "12345678" does not. The login name itself is refused as well.
  if (!/^(?=.*[a-z])(?=.*\d).{8,64}$/i.test(password) || password === account.user.loginName)
    refuse('WEAK_PASSWORD')
  account.password = password
  account.mustChangePassword = false
}

function newToken(): string {
  return `token-${randomUUID()}`
}

export function loginRoutes(logins: Logins): RouteHandlers {
  return {
    login: ({ body }) => logins.signIn(body),
    firstPassword: ({ token, body }) =>
      logins.setFirstPassword(token, body.newPassword, body.device),
    refresh: ({ body }) => ({ tokens: logins.refresh(body.refreshToken, body.deviceHash) }),
    // Matches only a login's newest refresh token. A spent or unknown one ends nothing, and the
    // logout still succeeds.
    logout: ({ body }) =>
      void logins.end('TOKEN_INVALID', (login) => login.refreshToken === body.refreshToken),
    changePassword: ({ login, body }) => ({
      tokens: logins.changePassword(login, body.oldPassword, body.newPassword),
    }),
    // A test that wants a sign-up scripts its answers.
    sendSignupSmsCode: () => refuse('SIGNUP_UNAVAILABLE'),
    signup: () => refuse('SIGNUP_UNAVAILABLE'),
  }
}
