import type { LabelLayout, MultiTemplateMode } from '../document/records'
import { inPrintOrder } from '../printLogs/multiTemplatePlan'
import { templatePaperSizes, type PaperSize } from './paper'
import type { JobRow, JobTemplate, LabelDesign, LabelSource } from './labelSource'

/** One row of a job with one of its templates. */
interface TemplateSlot {
  readonly sourceIndex: number
  readonly templateIndex: number
}

export interface JobLayout {
  /** One for each slot where a job has several templates. */
  readonly rows: readonly JobRow[]
  readonly slots: readonly TemplateSlot[] | null
  readonly templates: readonly Omit<JobTemplate, 'id' | 'label'>[]
  /** One for each template. */
  readonly labels: readonly LabelLayout[]
}

export function jobLayout(source: LabelDesign & Pick<LabelSource, 'rows'>): JobLayout {
  const { rows, elements, autoCompleteBarcodeCheckDigit, label } = source
  const { templates, multiTemplateMode = 'row' } = source
  if (!templates || !isMultiTemplate(templates)) {
    const template = { name: '', elements, autoCompleteBarcodeCheckDigit }
    return { rows, slots: null, templates: [template], labels: [label] }
  }
  const slots = expandTemplateRows(rows.length, templates.length, multiTemplateMode)
  return {
    rows: slots.flatMap(({ sourceIndex }) => rows[sourceIndex] ?? []),
    slots,
    templates,
    labels: templates.map((template) => template.label ?? label),
  }
}

export function isMultiTemplate(templates: readonly unknown[] | null | undefined): boolean {
  return (templates?.length ?? 0) > 1
}

function expandTemplateRows(
  rowCount: number,
  templateCount: number,
  mode: MultiTemplateMode,
): TemplateSlot[] {
  return inPrintOrder(
    [...Array(rowCount).keys()],
    [...Array(templateCount).keys()],
    mode,
    (sourceIndex, templateIndex) => ({ sourceIndex, templateIndex }),
  )
}

/** The job's row and template behind one of the layout's rows. */
export function slotAt({ slots }: Pick<JobLayout, 'slots'>, layoutRowIndex: number): TemplateSlot {
  return slots?.[layoutRowIndex] ?? { sourceIndex: layoutRowIndex, templateIndex: 0 }
}

export function paperSizes({ labels, templates }: JobLayout): PaperSize[] {
  return templatePaperSizes(
    labels.map((label, index) => ({ name: templates[index]?.name ?? '', label })),
  )
}
