import { withoutBindings } from '@/core/document/columnBinding'
import type { JobLayout } from '@/core/printJobs/jobLayout'

const ACCEPTED_KEY = 'velmora.print.accepted'
/** What was accepted before them is asked about again. */
const ACCEPTED_LIMIT = 10_000

/** False for what the user has accepted on these labels; what is new to him he is asked about. */
export type IsNew = (...fact: readonly string[]) => boolean

/**
 * A field may be left blank for handwriting, and a text be cut on purpose: whoever has printed such
 * labels all the same is not asked again until their design or that text changes.
 */
export async function acceptedFacts({ templates, labels }: JobLayout) {
  const design = await digestOf(JSON.stringify([templates, labels], withoutBindings))
  const accepted = readAccepted()
  const asked: string[] = []
  const isNew: IsNew = (...fact) => {
    const key = JSON.stringify([design, ...fact])
    if (accepted.has(key)) return false
    asked.push(key)
    return true
  }
  return {
    isNew,
    accept(): void {
      const kept = [...accepted, ...asked].slice(-ACCEPTED_LIMIT)
      try {
        localStorage.setItem(ACCEPTED_KEY, JSON.stringify(kept))
      } catch {
        // The next start asks again.
      }
    },
  }
}

function readAccepted(): ReadonlySet<unknown> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(ACCEPTED_KEY) ?? '[]')
    return new Set(Array.isArray(stored) ? stored : [])
  } catch {
    return new Set()
  }
}

async function digestOf(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
  return btoa(String.fromCharCode(...new Uint8Array(digest)))
}
