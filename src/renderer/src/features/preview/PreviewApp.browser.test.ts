import { describe, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { scene } from '@/config/scene'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { SHAPE_DEFAULTS } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { mmToCssPx } from '@/core/units'
import { usePrintStore } from '@/stores/print/printStore'
import { byRole } from '@/testing/mountComponent'
import { printBatchSubmissionFailed, tooManyPieces } from '@/utils/errorMessages'
import { boundElement, openPreview, snapshotOf, templateOf } from './testing/openPreview'

const rowsOf = (...quantities: number[]) =>
  quantities.map((quantity, index) => [`衣服${index}`, `SKU-${index}`, String(quantity)])
const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)]
const textOf = (role: string) => all(`[data-role="${role}"]`)[0]?.innerText.trim()
const soon = <T>(read: () => T) => expect.poll(read, { timeout: 10_000 })
const prepared = () => soon(() => usePrintStore().preparation.state).toBe('done')
const drawnPages = () =>
  all('[data-page-index]:has([data-rendered="yes"])').map(({ dataset }) =>
    Number(dataset.pageIndex),
  )
const topOfPage = (index: number) =>
  (all(`[data-page-index="${index}"]`)[0]?.getBoundingClientRect().top ?? NaN) -
  byRole('preview-scroll').getBoundingClientRect().top

async function click(role: string) {
  await soon(() => all(`[data-role="${role}"]:enabled`).length).toBeGreaterThan(0)
  await userEvent.click(byRole(role))
}

async function goToPage(typed: string) {
  await userEvent.fill(byRole('preview-page-input'), typed)
  await userEvent.keyboard('{Enter}')
}

describe('the pages', () => {
  it('are drawn near the view only, let go when far, and not drawn again for a zoom', async () => {
    const preview = await openPreview(snapshotOf(rowsOf(60)))
    await prepared()
    await goToPage('31')
    await soon(drawnPages).toEqual([29, 30, 31, 32, 33, 34])
    expect(topOfPage(30)).toBe(0)

    const before = preview.renderCalls()
    await click('preview-zoom-in')
    await soon(() => textOf('preview-zoom-percent')).toBe('105%')
    expect([preview.renderCalls(), topOfPage(30), usePrintStore().currentPage]).toEqual([
      before,
      0,
      31,
    ])
  })

  it('of a job higher than any element can be are all within reach', async () => {
    await openPreview(snapshotOf(rowsOf(300_000), { template: templateOf('空白', []) }))
    await goToPage('250001')
    await soon(() => topOfPage(250_000)).toBe(0)

    byRole('preview-scroll').scrollTop = 1e9
    await soon(() => usePrintStore().currentPage).toBe(300_000)
    await soon(() => drawnPages().at(-1)).toBe(299_999)
    expect(topOfPage(299_999)).toBeLessThan(byRole('preview-scroll').clientHeight - 130)

    await userEvent.click(byRole('x-progress-cancel'))
    const cancelled = scene.preview.preparationCancelled
    expect([textOf('x-empty'), drawnPages()]).toEqual([cancelled, []])
    expect(textOf('preview-print-block')).toBe(cancelled)
    expect(byRole('preview-start-print')).toBeDisabled()
  })

  it('take the size of their own template', async () => {
    const templates = [templateOf('吊牌', []), templateOf('合格证', [], 60)]
    await openPreview(snapshotOf(rowsOf(1), { templates, multiTemplateMode: 'template' }))
    await soon(() => all('[data-role="preview-page"]').map((page) => page.offsetHeight)).toEqual([
      113, 227,
    ])
    expect(textOf('preview-template-note')).toBe(
      '一起打 2 个模板：吊牌、合格证（按模板分组出）。各模板按自己的尺寸出纸：吊牌 50 × 30 mm、合格证 50 × 60 mm',
    )
  })

  it('show a frame as thick as it prints, though that is no whole number of pixels', async () => {
    const frame = newElement('rect', { x: 1, y: 1 }, {}, [])
    const shape = { ...SHAPE_DEFAULTS, strokeWidth: 0.5 }
    await openPreview(
      snapshotOf(rowsOf(1), { template: templateOf('吊牌', [{ ...frame, shape }]) }),
    )
    const widthPx = () => {
      const [drawn] = all('.label > div')
      return drawn && Number.parseFloat(getComputedStyle(drawn).borderTopWidth)
    }
    await soon(widthPx).toBeCloseTo(mmToCssPx(0.5, 1), 0)
  })

  it.each([
    { typed: '99', page: '12' },
    { typed: '0', page: '1' },
    { typed: ' 7页', page: '7' },
    { typed: 'abc', page: '3' },
  ])('follow the page field: "$typed" on page 3 of 12', async ({ typed, page }) => {
    await openPreview(snapshotOf(rowsOf(12)))
    await goToPage('3')
    await goToPage(typed)
    await userEvent.keyboard('{PageDown}')
    expect(byRole('preview-page-input')).toHaveValue(page)
  })
})

