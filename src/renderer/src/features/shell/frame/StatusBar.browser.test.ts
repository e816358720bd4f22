/*
 * Mounts the status bar in a real browser and checks its figures and how they give way as the bar
 * narrows. The first test ticks a second template and expects count and paper to follow; the other
 * two put a message in the bar and shrink it pixel by pixel.
 */
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { usePrintStore } from '@/stores/print/printStore'
import { openPrintingPage } from '@/stores/print/testing/openPrintingPage'
import { useStatusStore } from '@/stores/ui/statusStore'
import { mountComponent } from '@/testing/mountComponent'
import { orderProject } from '@/testing/orderProject'
import StatusBar from './StatusBar.vue'

it('counts the labels and the paper of every ticked template', async () => {
  const project = orderProject([['', '', '21']], ['吊牌', '合格证'])
  // The second label differs in height, so the two totals grow at different rates: labels double
  // from 21 to 42, while paper goes from 0.6 to 2.1 metres. A length worked out from the first
  // label alone would fail.
  project.templates[1]!.label = { ...project.label, height: 70 }
  await openPrintingPage(project)
  const { host } = mountComponent(StatusBar)
  expect(host.innerText).toMatch(/合计待打印 21 张.*预计用纸 0\.6 米/s)
  usePrintStore().setSelectedTemplateIds(project.templates.map(({ id }) => id))
  await nextTick()
  expect(host.innerText).toMatch(/合计待打印 42 张.*预计用纸 2\.1 米/s)
})

it.each([
  { kind: 'a notice', show: (text: string) => useStatusStore().showSheetNotice(text) },
  { kind: 'an error', show: (text: string) => void (useStatusStore().windowError = text) },
])('lets minor figures go one by one, each whole, before it cuts $kind', async ({ show }) => {
  await openPrintingPage(orderProject([['', '', '21']]))
  const { host } = mountComponent(StatusBar)
  const message = '表格里原来的 12 行已经换成粘贴的表格，按 Ctrl+Z 可以撤销'
  show(message)
  await nextTick()

  const seen = new Set<string>()
  for (let width = 1200; width > 0; width--) {
    host.style.width = `${width}px`
    const bar = host.getBoundingClientRect()
    // A span that lies wholly above or below the bar counts as hidden, so only texts that overlap
    // its height are compared.
    const texts = [...host.querySelectorAll('span')].filter((text) => {
      const { top, bottom } = text.getBoundingClientRect()
      return bottom > bar.top && top < bar.bottom
    })
    const cut = texts.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
    // The loop ends at the first width that cuts the message; until then no visible text may be
    // cut.
    if (cut.some(({ innerText }) => innerText === message)) break
    expect(cut).toEqual([])
    seen.add(texts.map(({ innerText }) => innerText).join('，'))
  }
  const rest = '合计待打印 21 张，跳过 0 行 · 异常 0 行'
  // A set keeps the order of insertion, so this also fixes which figure goes first.
  expect([...seen]).toEqual([
    `共 1 行 · 已勾选 1 行，${rest}，预计用纸 0.6 米，就绪，${message}`,
    `${rest}，预计用纸 0.6 米，就绪，${message}`,
    `${rest}，就绪，${message}`,
  ])
})
