/*
 * Stores named templates and datasets with numbered versions in the team's arrays, and their texts
 * in `team.contents` under the version id. Two shelf definitions supply what differs between the
 * kinds, and `shelfRoutes` builds the same create, list, read and restore handlers over either.
 * Creating and restoring both end in `addVersion`, which appends the version, stores its text and
 * moves the item's current number on. Reading goes the other way, from item to version to text,
 * and hands out a signed address instead of the text itself. The exported reference and package
 * helpers start from a version id and look up its item.
 */
import { randomUUID } from 'node:crypto'
import { parseTemplateFile } from '@/core/document/templateFile'
import { now } from '@/core/identifiers'
import {
  datasetSnapshotSchema,
  type DatasetSummary,
  type DatasetVersionSummary,
  type DistributionTemplateRef,
  type PackageDataset,
  type PackageFile,
  type PackageTemplate,
  type TemplateSummary,
  type TemplateVersionSummary,
} from '@contract/index'
import { find, refuse, type Call, type RouteHandlers } from './routeHandlers'
import type { SignedFiles } from './signedFiles'
import { measure, type Team } from './teams'

type LibraryItem = TemplateSummary | DatasetSummary
type Version = TemplateVersionSummary | DatasetVersionSummary

/**
 * What differs between the two kinds. Both accessors must return the team's own arrays, because
 * the handlers push new entries straight into them.
 */
interface Shelf<Summary extends Version> {
  items: (team: Team) => LibraryItem[]
  versions: (team: Team) => Summary[]
  /** Throws for a text that is not of this shelf's kind. */
  describe: (itemId: string, text: string, common: Pick<Version, keyof Version>) => Summary
}

const TEMPLATES: Shelf<TemplateVersionSummary> = {
  items: (team) => team.templates,
  versions: (team) => team.templateVersions,
  // Parsing doubles as validation: a text that is no template file throws here, and `addVersion`
  // turns that into a refusal.
  describe(templateId, text, common) {
    const { version, label, template } = parseTemplateFile(text).file
    return {
      ...common,
      templateId,
      schemaVersion: version,
      label: { ...label },
      elementCount: template.elements.length,
      assetSha256s: [],
    }
  },
}

const DATASETS: Shelf<DatasetVersionSummary> = {
  items: (team) => team.datasets,
  versions: (team) => team.datasetVersions,
  describe(datasetId, text, common) {
    // Both a JSON syntax error and a schema mismatch throw, so they reach the client as the same
    // refusal.
    const { columns, rows } = datasetSnapshotSchema.parse(JSON.parse(text)).sheet
    return { ...common, datasetId, rowCount: rows.length, columnCount: columns.length, columns }
  },
}

export function libraryRoutes(files: SignedFiles): RouteHandlers {
  const templates = shelfRoutes(TEMPLATES, files)
  const datasets = shelfRoutes(DATASETS, files)
  return {
    listTemplates: ({ team }) => ({ items: team.templates }),
    // The shared `create` returns the bare item; each route wraps it under its own key.
    createTemplate: (call) => ({ template: templates.create(call) }),
    listTemplateVersions: templates.listVersions,
    createTemplateVersion: templates.createVersion,
    getTemplateVersion: templates.getVersion,
    restoreTemplateVersion: templates.restoreVersion,
    listDatasets: ({ team }) => ({ items: team.datasets }),
    createDataset: (call) => ({ dataset: datasets.create(call) }),
    listDatasetVersions: datasets.listVersions,
    createDatasetVersion: datasets.createVersion,
    getDatasetVersion: datasets.getVersion,
    restoreDatasetVersion: datasets.restoreVersion,
    fileDownload: ({ params }) => files.read(params.token),
  }
}

/**
 * The call types are those of the template routes, and the dataset routes use the same functions.
 * Only `shelf` tells the kinds apart.
 */
