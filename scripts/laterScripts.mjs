import { basename, extname } from 'node:path'

const LATER_IMPORT = /\bawait import\('(\.[^']+)'\)/g

/**
 * Pages are opened as files, where no script can import another. What the source imports only at
 * its first use becomes a classic script of its own: the page adds it then, and starts without it.
 */
export function laterScripts(buildScript) {
  const builds = new Map()

  async function buildLater(path) {
    const globalName = `later_${basename(path, extname(path))}`
    if (!builds.has(path)) builds.set(path, buildScript(`${globalName}.js`, path, globalName))
    await builds.get(path)
    return globalName
  }

  return {
    name: 'later-scripts',
    // Before anything else has looked at the imports.
    enforce: 'pre',
    async transform(code, importer) {
      const names = new Map()
      for (const [, specifier] of code.matchAll(LATER_IMPORT)) {
        const { id } = await this.resolve(specifier, importer)
        names.set(specifier, await buildLater(id))
      }
      if (names.size === 0) return null
      return code.replaceAll(LATER_IMPORT, (_, specifier) => addScript(names.get(specifier)))
    },
  }
}

function addScript(globalName) {
  return `await new Promise((resolve, reject) => {
    const script = document.createElement('script')
    script.src = './${globalName}.js'
    script.onload = () => resolve(window.${globalName})
    script.onerror = () => reject(new Error('${globalName}.js'))
    document.head.append(script)
  })`
}
