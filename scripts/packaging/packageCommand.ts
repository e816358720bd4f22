import { statSync } from 'node:fs'
import { relative } from 'node:path'
import { brand } from '@brands/registry'
import { httpsOrigin } from '@main/services/cloud/http/cloudConfig'
import { VERSION } from '../build.mjs'
import { sourcePath } from './brandFiles'
import { cloudAddressOf, makeRelease, UnfitRelease } from './makeRelease'

export async function runPackageCommand(): Promise<void> {
  console.log(`Packaging ${brand.id} ${VERSION} …`)
  try {
    const files = await makeRelease(brand, {
      folder: sourcePath(`out/release/${brand.id}`),
      version: VERSION,
      feedUrl: process.env.VELMORA_UPDATE_FEED_URL,
      compression: 'smallest',
    })
    for (const file of Object.values(files)) {
      console.log(`${relative('', file)}  ${(statSync(file).size / 2 ** 20).toFixed(1)} MB`)
    }
    const service = httpsOrigin(cloudAddressOf(brand))
    console.log(`Cloud service: ${service ?? 'none (VELMORA_PRODUCTION_API_URL names one)'}`)
  } catch (error) {
    if (!(error instanceof UnfitRelease)) throw error
    console.error(error.message)
    process.exitCode = 1
  }
}
