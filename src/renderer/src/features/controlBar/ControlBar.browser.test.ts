import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { scene } from '@/config/scene'
import type { Project } from '@/core/document/records'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { fixJobSerial } from '@/core/serial/jobSerial'
import { newElement } from '@/core/templates/newElement'
import { useAutoClearApplier } from '@/stores/autoClear/autoClearApplier'
import { useDirectPrint } from '@/stores/print/directPrint'
import { usePreviewLinkStore } from '@/stores/preview/previewLinkStore'
import { usePrintStore } from '@/stores/print/printStore'
import { openPrintingPage } from '@/stores/print/testing/openPrintingPage'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { useLastPrintBatch } from '@/stores/printFollowUp/lastPrintBatch'
import { useScanCheck } from '@/stores/printFollowUp/scanCheck'
import { keepDoubleClicksOnTheirControl } from '@/start/doubleClicks'
import { selectNumbersOnClick } from '@/start/numberClicks'
import { onSheetChange } from '@/stores/sheet/sheetChanges'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import { usePaneStore, type GridHandle } from '@/stores/ui/paneStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { orderProject } from '@/testing/orderProject'
import {
  cloudTaskPrintBlocked,
  emptySheetToPrint,
  nothingToPrint,
  printerNotSelected,
} from '@/utils/errorMessages'
import ControlBar from './ControlBar.vue'

const rowsOf = (count: number, quantity = '1') =>
  Array.from({ length: count }, (_, index) => [`品${index}`, `SKU-${index}`, quantity])
const isShown = (role: string) => document.querySelector(`[data-role="${role}"]`) !== null
const textOf = (role: string) => byRole(role).textContent.trim()

async function showBar(project: Project, preferences?: object) {
  await page.viewport(1024, 700)
  const opened = await openPrintingPage(project, preferences)
  const onPrint = vi.fn()
  const onNotice = vi.fn()
  const { change } = mountComponent(ControlBar, { onPrint, onNotice })
  return { ...opened, change, onPrint, onNotice }
}

describe('the start button', () => {
  it.each([
    { rows: [], preferences: { printerName: null }, reason: printerNotSelected },
    { rows: [], preferences: {}, reason: emptySheetToPrint },
    { rows: rowsOf(1, '0'), preferences: {}, reason: nothingToPrint },
  ])('is grey and says why', async ({ rows, preferences, reason }) => {
    await showBar(orderProject(rows), preferences)
    expect(textOf('print-blocked')).toBe(reason)
    expect(byRole('start-print')).toBeDisabled()
  })

  it('turns grey when the office withdraws the open task, and says so beside what was printed', async () => {
    const { batch } = await showBar(orderProject(rowsOf(1)))
    expect(byRole('start-print')).toBeEnabled()
    void useDirectPrint().start()
    await (await batch(0)).answer()
    usePrinterPolicyStore().apply({
      isPrinterMode: true,
      canEditQty: true,
      canExport: false,
      canPrint: false,
      content: { kind: 'task', taskId: 'task-1', revision: 1 },
      block: 'revoked',
    })
    await nextTick()
    expect(isShown('direct-print-status')).toBe(true)
    expect(textOf('print-blocked')).toBe(scene.cloud.taskBanner.revoked)
    expect(byRole('start-print')).toBeDisabled()
  })

  it('prints once for a double click, though the job is over before its second half', async () => {
    keepDoubleClicksOnTheirControl()
    const preferences = { autoClearQtyAfterPrint: false }
    const { batch, onPrint } = await showBar(orderProject(rowsOf(1)), preferences)
    onPrint.mockImplementation(() => void useDirectPrint().start())
    const click = (detail: number) => {
      for (const type of ['mousedown', 'mouseup', 'click']) {
        byRole('start-print').dispatchEvent(new MouseEvent(type, { bubbles: true, detail }))
      }
    }
    click(1)
    await (await batch(0)).answer()
    await expect.poll(() => byRole('start-print')).toBeEnabled()
    click(2)
    expect(onPrint).toHaveBeenCalledOnce()
  })
})

