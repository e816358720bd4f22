import { computed, ref, shallowRef, watch } from 'vue'
import type {
  DatasetSummary,
  DatasetVersionSummary,
  TemplateSummary,
  TemplateVersionSummary,
} from '@contract/index'
import { MAX_DISTRIBUTION_TEMPLATES } from '@/config/cloudLimits'
import { compareNames } from '@/core/cloudRules/listOrder'
import { askCloud } from '@/stores/cloud/cloudCalls'
import { proposedColumn, type PrintedSheet } from './proposedColumn'
import type { VersionChoice, VersionPickerSettings } from './versionChoice'
import { versionList, type VersionList } from './versionList'

type TemplateList = VersionList<TemplateVersionSummary>

interface ExtraRow {
  readonly key: number
  readonly list: TemplateList
}

/** Reads the library at once. A failure is final: whoever wants to try again makes a new picker. */
export function useVersionPicker(settings: VersionPickerSettings) {
  const isLoading = ref(true)
  const hasFailed = ref(false)
  const templates = shallowRef<readonly TemplateSummary[]>([])
  const datasets = shallowRef<readonly DatasetSummary[]>([])
  const fail = () => void (hasFailed.value = true)
  const template = versionList(api.cloud.listTemplateVersions, fail)
  const dataset = versionList(api.cloud.listDatasetVersions, fail)
  const extras = shallowRef<readonly ExtraRow[]>([])
  const qtyColumnKey = ref<string | null>(null)
  const barcodeColumnKey = ref<string | null>(null)
  /** The sheet of the revision before. */
  let publishedSheet: PrintedSheet | undefined
  let lastRowKey = 0

  const freeTemplates = computed(() => templatesFor(null))
  const canAddExtra = computed(
    () => extras.value.length < MAX_DISTRIBUTION_TEMPLATES - 1 && freeTemplates.value.length > 0,
  )
  const choice = computed(buildChoice)

  watch(() => dataset.version, proposeColumns, { flush: 'sync' })
  void open().finally(() => (isLoading.value = false))

  async function open(): Promise<void> {
    const { initial, allowExtraTemplates } = settings
    const [templatesRead, datasetsRead] = await Promise.all([
      askCloud('读取云端模板失败', api.cloud.listTemplates),
      askCloud('读取云端表格资料失败', api.cloud.listDatasets),
    ])
    if (!templatesRead.ok || !datasetsRead.ok) return fail()
    templates.value = activeLibraryItems(templatesRead.value)
    datasets.value = activeLibraryItems(datasetsRead.value)
    await Promise.all([
      template.select(preferredOrFirst(templates.value, initial?.templateId)),
      dataset.select(preferredOrFirst(datasets.value, initial?.datasetId)),
    ])
    if (!allowExtraTemplates) return
    for (const { templateId } of initial?.extraTemplates ?? []) addExtra(templateId)
  }

  function proposeColumns(
    version: DatasetVersionSummary | undefined,
    before: DatasetVersionSummary | undefined,
  ): void {
    const { initial, openSheet } = settings
    const published = dataset.versions.find(({ id }) => id === initial?.datasetVersionId)
    if (initial && published) {
      publishedSheet = { columns: published.columns, printConfig: initial.printConfig }
    }
    const printConfig = {
      qtyColumnKey: qtyColumnKey.value,
      barcodeColumnKey: barcodeColumnKey.value,
    }
    const shownSheet = before && { columns: before.columns, printConfig }
    const sheets = [shownSheet, publishedSheet, openSheet].filter((sheet) => sheet !== undefined)
    const columns = version?.columns ?? []
    qtyColumnKey.value = proposedColumn('qtyColumnKey', sheets, columns)
    barcodeColumnKey.value = proposedColumn('barcodeColumnKey', sheets, columns)
  }

  /** A template stands once at most: a list offers none that another list has. */
  function templatesFor(own: TemplateList | null): TemplateSummary[] {
    const others = [template, ...extras.value.map(({ list }) => list)].filter(
      (list) => list !== own,
    )
    return templates.value.filter(({ id }) => !others.some(({ itemId }) => itemId === id))
  }

  function addExtra(preferredId?: string): void {
    const templateId = preferredOrFirst(freeTemplates.value, preferredId)
    if (templateId === '') return
    const list = versionList(api.cloud.listTemplateVersions, fail)
    void list.select(templateId)
    extras.value = [...extras.value, { key: ++lastRowKey, list }]
  }

  function removeExtra(row: ExtraRow): void {
    // An answer that is still on its way then belongs to nobody.
    void row.list.select('')
    extras.value = extras.value.filter((each) => each !== row)
  }

  function templateRefOf({ itemId, version }: TemplateList) {
    const item = templates.value.find(({ id }) => id === itemId)
    if (!item || !version) return null
    return {
      templateId: item.id,
      templateVersionId: version.id,
      templateName: item.name,
      templateVersionNo: version.versionNo,
    }
  }

  function buildChoice(): VersionChoice | null {
    const primary = templateRefOf(template)
    const datasetItem = datasets.value.find(({ id }) => id === dataset.itemId)
    if (!primary || !template.version || !datasetItem || !dataset.version) return null
    const extraTemplates = extras.value.flatMap(({ list }) => templateRefOf(list) ?? [])
    return {
      extraTemplates,
      incompleteExtras: extraTemplates.length < extras.value.length,
      templateVersionId: primary.templateVersionId,
      templateName: primary.templateName,
      templateVersionNo: primary.templateVersionNo,
      label: { ...template.version.label },
      elementCount: template.version.elementCount,
      datasetVersionId: dataset.version.id,
      datasetName: datasetItem.name,
      datasetVersionNo: dataset.version.versionNo,
      rowCount: dataset.version.rowCount,
      columns: dataset.version.columns.map(({ key, name }) => ({ key, name })),
      qtyColumnKey: qtyColumnKey.value,
      barcodeColumnKey: barcodeColumnKey.value,
    }
  }

  return {
    isLoading,
    hasFailed,
    isEmpty: computed(() => templates.value.length === 0 || datasets.value.length === 0),
    datasets,
    template,
    dataset,
    extras,
    qtyColumnKey,
    barcodeColumnKey,
    canAddExtra,
    choice,
    templatesFor,
    addExtra,
    removeExtra,
  }
}

function activeLibraryItems<Item extends TemplateSummary | DatasetSummary>(items: Item[]): Item[] {
  return items
    .filter(({ archivedAt, currentVersionNo }) => archivedAt === null && currentVersionNo > 0)
    .toSorted(compareNames)
}

function preferredOrFirst(items: readonly { id: string }[], preferredId?: string): string {
  return (items.find(({ id }) => id === preferredId) ?? items[0])?.id ?? ''
}
