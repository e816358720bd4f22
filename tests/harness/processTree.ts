import { execFileSync } from 'node:child_process'

/** To a program and all that it has started: its browsers are in groups of their own. */
export function signalTree(leader: number, signal: NodeJS.Signals): void {
  for (const target of [-leader, ...startedBy(leader)]) {
    try {
      process.kill(target, signal)
    } catch (error) {
      const isGone = error instanceof Error && 'code' in error && error.code === 'ESRCH'
      if (!isGone) throw error
    }
  }
}

function startedBy(leader: number): number[] {
  const table = execFileSync('ps', ['-Ao', 'pid=,ppid='], { encoding: 'utf8' })
  const processes = table.split('\n').map((line) => line.trim().split(/ +/).map(Number))
  const tree = new Set([leader])
  // A set also comes to what is added on the way, and a process may stand before its parent.
  for (const parent of tree) {
    for (const [pid = 0, starter] of processes) if (starter === parent) tree.add(pid)
  }
  tree.delete(leader)
  return [...tree]
}
