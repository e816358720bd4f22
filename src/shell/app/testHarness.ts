import { isRecord } from '@/core/document/jsonRecord'
import type { ProgramFacts } from './hosts'

/** A test that started this program answers its dialogs and plays the system's part. */
export interface TestHarness {
  /** The browser that waits for the first print costs as much as the rest of a start. */
  skipsWarmUp: boolean
  post: (message: { kind: string; [detail: string]: unknown }) => void
  /** The answer is unchecked. */
  askDialog: (dialog: string, options: object) => Promise<unknown>
  listen: (listener: (message: unknown) => void) => void
  onGone: (listener: () => void) => void
}

let lastDialogId = 0

/** Null unless a test has started this process; an installed program never listens to one. */
export function openTestHarness(facts: Pick<ProgramFacts, 'isPackaged'>): TestHarness | null {
  if (facts.isPackaged || process.env.VELMORA_HARNESS !== '1' || !process.send) return null

  return {
    skipsWarmUp: process.env.VELMORA_HARNESS_WARM_UP === '0',
    post,
    askDialog(dialog, options) {
      const id = ++lastDialogId
      return new Promise((resolve) => {
        function onMessage(message: unknown) {
          if (!isAnswerTo(id, message)) return
          process.off('message', onMessage)
          resolve(message.answer)
        }
        process.on('message', onMessage)
        post({ kind: 'dialog', id, dialog, options })
      })
    },
    listen: (listener) => void process.on('message', listener),
    onGone: (listener) => void process.on('disconnect', listener),
  }
}

function post(message: object) {
  process.send?.(message)
}

function isAnswerTo(id: number, message: unknown): message is { answer?: unknown } {
  return isRecord(message) && message.kind === 'dialogAnswer' && message.id === id
}
