import {
  defineAsyncComponent,
  defineComponent,
  h,
  onBeforeUnmount,
  onScopeDispose,
  ref,
  shallowReactive,
  watchPostEffect,
  withDirectives,
  type AsyncComponentLoader,
  type Component,
  type Ref,
} from 'vue'
import { vDialogFocus } from './dialogFocus'

const openDialogs = ref(0)
/** Dialogs that an event brought, in the order in which they came. The first has its turn. */
const queue = shallowReactive<symbol[]>([])
const holds = shallowReactive(new Set<() => boolean>())

/** A dialog counts as open for the life of the component that calls this. */
export function countAsOpenDialog(): void {
  openDialogs.value++
  onScopeDispose(() => openDialogs.value--)
}

/** Dialogs that an event brings wait for this too, for the calling component's life. */
export function holdDialogsWhile(isBusy: () => boolean): void {
  holds.add(isBusy)
  onScopeDispose(() => holds.delete(isBusy))
}

/**
 * Becomes true as soon as no other dialog is open and nothing holds it back, and stays so. What an open
 * dialog waits for comes over it.
 */
export function useDialogTurn({ isOverOthers = false } = {}): Readonly<Ref<boolean>> {
  const own = Symbol('dialog')
  const hasTurn = ref(false)
  if (!isOverOthers) {
    queue.push(own)
    onScopeDispose(() => queue.splice(queue.indexOf(own), 1))
  }
  // Only then is counted what opened at the same moment.
  watchPostEffect(() => {
    const isNext = isOverOthers || (queue[0] === own && openDialogs.value === 0)
    if (isNext && ![...holds].some((isBusy) => isBusy())) hasTurn.value = true
  })
  return hasTurn
}

/**
 * Has the keyboard already: a password must not be typed into a cell. Whoever presses one meanwhile
 * means it.
 */
const LoadingDialog = defineComponent({
  inheritAttrs: false,
  setup() {
    countAsOpenDialog()
    const lender = document.activeElement
    const isLeft = ref(false)
    // The second half of a double click falls on the button that has opened it.
    const leave = ({ target }: MouseEvent) => {
      isLeft.value ||= !(target instanceof Element && target.closest('button'))
    }
    window.addEventListener('mousedown', leave, { capture: true })
    onBeforeUnmount(() => {
      window.removeEventListener('mousedown', leave, { capture: true })
      // The dialog, which borrows the keyboard next, brings it back to where it was.
      if (!isLeft.value && lender instanceof HTMLElement) lender.focus({ preventScroll: true })
    })
    return () =>
      isLeft.value ? null : withDirectives(h('div', { 'aria-modal': 'true' }), [[vDialogFocus]])
  },
})

/** Without its code there is nothing to open, and the keyboard goes back. */
const NoDialog = () => null

/** A dialog whose code comes with its first opening. It counts as open from the click on. */
export function lazyDialog<T extends Component>(loader: AsyncComponentLoader<T>): Component {
  return defineAsyncComponent({
    loader,
    loadingComponent: LoadingDialog,
    errorComponent: NoDialog,
    delay: 0,
  })
}
