/** What a page tells the shell. The first character says whether the top frame speaks. */
export type PageMessage =
  | { kind: 'started'; address: string }
  | { kind: 'request'; id: number; channel: string; args: unknown[] }
  | { kind: 'focus'; hasFocus: boolean }

/** What the shell tells a page. */
export type ShellMessage =
  | { kind: 'answer'; id: number; value: unknown }
  | { kind: 'failure'; id: number; message: string }
  | { kind: 'event'; channel: string; payload: unknown }
  | { kind: 'title'; title: string }

export const TOP_FRAME = 'T'
export const INNER_FRAME = 'F'
