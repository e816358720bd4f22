/** The window shows the page's title: where the main process owns it, the page cannot change it. */
export function createTitleKeeper() {
  let title = ''
  const restore = () => {
    // `document.title` answers without double blanks and line breaks, which file names may have: it
    // would never be the title that was written.
    if (document.head?.querySelector('title')?.textContent !== title) document.title = title
  }

  return (wanted: string) => {
    if (!title) watch(restore)
    title = wanted
    restore()
  }
}

/** While a page has no title, its window shows the path of its file. */
export function lendTitle(title: string) {
  const observer = new MutationObserver(() => {
    if (!document.body && !document.querySelector('title')) return
    observer.disconnect()
    document.title ||= title
  })
  observer.observe(document, { childList: true, subtree: true })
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
