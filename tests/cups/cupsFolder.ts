import { chmodSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Everything a print server needs in one folder, so that it disturbs no other. */
export function writeCupsFolder(
  folder: string,
  printers: readonly string[],
  spoolFolder = join(folder, 'spool'),
) {
  const inFolder = (name: string) => join(folder, name)
  const output = inFolder('printed')
  const server = inFolder('cups.sock')
  for (const name of ['spool', 'temporary', 'printed', 'bin/backend']) {
    mkdirSync(inFolder(name), { recursive: true })
  }
  // Started as root, the server runs its printers as another user.
  chmodSync(folder, 0o755)
  chmodSync(output, 0o777)
  symlinkSync('/usr/lib/cups/daemon', inFolder('bin/daemon'))
  writeFileSync(inFolder('bin/backend/keep'), printerScript(output))
  chmodSync(inFolder('bin/backend/keep'), 0o755)

  const filesPath = inFolder('cups-files.conf')
  const rulesPath = inFolder('cupsd.conf')
  writeFileSync(filesPath, fileSettings(inFolder, spoolFolder))
  writeFileSync(rulesPath, serverRules(server))
  writeFileSync(inFolder('printers.conf'), printers.map(printerEntry).join(''))
  return { args: ['-c', rulesPath, '-s', filesPath], server, output }
}

/** The title comes last: where it is, the job is whole. Without arguments it is asked for devices. */
const printerScript = (output: string) => `#!/bin/sh
[ $# -eq 0 ] && exit 0
cd '${output}' && cat "\${6:--}" > "$1" && printf %s "$3" > "$1.new" && mv "$1.new" "$1.title"
`

const fileSettings = (inFolder: (name: string) => string, spoolFolder: string) => `
ServerRoot ${inFolder('')}
ServerBin ${inFolder('bin')}
RequestRoot ${spoolFolder}
TempDir ${inFolder('temporary')}
CacheDir ${inFolder('cache')}
StateDir ${inFolder('state')}
AccessLog ${inFolder('access_log')}
ErrorLog ${inFolder('error_log')}
PageLog ${inFolder('page_log')}
`

const serverRules = (server: string) => `
Listen ${server}
Browsing No
WebInterface No
DefaultAuthType None
<Location />
  Allow all
</Location>
<Policy default>
  <Limit All>
  </Limit>
</Policy>
`

const printerEntry = (name: string, index: number) => `
<${index === 0 ? 'DefaultPrinter' : 'Printer'} ${name}>
DeviceURI keep:/
State Idle
Accepting Yes
ErrorPolicy abort-job
</${index === 0 ? 'DefaultPrinter' : 'Printer'}>
`