describe('the panel', () => {
  const required = { ...boundElement('field', 'A'), required: true }
  it.each([
    {
      name: 'too many labels of all templates together',
      snapshot: snapshotOf(rowsOf(600_000), {
        templates: [templateOf('甲', []), templateOf('乙', [])],
        multiTemplateMode: 'row',
      }),
      reason: tooManyPieces(1_200_000, 1_000_000),
    },
    {
      name: 'a blank required field',
      snapshot: snapshotOf([['', 'A', '1']], { template: templateOf('吊牌', [required]) }),
      reason: scene.requiredFields.blocked([{ rowNumber: 2, elementName: required.name }]),
    },
    {
      name: 'a label that cannot be drawn',
      snapshot: snapshotOf([...rowsOf(1), ['', '长'.repeat(3000), '1']], {
        template: templateOf('吊牌', [boundElement('qrcode', 'B')]),
      }),
      reason: '第 3 行：二维码的内容太长，放不下。请缩短内容，或降低二维码的纠错等级。',
    },
  ])('does not start with $name', async ({ snapshot, reason }) => {
    await openPreview(snapshot)
    await soon(() => textOf('preview-print-block')).toBe(reason)
    expect(byRole('preview-start-print')).toBeDisabled()
    const { sourceRows } = scene.preview
    expect(byRole('preview-window').innerText).toContain(sourceRows(snapshot.sheet.rows.length))
  })

  it('says which rows print, too, where the main window hides them', async () => {
    await openPreview(snapshotOf(rowsOf(1), { printsHiddenRows: true }))
    expect(textOf('preview-hidden-rows')).toBe(scene.controlBar.hiddenRowsToo)
  })

  it('keeps the red of errors for what did not start', async () => {
    const preview = await openPreview(snapshotOf(rowsOf(1)))
    const colourOfBlock = () => getComputedStyle(byRole('preview-print-block')).color
    await click('preview-start-print')
    await soon(() => textOf('preview-print-block')).toBe(scene.preview.startingPrint)
    const underWay = colourOfBlock()
    await preview.passBatch()
    await click('preview-print-close')

    preview.sendAtStart(snapshotOf(rowsOf(2)))
    await click('preview-start-print')
    await soon(() => textOf('preview-print-block')).toBe(statusMessageTexts.overtaken)
    expect(colourOfBlock()).not.toBe(underWay)
  })

  it('lists the first fifty problems in order, and a refused barcode once', async () => {
    const rows = [
      ['好', '中文', '2'],
      ...Array.from({ length: 59 }, () => ['长'.repeat(200), 'A', '1']),
    ]
    const preview = await openPreview(snapshotOf(rows))
    await prepared()
    await soon(() => textOf('preview-issue-toggle')).toBe('有 61 张存在问题')
    await click('preview-issue-toggle')
    const lines = all('[data-role="preview-issue-item"]')
    expect([lines.length, lines[0]?.innerText, textOf('preview-issue-overflow')]).toEqual([
      50,
      '第 3 张 · 来自第 3 行 · 文字太长已被截断',
      '还有 10 条未显示',
    ])
    lines[20]?.click()
    await soon(() => topOfPage(22)).toBe(0)

    await preview.send(snapshotOf(rows.slice(0, 1), { loadId: 'second' }))
    await soon(() => all('[data-role="preview-issue-item"]').length).toBe(1)
    await soon(() => textOf('preview-print-block')).toMatch(/^第 2 行：/)
    await click('preview-issue-item')
    await soon(() => preview.calls).toEqual(['locate row_0', 'close'])
  })

  it.each([
    { button: 'preview-skipped-rows', rowId: 'row_1' },
    { button: 'preview-abnormal-rows', rowId: 'row_2' },
  ])('leads from $button to the first such row', async ({ button, rowId }) => {
    const preview = await openPreview(snapshotOf([...rowsOf(1, 0), ['', '', '三'], ['', '', '']]))
    await click(button)
    await soon(() => preview.calls).toEqual([`locate ${rowId}`, 'close'])
  })
})

