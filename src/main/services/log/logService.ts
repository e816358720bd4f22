import { appendFileSync, existsSync, mkdirSync, readFileSync, renameSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { appConfig } from '@/config/appConfig'
import type { LogLevel } from '@bridge/records'
import { formatLine, parseLine, type LogEntry } from './logLine'

const MAX_FILE_BYTES = 2 * 1024 * 1024
const CURRENT = 'app.log'
const PREVIOUS = 'app.1.log'
const OLDEST = 'app.2.log'

export interface LogService {
  /** Never throws: the program does not depend on its log. */
  write: (level: string, message: unknown, detail?: unknown) => void
  info: (message: string, detail?: unknown) => void
  warn: (message: string, detail?: unknown) => void
  error: (message: string, detail?: unknown) => void
  /** From now on this text is left out of every line, whoever quotes it. */
  withhold: (secret: string) => void
  isValidLevel: (value: unknown) => value is LogLevel
  /** The newest entries, oldest first. */
  readRecent: (count?: number) => LogEntry[]
  getDirectory: () => string
}

interface LogDependencies {
  /** Answers the data folder. */
  folder: () => string
  now?: () => Date
}

/** Lines are written at once, not queued: the last one before a crash is the one that matters. */
export function createLogService({ folder, now = () => new Date() }: LogDependencies): LogService {
  const withheld = new Set<string>()

  function getDirectory(): string {
    const directory = join(folder(), 'logs')
    mkdirSync(directory, { recursive: true })
    return directory
  }

  const write: LogService['write'] = (level, message, detail) => {
    try {
      const validLevel = isValidLevel(level) ? level : 'info'
      let line = formatLine(now(), validLevel, String(message), detail)
      for (const secret of withheld) line = line.replaceAll(secret, '[已隐藏]')
      const directory = getDirectory()
      rotateIfNeeded(directory)
      appendFileSync(join(directory, CURRENT), `${line}\n`)
    } catch (error) {
      report('写日志失败', error)
    }
  }

  return {
    write,
    info: (message, detail) => write('info', message, detail),
    warn: (message, detail) => write('warn', message, detail),
    error: (message, detail) => write('error', message, detail),
    withhold: (secret) => void withheld.add(secret),
    isValidLevel,
    readRecent: (count) => readNewest(getDirectory, limitOf(count)),
    getDirectory,
  }
}

function isValidLevel(value: unknown): value is LogLevel {
  return value === 'info' || value === 'warn' || value === 'error'
}

function limitOf(count: number | undefined): number {
  const isUsable = count !== undefined && Number.isFinite(count) && count > 0
  return isUsable ? Math.trunc(count) : appConfig.diagnosticsLogLimit
}

function rotateIfNeeded(directory: string): void {
  const current = join(directory, CURRENT)
  const previous = join(directory, PREVIOUS)
  const size = statSync(current, { throwIfNoEntry: false })?.size ?? 0
  if (size < MAX_FILE_BYTES) return
  // Moving replaces what has the name: the oldest file is gone with this.
  if (existsSync(previous)) renameSync(previous, join(directory, OLDEST))
  renameSync(current, previous)
}

function readNewest(getDirectory: () => string, limit: number): LogEntry[] {
  const newestFirst: LogEntry[] = []
  try {
    const directory = getDirectory()
    for (const name of [CURRENT, PREVIOUS, OLDEST]) {
      const wanted = limit - newestFirst.length
      if (wanted <= 0) break
      newestFirst.push(...readFileBackwards(join(directory, name), wanted))
    }
  } catch (error) {
    report('读日志失败', error)
  }
  return newestFirst.toReversed()
}

function readFileBackwards(path: string, limit: number): LogEntry[] {
  const entries: LogEntry[] = []
  for (const line of readLines(path).toReversed()) {
    if (entries.length >= limit) break
    const entry = parseLine(line)
    if (entry) entries.push(entry)
  }
  return entries
}

function readLines(path: string): string[] {
  if (!existsSync(path)) return []
  try {
    return readFileSync(path, 'utf8').split('\n')
  } catch (error) {
    report('读日志失败', error)
    return []
  }
}

function report(what: string, error: unknown): void {
  process.stderr.write(`[logService] ${what} ${error instanceof Error ? error.stack : error}\n`)
}
