/*
 * Answers the requests that read and write tables and templates. Each handler first checks the
 * types of its arguments, then asks the guards, and only then calls the file service. The
 * arguments arrive as unknown, so the guards and the service rely on the checks before them.
 * Writing a table is also open to the preview; the rest is for the main page.
 */
import { scene } from '@/config/scene'
import { FileServiceError } from './fileErrors'
import type { FileRequests } from './fileRequests'
import { assertPath, assertText, hasExtension } from './paths'

const { extension } = scene.fileTypes.template

/** Files that carry something into a project or out of one: tables and templates. */
export function registerExchangeHandlers(requests: FileRequests): void {
  const { registry, files, guards, forMain, forMainOrPreview } = requests

  registry.handle(
    'file:readBinary',
    forMain(async (path) => {
      assertPath(path)
      await guards.assertReadAllowed(path, 'file:readBinary')
      return files.readBinary(path)
    }),
  )

  registry.handle(
    'file:writeSpreadsheet',
    forMainOrPreview(async (path, contentBase64) => {
      assertPath(path)
      assertText(contentBase64)
      // Asked again at the write: a page can send this request without having gone through the
      // export dialog.
      await guards.assertExportAllowed()
      await guards.assertTargetAllowed(path, 'file:writeSpreadsheet')
      return files.writeSpreadsheet(path, contentBase64)
    }),
  )

  registry.handle(
    'file:readTemplate',
    forMain(async (path) => {
      assertPath(path)
      await guards.assertReadAllowed(path, 'file:readTemplate')
      return files.readTemplate(path)
    }),
  )

  registry.handle(
    'file:writeTemplate',
    forMain(async (path, text) => {
      assertPath(path)
      assertText(text)
      await guards.assertTemplateWriteAllowed()
      await guards.assertTargetAllowed(path, 'file:writeTemplate')
      // The path comes from the page and need not be one that the save dialog completed. Without
      // this a template could be written under a name such as "启动.sh".
      if (!hasExtension(path, extension)) throw new FileServiceError('INVALID_ARGUMENT')
      return files.writeTemplate(path, text)
    }),
  )
}
