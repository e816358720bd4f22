/*
 * Sends the two requests of a company's signup, the code by SMS and the signup itself, straight
 * through the transport without any account's session. Both go through `publicCall`, which turns
 * the outcome into a result: the answer on success, or a refusal that may carry counts for the
 * page to show.
 */
import type { CloudSignupApi } from '@bridge/cloud/cloudApi'
import { ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { RouteId } from '@contract/index'
import type { RouteAnswer } from '@main/services/cloud/http/apiTransport'
import { CloudRequestError } from '@main/services/cloud/http/cloudRequestError'
import type { ClientContext } from '../cloudClientDeps'
import { failure } from '../operations'

/** Needs no account, and so does not wait for the accounts to be read. */
export function createSignupGroup(context: ClientContext): CloudSignupApi {
  async function publicCall<Id extends RouteId>(
    id: Id,
    body: unknown,
    action: string,
  ): Promise<CloudResult<RouteAnswer<Id>>> {
    try {
      return ok(await context.transport.call(id, { body }, null))
    } catch (error) {
      const refusal = failure(context, error, action)
      // Copied only when they are whole numbers: 60 is passed on, while "60" or 1.5 is left out.
      // For an error of another kind `count` is `false`, which fails the same test.
      for (const name of ['retryAfterSeconds', 'attemptsLeft'] as const) {
        const count = error instanceof CloudRequestError && error.details?.[name]
        if (typeof count === 'number' && Number.isInteger(count)) refusal[name] = count
      }
      return refusal
    }
  }

  return {
    sendCode: (phone) =>
      publicCall('sendSignupSmsCode', { phone, purpose: 'signup' }, '获取注册验证码'),
    submit: (request) => publicCall('signup', request, '注册公司'),
  }
}
