import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import { text as readText } from 'node:stream/consumers'
import { parseJson } from '@/core/document/jsonRecord'
import {
  ERROR_HTTP_STATUS,
  errorBodySchema,
  PROTOCOL_HEADER,
  PROTOCOL_VERSION,
  ROUTES,
  type ErrorCode,
  type Route,
  type RouteId,
} from '@contract/index'
import type { Logins } from './logins'
import { type Login } from './logins'
import { Refusal, refuse, type RouteHandlers } from './routeHandlers'
import { holds } from './teams'

export interface ReceivedRequest {
  route: RouteId
  params: Record<string, string>
  query: Record<string, string>
  body: unknown
  /** Empty without one. */
  token: string
  url: URL
  headers: IncomingHttpHeaders
}

export interface Reply {
  status: number
  body: unknown
}

const PATTERNS = Object.values(ROUTES).map(({ id, method, path }) => ({
  id,
  method,
  pattern: new RegExp(`^${path.replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`),
}))

/** Null for an address that is no route. */
export async function readRequest(message: IncomingMessage): Promise<ReceivedRequest | null> {
  const { headers, socket } = message
  const url = new URL(
    message.url ?? '',
    `${'encrypted' in socket ? 'https' : 'http'}://${headers.host}`,
  )
  const text = await readText(message)
  const route = PATTERNS.find(
    ({ method, pattern }) => method === message.method && pattern.test(url.pathname),
  )
  if (!route) return null
  const params = Object.entries(route.pattern.exec(url.pathname)?.groups ?? {}).map(
    ([name, value]) => [name, decodeURIComponent(value)],
  )
  return {
    route: route.id,
    params: Object.fromEntries(params),
    query: Object.fromEntries(url.searchParams),
    body: text === '' ? undefined : parseJson(text),
    token: headers.authorization?.replace(/^Bearer /, '') ?? '',
    url,
    headers,
  }
}

/** Both gates, the records of the request, the work, and the record of the answer. */
export async function answerRequest(
  request: ReceivedRequest,
  handlers: RouteHandlers,
  logins: Logins,
): Promise<Reply> {
  const route: Route = ROUTES[request.route]
  const handler = handlers[request.route] as ((call: unknown) => unknown) | undefined
  try {
    if (!handler) refuse('NOT_FOUND')
    const isCall = request.route !== 'fileDownload'
    if (isCall && request.headers[PROTOCOL_HEADER.toLowerCase()] !== String(PROTOCOL_VERSION))
      refuse('CLIENT_TOO_OLD')
    const login = admit(route, request.token, logins)
    const [params, query, body] = (['params', 'query', 'body'] as const).map((part) => {
      const parsed = route.request[part]?.safeParse(request[part])
      return parsed?.success === false ? refuse('VALIDATION_FAILED') : parsed?.data
    })
    const answer = route.response.parse(
      await handler({ ...request, params, query, body, login, ...login?.account }),
    )
    return { status: answer === undefined ? 204 : 200, body: answer }
  } catch (error) {
    if (error instanceof Refusal) return refusalReply(error.code, error.details)
    throw error
  }
}

export function refusalReply(code: ErrorCode, details?: Record<string, unknown>): Reply {
  return {
    status: ERROR_HTTP_STATUS[code],
    body: errorBodySchema.parse({ error: { code, message: code, details } }),
  }
}

export function sendReply(response: ServerResponse, { status, body }: Reply): void {
  if (body === undefined || typeof body === 'string' || Buffer.isBuffer(body))
    response.writeHead(status).end(body)
  else response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body))
}

function admit({ roles, permission }: Route, token: string, logins: Logins): Login | undefined {
  if (roles === 'public' || roles === 'password_change') return undefined
  const login = logins.authenticate(token)
  const { team, user } = login.account
  if (roles !== 'any' && !roles.includes(user.role)) refuse('FORBIDDEN')
  if (permission.kind === 'any_of' && !permission.codes.some((code) => holds(team, user, code)))
    refuse('FORBIDDEN')
  return login
}
