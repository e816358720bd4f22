import { computed, onMounted, shallowRef, type ComputedRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { embeddedFonts, isEmbeddedFontAlias } from '@/config/embeddedFonts'

declare global {
  interface Window {
    /** One record for each face. Not every web engine has it. */
    queryLocalFonts?: () => Promise<readonly { readonly family: string }[]>
  }
}

export interface FontOption {
  readonly label: string
  readonly value: string
}

const FONT_PROBE_SIZE_PX = 12

/** The lead entries, the fonts that ship with the program and, once known, the installed ones. */
export function useFontOptions(
  lead: readonly FontOption[] = [],
): ComputedRef<readonly FontOption[]> {
  const installed = shallowRef<readonly string[]>([])
  onMounted(async () => {
    installed.value = await loadSystemFonts()
  })

  return computed(() => {
    const all = [
      ...lead,
      ...embeddedFonts.map(({ label, family }) => ({ label, value: family })),
      ...installed.value.map((family) => ({ label: family, value: family })),
    ]
    const byValue = new Map<string, FontOption>()
    for (const option of all) if (!byValue.has(option.value)) byValue.set(option.value, option)
    return [...byValue.values()]
  })
}

export async function loadSystemFonts(): Promise<string[]> {
  const families = new Set((await localFontFaces()).map(({ family }) => family))
  const listed = [...families].filter((family) => family !== '' && !isEmbeddedFontAlias(family))
  if (listed.length > 0) return listed
  return appConfig.designerSystemFontCandidates.filter((family) =>
    document.fonts.check(`${FONT_PROBE_SIZE_PX}px "${family}"`),
  )
}

async function localFontFaces() {
  try {
    return (await window.queryLocalFonts?.()) ?? []
  } catch {
    // Refused: the usual fonts are probed instead.
    return []
  }
}
