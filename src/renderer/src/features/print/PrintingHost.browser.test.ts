import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import { scene } from '@/config/scene'
import { holdDialogsWhile } from '@/controls/dialogTurns'
import { newElement } from '@/core/templates/newElement'
import { useCommandStore } from '@/stores/commands/commandStore'
import { openPrintingPage } from '@/stores/print/testing/openPrintingPage'
import { useTemplateStore } from '@/stores/template/templateStore'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { orderProject } from '@/testing/orderProject'
import PrintingHost from './PrintingHost.vue'

const question = () =>
  document.querySelector<HTMLElement>('[data-role="print-confirmation"]')?.innerText ?? ''
const soon = { timeout: 10_000 }
const start = () => useCommandStore().run('startPrint')

/** With a template whose barcode nobody has filled in. */
function questionableProject() {
  const project = orderProject([['衬衫', 'SKU-1', '2']])
  const [template] = project.templates
  const options = { value: scene.designer.barcode.defaultValue, width: 46, height: 20 }
  template!.elements = [newElement('barcode', { x: 1, y: 1 }, options, [])]
  return { project, template }
}

it('asks before a start until its user has accepted it, and anew for what has changed since', async () => {
  const { project, template } = questionableProject()
  const { batches, batch } = await openPrintingPage(project, { autoClearQtyAfterPrint: false })
  mountComponent(PrintingHost)

  start()
  await expect.poll(question, soon).toContain('「条码 1」里还是示例号码')
  await userEvent.click(byRole('print-cancel'))
  expect(question()).toBe('')

  start()
  await expect.poll(question, soon).not.toBe('')
  useTemplateStore().updateElement(template!.elements[0]!.id, { name: '吊牌码' })
  await userEvent.click(byRole('print-confirm'))
  await expect.poll(question, soon).toContain('「吊牌码」里还是示例号码')
  expect(batches).toEqual([])
  await userEvent.click(byRole('print-confirm'))
  await (await batch(0)).answer()
  expect(question()).toBe('')

  // He has read it.
  start()
  await (await batch(1)).answer()
  expect(question()).toBe('')
})

it('asks who has just been typing at once, and takes no key of the start for an answer', async () => {
  const { batches } = await openPrintingPage(questionableProject().project)
  mountComponent(() => h('button', { 'data-role': 'start', onClick: start }))
  mountComponent({ setup: () => holdDialogsWhile(() => true), render: () => null })
  mountComponent(PrintingHost)

  byRole('start').focus()
  await userEvent.keyboard('{Enter}{Enter}')
  await expect.poll(question, soon).not.toBe('')
  await userEvent.keyboard('{Enter} ')
  expect([question() === '', batches]).toEqual([false, []])
})
