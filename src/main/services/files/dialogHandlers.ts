/*
 * Connects the dialog requests of the pages to the file service. The open dialogs are passed
 * through as they are, while a save dialog goes through a fixed order: check the suggested name,
 * check the right to write, show the dialog, then check the chosen path. The path is only answered
 * here; the writing is a request of its own.
 */
import type { FileRequests } from './fileRequests'
import { assertText } from './paths'

/** Whoever may not write does not see the dialog; the chosen place is judged on its own. */
export function registerDialogHandlers(requests: FileRequests): void {
  const { registry, files, guards, forMain, forMainOrPreview } = requests

  registry.handle('file:openDialog', forMain(files.openDialog))
  registry.handle('file:pickImportFile', forMain(files.pickImportFile))
  registry.handle('file:templateOpenDialog', forMain(files.templateOpenDialog))

  registry.handle(
    'file:saveDialog',
    forMain(async (defaultName) => {
      assertText(defaultName)
      // Must come before the dialog, or the user would pick a place only to be refused.
      await guards.assertSaveAsAllowed()
      const path = await files.saveDialog(defaultName)
      // Judges the completed path, which may differ from the typed name. After a cancel this is
      // null, and it passes through here too.
      await guards.assertTargetAllowed(path, 'file:saveDialog')
      // Only after the target check, so that a refused path is never approved. The other two save
      // dialogs have no such step.
      await guards.approveSaveAsTarget(path)
      return path
    }),
  )

  registry.handle(
    'file:exportSheetDialog',
    forMainOrPreview(async (defaultName) => {
      assertText(defaultName)
      await guards.assertExportAllowed()
      const path = await files.exportSheetDialog(defaultName)
      await guards.assertTargetAllowed(path, 'file:exportSheetDialog')
      return path
    }),
  )

  registry.handle(
    'file:templateSaveDialog',
    forMain(async (defaultName) => {
      assertText(defaultName)
      await guards.assertTemplateWriteAllowed()
      const path = await files.templateSaveDialog(defaultName)
      await guards.assertTargetAllowed(path, 'file:templateSaveDialog')
      return path
    }),
  )
}
