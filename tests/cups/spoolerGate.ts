import { execFileSync } from 'node:child_process'
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { delimiter, join } from 'node:path'

/**
 * Stands before the real `lp` and holds every batch until the test lets it pass, so that a test can
 * act between two batches however fast or slow the computer is.
 */
export function createSpoolerGate(folder: string) {
  const [gate, calls] = [join(folder, 'gate'), join(folder, 'calls')]
  const [opened, refused] = [join(folder, 'opened'), join(folder, 'refused')]
  const silent = join(folder, 'silent')
  const realLp = execFileSync('which', ['lp'], { encoding: 'utf8' }).trim()
  execFileSync('mkfifo', [gate])
  writeFileSync(calls, '')
  const script = `#!/bin/sh\nprintf . >> '${calls}'\n[ -e '${opened}' ] || cat '${gate}'\nrm '${refused}' 2>/dev/null && exit 1\n[ -e '${silent}' ] && ${realLp} "$@" && exec sleep 600\nexec ${realLp} "$@"\n`
  writeFileSync(join(folder, 'lp'), script, { mode: 0o755 })

  return {
    /** For the program under test. */
    path: `${folder}${delimiter}${process.env.PATH}`,
    /** Waits until a batch stands at the gate, and answers how to let it pass. */
    async nextBatch(): Promise<() => Promise<void>> {
      const latch = await open(gate, 'w')
      return () => latch.close()
    },
    /** Turns back the batch that waits, as a printer does that is not there. */
    refuse: () => writeFileSync(refused, ''),
    /** Takes the batches, and the program never hears of it. */
    fallSilent: () => writeFileSync(silent, ''),
    answerAgain: () => rmSync(silent),
    /** Holds none that comes from now on. */
    letAllPass: () => writeFileSync(opened, ''),
    holdAgain: () => rmSync(opened),
    /** Those that passed and the one that waits. */
    batchCount: () => readFileSync(calls, 'utf8').length,
  }
}
