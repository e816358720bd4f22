import { fileAddress } from '@shell/fileAddress'

/** The page that all windows load: a file, or in development the address of a server. */
export interface ProgramPage {
  file: string
  developmentServer: string | null
}

export function pageSource({ file, developmentServer }: ProgramPage, fragment?: string) {
  if (developmentServer === null) return { file, fragment }
  return { address: fragment ? `${developmentServer}#${fragment}` : developmentServer }
}

/** A page may move within itself; anything else would put foreign content next to `api`. */
export function navigationAllowed(target: string, page: ProgramPage): boolean {
  if (!URL.canParse(target)) return false
  const url = new URL(target)
  const { developmentServer } = page
  if (developmentServer !== null && url.origin === new URL(developmentServer).origin) return true
  url.hash = ''
  return url.href === fileAddress(page.file)
}
