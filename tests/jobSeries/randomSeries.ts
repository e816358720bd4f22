import { appendFileSync } from 'node:fs'
import { expect, onTestFailed } from 'vitest'
import { seededRandom, type Random } from '@/testing/seededRandom'

export const BATCH_SIZE = 10

export const seed = Number(process.env.SEED ?? 1)
export const brand = process.env.BRAND === 'norlune' ? 'norlune' : 'brenvik'

export interface Series {
  readonly random: Random
  readonly note: (step: string) => void
}

/** What has happened is told when the test fails, and meanwhile in the file that TRAIL names. */
export function beginSeries(): Series {
  const trail: string[] = []
  onTestFailed(() => console.error(trail.join('\n')))
  return {
    random: seededRandom(seed),
    note(step) {
      trail.push(step)
      if (process.env.TRAIL) appendFileSync(process.env.TRAIL, `${step}\n`)
    },
  }
}

/** So many batches come out, and then this happens. */
export interface JobCourse {
  readonly batches: number
  /** The power goes while the last batch is on its way, or when the spooler has it already. */
  readonly end: 'completed' | 'stopped' | 'refused' | 'power cut' | 'late power cut'
}

export function wholeJob(pieces: number): JobCourse {
  return { batches: Math.ceil(pieces / BATCH_SIZE), end: 'completed' }
}

export function courseOf(
  pieces: number,
  { random, note }: Series,
  { mayLosePower } = { mayLosePower: true },
): JobCourse {
  const batches = Math.ceil(pieces / BATCH_SIZE)
  const ends = [
    'completed',
    'refused',
    'power cut',
    'late power cut',
    'stopped',
    'stopped',
  ] as const
  const possible = ends.filter(
    // A single batch cannot be stopped.
    (end) => (end !== 'stopped' || batches > 1) && (!end.includes('power') || mayLosePower),
  )
  const end = random.pick(possible) ?? 'completed'
  const passed = { completed: batches, refused: random.below(batches) }
  const course =
    end === 'completed' || end === 'refused'
      ? { batches: passed[end], end }
      : { batches: 1 + random.below(batches), end }
  note(`  ${end} after ${course.batches} of ${batches}`)
  return course
}

/** Of so many labels: those that nobody doubts, and those that were on their way. */
export function outcomeOf(course: JobCourse, pieces: number) {
  const piecesOf = (batches: number) => Math.min(pieces, batches * BATCH_SIZE)
  const sent = piecesOf(course.batches)
  const out = isPowerCut(course) ? piecesOf(course.batches - 1) : sent
  return { out, doubtful: sent - out }
}

export function isPowerCut({ end }: JobCourse): boolean {
  return end === 'power cut' || end === 'late power cut'
}

/** Holds that labels of one text look alike, and others do not. */
export function labelReader() {
  const looks = new Map<string, string>()
  return (planned: readonly string[], labels: readonly string[]): void => {
    const texts = planned.slice(0, labels.length)
    texts.forEach((text, index) => {
      const label = labels[index] ?? ''
      if (!looks.has(text)) expect([...looks.values()]).not.toContain(label)
      looks.set(text, looks.get(text) ?? label)
    })
    expect(labels).toEqual(texts.map((text) => looks.get(text)))
  }
}
