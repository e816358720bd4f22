import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { usePrintStore } from '@/stores/print/printStore'
import { openPrintingPage } from '@/stores/print/testing/openPrintingPage'
import { mountComponent } from '@/testing/mountComponent'
import { orderProject } from '@/testing/orderProject'
import StatusBar from './StatusBar.vue'

it('counts the labels and the paper of every ticked template', async () => {
  const project = orderProject([['', '', '21']], ['吊牌', '合格证'])
  project.templates[1]!.label = { ...project.label, height: 70 }
  await openPrintingPage(project)
  const { host } = mountComponent(StatusBar)
  expect(host.innerText).toMatch(/合计待打印 21 张.*预计用纸 0\.6 米/s)
  usePrintStore().setSelectedTemplateIds(project.templates.map(({ id }) => id))
  await nextTick()
  expect(host.innerText).toMatch(/合计待打印 42 张.*预计用纸 2\.1 米/s)
})
