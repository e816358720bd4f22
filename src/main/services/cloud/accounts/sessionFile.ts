import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { z } from 'zod'
import { sessionInfoSchema, type SessionInfo, type TokenPair } from '@contract/index'
import { createWorkQueues } from '@main/services/files/workQueues'
import type { LogService } from '@main/services/log/logService'
import { isoTime } from '../http/timing'
import { SecureFile, type SecretCodec } from '../storage/secureFile'
import type { AccountEntry } from './accountIndex'

const storedSessionSchema = z
  .object({
    version: z.literal(1),
    loginName: z.string(),
    teamId: z.string(),
    userId: z.string(),
    /** Null once the login is lost. */
    refreshToken: z.string().nullable(),
    refreshExpiresAt: z.string().nullable(),
    session: sessionInfoSchema,
  })
  .refine(({ session, teamId, userId }) => session.team.id === teamId && session.user.id === userId)

export type StoredSession = z.output<typeof storedSessionSchema>

export function parseStoredSession(value: unknown): StoredSession | null {
  return storedSessionSchema.safeParse(value).data ?? null
}

export function storedSessionOf(
  loginName: string,
  tokens: TokenPair,
  session: SessionInfo,
): StoredSession {
  const { refreshToken, refreshExpiresAt } = tokens
  return {
    version: 1,
    loginName,
    teamId: session.team.id,
    userId: session.user.id,
    refreshToken,
    refreshExpiresAt,
    session,
  }
}

/** Stands in for a login that cannot be read. Until the next one the account may only print. */
export function unreadableSessionOf(entry: AccountEntry): StoredSession {
  const { teamId, userId, loginName, displayName, teamCode, teamName, role } = entry
  return {
    version: 1,
    loginName,
    teamId,
    userId,
    refreshToken: null,
    refreshExpiresAt: null,
    session: {
      user: { id: userId, loginName, displayName, role, mustChangePassword: false },
      team: { id: teamId, code: teamCode, name: teamName },
      printPoint: null,
      permissions: {
        version: 0,
        codes: ['print.open_assigned', 'print.print'],
        scope: { mode: 'assigned_only', printPointIds: [], includeOwnPrintPoint: false },
        presetId: '',
        presetName: '',
        isSuperAdmin: false,
      },
      serverTime: isoTime(0),
    },
  }
}

/**
 * One account's encrypted login. Everything happens in the order it was asked for: a slow write
 * must neither bring back a spent refresh token nor a file that was removed.
 */
export class SessionFile {
  readonly path: string
  readonly #folder: string
  readonly #file: SecureFile<StoredSession>
  readonly #queue = createWorkQueues()

  constructor(folder: string, codec: SecretCodec, log: Pick<LogService, 'warn'>) {
    this.#folder = folder
    this.path = join(folder, 'session.bin')
    this.#file = new SecureFile(this.path, codec, parseStoredSession, log)
  }

  /** The disk has refused the latest record. */
  get isUnsaved(): boolean {
    return this.#file.isUnsaved
  }

  read(): Promise<StoredSession | null> {
    return this.#inTurn(() => this.#file.read())
  }

  write(stored: StoredSession): Promise<void> {
    return this.#inTurn(() => this.#file.write(stored))
  }

  /** Does nothing when there is no record. */
  update(change: Partial<StoredSession>): Promise<void> {
    return this.#inTurn(async () => {
      const stored = await this.#file.read()
      if (stored) await this.#file.write({ ...stored, ...change })
    })
  }

  /** Removes the file with its folder. */
  remove(): Promise<void> {
    return this.#inTurn(async () => {
      await this.#file.remove()
      await rm(this.#folder, { recursive: true, force: true })
    })
  }

  #inTurn<T>(work: () => Promise<T>): Promise<T> {
    return this.#queue.run(this.#folder, work)
  }
}
