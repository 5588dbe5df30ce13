import axe from 'axe-core'
import type { Page } from 'playwright-core'

/** Lists the serious accessibility violations inside an element. */
export async function barriersIn(page: Page, selector = 'html'): Promise<string[]> {
  // What fades in has too little contrast until then. Spinners never end.
  await page.waitForFunction(() =>
    document.getAnimations().every(({ effect, playState }) => {
      return playState !== 'running' || effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY
    }),
  )
  const isLoaded = await page.evaluate(() => 'axe' in globalThis)
  if (!isLoaded) await page.evaluate(axe.source)
  const { violations } = await page.evaluate(
    (within) => (globalThis as unknown as { axe: typeof axe }).axe.run(within, { resultTypes: ['violations'] }),
    selector,
  )
  // Some screen readers read a tip after the name, also when it says the same.
  const names = await page
    .locator(`${selector} [title][aria-label]`)
    .evaluateAll((elements) => elements.map((element) => [element.ariaLabel, element.getAttribute('title')]))
  return [
    ...violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .map(({ id, nodes }) => `${id}: ${nodes.map(({ target }) => target.join(' ')).join(' | ')}`),
    ...names.flatMap(([name, tip]) => (name === tip ? `read twice: ${name}` : [])),
  ]
}
