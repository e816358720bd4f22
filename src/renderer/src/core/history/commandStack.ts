import { appConfig } from '@/config/appConfig'

export type Progress = (completed: number, total: number) => void

/** One user edit. A step that takes long answers a promise and works in batches. */
export interface HistoryCommand {
  readonly label: string
  do: () => void | Promise<void>
  undo: (onProgress?: Progress) => void | Promise<void>
  /** Asked when `next` follows: true when this command has taken the change of `next` into itself. */
  mergeWith?: (next: HistoryCommand) => boolean
  /** Asked after that: true when both changes together are none. */
  isEmpty?: () => boolean
}

/** False: refused, because another step runs or there is nothing to do. */
export type StepResult = boolean | Promise<true>

/** A bounded undo history. It knows nothing of what its commands change. */
export class CommandStack {
  private undoList: HistoryCommand[] = []
  private redoList: HistoryCommand[] = []
  private running = false

  constructor(private readonly depth: number = appConfig.undoStackDepth) {
    if (!Number.isInteger(depth) || depth < 1) throw new RangeError('栈深度必须是正整数')
  }

  get canUndo(): boolean {
    return !this.running && this.undoList.length > 0
  }

  get canRedo(): boolean {
    return !this.running && this.redoList.length > 0
  }

  get length(): number {
    return this.undoList.length
  }

  push(command: HistoryCommand): StepResult {
    return this.execute(
      () => command.do(),
      () => {
        this.record(command)
        this.redoList = []
      },
    )
  }

  undo(onProgress?: Progress): StepResult {
    const command = this.undoList.at(-1)
    if (!command) return false
    return this.execute(
      () => command.undo(onProgress),
      () => this.redoList.push(...this.undoList.splice(-1)),
    )
  }

  redo(): StepResult {
    const command = this.redoList.at(-1)
    if (!command) return false
    return this.execute(
      () => command.do(),
      () => this.undoList.push(...this.redoList.splice(-1)),
    )
  }

  /**
   * Every command still held, so that states they keep can be corrected in place when something
   * outside the history moved (such as column keys).
   */
  commands(): HistoryCommand[] {
    return [...this.undoList, ...this.redoList]
  }

  clear(): void {
    if (this.running) throw new Error('命令执行中不能清空历史')
    this.undoList = []
    this.redoList = []
  }

  /** Runs one step alone and commits it only once it has succeeded. */
  execute(operation: () => void | Promise<void>, commit: () => void): StepResult {
    if (this.running) return false
    this.running = true
    let completion: void | Promise<void> = undefined
    try {
      completion = operation()
      if (!completion) commit()
    } finally {
      if (!completion) this.running = false
    }
    return completion ? this.finish(completion, commit) : true
  }

  private async finish(completion: Promise<void>, commit: () => void): Promise<true> {
    try {
      await completion
      commit()
      return true
    } finally {
      this.running = false
    }
  }

  private record(command: HistoryCommand): void {
    const last = this.undoList.at(-1)
    if (last?.mergeWith?.(command)) {
      if (last.isEmpty?.()) void this.undoList.pop()?.undo()
      return
    }
    this.undoList.push(command)
    if (this.undoList.length > this.depth) this.undoList.shift()
  }
}
