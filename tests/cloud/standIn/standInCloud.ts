import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { now } from '@/core/identifiers'
import {
  PERMISSION_CODES,
  type ErrorCode,
  type PermissionCode,
  type RouteId,
} from '@contract/index'
import { readMockPasswords } from '@main/services/cloud/demo/demoSettings'
import { grantsOf } from '@main/services/cloud/demo/fixtures/permissionFixtures'
import { FIXTURE_LOGINS } from '@main/services/cloud/demo/fixtures/teamFixtures'
import { readDemoSettings } from '../../../scripts/demoSettings.mjs'
import {
  answerRequest,
  readRequest,
  refusalReply,
  sendReply,
  type ReceivedRequest,
  type Reply,
} from './answerRequest'
import { distributionRoutes } from './distributionRoutes'
import { ActiveFault, type Disturbance, type Fault } from './faults'
import { libraryRoutes } from './libraryRoutes'
import { loginRoutes, Logins } from './logins'
import { recordRoutes } from './recordRoutes'
import { find, refuse, type RouteHandlers } from './routeHandlers'
import { SignedFiles } from './signedFiles'
import { SyncFeed } from './syncFeed'
import { taskRoutes } from './taskRoutes'
import { teamRoutes } from './teamRoutes'
import { createTeams, type Team } from './teams'

/** The team service as the contract describes it, in memory, behind a real HTTP server. */
export class StandInCloud {
  readonly passwords = readMockPasswords(readDemoSettings())
  readonly teams = createTeams()
  readonly logins = new Logins(this.teams, this.passwords.password)
  readonly feed = new SyncFeed()
  readonly files = new SignedFiles()
  /** Everything that has arrived, disturbed or not. */
  readonly requests: ReceivedRequest[] = []
  /** Faults of its own, such as an answer that breaks the contract. */
  readonly defects: unknown[] = []
  /** A test may put its own in the place of any; their answers still have to pass the contract. */
  readonly handlers: RouteHandlers = {
    ...loginRoutes(this.logins),
    ...teamRoutes(this.logins, this.passwords.tempPassword),
    ...libraryRoutes(this.files),
    ...taskRoutes(this.files),
    ...distributionRoutes(this.files),
    ...recordRoutes(),
    syncChanges: (call) => this.feed.page(call),
  }
  readonly #faults: ActiveFault[] = []
  readonly #server = createServer((message, response) => void this.serve(message, response))
  #port = 0

  /** For `VELMORA_CLOUD_URL`. */
  get url(): string {
    return `http://127.0.0.1:${this.#port}`
  }

  /** That of "brenvik-admin", "brenvik-design" and "brenvik-print". */
  get team(): Team {
    return this.logins.account(FIXTURE_LOGINS.admin.loginName).team
  }

  /** After a `stop`, at the same address and with everything it knew. */
  async start(port = this.#port): Promise<this> {
    // Its clients decide when a connection has been idle for too long, or a request may be cut.
    this.#server.keepAliveTimeout = 0
    await once(this.#server.listen(port, '127.0.0.1'), 'listening')
    this.#port = (this.#server.address() as AddressInfo).port
    return this
  }

  async stop(): Promise<void> {
    if (!this.#server.listening) return
    this.#server.close().closeAllConnections()
    await once(this.#server, 'close')
  }

  /** "*" stands for every route. Of two disturbances of one request the later counts. */
  disturb(route: RouteId | '*', fault: Fault): Disturbance {
    const active = new ActiveFault(route, fault)
    this.#faults.unshift(active)
    return active
  }

  /** Unlike `stop` it keeps the port, which nobody else can then take. */
  goOffline(): Disturbance {
    return this.disturb('*', { cut: 'before' })
  }

  requestsTo(route: RouteId): ReceivedRequest[] {
    return this.requests.filter((request) => request.route === route)
  }

  /** Grants and denies on top of the member's preset, under a new permission version. */
  changeRights(loginName: string, rights: Partial<Record<PermissionCode, boolean>>): void {
    const { team, user } = this.logins.account(loginName)
    const detail = team.userPermissions.get(user.id) ?? refuse('NOT_FOUND')
    const kept = detail.overrides.filter(({ code }) => !(code in rights))
    const given = PERMISSION_CODES.filter((code) => code in rights).map((code) => ({
      code,
      effect: rights[code] ? ('allow' as const) : ('deny' as const),
    }))
    Object.assign(
      detail,
      grantsOf(find(team.permissionPresets, detail.preset.id), [...kept, ...given], now()),
    )
    detail.permissionVersion++
  }

  /** Every token that the member holds is answered with this code from now on. */
  revokeLogin(loginName: string, code: ErrorCode = 'TOKEN_INVALID'): void {
    this.logins.end(code, ({ account }) => account.user.loginName === loginName)
  }

  /** Another server, such as one for HTTPS, may hand its requests over too. */
  async serve(message: IncomingMessage, response: ServerResponse): Promise<void> {
    // A client that is killed leaves half a request behind.
    const request = await readRequest(message).catch(() => null)
    if (!request) return sendReply(response, refusalReply('NOT_FOUND'))
    this.requests.push(request)
    const active = this.#faults.find((each) => each.takes(request.route))
    if (await active?.meet('before')) return void response.destroy()
    const first = await this.#replyTo(request, active?.fault ?? {})
    const second = active?.fault.twice && (await this.#replyTo(request, {}))
    const reply = active?.fault.twice === 'second' && second ? second : first
    if (await active?.meet('after')) return void response.destroy()
    sendReply(response, reply)
  }

  async #replyTo(request: ReceivedRequest, fault: Fault): Promise<Reply> {
    if (fault.refuse) return refusalReply(fault.refuse, fault.details)
    if ('status' in fault || 'body' in fault)
      return { status: fault.status ?? 200, body: fault.body }
    try {
      const { status, body } = await answerRequest(request, this.handlers, this.logins)
      return { status, body: fault.rewrite && status === 200 ? fault.rewrite(body) : body }
    } catch (error) {
      this.defects.push(error)
      console.error(`The stand-in failed at ${request.route}`, error)
      return refusalReply('INTERNAL_ERROR')
    }
  }
}
