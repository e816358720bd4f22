/*
 * Loads the presets with the definitions and print points that their editor needs, and keeps the
 * list current after a save or a deletion. Both changes go through reportChange, which replaces
 * the presets locally instead of loading them again, tells the user and the owner, and refreshes
 * the session's state. The request helpers are handed on with the rest, so the editor shares one
 * error and one set of busy keys with the list.
 */
import { shallowRef } from 'vue'
import type { PermissionDefinition, PermissionPresetSummary, PrintPointRef } from '@contract/index'
import { toast } from '@/controls/toasts/toasts'
import { useCloud } from '@/stores/cloud/useCloud'
import { accountActionTexts } from '../accountActionTexts'
import { presetCanDelete } from '../rights/presetRules'
import { useRequests } from '../useRequests'

export type Presets = ReturnType<typeof usePresets>

interface PresetLists {
  readonly definitions: readonly PermissionDefinition[]
  readonly presets: readonly PermissionPresetSummary[]
  readonly points: readonly PrintPointRef[]
}

/** The team's presets, what their editor needs, and their deletion. */
export function usePresets(onChanged: () => void) {
  const cloud = useCloud()
  const requests = useRequests('NETWORK_OFFLINE')
  const { busy, isOpen, run } = requests
  const lists = shallowRef<PresetLists>({ definitions: [], presets: [], points: [] })
  const deleteCandidate = shallowRef<PermissionPresetSummary | null>(null)

  function load(): Promise<void> {
    return run('load', fetchLists, (loaded) => (lists.value = loaded), isOpen)
  }

  async function deletePreset(): Promise<void> {
    const preset = deleteCandidate.value
    // Nothing is sent without a candidate, while another write runs, or for a preset that the
    // rules do not let go.
    if (busy.has('write') || !preset || !presetCanDelete(preset)) return
    await run(
      'write',
      () => api.cloud.permissions.deletePreset(preset.id),
      () => {
        // Another preset may have been picked for deletion meanwhile; that choice stays.
        if (deleteCandidate.value === preset) deleteCandidate.value = null
        // The list is read after the answer, so changes made to it in the meantime are kept.
        const others = lists.value.presets.filter(({ id }) => id !== preset.id)
        reportChange(others, accountActionTexts.toast.presetDeleted(preset.name))
      },
    )
  }

  function keepSaved(saved: PermissionPresetSummary): void {
    const { presets } = lists.value
    const index = presets.findIndex(({ id }) => id === saved.id)
    // An unknown id is appended, as after creating or copying; a known one is replaced in its
    // place. With presets A, B, C a saved B gives index 1 and the order stays. Both ways make a
    // new array.
    reportChange(
      index < 0 ? [...presets, saved] : presets.with(index, saved),
      accountActionTexts.toast.presetSaved(saved.name),
    )
  }

  function reportChange(presets: PermissionPresetSummary[], doneText: string): void {
    lists.value = { ...lists.value, presets }
    toast.success(doneText)
    onChanged()
    // The preset may be that of whoever is signed in.
    void cloud.refreshState()
  }

  return { ...requests, lists, deleteCandidate, load, deletePreset, keepSaved }
}

async function fetchLists() {
  const { permissions, team } = api.cloud
  const [definitions, presets, points] = await Promise.all([
    permissions.listDefinitions(),
    permissions.listPresets(),
    team.listPrintPoints(),
  ])
  // Definitions and presets are both needed, so either failure ends the load and the former lists
  // remain.
  if (!definitions.ok) return definitions
  if (!presets.ok) return presets
  // The right to manage presets does not bring that to see print points, which only scopes need.
  if (!points.ok && points.code !== 'FORBIDDEN') return points
  // When print points are forbidden their list is empty and the rest loads as usual. Otherwise
  // only id and name are kept of each.
  const value: PresetLists = {
    definitions: definitions.value,
    presets: presets.value,
    points: points.ok ? points.value.map(({ id, name }) => ({ id, name })) : [],
  }
  return { ok: true as const, value }
}
