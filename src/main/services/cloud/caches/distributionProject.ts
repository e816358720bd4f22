/*
 * Builds the editable project for one revision of a shared template from the texts, images and
 * manifest it is handed, without touching the disk itself. The checks run from the outside in: the
 * manifest's shape and grant, the bytes of each file, the parsed contents against the manifest,
 * and only then the assembly. Refusals from these steps carry one error class, so a caller can
 * tell a bad package from other failures.
 */
import { isPositiveInteger } from '@bridge/checks/cloudPayloads'
import { isBoolean, isFilledText } from '@bridge/checks/payloads'
import type { CachedDistributionManifest } from '@bridge/cloud/contentRecords'
import { PROTOCOL_VERSION } from '@contract/protocol'
import {
  assembleWorkingCopy,
  parseTaskPackageFiles,
  receivedSheet,
} from '@/core/cloudPackages/workingCopy'
import { isRecord } from '@/core/document/jsonRecord'
import type { Project } from '@/core/document/records'
import { parseTemplateFile, type TemplateFile } from '@/core/document/templateFile'
import { assertSharedTexts, requireAsset, type PackageAsset } from './packageContent'

const INVALID_FILES = '共享模板包里的模板或资料格式无效'

export class DistributionPackageValidationError extends Error {
  override readonly name = 'DistributionPackageValidationError'
}

/** The working copy of one revision of a shared template, once everything in it was checked. */
export async function buildDistributionProject(
  manifest: CachedDistributionManifest,
  templateText: string,
  datasetText: string,
  userId: string,
  assets: readonly PackageAsset[] = [],
  extraTemplateTexts: readonly string[] = [],
): Promise<Project> {
  const Failure = DistributionPackageValidationError
  // Must come first: the lines below read the manifest's nested fields without checking that they
  // exist.
  assertManifest(manifest, userId)
  assertSharedTexts(manifest, { templateText, extraTemplateTexts, datasetText }, Failure)
  // Called for its checks alone; the returned image is dropped, and the project is assembled
  // without the bytes.
  for (const promise of manifest.assets)
    requireAsset(promise, assets, '共享模板包缺少图片资源', Failure)

  const { templateFile, datasetSnapshot } = orRefuse(INVALID_FILES, () =>
    parseTaskPackageFiles(templateText, datasetText),
  )
  const { width, height } = templateFile.label
  // Matching hashes do not prove that the manifest describes its files correctly. If it lists 120
  // rows and the sheet has 119, the package is refused. Only the main template's label size is
  // compared.
  const isAsListed =
    datasetSnapshot.sheet.rows.length === manifest.rowCount &&
    width === manifest.label.width &&
    height === manifest.label.height
  if (!isAsListed) throw new Failure('共享模板包清单与内容不一致')
  const extraFiles = orRefuse(INVALID_FILES, () =>
    extraTemplateTexts.map((text) => parseTemplateFile(text).file),
  )

  return orRefuse('共享模板包无法生成有效工作副本', () =>
    assembleWorkingCopy({
      manifest,
      templateFiles: [templateFile, ...withUniqueIds(extraFiles, templateFile.template.id)],
      sheet: receivedSheet(datasetSnapshot),
      appVersion: datasetSnapshot.meta.appVersion,
      cloud: {
        kind: 'shared',
        teamId: manifest.teamId,
        userId,
        distributionId: manifest.distributionId,
        revision: manifest.revision,
        templateVersionId: manifest.template.versionId,
        datasetVersionId: manifest.dataset.versionId,
      },
    }),
  )
}

function assertManifest(manifest: unknown, userId: string): void {
  if (!isManifest(manifest, userId)) {
    throw new DistributionPackageValidationError('共享模板包清单或权限版本无效')
  }
}

/**
 * Takes an unknown value, since the declared type proves nothing at run time. The array test must
 * stand before the spread, which would throw on a value that cannot be iterated. Absent extra
 * templates count as none, but null is refused.
 */
function isManifest(manifest: unknown, userId: string): boolean {
  if (!isRecord(manifest)) return false
  const { template, extraTemplates = [], dataset } = manifest
  return (
    manifest.protocolVersion === PROTOCOL_VERSION &&
    manifest.kind === 'distribution' &&
    hasTexts(manifest, 'distributionId', 'teamId') &&
    isFilledText(manifest.name) &&
    isPositiveInteger(manifest.revision) &&
    Array.isArray(extraTemplates) &&
    [template, ...extraTemplates].every((file) => hasTexts(file, 'templateId', 'versionId')) &&
    hasTexts(dataset, 'datasetId', 'versionId') &&
    Array.isArray(manifest.assets) &&
    isGrantFor(manifest.grant, userId)
  )
}

function isGrantFor(grant: unknown, userId: string): boolean {
  if (!isRecord(grant) || !isRecord(grant.limits)) return false
  const { allowQtyEdit, allowCellEdit, allowExport } = grant.limits
  return (
    grant.userId === userId &&
    isPositiveInteger(grant.permissionVersion) &&
    [allowQtyEdit, allowCellEdit, allowExport].every(isBoolean)
  )
}

/**
 * An empty string passes, since only the type is tested.
 */
function hasTexts(value: unknown, ...keys: string[]): boolean {
  return isRecord(value) && keys.every((key) => typeof value[key] === 'string')
}

/** Templates from different projects may bring the same id. */
function withUniqueIds(files: readonly TemplateFile[], mainId: string): TemplateFile[] {
  // Starts with the main template's id, which therefore never changes. If the main one is "a" and
  // two extras are also "a", the extras become "a-2" and "a-3". Each result is added to the set,
  // so a later file cannot take it again.
  const taken = new Set([mainId])
  return files.map((file) => {
    let id = file.template.id
    for (let number = 2; taken.has(id); number++) id = `${file.template.id}-${number}`
    taken.add(id)
    return { ...file, template: { ...file.template, id } }
  })
}

/**
 * Only for synchronous work: a promise returned by it would reject outside this try. The first
 * error is kept as the cause.
 */
function orRefuse<T>(message: string, work: () => T): T {
  try {
    return work()
  } catch (cause) {
    throw new DistributionPackageValidationError(message, { cause })
  }
}
