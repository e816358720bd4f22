import {
  fail,
  ok,
  type CloudErrorCode,
  type CloudFailure,
  type CloudResult,
} from '@bridge/cloud/cloudResult'
import { ROUTES, type RouteId } from '@contract/index'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { RouteAnswer, RouteCallInput } from '../http/apiTransport'
import { CloudRequestError, errorCodeOf } from '../http/cloudRequestError'
import type { ClientContext } from './cloudClientDeps'

/** Sends for the account that was current when the operation began, to its very end. */
export type Send = <Id extends RouteId>(id: Id, input?: RouteCallInput) => Promise<RouteAnswer<Id>>

const PERMISSION_REFRESH_CODES: CloudErrorCode[] = ['FORBIDDEN', 'SCOPE_FORBIDDEN']

/** Makes a result of whatever happens. The action names an unexpected error in the log. */
export async function perform<T>(
  context: ClientContext,
  action: string,
  work: () => Promise<T>,
): Promise<CloudResult<T>> {
  try {
    await context.start()
    return ok(await work())
  } catch (error) {
    return failure(context, error, action)
  }
}

/** An operation of the current account on the service. */
export function call<T>(
  context: ClientContext,
  work: (send: Send, runtime: AccountRuntime) => Promise<T>,
): Promise<CloudResult<T>> {
  return perform(context, '云端操作', () => {
    const runtime = context.kept.requireCurrent()
    return work((id, input = {}) => authorized(runtime, id, input), runtime)
  })
}

/** An operation of one route, whose answer is the value. */
export function callRoute<Id extends RouteId>(
  context: ClientContext,
  id: Id,
  input?: RouteCallInput,
): Promise<CloudResult<RouteAnswer<Id>>> {
  return call(context, (send) => send(id, input))
}

/** An operation of one route, whose answer holds the value as this member. */
export function callFor<Id extends RouteId, Member extends keyof RouteAnswer<Id>>(
  context: ClientContext,
  id: Id,
  member: Member,
  input?: RouteCallInput,
): Promise<CloudResult<RouteAnswer<Id>[Member]>> {
  return call(context, async (send) => (await send(id, input))[member])
}

/** A refusal by the service or the network is an ordinary outcome, and not logged. */
export function failure({ log }: ClientContext, error: unknown, action: string): CloudFailure {
  if (!(error instanceof CloudRequestError)) log.error(`${action}出错`, error)
  return fail(errorCodeOf(error))
}

/** Also asked before long work whose last request it is. */
export function assertMaySend({ session }: AccountRuntime, id: RouteId): void {
  const rule = ROUTES[id].permission
  const held = session.permissions?.codes
  if (held && rule.kind === 'any_of' && !rule.codes.some((code) => held.includes(code))) {
    throw new CloudRequestError('FORBIDDEN')
  }
}

async function authorized<Id extends RouteId>(
  runtime: AccountRuntime,
  id: Id,
  input: RouteCallInput,
) {
  assertMaySend(runtime, id)
  try {
    return await runtime.authorized(id, input)
  } catch (error) {
    // The service knows of a change of rights that has not reached us.
    if (PERMISSION_REFRESH_CODES.includes(errorCodeOf(error))) runtime.engine.syncSoon(0)
    throw error
  }
}
