import { copyFile, rename, rm, writeFile } from 'node:fs/promises'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { aliases } from './aliases.mjs'
import { lazyChunks } from './lazyChunks.mjs'
import { preparePackages } from './setup.mjs'

preparePackages()
const { build } = await import('vite')
const { loadModule } = await import('./loadModule.mjs')
const { pageCompiler } = await import('./pageCompiler.mjs')
const { sheetFileScript } = await import('./sheetFileScript.mjs')

const ROOT = fileURLToPath(new URL('..', import.meta.url))
export const { BRAND_IDS: BRANDS } = await loadModule('brands/registry.ts')

/** Scripts that run in a page before its own: the global name holds the entry's default export. */
const PAGE_SCRIPTS = {
  'bridge.js': { entry: 'src/bridge/installBridge.ts', globalName: 'installBridge' },
  'connectPage.js': {
    entry: 'src/shell/browser/page/connectPage.ts',
    globalName: 'connectPage',
  },
  'dialogBridge.js': {
    entry: 'src/shell/app/dialogs/page/installDialog.ts',
    globalName: 'installBridge',
  },
}

/** `dialogBridge.js` draws into it. */
const DIALOG_PAGE =
  '<!doctype html><html lang="zh-CN"><meta charset="utf-8"><link rel="icon" href="pages/icon.png"><title></title>'

export const VERSION = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8')).version

/** Builds the pages, the scripts they start with and the main process of one brand. */
export async function buildBrand(
  brand,
  { out: to = join(ROOT, 'out', brand), version = VERSION, isPackaged = false, feedUrl = '' } = {},
) {
  // Programs that run from the last build still read their fonts and further scripts there.
  const out = `${to}.${process.pid}`
  const common = {
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: aliases },
    define: {
      __BRAND_ID__: JSON.stringify(brand),
      __APP_VERSION__: JSON.stringify(version),
      __BUILD_DATE__: JSON.stringify(new Date().toISOString()),
      __PACKAGED__: JSON.stringify(isPackaged),
      __UPDATE_FEED_URL__: JSON.stringify(feedUrl),
      __PRODUCTION_API_URL__: JSON.stringify(process.env.VELMORA_PRODUCTION_API_URL ?? ''),
    },
  }
  await Promise.all([
    buildPages(common, join(out, 'pages')),
    ...Object.entries(PAGE_SCRIPTS).map(([file, script]) => buildScript(common, out, file, script)),
    buildNodeScript(common, out, 'main.js', 'src/main/main.ts'),
    buildNodeScript(common, out, 'sessionThread.js', 'src/shell/app/sessionThread.ts'),
    buildNodeScript(common, out, 'joinPdfs.js', 'src/main/services/printing/export/joinThread.ts'),
    buildNodeScript(
      common,
      out,
      'updateBoundFile.js',
      'src/main/services/productData/boundFiles/updateThread.ts',
    ),
  ])
  await copyFile(join(ROOT, 'brands', brand, 'assets/icon.png'), join(out, 'pages/icon.png'))
  await writeFile(join(out, 'dialog.html'), DIALOG_PAGE)
  await writeFile(join(out, 'built'), '')
  await rm(to, { recursive: true, force: true })
  await rename(out, to)
}

// Pages are opened as files, where module scripts are refused: they become classic scripts.
function buildPages(common, outDir) {
  return build({
    ...common,
    root: join(ROOT, 'src/renderer'),
    base: './',
    define: { ...common.define, ...pageCompiler.define },
    plugins: [pageCompiler.plugin(), classicPageScripts(), lazyChunks(), sheetFileScript(common)],
    build: {
      outDir,
      emptyOutDir: false,
      modulePreload: false,
      cssCodeSplit: false,
      chunkSizeWarningLimit: 10_000,
      rolldownOptions: {
        // Only the preloading of modules asks for it, and that is switched off.
        transform: { define: { 'import.meta': '{}' } },
        output: {
          format: 'cjs',
          entryFileNames: 'page.js',
          chunkFileNames: '[name].js',
          assetFileNames: '[name][extname]',
        },
      },
    },
  })
}

function classicPageScripts() {
  return {
    name: 'classic-page-scripts',
    enforce: 'post',
    transformIndexHtml: {
      order: 'post',
      handler: (html) =>
        html
          .replaceAll('<script type="module" crossorigin', '<script defer')
          .replaceAll(' crossorigin', ''),
    },
  }
}

function buildScript(common, outDir, file, { entry, globalName }) {
  return build({
    ...common,
    publicDir: false,
    build: {
      outDir,
      emptyOutDir: false,
      lib: { entry: join(ROOT, entry), formats: ['iife'], name: globalName, fileName: () => file },
      rolldownOptions: { output: { exports: 'default' } },
    },
  })
}

/** Each on its own: a thread that shared a file with the main process would start that again. */
function buildNodeScript(common, outDir, file, entry) {
  return build({
    ...common,
    publicDir: false,
    // Native code cannot be bundled; everything else is, so that the program starts from one file.
    ssr: { noExternal: true, external: ['koffi'] },
    build: {
      ssr: join(ROOT, entry),
      outDir,
      emptyOutDir: false,
      target: 'node20',
      minify: false,
      rolldownOptions: { output: { entryFileNames: file } },
    },
  })
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const brands = process.argv.length > 2 ? process.argv.slice(2) : BRANDS
  for (const brand of brands) {
    await buildBrand(brand)
    console.log(`Built ${brand}.`)
  }
}
