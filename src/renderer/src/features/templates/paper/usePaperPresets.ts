import { computed, ref, watch } from 'vue'
import { appConfig } from '@/config/appConfig'
import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import { isValidLabelPreset, type LabelSize } from '@/core/document/labelPresets'
import { roundMm } from '@/core/units'
import { useSettingsStore } from '@/stores/settings/settingsStore'

interface PresetEntry {
  readonly value: string
  readonly label: string
  readonly size?: LabelSize
}

const texts = scene.paperDialog
const { builtinPresetName, userPresetOption } = scene.newProjectDialog
const { defaultWidthMm, defaultHeightMm } = appConfig.labelSize

const CUSTOM: PresetEntry = { value: 'custom', label: texts.presetCustomName }
const BUILTIN: PresetEntry = {
  value: 'builtin',
  label: builtinPresetName,
  size: { width: defaultWidthMm, height: defaultHeightMm },
}
const userKey = (index: number) => `user:${index}`

/** The list of label sizes beside the edited one: choosing from it, adding to it, deleting. */
export function usePaperPresets(size: () => LabelSize, applySize: (size: LabelSize) => void) {
  const settings = useSettingsStore()
  const selectedKey = ref(CUSTOM.value)
  const notice = ref<{ tone: 'info' | 'danger'; text: string } | null>(null)
  /** A second click must not delete the preset that has moved up, nor save one twice. */
  let isWriting = false

  const entries = computed<PresetEntry[]>(() => [
    CUSTOM,
    BUILTIN,
    ...settings.labelPresets.map((preset, index) => ({
      value: userKey(index),
      label: userPresetOption(preset.name, preset.width, preset.height),
      size: preset,
    })),
  ])
  const selectedSize = computed(
    () => entries.value.find(({ value }) => value === selectedKey.value)?.size,
  )
  const userIndex = computed(() =>
    settings.labelPresets.findIndex((_, index) => userKey(index) === selectedKey.value),
  )

  function choose(key: string): void {
    selectedKey.value = key
    notice.value = null
    const chosen = selectedSize.value
    if (chosen) applySize({ width: roundMm(chosen.width), height: roundMm(chosen.height) })
  }

  watch([() => size().width, () => size().height], ([width, height]) => {
    const chosen = selectedSize.value
    const isLeft = chosen && (chosen.width !== width || chosen.height !== height)
    if (isLeft) selectedKey.value = CUSTOM.value
  })

  /** Whether the size is a preset now. */
  async function save(name: string): Promise<boolean> {
    if (isWriting) return false
    const { width, height } = size()
    // The store would answer this like an empty name.
    if (!isValidLabelPreset({ width, height })) {
      return refuse(texts.widthTooLarge(printRules.maxLabelWidthMm))
    }
    const result = await whileWriting(settings.saveLabelPreset(name, width, height))
    if (result === 'emptyName') return refuse(texts.presetNameRequired)
    if (result === 'duplicate') return refuse(texts.presetNameDuplicate(name.trim()))
    if (result === 'writeFailed') return refuse(texts.presetSaveFailed)
    selectedKey.value = userKey(settings.labelPresets.length - 1)
    notice.value = { tone: 'info', text: texts.presetSaved(name.trim()) }
    return true
  }

  async function remove(): Promise<boolean> {
    const preset = settings.labelPresets[userIndex.value]
    if (!preset || isWriting) return false
    const isDeleted = await whileWriting(settings.deleteLabelPreset(userIndex.value))
    if (!isDeleted) return refuse(texts.presetDeleteFailed)
    selectedKey.value = CUSTOM.value
    notice.value = { tone: 'info', text: texts.presetDeleted(preset.name) }
    return true
  }

  function whileWriting<Result>(writing: Promise<Result>): Promise<Result> {
    isWriting = true
    return writing.finally(() => (isWriting = false))
  }

  function refuse(text: string): false {
    notice.value = { tone: 'danger', text }
    return false
  }

  return {
    entries,
    selectedKey,
    notice,
    isBuiltin: computed(() => selectedKey.value === BUILTIN.value),
    canDelete: computed(() => userIndex.value >= 0),
    choose,
    save,
    remove,
  }
}
