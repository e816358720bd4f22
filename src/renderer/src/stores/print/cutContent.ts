import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import { cutContentText, findCutTexts } from '@/core/printJobs/cutContent'
import type { LabelPlan } from '@/core/printJobs/planLabels'
import { runInSlices } from '@/core/slices'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { showElement } from '../template/showElement'
import type { IsNew } from './acceptedFacts'
import type { StartConcern } from './startConcerns'

/** Texts that the label's edge would cut. */
export async function cutContent(
  _: PlannedStart,
  plan: LabelPlan,
  isNew: IsNew,
): Promise<StartConcern | null> {
  const texts = scene.startConcerns
  const { isPrinterMode } = usePrinterPolicyStore()
  const found = await runInSlices(findCutTexts(plan))
  const cut = found.filter(({ elementId, text }) => isNew('cut-text', elementId, text))
  const [first] = cut
  if (!first) return null
  const advice = isPrinterMode ? texts.officeAdvice : texts.adjustAdvice
  return {
    id: 'cut-content',
    text: cutContentText(cut, advice),
    actions: isPrinterMode
      ? []
      : [{ text: texts.adjust, run: () => showElement(first.elementId, 'properties') }],
  }
}
