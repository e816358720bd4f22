/** A busy computer took half a minute for 500 labels, and it was right; an old one takes longer. */
const LONGEST_ANSWER_MS = 300_000
const LOOK_EVERY_MS = 10_000

/** Calls `giveUp` when the answer takes so long that nobody is left to give it. */
export async function withPatience<Answer>(
  answer: Promise<Answer>,
  giveUp: () => void,
): Promise<Answer> {
  // Counted instead of timed: a computer that wakes up has lost time, not patience.
  let looksLeft = LONGEST_ANSWER_MS / LOOK_EVERY_MS
  const timer = setInterval(() => --looksLeft === 0 && giveUp(), LOOK_EVERY_MS).unref()
  try {
    return await answer
  } finally {
    clearInterval(timer)
  }
}
