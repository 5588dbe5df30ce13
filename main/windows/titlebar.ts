import type { BrowserWindowConstructorOptions } from 'electron'
import type { Os } from '#main/lib/host-platform'

export type WindowKind = 'main' | 'content' | 'auxiliary'

const TITLEBAR_HEIGHT = 72
const MAIN_TITLEBAR_HEIGHT = 48

// Measured from the frame: the application's own inset, the group of lights in it, and the pixel that the host adds.
const APPLICATION_INSET = 12
const TRAFFIC_LIGHTS = { left: 8, top: 6, hostOffset: 1 }

export function resolveTitlebarOptions(kind: WindowKind, os: Os): BrowserWindowConstructorOptions {
  if (os === 'mac') {
    return {
      titleBarStyle: 'hidden',
      trafficLightPosition: {
        x: APPLICATION_INSET + TRAFFIC_LIGHTS.left - TRAFFIC_LIGHTS.hostOffset,
        y: APPLICATION_INSET + TRAFFIC_LIGHTS.top - TRAFFIC_LIGHTS.hostOffset,
      },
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
