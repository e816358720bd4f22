/*
 * Reads, adds and changes print points, one request at a time. What `load` reads fills the list,
 * and `createPoint` and `update` put the record from their answer into it, so no second reading is
 * needed. All three go through `run`, which keeps the one error line and the busy marks, and each
 * gives up at once while a mark is set.
 */
import { computed, ref, shallowRef } from 'vue'
import { ok } from '@bridge/cloud/cloudResult'
import type { CreatePrintPointRequest, PrintPoint } from '@contract/index'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import { cloudErrorText } from '@/utils/errorMessages'
import { accountActionTexts } from '../accountActionTexts'
import { createOnce } from '../createOnce'
import { useRequests } from '../useRequests'

type PrintPointRight = 'allowQtyEdit' | 'allowExport'

/** The list takes the records that the answers bring. */
export function usePrintPoints(isShown: () => boolean) {
  const { error, busy, isOpen, run } = useRequests('INTERNAL_ERROR', isShown, (code) =>
    cloudErrorText(code, 'sync'),
  )
  /** Null until they have been read. */
  const points = shallowRef<readonly PrintPoint[] | null>(null)
  const name = ref('')
  const isBusy = computed(() => busy.size > 0)
  /** The next visit reads the list anew. */
  const isWanted = () => isOpen() && isShown()

  async function load(): Promise<void> {
    // The answer on its way brings its record, which a list read before it would lack.
    if (isBusy.value) return
    await run('load', api.cloud.team.listPrintPoints, (loaded) => (points.value = loaded), isWanted)
  }

  async function createPoint(): Promise<void> {
    if (isBusy.value) return
    const request = { name: name.value.trim() }
    // A name of blanks alone ends here, before a mark is set or a request sent.
    if (!request.name) return void (error.value = scene.cloud.printPoint.nameRequired)
    await run(
      'create',
      () =>
        createOnce(
          () => findJoined(request),
          () => api.cloud.team.createPrintPoint(request),
        ),
      (saved) => {
        // Emptied only if the field still holds the name that was sent: what was typed meanwhile
        // stays.
        if (name.value.trim() === request.name) name.value = ''
        // A list that was never read counts as empty, so it then holds the new record alone.
        keep([...(points.value ?? []), saved])
      },
    )
  }

  // Looks in a fresh list for a point of the wanted name whose id the shown list lacks. If A with
  // id 1 is shown, only an A with another id is found. Before the first reading no id is known, so
  // the first point of that name matches.
  async function findJoined({ name: wanted }: CreatePrintPointRequest) {
    const present = await api.cloud.team.listPrintPoints()
    const known = new Set(points.value?.map(({ id }) => id))
    return present.ok
      ? ok(present.value.find((each) => each.name === wanted && !known.has(each.id)))
      : present
  }

  async function update(point: PrintPoint, right: PrintPointRight, isOn: boolean): Promise<void> {
    // A right that already stands as wanted sends nothing.
    if (isBusy.value || point[right] === isOn) return
    await run(
      point.id,
      () => api.cloud.team.updatePrintPoint(point.id, { [right]: isOn }),
      (saved) => keep((points.value ?? []).map((other) => (other.id === point.id ? saved : other))),
    )
  }

  function keep(saved: PrintPoint[]): void {
    points.value = saved
    toast.success(accountActionTexts.toast.pointSaved)
  }

  return { points, name, error, busy, isBusy, load, createPoint, update }
}
