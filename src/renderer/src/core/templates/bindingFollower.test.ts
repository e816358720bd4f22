/*
 * Checks what a binding keeps once its column is gone: no key, and a name that leads to no
 * remaining column.
 */
import { expect, it } from 'vitest'
import { makeColumns } from '../sheet/data/columns'
import { bindingFollower } from './bindingFollower'

it.each([
  { headers: ['款号', '价'], bound: ['B', '价'], left: '价' },
  { headers: ['价', '价'], bound: ['B', '价'], left: 'B 列 · 价' },
  { headers: ['款号', ''], bound: ['B', ''], left: 'B 列' },
  { headers: ['款号', '价'], bound: ['', ''], left: '' },
])('remembers $bound of $headers as "$left" once column B is gone', ({ headers, bound, left }) => {
  const columns = makeColumns(headers)
  // B maps to null, A stays. With two headers 价 the bare name would find A.
  const follow = bindingFollower(columns, columns.slice(0, 1), {
    mapIndex: (index) => (index === 1 ? null : 0),
    isSame: () => true,
  })
  const [columnKey = '', columnName = ''] = bound
  expect(follow({ columnKey, columnName })).toEqual({ columnKey: '', columnName: left })
})
