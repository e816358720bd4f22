import { expect, it } from 'vitest'
import { byRole, mountComponent } from '@/testing/mountComponent'
import XProgress from './XProgress.vue'

it.each([
  { percent: 42.4, shown: '42', fill: 42.4 },
  { percent: 99.5, shown: '100', fill: 99.5 },
  { percent: 150, shown: '100', fill: 100 },
  { percent: -5, shown: '0', fill: 0 },
  { percent: Number.NaN, shown: '0', fill: 0 },
])('shows $percent as $shown %', ({ percent, shown, fill }) => {
  const { host } = mountComponent(XProgress, { label: '正在粘贴…', percent })
  const bar = host.querySelector<HTMLElement>('[role="progressbar"]')
  expect(byRole('x-progress-value').textContent).toBe(`${shown}%`)
  expect(bar?.ariaValueNow).toBe(shown)
  expect(bar?.querySelector<HTMLElement>('.fill')?.style.width).toBe(`${fill}%`)
})
