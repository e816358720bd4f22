import { expect, it } from 'vitest'
import { useStartCheck } from '@/stores/print/useStartCheck'
import { openPrintingPage } from '@/stores/print/testing/openPrintingPage'
import { mountComponent } from '@/testing/mountComponent'
import { orderProject } from '@/testing/orderProject'
import { followPrinters } from './followPrinters'

it('a printer that is switched on after the program can print when the user comes back', async () => {
  await openPrintingPage(orderProject([['衬衫', 'SKU', '1']]))
  const { listPrinters } = api.print
  Object.assign(api.print, { listPrinters: async () => [] })
  const { blockingReason } = useStartCheck()
  mountComponent({ setup: followPrinters, render: () => null })
  await expect.poll(() => blockingReason.value).toContain('没有找到可用的打印机')

  Object.assign(api.print, { listPrinters })
  window.dispatchEvent(new Event('focus'))
  await expect.poll(() => blockingReason.value).toBeNull()
})
