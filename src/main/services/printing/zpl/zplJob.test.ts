/*
 * Compares the whole job text for two units, so that a change in order, line breaks or numbers
 * shows.
 */
import { expect, it } from 'vitest'
import { buildZplUnitsJob } from './zplJob'

it('writes a label format for each unit, in which a set bit prints', () => {
  // The bytes 7f f0 come out as 80 0f once each bit is flipped, two bytes in a single row.
  const cell = { xDot: 8, yDot: 0, widthBytes: 2, heightDots: 1, data: Buffer.from([0x7f, 0xf0]) }
  const units = [
    { cells: [cell, { ...cell, xDot: 40 }], copies: 2 },
    { cells: [cell], copies: 1 },
  ]
  const options = { widthDots: 80, heightDots: 24, rotate180: true }
  expect(buildZplUnitsJob(units, options).toString()).toBe(
    [
      '^XA^PW80^LL24^LH0,0^POI',
      '^FO8,0^GFA,2,2,2,800F^FS',
      '^FO40,0^GFA,2,2,2,800F^FS',
      '^PQ2,0,1,Y^XZ',
      '^XA^PW80^LL24^LH0,0^POI',
      '^FO8,0^GFA,2,2,2,800F^FS',
      '^PQ1,0,1,Y^XZ',
    ].join('\n'),
  )
})
