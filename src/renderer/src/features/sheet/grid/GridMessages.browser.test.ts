import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { byRole, mountComponent } from '@/testing/mountComponent'
import GridMessages from './GridMessages.vue'

const { emptyState } = scene
const content = { kind: 'task', taskId: 'task-1', revision: 1 } as const

it.each([
  { who: 'the office', policy: { isPrinterMode: false }, text: emptyState.sheet },
  {
    who: 'a print operator',
    policy: { isPrinterMode: true },
    text: emptyState.sheetNothingOpen,
  },
  {
    who: 'a print operator with an empty task',
    policy: { isPrinterMode: true, content },
    text: emptyState.sheetWithoutRows,
  },
])('leads $who to where rows come from', ({ policy, text }) => {
  setActivePinia(createPinia())
  usePrinterPolicyStore().apply({ canEditQty: true, canExport: true, ...policy })
  mountComponent(GridMessages, { hasShownRows: false, hasData: false, pasteProgress: null })
  expect(byRole('x-empty')).toHaveTextContent(text)
})
