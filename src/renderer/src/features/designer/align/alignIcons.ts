/** A reference line with two bars; for distributing, two end lines with three blocks. */
export const alignIcons = {
  left: { lines: 'M2 1.5v13', areas: 'M4 3.5h10v3.5H4zM4 9h6v3.5H4z' },
  hcenter: { lines: 'M8 1.5v13', areas: 'M2.5 3.5h11v3.5h-11zM4.5 9h7v3.5h-7z' },
  right: { lines: 'M14 1.5v13', areas: 'M2 3.5h10v3.5H2zM6 9h6v3.5H6z' },
  top: { lines: 'M1.5 2h13', areas: 'M3.5 4h3.5v10H3.5zM9 4h3.5v6H9z' },
  vcenter: { lines: 'M1.5 8h13', areas: 'M3.5 2.5h3.5v11H3.5zM9 4.5h3.5v7H9z' },
  bottom: { lines: 'M1.5 14h13', areas: 'M3.5 2h3.5v10H3.5zM9 6h3.5v6H9z' },
  horizontal: { lines: 'M1 2v12M15 2v12', areas: 'M3 5h2v6H3zM7 5h2v6H7zM11 5h2v6h-2z' },
  vertical: { lines: 'M2 1h12M2 15h12', areas: 'M5 3h6v2H5zM5 7h6v2H5zM5 11h6v2H5z' },
}

/** Three lines of text. */
export const textAlignIcons = {
  left: 'M2.5 4h11M2.5 8h6.5M2.5 12h11',
  center: 'M2.5 4h11M4.75 8h6.5M2.5 12h11',
  right: 'M2.5 4h11M7 8h6.5M2.5 12h11',
  justify: 'M2.5 4h11M2.5 8h11M2.5 12h11',
  top: 'M2.5 2h11M2.5 4.5h11M2.5 7h11',
  middle: 'M2.5 5h11M2.5 8h11M2.5 11h11',
  bottom: 'M2.5 9h11M2.5 11.5h11M2.5 14h11',
}
