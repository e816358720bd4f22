import { LABEL_DEFAULTS, type LabelLayout } from '@/core/document/records'

type LabelSize = Pick<LabelLayout, 'width' | 'height'>

/** Another size is another roll, with one label across; the same one lies as it does in the printer. */
export function newTemplateLayout(open: LabelLayout, { width, height }: LabelSize): LabelLayout {
  const isSameRoll = open.width === width && open.height === height
  return isSameRoll ? open : { ...LABEL_DEFAULTS, rowGap: LABEL_DEFAULTS.gap, width, height }
}