describe('a later snapshot', () => {
  const reprintOf = (count: number, openings = 2) =>
    snapshotOf(rowsOf(count), { purpose: 'reprint', reprintOf: 'log', openings })
  const screen = () => [textOf('preview-total-pieces'), textOf('preview-refresh') !== undefined]

  it.each([
    { name: 'of edits waits', next: snapshotOf(rowsOf(2)), shown: ['5', true] },
    { name: 'of a reprint is shown', next: reprintOf(2), shown: ['2', false] },
    {
      name: 'of another project is shown',
      next: snapshotOf(rowsOf(2), { loadId: 'x' }),
      shown: ['2', false],
    },
    {
      name: 'with newer product data is shown',
      next: snapshotOf(rowsOf(2), { productUpdates: 1 }),
      shown: ['2', false],
    },
  ])('$name', async ({ next, shown }) => {
    const preview = await openPreview(snapshotOf(rowsOf(5)))
    await preview.send(snapshotOf(rowsOf(9)))
    await preview.send(next)
    expect(screen()).toEqual(shown)
  })

  it.each([
    { name: 'and leaves its edits to wait', count: 9, waits: true },
    { name: 'and asks for nothing without edits', count: 5, waits: false },
  ])('moves the running numbers at once, $name', async ({ count, waits }) => {
    const first = snapshotOf(rowsOf(5))
    const preview = await openPreview(first)
    const serialContinuation = { enabled: true, nextPieceIndex: 40, nextRowIndex: 1 }
    const printConfig = { ...first.printConfig, serialContinuation }
    await preview.send({ ...first, sheet: snapshotOf(rowsOf(count)).sheet, printConfig })
    expect(screen()).toEqual(['5', waits])
    await click('preview-start-print')
    await preview.passBatch()
    await soon(() => preview.reports).toMatchObject([
      { submittedPieces: 5, serial: { pieceOffset: 40, rowOffset: 1 } },
    ])
  })

  it('that only moves the running numbers does not hold up the start with which it comes', async () => {
    const first = snapshotOf(rowsOf(5))
    const preview = await openPreview(first)
    const serialContinuation = { enabled: true, nextPieceIndex: 40, nextRowIndex: 1 }
    preview.sendAtStart({ ...first, printConfig: { ...first.printConfig, serialContinuation } })
    await click('preview-start-print')
    await preview.passBatch()
    await soon(() => preview.reports).toMatchObject([
      { submittedPieces: 5, serial: { pieceOffset: 40, rowOffset: 1 } },
    ])
  })

  it.each([
    { name: 'and nothing else', texts: ['衣服0', '衣服1'], waits: false },
    { name: 'and leaves edits to wait', texts: ['衣服0', '改过'], waits: true },
  ])('takes at once what jobs have left to print, $name', async ({ texts, waits }) => {
    const first = snapshotOf(rowsOf(5, 4))
    const preview = await openPreview(first)
    const rows = texts.map((text, index) => [text, `SKU-${index}`, ['0', '3'][index] ?? ''])
    await preview.send({ ...first, sheet: snapshotOf(rows).sheet, bookedJobs: 1 })
    expect(screen()).toEqual(['3', waits])
  })

  it.each([
    { name: 'edits', pieces: 2, next: {} },
    { name: 'newer product data', pieces: 2, next: { productUpdates: 1 } },
    { name: 'what a job has left', pieces: 2, next: { bookedJobs: 1 } },
    { name: 'a copy of the project', pieces: 5, next: { loadId: 'copy' } },
  ])('of $name that comes with a start is printed by the next one', async ({ pieces, next }) => {
    const first = snapshotOf(rowsOf(5))
    const newest = { ...first, sheet: snapshotOf(rowsOf(pieces)).sheet, ...next }
    const preview = await openPreview(first)
    preview.sendAtStart(newest)
    await click('preview-start-print')
    await soon(() => textOf('preview-print-block')).toBe(statusMessageTexts.overtaken)
    expect([screen(), preview.batches]).toEqual([[String(pieces), false], []])

    preview.sendAtStart(structuredClone(newest))
    await click('preview-start-print')
    await preview.passBatch()
    const { loadId } = newest
    await soon(() => preview.reports).toMatchObject([{ submittedPieces: pieces, loadId }])
  })

  it.each([
    { name: 'edits wait', next: reprintOf(3), shown: ['2', true] },
    {
      name: 'another of the same record is shown',
      next: reprintOf(3, 3),
      shown: ['3', false],
    },
    { name: 'the whole sheet is shown', next: snapshotOf(rowsOf(9)), shown: ['9', false] },
  ])('after a reprint: $name', async ({ next, shown }) => {
    const preview = await openPreview(reprintOf(2))
    await preview.send(next)
    expect(screen()).toEqual(shown)
  })

  it('of a reprint comes when the overlay goes, as it was edited last', async () => {
    const preview = await openPreview(snapshotOf(rowsOf(5)))
    await click('preview-start-print')
    await preview.send(reprintOf(3))
    await preview.send(reprintOf(2))
    await preview.passBatch()
    expect(screen()).toEqual(['5', false])
    await click('preview-print-close')
    expect(screen()).toEqual(['2', false])

    await click('preview-start-print')
    await preview.passBatch()
    await click('preview-print-close')
    expect(preview.reports).toMatchObject([
      { purpose: 'print', reprintOf: null, submittedPieces: 5, loadId: 'first' },
      { purpose: 'reprint', reprintOf: 'log', submittedPieces: 2 },
    ])
  })
})

