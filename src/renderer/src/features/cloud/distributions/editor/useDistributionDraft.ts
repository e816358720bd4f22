import { computed, reactive, ref, shallowRef } from 'vue'
import type { DistributionDetail, PrintPoint } from '@contract/index'
import { MAX_PUBLISHED_NAME_LENGTH } from '@/config/cloudLimits'
import { scene } from '@/config/scene'
import { printConfigText } from '@/core/cloudRules/printConfigText'
import type { RecipientSelection } from '@/core/cloudRules/recipients'
import { cutText } from '@/core/cutText'
import {
  orderedTemplateSelection,
  templateSelectionProblem,
} from '@/core/cloudRules/templateSelection'
import { distributionActions } from '@/stores/cloud/distributionActions'
import { useCloud } from '@/stores/cloud/useCloud'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import {
  contentSourceAllowed,
  defaultContentSource,
  printConfigForDataset,
  projectNameOf,
} from '../../content/contentSource'
import { multiTemplateTexts } from '../../content/contentTexts'
import type { VersionChoice } from '../../content/versionChoice'

export type DistributionDraft = ReturnType<typeof useDistributionDraft>

const texts = scene.cloud.distributions.editor

/** What the editor's form holds: a new distribution, or with `detail` that one's next revision. */
export function useDistributionDraft(detail: DistributionDetail | null) {
  const cloud = useCloud()
  const project = useProjectStore()
  const sheet = useSheetStore()
  const firstName = detail?.name ?? cutText(projectNameOf(project), MAX_PUBLISHED_NAME_LENGTH)
  const name = ref(firstName)
  const source = ref(defaultContentSource(cloud.state))
  const tickedIds = ref(new Set(project.templates.map(({ id }) => id)))
  const versionChoice = shallowRef<VersionChoice | null>(null)
  const note = ref('')
  const selection = shallowRef<RecipientSelection>(new Map())
  /** Null while they are awaited. A revision keeps its recipients and needs none. */
  const points = shallowRef<readonly PrintPoint[] | null>(detail ? [] : null)
  /** Why they cannot be read. */
  const pointsError = ref('')

  const isSourceAllowed = computed(() => contentSourceAllowed(cloud.state, source.value))
  const tickedTemplates = computed(() =>
    orderedTemplateSelection(project.templates, tickedIds.value),
  )
  const printConfigLine = computed(() => {
    if (source.value === 'project') return configLine(sheet.printConfig, sheet.columns)
    const choice = versionChoice.value
    return choice ? configLine(printConfigForDataset(choice), choice.columns) : ''
  })

  /** Why the form cannot go on; empty when it can. */
  function problem(): string {
    if (!detail && name.value.trim() === '') return texts.nameRequired
    const ofContent = source.value === 'project' ? projectProblem() : versionsProblem()
    return ofContent || (!detail && selection.value.size === 0 ? texts.chooseRecipients : '')
  }

  /** What the user has written or ticked; a source and its versions are soon chosen again. */
  function isChanged(): boolean {
    return (
      name.value !== firstName ||
      note.value !== '' ||
      selection.value.size > 0 ||
      tickedIds.value.size !== project.templates.length
    )
  }

  function projectProblem(): string {
    if (!isSourceAllowed.value) return texts.packFailed
    const found = templateSelectionProblem(project.templates, tickedIds.value)
    if (found?.kind === 'none') return multiTemplateTexts.noTemplateChosen
    if (found?.kind === 'tooMany') return multiTemplateTexts.tooManyTemplates(found.max)
    if (found) return multiTemplateTexts.duplicateTemplateNames(found.name)
    return sheet.totalRows === 0 ? texts.projectEmpty : ''
  }

  function versionsProblem(): string {
    if (!isSourceAllowed.value || !versionChoice.value) return texts.chooseVersions
    return versionChoice.value.incompleteExtras ? multiTemplateTexts.chooseExtraVersion : ''
  }

  return reactive({
    detail: shallowRef(detail),
    name,
    source,
    tickedIds,
    versionChoice,
    note,
    selection,
    points,
    pointsError,
    isSourceAllowed,
    tickedTemplates,
    printConfigLine,
    canSetLimits: computed(() => distributionActions(cloud.state, detail).setLimits),
    problem,
    isChanged,
  })
}

function configLine(
  config: Parameters<typeof printConfigText>[0],
  columns: readonly { key: string; name: string }[],
): string {
  return printConfigText(config, (key) => {
    const name = columns.find((column) => column.key === key)?.name
    return name ? `${key}（${name}）` : key
  })
}
