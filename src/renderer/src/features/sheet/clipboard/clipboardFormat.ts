/** Cells are read from plain text and written as such. */
export const CLIPBOARD_MIME = 'text/plain'
