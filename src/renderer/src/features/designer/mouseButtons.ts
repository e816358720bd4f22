export const MOUSE_PRIMARY = 0
export const MOUSE_MIDDLE = 1
export const MOUSE_SECONDARY = 2
