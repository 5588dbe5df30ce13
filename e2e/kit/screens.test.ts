import { afterAll, beforeAll, expect, test } from 'vitest'
import { APP_LOCALES } from '#shared/identity/app-locale'
import { barriersIn } from '../lib/barriers-in'
import { clippedTextsIn } from '../lib/clipped-texts'
import { type KitBrowser, startKitBrowser } from '../lib/kit-browser'

const STATES = ['loading', 'empty', 'failed', 'full']
const TABS = 6

let kit: KitBrowser

beforeAll(async () => {
  kit = await startKitBrowser('kit/screens.html')
})
afterAll(() => kit?.close())

/** Opens scenes in a new tab, and resolves once all their code is there and nothing changes any more. */
async function openTab(onFault: (fault: string) => void) {
  const page = await kit.page.context().newPage()
  const loading = new Set<unknown>()
  page.on('request', (request) => loading.add(request))
  page.on('requestfinished', (request) => loading.delete(request))
  page.on('requestfailed', (request) => loading.delete(request))
  page.on('pageerror', (error) => onFault(String(error.stack)))
  page.on('console', (message) => {
    if (message.text().startsWith('The kit has no answer')) onFault(message.text())
  })

  function waitForQuiet(): Promise<void> {
    return page.evaluate(
      () =>
        new Promise<void>((resolve) => {
          let timer = setTimeout(resolve, 250)
          new MutationObserver(() => {
            clearTimeout(timer)
            timer = setTimeout(resolve, 250)
          }).observe(document, { childList: true, subtree: true, characterData: true })
        }),
    )
  }
  const hasSkeleton = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('[data-slot="skeleton"]')].some((skeleton) => skeleton.checkVisibility()),
    )

  return {
    page,
    /** The titles that the sidebar's button, which floats over the page, would cover on a narrow screen. */
    async coveredTitles(): Promise<string[]> {
      const { width, height } = kit.page.viewportSize() ?? { width: 1280, height: 900 }
      await page.setViewportSize({ width: 390, height })
      await waitForQuiet()
      const titles = await page.evaluate(() => {
        const button = document.querySelector('[data-sidebar-toggle]')?.getBoundingClientRect()
        return [...document.querySelectorAll('h1')].flatMap((title) => {
          const { top, bottom, left, right } = title.getBoundingClientRect()
          const isCovered =
            button && top < button.bottom && bottom > button.top && left < button.right && right > button.left
          return isCovered ? [title.textContent] : []
        })
      })
      await page.setViewportSize({ width, height })
      return titles
    },
    async open(scene: { screen: string; state: string }): Promise<void> {
      await page.goto(`${kit.url}?${new URLSearchParams(scene)}`)
      await page.locator('nav').first().waitFor({ state: 'attached' })
      do await waitForQuiet()
      while (loading.size > 0 || (scene.state !== 'loading' && (await hasSkeleton())))
    },
  }
}

test('each screen has four states, without a serious accessibility violation, and whole texts in each language', {
  // It takes less than a minute, but not on a busy machine.
  timeout: 180_000,
}, async () => {
  await kit.page.goto(kit.url)
  await kit.page.getByRole('heading', { name: 'Screens' }).waitFor()
  const screens = await kit.page.getByRole('group', { name: 'screen' }).getByRole('button').allTextContents()
  expect(screens.length).toBeGreaterThan(15)
  const scenes = screens.flatMap((screen) => STATES.map((state) => ({ screen, state })))
  const looks = new Map<string, string>()
  const faults: string[] = []

  async function checkScenes(): Promise<void> {
    let name = ''
    const report = (fault: string) => void faults.push(`${name}: ${fault}`)
    const { page, open, coveredTitles } = await openTab(report)
    for (let scene = scenes.shift(); scene !== undefined; scene = scenes.shift()) {
      name = `${scene.screen}, ${scene.state}`
      await open(scene)
      const look = await page.evaluate(() => `${document.body.textContent} ${document.querySelectorAll('*').length}`)
      const alike = looks.get(scene.screen + look)
      if (alike !== undefined) report(`looks like ${alike}`)
      looks.set(scene.screen + look, name)

      for (const barrier of await barriersIn(page)) report(barrier)
      for (const text of await clippedTextsIn(page, APP_LOCALES)) report(`cut off: ${text}`)
      if (scene.state === 'full') for (const title of await coveredTitles()) report(`covered: ${title}`)
    }
  }
  await Promise.all(Array.from({ length: TABS }, checkScenes))
  expect(faults).toEqual([])
})
