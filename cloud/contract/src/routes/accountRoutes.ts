/*
 * Declares the calls for signing in and out, renewing a session, changing a password and signing
 * up. The entries are plain data, which `routes.ts` merges with the other groups and joins to the
 * permission rules. Login, refresh and both signup calls are public, the first password needs the
 * change token, and the rest take any role.
 */
import { sessionInfoSchema } from '../account/session'
import {
  changePasswordRequestSchema,
  changePasswordResponseSchema,
  firstPasswordRequestSchema,
  loginRequestSchema,
  loginResponseSchema,
  logoutRequestSchema,
  refreshRequestSchema,
  refreshResponseSchema,
} from '../account/signIn'
import {
  sendSmsCodeRequestSchema,
  sendSmsCodeResponseSchema,
  signupRequestSchema,
  signupResponseSchema,
} from '../account/signup'
import { noContentSchema } from '../common/primitives'
import type { RouteDeclarations } from './route'

/**
 * `as const satisfies` checks every entry against `RouteDeclaration` and still keeps its literal
 * method, path and schema types; a plain type annotation would widen them. `firstPassword` answers
 * in the same shape as `login`, so a change to that schema reaches both.
 */
export const ACCOUNT_ROUTES = {
  login: {
    method: 'POST',
    path: '/v1/auth/login',
    roles: 'public',
    request: { body: loginRequestSchema },
    response: loginResponseSchema,
  },
  firstPassword: {
    method: 'POST',
    path: '/v1/auth/first-password',
    roles: 'password_change',
    request: { body: firstPasswordRequestSchema },
    response: loginResponseSchema,
  },
  refresh: {
    method: 'POST',
    path: '/v1/auth/refresh',
    roles: 'public',
    request: { body: refreshRequestSchema },
    response: refreshResponseSchema,
  },
  logout: {
    method: 'POST',
    path: '/v1/auth/logout',
    roles: 'any',
    request: { body: logoutRequestSchema },
    response: noContentSchema,
  },
  changePassword: {
    method: 'POST',
    path: '/v1/auth/password',
    roles: 'any',
    request: { body: changePasswordRequestSchema },
    response: changePasswordResponseSchema,
  },
  session: {
    method: 'GET',
    path: '/v1/session',
    roles: 'any',
    request: {},
    response: sessionInfoSchema,
  },
  sendSignupSmsCode: {
    method: 'POST',
    path: '/v1/signup/sms-code',
    roles: 'public',
    request: { body: sendSmsCodeRequestSchema },
    response: sendSmsCodeResponseSchema,
  },
  signup: {
    method: 'POST',
    path: '/v1/signup',
    roles: 'public',
    request: { body: signupRequestSchema },
    response: signupResponseSchema,
  },
} as const satisfies RouteDeclarations
