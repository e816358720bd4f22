import { execFileSync } from 'node:child_process'
import { accessSync, constants, readdirSync, realpathSync } from 'node:fs'
import { basename, delimiter, dirname, join } from 'node:path'

const NAMES = {
  linux: [
    'chromium',
    'chromium-browser',
    'google-chrome-stable',
    'google-chrome',
    'microsoft-edge',
  ],
  darwin: [],
  win32: [],
}

const PLACES = {
  linux: [],
  darwin: [
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
  ],
  win32: [process.env['ProgramFiles(x86)'], process.env.ProgramFiles, process.env.LOCALAPPDATA]
    .filter(Boolean)
    .flatMap((folder) => [
      join(folder, 'Microsoft/Edge/Application/msedge.exe'),
      join(folder, 'Google/Chrome/Application/chrome.exe'),
    ]),
}

/** The oldest that the program has been used with, from the end of 2023. */
export const OLDEST_VERSION = 120

/**
 * The installed browser that shows the windows: `VELMORA_BROWSER`, else the first of the system's
 * own that is new enough. Where all are too old it is one of them, which can say so itself.
 */
export function findBrowser() {
  const named = process.env.VELMORA_BROWSER
  if (named && isExecutable(named)) return named
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => (NAMES[process.platform] ?? NAMES.linux).map((name) => join(folder, name)))
  const installed = [...onPath, ...(PLACES[process.platform] ?? [])].filter(isExecutable)
  // Most computers have one, under several names, and need not ask for its version.
  const hasChoice = new Set(installed.map((path) => realpathSync(path))).size > 1
  return (hasChoice && installed.find(isNewEnough)) || installed[0]
}

function isExecutable(path) {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

const versions = new Map()

function isNewEnough(path) {
  if (!versions.has(path)) versions.set(path, readVersion(path))
  return versions.get(path) >= OLDEST_VERSION
}

/** The number before the first dot, 0 when the installation does not tell. */
function readVersion(path) {
  try {
    const texts =
      process.platform === 'linux' ? [askVersion(path)] : readdirSync(programFolder(path))
    const numbers = texts.map((text) => Number(/(\d+)(\.\d+){3}/.exec(text)?.[1] ?? 0))
    return Math.max(...numbers)
  } catch {
    return 0
  }
}

function askVersion(path) {
  return execFileSync(path, ['--version'], {
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'ignore'],
  })
}

/** It holds a folder named after the version. Asked for it, Windows' browsers open a window. */
function programFolder(path) {
  if (process.platform === 'win32') return dirname(path)
  return join(path, `../../Frameworks/${basename(path)} Framework.framework/Versions`)
}
