const DEFAULT_PANEL_HEIGHT = 260

export interface PanelMeasureOptions {
  readonly bodySelector: string
  /** A further part of the panel whose height is fixed, such as its toolbar. */
  readonly extraChromeSelector?: string
  /** The ancestor whose header the panel must not cover. */
  readonly surfaceSelector: string
  /** Pixels that stay free below that header. */
  readonly topInset: number
}

export interface PanelMeasurement {
  /** The body's present height. */
  readonly height: number
  /** The greatest height of the body that fits. */
  readonly max: number
  /** The room for the whole capsule. */
  readonly available: number
  /** False if an element was missing; the figures are then defaults. */
  readonly ready: boolean
}

const UNMEASURED: PanelMeasurement = {
  height: DEFAULT_PANEL_HEIGHT,
  max: DEFAULT_PANEL_HEIGHT,
  available: 2 * DEFAULT_PANEL_HEIGHT,
  ready: false,
}

const heightOf = (element: Element | null | undefined) => element?.getBoundingClientRect().height ?? 0

function sumPixels(element: Element, properties: readonly string[]): number {
  const style = getComputedStyle(element)
  return properties.reduce((sum, name) => sum + (Number.parseFloat(style.getPropertyValue(name)) || 0), 0)
}

/** How tall the panel of the capsule around `inside` is, and how tall it may become. */
export function measurePaneCapsulePanel(inside: Element, options: PanelMeasureOptions): PanelMeasurement {
  const capsule = inside.closest('.pane-capsule')
  const parent = capsule?.parentElement
  if (!capsule || !parent) return UNMEASURED
  const body = capsule.querySelector(options.bodySelector)
  const panel = capsule.querySelector('.pane-capsule-panel')
  const row = capsule.querySelector('.pane-capsule-row')
  const extra = options.extraChromeSelector ? capsule.querySelector(options.extraChromeSelector) : undefined
  if (!body || !panel || !row || extra === null) return UNMEASURED

  const frame = ['padding-top', 'padding-bottom', 'border-top-width', 'border-bottom-width', '--pane-capsule-panel-gap']
  const fixed = sumPixels(capsule, frame) + sumPixels(panel, ['border-bottom-width']) + heightOf(row) + heightOf(extra)
  const header = parent.closest(options.surfaceSelector)?.querySelector('[data-slot="surface-header"]')
  const top = (header?.getBoundingClientRect().bottom ?? parent.getBoundingClientRect().top) + options.topInset
  const available = capsule.getBoundingClientRect().bottom - top
  return {
    height: heightOf(body) || DEFAULT_PANEL_HEIGHT,
    max: Math.max(0, Math.floor(available - fixed)),
    available,
    ready: true,
  }
}