describe('the result of a job', () => {
  const order = snapshotOf([...rowsOf(5), ['羽绒服', 'SKU-9', '0']])
  const opened = (rows: string[][], more = {}) => {
    return { ...order, sheet: snapshotOf(rows).sheet, openings: 2, ...more }
  }
  const noted = [...rowsOf(5), ['已打', '', '0']]
  const serialContinuation = { enabled: true, nextPieceIndex: 5, nextRowIndex: 1 }
  const moved = { printConfig: { ...order.printConfig, serialContinuation } }
  const reprint = { purpose: 'reprint', reprintOf: 'log' } as const

  it.each([
    { name: 'stays for who looks how it ended', next: opened(noted, moved), stays: true },
    {
      name: 'stays in the file that a colleague has saved',
      next: opened(noted, { loadId: 'x' }),
      stays: true,
    },
    {
      name: 'stays while the next is typed',
      next: opened(rowsOf(4), { openings: undefined }),
      stays: true,
    },
    { name: 'leaves the pages to the next', next: opened(rowsOf(4)), stays: false },
    { name: 'leaves them to a reprint', next: opened(rowsOf(5), reprint), stays: false },
    {
      name: 'stays where its quantities are cleared',
      clears: true,
      next: opened(rowsOf(0), moved),
      stays: true,
    },
    {
      name: 'leaves the pages to the same quantities, typed again',
      clears: true,
      next: opened(rowsOf(5)),
      stays: false,
    },
    {
      name: 'of a reprint stays',
      first: { ...order, ...reprint },
      next: opened(rowsOf(9)),
      stays: true,
    },
    {
      name: 'of a reprint leaves the pages to a file',
      first: { ...order, ...reprint },
      next: opened(rowsOf(9), { loadId: 'x' }),
      stays: false,
    },
  ])('$name', async ({ first = order, clears = false, next, stays }) => {
    const preview = await openPreview(first)
    preview.stored['preferences.autoClearQtyAfterPrint'] = clears
    await click('preview-start-print')
    await preview.passBatch()
    await soon(() => textOf('preview-print-title')).toBe('打印完成')
    await preview.send(next)
    expect(textOf('preview-print-title')).toBe(stays ? '打印完成' : undefined)
  })
})

