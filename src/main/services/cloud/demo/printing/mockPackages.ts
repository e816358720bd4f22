/*
 * Builds the inputs from which the caches write task and shared template packages, with no network
 * involved. Both builders take the texts for the app version and revision, and both use
 * manifestFiles to describe those texts, so the manifest and the contents beside it come from the
 * same strings. They differ in the envelope: a task package names its user at the top, a shared
 * one within a grant.
 */
import {
  PROTOCOL_VERSION,
  type SessionInfo,
  type SharedTemplateSummary,
  type TaskDetail,
} from '@contract/index'
import type { SharedPackageInput } from '@main/services/cloud/caches/distributionCache'
import type { TaskPackageInput } from '@main/services/cloud/caches/taskCache'
import { sha256Of } from '@main/services/files/digest'
import { fixedPrintConfig, MOCK_IDS, UPDATED_AT, versionIdsOf } from '../fixtures/fixedValues'
import { mockPackageTexts, type PackageTexts } from '../fixtures/packageTexts'

/** Nothing is ever fetched from it, and it can never resolve. */
const DOWNLOAD_ORIGIN = 'https://downloads.demo.invalid'
const URL_EXPIRES_AT = '2026-10-12T02:05:00.000Z'

/**
 * Says for whom a package is made and at which revision, which may differ from the revision on the
 * task or summary.
 */
export interface PackageOrder {
  session: SessionInfo
  revision: number
  appVersion: string
}

export function taskPackage(
  task: TaskDetail,
  { session, revision, appVersion }: PackageOrder,
): TaskPackageInput {
  const texts = mockPackageTexts(appVersion, revision)
  // The clone keeps nested values such as the print configuration from being shared between the
  // manifest and the live task.
  const { id: taskId, name, qtyMode, printConfig, plannedPieces } = structuredClone(task)
  const teamId = session.team.id
  // For task t1 at revision 3 the path is /tasks/t1/r3, and the two files end in /template and
  // /dataset below it.
  const files = manifestFiles(task, revision, texts, `/tasks/${taskId}/r${revision}`)
  return {
    teamId,
    userId: session.user.id,
    manifest: {
      protocolVersion: PROTOCOL_VERSION,
      taskId,
      teamId,
      name,
      revision,
      qtyMode,
      printConfig,
      plannedPieces,
      ...files,
    },
    ...texts,
  }
}

/**
 * The print configuration comes from the fixed values, not from the summary. The grant carries the
 * session's permission version, or 1 if the session has no permissions.
 */
export function sharedPackage(
  summary: SharedTemplateSummary,
  { session, revision, appVersion }: PackageOrder,
): SharedPackageInput {
  const texts = mockPackageTexts(appVersion, revision)
  const { id, name, label, rowCount, limits } = structuredClone(summary)
  return {
    manifest: {
      protocolVersion: PROTOCOL_VERSION,
      kind: 'distribution',
      distributionId: id,
      teamId: session.team.id,
      name,
      revision,
      printConfig: fixedPrintConfig(),
      label,
      rowCount,
      grant: {
        userId: session.user.id,
        limits,
        permissionVersion: session.permissions?.version ?? 1,
      },
      ...manifestFiles(summary, revision, texts, `/distributions/${id}/v${revision}`),
    },
    ...texts,
  }
}

function manifestFiles(
  names: { templateName: string; datasetName: string },
  revision: number,
  texts: PackageTexts,
  path: string,
) {
  const { templateVersionId, datasetVersionId } = versionIdsOf(revision)
  // Hash and size must describe the very text that is packaged, so both are computed from it. The
  // size counts UTF-8 bytes, not characters: 'é' counts as 2.
  const file = (text: string, ending: string) => ({
    versionNo: revision,
    sha256: sha256Of(text),
    size: Buffer.byteLength(text),
    url: `${DOWNLOAD_ORIGIN}${path}/${ending}`,
    urlExpiresAt: URL_EXPIRES_AT,
  })
  // The template and dataset ids stay the same for each package; the version ids and numbers
  // follow the revision.
  return {
    template: {
      templateId: MOCK_IDS.template,
      versionId: templateVersionId,
      name: names.templateName,
      ...file(texts.templateText, 'template'),
    },
    dataset: {
      datasetId: MOCK_IDS.dataset,
      versionId: datasetVersionId,
      name: names.datasetName,
      ...file(texts.datasetText, 'dataset'),
    },
    assets: [],
    issuedAt: UPDATED_AT,
  }
}
