import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { it, onTestFinished } from 'vitest'
import { crashAgainAndAgain } from './crashes'

// Now and then by hand: CRASHES=200 SEED=7 npx vitest run tests/crashes.test.ts
const crashes = Number(process.env.CRASHES ?? 4)
const seed = Number(process.env.SEED ?? 1)
const CRASH_TIMEOUT_MS = 20_000

it(
  'loses neither files nor work that was safe',
  { timeout: crashes * CRASH_TIMEOUT_MS },
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'velmora-crashes-'))
    onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
    await crashAgainAndAgain(folder, seed, crashes)
  },
)
