/*
 * Packs one template of a project for publishing, together with a snapshot of its data and the
 * digests of its images. `packTaskProject` builds on `packProjectTemplate`, which picks the
 * template and can be used alone. Template file and snapshot each come as an object and as text
 * made from that object.
 */
import { isRecord } from '../document/jsonRecord'
import type { Project, Template } from '../document/records'
import {
  createTemplateFile,
  serializeTemplateFile,
  type TemplateFile,
} from '../document/templateFile'
import { toDatasetSnapshot, type DatasetSnapshot, type SnapshotOptions } from './datasetSnapshot'
import { assertFilledText, refuse } from './packageChecks'

/**
 * Takes lowercase digits only, so a digest in capitals is refused.
 */
export const SHA256_HEX = /^[0-9a-f]{64}$/

/** What publishing sends for one template of a project. */
interface TaskPackage {
  templateFile: TemplateFile
  templateFileText: string
  datasetSnapshot: DatasetSnapshot
  datasetSnapshotText: string
  assetSha256s: string[]
}

export function packTaskProject(
  project: Project,
  options: SnapshotOptions & { templateId?: string },
): TaskPackage {
  const { templateId = project.activeTemplateId } = options
  // Taken out of the rest, so that the bare template does not end up in the package; only its
  // digests are needed.
  const { template, ...file } = packProjectTemplate(project, templateId, options)
  const datasetSnapshot = toDatasetSnapshot(project, options)
  return {
    ...file,
    datasetSnapshot,
    datasetSnapshotText: JSON.stringify(datasetSnapshot, null, 2),
    assetSha256s: collectAssetSha256s(template),
  }
}

export function packProjectTemplate(
  project: Project,
  templateId: string,
  { appVersion, exportedAt }: Pick<SnapshotOptions, 'appVersion' | 'exportedAt'>,
) {
  const template =
    project.templates.find(({ id }) => id === templateId) ?? refuse('当前工程没有可发布的模板')
  const templateFile = createTemplateFile(
    template,
    template.label ?? project.label,
    appVersion,
    exportedAt,
  )
  return { template, templateFile, templateFileText: serializeTemplateFile(templateFile) }
}

/** Names each asset once, in ascending order. */
export function collectAssetSha256s(template: Template): string[] {
  const digests = new Set<string>()
  for (const { type, image } of template.elements) {
    // An image without a digest is passed over, but null is not undefined and goes on to the
    // check.
    if (type !== 'image' || !isRecord(image) || image.assetSha256 === undefined) continue
    assertFilledText(image.assetSha256, '图片资源哈希')
    if (!SHA256_HEX.test(image.assetSha256)) refuse('图片资源哈希格式无效')
    digests.add(image.assetSha256)
  }
  return [...digests].toSorted()
}
