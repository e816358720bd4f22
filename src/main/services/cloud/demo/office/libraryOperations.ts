/*
 * Answers the template and dataset library from fixed lists and generated package texts. Reads and
 * restores all pass the office gate, which copies what it hands out, so callers cannot alter the
 * fixtures.
 */
import type { CloudLibraryApi } from '@bridge/cloud/cloudApi'
import { fail, ok } from '@bridge/cloud/cloudResult'
import { MOCK_IDS } from '../fixtures/fixedValues'
import { mockPackageTexts } from '../fixtures/packageTexts'
import type { MockWorld } from '../mockWorld'
import { gatesOf } from './mockOffice'

/** The library never changes: a restore only answers the version that it names. */
export function createLibraryOperations(world: MockWorld): CloudLibraryApi {
  const { templates, templateVersions, datasets, datasetVersions } = world.fixtures
  const { asOffice } = gatesOf(world)
  const textsOf = (versionNo: number) => mockPackageTexts(world.options.appVersion, versionNo)

  // The search runs first, but its outcome is told only inside the gate. A caller without the role
  // learns nothing of whether the version exists.
  function restore<Version extends { versionNo: number }>(versions: Version[], wantedNo: number) {
    const version = versions.find(({ versionNo }) => versionNo === wantedNo)
    return asOffice(() => (version ? ok(version) : fail('NOT_FOUND')))
  }

  return {
    listTemplates: () => asOffice(() => ok(templates)),
    listDatasets: () => asOffice(() => ok(datasets)),
    // The id is compared outside the gate, so a wrong one gives NOT_FOUND even without a login.
    // The tests hold this order fast.
    listTemplateVersions: async (id) =>
      id === MOCK_IDS.template ? asOffice(() => ok(templateVersions)) : fail('NOT_FOUND'),
    listDatasetVersions: async (id) =>
      id === MOCK_IDS.dataset ? asOffice(() => ok(datasetVersions)) : fail('NOT_FOUND'),
    // The id plays no part: the text depends on the app version and the version number.
    downloadTemplateVersion: (_id, versionNo) =>
      asOffice(() => ok(textsOf(versionNo).templateText)),
    downloadDatasetVersion: (_id, versionNo) => asOffice(() => ok(textsOf(versionNo).datasetText)),
    restoreTemplateVersion: (_id, versionNo) => restore(templateVersions, versionNo),
    restoreDatasetVersion: (_id, versionNo) => restore(datasetVersions, versionNo),
  }
}
