import { join } from 'node:path'
import { isRecord } from '@/core/document/jsonRecord'
import { SecureFile } from '@main/services/cloud/storage/secureFile'
import type { ProductApiConfig } from '../api/productApiClient'
import type { DataSourceEnvironment } from '../dataSourceEnvironment'
import { desktopLogin } from './desktopLogin'

interface StoredProductToken {
  readonly token: string
  readonly savedAt: string
}

/** Who may ask the source: whoever has a token, or on an office network everybody. */
export class ProductSession {
  loggedIn = false
  private readonly tokenFile: SecureFile<StoredProductToken>
  private loginAbort: AbortController | null = null

  constructor(private readonly env: DataSourceEnvironment) {
    this.tokenFile = new SecureFile(join(env.dir, 'token.bin'), env.codec, parseToken, env.log)
  }

  async load(): Promise<void> {
    this.loggedIn = this.env.noLogin || (await this.token()) !== null
  }

  async token(): Promise<string | null> {
    return (await this.tokenFile.read())?.token ?? null
  }

  /** Takes the place of a login that is still waiting. */
  async signIn({ baseUrl, desktopAuthPath }: ProductApiConfig): Promise<void> {
    this.cancelLogin()
    this.loginAbort = new AbortController()
    const token = await desktopLogin({
      authUrl: new URL(desktopAuthPath, baseUrl).href,
      openExternal: this.env.openExternal,
      allowLoopbackHttp: this.env.allowLoopbackHttp,
      signal: this.loginAbort.signal,
    })
    await this.keep(token)
  }

  cancelLogin(): void {
    this.loginAbort?.abort()
  }

  async keep(token: string): Promise<void> {
    await this.tokenFile.write({ token, savedAt: this.env.now() })
    this.loggedIn = true
  }

  /** Not signed out while the token lies on the disk: the next start would be signed in again. */
  async signOut(): Promise<void> {
    await this.tokenFile.remove()
    this.loggedIn = this.env.noLogin
  }

  /** For a token that the source refused. If it stays on the disk, it is refused again. */
  forget(): void {
    this.loggedIn = this.env.noLogin
    this.tokenFile.remove().catch(() => {})
  }
}

function parseToken(value: unknown): StoredProductToken | null {
  if (!isRecord(value) || typeof value.token !== 'string' || value.token === '') return null
  return { token: value.token, savedAt: String(value.savedAt ?? '') }
}
