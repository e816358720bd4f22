import { isRecord } from '../document/jsonRecord'
import type { MultiTemplateMode, SubmissionSegment, TemplateSnapshot } from '../document/records'
import { isPositiveCount, orderSegments } from '../printLogs/multiTemplatePlan'
import { isMultiTemplate } from './jobLayout'
import type { JobTemplate, LabelSource } from './labelSource'
import type { PrintJobRow } from './printSource'

/** Two or more templates that print together. */
export interface TemplateSelection {
  readonly templates: readonly JobTemplate[]
  readonly multiTemplateMode: MultiTemplateMode
}

/** What the record of such a job keeps of them. */
export interface JobTemplateReport {
  templates: TemplateSnapshot[]
  multiTemplateMode: MultiTemplateMode
  submissionOrder: SubmissionSegment[]
}

/** As another window sent them. */
interface TemplateFields {
  readonly templates?: unknown
  readonly multiTemplateMode?: unknown
  readonly submissionOrder?: unknown
}

function templateSnapshots(templates: readonly TemplateSnapshot[]): TemplateSnapshot[] {
  return templates.map(({ id, name }) => ({ id, name }))
}

export function jobSubmissionOrder(
  rows: readonly PrintJobRow[],
  templates: readonly TemplateSnapshot[],
  mode: MultiTemplateMode,
): SubmissionSegment[] {
  const printed = rows.filter(({ plannedPieces }) => isPositiveCount(plannedPieces))
  return orderSegments({ rows: printed, templates, mode })
}

/** Null for a job with one template. */
export function jobTemplateReport(
  source: Pick<LabelSource, 'templates' | 'multiTemplateMode'>,
  rows: readonly PrintJobRow[],
): JobTemplateReport | null {
  if (!isMultiTemplate(source.templates)) return null
  const templates = templateSnapshots(source.templates ?? [])
  const { multiTemplateMode = 'row' } = source
  const submissionOrder = jobSubmissionOrder(rows, templates, multiTemplateMode)
  return { templates, multiTemplateMode, submissionOrder }
}

export function readSnapshotTemplates(snapshot: object & TemplateFields): TemplateSelection | null {
  const { templates, multiTemplateMode } = snapshot
  const isValid = isListOf(templates, isJobTemplate) && isMultiTemplate(templates)
  return isValid && isMode(multiTemplateMode) ? { templates, multiTemplateMode } : null
}

export function readJobTemplateReport(result: object & TemplateFields): JobTemplateReport | null {
  const { templates, multiTemplateMode, submissionOrder } = result
  if (!isListOf(templates, isNamed) || !isMultiTemplate(templates)) return null
  if (!isMode(multiTemplateMode) || !isListOf(submissionOrder, isSegment)) return null
  return {
    templates: templateSnapshots(templates),
    multiTemplateMode,
    submissionOrder: submissionOrder.map(({ rowId, templateId, pieceCount }) => ({
      rowId,
      templateId,
      pieceCount,
    })),
  }
}

function isListOf<T>(value: unknown, isEntry: (entry: unknown) => entry is T): value is T[] {
  return Array.isArray(value) && value.every(isEntry)
}

function isMode(value: unknown): value is MultiTemplateMode {
  return value === 'row' || value === 'template'
}

function isNamed(value: unknown): value is TemplateSnapshot {
  return isRecord(value) && typeof value.id === 'string' && typeof value.name === 'string'
}

function isJobTemplate(value: unknown): value is JobTemplate {
  return isNamed(value) && 'elements' in value && Array.isArray(value.elements)
}

function isSegment(value: unknown): value is SubmissionSegment {
  return (
    isRecord(value) &&
    typeof value.rowId === 'string' &&
    typeof value.templateId === 'string' &&
    isPositiveCount(value.pieceCount)
  )
}
