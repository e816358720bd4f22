import { inject, onScopeDispose, provide, shallowRef, type InjectionKey } from 'vue'

type IsChanged = () => boolean
type Go = () => void

const KEEPER: InjectionKey<ReturnType<typeof createKeeper>> = Symbol('formKeeper')

/** For a dialog with forms: whatever would drop an edited one waits for the user's answer. */
export function keepUnsavedForms() {
  const keeper = createKeeper()
  provide(KEEPER, keeper)
  return keeper
}

function createKeeper() {
  const forms = new Set<IsChanged>()
  const waiting = shallowRef<Go | null>(null)

  function leave(go: Go, left: Iterable<IsChanged> = forms): void {
    if ([...left].some((isChanged) => isChanged())) waiting.value = go
    else go()
  }

  function stay(): void {
    waiting.value = null
  }

  function goOn(): void {
    const go = waiting.value
    stay()
    go?.()
  }

  return { forms, waiting, leave, stay, goOn }
}

/** For a way out of all forms in the dialog. */
export function useLeave(): (go: Go) => void {
  const keeper = inject(KEEPER)
  if (!keeper) throw new Error('No dialog keeps the forms here.')
  return (go) => keeper.leave(go)
}

/** For a form in such a dialog. Answers the way out of this form alone. */
export function useUnsavedForm(isChanged: IsChanged): (go: Go) => void {
  const keeper = inject(KEEPER)
  if (!keeper) throw new Error('No dialog keeps this form.')
  keeper.forms.add(isChanged)
  onScopeDispose(() => keeper.forms.delete(isChanged))
  return (go) => keeper.leave(go, [isChanged])
}
