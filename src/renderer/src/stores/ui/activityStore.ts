import { defineStore } from 'pinia'
import { onScopeDispose, ref, shallowReactive } from 'vue'
import { until } from '../until'

/** A folder on the network may never answer, and must not hold the user back for good. */
const PATIENCE_MS = 60_000

interface PrintSource {
  readonly isPrinting: () => boolean
  readonly stop: () => void
}

/** How what is being typed gets into the project. */
interface Editor {
  readonly isOpen: () => boolean
  /** Called before the user prints, replaces or closes the project. */
  readonly finish: () => void
  /** Before the project is saved, where the user types on behind that. */
  readonly save?: () => void
  /**
   * For what comes while the user types: writes what there is, and the editor stays open. Absent:
   * that is in the project with each key, or no loss.
   */
  readonly handOver?: () => void
}

/**
 * Counts as printing whenever `isPrinting` says so, for as long as the calling component lives. What
 * has no `stop` ends by itself.
 */
export function reportPrinting(isPrinting: () => boolean, stop = () => {}): void {
  keepInScope(useActivityStore().printSources, { isPrinting, stop })
}

/** The same for an import, from its dialog to the end of its reading. */
export function reportImporting(isImporting: () => boolean): void {
  keepInScope(useActivityStore().importSources, isImporting)
}

export function onFinishEdit(editor: Editor): void {
  keepInScope(useActivityStore().editors, editor)
}

/** What the user is in the middle of, and others have to wait for or bring to an end. */
export const useActivityStore = defineStore('activity', () => {
  const sheetEditing = ref(false)
  const printSources = shallowReactive(new Set<PrintSource>())
  const importSources = shallowReactive(new Set<() => boolean>())
  const editors = shallowReactive(new Set<Editor>())
  const sendings = shallowReactive(new Set<Promise<unknown>>())
  const imports = shallowReactive(new Set<Promise<unknown>>())
  const questions = ref(0)

  /** In any way: directly, in the preview window or through the system's dialog. */
  const diskPrinting = () => [...printSources].some(({ isPrinting }) => isPrinting())

  /** Settles when all jobs are booked. */
  async function endPrinting(): Promise<void> {
    printSources.forEach(({ stop }) => stop())
    await until(() => !diskPrinting())
  }

  /** While the system asks him something, the project stands still. */
  async function answerOf<T>(question: Promise<T>): Promise<T> {
    questions.value++
    try {
      return await question
    } finally {
      questions.value--
    }
  }

  return {
    answerOf,
    isAsked: () => questions.value > 0,
    /** What he has sent off would be lost with the window, which stays open until it has arrived. */
    arrivalOf: <T>(sending: Promise<T>) => keepWhile(sendings, sending),
    isSending: () => sendings.size > 0,
    /** For the parts of an import that show nothing. */
    importOf: <T>(work: Promise<T>) => keepWhile(imports, work),
    sheetEditing,
    printSources,
    importSources,
    editors,
    diskPrinting,
    endPrinting,
    diskActionBlocked: () => diskPrinting() || sheetEditing.value,
    isImporting: () => imports.size > 0 || [...importSources].some((isImporting) => isImporting()),
    hasOpenEdit: () => [...editors].some(({ isOpen }) => isOpen()),
    finishEdit: () => editors.forEach(({ isOpen, finish }) => isOpen() && finish()),
    saveEdit: () => editors.forEach(({ isOpen, finish, save = finish }) => isOpen() && save()),
    handOverEdit: () => editors.forEach(({ isOpen, handOver }) => isOpen() && handOver?.()),
  }
})

async function keepWhile<T>(works: Set<Promise<unknown>>, work: Promise<T>): Promise<T> {
  works.add(work)
  const timer = setTimeout(() => works.delete(work), PATIENCE_MS)
  try {
    return await work
  } finally {
    clearTimeout(timer)
    works.delete(work)
  }
}

function keepInScope<Item>(items: Set<Item>, item: Item): void {
  items.add(item)
  onScopeDispose(() => items.delete(item))
}
