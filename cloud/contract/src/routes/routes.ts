/*
 * Joins the route groups into one frozen table, in which every entry carries its key as `id` and
 * the permission rule stored under that key.
 */
import { ACCOUNT_ROUTES } from './accountRoutes'
import { DISTRIBUTION_ROUTES } from './distributionRoutes'
import { LIBRARY_ROUTES } from './libraryRoutes'
import { PERMISSION_ROUTES } from './permissionRoutes'
import type { PermissionRule } from './route'
import { ROUTE_PERMISSIONS, type RouteId } from './routePermissions'
import { SERVICE_ROUTES } from './serviceRoutes'
import { TASK_ROUTES } from './taskRoutes'
import { TEAM_ROUTES } from './teamRoutes'

/**
 * An id that occurs in two groups would silently keep the later entry only.
 */
const DECLARED = {
  ...ACCOUNT_ROUTES,
  ...TEAM_ROUTES,
  ...PERMISSION_ROUTES,
  ...LIBRARY_ROUTES,
  ...TASK_ROUTES,
  ...DISTRIBUTION_ROUTES,
  ...SERVICE_ROUTES,
}

/**
 * Keeps the exact types of each route by id, which `Object.fromEntries` loses; hence the cast on
 * `ROUTES`.
 */
export type Routes = {
  readonly [Id in RouteId]: (typeof DECLARED)[Id] & { id: Id; permission: PermissionRule }
}

/** Every route of the service, with who may call it and what goes in and out. */
export const ROUTES = Object.freeze(
  Object.fromEntries(
    (Object.keys(DECLARED) as RouteId[]).map((id) => [
      id,
      { id, ...DECLARED[id], permission: ROUTE_PERMISSIONS[id] },
    ]),
  ),
) as Routes
