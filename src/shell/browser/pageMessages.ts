import type { CopyShortcut } from '../desktopShell'

/** What a page tells the shell. The first character says whether the top frame speaks. */
export type PageMessage =
  | { kind: 'started'; address: string }
  | PageRequest
  | { kind: 'focus'; hasFocus: boolean }
  | { kind: 'printDialog'; isOpen: boolean }
  /** It takes in keys. */
  | { kind: 'alive' }
  | { kind: 'copyStopped'; shortcut: CopyShortcut }
  | LongRequest

export interface PageRequest {
  kind: 'request'
  id: number
  channel: string
  args: unknown[]
}

/**
 * A request that the shell fetches from the page text by text: first its packed form, then the
 * arguments with these positions, which that form leaves out.
 */
export interface LongRequest {
  kind: 'longRequest'
  id: number
  lengths: number[]
  leftOut: number[]
}

/** What the shell tells a page. */
export type ShellMessage =
  | { kind: 'answer'; id: number; value: unknown }
  | { kind: 'failure'; id: number; message: string }
  | { kind: 'event'; channel: string; payload: unknown }
  | { kind: 'title'; title: string }
  | { kind: 'copyGuard'; isGuarded: boolean }

export const TOP_FRAME = 'T'
export const INNER_FRAME = 'F'
