import type { z } from 'zod'
import { parseJson } from '@/core/document/jsonRecord'
import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import {
  APP_VERSION_HEADER,
  errorBodySchema,
  PROTOCOL_HEADER,
  PROTOCOL_VERSION,
  ROUTES,
  type RouteId,
} from '@contract/index'
import type { LogService } from '@main/services/log/logService'
import type { ShellHttp } from '@shell/desktopShell'
import type { CloudConfig } from './cloudConfig'
import { CloudRequestError, TIMED_OUT } from './cloudRequestError'
import { timedTransfer } from './timedTransfer'

const GATEWAY_TIMEOUT = 504

interface ApiTransportOptions {
  config: Pick<CloudConfig, 'apiBaseUrl' | 'requestTimeoutMs' | 'downloadTimeoutMs'>
  fetch: ShellHttp['fetch']
  warmUp?: ShellHttp['warmUp']
  appVersion: string
  log: Pick<LogService, 'warn'>
}

export interface RouteCallInput {
  params?: Record<string, string | number>
  query?: Record<string, string | number | boolean | undefined>
  body?: unknown
}

export type RouteAnswer<Id extends RouteId> = z.output<(typeof ROUTES)[Id]['response']>

/** One exchange with the service. It knows no accounts and never tries twice. */
export class ApiTransport {
  readonly #options: ApiTransportOptions

  constructor(options: ApiTransportOptions) {
    this.#options = options
  }

  async call<Id extends RouteId>(
    id: Id,
    input: RouteCallInput,
    token: string | null,
  ): Promise<RouteAnswer<Id>> {
    const { config, fetch, warmUp, appVersion, log } = this.#options
    const route = ROUTES[id]
    const url = config.apiBaseUrl + filledPath(route.path, input) + queryText(input)
    const body = input.body === undefined ? undefined : JSON.stringify(input.body)
    const headers = {
      [PROTOCOL_HEADER]: String(PROTOCOL_VERSION),
      [APP_VERSION_HEADER]: appVersion,
      accept: 'application/json',
      ...(token !== null && { authorization: `Bearer ${token}` }),
      ...(body !== undefined && { 'content-type': 'application/json' }),
    }
    // On a busy computer it may take as long as the service is given for its answer.
    if (warmUp) await warmUp()
    const time = { limitMs: config.requestTimeoutMs, bytesToSend: Buffer.byteLength(body ?? '') }
    const { status, value } = await timedTransfer(time, async ({ signal, bytesOf }) => {
      const request = { method: route.method, headers, body, signal }
      // It would take the token, and whatever the body tells, to a host of somebody else's choice.
      const response = await fetch(url, { ...request, redirect: 'error' })
      const text = async () => new TextDecoder().decode(await bytesOf(response))
      if (!response.ok) throw refusalOf(response.status, await text().catch(() => ''))
      return {
        status: response.status,
        value: response.status === 204 ? undefined : JSON.parse(await text()),
      }
    })
    const answer = route.response.safeParse(value)
    // The compiler does not follow one id through the table to its record.
    if (answer.success) return answer.data as RouteAnswer<Id>
    log.warn('服务器响应与接口契约不符', { route: id, status })
    throw new CloudRequestError('INTERNAL_ERROR')
  }

  /**
   * The signature in the address is all the authority that goes along. Of a file that is larger than
   * promised comes only enough to tell it from the right one.
   */
  download(url: string, size: number): Promise<Buffer> {
    const { config, fetch } = this.#options
    return timedTransfer({ limitMs: config.downloadTimeoutMs }, async ({ signal, bytesOf }) => {
      const response = await fetch(url, { signal })
      if (response.ok) return bytesOf(response, size)
      throw new CloudRequestError(response.status >= 500 ? 'SERVICE_UNAVAILABLE' : 'INTERNAL_ERROR')
    })
  }
}

function filledPath(path: string, { params = {} }: RouteCallInput): string {
  return path.replace(/:([A-Za-z]+)/g, (_, name: string) => {
    const value = params[name]
    if (value === undefined) throw new Error(`接口路径缺少参数 ${name}`)
    // No encoding keeps these from leading to another route.
    if (value === '.' || value === '..') throw new CloudRequestError('VALIDATION_FAILED')
    return encodeURIComponent(value)
  })
}

function queryText({ query = {} }: RouteCallInput): string {
  const members = new URLSearchParams()
  for (const [name, value] of Object.entries(query)) {
    if (value !== undefined) members.append(name, String(value))
  }
  return members.size > 0 ? `?${members}` : ''
}

function refusalOf(status: number, text: string): CloudRequestError {
  const body = errorBodySchema.safeParse(parseJson(text))
  if (!body.success) {
    const code = codeFromStatus(status)
    return new CloudRequestError(code, code, status === GATEWAY_TIMEOUT ? TIMED_OUT : undefined)
  }
  const { code, details } = body.data.error
  return new CloudRequestError(code, code, details)
}

function codeFromStatus(status: number): CloudErrorCode {
  if (status === 401) return 'TOKEN_INVALID'
  if (status === 404) return 'NOT_FOUND'
  if (status === 429) return 'RATE_LIMITED'
  return status >= 500 ? 'SERVICE_UNAVAILABLE' : 'INTERNAL_ERROR'
}
