import type { z } from 'zod'
import type { UserRole } from '../common/primitives'
import type { PermissionCode } from '../permissions/codeTables'

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'

/** "password_change" admits only the change token of a login that requires a new password. */
export type RouteRoles = 'public' | 'password_change' | 'any' | readonly UserRole[]

export type PermissionRule =
  | { kind: 'public' | 'password_change' | 'authenticated' }
  | { kind: 'any_of'; codes: readonly PermissionCode[] }

export interface RouteDeclaration {
  method: HttpMethod
  /** A parameter is a colon and its name. */
  path: string
  roles: RouteRoles
  request: { params?: z.ZodType; query?: z.ZodType; body?: z.ZodType }
  response: z.ZodType
}

/** Roles and rule are two gates: a caller has to pass both. */
export interface Route extends RouteDeclaration {
  id: string
  permission: PermissionRule
}

export type RouteDeclarations = Record<string, RouteDeclaration>

export const admin = ['admin'] as const
export const office = ['admin', 'designer'] as const
