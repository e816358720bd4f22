import type { TokenPair } from '@contract/index'
import { CloudRequestError } from '../http/cloudRequestError'
import type { AccountRuntimeHost } from './accountRuntimeHost'
import type { SessionFile } from './sessionFile'

type TokenHost = Pick<AccountRuntimeHost, 'config' | 'transport' | 'deviceHash' | 'log' | 'now'>

/** An account's two tokens: the access token in memory, the refresh token in its session file. */
export class AccountTokens {
  readonly #host: TokenHost
  readonly #sessionFile: SessionFile
  #access: { token: string; expiresAt: number } | null = null
  #refreshFlight: Promise<string> | null = null
  #generation = 0

  constructor(host: TokenHost, sessionFile: SessionFile) {
    this.#host = host
    this.#sessionFile = sessionFile
  }

  /** Grows whenever the chain of tokens ends. What befalls an earlier chain no longer counts. */
  get generation(): number {
    return this.#generation
  }

  /** Null ends the chain without beginning another. */
  beginChain(tokens: TokenPair | null): void {
    this.#generation++
    this.#refreshFlight = null
    this.#access = tokens && this.#accessOf(tokens)
  }

  /** Everybody shares one refresh: the service takes a second use of a refresh token for theft. */
  async accessToken(): Promise<string> {
    if (this.#refreshFlight) return this.#refreshFlight
    const { config, now } = this.#host
    if (this.#access && now() < this.#access.expiresAt - config.accessRefreshMarginMs)
      return this.#access.token
    const flight = this.#refreshAccess().finally(() => {
      if (this.#refreshFlight === flight) this.#refreshFlight = null
    })
    return (this.#refreshFlight = flight)
  }

  /** The token may have been replaced since it was sent. */
  forgetAccess(token: string | undefined): void {
    if (this.#access?.token === token) this.#access = null
  }

  async refreshToken(): Promise<string> {
    const token = (await this.#sessionFile.read())?.refreshToken
    if (!token) throw new CloudRequestError('NOT_LOGGED_IN')
    return token
  }

  /** When the disk refuses, the token serves from memory, and the next sync writes it again. */
  async storeRefreshToken({ refreshToken, refreshExpiresAt }: TokenPair): Promise<void> {
    try {
      await this.#sessionFile.update({ refreshToken, refreshExpiresAt })
    } catch (error) {
      this.#host.log.error('保存刷新令牌失败', error)
    }
  }

  async #refreshAccess(): Promise<string> {
    const generation = this.#generation
    const body = {
      refreshToken: await this.refreshToken(),
      deviceHash: await this.#host.deviceHash(),
    }
    const { tokens } = await this.#host.transport.call('refresh', { body }, null)
    if (generation !== this.#generation) throw new CloudRequestError('NOT_LOGGED_IN')
    this.#access = this.#accessOf(tokens)
    await this.storeRefreshToken(tokens)
    return tokens.accessToken
  }

  /** A token that comes expired comes to a clock that runs ahead: the service will say when it ends. */
  #accessOf({ accessToken, accessExpiresAt }: TokenPair) {
    const { config, now } = this.#host
    const expiresAt = Date.parse(accessExpiresAt)
    const isClockAhead = now() >= expiresAt - config.accessRefreshMarginMs
    return { token: accessToken, expiresAt: isClockAhead ? Infinity : expiresAt }
  }
}
