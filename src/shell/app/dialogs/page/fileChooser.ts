/*
 * Draws a file chooser as a page and sends the user's choice to the shell. The page reads no
 * folder itself: show asks the shell for a listing and redraws the list, and answer joins the
 * listed folder with the chosen name. The last successful listing is the shared state; it stays as
 * it was when a folder cannot be opened. Opening, saving and choosing a folder share the same
 * controls, but the last has no row for name and type.
 */
import type { AskShell, FileChoice, FolderListing } from './dialogPage'
import { make } from './drawing'

const ACCEPT_TEXTS = { open: '打开', save: '保存', folder: '选择这个文件夹' }

export function drawFileChooser(choice: FileChoice, ask: AskShell) {
  let listing: FolderListing | null = null

  const place = make('input', { ariaLabel: '文件夹', onchange: () => void show(place.value) })
  const up = make('button', {
    textContent: '上一级',
    // Without a listing or a parent it loads the folder in the input again.
    onclick: () => void show(listing?.parent ?? place.value),
  })
  const list = make('select', { size: 12, ariaLabel: '内容', ondblclick: openEntry })
  const name = make('input', { value: choice.name, ariaLabel: '文件名' })
  const filter = make(
    'select',
    { ariaLabel: '文件类型', onchange: () => void show(place.value) },
    ...choice.filters.map((entry) => make('option', { textContent: entry.name })),
  )
  const accept = make('button', { textContent: ACCEPT_TEXTS[choice.purpose], onclick: answer })
  const cancel = make('button', {
    textContent: '取消',
    onclick: () => void ask('dialog:answer', null),
  })

  list.addEventListener('change', () => {
    const entry = list.selectedOptions[0]
    // Selecting a folder leaves the name alone, so a name typed for saving survives browsing.
    if (entry?.dataset.kind === 'file') name.value = entry.value
  })
  list.addEventListener('keydown', ({ key }) => key === 'Enter' && openEntry())
  name.addEventListener('keydown', ({ key }) => key === 'Enter' && answer())

  async function show(folder: string) {
    // With no filters the select is empty and its index is -1, which is raised to 0.
    const next = await ask('dialog:list', folder, Math.max(filter.selectedIndex, 0))
    // An empty string clears an earlier complaint. On failure the typed path stays in the input,
    // to be corrected.
    place.setCustomValidity(next ? '' : '打不开这个文件夹')
    place.reportValidity()
    if (!next) return
    listing = next
    place.value = next.folder
    up.disabled = next.parent === null
    list.replaceChildren(
      ...next.folders.map((entry) => drawEntry(entry, 'folder')),
      ...next.files.map((entry) => drawEntry(entry, 'file')),
    )
  }

  function openEntry() {
    const entry = list.selectedOptions[0]
    // A folder is entered, a file is taken as the answer; with nothing selected neither happens.
    if (entry?.dataset.kind === 'folder') void show(join(place.value, entry.value))
    else if (entry) answer()
  }

  function answer() {
    // The listed folder counts, not a path that was typed but could not be opened.
    const folder = listing?.folder ?? place.value
    const chosen = list.selectedOptions[0]?.value ?? ''
    // With no entry selected, join gets an empty name and the answer is the listed folder itself.
    if (choice.purpose === 'folder') void ask('dialog:answer', join(folder, chosen))
    else if (name.value.trim()) void ask('dialog:answer', join(folder, name.value.trim()))
    else name.focus()
  }

  const file = make('label', {}, '文件名', name)
  document.body.append(
    make('header', {}, place, up),
    list,
    ...(choice.purpose === 'folder' ? [] : [make('header', {}, file, filter)]),
    make('footer', {}, accept, cancel),
  )
  void show(choice.folder)
  // Selects the proposed name so that typing replaces it.
  if (choice.purpose === 'save') name.select()
  else list.focus()
}

function drawEntry(value: string, kind: 'folder' | 'file') {
  const entry = make('option', { value, textContent: kind === 'folder' ? `${value}/` : value })
  // The slash is only in the visible text, so the kind is kept apart from the value for openEntry
  // and the change listener.
  entry.dataset.kind = kind
  return entry
}

/** By slashes everywhere: the shell gives the answer the system's own form. */
function join(folder: string, name: string) {
  // An absolute name replaces the folder: '/home' and '/tmp/x' give '/tmp/x'. Otherwise one
  // closing slash is dropped first, so '/' and 'etc' give '/etc', not '//etc'.
  if (name === '' || name.startsWith('/')) return name || folder
  return `${folder.replace(/\/$/, '')}/${name}`
}
