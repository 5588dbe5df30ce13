interface BrowserAndOs {
  readonly browser: string
  readonly operatingSystem: string
}

interface ClientHints {
  readonly brands?: readonly { readonly brand: string }[]
  readonly platform?: string
}

const KNOWN_BRANDS = /chrome|chromium|edge|safari|firefox/i

// The first match counts: most browsers also name those that they descend from.
const BROWSERS: readonly (readonly [RegExp, string])[] = [
  [/edg/i, 'edge'],
  [/firefox/i, 'firefox'],
  [/^(?!.*chrome).*safari/i, 'safari'],
  [/chrome|chromium|crios/i, 'chrome'],
  [/opr|opera/i, 'opera'],
]

const SYSTEMS: readonly (readonly [RegExp, string])[] = [
  [/windows nt/i, 'windows'],
  [/mac os/i, 'macos'],
  [/android/i, 'android'],
  [/iphone|ipad|ipod/i, 'ios'],
  [/linux/i, 'linux'],
]

/** The backend's names for this page's browser and system; "unknown" when undetected. */
export function detectBrowserAndOs({
  userAgent,
  userAgentData,
}: {
  userAgent: string
  userAgentData?: ClientHints
} = navigator): BrowserAndOs {
  const brand = userAgentData?.brands?.find((entry) => KNOWN_BRANDS.test(entry.brand))?.brand
  return {
    browser: brand ?? firstMatch(BROWSERS, userAgent),
    operatingSystem: userAgentData?.platform || firstMatch(SYSTEMS, userAgent),
  }
}

function firstMatch(table: readonly (readonly [RegExp, string])[], userAgent: string): string {
  return table.find(([pattern]) => pattern.test(userAgent))?.[1] ?? 'unknown'
}
