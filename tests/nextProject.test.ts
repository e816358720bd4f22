/*
 * Runs through a table of dialogs in one program and, while each is open, tells the program to
 * open a freshly written project file. A table entry holds the steps that reach the dialog and the
 * selector that proves it is on screen. After the handover the dialog must be gone and the new
 * project's first cell must be shown. An entry starts from the project that the previous entry
 * handed over, so the steps must work on whatever is open by then.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { LABEL_DEFAULTS } from '@/core/document/records'
import { scratchFolder } from '@/testing/scratchFolder'
import { chooseCloudMenu, roleGone, signInOnScreen } from './harness/cloudScreens'
import { clickRole } from './harness/controlBar'
import { DEMO_ENV } from './harness/demonstration'
import { enterDesigner } from './harness/designer'
import { firstCell, shownFile } from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { writeProject } from './harness/projectFiles'
import { dropFile } from './harness/sheet'
import type { RunningProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

interface Scene {
  program: RunningProgram
  page: Page
  folder: string
}

/**
 * The action doubles as the entry's name, and the test later writes that name into the project it
 * hands over.
 */
const inMenu = (...actions: Parameters<typeof clickMenuEntry>[1][]) =>
  actions.map((action) => ({
    name: action as string,
    open: ({ page }: Scene) => clickMenuEntry(page, action),
  }))

/** Whatever reads or changes the open project, and how a user gets there. */
const DIALOGS: {
  name: string
  open: (scene: Scene) => Promise<void>
  /**
   * Has to match before the handover and no longer after it. Without it, an element marked as
   * modal stands for the dialog.
   */
  shows?: string
  /**
   * The steps have changed the project, so the handover first asks about saving and waits for an
   * answer.
   */
  isEdited?: boolean
}[] = [
  ...inMenu('paperSettings', 'templateLibrary', 'templateLock', 'newTemplate', 'renameTemplate'),
  ...inMenu('resizeTemplate', 'exportPdf', 'exportImage', 'printLogs', 'printStats', 'systemPrint'),
  {
    name: 'import of a template',
    async open({ program, page, folder }) {
      const path = join(folder, '模板.nrlt')
      const template = { id: 't', name: '模板', elements: [] }
      const file = { version: '1.1', type: 'template', label: LABEL_DEFAULTS, template }
      writeFileSync(path, JSON.stringify(file))
      await clickMenuEntry(page, 'importTemplate')
      ;(await program.dialogs.next()).pick(path)
    },
  },
  { name: 'import of a sheet', open: dropSheet },
  {
    name: 'report of an import',
    async open(scene) {
      await dropSheet(scene)
      await clickRole(scene.page, 'import-start')
    },
    shows: '[data-role="import-report-dialog"]',
    isEdited: true,
  },
  { name: 'care symbols', open: openCareSymbols },
  { name: 'product data', open: ({ page }) => clickRole(page, 'toolbar-product-data') },
  {
    name: 'publishing',
    open: ({ page }) => chooseCloudMenu(page, 'cloudPublish'),
    shows: '[data-role="cloud-publish-name"]',
  },
  {
    name: 'a new distribution',
    async open({ page }) {
      await chooseCloudMenu(page, 'cloudDistributions')
      await clickRole(page, 'cloud-distributions-create')
    },
    shows: '[data-role="cloud-distribution-editor"]',
  },
]

async function dropSheet({ page, folder }: Scene): Promise<void> {
  const path = join(folder, '订单.csv')
  writeFileSync(path, '品名\n订单')
  await dropFile(page, path)
}

async function openCareSymbols({ page }: Scene): Promise<void> {
  await enterDesigner(page)
  await clickRole(page, 'care-symbols-launcher')
}

it('ends whatever asks about a project when the system hands over the next one', async () => {
  const folder = scratchFolder()
  const files = [writeProject(folder, '甲.nrlp', ['甲'])]
  const program = useProgram({ brand: 'norlune', files, env: DEMO_ENV })
  const page = await program.mainPage()
  await shownFile(page, '甲.nrlp')
  await signInOnScreen(page, 'brenvik-admin')
  for (const [index, dialog] of DIALOGS.entries()) {
    const { name, open, shows = '[aria-modal="true"]', isEdited } = dialog
    await open({ program, page, folder })
    // Without this wait the later check for null would also pass for a dialog that never opened.
    await page.waitForSelector(shows)
    const fileName = `${index}.nrlp`
    // The entry's name becomes the first cell, so the cell shows that this project was loaded and
    // not the one before.
    program.tell({ kind: 'openFile', path: writeProject(folder, fileName, [name]) })
    if (isEdited) (await program.dialogs.next()).click('不保存')
    await shownFile(page, fileName)
    expect(await page.$(shows), name).toBeNull()
    expect(await firstCell(page)).toBe(name)
    // The editor was opened from the distributions dialog, which may outlast it and would
    // otherwise stay over the main window.
    if (await page.$('[data-role="cloud-distributions-close"]')) {
      await clickRole(page, 'cloud-distributions-close')
      await roleGone(page, 'cloud-distributions-dialog')
    }
  }
}, 180_000)
