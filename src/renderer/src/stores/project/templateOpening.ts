import { scene } from '@/config/scene'
import { parseProject } from '@/core/document/parseProject'
import { fileNameOf } from '@/core/filePath'
import { isPointer, parseSharedLink } from '@/core/document/sharedLink'
import { useCommandStore } from '@/stores/commands/commandStore'
import type { TemplateImportPreview, TemplateLabelChoice } from '@/stores/template/fileActions'
import { useTemplateStore } from '@/stores/template/templateStore'
import { isForAccount } from './diskReading'
import type { LeaveProject } from './leaving'
import type { ProjectContext } from './projectContext'
import { logFailure } from './projectLog'
import { projectStoreTexts } from './projectStoreTexts'
import type { recovery } from './recovery'
import { emptyProject, type IncomingProject, type showing } from './applyProject'

type TemplateOpeningServices = Pick<ReturnType<typeof showing>, 'applyProject'> &
  Pick<ReturnType<typeof recovery>, 'newestOf'> & { readonly leaveProject: LeaveProject }

/** A template file that is opened like a project goes into the project that was opened last. */
export function templateOpening(
  { failures, notices }: ProjectContext,
  { applyProject, newestOf, leaveProject }: TemplateOpeningServices,
) {
  const templates = useTemplateStore()

  async function openTemplateFile(path: string): Promise<boolean> {
    // Nothing could be added, and the open project would be gone.
    if (templates.readOnly) {
      notices.showTransientNotice(projectStoreTexts.templateBlocked(fileNameOf(path)))
      return false
    }
    try {
      const prepared = await leaveProject(() => prepareImport(path))
      if (!prepared) return false
      applyProject(prepared.target)
      if (!templates.importTemplate(prepared.preview, prepared.choice)) return false
      useCommandStore().run('modeDesign')
      const { name } = prepared.preview.file.template
      notices.showTransientNotice(scene.templateImport.importedNotice(name))
      return true
    } catch (error) {
      logFailure('打开模板文件', error)
      failures.reportFileError('TEMPLATE_FILE_INVALID', path)
      return false
    }
  }

  async function prepareImport(path: string) {
    const answer = await api.file.readTemplate(path)
    if (!answer.ok) {
      failures.reportFileError(answer.error.code, path)
      return null
    }
    const target = await newestOf(await prepareLastOpenedProject())
    const { label, sheet } = target.project
    const preview = templates.inspectTemplateImport(answer.data, label, sheet.columns)
    const choice = await chooseLabel(preview)
    return choice && { target, preview, choice }
  }

  return { openTemplateFile }
}

async function chooseLabel({
  labelComparison,
}: TemplateImportPreview): Promise<TemplateLabelChoice | null> {
  const { matches, current, imported } = labelComparison
  if (matches) return 'current'
  const answer = await api.window.confirmTemplateLabelSize(
    current.width,
    current.height,
    imported.width,
    imported.height,
  )
  return answer === 'cancel' ? null : answer
}

/** As it lies on the disk: the user was asked whether to save what is open. */
async function prepareLastOpenedProject(): Promise<IncomingProject> {
  try {
    return (await readLastOpened()) ?? emptyProject()
  } catch (error) {
    logFailure('模板导入前载入上次工程', error)
    return emptyProject()
  }
}

async function readLastOpened(): Promise<IncomingProject | null> {
  const path = await api.store.get('lastOpenedFile')
  if (typeof path !== 'string') return null
  const exists = await api.file.exists(path)
  if (!exists.ok || !exists.data) return null
  const answer = await api.file.readWithDigest(path)
  if (!answer.ok) return null
  const incoming = { ...parseProject(answer.data.content), path, sha256: answer.data.sha256 }
  const hasNoOwnContent = isPointer(parseSharedLink(incoming.project.sharedLink))
  return hasNoOwnContent || isForAccount(incoming) ? null : incoming
}
