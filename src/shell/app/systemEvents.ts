import { isRecord } from '@/core/document/jsonRecord'

/** What reaches the running program from outside its windows. */
export type SystemEvent =
  | { kind: 'secondInstance'; commandLine: string[]; workingFolder: string }
  | { kind: 'openFile'; path: string }
  | { kind: 'activate' }
  | { kind: 'resume' }

/** Null for anything else: whoever can write to the lock is not necessarily one of us. */
export function parseSystemEvent(value: unknown): SystemEvent | null {
  if (!isRecord(value)) return null
  const { kind, commandLine, workingFolder, path } = value
  if (kind === 'activate' || kind === 'resume') return { kind }
  if (kind === 'openFile' && typeof path === 'string') return { kind, path }
  if (kind === 'secondInstance' && isTextList(commandLine) && typeof workingFolder === 'string') {
    return { kind, commandLine, workingFolder }
  }
  return null
}

function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((entry) => typeof entry === 'string')
}
