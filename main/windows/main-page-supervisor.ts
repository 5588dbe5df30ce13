import type { BrowserWindow } from 'electron'
import type { MainLogger } from '#main/lib/logger'
import type { DesktopReporter } from '#main/lib/reporter'
import { createRestartSupervisor } from '#main/native-helpers/restart-supervisor'

const RENDERER_STABLE_RESET_MS = 30_000
const RELOAD_BACKOFF_MS = [0, 2000, 10_000]

const RENDERER_CRASH_PAGE_HTML = `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <title>tessaLoom</title>
    <style>
      :root { color-scheme: light dark; font: 15px/1.6 system-ui, sans-serif }
      body { display: grid; place-content: center; height: 100vh; margin: 0; text-align: center }
    </style>
  </head>
  <body>
    <p>主界面多次崩溃，已停止自动恢复。请退出并重新打开应用。</p>
    <p>The main view crashed repeatedly and automatic recovery has stopped.<br>Please quit and reopen the app.</p>
  </body>
</html>`

export interface MainPageSupervisorOptions {
  readonly log: MainLogger
  isQuitting(): boolean
  readonly reporter: DesktopReporter
}

/** Reloads the main page when its process ends unexpectedly, and says so when that does not help. */
export function superviseMainPage(window: BrowserWindow, options: MainPageSupervisorOptions): void {
  const page = window.webContents
  let stableTimer: NodeJS.Timeout | undefined

  const supervisor = createRestartSupervisor<string>({
    name: 'main-renderer',
    backoffMs: RELOAD_BACKOFF_MS,
    shouldRestart: () => !window.isDestroyed() && !options.isQuitting(),
    restart: () => page.reload(),
    onRestartScheduled: ({ attempt, delayMs }) =>
      options.reporter.addDesktopBreadcrumb({
        category: 'desktop.window',
        level: 'warning',
        message: `Reloading crashed main renderer (attempt ${attempt}) in ${delayMs}ms`,
      }),
    onGaveUp: ({ attempts, lastExit }) => {
      options.reporter.reportDesktopWarning('main renderer kept crashing; auto-reload gave up', {
        kind: 'window',
        key: ['main', 'crash-loop'],
        extra: { attempts, reason: lastExit },
      })
      if (window.isDestroyed()) return
      window.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(RENDERER_CRASH_PAGE_HTML)}`).catch((error) => {
        options.log.warn('desktop', 'The crash page could not be shown', { error: String(error) })
      })
    },
  })

  page.on('render-process-gone', (_, { reason }) => {
    options.log.warn('desktop', 'Renderer process gone', { reason })
    if (reason === 'clean-exit') return
    clearTimeout(stableTimer)
    supervisor.handleUnexpectedExit(reason)
  })
  page.on('did-finish-load', () => {
    clearTimeout(stableTimer)
    stableTimer = setTimeout(() => supervisor.notifyReady(), RENDERER_STABLE_RESET_MS)
  })
  window.once('closed', () => {
    clearTimeout(stableTimer)
    supervisor.dispose()
  })
}
