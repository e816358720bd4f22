/*
 * Gives the route modules their common ground: handler types derived from the contract, and
 * helpers to look up, page and refuse. A handler receives a `Call` whose parts are typed by its
 * route, and returns an answer or throws a `Refusal` through `refuse`.
 */
import type { z } from 'zod'
import type { ErrorCode, Page, RouteId, Routes, UserSummary } from '@contract/index'
import type { RouteAnswer } from '@main/services/cloud/http/apiTransport'
import type { Login } from './logins'
import type { Team } from './teams'

/**
 * Yields the parsed output type of a part's schema, or undefined where the route declares no such
 * part.
 */
type RequestPart<Id extends RouteId, Part extends string> =
  Routes[Id]['request'] extends Record<Part, infer Schema extends z.ZodType>
    ? z.output<Schema>
    : undefined

/** A request that has passed both gates and its records. */
export type Call<Id extends RouteId> = Caller & {
  params: RequestPart<Id, 'params'>
  query: RequestPart<Id, 'query'>
  body: RequestPart<Id, 'body'>
}

interface Caller {
  url: URL
  /** The bearer token; empty without one. */
  token: string
  /** A public route has none of these three. */
  login: Login
  user: UserSummary
  team: Team
}

export type RouteHandlers = {
  /**
   * Optional, so that each module can supply just its own routes and the sets can be merged.
   */
  [Id in RouteId]?: (call: Call<Id>) => RouteAnswer<Id> | Promise<RouteAnswer<Id>>
}

export class Refusal extends Error {
  constructor(
    readonly code: ErrorCode,
    readonly details?: Record<string, unknown>,
  ) {
    super(code)
  }
}

/**
 * Returning `never` lets it stand after `??`, where the compiler then drops null and undefined
 * from the type.
 */
export function refuse(code: ErrorCode): never {
  throw new Refusal(code)
}

export function find<Item extends { id: string }>(items: readonly Item[], id: string | null): Item {
  return items.find((item) => item.id === id) ?? refuse('NOT_FOUND')
}

export function pageOf<Item>(
  items: Item[],
  { cursor, limit }: { cursor?: string; limit: number },
): Page<Item> {
  // The cursor is the next index as text. With 45 items and a limit of 20 the pages start at 0, 20
  // and 40, and their cursors are "20", "40" and null.
  const start = Number(cursor ?? 0)
  const end = start + limit
  return { items: items.slice(start, end), nextCursor: end < items.length ? String(end) : null }
}
