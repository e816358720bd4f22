import { expect, it } from 'vitest'
import { defineComponent, h } from 'vue'
import { useCloud } from '@/stores/cloud/useCloud'
import { useDirectPrint } from '@/stores/print/directPrint'
import { openPrintingPage } from '@/stores/print/testing/openPrintingPage'
import { reportPrinting } from '@/stores/ui/activityStore'
import { mountComponent } from '@/testing/mountComponent'
import { orderProject } from '@/testing/orderProject'
import CloudDialogs from '../CloudDialogs.vue'
import CloudEntries from './CloudEntries.vue'

it('keeps the identity until the job has ended, also while the control bar is away', async () => {
  const { batch } = await openPrintingPage(orderProject([['a', 'SKU', '1']]))
  const cloud = useCloud()
  const Printing = defineComponent(() => {
    reportPrinting(() => useDirectPrint().isUnderWay)
    return () => null
  })
  const mainWindow = ({ mode }: { mode: string }) => [
    h(Printing),
    h(CloudDialogs),
    mode === 'control' && h(CloudEntries),
  ]
  const { change } = mountComponent(mainWindow, { mode: 'control' })
  void useDirectPrint().start()
  const sent = await batch(0)
  await change({ mode: 'design' })
  expect(cloud.identitySwitchBlocked).toBe(true)
  await sent.answer()
  expect(cloud.identitySwitchBlocked).toBe(false)
})
