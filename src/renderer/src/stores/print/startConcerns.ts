import type { ConcernChoice, PlannedStart, ShownConcern } from '@bridge/records'
import { planLabels, type LabelPlan } from '@/core/printJobs/planLabels'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { doubtfulLabels } from '../printLog/doubtfulLabels'
import { acceptedFacts, type IsNew } from './acceptedFacts'
import { emptyRowsPrinted } from './emptyRows'
import { missingColumns } from './columnConcerns'
import { cutContent } from './cutContent'
import { lostZeros } from './lostZeros'
import { emptyTemplate, labelTooWide, sampleCode } from './designConcerns'
import { areSame } from './startQuestion'
import { stoppedJob } from './stoppedJob'

/** Something that the next start would print otherwise than its user expects. */
export interface StartConcern {
  readonly id: string
  /** One or two sentences for the user: what would come out, and what to do. */
  readonly text: string
  /**
   * What he may want instead of printing as it stands: at most two. This start is over then: he sees
   * what it has changed, and one that prints starts anew.
   */
  readonly actions?: readonly { readonly text: string; readonly run: () => unknown }[]
  /** What printing as it stands is called beside the first of them, which is the better answer. */
  readonly printText?: string
}

/**
 * Runs in the main window, whichever one prints, after all that forbids the start. What is printed
 * stands in `start.source`: the preview may show something else than the sheet holds by now.
 */
type FindConcern = (
  start: PlannedStart,
  /** All its labels, with their numbers. */
  plan: LabelPlan,
  isNew: IsNew,
) => StartConcern | null | Promise<StartConcern | null>

/** In the order in which the user reads them: wrong labels first. */
const FINDERS: readonly FindConcern[] = [
  emptyTemplate,
  sampleCode,
  missingColumns,
  lostZeros,
  cutContent,
  labelTooWide,
  doubtfulLabels,
  stoppedJob,
  emptyRowsPrinted,
]

const ONE_LABEL = { cols: 1, rows: 1 }

/** Asks for one window, and does there what its user chooses instead. */
export function concernFinder() {
  let asked: readonly StartConcern[] = []

  /** All that has to be asked before this start, in one question. */
  async function find(start: PlannedStart): Promise<ShownConcern[]> {
    await loadLabelTools()
    const plan = planLabels(start.source, new Date(), { pageLayout: () => ONE_LABEL })
    const { isNew, accept } = await acceptedFacts(plan.layout)
    const found = await Promise.all(FINDERS.map((findConcern) => findConcern(start, plan, isNew)))
    asked = found.filter((concern) => concern !== null)
    const shown = asked.map(({ id, text, actions = [], printText }) => {
      return { id, text, actions: actions.map((action) => action.text), printText }
    })
    if (areSame(shown, start.accepted)) accept()
    return shown
  }

  return {
    find,
    choose({ concernId, action }: ConcernChoice): void {
      void asked.find(({ id }) => id === concernId)?.actions?.[action]?.run()
    },
  }
}
