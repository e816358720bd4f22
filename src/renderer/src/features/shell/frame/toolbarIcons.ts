/** Outlines on a grid of 16 by 16. */
export const toolbarIcons = {
  new: 'M9 1.75H4.25a1 1 0 0 0-1 1v10.5a1 1 0 0 0 1 1h7.5a1 1 0 0 0 1-1V5.5L9 1.75ZM9 1.75V5.5h3.75M8 7.5v4M6 9.5h4',
  open: 'M1.75 12.5v-9h4l1.5 1.75h5.5V7M1.75 12.5 4 7h10.5l-2.25 5.5H1.75Z',
  importExcel: 'M2.25 9.5v3.75h11.5V9.5M8 2v7.5M5 6.75l3 3 3-3',
  exportExcel: 'M2.25 9.5v3.75h11.5V9.5M8 9.5V2M5 4.75l3-3 3 3',
  save: 'M2.25 3.25a1 1 0 0 1 1-1h7.5l3 3v7.5a1 1 0 0 1-1 1h-9.5a1 1 0 0 1-1-1v-9.5ZM5 2.5v3.25h5V2.5M4.5 13.5V9h7v4.5',
  saveAs:
    'M8 13.75H3.25a1 1 0 0 1-1-1v-9.5a1 1 0 0 1 1-1h7.5l3 3v1.5M5 2.5v3.25h5V2.5M9.25 14l.5-2.25 4-4 1.75 1.75-4 4-2.25.5Z',
  printLogs:
    'M3.25 2.75a1 1 0 0 1 1-1h7.5a1 1 0 0 1 1 1v10.5a1 1 0 0 1-1 1h-7.5a1 1 0 0 1-1-1V2.75ZM5.75 5.25h4.5M5.75 8h4.5M5.75 10.75h2.5',
  printPreview:
    'M1.5 8S3.75 3.5 8 3.5 14.5 8 14.5 8 12.25 12.5 8 12.5 1.5 8 1.5 8ZM8 6a2 2 0 1 0 0 4 2 2 0 0 0 0-4Z',
} as const

/**
 * Taken from the keys of the outlines, so a new outline extends this type by itself, and removing
 * or renaming one turns typed uses of the old name into compile errors. A value of this type can
 * therefore index the table without a check for undefined.
 */
export type ToolbarIcon = keyof typeof toolbarIcons
