/*
 * Carries out a `Factory`'s steps on a running program, through its page, its dialogs and a
 * spooler that catches the printed bytes. `openRealFactory` publishes a spare task, starts the
 * program and signs in before it answers the functions. Printing answers what the labels really
 * say, and `state` reads the project in the page, so `followOrder` can compare both with its
 * model.
 */
import { orderProject } from '@/testing/orderProject'
import { signIn, syncFully, taskRequest, valueOf } from '../cloud/cloudSteps'
import type { StandInCloud } from '../cloud/standIn/standInCloud'
import type { TestClient } from '../cloud/useClient'
import { openSharedTemplate, openTaskRow, role, roleGone } from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { openFileName, pressCtrl, projectInPage } from '../harness/mainWindow'
import { tickRow, typeInCell } from '../harness/sheet'
import { scan } from '../printing/scanner'
import { readTsplBitmaps } from '../printing/tsplBitmaps'
import { usePrintPoint } from './printPoint'
import type { Factory, OrderRef } from './randomOrder'

const BATCH = 4
const QUESTION = 'cloud-shared-print-prompt'
const CONFIRMATION = 'print-confirmation'
const PRINTING = '[data-role="direct-print-status"][data-state="printing"]'
/**
 * Opening this task is how `leaveWithoutSaving` gets away from the order.
 */
const OTHER_TASK = '别的任务'

/** A print operator with mouse and keys, before the built program and a printer. */
export async function openRealFactory(
  cloud: StandInCloud,
  office: Pick<TestClient, 'publish'>,
  { brand, clearsQuantities }: { brand?: 'norlune'; clearsQuantities: boolean },
): Promise<Factory> {
  valueOf(
    await office.publish(taskRequest(orderProject([['别的', '1', '1']]), { name: OTHER_TASK })),
  )
  const point = await usePrintPoint(cloud, brand, {
    printBatchSize: BATCH,
    autoClearQtyAfterPrint: clearsQuantities,
  })
  const { program, page, api } = await point.start()
  await signIn(api.cloud, cloud, 'brenvik-print')

  async function openTask(name: string): Promise<void> {
    await clickRole(page, 'cloud-task-entry')
    await openTaskRow(page, name)
  }

  // Reads one batch from the spooler; `whileWaiting` is handed on to it, for what must happen
  // before the bytes are there.
  async function nextLabels(whileWaiting?: () => Promise<unknown>): Promise<string[]> {
    const data = await point.printedBytes(whileWaiting)
    const texts = await Promise.all(readTsplBitmaps(data).map(scan))
    // Latin-1 makes one character of each byte, so the binary bitmaps between the commands do no
    // harm to the search.
    const counts = [...data.toString('latin1').matchAll(/PRINT 1,(\d+)/g)]
    // The counts pair with the bitmaps by position: texts A and B with `PRINT 1,3` and `PRINT 1,1`
    // give A, A, A, B.
    return counts.flatMap(([, count], index) =>
      Array<string>(Number(count)).fill(String(texts[index])),
    )
  }

  async function save(): Promise<void> {
    // Without a star in the title there is nothing to save, and so nothing to wait for.
    if (!(await openFileName(page)).endsWith(' *')) return
    await pressCtrl(page, 's')
    await page.waitForFunction(
      () => !document.querySelector('[data-role="app-title-hint"]')?.textContent?.includes('*'),
    )
  }

  return {
    dataFolder: point.dataFolder,
    sync: () => syncFully(api.cloud),
    open: ({ kind, name }: OrderRef) =>
      kind === 'task' ? openTask(name) : openSharedTemplate(page, name),
    async leaveWithoutSaving() {
      const isDirty = (await openFileName(page)).endsWith(' *')
      // Not awaited yet: with unsaved changes the opening can't finish until the dialog is
      // answered. The star is read beforehand for the same reason.
      const opening = openTask(OTHER_TASK)
      if (isDirty) (await program.dialogs.next()).click('不保存')
      await opening
    },
    save,
    async switchOver({ kind }) {
      await clickRole(page, `cloud-${kind}-switch`)
      const dialog = kind === 'task' ? 'cloud-switch-confirm' : 'cloud-shared-switch-confirm'
      await clickRole(page, `${dialog}-confirm`)
      await roleGone(page, dialog)
    },
    // The wanted state isn't passed on. `followOrder` calls this right after flipping its own, so
    // one tick per call keeps both in step.
    tick: (row) => tickRow(page, row),
    async type(row, quantity) {
      const { printConfig } = await projectInPage(page)
      // Row index 0 is row 2 of the sheet.
      await typeInCell(page, printConfig.qtyColumnKey ?? '', row + 2, `${quantity}`)
    },
    async print(pieces, planned) {
      await clickRole(page, 'start-print')
      // Printing may begin with a question, with a confirmation or at once, and the question may
      // be followed by either of the others.
      await page.waitForSelector(`${role(QUESTION)}, ${role(CONFIRMATION)}, ${PRINTING}`)
      if (await page.$(role(QUESTION))) {
        await clickRole(page, `${QUESTION}-keep`)
        await page.waitForSelector(`${role(CONFIRMATION)}, ${PRINTING}`)
      }
      if (await page.$(role(CONFIRMATION))) await clickRole(page, 'print-confirm')
      let isStopped = false
      // A number in `pieces` means only that the job is to be stopped early. How many labels come
      // out shows in the bytes.
      const labels = await nextLabels(async () => {
        // A job of a single batch has no such button.
        const stop = pieces === null ? null : await page.$(role('direct-print-stop'))
        await stop?.click()
        isStopped = stop !== null
      })
      // After a stop just the first batch counts, since no more is read.
      if (isStopped) {
        await stripMessage(page, 'stopped')
        return labels
      }
      // With ten labels planned and full batches of four, the list grows to 4, 8 and 10.
      while (labels.length < planned) labels.push(...(await nextLabels()))
      await stripMessage(page, 'completed')
      return labels
    },
    async state() {
      const project = await projectInPage(page)
      // A project without a cloud revision counts as 0, which is also where `OrderModel` begins.
      const { revision = 0 } = (project.cloud ?? {}) as { revision?: number }
      return { project, revision }
    },
    switchesByItself: true,
    clearsQuantities,
  }
}
