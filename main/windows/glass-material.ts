import type { BrowserWindow, NativeTheme, WebContents } from 'electron'
import type { Os } from '#main/lib/host-platform'
import type { GlassMaterial } from '#shared/ipc/theme'

type SystemLook = Pick<NativeTheme, 'prefersReducedTransparency' | 'shouldUseHighContrastColors'>

/** Tracks which windows use the system's translucent material; all others paint their own background. */
export interface GlassMaterials {
  /** Whether this run can have translucent windows at all: asked of the system once. */
  isNative(): boolean
  add(window: BrowserWindow): void
  getMaterial(page: WebContents): GlassMaterial
}

export function createGlassMaterials(os: Os, systemLook: SystemLook): GlassMaterials {
  const glassPages = new WeakSet<WebContents>()
  let native: boolean | undefined

  return {
    isNative() {
      native ??= os === 'mac' && !systemLook.prefersReducedTransparency && !systemLook.shouldUseHighContrastColors
      return native
    },
    add: (window) => {
      glassPages.add(window.webContents)
    },
    getMaterial: (page) => (glassPages.has(page) ? 'native' : 'css'),
  }
}
