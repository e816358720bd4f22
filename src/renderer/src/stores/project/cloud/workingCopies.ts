/*
 * Builds the functions that open, switch and refresh working copies, and hands them the services
 * they share. The order of construction follows their needs: fetching and showing come first, the
 * shared opening is built on both, and the revision switch receives that finished opening.
 */
import type { LeaveProject } from '../leaving'
import type { ProjectContext } from '../projectContext'
import type { recovery } from '../recovery'
import type { Saving } from '../saving'
import type { showing } from '../applyProject'
import { cloudOpening } from './cloudOpening'
import { receivedFileOpening } from './receivedFileOpening'
import { revisionSwitch } from './revisionSwitch'
import { sharedShowing } from './sharedCopy'
import { sharedOpening } from './sharedOpening'
import { taskOpening } from './taskOpening'

type WorkingCopyServices = ReturnType<typeof showing> &
  ReturnType<typeof recovery> &
  Pick<Saving, 'save' | 'saveAs'> & { readonly leaveProject: LeaveProject }

/** Cloud content is printed from copies on this computer, which are saved like any project. */
export function workingCopies(context: ProjectContext, projectServices: WorkingCopyServices) {
  // These are the objects of the shared context, and sharedShowing writes to the same ones. The
  // actions passed on below therefore work with what an opening has left there.
  const { status, baseline, desktopNotice } = context.cloud
  const services = {
    ...projectServices,
    openFromCloud: cloudOpening(context, projectServices.leaveProject),
    applyOpenedShared: sharedShowing(context, projectServices),
  }
  // One function serves both as an action and as the last step of a revision switch.
  const openCloudDistribution = sharedOpening(services)
  // None of them throws.
  const actions = {
    openCloudTask: taskOpening(context, services),
    openCloudDistribution,
    ...revisionSwitch(context, { ...services, openCloudDistribution }),
    refreshSharedTemplate: status.refreshSharedTemplate,
    sharedHasPendingChanges: baseline.sharedHasPendingChanges,
    acknowledgeDesktopUpdate: desktopNotice.acknowledgeDesktopUpdate,
  }
  return { actions, openReceivedDesktopFile: receivedFileOpening(context, services) }
}
