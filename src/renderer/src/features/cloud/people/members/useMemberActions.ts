/*
 * Turns the choices in a member's row into requests to the team service: role, print point,
 * status, password reset and devices. Most pass through confirmFirst, which checks the right and
 * that nothing else is running, then parks the action until the user agrees. The action runs
 * through the tab, which supplies the busy keys and the error, and most successes end in finish,
 * which reports them and refreshes the lists. Listing devices changes nothing and needs no
 * confirmation.
 */
import { shallowRef, watch } from 'vue'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { Device, UpdateUserRequest, UserSummary } from '@contract/index'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import { useCloud } from '@/stores/cloud/useCloud'
import { useLeave } from '../../parts/unsavedForms'
import { accountActionTexts as texts, type ConfirmationMessage } from '../accountActionTexts'
import { useAccountConfirmation } from './useAccountConfirmation'
import type { MemberGates, MemberTab } from './useMemberTab'

const { identities, pointRequired } = scene.cloud.permissions.employees

/** What a member's row offers. One runs at a time, and each write waits for a confirmation. */
export function useMemberActions(tab: MemberTab) {
  const { team } = api.cloud
  const cloud = useCloud()
  const leave = useLeave()
  const confirmation = useAccountConfirmation()
  // A question asked while one user was signed in must not be answered under another.
  watch(() => cloud.session?.user.id, confirmation.cancel)
  const openDevices = shallowRef<{ userId: string; devices: readonly Device[] } | null>(null)

  const mayStart = (gate: keyof MemberGates) => tab.busy.size === 0 && tab.gates.value[gate]

  function confirmFirst(
    gate: keyof MemberGates,
    message: ConfirmationMessage,
    action: () => Promise<void>,
  ): void {
    if (!mayStart(gate)) return
    confirmation.request(message, async () => {
      // Another request may have begun while the question was open; then the confirmed action is
      // dropped.
      if (tab.busy.size === 0) await action()
    })
  }

  function finish(doneText: string): Promise<void> {
    toast.success(doneText)
    return tab.refreshAfterChange()
  }

  // The member's id is the busy key, which ties the running request to his row.
  function write(user: UserSummary, send: () => Promise<CloudResult<unknown>>, doneText: string) {
    return tab.run(user.id, send, () => finish(doneText))
  }

  function updateUser(user: UserSummary, request: UpdateUserRequest, doneText: string) {
    return write(user, () => team.updateUser(user.id, request), doneText)
  }

  function updateRole(user: UserSummary, role: string): void {
    // The role comes in as any string. The right is checked here already, so that a missing print
    // point is not reported where no change could start.
    if ((role !== 'admin' && role !== 'designer' && role !== 'printer') || !mayStart('edit')) return
    const point = role === 'printer' ? pointOfNewPrinter(user) : undefined
    if (role === 'printer' && !point) return void (tab.error.value = pointRequired)
    // Only a printer keeps a print point; for the other two roles null is sent.
    const request = { role, printPointId: point?.id ?? null } as const
    const message = texts.role(user.displayName, identities[role], point?.name)
    confirmFirst('edit', message, () =>
      updateUser(user, request, texts.toast.roleChanged(user.displayName, identities[role])),
    )
  }

  // A member without a point gets the first one listed, or none if the list is empty. One whose
  // point is not in the list keeps it: the id is sent on unchanged, with an empty name if none is
  // known.
  function pointOfNewPrinter({ printPointId, printPointName }: UserSummary) {
    const { points } = tab.lists.value
    if (printPointId === null) return points[0]
    return (
      points.find(({ id }) => id === printPointId) ?? {
        id: printPointId,
        name: printPointName ?? '',
      }
    )
  }

  function updatePoint(user: UserSummary, printPointId: string): void {
    const point = tab.lists.value.points.find(({ id }) => id === printPointId)
    if (!point) return
    confirmFirst('edit', texts.point(user.displayName, point.name), () =>
      updateUser(user, { printPointId }, texts.toast.pointChanged(user.displayName, point.name)),
    )
  }

  function confirmStatus(user: UserSummary): void {
    // Any status but active leads to enabling. Message, new status and closing text are chosen
    // together so that they cannot disagree.
    const [message, status, doneText] =
      user.status === 'active'
        ? ([texts.disable, 'disabled', texts.toast.disabled] as const)
        : ([texts.enable, 'active', texts.toast.enabled] as const)
    confirmFirst('status', message(user.displayName), () =>
      write(user, () => team.setUserStatus(user.id, status), doneText(user.displayName)),
    )
  }

  const isSelf = ({ id }: UserSummary) => id === cloud.session?.user.id

  function confirmReset(user: UserSummary): void {
    // Whoever reset his own and missed the answer would have locked himself out.
    if (isSelf(user)) return leave(() => cloud.handleMenuAction('cloudChangePassword'))
    confirmFirst('reset', texts.reset(user.displayName), () => resetPassword(user))
  }

  function resetPassword({ id, loginName, displayName }: UserSummary): Promise<void> {
    return tab.run(
      id,
      () => team.resetPassword(id),
      ({ tempPassword }) => {
        // The password goes to the shared holder and not into this tab's own state, for the host
        // may outlive the tab. No list is reloaded after a reset.
        tab.tempPassword.value = { intro: texts.resetIntro(loginName), password: tempPassword }
        toast.success(texts.toast.passwordReset(displayName))
      },
    )
  }

  async function toggleDevices({ id: userId }: UserSummary): Promise<void> {
    // Closing comes before the check, so an open list can be closed even while a request runs.
    if (openDevices.value?.userId === userId) return void (openDevices.value = null)
    if (!mayStart('unbind')) return
    await tab.run(
      userId,
      () => team.listDevices(userId),
      (devices) => (openDevices.value = { userId, devices }),
      tab.isOpen,
    )
  }

  function confirmUnbind(user: UserSummary, device: Device): void {
    // The device in use cannot be unbound from here.
    if (device.isCurrent) return
    confirmFirst('unbind', texts.unbind(user.displayName, device.name), () => unbind(user, device))
  }

  function unbind(user: UserSummary, device: Device): Promise<void> {
    return tab.run(
      device.id,
      () => team.unbindDevice(user.id, device.id),
      () => {
        // The open list is read only now, for it may have been closed or belong to another member
        // since. Closed stays closed, and a list without this device keeps its entries.
        const open = openDevices.value
        if (open)
          openDevices.value = {
            ...open,
            devices: open.devices.filter(({ id }) => id !== device.id),
          }
        return finish(texts.toast.unbound(device.name))
      },
    )
  }

  return {
    confirmation,
    openDevices,
    isSelf,
    updateRole,
    updatePoint,
    confirmStatus,
    confirmReset,
    toggleDevices,
    confirmUnbind,
  }
}
