import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { useStore } from '#renderer/foundation/browser/use-store'
import { watchDay } from '#renderer/foundation/browser/watch-day'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { localDayOf } from '#shared/calendar-domain/day'
import { deviceTimeZone } from '#shared/calendar-domain/zoned-time'
import { APP_LOCALES, type AppLocale, type AppLocaleSnapshot, isAppLocale } from '#shared/identity/app-locale'
import { FLAVORS } from '#shared/identity/flavors'
import { normalizeAppLocale, resolveLocaleDisplayName } from '#shared/identity/locale-names'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { setCurrentLocale } from './current-locale'

const BROWSER_LOCALE_KEY = 'tessaloom.locale'

const store = createExternalStore<AppLocaleSnapshot>(readBrowserLocale())

/** Applies the core's language to this page, now and after every change. Called before the first render. */
export function startLocale(bridge: DesktopBridge | null): void {
  if (bridge !== null) {
    apply(bridge.locale.initial)
    bridge.locale.onChanged(apply)
  } else {
    apply(store.get())
    // Another tab has changed the language.
    window.addEventListener('storage', ({ key }) => key === BROWSER_LOCALE_KEY && apply(readBrowserLocale()))
  }
  redrawDates()
}

/** Texts name days and times, which read differently after midnight and in another time zone. */
function redrawDates(): void {
  const read = () => `${localDayOf(Date.now())} ${deviceTimeZone()}`
  let last = read()
  watchDay(() => {
    const now = read()
    if (now !== last) store.set({ ...store.get() })
    last = now
  })
}

function apply(snapshot: AppLocaleSnapshot): void {
  setCurrentLocale(snapshot.locale)
  // The document itself stays English, like its title; what the page says is read out in its own language.
  document.body.lang = snapshot.locale
  store.set(snapshot)
}

/**
 * The page's language. A component that calls this re-renders after a change, and on a new day, with its children; a
 * memoised component with texts must call it too.
 */
export function useLocale() {
  const { locale, displayName, launchDisplayName } = useStore(store)
  return {
    locale,
    availableLocales: APP_LOCALES,
    changeLocale,
    desktopAppNames: { displayName, launchDisplayName },
  }
}

/** Resolves once every window uses the new language; rejects when the user chose to stay in one. */
async function changeLocale(locale: AppLocale): Promise<void> {
  const bridge = getDesktopBridge()
  if (bridge !== null) {
    unwrapIpcResult(await bridge.locale.set(locale))
    return
  }
  writeLocalPreference(BROWSER_LOCALE_KEY, locale)
  apply(describeLocale(locale))
}

/** The user's choice, or else the browser's language. */
function readBrowserLocale(): AppLocaleSnapshot {
  const chosen = readLocalPreference(BROWSER_LOCALE_KEY)
  return describeLocale(isAppLocale(chosen) ? chosen : normalizeAppLocale(globalThis.navigator?.language ?? ''))
}

function describeLocale(locale: AppLocale): AppLocaleSnapshot {
  const displayName = resolveLocaleDisplayName(locale, FLAVORS.stable.displayName)
  return { locale, displayName, launchDisplayName: displayName }
}
