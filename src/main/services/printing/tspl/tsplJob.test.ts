/*
 * Checks the commands that `buildTsplUnitsJob` writes before the first label, and that it refuses
 * units that cannot be printed. The setup cases compare the complete list of lines, so order and
 * omissions count as much as content.
 */
import { describe, expect, it } from 'vitest'
import { DEFAULT_TSC_ADVANCED_SETTINGS } from '@/core/printing/tscAdvancedSettings'
import { buildTsplUnitsJob, type TsplOptions } from './tsplJob'

const plain: TsplOptions = {
  widthMm: 30.5,
  heightMm: 20,
  rotate180: false,
  advanced: null,
  driverSettings: null,
}
/**
 * A valid cell, one byte wide and one row high; a refused unit differs from a valid one in a
 * single respect.
 */
const dot = { xDot: 0, yDot: 0, widthBytes: 1, heightDots: 1, data: Buffer.from([0x7f]) }
/**
 * Without units only the setup is left. The job ends with a line break, so splitting gives an
 * empty last element, which is cut off.
 */
const setupOf = (options: Partial<TsplOptions>) =>
  buildTsplUnitsJob([], { ...plain, ...options })
    .toString()
    .split('\r\n')
    .slice(0, -1)

describe('the setup of a TSPL job', () => {
  const driverSettings = [
    'GAP 3 mm,0',
    'density 5',
    ' REFERENCE 8,0 ',
    'SET TEAR ON',
    'SET PEEL OFF',
  ]

  // The driver's REFERENCE 8,0 takes the place of the usual REFERENCE 0,0. Once there are settings
  // of ours, its density, reference and tear lines give way to them, while GAP and SET PEEL stay.
  // Turning by 180 degrees changes DIRECTION from 1,0 to 0,0.
  it.each([
    {
      name: 'without any settings',
      options: { rotate180: true },
      lines: ['DIRECTION 0,0', 'REFERENCE 0,0'],
    },
    {
      name: 'with the settings of the driver',
      options: { driverSettings },
      lines: [...driverSettings.map((text) => text.trim()), 'DIRECTION 1,0'],
    },
    {
      name: 'with settings of ours, which leave the media to the driver',
      options: {
        driverSettings,
        advanced: {
          ...DEFAULT_TSC_ADVANCED_SETTINGS,
          speed: 4.5,
          shiftXDot: -12,
          mediaHandling: 'cutter-batch' as const,
        },
      },
      lines: [
        'GAP 3 mm,0',
        'SET PEEL OFF',
        'DENSITY 8',
        'SPEED 4.5',
        'DIRECTION 1,0',
        'SHIFT -12,0',
        'REFERENCE 0,0',
        'SET TEAR OFF',
        'SET CUTTER BATCH',
      ],
    },
  ])('$name', ({ options, lines }) => {
    expect(setupOf(options)).toEqual(['SIZE 30.5 mm,20 mm', ...lines])
  })

  it('takes no line from the driver that draws, or that a printer may misread', () => {
    // Two are commands that are not settings, one has a tab and one a character outside ASCII. The
    // last has 4 + 77 = 81 characters, one too many. With all of them dropped, the setup equals
    // one without a driver.
    const driverLines = ['PRINT 1', 'cls', 'GAP 3\tmm', 'GAP 三', `GAP ${'3'.repeat(77)}`]
    expect(setupOf({ driverSettings: driverLines })).toEqual(setupOf({}))
  })
})

it.each([
  { unit: { cells: [dot], copies: 0 }, reason: '打印份数必须是正整数，收到：0' },
  { unit: { cells: [], copies: 1 }, reason: '一行里至少要有一张标签' },
  {
    unit: { cells: [{ ...dot, yDot: 1.5 }], copies: 1 },
    reason: '位图纵坐标必须是不小于 0 的整数点，收到：1.5',
  },
])('refuses a unit: $reason', ({ unit, reason }) => {
  expect(() => buildTsplUnitsJob([unit], plain)).toThrow(reason)
})
