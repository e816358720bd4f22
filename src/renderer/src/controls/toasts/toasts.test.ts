import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { toast, useToasts } from './toasts'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
})

const shown = () => useToasts().value.map(({ text }) => text)

it('says one thing once: the repeated toast is the newest and starts anew', () => {
  toast.success('已保存')
  toast.info('已保存')
  toast.success('已同步')
  vi.advanceTimersByTime(2000)
  toast.success('已保存')
  expect(useToasts().value.map(({ tone }) => tone)).toEqual(['info', 'success', 'success'])
  expect(shown()).toEqual(['已保存', '已同步', '已保存'])
  vi.advanceTimersByTime(2399)
  expect(shown()).toEqual(['已保存'])
  vi.advanceTimersByTime(1)
  expect(shown()).toEqual([])
})

it('pushes out the oldest, and keeps each for the time of its tone', () => {
  toast.error('一')
  toast.error('二')
  toast.info('三')
  toast.success('四')
  expect(shown()).toEqual(['二', '三', '四'])
  vi.advanceTimersByTime(2400)
  expect(shown()).toEqual(['二', '三'])
  vi.advanceTimersByTime(800)
  expect(shown()).toEqual(['二'])
  vi.advanceTimersByTime(1600)
  expect(shown()).toEqual([])
  expect(vi.getTimerCount()).toBe(0)
})