describe('the print range', () => {
  it.each([
    { edits: [], stored: [2, 11] },
    {
      edits: [
        ['range-start', '0'],
        ['range-end', '50'],
      ],
      stored: [2, 11],
    },
    {
      edits: [
        ['range-end', '5'],
        ['range-start', '8.5'],
      ],
      stored: [5, 9],
    },
  ])('after $edits is $stored', async ({ edits, stored }) => {
    const project = orderProject(rowsOf(10))
    project.printConfig.rangeMode = 'checked'
    const { sheet } = await showBar(project)
    await userEvent.click(byRole('range-rows'))
    for (const [role = '', text = ''] of edits) {
      await userEvent.fill(byRole(role), text)
      await userEvent.keyboard('{Enter}')
    }
    expect([sheet.printConfig.rangeStart, sheet.printConfig.rangeEnd]).toEqual(stored)
    expect(byRole('range-start')).toHaveValue(stored[0])
    expect(byRole('range-end')).toHaveValue(stored[1])
  })

  it.each(['{Tab}', '{Enter}{Tab}'])(
    'takes a start behind the old end, then a new end, with %s between them',
    async (step) => {
      const { sheet } = await showBar(orderProject(rowsOf(30)))
      sheet.setPrintRange('rows', 2, 5)
      await nextTick()
      await userEvent.fill(byRole('range-start'), '10')
      await userEvent.keyboard(`${step}{Control>}a{/Control}20{Tab}`)
      expect(sheet.printConfig).toMatchObject({ rangeStart: 10, rangeEnd: 20 })
      await userEvent.fill(byRole('range-end'), '8')
      await userEvent.tab()
      expect(sheet.printConfig).toMatchObject({ rangeStart: 8, rangeEnd: 10 })
    },
  )

  it('is one row when a click and the keys say so', async () => {
    selectNumbersOnClick()
    const { sheet } = await showBar(orderProject(rowsOf(10)))
    sheet.setPrintRange('rows', 4, 4)
    await nextTick()
    await userEvent.click(byRole('range-start'))
    await userEvent.keyboard('7{Tab}7{Tab}')
    expect(sheet.printConfig).toMatchObject({ rangeStart: 7, rangeEnd: 7 })
  })

  it('is typed on behind a save, and leaves nothing to save when it is not', async () => {
    const { sheet } = await showBar(orderProject(rowsOf(30)))
    sheet.setPrintRange('rows', 2, 31)
    await nextTick()
    let changes = 0
    onTestFinished(onSheetChange(() => changes++))
    const typeAndSave = async (text: string) => {
      await userEvent.keyboard(text)
      useActivityStore().saveEdit()
      await nextTick()
      return sheet.printConfig.rangeStart
    }
    await userEvent.click(byRole('range-start'), { delay: 60 })
    expect([await typeAndSave('2'), await typeAndSave('1')]).toEqual([2, 21])
    await userEvent.tab()
    expect(changes).toBe(2)
  })

  it('is edited from the numbers shown while the stored one is empty', async () => {
    const { sheet } = await showBar(orderProject(rowsOf(10)))
    sheet.setPrintRange('rows', 2, 1)
    await userEvent.fill(byRole('range-start'), '4')
    await userEvent.keyboard('{Enter}')
    expect(sheet.printConfig).toMatchObject({ rangeStart: 4, rangeEnd: 11 })
  })

  it('names the total below an order, which would print nothing but blank labels', async () => {
    const { sheet } = await showBar(orderProject([...rowsOf(2), ['', '', '300']]))
    expect(textOf('row-warning')).toBe('第 4 行的「条码」是空的，却要打 300 张，请先核对。')
    sheet.setCell(2, 1, 'SKU')
    await nextTick()
    expect(isShown('row-warning')).toBe(false)
    sheet.setCell(2, 1, ' ')
    sheet.setRowChecked(2, false)
    await nextTick()
    expect(isShown('row-warning')).toBe(false)
  })

  it('names the total before the rows that a filter hides', async () => {
    await showBar(orderProject([...rowsOf(2), ['合计', '', '2']]))
    usePaneStore().grid = { hidesRow: (isMeant) => isMeant(1) } as GridHandle
    await nextTick()
    expect(textOf('row-warning')).toMatch(
      /^第 4 行.*却要打 2 张，请先核对。被筛选隐藏的行也会打印。$/,
    )
  })

  it('warns in every range of rows that print although a filter hides them, as the preview does', async () => {
    const { sheet } = await showBar(orderProject(rowsOf(3)))
    usePaneStore().grid = { hidesRow: (isMeant) => isMeant(1) } as GridHandle
    const isWarned = async (range: string) => {
      await userEvent.click(byRole(range))
      const { printsHiddenRows } = usePreviewLinkStore().createPreviewSnapshot()
      return isShown('row-warning') && printsHiddenRows === true
    }
    const ranges = ['range-checked', 'range-all', 'range-rows']
    const warned = async () => {
      const answers: boolean[] = []
      for (const range of ranges) answers.push(await isWarned(range))
      return answers
    }
    expect(await warned()).toEqual([true, true, true])
    sheet.setRowChecked(1, false)
    expect(await warned()).toEqual([false, true, true])
    sheet.setCell(1, 2, '0')
    expect(await warned()).toEqual([false, false, false])
  })
})

