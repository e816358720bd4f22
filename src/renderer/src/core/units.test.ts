import { expect, it } from 'vitest'
import { cssPxToMm, dotToMm, mmToCssPx, mmToDot, ptToCssPx, roundMm } from './units'

it.each([
  [1.005, 1.01],
  [-1.005, -1.01],
  [4.015, 4.02],
  [-0.125, -0.13],
  [12.345, 12.35],
  [-0.004, 0],
])('rounds %d mm to %d', (value, rounded) => {
  expect(roundMm(value)).toBe(rounded)
})

it.each([
  ['mmToDot(-1)', mmToDot(-1), 0],
  ['mmToDot(0.0625)', mmToDot(0.0625), 1],
  ['mmToDot(25.4)', mmToDot(25.4), 203],
  ['dotToMm(203)', dotToMm(203), 25.375],
  ['dotToMm(-8)', dotToMm(-8), -1],
  ['ptToCssPx(12, 1)', ptToCssPx(12, 1), 16],
  ['cssPxToMm(100, 1)', cssPxToMm(100, 1), 26.46],
  ['cssPxToMm(-0.001, 1)', cssPxToMm(-0.001, 1), 0],
])('%s', (_name, value, expected) => {
  expect(value).toBe(expected)
})

it.each([
  [() => mmToDot(NaN), 'mm 必须是有限数字'],
  [() => roundMm(Infinity), 'value 必须是有限数字'],
  [() => mmToCssPx(10, 0), 'zoom 必须大于 0'],
  [() => mmToCssPx(NaN, 0), 'mm 必须是有限数字'],
  [() => ptToCssPx(10, Infinity), 'zoom 必须是有限数字'],
])('refuses what is no measure: %s', (convert, message) => {
  expect(convert).toThrow(new RangeError(message))
})
