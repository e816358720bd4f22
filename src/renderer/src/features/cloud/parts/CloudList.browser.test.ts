import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import { mountComponent } from '@/testing/mountComponent'
import CloudList from './CloudList.vue'
import CloudListRow from './CloudListRow.vue'

const LIST = {
  label: '',
  columns: [{ title: '名称', width: '1fr' }],
  isEmpty: false,
  emptyText: '',
}

function LongList({ rowCount }: { rowCount: number }) {
  const numbers = Array.from({ length: rowCount }, (_, index) => index)
  return h(
    CloudList,
    { ...LIST, rowCount, style: 'height: 300px' },
    {
      default: ({ from, to }: { from: number; to: number }) =>
        numbers.slice(from, to).map((key) => h(CloudListRow, { key }, () => h('span', key))),
    },
  )
}

LongList.props = ['rowCount']

it('draws few of many rows, and reaches all by key, by scrolling and after a search', async () => {
  const { host, change } = mountComponent(LongList, { rowCount: 500 })
  const list = host.querySelector('[role="list"]')!
  const rows = () => [...host.querySelectorAll('button')]
  const bottomRow = () => {
    const { left, bottom } = list.getBoundingClientRect()
    return document.elementFromPoint(left + 20, bottom - 20)?.textContent
  }
  expect(rows().length).toBeLessThan(60)

  rows()[0]?.focus()
  for (let row = 1; row <= 60; row++) {
    await expect.poll(() => document.activeElement?.nextElementSibling?.textContent).toBe(`${row}`)
    await userEvent.keyboard('{ArrowDown}')
  }
  expect(document.activeElement?.textContent).toBe('60')

  list.scrollTop = list.scrollHeight
  await expect.poll(bottomRow).toBe('499')
  expect(document.activeElement).toBe(list)

  await change({ rowCount: 20 })
  await expect.poll(bottomRow).toBe('19')
})
