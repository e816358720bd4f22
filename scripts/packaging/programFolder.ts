import { copyFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { BrandConfig } from '@brands/brandConfig'
import { buildBrand } from '../build.mjs'
import { copyKoffiForWindows } from '../windows/binaries.mjs'
import { brandFile } from './brandFiles'
import { FIRST_PLACE, wholeMark, writeWindowsExecutable } from './executable'
import { collectLicences } from './licences'

export interface BuildFacts {
  version: string
  /** In place of the brand's own. */
  feedUrl?: string
}

/** Fills a folder with the program as it stands on a user's Windows. */
export async function layOutProgram(brand: BrandConfig, folder: string, facts: BuildFacts) {
  const app = await buildApp(brand, folder, facts)
  copyKoffiForWindows(app)
  copyFileSync(brandFile(brand.icons.projectFile), join(app, 'project-file.ico'))
  copyFileSync(brandFile(brand.icons.templateFile), join(app, 'template-file.ico'))
  writeFileSync(join(folder, 'LICENSES.txt'), collectLicences())
  writeWindowsExecutable(join(folder, `${brand.executableName}.exe`), brand, facts.version)
}

/** Answers the folder with the program's own code, which the executable beside it starts. */
export async function buildApp(brand: BrandConfig, folder: string, facts: BuildFacts) {
  const app = join(folder, FIRST_PLACE)
  await buildBrand(brand.id, {
    out: app,
    isPackaged: true,
    version: facts.version,
    feedUrl: facts.feedUrl,
  })
  rmSync(join(app, 'built'))
  writeFileSync(join(app, 'package.json'), JSON.stringify({ type: 'module' }))
  writeFileSync(join(app, wholeMark(facts.version)), '')
  return app
}
