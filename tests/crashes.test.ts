import { it } from 'vitest'
import { crashAgainAndAgain } from './crashes'
import { scratchFolder } from '@/testing/scratchFolder'

// Now and then by hand: CRASHES=200 SEED=7 npx vitest run tests/crashes.test.ts
const crashes = Number(process.env.CRASHES ?? 4)
const seed = Number(process.env.SEED ?? 1)
const CRASH_TIMEOUT_MS = 20_000

it('loses neither files nor work that was safe', { timeout: crashes * CRASH_TIMEOUT_MS }, () =>
  crashAgainAndAgain(scratchFolder(), seed, crashes),
)
