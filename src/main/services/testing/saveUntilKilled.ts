import { write } from '../files/projectFiles'
import { projectText } from './fileDesk'

// A process of its own, so that a test can kill it. It reports every save that has ended.
const [path = '', firstVersion] = process.argv.slice(2)
const SAVES = 1000
/** Large enough to be written in several steps. */
const ROWS = 2000
const log = {
  error: (message: string, detail: unknown) => process.stderr.write(`${message} ${detail}\n`),
}

function documentOfVersion(version: number): unknown {
  const columns = [{ key: 'a', name: '版本', width: 80, isBlank: false }]
  const rows = Array.from({ length: ROWS }, (_, row) => ({
    id: `r${row}`,
    checked: true,
    cells: [String(version)],
  }))
  return JSON.parse(projectText({ sheet: { name: '表', columns, rows, frozenHeader: true } }))
}

for (let save = 0; save < SAVES; save += 1) {
  const version = Number(firstVersion) + save
  await write(log, path, documentOfVersion(version))
  process.send?.(version)
}
