import type { ChildProcess } from 'node:child_process'

interface DialogMessage {
  kind: 'dialog'
  id: number
  dialog: 'message' | 'openFile' | 'saveFile' | 'openFolder' | 'error'
  options: {
    title?: string
    message?: string
    detail?: string
    buttons?: string[]
    defaultPath?: string
    filters?: { extensions: string[] }[]
  }
}

/** A dialog that the program shows and waits for. */
export interface NativeDialog {
  kind: DialogMessage['dialog']
  options: DialogMessage['options']
  /** Clicks the button with this text. */
  click: (button: string) => void
  /** Chooses a path, or null to cancel. */
  pick: (path: string | null) => void
}

/** The dialogs of a program under test, in the order in which they open. */
export class NativeDialogs {
  private readonly open: NativeDialog[] = []
  private readonly waiting: ((dialog: NativeDialog) => void)[] = []

  constructor(private readonly program: ChildProcess) {
    program.on('message', (message: Partial<DialogMessage>) => {
      if (message.kind === 'dialog') this.arrive(message as DialogMessage)
    })
  }

  /** The next dialog that has not been taken yet; waits until there is one. */
  next(): Promise<NativeDialog> {
    const dialog = this.open.shift()
    return dialog ? Promise.resolve(dialog) : new Promise((resolve) => this.waiting.push(resolve))
  }

  /** How many dialogs wait for somebody. */
  get count(): number {
    return this.open.length
  }

  private arrive({ id, dialog, options }: DialogMessage): void {
    // A program that was killed meanwhile takes no answer.
    const answer = (value: unknown) =>
      void this.program.send({ kind: 'dialogAnswer', id, answer: value }, () => {})
    const shown: NativeDialog = {
      kind: dialog,
      options,
      click(button) {
        const position = options.buttons?.indexOf(button) ?? -1
        if (position < 0)
          throw new Error(`No button "${button}" among ${options.buttons?.join(', ')}`)
        answer(position)
      },
      pick: answer,
    }
    const taker = this.waiting.shift()
    if (taker) taker(shown)
    else this.open.push(shown)
  }
}
