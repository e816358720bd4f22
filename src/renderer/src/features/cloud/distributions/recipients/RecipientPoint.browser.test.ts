import { expect, it } from 'vitest'
import { mountComponent } from '@/testing/mountComponent'
import RecipientPoint from './RecipientPoint.vue'

const limits = { allowQtyEdit: true, allowCellEdit: false, allowExport: false }
const point = {
  id: 'a',
  name: '城东制衣厂',
  isInternal: false,
  allowQtyEdit: true,
  allowExport: true,
  activePrinterCount: 1,
  printers: [
    { id: 'wang', displayName: '王师傅', status: 'active' as const },
    { id: 'li', displayName: '李师傅', status: 'disabled' as const },
  ],
  createdAt: '',
  updatedAt: '',
}

it.each([
  { userIds: ['wang'], says: null },
  { userIds: ['wang', 'li', 'moved'], says: /有 2 人已停用或调走，收不到。$/ },
  { userIds: ['li'], says: /有 1 人.*现在这里没有人能收到/ },
])('tells of $userIds who no longer gets it', ({ userIds, says }) => {
  const entry = { userIds, limits }
  const { host } = mountComponent(RecipientPoint, { point, entry, canSetLimits: true })
  const text = host.querySelector<HTMLElement>('.callout')?.innerText ?? null
  if (says) expect(text).toMatch(says)
  else expect(text).toBeNull()
})
