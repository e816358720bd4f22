import { computed, ref, shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import { readNumber } from '@/controls/numberField'
import { LABEL_PRESETS_KEY, parseLabelPresets, type LabelSize } from '@/core/document/labelPresets'
import { roundDecimals } from '@/core/units'

interface SizeOption extends LabelSize {
  readonly text: string
}

/** Chosen when the fields show no listed size. */
const CUSTOM_KEY = 'custom'

const texts = scene.newProjectDialog
const { minMm, maxHeightMm, defaultWidthMm, defaultHeightMm } = appConfig.labelSize
const { maxLabelWidthMm } = printRules
const builtinOption: SizeOption = {
  text: texts.builtinPresetName,
  width: defaultWidthMm,
  height: defaultHeightMm,
}

/** The label size being chosen for a new project, from a list or typed in. */
export function useLabelSizeDraft() {
  const options = shallowRef([builtinOption])
  const selectedKey = ref('0')
  const widthText = ref(String(builtinOption.width))
  const heightText = ref(String(builtinOption.height))

  const listedOptions = computed(() => [
    ...options.value.map(({ text }, index) => ({ label: text, value: String(index) })),
    { label: texts.customPresetName, value: CUSTOM_KEY },
  ])
  const width = computed(() => readLength(widthText.value))
  const height = computed(() => readLength(heightText.value))
  const problems = computed(() => ({
    isSizeInvalid: width.value === null || height.value === null,
    isWidthTooLarge: (width.value ?? 0) > maxLabelWidthMm,
    isHeightOutOfRange: (height.value ?? 0) > maxHeightMm,
  }))
  /** Null as long as no label of this size can be made. */
  const size = computed<LabelSize | null>(() => {
    const isRefused = Object.values(problems.value).includes(true)
    if (isRefused || width.value === null || height.value === null) return null
    return { width: roundDecimals(width.value, 1), height: roundDecimals(height.value, 1) }
  })

  async function loadPresets() {
    // Without the user's own sizes the dialog still offers the built-in one.
    const stored = await api.store.get(LABEL_PRESETS_KEY).catch(() => null)
    const presets = parseLabelPresets(stored).map((preset) => ({
      ...preset,
      text: texts.userPresetOption(preset.name, preset.width, preset.height),
    }))
    options.value = [builtinOption, ...presets]
  }

  function choose(key: string) {
    selectedKey.value = key
    const option = options.value[Number(key)]
    if (!option) return
    widthText.value = String(option.width)
    heightText.value = String(option.height)
  }

  function typeWidth(text: string) {
    widthText.value = text
    followFields()
  }

  function typeHeight(text: string) {
    heightText.value = text
    followFields()
  }

  function followFields() {
    const index = options.value.findIndex(
      (option) => option.width === width.value && option.height === height.value,
    )
    selectedKey.value = index < 0 ? CUSTOM_KEY : String(index)
  }

  return {
    listedOptions,
    selectedKey,
    widthText,
    heightText,
    width,
    height,
    problems,
    size,
    loadPresets,
    choose,
    typeWidth,
    typeHeight,
  }
}

function readLength(text: string): number | null {
  const value = readNumber(text)
  return value === null || value < minMm ? null : value
}
