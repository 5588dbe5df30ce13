import type { BrowserWindowConstructorOptions } from 'electron'
import type { Os } from '#main/lib/host-platform'
import { APPLICATION_INSET, deriveGlassGeometry } from '#shared/geometry/glass-geometry'

export type WindowKind = 'main' | 'content' | 'auxiliary'

const TITLEBAR_HEIGHT = 72
const MAIN_TITLEBAR_HEIGHT = 48

export function resolveTitlebarOptions(kind: WindowKind, os: Os): BrowserWindowConstructorOptions {
  if (os === 'mac') {
    return {
      titleBarStyle: 'hidden',
      trafficLightPosition: deriveGlassGeometry(APPLICATION_INSET).trafficLightPosition,
      fullscreenable: kind === 'content',
    }
  }
  if (os === 'win') {
    return {
      titleBarStyle: 'hidden',
      frame: false,
      backgroundMaterial: 'mica',
      titleBarOverlay: {
        color: '#f4f4f4',
        symbolColor: '#1e1e1e',
        height: kind === 'main' ? MAIN_TITLEBAR_HEIGHT : TITLEBAR_HEIGHT,
      },
    }
  }
  return {}
}