describe('the templates', () => {
  it('are ticked in their own order, and the last one left becomes the active one', async () => {
    await showBar({ ...orderProject(rowsOf(1), ['A', 'B', 'C']), activeTemplateId: 'template_1' })
    await userEvent.click(byRole('multi-template-trigger'))
    const box = (index: number) => page.getByRole('dialog').getByRole('checkbox').nth(index)
    for (const index of [2, 0]) await box(index).click()
    expect(byRole('multi-template-trigger').title).toBe('将依次打：A → B → C')
    for (const index of [1, 2, 0]) await box(index).click()
    expect(box(0).element()).toBeChecked()
    expect([usePrintStore().selectedTemplateIds, useTemplateStore().activeTemplateId]).toEqual([
      [],
      'template_0',
    ])
    await userEvent.click(byRole('mini-preview'))
    expect(isShown('multi-template-panel')).toBe(false)
  })

  it.each(['A', 'C'])('give way to the one that is chosen: %s', async (name) => {
    await showBar(orderProject(rowsOf(1), ['A', 'B', 'C']))
    const print = usePrintStore()
    print.setSelectedTemplateIds(['template_0', 'template_1'])
    await userEvent.click(byRole('template-select'))
    await userEvent.click(page.getByText(name, { exact: true }).last())
    expect(print.selectedTemplates).toMatchObject([{ name }])
  })

  it('print together only with the one that is shown, such as that of the next order', async () => {
    await showBar(orderProject(rowsOf(1), ['A', 'B', 'C']))
    const print = usePrintStore()
    print.setSelectedTemplateIds(['template_0', 'template_1'])
    expect(print.selectedTemplates).toMatchObject([{ name: 'A' }, { name: 'B' }])
    useTemplateStore().setActiveTemplate('template_2')
    expect(print.selectedTemplates).toMatchObject([{ name: 'C' }])
  })

  it('change their kind of code with a notice', async () => {
    const { onNotice } = await showBar(orderProject(rowsOf(1)))
    await userEvent.click(byRole('barcode-type-select'))
    await page.getByText('二维码').click()
    expect(onNotice.mock.calls).toEqual([
      ['已把当前模板里的 1 个码换成二维码，可以在「模板设计」里撤销。'],
    ])
  })

  it('name the column of their codes when the user chooses another', async () => {
    const { onNotice } = await showBar(orderProject(rowsOf(1)))
    for (const column of ['A 列 · 品名', '不指定', 'B 列 · 条码']) {
      await userEvent.click(byRole('barcode-column-select'))
      await page.getByText(column).last().click()
    }
    expect(onNotice.mock.calls).toEqual([['标签上的码仍取「条码」列，要换请到「模板设计」。']])
  })

  it.each([
    { names: ['A'], shown: [] },
    { names: ['A', 'B'], shown: ['template-select'] },
  ])('$names leave a print operator $shown', async ({ names, shown }) => {
    await showBar(orderProject(rowsOf(1), names))
    usePrinterPolicyStore().apply({ isPrinterMode: true, canEditQty: true, canExport: false })
    await nextTick()
    const roles = ['template-select', 'resize-template', 'qty-column-select', 'auto-check-digit']
    expect(roles.filter(isShown)).toEqual(shown)
  })
})

describe('the mini preview', () => {
  const shows = (expected: string) =>
    expect
      .poll(() => `${textOf('mini-preview')} ${byRole('mini-preview').querySelector('img')?.alt}`, {
        timeout: 10_000,
      })
      .toBe(expected)

  it('shows placeholders until a row has data, then follows the current row', async () => {
    const { sheet } = await showBar(
      orderProject([
        ['', '', ''],
        ['', ' ', ''],
      ]),
    )
    await shows('〔品名〕表格为空，正在按字段占位符预览版式 000000000000')
    sheet.setCell(1, 1, 'B-3')
    await shows('第 3 行实时预览 B-3')
    useUiStore().sheetCurrentRow = 0
    await shows('第 2 行实时预览 undefined')
  })

  it('says why a label cannot be drawn, and shows the next one that can', async () => {
    const project = orderProject([
      ['', '长'.repeat(1500), '1'],
      ['', '短', '1'],
    ])
    const columnBinding = { columnKey: 'B', columnName: '条码' }
    const options = { columnBinding, width: 20, height: 20 }
    project.templates[0]!.elements = [newElement('qrcode', { x: 1, y: 1 }, options, [])]
    await showBar(project)
    await shows('二维码的内容太长，放不下。请缩短内容，或降低二维码的纠错等级。 undefined')
    useUiStore().sheetCurrentRow = 1
    await shows('第 3 行实时预览 短')
  })

  it('shows the barcode that prints, whichever column the bar names', async () => {
    const { sheet } = await showBar(orderProject(rowsOf(1, '77')))
    sheet.setPrintConfig({ ...sheet.printConfig, barcodeColumnKey: 'C' })
    sheet.setCell(0, 0, '衬衫')
    await shows('衬衫第 2 行实时预览 SKU-0')
  })
})

