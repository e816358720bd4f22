/*
 * Opens a small window with the brand's logo, the product name and a starting text, and closes it
 * again. Its page is one HTML string passed as a data address, so there is no file to load. The
 * limit timer and `dismiss` both end in the same `close`, and whichever comes first wins.
 */
import { escapeHtml } from '@/core/escapeHtml'
import type { BrandSplash } from '@brands/brandConfig'
import type { DesktopShell } from '@shell/desktopShell'

export const SPLASH_SIZE = { width: 480, height: 300 }
/** A shorter one would be a flicker. */
const SPLASH_MIN_MS = 900
/**
 * Ends the splash even when `dismiss` is never called.
 */
const SPLASH_MAX_MS = 30_000

/** The brand's logo while the main window loads; null for a brand without one. */
export function showSplash(
  shell: Pick<DesktopShell, 'openSplash'>,
  splash: BrandSplash | null,
  productName: string,
  startingText: string,
): { dismiss: () => void } | null {
  if (!splash) return null
  const html = buildSplashHtml(splash, productName, startingText)
  const window = shell.openSplash({
    title: productName,
    bounds: SPLASH_SIZE,
    address: `data:text/html;charset=utf-8,${encodeURIComponent(html)}`,
  })
  // A monotonic clock: setting the system time does not change the measured age.
  const openedAt = performance.now()
  let isClosed = false

  function close(): void {
    if (isClosed) return
    isClosed = true
    window.close()
  }

  // Without `unref` this timer alone would keep the process alive for up to 30 s.
  setTimeout(close, SPLASH_MAX_MS).unref()
  return {
    // Waits for what is left of the 900 ms: called at 200 ms it waits another 700, at 2000 ms the
    // negative rest becomes 0. Further calls only add timers whose `close` returns early.
    dismiss() {
      setTimeout(close, Math.max(0, SPLASH_MIN_MS - (performance.now() - openedAt)))
    },
  }
}

/**
 * The page's policy admits data images and inline styles and nothing else, so the logo has to be a
 * data address and a script would not run.
 */
function buildSplashHtml(splash: BrandSplash, productName: string, startingText: string): string {
  return `<!doctype html>
<html lang="zh-CN" translate="no">
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data:; style-src 'unsafe-inline'">
<title>${escapeHtml(productName)}</title>
<style>
  html, body { height: 100%; margin: 0; overflow: hidden; background: ${splash.background}; }
  body {
    display: flex; flex-direction: column; align-items: center; justify-content: center; gap: 14px;
    font-family: 'Microsoft YaHei UI', 'Microsoft YaHei', 'PingFang SC', 'Noto Sans CJK SC', system-ui, sans-serif;
    user-select: none; box-shadow: inset 0 0 0 1px #0000001f;
  }
  img { width: 240px; height: auto; }
  .name { font-size: 16px; color: #1f1f1f; letter-spacing: 1px; }
  .hint { font-size: 12px; color: #808080; }
  .strip { position: fixed; inset: auto 0 0; height: 4px; overflow: hidden; }
  .block { width: 30%; height: 100%; background: ${splash.accent}; animation: run 1.2s ease-in-out infinite; }
  @keyframes run { from { transform: translateX(-100%); } to { transform: translateX(340%); } }
</style>
<img src="${splash.logoDataUrl}" alt="">
<div class="name">${escapeHtml(productName)}</div>
<div class="hint">${escapeHtml(startingText)}</div>
<div class="strip"><div class="block"></div></div>`
}
