/*
 * Defines the messages of signing in, renewing tokens, signing out and changing passwords. A login
 * ends either with tokens and a session, or with a change token that authorises setting a first
 * password.
 */
import { z } from 'zod'
import { filledText, text } from '../common/fields'
import { isoTimeSchema, sha256HexSchema } from '../common/primitives'
import { sessionInfoSchema } from './session'

export const deviceInfoSchema = z.object({
  hash: sha256HexSchema,
  name: text(1, 60),
  os: text(1, 60),
  appVersion: text(1, 20),
})
export type DeviceInfo = z.infer<typeof deviceInfoSchema>

export const tokenPairSchema = z.object({
  accessToken: filledText,
  accessExpiresAt: isoTimeSchema,
  refreshToken: filledText,
  refreshExpiresAt: isoTimeSchema,
})
export type TokenPair = z.infer<typeof tokenPairSchema>

/**
 * The password is only required to be non-empty, and is neither trimmed nor measured further here.
 */
export const loginRequestSchema = z.object({
  loginName: filledText,
  password: filledText,
  device: deviceInfoSchema,
})
export type LoginRequest = z.infer<typeof loginRequestSchema>

/** Sent with the change token of the login's answer as its bearer token. */
export const firstPasswordRequestSchema = z.object({
  newPassword: filledText,
  device: deviceInfoSchema,
})
/**
 * The hash has the same form as `hash` in the device info: 64 lowercase hex digits.
 */
export const refreshRequestSchema = z.object({
  refreshToken: filledText,
  deviceHash: sha256HexSchema,
})
export const logoutRequestSchema = z.object({ refreshToken: filledText })
export const changePasswordRequestSchema = z.object({
  oldPassword: filledText,
  newPassword: filledText,
})

/**
 * Check `kind` before reading on: the second case carries no tokens and no session, so the client
 * is not signed in yet.
 */
export const loginResponseSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('ok'), tokens: tokenPairSchema, session: sessionInfoSchema }),
  z.object({
    kind: z.literal('password_change_required'),
    changeToken: filledText,
    changeTokenExpiresAt: isoTimeSchema,
  }),
])
export type LoginResponse = z.infer<typeof loginResponseSchema>

/** The old refresh token is spent from then on. */
export const refreshResponseSchema = z.object({ tokens: tokenPairSchema })
export const changePasswordResponseSchema = z.object({ tokens: tokenPairSchema })
