/*
 * Checks and forwards requests for templates and datasets, which have parallel methods on separate
 * channels. The two plain lists need no check; the other methods assert the id first and then the
 * version numbers, and a failed assertion rejects with nothing sent.
 */
import { assertString } from '@bridge/checks/arguments'
import {
  assertNonNegativeInteger,
  assertOptionalString,
  assertPositiveInteger,
} from '@bridge/checks/cloudArguments'
import type { CloudLibraryApi } from '@bridge/cloud/cloudApi'
import type { RequestMain } from '@bridge/mainProcess'

export function createLibraryMethods(request: RequestMain): CloudLibraryApi {
  return {
    listTemplates: () => request('cloud:listTemplates'),
    async listTemplateVersions(templateId) {
      assertString(templateId, 'templateId')
      return request('cloud:listTemplateVersions', templateId)
    },
    async downloadTemplateVersion(templateId, versionNo) {
      assertString(templateId, 'templateId')
      assertPositiveInteger(versionNo, 'versionNo')
      return request('cloud:downloadTemplateVersion', templateId, versionNo)
    },
    // The rest parameter keeps the argument count: without a note it holds two values, and the
    // request gets the id plus those two, with no undefined added at the end.
    async restoreTemplateVersion(templateId, ...restore) {
      assertString(templateId, 'templateId')
      assertRestore(...restore)
      return request('cloud:restoreTemplateVersion', templateId, ...restore)
    },
    listDatasets: () => request('cloud:listDatasets'),
    async listDatasetVersions(datasetId) {
      assertString(datasetId, 'datasetId')
      return request('cloud:listDatasetVersions', datasetId)
    },
    async downloadDatasetVersion(datasetId, versionNo) {
      assertString(datasetId, 'datasetId')
      assertPositiveInteger(versionNo, 'versionNo')
      return request('cloud:downloadDatasetVersion', datasetId, versionNo)
    },
    async restoreDatasetVersion(datasetId, ...restore) {
      assertString(datasetId, 'datasetId')
      assertRestore(...restore)
      return request('cloud:restoreDatasetVersion', datasetId, ...restore)
    },
  }
}

/**
 * Shared by both restore methods so that they accept the same values. Version 3 with an expected 0
 * passes, version 0 fails, and a missing note arrives as undefined.
 */
function assertRestore(
  versionNo: unknown,
  expectedCurrentVersionNo: unknown,
  note?: unknown,
): void {
  assertPositiveInteger(versionNo, 'versionNo')
  assertNonNegativeInteger(expectedCurrentVersionNo, 'expectedCurrentVersionNo')
  assertOptionalString(note, 'note')
}