it('asks what the main window has to ask, and leaves the choice of another way to it', async () => {
  const actions = ['只打剩下的']
  const concern = { id: 'stopped', text: '还剩 3 张。', actions, printText: '从第一张重新打' }
  const preview = await openPreview(snapshotOf(rowsOf(2)))
  preview.concern(concern)
  await click('preview-start-print')
  await soon(() => textOf('print-confirmation')).toContain(concern.text)
  await click('print-rest')
  await soon(() => preview.calls).toEqual(['stopped 0'])

  await click('preview-start-print')
  await soon(() => textOf('print-confirmation')).toContain(concern.text)
  await preview.send(snapshotOf(rowsOf(3)))
  await click('print-confirm')
  await soon(() => textOf('preview-print-block')).toBe(statusMessageTexts.overtaken)
  expect(preview.batches).toEqual([])

  await click('preview-start-print')
  await click('print-confirm')
  await preview.passBatch()
  await soon(() => preview.reports).toMatchObject([{ submittedPieces: 3 }])
})

it('follows the settings, but names the printer of its job when that one fails', async () => {
  const preview = await openPreview(snapshotOf(rowsOf(1)))
  await click('preview-start-print')
  await soon(() => preview.batches.length).toBe(1)
  preview.stored['preferences.printerName'] = 'Office'
  window.dispatchEvent(new Event('focus'))
  await soon(() => textOf('preview-printer-name')).toBe('Office')
  preview.batches.shift()?.({ success: false, failureReason: '' })
  await soon(() => textOf('preview-print-result')).toBe(printBatchSubmissionFailed('TSC'))
})

it('leaves the choice of a printer to the main window', async () => {
  const preview = await openPreview(snapshotOf(rowsOf(1)))
  await click('preview-change-printer')
  await soon(() => preview.calls).toEqual(['close'])
})

it('reports one job for two clicks, with all its templates, when it is stopped', async () => {
  const templates = [templateOf('甲', []), templateOf('乙', [])]
  const preview = await openPreview(
    snapshotOf(rowsOf(8, 0, 7), { templates, multiTemplateMode: 'row' }),
  )
  await soon(() => byRole('preview-start-print').matches(':enabled')).toBe(true)
  byRole('preview-start-print').click()
  byRole('preview-start-print').click()
  await click('preview-print-pause')
  await preview.passBatch()
  await soon(() => textOf('x-progress-label')).toBe('已暂停。已提交 10 张，剩余 20 张未提交。')
  await click('preview-print-stop')

  expect([
    textOf('preview-print-result'),
    textOf('preview-batch-sheet-export'),
    preview.batches,
  ]).toEqual(['计划 30 张，实际提交 10 张', undefined, []])
  expect(preview.reports).toMatchObject([
    {
      status: 'stopped',
      templateId: '甲',
      multiTemplateMode: 'row',
      plannedPieces: 30,
      submittedPieces: 10,
      rows: [{ plannedPieces: 8 }, { plannedPieces: 0 }, { plannedPieces: 7 }],
    },
  ])
})

it.each([
  { qtyColumnKey: 'C', names: [], hints: ['preview-print-auto-clear'] },
  { qtyColumnKey: null, names: [], hints: ['preview-print-reprint'] },
  { qtyColumnKey: 'C', names: ['甲', '乙'], hints: ['preview-print-reprint'] },
  { qtyColumnKey: null, names: [], keepsLogs: false, hints: [] },
])('leads to the rest of a stopped job by what was cleared: $qtyColumnKey $names', async (job) => {
  const { qtyColumnKey, names, keepsLogs = true, hints } = job
  const templates = names.map((name) => templateOf(name, []))
  const snapshot = snapshotOf(rowsOf(...Array<number>(12).fill(1)), {
    templates,
    multiTemplateMode: 'template',
  })
  const printConfig = { ...snapshot.printConfig, qtyColumnKey }
  const preview = await openPreview({ ...snapshot, printConfig })
  preview.stored['preferences.autoClearQtyAfterPrint'] = true
  preview.stored['preferences.keepPrintLogs'] = keepsLogs
  window.dispatchEvent(new Event('focus'))
  await click('preview-start-print')
  await click('preview-print-pause')
  await preview.passBatch()
  await click('preview-print-stop')
  const shown = ['preview-print-auto-clear', 'preview-print-reprint'].filter(textOf)
  expect(shown).toEqual(hints)
})
