/*
 * Defines the shapes of tasks as they are listed, shown, published, revised, assigned and
 * followed. `taskContent` holds what one revision fixes; the create request, the revision request
 * and the stored revision all extend it, so a field added there reaches all three. The detail
 * extends the summary instead, and adds the assignments and revisions. The exported types are
 * inferred from the schemas, so the two cannot drift apart.
 */
import { z } from 'zod'
import { count, filledText, note, ordinal, publishedName, text } from '../common/fields'
import {
  idParamsSchema,
  isoTimeSchema,
  pageSchema,
  paginationQuerySchema,
  uuidSchema,
} from '../common/primitives'
import { piecesOfPrintPoint, piecesOfRevision, piecesOfUser } from '../printing/pieceTotals'
import { printConfigSchema } from '../printing/printConfig'

const taskStatus = z.enum(['active', 'revoked'])

/** With "blank" the quantity column is emptied on opening, and the printers fill it in. */
export const qtyModeSchema = z.enum(['dataset', 'blank'])
export type QtyMode = z.infer<typeof qtyModeSchema>

/**
 * Finer than `taskStatus`, which knows only `active` and `revoked`: the stages of progress exist
 * here alone.
 */
export const taskDisplayStatusSchema = z.enum([
  'not_started',
  'in_progress',
  'completed',
  'revoked',
])
export type TaskDisplayStatus = z.infer<typeof taskDisplayStatusSchema>

/**
 * `plannedPieces` may be null, which is not the same as a plan of 0; `printedPieces` is always a
 * number.
 */
export const taskSummarySchema = z.object({
  id: uuidSchema,
  name: publishedName,
  status: taskStatus,
  displayStatus: taskDisplayStatusSchema,
  revision: ordinal,
  templateName: filledText,
  templateVersionNo: ordinal,
  datasetName: filledText,
  datasetVersionNo: ordinal,
  qtyMode: qtyModeSchema,
  plannedPieces: count.nullable(),
  printedPieces: count,
  publishedAt: isoTimeSchema,
  updatedAt: isoTimeSchema,
  revokedAt: isoTimeSchema.nullable(),
})
export type TaskSummary = z.infer<typeof taskSummarySchema>

export const taskAssignmentInputSchema = z.object({
  printPointId: uuidSchema,
  /** Absent assigns the whole print point. */
  userIds: z.array(uuidSchema).optional(),
})
export type TaskAssignmentInput = z.infer<typeof taskAssignmentInputSchema>

/** One for each whole print point, and one for each printer assigned by name. */
export const taskAssignmentSchema = z.object({
  id: uuidSchema,
  printPointId: uuidSchema,
  printPointName: filledText,
  userId: uuidSchema.nullable(),
  userDisplayName: z.string().nullable(),
})
export type TaskAssignment = z.infer<typeof taskAssignmentSchema>

/**
 * Shared by creating and reassigning. At least one entry is required, so a task cannot be left
 * without assignments this way; ending it is the job of the revoke request.
 */
const assignments = z.array(taskAssignmentInputSchema).min(1)
const taskContent = z.object({
  templateVersionId: uuidSchema,
  datasetVersionId: uuidSchema,
  qtyMode: qtyModeSchema,
  printConfig: printConfigSchema,
  plannedPieces: count.nullable(),
})

export const createTaskRequestSchema = taskContent.extend({
  name: publishedName,
  assignments,
  note: note.optional(),
})
export type CreateTaskRequest = z.infer<typeof createTaskRequestSchema>

/**
 * The note is null here when there is none, whereas the requests leave the key out.
 */
export const taskRevisionSchema = taskContent.extend({
  revision: ordinal,
  note: note.nullable(),
  createdBy: uuidSchema,
  createdAt: isoTimeSchema,
})
export type TaskRevision = z.infer<typeof taskRevisionSchema>

/**
 * `templateVersionId` and `datasetVersionId` are repeated here because the summary carries only
 * names and version numbers.
 */
export const taskDetailSchema = taskSummarySchema.extend({
  templateId: uuidSchema,
  templateVersionId: uuidSchema,
  datasetId: uuidSchema,
  datasetVersionId: uuidSchema,
  printConfig: printConfigSchema,
  assignments: z.array(taskAssignmentSchema),
  revisions: z.array(taskRevisionSchema),
})
export type TaskDetail = z.infer<typeof taskDetailSchema>

/**
 * Filters by the stored status, so `completed` is refused. Without a `limit` it gets 50, and
 * unknown keys are dropped.
 */
export const listTasksQuerySchema = paginationQuerySchema.extend({
  status: taskStatus.optional(),
  q: text(0, 100).optional(),
})
export const listTasksResponseSchema = pageSchema(taskSummarySchema)
export const taskResponseSchema = z.object({ task: taskDetailSchema })
export const taskIdParamsSchema = idParamsSchema

/** A revision cannot rename its task. */
export const createTaskRevisionRequestSchema = taskContent.extend({
  expectedRevision: ordinal,
  note: note.optional(),
})
export type CreateTaskRevisionRequest = z.infer<typeof createTaskRevisionRequestSchema>

/**
 * Carries the assignments only: unlike a revision it has no `expectedRevision` and no content.
 */
export const replaceAssignmentsRequestSchema = z.object({ assignments })
export const revokeTaskRequestSchema = z.object({ reason: note.optional() })

/**
 * With `plannedPieces` null there is no total to measure the printed pieces against, so a reader
 * has to handle progress without a percentage.
 */
export const taskProgressSchema = z.object({
  plannedPieces: count.nullable(),
  printedPieces: count,
  /** Counted apart from the printed ones. */
  reprintedPieces: count,
  byPrintPoint: z.array(piecesOfPrintPoint),
  byUser: z.array(piecesOfUser),
  byRevision: z.array(piecesOfRevision),
  lastPrintedAt: isoTimeSchema.nullable(),
})
export type TaskProgress = z.infer<typeof taskProgressSchema>
