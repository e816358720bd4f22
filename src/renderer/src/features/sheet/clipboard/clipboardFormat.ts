/** Only plain text is read and written. */
export const CLIPBOARD_MIME = 'text/plain'
