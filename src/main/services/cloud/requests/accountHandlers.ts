/*
 * Turns requests about the account and about signing up into backend calls, once their arguments
 * have passed. Malformed arguments throw, while a signup that is not offered is answered with a
 * failure code instead. Login and switch requests are rebuilt as new objects, so the backend
 * receives what was checked and not the page's own object.
 */
import { brand } from '@brands/registry'
import { LOGIN_FIELDS } from '@bridge/checks/cloudArguments'
import { hasOnlyKeys, isAccountKey, isCloudIdentity } from '@bridge/checks/cloudPayloads'
import type { CloudLoginRequest } from '@bridge/cloud/accountRecords'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import { fail } from '@bridge/cloud/cloudResult'
import type { SwitchTarget } from '@bridge/cloud/cloudState'
import { mainlandPhoneSchema, signupRequestSchema } from '@contract/index'
import { isRecord } from '@/core/document/jsonRecord'
import type { CloudHandlers, HandlersOf } from './handlerTypes'
import { isTextOf, parsed, refuse, text } from './plainArguments'

const MAX_LOGIN_NAME_LENGTH = 40

/**
 * A failed check throws at once here rather than returning a rejected promise; the async callback
 * in `registerCloud` is what makes a rejection of it.
 */
export function createAccountHandlers(backend: CloudApi) {
  return {
    'cloud:getState': () => backend.getState(),
    'cloud:login': (request) => backend.login(assertCloudLoginRequest(request)),
    'cloud:changeInitialPassword': (newPassword) =>
      backend.changeInitialPassword(text(newPassword, 'newPassword')),
    'cloud:changePassword': (oldPassword, newPassword) =>
      backend.changePassword(text(oldPassword, 'oldPassword'), text(newPassword, 'newPassword')),
    'cloud:logout': () => backend.logout(),
    'cloud:checkAddAccount': (loginName) =>
      backend.checkAddAccount(isLoginName(loginName) ? loginName : refuse('账号名格式无效')),
    'cloud:switchIdentity': (target) => backend.switchIdentity(assertSwitchTarget(target)),
    'cloud:noteClipboardWrite': (...args) =>
      args.length === 0 ? backend.noteClipboardWrite() : refuse('记录剪贴板写入不接受参数'),
    'cloud:syncNow': () => backend.syncNow(),
  } satisfies Partial<CloudHandlers>
}

export function createSignupHandlers({ signup }: CloudApi): HandlersOf<'signup'> {
  const isOffered = brand.features.purchase
  return {
    async 'cloud:signup:sendCode'(phone) {
      // Comes before the parsing, so that even a malformed number is answered with this code and
      // does not throw.
      if (!isOffered) return fail('CLIENT_TOO_OLD')
      const number = parsed(mainlandPhoneSchema, phone)
      // `??` looks at the promise, not at its result: it is a backend without `signup` that gets
      // the code here.
      return signup?.sendCode(number) ?? fail('CLIENT_TOO_OLD')
    },
    async 'cloud:signup:submit'(request) {
      if (!isOffered) return fail('CLIENT_TOO_OLD')
      const form = parsed(signupRequestSchema, request)
      return signup?.submit(form) ?? fail('CLIENT_TOO_OLD')
    },
  }
}

function assertCloudLoginRequest(request: unknown): CloudLoginRequest {
  const invalid = '登录参数格式无效'
  if (!isRecord(request) || !hasOnlyKeys(request, LOGIN_FIELDS)) refuse(invalid)
  const { loginName, password, remember, activate, replaceAccountKey } = request
  if (!isLoginName(loginName) || !isTextOf(password, 1) || typeof remember !== 'boolean')
    refuse(invalid)
  if (activate !== undefined && typeof activate !== 'boolean') refuse(invalid)
  if (replaceAccountKey !== undefined && !isAccountKey(replaceAccountKey)) refuse(invalid)
  // Optional members are spread in only when given, so a left-out `activate` stays absent rather
  // than becoming `undefined`.
  return {
    loginName,
    password,
    remember,
    ...(activate !== undefined && { activate }),
    ...(replaceAccountKey !== undefined && { replaceAccountKey }),
  }
}

function assertSwitchTarget(target: unknown): SwitchTarget {
  // A switch needs a target, so `none` is refused even if it is a well-formed identity.
  if (!isCloudIdentity(target) || target.kind === 'none') refuse('身份参数格式无效')
  return { ...target }
}

function isLoginName(value: unknown): value is string {
  // From 1 to 40 characters: 41 are refused, and so is an empty name.
  return isTextOf(value, 1, MAX_LOGIN_NAME_LENGTH)
}
