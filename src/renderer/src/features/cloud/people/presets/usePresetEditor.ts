/*
 * Runs the form in which a preset is viewed, created, copied or edited. Opening sets the purpose
 * and fills the fields from it; submit checks them and picks the request by mode. Creating and
 * copying write at once, while an edit takes two submits: the first fetches the impact, the second
 * updates. A successful write goes to keepSaved, which puts the preset into the list.
 */
import { shallowRef } from 'vue'
import type {
  CreatePermissionPresetRequest,
  PermissionPresetImpact,
  PermissionPresetSummary,
} from '@contract/index'
import { scene } from '@/config/scene'
import { dataScopeInput, selectedScopeIsValid } from '../rights/dataScopes'
import { proposedCopyName } from '../rights/presetRules'
import { usePreview } from '../usePreview'
import type { Presets } from './usePresets'

export type PresetFields = Required<CreatePermissionPresetRequest>

export type EditorPurpose =
  | { readonly mode: 'create' }
  | { readonly mode: 'view' | 'copy' | 'edit'; readonly source: PermissionPresetSummary }

type Saving = Pick<Presets, 'error' | 'busy' | 'run' | 'keepSaved'>
type Finish = (saved: PermissionPresetSummary) => void

const { presets: texts, employees } = scene.cloud.permissions
/**
 * Shared by every new draft, which works because edit replaces the fields object and does not
 * change it.
 */
const NEW_PRESET: PresetFields = {
  name: '',
  description: '',
  codes: [],
  defaultScope: { mode: 'all' },
}

/** An edit is saved only after the service has shown whom it concerns. */
export function usePresetEditor({ error, busy, run, keepSaved }: Saving) {
  const { permissions } = api.cloud
  const purpose = shallowRef<EditorPurpose | null>(null)
  const fields = shallowRef(NEW_PRESET)
  const impact = usePreview<PermissionPresetImpact>()

  function open(next: EditorPurpose): void {
    purpose.value = next
    fields.value = firstFieldsOf(next)
    impact.withdraw()
    error.value = ''
  }

  function isChanged(): boolean {
    if (!purpose.value) return false
    // Fields are compared as text with those the purpose started from, so typing a change and
    // taking it back counts as unchanged.
    return JSON.stringify(fields.value) !== JSON.stringify(firstFieldsOf(purpose.value))
  }

  function close(): void {
    purpose.value = null
    impact.withdraw()
  }

  function edit(change: Partial<PresetFields>): void {
    fields.value = { ...fields.value, ...change }
    // Name and description concern no member.
    if (change.codes || change.defaultScope) impact.withdraw()
  }

  async function submit(): Promise<void> {
    const current = purpose.value
    // The key "write" is shared with deletion, so saving and deleting cannot overlap.
    if (busy.has('write') || !current || current.mode === 'view') return
    // Bound to the purpose before anything is sent, since the purpose may be another by the time
    // the answer comes.
    const finish = finishOf(current)
    const { name, description, ...rights } = fields.value
    const request = { name: name.trim(), description: description.trim(), ...rights }
    if (!request.name) return void (error.value = texts.nameRequired)
    // A copy sends only its name, and shows no scope that could be mended.
    if (current.mode === 'copy')
      return run('write', () => permissions.copyPreset(current.source.id, request.name), finish)
    if (!selectedScopeIsValid(request.defaultScope))
      return void (error.value = employees.scopeRequired)
    if (current.mode === 'create')
      return run('write', () => permissions.createPreset(request), finish)
    await previewOrUpdate(current.source, request, finish)
  }

  function previewOrUpdate(
    { id, version }: PermissionPresetSummary,
    changed: PresetFields,
    finish: Finish,
  ) {
    // The version is that of the preset as it was opened, so the service can tell whether it has
    // changed since.
    const request = { expectedVersion: version, ...changed }
    if (impact.answer.value) {
      const update = () => permissions.updatePreset(id, request)
      return run('write', update, ({ preset }) => finish(preset))
    }
    const preview = () => permissions.previewPresetUpdate(id, request)
    // The ticket is drawn at sending, so an impact that was withdrawn while on its way can be told
    // from a current one.
    return run('write', preview, (answer) => (impact.answer.value = answer), impact.ticket())
  }

  /** Before the answer comes the user may have gone on to another preset. */
  function finishOf(sent: EditorPurpose): Finish {
    return (saved) => {
      // Compared by identity: a second creation begun meanwhile looks the same but stays open. The
      // saved preset is kept either way.
      if (purpose.value === sent) close()
      keepSaved(saved)
    }
  }

  return { purpose, fields, impact: impact.answer, isChanged, open, close, edit, submit }
}

/**
 * Only a copy gets a new name proposed; viewing and editing start from the source's own.
 */
function firstFieldsOf(purpose: EditorPurpose): PresetFields {
  if (purpose.mode === 'create') return NEW_PRESET
  const { name, description, codes, defaultScope } = purpose.source
  return {
    name: purpose.mode === 'copy' ? proposedCopyName(name) : name,
    description,
    codes,
    defaultScope: dataScopeInput(defaultScope),
  }
}
