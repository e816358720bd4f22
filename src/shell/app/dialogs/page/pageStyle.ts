/*
 * Builds the style sheet of the dialog pages from the design tokens, so that colours, font size
 * and corners follow the rest of the program.
 */
import { shell } from '@/config/designTokens'

const { color, font, radius } = shell

/**
 * `main` takes the height that is left and scrolls, which keeps the footer's buttons in view under
 * a long message.
 */
export const DIALOG_STYLE = `
* { box-sizing: border-box; }
body { margin: 0; height: 100vh; padding: 20px; display: flex; flex-direction: column; gap: 12px;
  font: ${font.body}px/1.6 "Noto Sans CJK SC", sans-serif; color: ${color.text}; background: white; }
main { flex: 1; overflow: auto; }
p { margin: 0 0 12px; white-space: pre-wrap; color: ${color.text2}; }
p.message { font-size: 15px; color: ${color.text}; }
header, footer, label { display: flex; gap: 8px; align-items: center; white-space: nowrap; }
footer { justify-content: flex-end; }
input { flex: 1; min-width: 0; }
label { flex: 1; }
select[size] { flex: 1; }
input, select, button { font: inherit; border: 1px solid ${color.line2}; border-radius: ${radius.ctl}px;
  background: white; padding: 4px 12px; }
button:focus { outline: 2px solid ${color.primary}; }
`
