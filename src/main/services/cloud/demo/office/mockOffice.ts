import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { Device, SessionInfo, UserRole } from '@contract/index'
import type { MockCloudFixtures } from '../fixtures/mockCloudFixtures'

/** What the office's operations work on: the one fixture set, whichever team asks. */
export interface MockOffice {
  readonly fixtures: MockCloudFixtures
  readonly device: Device
  readonly tempPassword: string | undefined
  /** The session of whoever asks. */
  session: () => SessionInfo | null
}

/** Runs the work at once when the caller's role may, and hands out a copy of its answer. */
type Gate = <T>(work: () => CloudResult<T>) => Promise<CloudResult<T>>

export function gatesOf({ session }: Pick<MockOffice, 'session'>) {
  const gate =
    (...roles: UserRole[]): Gate =>
    async (work) => {
      const role = session()?.user.role
      if (!role) return fail('NOT_LOGGED_IN')
      return roles.includes(role) ? structuredClone(work()) : fail('FORBIDDEN')
    }
  return {
    asAdmin: gate('admin'),
    asOffice: gate('admin', 'designer'),
    asMember: gate('admin', 'designer', 'printer'),
  }
}

export function withItem<Item extends { id: string }, T>(
  items: readonly Item[],
  id: string,
  work: (item: Item) => CloudResult<T>,
): CloudResult<T> {
  const item = items.find((candidate) => candidate.id === id)
  return item ? work(item) : fail('NOT_FOUND')
}

/** Sets the members that are given, and answers the item. */
export function change<Item extends object>(item: Item, members: Partial<Item>): CloudResult<Item> {
  const given = Object.entries(structuredClone(members)).filter(([, value]) => value !== undefined)
  return ok(Object.assign(item, Object.fromEntries(given)))
}

export function append<Item>(items: Item[], item: Item): CloudResult<Item> {
  items.push(structuredClone(item))
  return ok(item)
}

export function remove<Item>(items: Item[], item: Item): CloudResult {
  items.splice(items.indexOf(item), 1)
  return ok()
}
