/*
 * Stores an account's permissions beside its other cached data, as one JSON file marked with team
 * and user. A session's permissions are compared with the stored version, checked, written and
 * answered; reading puts the file through the same check, so what was written can be read back.
 */
import { join } from 'node:path'
import { z } from 'zod'
import { isRecord } from '@/core/document/jsonRecord'
import { permissionCodeSchema, scopeModeSchema, type SessionInfo } from '@contract/index'
import { readTextIfPresent, writeJsonFile } from '../storage/stateFiles'

/**
 * Zod strips keys that are not listed, so a snapshot carries neither the identity nor the full
 * scope. Version 0, which unreadableSessionOf gives its made-up rights, is refused and does not
 * get into the file.
 */
const snapshotSchema = z.object({
  version: z.int().min(1),
  codes: z.array(permissionCodeSchema).refine((codes) => new Set(codes).size === codes.length),
  scopeMode: scopeModeSchema,
  presetName: z.string().nullable(),
  isSuperAdmin: z.boolean(),
  source: z.literal('session'),
  receivedAt: z.string().refine((time) => !Number.isNaN(Date.parse(time))),
})

type PermissionSnapshot = z.output<typeof snapshotSchema>

/** The rights that the service last gave an account. A lower version never replaces a higher one. */
export class PermissionCache {
  readonly #path: string
  readonly #head: { formatVersion: 1; teamId: string; userId: string }

  constructor(userFolder: string, { teamId, userId }: { teamId: string; userId: string }) {
    this.#path = join(userFolder, 'permissions.json')
    this.#head = { formatVersion: 1, teamId, userId }
  }

  /** Null when there is no file; fails on one that is damaged or somebody else's. */
  async read(): Promise<PermissionSnapshot | null> {
    const text = await readTextIfPresent(this.#path)
    return text === null ? null : this.#check(JSON.parse(text))
  }

  /** Answers the snapshot in force, null for a session without permissions. */
  async writeSession(
    { team, user, permissions }: SessionInfo,
    receivedAt: string,
  ): Promise<PermissionSnapshot | null> {
    if (team.id !== this.#head.teamId || user.id !== this.#head.userId)
      throw new Error('会话身份与权限缓存目录不一致')
    if (!permissions) return null
    if (Number.isNaN(Date.parse(receivedAt))) throw new Error('权限缓存接收时间无效')
    const stored = await this.read()
    // With 5 stored, an incoming 4 changes nothing and 5 is answered; another 5 is written again
    // with its new time of receipt.
    if (stored && stored.version > permissions.version) return stored
    const snapshot = this.#check({
      ...this.#head,
      ...permissions,
      scopeMode: permissions.scope.mode,
      source: 'session',
      receivedAt,
    })
    // The check has stripped the identity, and without it the next read would refuse the file.
    await writeJsonFile(this.#path, { ...this.#head, ...snapshot })
    return snapshot
  }

  #check(file: unknown): PermissionSnapshot {
    // The schema does not know the identity, so it is compared here, key by key.
    const isOurs =
      isRecord(file) && Object.entries(this.#head).every(([key, value]) => file[key] === value)
    const snapshot = snapshotSchema.safeParse(file).data
    if (!isOurs || !snapshot) throw new Error('权限缓存格式无效')
    return snapshot
  }
}
