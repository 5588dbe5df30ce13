/*
 * Runs a page that shows a chosen screen in every state, one iframe for each. The choices live in
 * React state and are mirrored in the address hash. The frames receive screen, state, locale and
 * theme through their query, so each one loads as a page of its own.
 */
import { type ReactNode, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { startAppTheme } from '#renderer/foundation/theme/app-theme-store'
import { Button } from '#renderer/ui/button'
import { APP_LOCALES } from '#shared/identity/app-locale'
import '#renderer/ui/styles.css'
import { SCREEN_STATES } from './scene'
import { KIT_SCREENS } from './screens'

/**
 * Widths are strings because every choice passes through the address as text; they become numbers
 * only where the frame is sized.
 */
const CHOICES = {
  screen: Object.keys(KIT_SCREENS),
  locale: APP_LOCALES,
  theme: ['light', 'dark'],
  width: ['390', '768', '1280'],
} as const
type Choice = keyof typeof CHOICES

const HEIGHT = 800
/** Two frames stand side by side. */
const SHOWN_WIDTH = 640

/** One real screen in all its states. Which one is in the address, so that a reload shows it again. */
function Gallery() {
  // Entries from the hash override the defaults, so `#width=390` alone keeps the notes screen in
  // light English. The address is read only on mount.
  const [chosen, setChosen] = useState<Readonly<Record<Choice, string>>>(() => ({
    screen: 'notes',
    locale: 'en',
    theme: 'light',
    width: '1280',
    ...Object.fromEntries(new URLSearchParams(location.hash.slice(1))),
  }))

  function choose(change: Partial<typeof chosen>): void {
    const next = { ...chosen, ...change }
    // Replacing the entry keeps clicks out of the back history. It writes `next`, since `chosen`
    // still holds the old values during this call.
    history.replaceState(null, '', `#${new URLSearchParams(next)}`)
    setChosen(next)
  }

  const { screen, locale, theme, width } = chosen
  // A width of 1280 gives a zoom of 640 / 1280 = 0.5, while 390 stays at 1 because of the cap.
  // Width is not part of the frame's query, so changing it does not reload the frames.
  return (
    <main className="flex h-dvh flex-col gap-3 overflow-auto bg-window p-4">
      <h1 className="font-serif text-2xl font-semibold">Screens</h1>
      {(Object.keys(CHOICES) as Choice[]).map((choice) => (
        <Options key={choice} label={choice}>
          {CHOICES[choice].map((value) => (
            <Button
              key={value}
              variant={chosen[choice] === value ? 'default' : 'outline'}
              size="sm"
              aria-pressed={chosen[choice] === value}
              onClick={() => choose({ [choice]: value })}
            >
              {value}
            </Button>
          ))}
        </Options>
      ))}
      <div className="flex flex-wrap gap-4">
        {SCREEN_STATES.map((state) => (
          <figure key={state}>
            <figcaption className="mb-1 text-xs text-muted-foreground">{state}</figcaption>
            <iframe
              title={state}
              src={`?${new URLSearchParams({ screen, state, locale, theme })}`}
              style={{ width: Number(width), height: HEIGHT, zoom: Math.min(1, SHOWN_WIDTH / Number(width)) }}
              className="rounded-lg shadow-card"
            />
          </figure>
        ))}
      </div>
    </main>
  )
}

function Options({ label, children }: { label: string; children: ReactNode }) {
  return (
    <fieldset className="flex flex-wrap items-center gap-1.5" aria-label={label}>
      {children}
    </fieldset>
  )
}

startAppTheme()
// The theme choice goes to the frames alone; the page around them is given the light class.
document.documentElement.classList.add('light')
const root = document.getElementById('root')
if (root === null) throw new Error('The page file has no root element')
createRoot(root).render(<Gallery />)
