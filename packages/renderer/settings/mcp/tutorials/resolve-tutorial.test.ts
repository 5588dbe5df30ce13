import { expect, test } from 'vitest'
import type { McpClient } from '../client-catalogue'
import { resolveClientTutorial } from './resolve-tutorial'
import type { ClientTutorial } from './tutorials'

const logo = { char: 'D', background: '', foreground: '' }
const client = (id: string, access: McpClient['access'] = 'own') => ({ id, name: '$& Desk', access, logo })
const tutorial = (appliesTo: string): ClientTutorial => ({
  appliesTo,
  blocks: [{ kind: 'steps', items: [{ text: '{{MCP_URL}} {{MCP_URL}}' }, { text: '', sub: ['{{SKILL_REPO}}'] }] }],
})
const content = {
  de: { clients: { a: tutorial('de') }, skill: tutorial('{{APP}} und {{APP}}') },
  en: { clients: { b: tutorial('en') }, skill: tutorial('en') },
  'zh-CN': { clients: { b: tutorial('zh'), c: tutorial('zh') }, skill: tutorial('zh') },
}

test.each([
  { wanted: client('a'), appliesTo: 'de' },
  { wanted: client('b'), appliesTo: 'en' },
  { wanted: client('c'), appliesTo: 'zh' },
  { wanted: client('d'), appliesTo: undefined },
  { wanted: client('d', 'skill'), appliesTo: '$& Desk und $& Desk' },
])('the tutorial of $wanted.id ($wanted.access) is "$appliesTo"', ({ wanted, appliesTo }) => {
  const found = resolveClientTutorial(wanted, 'de', content)
  expect(found?.appliesTo).toBe(appliesTo)
  expect(JSON.stringify(found) ?? '').not.toMatch(/{{|undefined/)
})
