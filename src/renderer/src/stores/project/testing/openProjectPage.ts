import { createPinia, setActivePinia } from 'pinia'
import { onTestFinished } from 'vitest'
import { projectText, savedText } from '@main/services/testing/fileDesk'
import { openPage } from '@main/services/testing/openPage'
import { useSheetStore } from '../../sheet/sheetStore'
import { sheetOf } from '../../sheet/testing/openSheet'
import { useProjectStore } from '../projectStore'

export type ProjectPage = Awaited<ReturnType<typeof openProjectPage>>

/** A page just loaded, with the real main process behind it, until the test ends. */
export async function openProjectPage() {
  const page = await openPage()
  setActivePinia(createPinia())
  const project = useProjectStore()
  onTestFinished(() => {
    useProjectStore().dispose()
    page.end()
  })
  return { page, project, sheet: useSheetStore() }
}

/** A saved project whose sheet has this one cell. */
export function fileWith(cell: string, more: object = {}): string {
  return savedText(projectText({ sheet: sheetOf(['货号'], [[cell]]), ...more }))
}
