import { copyFileSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { basename, extname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { onTestFinished } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import type { Random } from '@/testing/seededRandom'
import { startCups } from '../cups/startCups'
import { DEMO_ENV } from '../harness/demonstration'
import type { NativeDialog } from '../harness/nativeDialogs'
import { EXTENSIONS } from '../menus/openGarmentTag'
import { PRINTER } from '../printing/openShop'
import { garments } from '../productData/catalogue'
import { useProductServer } from '../productData/useProductServer'

export type Workplace = Awaited<ReturnType<typeof useWorkplace>>

/** Files, a printer, a desktop and servers of the test's own: no click reaches anything else. */
export async function useWorkplace(brand: keyof typeof EXTENSIONS) {
  const folder = scratchFolder()
  const documents = join(folder, 'documents')
  const extension = EXTENSIONS[brand]
  const sample = new URL(`../../samples/garment-tag.${extension}`, import.meta.url)
  mkdirSync(documents)
  writeFileSync(join(documents, '订单.csv'), '品名,款号,打印数量\n衬衫,CS-1,2\n长裤,,abc\n')
  writeFileSync(join(folder, 'user-dirs.dirs'), `XDG_DESKTOP_DIR="${documents}"\n`)
  writeFileSync(
    join(folder, 'config.json'),
    JSON.stringify({ preferences: { printerName: PRINTER } }),
  )
  const cups = await startCups({ printers: [PRINTER] })
  onTestFinished(cups.stop)
  const env = {
    ...DEMO_ENV,
    CUPS_SERVER: cups.server,
    VELMORA_DATASOURCE_DEV_URL: (await useProductServer(garments(12))).url,
    XDG_CONFIG_HOME: folder,
  }

  /** A path for a project, or with `isFilled` a new copy of the sample. */
  function projectPath(name: string, { isFilled = false } = {}): string {
    const path = join(documents, `${name}.${extension}`)
    if (isFilled) copyFileSync(fileURLToPath(sample), path)
    return path
  }

  /** Any button, any file that the dialog lists, or none. Says what it chose. */
  function answerAtRandom({ kind, options, click, pick }: NativeDialog, random: Random): string {
    if (kind === 'message') {
      const button = random.pick(options.buttons ?? []) ?? ''
      click(button)
      return `"${options.message}": ${button}`
    }
    const listed = options.filters?.flatMap(({ extensions }) => extensions) ?? []
    const files = readdirSync(documents).filter((name) => listed.includes(extname(name).slice(1)))
    const names: Partial<Record<typeof kind, string>> = {
      openFile: random.pick(files),
      saveFile: basename(options.defaultPath ?? '文件'),
      openFolder: '.',
    }
    const name = random.below(4) === 0 ? undefined : names[kind]
    pick(name ? join(documents, name) : null)
    return `${kind}: ${name ?? 'cancel'}`
  }

  return { start: { brand, env, dataFolder: folder }, projectPath, answerAtRandom }
}
