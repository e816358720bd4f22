import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { scanCheckText as texts } from '@/config/scanCheckText'
import { fixJobSerial } from '@/core/serial/jobSerial'
import { newElement } from '@/core/templates/newElement'
import { useScanCheck } from '@/stores/printFollowUp/scanCheck'
import { byRole, mountComponent } from '@/testing/mountComponent'
import ScanCheckDialog from './ScanCheckDialog.vue'

it('keeps input methods out of the codes, and shows each in the clear', async () => {
  setActivePinia(createPinia())
  const scanCheck = useScanCheck()
  const barcode = newElement('barcode', { x: 0, y: 0 }, { value: 'QH25108S' }, [])
  scanCheck.prepare('log', {
    columns: [],
    rows: [{ id: 'a', cells: [], rowNumber: 2, pieces: 1 }],
    templates: [{ id: 'tag', elements: [barcode] }],
    serial: fixJobSerial(undefined, new Date()),
  })
  scanCheck.open('log')
  mountComponent(ScanCheckDialog)

  const results: string[] = []
  for (const code of ['QH25108S', 'QH25108S', 'QH25108M']) {
    await userEvent.keyboard(`${code}{Enter}`)
    results.push(byRole('scan-check-result').innerText)
  }
  expect(results).toEqual([
    `${texts.matched(2, 1)}\nQH25108S`,
    `${texts.duplicate(2, 1)}\nQH25108S`,
    `${texts.notInBatch}\nQH25108M`,
  ])
  // No test can switch an input method on. They take letters from every other field.
  expect(document.activeElement).toHaveProperty('type', 'password')
})
