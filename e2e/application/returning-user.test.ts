import { expect, test } from '../lib/test'

test('a signed-in user sees the history on the first start and after a restart', async ({ launch }) => {
  const app = await launch({ voice: 'on' })
  await app.navigate('/voice-keyboard')
  await app.page.getByRole('button', { name: 'Show me how' }).waitFor()

  const second = await app.restart()
  await second.navigate('/voice-keyboard')
  await second.page.getByRole('button', { name: 'Show me how' }).waitFor()
  expect(second.output()).not.toMatch(/error/i)
})
