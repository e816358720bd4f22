/** The window shows the page's title: where the main process owns it, the page cannot change it. */
export function createTitleKeeper() {
  let title = ''
  const restore = () => {
    if (document.title !== title) document.title = title
  }

  return (wanted: string) => {
    if (!title) watch(restore)
    title = wanted
    restore()
  }
}

function watch(restore: () => void) {
  const observe = () => {
    new MutationObserver(restore).observe(document.head, {
      childList: true,
      subtree: true,
      characterData: true,
    })
    restore()
  }
  if (document.readyState === 'loading') {
    document.addEventListener('DOMContentLoaded', observe, { once: true })
  } else observe()
}
