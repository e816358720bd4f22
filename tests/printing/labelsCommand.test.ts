import { execFile } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { expect, it, onTestFinished } from 'vitest'
import { startCups } from '../cups/startCups'
import { scan } from './scanner'
import { readTsplBitmaps } from './tsplBitmaps'

const COMMAND = fileURLToPath(new URL('../../scripts/labels.mjs', import.meta.url))
const SAMPLES = fileURLToPath(new URL('../samples', import.meta.url))

async function printByHand(printer: string) {
  const cups = await startCups({ printers: [printer] })
  onTestFinished(cups.stop)
  await promisify(execFile)(process.execPath, [COMMAND, 'garment-tag.bvkp', '--printer', printer], {
    env: { ...process.env, CUPS_SERVER: cups.server, INIT_CWD: SAMPLES },
  })
  return (await cups.takeJob()).data
}

it('a project file is printed by hand, named from the folder of the user', async () => {
  const bitmaps = readTsplBitmaps(await printByHand('TSC_TE244'))
  const codes = (await Promise.all(bitmaps.map(scan))).flat()
  const eans = ['6901234567892', '6901234567908', '6901234567915']
  expect(new Set(codes)).toEqual(new Set(['YR-2501', 'CF-18', 'KD-7', ...eans]))
})

it('an office printer gets it as pages', async () => {
  expect((await printByHand('Office')).toString('latin1', 0, 5)).toBe('%PDF-')
})
