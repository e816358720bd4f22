import { createHash } from 'node:crypto'
import { orderProject } from '@/testing/orderProject'
import { signIn, syncFully, taskRequest, valueOf } from '../cloud/cloudSteps'
import type { StandInCloud } from '../cloud/standIn/standInCloud'
import type { TestClient } from '../cloud/useClient'
import { openSharedTemplate, openTaskRow, role, roleGone, roleText } from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { openFileName, pressCtrl, projectInPage } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { pressCloseButton, shownText, windowClosed } from '../harness/previewWindow'
import { tickRow, typeInCell } from '../harness/sheet'
import { scan } from '../printing/scanner'
import { readTsplBitmaps } from '../printing/tsplBitmaps'
import { usePrintPoint } from './printPoint'
import type { Factory, Label, OrderRef } from './randomOrder'

const BATCH = 4
const QUESTION = 'cloud-shared-print-prompt'
/** On a desktop of the second product it has another name. */
const NOTICE = `${role('cloud-revision-notice')}, ${role('cloud-shared-desktop-updated')}`
const CONFIRMATION = 'print-confirmation'
const PRINTING = '[data-role="direct-print-status"][data-state="printing"]'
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

  async function nextLabels(whileWaiting?: () => Promise<unknown>): Promise<Label[]> {
    const data = await point.printedBytes(whileWaiting)
    const texts = await Promise.all(readTsplBitmaps(data).map(scan))
    const labels = [...data.toString('latin1').matchAll(/(BITMAP [^]*?)PRINT 1,(\d+)/g)]
    return labels.flatMap(([, bitmap = '', count], index) => {
      const dots = createHash('sha1').update(bitmap, 'latin1').digest('hex')
      const text = String(texts[index])
      return Array.from({ length: Number(count) }, () => ({ text, dots }))
    })
  }

  async function save(): Promise<void> {
    if (!(await openFileName(page)).endsWith(' *')) return
    await pressCtrl(page, 's')
    await page.waitForFunction(
      () => !document.querySelector('[data-role="app-title-hint"]')?.textContent?.includes('*'),
    )
  }

  async function openRecord(place: number): Promise<void> {
    const { printLogs } = await projectInPage(page)
    const newestFirst = printLogs.toSorted(
      (a, b) => Date.parse(b.startedAt) - Date.parse(a.startedAt),
    )
    await clickMenuEntry(page, 'printLogs')
    await page.waitForSelector(role('print-log-row'))
    const records = await page.$$(role('print-log-row'))
    await records[newestFirst.indexOf(printLogs[place]!)]?.click()
    await clickRole(page, 'print-log-reprint')
    await page.waitForSelector(role('reprint-dialog'))
  }

  /** Of the open dialog, with what is ticked in it. */
  async function sendReprint(): Promise<Label[]> {
    const { planned } = await page.$eval(role('reprint-dialog'), readReprint)
    await clickRole(page, 'reprint-confirm')
    await roleGone(page, 'reprint-dialog')
    const preview = await program.previewPage()
    await shownText(preview, 'preview-total-pieces', `${planned}`)
    await clickRole(preview, 'preview-start-print')
    const labels = await nextLabels()
    while (labels.length < planned) labels.push(...(await nextLabels()))
    await clickRole(preview, 'preview-print-close')
    const closed = windowClosed(preview)
    await pressCloseButton(preview)
    await closed
    return labels
  }

  return {
    sync: () => syncFully(api.cloud),
    open: ({ kind, name }: OrderRef) =>
      kind === 'task' ? openTask(name) : openSharedTemplate(page, name),
    async leaveWithoutSaving() {
      const isDirty = (await openFileName(page)).endsWith(' *')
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
    tick: (row) => tickRow(page, row),
    async type(row, quantity) {
      const { printConfig } = await projectInPage(page)
      await typeInCell(page, printConfig.qtyColumnKey ?? '', row + 2, `${quantity}`)
    },
    async print(pieces, planned) {
      await clickRole(page, 'start-print')
      await page.waitForSelector(`${role(QUESTION)}, ${role(CONFIRMATION)}, ${PRINTING}`)
      if (await page.$(role(QUESTION))) {
        await clickRole(page, `${QUESTION}-keep`)
        await page.waitForSelector(`${role(CONFIRMATION)}, ${PRINTING}`)
      }
      const isAsked = (await page.$(role(CONFIRMATION))) !== null
      const asked = isAsked ? await roleText(page, CONFIRMATION) : undefined
      if (isAsked) await clickRole(page, 'print-confirm')
      let isStopped = false
      const labels = await nextLabels(async () => {
        // A job of a single batch has no such button.
        const stop = pieces === null ? null : await page.$(role('direct-print-stop'))
        await stop?.click()
        isStopped = stop !== null
      })
      if (isStopped) {
        await stripMessage(page, 'stopped')
        return { labels, asked }
      }
      while (labels.length < planned) labels.push(...(await nextLabels()))
      await stripMessage(page, 'completed')
      return { labels, asked }
    },
    async reprint(place) {
      await openRecord(place)
      for (const box of await page.$$(`${role('reprint-row')} [type="checkbox"]`)) await box.click()
      const told = await page.$eval(role('reprint-dialog'), readReprint)
      if (told.planned === 0) {
        await page.keyboard.press('Escape')
        await roleGone(page, 'reprint-dialog')
        return { ...told, labels: [] }
      }
      return { ...told, labels: await sendReprint() }
    },
    async repeatOlder() {
      await clickRole(page, 'cloud-revision-reprint')
      await page.waitForSelector(role('reprint-dialog'))
      return sendReprint()
    },
    async state() {
      const project = await projectInPage(page)
      const { revision = 0 } = (project.cloud ?? {}) as { revision?: number }
      const notice = await page.$(NOTICE)
      return { project, revision, notice: String(await notice?.evaluate((e) => e.textContent)) }
    },
    switchesByItself: true,
    clearsQuantities,
  }
}

/** In the page. */
function readReprint(dialog: Element) {
  const rows = [...dialog.querySelectorAll<HTMLElement>('[data-role="reprint-row"]')]
  const textOf = (row: Element) => row.querySelector('.one-line')?.textContent?.trim() ?? ''
  const quantityOf = (row: Element) =>
    Number(row.querySelector<HTMLInputElement>('[type="number"]')?.value)
  const isTicked = (row: Element) =>
    row.querySelector<HTMLInputElement>('[type="checkbox"]')?.checked === true
  const missing = dialog.querySelector<HTMLElement>('[data-role="reprint-missing"]')
  return {
    planned: rows.filter(isTicked).reduce((sum, row) => sum + quantityOf(row), 0),
    changed: rows.filter((row) => row.innerText.includes('内容改过')).map(textOf),
    missing: [...(missing?.innerText.matchAll(/「(.*?)」/g) ?? [])].map(([, text = '']) => text),
    isTemplateChanged: (dialog as HTMLElement).innerText.includes('已经被修改过'),
  }
}
