import { expect, test } from '../lib/test'

test('a signed-in user sees the history on the first start and after a restart', async ({ launch }) => {
  const app = await launch({ voice: 'on' })
  await app.navigate('/voice-keyboard')
  await app.page.getByRole('button', { name: 'Show me how' }).waitFor()

  const second = await app.restart()
  await second.navigate('/voice-keyboard')
  await second.page.getByRole('button', { name: 'Show me how' }).waitFor()

  // An overlay shares a few modules with the workspace, and must not get the rest along with them.
  const hud = await second.findPage('/voice-input-hud')
  const readFiles = () => hud.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name))
  await expect.poll(readFiles).toContainEqual(expect.stringContaining('voice-input-hud-page'))
  expect(await readFiles()).not.toContainEqual(expect.stringMatching(/\/(workspace|sidebar)(-common)?-.{8}\.js/))
  expect(second.output()).not.toMatch(/error/i)
})
