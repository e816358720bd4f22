/*
 * Hands old project files to the running program and follows what becomes of them when the user
 * claims one for a shared template or keeps it apart. Both tests take a signed-in operator and a
 * published template from `useSharedTemplate`, write files with `writeProject` and pass them on as
 * `openFile` messages. Outcomes are read from the page and from the disk. The second test runs
 * under the `norlune` brand, where the copy lies on the desktop.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { localFileTexts } from '@/config/localFileTexts'
import { scratchFolder } from '@/testing/scratchFolder'
import { distributionRequest, valueOf } from '../cloud/cloudSteps'
import { PATIENT } from '../cloud/useClient'
import { openSharedTemplate, role, roleGone, roleText } from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { pressCtrl, projectInPage, shownFile } from '../harness/mainWindow'
import { cellsOf, readProject, writeProject } from '../harness/projectFiles'
import { typeInCell } from '../harness/sheet'
import { revisionProject, SHARED_NAME, shownText, useSharedTemplate } from './printPoint'

// Three minutes for a test, since each starts a whole program and the first launches it twice.
vi.setConfig({ testTimeout: 180_000 })

const CHOICE = `${role('claim-local-file')} .field-choice`

it('an old file, once claimed, leads to its shared template; one that is kept is left alone', async () => {
  const { page, program, office, id, sync, launch } = await useSharedTemplate()
  // A second template whose codes begin with R7, so the chooser still has something to offer once
  // the first is disabled.
  valueOf(await office.create(distributionRequest(revisionProject(7), '合格证')))
  await sync()
  const folder = scratchFolder()
  const kept = writeProject(folder, 'kept.bvkp', ['自己的'])
  const old = writeProject(folder, `${SHARED_NAME} - 副本 (2).bvkp`, ['旧的'])

  program.tell({ kind: 'openFile', path: kept })
  await clickRole(page, 'claim-keep')
  await roleGone(page, 'local-file-banner')
  // The decision is written into the file itself.
  expect(readProject(kept).sharedLink).toEqual({ version: 1, keepLocal: true })
  await shownFile(page, 'kept.bvkp')

  program.tell({ kind: 'openFile', path: old })
  await roleText(page, 'claim-local-file')
  // Escape only puts the dialog away. The banner still asks, and its button opens the choice
  // again.
  await page.keyboard.press('Escape')
  expect(await roleText(page, 'local-file-banner')).toContain(localFileTexts.ask(SHARED_NAME))
  await clickRole(page, 'local-file-choose')
  // The namesake comes first.
  await page.locator(CHOICE).click()
  await clickRole(page, 'claim-confirm')
  await shownText(page, localFileTexts.redirected(SHARED_NAME))
  await shownText(page, 'R1-1001')
  // The old contents survive the claim in a file beside the old one.
  expect(cellsOf(join(folder, `${SHARED_NAME} - 副本 (2).认领前.bvkp`))).toEqual(['旧的'])

  // The next run gets the claimed file at its start, with its template disabled in the meantime.
  valueOf(await office.setStatus(id, 'disabled'))
  await sync()
  await program.killHard()
  const nextPage = await launch(old).mainPage()
  await expect
    .poll(() => roleText(nextPage, 'local-file-banner'), PATIENT)
    .toContain(localFileTexts.disabled)
  await clickRole(nextPage, 'local-file-choose')
  await nextPage.locator(CHOICE).click()
  await clickRole(nextPage, 'claim-confirm')
  await shownText(nextPage, 'R7-1001')
  // Two claims of the same file leave a single backup.
  expect(readdirSync(folder).filter((name) => name.includes('认领前'))).toHaveLength(1)
})

it('in the second product an old file leads to the one copy on the desktop, with its work', async () => {
  const { page, program, desktop, publish } = await useSharedTemplate('norlune')
  const name = `共享 - ${SHARED_NAME}.nrlp`
  await openSharedTemplate(page, SHARED_NAME)
  await typeInCell(page, 'C', 2, '4')
  await pressCtrl(page, 's')
  await shownFile(page, name)
  // Revision 2 arrives while the copy of revision 1 holds the typed 4, hence the message about an
  // older copy below.
  await publish(2)

  const old = writeProject(scratchFolder(), `${SHARED_NAME}.nrlp`, ['旧的'])
  program.tell({ kind: 'openFile', path: old })
  await page.locator(CHOICE).click()
  await clickRole(page, 'claim-confirm')
  await shownText(page, localFileTexts.redirectedToOlder(SHARED_NAME))
  await shownFile(page, name)
  expect((await projectInPage(page)).sheet.rows[0]?.cells[2]).toBe('4')
  expect(readdirSync(desktop).filter((file) => file.endsWith('.nrlp'))).toEqual([name])
})