function shelfRoutes<Summary extends Version>(shelf: Shelf<Summary>, files: SignedFiles) {
  function versionsOf(team: Team, itemId: string): Summary[] {
    // Called for its refusal alone: without it an unknown item would look like one that has no
    // versions yet.
    find(shelf.items(team), itemId)
    return shelf.versions(team).filter((version) => itemIdOf(version) === itemId)
  }

  function versionAt(team: Team, { id, no }: { id: string; no: number }): Summary {
    return versionsOf(team, id).find(({ versionNo }) => versionNo === no) ?? refuse('NOT_FOUND')
  }

  function addVersion(
    { team, user, params, body }: Call<'restoreTemplateVersion' | 'createTemplateVersion'>,
    text: string,
    basedOnVersionNo: number | null,
  ) {
    // Steps run from checks to writes. `item` is the stored object, so assigning to it below is
    // what updates the library.
    const item = find(shelf.items(team), params.id)
    // The client names the version it worked from. If it expects 3 while another save has already
    // made 4, it is refused instead of burying that save.
    if (body.expectedCurrentVersionNo !== item.currentVersionNo) refuse('VERSION_CONFLICT')
    // Versions are only ever appended here, so the last one of an item is its newest. A new item
    // has none, and the comparison is skipped.
    const current = versionsOf(team, item.id).at(-1)
    // Saving the identical text again adds nothing: the existing version comes back with its old
    // note and base, and the item's `updatedAt` stays as it was.
    if (current && team.contents.get(current.id) === text)
      return { version: current, unchanged: true }
    // Numbers run per item. A fresh item stands at 0, so its first version gets 1.
    const common = {
      id: randomUUID(),
      versionNo: item.currentVersionNo + 1,
      basedOnVersionNo,
      ...measure(text),
      note: body.note ?? null,
      createdBy: user.id,
      createdAt: now(),
    }
    // Must come before the three writes below: an invalid text is refused here while version list,
    // contents and item are still untouched.
    const version = orInvalid(() => shelf.describe(item.id, text, common))
    shelf.versions(team).push(version)
    team.contents.set(version.id, text)
    // Keeps the item's number equal to that of its last version, on which the conflict check and
    // the next number both depend.
    Object.assign(item, { currentVersionNo: version.versionNo, updatedAt: now() })
    return { version, unchanged: false }
  }

  return {
    create({ team, body: { name } }: Call<'createTemplate'>): LibraryItem {
      // Names are compared exactly, case included, and within one shelf, so a template and a
      // dataset may share a name.
      if (shelf.items(team).some((item) => item.name === name)) refuse('NAME_TAKEN')
      // Creating stores no content. Version 0 means "nothing saved yet", and it is what the first
      // save must give as its expected version.
      const item = {
        id: randomUUID(),
        name,
        currentVersionNo: 0,
        archivedAt: null,
        createdAt: now(),
        updatedAt: now(),
      }
      shelf.items(team).push(item)
      return item
    },
    listVersions: ({ team, params }: Call<'listTemplateVersions'>) => ({
      items: versionsOf(team, params.id),
    }),
    createVersion: (call: Call<'createTemplateVersion'>) =>
      addVersion(call, call.body.content, null),
    getVersion({ team, params, url }: Call<'getTemplateVersion'>) {
      const version = versionAt(team, params)
      return { version, download: files.sign(contentOf(team, version), url) }
    },
    // Restoring copies an old text forward and leaves history alone. With versions 1 to 3,
    // restoring 1 appends version 4 with `basedOnVersionNo` 1; restoring 3 matches the current
    // text and is answered as unchanged.
    restoreVersion: (call: Call<'restoreTemplateVersion'>) =>
      addVersion(call, contentOf(call.team, versionAt(call.team, call.params)), call.params.no),
  }
}

/**
 * The name is read from the item at the time of the call, while the version number belongs to the
 * version and stays fixed.
 */
export function templateRefOf(team: Team, templateVersionId: string): DistributionTemplateRef {
  const { templateId, versionNo } = find(team.templateVersions, templateVersionId)
  return {
    templateId,
    templateName: find(team.templates, templateId).name,
    templateVersionId,
    templateVersionNo: versionNo,
  }
}

export function datasetRefOf(team: Team, datasetVersionId: string) {
  const { datasetId, versionNo } = find(team.datasetVersions, datasetVersionId)
  return {
    datasetId,
    datasetName: find(team.datasets, datasetId).name,
    datasetVersionId,
    datasetVersionNo: versionNo,
  }
}

/** The entries of a manifest. */
export function packageFilesOf(
  files: SignedFiles,
  { team, url: service }: { team: Team; url: URL },
) {
  function entryOf(version: Version, items: LibraryItem[]): PackageFile {
    const { id: versionId, versionNo, sha256, size } = version
    // Each entry signs a fresh address, so building the same manifest twice yields two addresses
    // with their own expiry.
    const { url, expiresAt } = files.sign(contentOf(team, version), service)
    return {
      versionId,
      versionNo,
      name: find(items, itemIdOf(version)).name,
      sha256,
      size,
      url,
      urlExpiresAt: expiresAt,
    }
  }
  return {
    template({ templateVersionId }: { templateVersionId: string }): PackageTemplate {
      const version = find(team.templateVersions, templateVersionId)
      return { ...entryOf(version, team.templates), templateId: version.templateId }
    },
    dataset({ datasetVersionId }: { datasetVersionId: string }): PackageDataset {
      const version = find(team.datasetVersions, datasetVersionId)
      return { ...entryOf(version, team.datasets), datasetId: version.datasetId }
    },
  }
}

function itemIdOf(version: Version): string {
  // The two version types share no tag, so the presence of `templateId` decides.
  return 'templateId' in version ? version.templateId : version.datasetId
}

function contentOf(team: Team, version: Version): string {
  // `??` refuses only a missing entry; a stored empty text would still be returned.
  return team.contents.get(version.id) ?? refuse('NOT_FOUND')
}

function orInvalid<T>(read: () => T): T {
  try {
    return read()
  } catch {
    refuse('VALIDATION_FAILED')
  }
}
