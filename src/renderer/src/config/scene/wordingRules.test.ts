import { expect, it } from 'vitest'
import { norluneBrand } from '@brands/norlune/brand'
import { designer } from './designer'
import { reprint } from './reprint'
import { shellMenu } from './shellMenu'
import { windowFrame } from './windowFrame'

const { projectWindowTitle } = windowFrame
const { lowToleranceHint } = designer.qrcode

it.each([
  [projectWindowTitle('春装.bvkp', false), 'Brenvik条码标签打印 — 春装.bvkp'],
  [projectWindowTitle('春装.bvkp', true), 'Brenvik条码标签打印 — 春装.bvkp *'],
  [lowToleranceHint(2, 4), '模块只有 0.25 毫米，标签有污渍或走纸偏移就可能扫不出，强烈建议用 4'],
  [lowToleranceHint(3, 4), '模块只有 0.375 毫米，标签有污渍时可能扫不出，建议用 4'],
  [reprint.multiTemplate.all(2, 'row'), '按原来的顺序补全部 2 个模板（每行依次出）'],
  [reprint.multiTemplate.all(2, 'template'), '按原来的顺序补全部 2 个模板（按模板分组出）'],
])('%s', (text, expected) => expect(text).toBe(expected))

it('release notes name menus as the menu bar does', () => {
  const paths = norluneBrand.releaseNotes?.join('').matchAll(/「([^「」]+) → ([^「」]+)」/g) ?? []
  const named = Array.from(paths, ([, menu, entry]) => [menu, entry]).flat()
  expect(Object.values(shellMenu.labels)).toEqual(expect.arrayContaining(named))
})
