import { expect, it } from 'vitest'
import { BarcodeCache } from './barcodeCache'

it('drops the entry unused for the longest time', () => {
  const cache = new BarcodeCache<number>(2)
  cache.set('a', 1)
  cache.set('b', 2)
  cache.get('a')
  cache.set('c', 3)

  expect([cache.has('a'), cache.has('b'), cache.has('c')]).toEqual([true, false, true])
  expect(cache.get('b')).toBeNull()
  expect(cache.stats).toEqual({ hits: 1, misses: 1, evictions: 1 })
})

it.each([0, 1.5, Number.NaN, 2 ** 53])('refuses a capacity of %s', (capacity) => {
  expect(() => new BarcodeCache(capacity)).toThrow(RangeError)
})
