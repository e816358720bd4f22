import type { ConcernChoice, PlannedStart, ShownConcern } from '@bridge/records'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { orderBroughtAnew } from './orderBroughtAnew'
import { doubtfulLabels } from '../printLog/doubtfulLabels'
import { editedCells } from '../workingCopy/editedCells'
import { usePrintedElsewhere } from '../workingCopy/printedElsewhere'
import { emptyRowsPrinted } from './emptyRows'
import { emptyTemplate, labelTooWide, sampleCode } from './designConcerns'
import { olderRowsPrinted } from './lastImport'

/** Something that the next start would print otherwise than its user expects. */
export interface StartConcern {
  readonly id: string
  /** One or two sentences for the user: what would come out, and what to do. */
  readonly text: string
  /**
   * What he may want instead of printing as it stands: at most two. Nothing is printed then: he sees
   * what it has changed, and starts again.
   */
  readonly actions?: readonly { readonly text: string; readonly run: () => unknown }[]
}

/**
 * Runs in the main window, whichever one prints, after all that forbids the start. What is printed
 * stands in `start.source`: the preview may show something else than the sheet holds by now.
 */
type FindConcern = (start: PlannedStart) => StartConcern | null | Promise<StartConcern | null>

/** In the order in which the user reads them: wrong labels first. */
const FINDERS: readonly FindConcern[] = [
  emptyTemplate,
  orderBroughtAnew,
  sampleCode,
  doubtfulLabels,
  labelTooWide,
  emptyRowsPrinted,
  olderRowsPrinted,
  editedCells,
  (start) => usePrintedElsewhere().printedElsewhere(start),
]

/** Asks for one window, and does there what its user chooses instead. */
export function concernFinder() {
  let asked: readonly StartConcern[] = []

  /** All that has to be asked before this start, in one question. */
  async function find(start: PlannedStart): Promise<ShownConcern[]> {
    await loadLabelTools()
    const found = await Promise.all(FINDERS.map((findConcern) => findConcern(start)))
    asked = found.filter((concern) => concern !== null)
    return asked.map(({ id, text, actions = [] }) => {
      return { id, text, actions: actions.map((action) => action.text) }
    })
  }

  return {
    find,
    choose({ concernId, action }: ConcernChoice): void {
      void asked.find(({ id }) => id === concernId)?.actions?.[action]?.run()
    },
  }
}
