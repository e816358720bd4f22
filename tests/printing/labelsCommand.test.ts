import { execFile } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { expect, it, onTestFinished } from 'vitest'
import { startCups } from '../cups/startCups'
import { scan } from './scanner'
import { readTsplBitmaps } from './tsplBitmaps'

const COMMAND = fileURLToPath(new URL('../../scripts/labels.mjs', import.meta.url))
const SAMPLES = fileURLToPath(new URL('../samples', import.meta.url))

it('a project file is printed by hand, named from the folder of the user', async () => {
  const cups = await startCups({ printers: ['TSC_TE244', 'Office'] })
  onTestFinished(cups.stop)
  const printOn = (printer: string) =>
    promisify(execFile)(process.execPath, [COMMAND, 'garment-tag.bvkp', '--printer', printer], {
      env: { ...process.env, CUPS_SERVER: cups.server, INIT_CWD: SAMPLES },
    })

  await printOn('TSC_TE244')
  const bitmaps = readTsplBitmaps((await cups.takeJob()).data)
  const codes = (await Promise.all(bitmaps.map(scan))).flat()
  const eans = ['6901234567892', '6901234567908', '6901234567915']
  expect(new Set(codes)).toEqual(new Set(['YR-2501', 'CF-18', 'KD-7', ...eans]))
  await printOn('Office')
  expect((await cups.takeJob()).data.toString('latin1', 0, 5)).toBe('%PDF-')
})
