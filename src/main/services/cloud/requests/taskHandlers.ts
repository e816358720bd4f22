/*
 * Builds the tables that lead the task and library channels to the backend. A page's arguments are
 * unknown values, so the handlers check or parse them while the backend call's arguments are
 * evaluated: a refusal keeps the backend from being called. Simple arguments are checked where
 * they stand; the restore, print record and publish requests have parsers of their own below. No
 * state is kept between calls.
 */
import { assertPublishRequest } from '@bridge/checks/cloudArguments'
import type { CloudLibraryApi, CloudTaskApi } from '@bridge/cloud/cloudApi'
import type { PublishTaskFromVersionsRequest } from '@bridge/cloud/publishRecords'
import {
  createTaskRequestSchema,
  legacyPrintRecordInputSchema,
  sourcedPrintRecordInputSchema,
  type PrintRecordInput,
} from '@contract/index'
import { isRecord } from '@/core/document/jsonRecord'
import type { CloudHandlers } from './handlerTypes'
import {
  assertOnlyKeys,
  nonNegativeInteger,
  optionalRevision,
  optionalText,
  parsed,
  positiveInteger,
  refuse,
  text,
  uuid,
} from './plainArguments'

/**
 * What a page may put inside `task`. The two version ids are not among them, since they stand
 * beside `task` in the request. A new field must be added here as well as to the schema, or it is
 * refused.
 */
const TASK_FIELDS = [
  'name',
  'qtyMode',
  'printConfig',
  'plannedPieces',
  'assignments',
  'note',
  'existingTaskId',
  'expectedRevision',
]

export function createTaskHandlers(backend: CloudTaskApi) {
  return {
    'cloud:listTasks': () => backend.listTasks(),
    'cloud:openTask': (taskId, revision) =>
      backend.openTask(text(taskId, 'taskId'), optionalRevision(revision)),
    'cloud:enqueuePrintRecord': (record) => backend.enqueuePrintRecord(parsePrintRecord(record)),
    'cloud:publish'(request) {
      // Narrows the request in place: the object that came in goes on to the backend, whereas the
      // request from versions is built anew.
      assertPublishRequest(request, '发布参数格式无效')
      return backend.publish(request)
    },
    'cloud:publishTaskFromVersions': (request) =>
      backend.publishTaskFromVersions(parsePublishTaskFromVersions(request)),
    'cloud:revokeTask': (taskId) => backend.revokeTask(text(taskId, 'taskId')),
    'cloud:getProgress': (taskId) => backend.getProgress(text(taskId, 'taskId')),
    'cloud:listPrintRecords': (taskId, cursor) =>
      backend.listPrintRecords(text(taskId, 'taskId'), optionalText(cursor, 'cursor')),
  } satisfies Partial<CloudHandlers>
}

export function createLibraryHandlers(backend: CloudLibraryApi) {
  return {
    'cloud:listTemplates': () => backend.listTemplates(),
    'cloud:listDatasets': () => backend.listDatasets(),
    'cloud:listTemplateVersions': (id) => backend.listTemplateVersions(text(id, 'templateId')),
    'cloud:listDatasetVersions': (id) => backend.listDatasetVersions(text(id, 'datasetId')),
    'cloud:downloadTemplateVersion': (id, versionNo) =>
      backend.downloadTemplateVersion(
        text(id, 'templateId'),
        positiveInteger(versionNo, 'versionNo'),
      ),
    'cloud:downloadDatasetVersion': (id, versionNo) =>
      backend.downloadDatasetVersion(
        text(id, 'datasetId'),
        positiveInteger(versionNo, 'versionNo'),
      ),
    'cloud:restoreTemplateVersion': (id, ...restore) =>
      backend.restoreTemplateVersion(text(id, 'templateId'), ...parseRestore(restore)),
    'cloud:restoreDatasetVersion': (id, ...restore) =>
      backend.restoreDatasetVersion(text(id, 'datasetId'), ...parseRestore(restore)),
  } satisfies Partial<CloudHandlers>
}

/**
 * Takes what follows the id in both restore channels. The fixed tuple lets the result be spread
 * into the backend's parameters with each type kept. The expected current version has a looser
 * check than `versionNo`, so that 0 can pass.
 */
function parseRestore([versionNo, expectedCurrentVersionNo, note]: unknown[]) {
  return [
    positiveInteger(versionNo, 'versionNo'),
    nonNegativeInteger(expectedCurrentVersionNo, 'expectedCurrentVersionNo'),
    optionalText(note, 'note'),
  ] as const
}

/** The backend knows the account's permission version; a page's word for it is not taken. */
function parsePrintRecord(value: unknown): PrintRecordInput {
  // The key alone decides, not its value: `{ source: undefined }` is held to the sourced schema.
  // Anything that is no record goes to the legacy schema to be judged there.
  const isSourced = isRecord(value) && 'source' in value
  const record = parsed(
    isSourced ? sourcedPrintRecordInputSchema : legacyPrintRecordInputSchema,
    value,
  )
  delete record.permissionVersion
  return record
}

/**
 * The schema wants the version ids among the task's fields, but the page sends them beside it. So
 * they are put in for the parsing and taken out again for the backend.
 */
function parsePublishTaskFromVersions(request: unknown): PublishTaskFromVersionsRequest {
  // `refuse` does not return, which lets the lines below use both values as records.
  if (!isRecord(request) || !isRecord(request.task)) refuse('从云端版本发布参数无效')
  assertOnlyKeys(request, ['templateVersionId', 'datasetVersionId', 'task'], '从云端版本发布参数')
  assertOnlyKeys(request.task, TASK_FIELDS, '任务发布参数')
  const { existingTaskId, expectedRevision } = request.task
  // The ids come after the spread, so they would win over fields of the same name in the task.
  const { templateVersionId, datasetVersionId, ...task } = parsed(createTaskRequestSchema, {
    ...request.task,
    templateVersionId: request.templateVersionId,
    datasetVersionId: request.datasetVersionId,
  })
  // A field left out stays out: spreading `false` adds no key. Null is not undefined, so it meets
  // the check.
  return {
    templateVersionId,
    datasetVersionId,
    task: {
      ...task,
      ...(existingTaskId !== undefined && { existingTaskId: uuid(existingTaskId) }),
      ...(expectedRevision !== undefined && {
        expectedRevision: positiveInteger(expectedRevision, 'expectedRevision'),
      }),
    },
  }
}
