/*
 * Checks the arguments of account and signup calls before passing them to the main process. The
 * checking methods are async, so an assertion that throws turns into a rejected promise and the
 * request after it is not made. Signup channels carry the longer prefix `cloud:signup:`.
 */
import { assertString } from '@bridge/checks/arguments'
import {
  assertIdentityTarget,
  assertLoginRequest,
  assertShortString,
  assertSignupRequest,
} from '@bridge/checks/cloudArguments'
import type { CloudAccountApi, CloudSignupApi } from '@bridge/cloud/cloudApi'
import type { RequestMain } from '@bridge/mainProcess'

export function createAccountMethods(request: RequestMain): CloudAccountApi {
  return {
    async checkAddAccount(loginName) {
      // At most 40 characters pass, so a name of 41 is refused before a request is made.
      assertShortString(loginName, 'loginName', 40)
      return request('cloud:checkAddAccount', loginName)
    },
    async login(credentials) {
      assertLoginRequest(credentials)
      return request('cloud:login', credentials)
    },
    async changeInitialPassword(newPassword) {
      assertString(newPassword, 'newPassword')
      return request('cloud:changeInitialPassword', newPassword)
    },
    async changePassword(oldPassword, newPassword) {
      // The old password is checked first, so when neither is a string the error is about
      // `oldPassword`.
      assertString(oldPassword, 'oldPassword')
      assertString(newPassword, 'newPassword')
      return request('cloud:changePassword', oldPassword, newPassword)
    },
    logout: () => request('cloud:logout'),
    async switchIdentity(target) {
      assertIdentityTarget(target)
      return request('cloud:switchIdentity', target)
    },
    noteClipboardWrite: () => request('cloud:noteClipboardWrite'),
    syncNow: () => request('cloud:syncNow'),
  }
}

export function createSignupGroup(request: RequestMain): CloudSignupApi {
  return {
    async sendCode(phone) {
      assertShortString(phone, 'phone', 20)
      return request('cloud:signup:sendCode', phone)
    },
    async submit(form) {
      assertSignupRequest(form)
      return request('cloud:signup:submit', form)
    },
  }
}
