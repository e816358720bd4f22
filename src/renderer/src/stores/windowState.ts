import { computed, ref } from 'vue'
import { scene } from '@/config/scene'

const version = ref('')
const buildDate = ref('')
let loading: Promise<void> | null = null

const buildDateText = computed(() => toDatePart(buildDate.value) || scene.about.buildDateUnknown)
const titleHint = computed(() =>
  version.value === ''
    ? ''
    : scene.about.titleHint(scene.appTitle, version.value, buildDateText.value),
)

/** The program's version, asked for once per page. */
export function useWindowState() {
  return { version, buildDateText, titleHint, load }
}

function load(): Promise<void> {
  loading ??= readVersion()
  return loading
}

async function readVersion(): Promise<void> {
  try {
    const info = await api.system.getAppVersion()
    version.value = info.version
    buildDate.value = info.buildDate
  } catch {
    // The texts stay empty, which the screens show as unknown.
  }
}

function toDatePart(text: string): string {
  const trimmed = text.trim()
  return /^\d{4}-\d{2}-\d{2}/.exec(trimmed)?.[0] ?? trimmed
}
