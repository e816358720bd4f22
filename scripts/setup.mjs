import './checkNode.mjs'
import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { findBrowser } from '../src/shell/findBrowser.mjs'

const ROOT = fileURLToPath(new URL('..', import.meta.url))

const has = (command) =>
  spawnSync(command, ['--help'], { stdio: 'ignore' }).error?.code !== 'ENOENT'

/** What the program and its tests need of a Linux machine, by Debian's package names. */
const SYSTEM_NEEDS = {
  browser: { what: 'Chromium', packages: ['chromium'], isThere: () => Boolean(findBrowser()) },
  fonts: {
    what: 'a Chinese font',
    packages: ['fontconfig', 'fonts-noto-cjk'],
    isThere: () => Boolean(spawnSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).stdout?.trim()),
  },
  display: {
    what: 'a virtual display (Xvfb)',
    packages: ['xvfb'],
    isThere: () => Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY) || has('Xvfb'),
  },
  testDisplay: {
    what: 'a virtual display for the tests (Xvfb, xdotool)',
    packages: ['xvfb', 'xdotool'],
    isThere: () => has('Xvfb') && has('xdotool'),
  },
  desktop: {
    what: 'a desktop for the tests (Openbox, zenity, xprop, strace)',
    packages: ['openbox', 'zenity', 'x11-utils', 'strace'],
    isThere: () => ['openbox', 'zenity', 'xprop', 'strace'].every(has),
  },
  wine: {
    what: 'Wine and Ghostscript',
    packages: ['wine', 'wine64', 'ghostscript'],
    isThere: () => has('wineserver') && has('gs'),
  },
  certificates: {
    what: 'tools for private certificates (openssl, certutil)',
    packages: ['openssl', 'libnss3-tools'],
    isThere: () => has('openssl') && has('certutil'),
  },
  installer: { what: 'NSIS', packages: ['nsis'], isThere: () => has('makensis') },
  pdf: {
    what: 'a PDF reader',
    packages: ['poppler-utils'],
    isThere: () => has('pdftoppm') && has('pdftotext'),
  },
  printing: {
    what: 'CUPS',
    packages: ['cups-daemon', 'cups-client'],
    isThere: () => existsSync('/usr/sbin/cupsd') && has('lpstat'),
  },
}

/** Installs the packages of the lock file when they are missing or older than it. */
export function preparePackages() {
  const installed = join(ROOT, 'node_modules/.package-lock.json')
  const isCurrent =
    existsSync(installed) &&
    statSync(installed).mtimeMs >= statSync(join(ROOT, 'package-lock.json')).mtimeMs
  if (isCurrent) return
  console.log('Installing the packages of the lock file …')
  execFileSync('npm', ['ci', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: ROOT,
    stdio: ['ignore', 'ignore', 'inherit'],
    shell: process.platform === 'win32',
  })
}

/** Installs what is missing where that is possible, else says in one sentence how to get it. */
export function prepareSystem(needs = Object.keys(SYSTEM_NEEDS)) {
  if (process.platform !== 'linux') {
    if (!findBrowser()) stop('Chrome, Edge or Chromium is missing: install one of them.')
    return
  }
  const missing = needs.map((need) => SYSTEM_NEEDS[need]).filter((need) => !need.isThere())
  if (missing.length === 0) return
  const packages = missing.flatMap((need) => need.packages)
  const what = missing.map((need) => need.what).join(', ')
  if (!has('apt-get') || process.getuid() !== 0) {
    stop(`Missing: ${what}. On Debian: sudo apt-get install ${packages.join(' ')}`)
  }
  console.log(`Installing ${packages.join(', ')} …`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const options = { env, stdio: ['ignore', 'ignore', 'inherit'] }
  execFileSync('apt-get', ['update', '-qq'], options)
  execFileSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], options)
}

function stop(sentence) {
  console.error(sentence)
  process.exit(1)
}