describe('the status strip', () => {
  const buttons = () =>
    [...byRole('direct-print-status').querySelectorAll('button')].map(({ innerText }) => innerText)

  it('tells each job apart from the one before', async () => {
    const { batch } = await showBar(orderProject(rowsOf(1, '15')))
    void useDirectPrint().start()
    const first = await batch(0)
    await userEvent.click(byRole('direct-print-stop'))
    await first.answer()
    expect(textOf('direct-print-message')).toBe(
      '已停止：计划 15 张，实际发送 10 张。已把 1 行的数量改成剩余数量，按 Ctrl+Z 可撤销',
    )
    // The sheet holds the rest: no record has to be looked for.
    expect(byRole('direct-print-status').innerText).not.toContain(
      scene.preview.printProgress.reprintHint,
    )
    expect(buttons()).toEqual(['知道了'])

    void useDirectPrint().start()
    const second = await batch(1)
    expect(buttons()).toEqual([])
    useDirectPrint().stop()
    await nextTick()
    expect(textOf('direct-print-message')).toBe('已停止：正在确认实际发送的张数，请稍候…')
    await second.answer()
    expect(textOf('direct-print-message')).toBe(
      '已停止：计划 5 张，实际发送 5 张。已把 1 行的数量归零，按 Ctrl+Z 可撤销',
    )
  })

  it.each([
    { keepPrintLogs: true, hint: scene.preview.printProgress.reprintHint },
    { keepPrintLogs: false, hint: '' },
  ])('leads to the record of a stopped job where there is one', async ({ keepPrintLogs, hint }) => {
    const preferences = { autoClearQtyAfterPrint: false, keepPrintLogs }
    const { batch } = await showBar(orderProject(rowsOf(1, '15')), preferences)
    void useDirectPrint().start()
    const first = await batch(0)
    useDirectPrint().stop()
    await first.answer()
    expect(byRole('direct-print-status').innerText).toBe(
      `已停止：计划 15 张，实际发送 10 张。${hint}\n知道了`,
    )
  })

  it('moves nothing, whatever becomes of a job', async () => {
    const { batch } = await showBar(orderProject(rowsOf(1, '15')))
    const heights = [byRole('control-bar').offsetHeight]
    const press = async (role: string) => {
      await userEvent.click(byRole(role))
      heights.push(byRole('control-bar').offsetHeight)
    }
    void useDirectPrint().start()
    const first = await batch(0)
    await press('direct-print-pause')
    await first.answer()
    await press('direct-print-stop')
    await press('direct-print-dismiss')
    expect(new Set(heights).size).toBe(1)
  })

  it('keeps a failure in view, and says beside the button why that is grey since', async () => {
    const { batch, sheet } = await showBar(orderProject(rowsOf(1)))
    void useDirectPrint().start()
    await (await batch(0)).answer('paper-out')
    expect([buttons(), isShown('print-blocked')]).toEqual([['知道了'], false])
    // The sheet still asks for all of it: nobody has to look for a record.
    expect(textOf('direct-print-message')).not.toContain('补打')
    sheet.setCell(0, 2, '0')
    await nextTick()
    expect([buttons(), textOf('print-blocked')]).toEqual([['知道了'], nothingToPrint])
  })

  it('says first that the office has ended a job, and offers no rest of it', async () => {
    const { batch } = await showBar(orderProject(rowsOf(1, '15')), {
      autoClearQtyAfterPrint: false,
    })
    void useDirectPrint().start()
    await (await batch(0)).answer()
    const reason = cloudTaskPrintBlocked('revoked')
    await (await batch(1)).answer(reason, undefined, { isForbidden: true })
    expect(byRole('direct-print-status').innerText).toBe(
      `${reason}已停止：计划 15 张，实际发送 10 张。\n知道了`,
    )
  })

  it('offers scan check and batch sheet after a completed job', async () => {
    const { batch } = await showBar(orderProject(rowsOf(1)))
    void useDirectPrint().start()
    await (await batch(0)).answer()
    expect(buttons()).toEqual(['扫码核对', '导出本批次打印单'])
  })

  it('stays with a job whose labels are missing, and names the first row', async () => {
    const rows = [...rowsOf(2, '8'), ['长'.repeat(200), 'C', '9'], ['', 'D', '5打']]
    const { batch } = await showBar(orderProject(rows))
    const placeOfStart = () => byRole('start-print').getBoundingClientRect().top
    const place = placeOfStart()
    const directPrint = useDirectPrint()
    void directPrint.start()
    for (const index of [0, 1, 2]) await (await batch(index)).answer()
    expect(byRole('direct-print-status').innerText).toContain(
      '有 1 行的数量无法识别，没有打印，第一处在第 5 行。',
    )
    expect(buttons()).toContain('知道了')
    expect(placeOfStart()).toBe(place)
    await userEvent.click(byRole('direct-print-dismiss'))
    expect(isShown('direct-print-status')).toBe(false)
  })

  it('tells of a job of the preview window until the pointer has been away for 6 seconds', async () => {
    await showBar(orderProject(rowsOf(1)))
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    useLastPrintBatch().publish('preview', 'log')
    await nextTick()
    byRole('direct-print-status').dispatchEvent(new MouseEvent('mouseenter'))
    await vi.advanceTimersByTimeAsync(9000)
    byRole('direct-print-status').dispatchEvent(new MouseEvent('mouseleave'))
    await vi.advanceTimersByTimeAsync(5900)
    expect(textOf('direct-print-message')).toBe(scene.multiUp.previewBatchDone)
    await vi.advanceTimersByTimeAsync(200)
    expect(isShown('direct-print-status')).toBe(false)
  })

  it('tells of a job of the preview window until a project comes that does not know it', async () => {
    const { change, open, project } = await showBar(orderProject(rowsOf(1, '5')))
    const rows = [{ rowId: 'row_0', qtyCellAtStart: '5', plannedPieces: 5 }]
    const end = { status: 'stopped', submittedPieces: 1 } as const
    useAutoClearApplier().apply({ rows, qtyColumnKey: 'C', multiplier: 1 }, end, 'preview')
    project.printLogs = [loggedJob(end)]
    useLastPrintBatch().publish('preview', 'log')
    await nextTick()
    expect(textOf('direct-print-message')).toContain('按 Ctrl+Z 可撤销')
    await open(project.snapshot())
    // Another printer has a bar of its own.
    await change({ key: 'TSC' })
    // The sheet still asks for the rest, so nobody has to look for a record. No undo takes that back.
    expect(byRole('direct-print-status').innerText).toBe(
      `${scene.multiUp.previewBatchEnded(5, 1)}\n知道了`,
    )
    await open(orderProject(rowsOf(1)))
    expect(isShown('direct-print-status')).toBe(false)
  })

  it('tells of a complete job of the preview window in no later bar', async () => {
    const { change, project } = await showBar(orderProject(rowsOf(1)))
    project.printLogs = [loggedJob()]
    useLastPrintBatch().publish('preview', 'log')
    await nextTick()
    expect(textOf('direct-print-message')).toBe(scene.multiUp.previewBatchDone)
    await change({ key: 'TSC' })
    expect(isShown('direct-print-status')).toBe(false)
  })

  it('leaves a scan check open when another job ends, and then tells of that one', async () => {
    const { batch, project } = await showBar(orderProject(rowsOf(1)))
    void useDirectPrint().start()
    await (await batch(0)).answer()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const scanCheck = useScanCheck()
    scanCheck.open(project.printLogs[0]!.id)
    // Its labels carry no barcode.
    useLastPrintBatch().publish('preview', 'log')
    const serial = fixJobSerial(undefined, new Date())
    scanCheck.prepare('log', { columns: [], rows: [], templates: [], serial })
    await vi.advanceTimersByTimeAsync(9000)
    expect(scanCheck.isOpen).toBe(true)
    scanCheck.close()
    await vi.advanceTimersByTimeAsync(6100)
    expect(textOf('direct-print-message')).toBe(scene.multiUp.previewBatchDone)
  })

  it('makes way for the reason why a start prints nothing', async () => {
    await showBar(orderProject([['衬衫', '中文', '1']]))
    useLastPrintBatch().publish('preview', 'log')
    await nextTick()
    expect(textOf('direct-print-message')).toBe(scene.multiUp.previewBatchDone)
    await useDirectPrint().start()
    expect(textOf('print-feedback')).toMatch(/^第 2 行：/)
    useLastPrintBatch().publish('preview', 'next log')
    await nextTick()
    expect(textOf('direct-print-message')).toBe(scene.multiUp.previewBatchDone)
  })
})
