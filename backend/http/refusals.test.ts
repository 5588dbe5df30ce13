import { afterAll, beforeAll, expect, test } from 'vitest'
import { type FakeCloud, startFakeCloud } from '#fake-cloud/fake-cloud'
import { createTestClient, type TestClient } from '#fake-cloud/test-client'
import { API_CODE } from '#shared/backend-api/codes'
import { textDigest } from '#shared/text/text-digest'

const MEMO = { id: 'm', content: 'Seen', originalContent: 'Seen', color: null, tags: [], version: 1, editTime: 0 }
const SKILL = { id: 's', name: 'Short', description: '', instruction: 'Seen', icon: '', authorName: '', role: 'user' }
const STATE = {
  'notes.n.title': 'Seen',
  'notes.n.memos': [MEMO],
  contacts: [{ contactId: 'c', name: 'Bo', notes: 'Seen' }],
  skills: [{ ...SKILL, isEnabled: true }],
  memories: [{ id: 'y', content: 'Seen', createTime: '' }],
  'settings.theme': 'Seen',
}

let backend: FakeCloud
let client: TestClient
beforeAll(async () => {
  backend = await startFakeCloud({ port: 0, recogniser: null })
  client = createTestClient(backend.url, 'ida')
  await client.post('/note/add', { noteId: 'n', source: 'desktop', type: 'note' })
  for (const [path, value] of Object.entries(STATE)) await client.control({ do: 'state', set: { path, value } })
})
afterAll(() => backend.close())

const memo = { noteId: 'n', memoId: 'm', source: 'desktop' }

test.each<[place: string, route: string, edit: (replaces: string) => object]>([
  ['notes.n.title', '/note/edit', (replaces) => ({ noteId: 'n', source: 'desktop', title: 'New', replaces })],
  ['notes.n.memos.0.content', '/note/memo/edit', (replaces) => ({ ...memo, content: 'New', replaces })],
  ['notes.n.memos.0.originalContent', '/note/memo/edit', (replaces) => ({ ...memo, originalContent: 'New', replaces })],
  ['contacts.0.notes', '/contact/edit', (replaces) => ({ contactId: 'c', notes: 'New', replaces })],
  [
    'skills.0.instruction',
    '/agent/skill/update',
    (replaces) => ({ skillId: 's', name: 'Short', description: '', instruction: 'New', replaces }),
  ],
  ['memories.0.content', '/agent/memory/update', (replaces) => ({ id: 'y', content: 'New', replaces })],
  ['settings.theme', '/user/setting/update', (replaces) => ({ settings: [{ key: 'theme', value: 'New', replaces }] })],
])('%s is replaced only by a device that has seen it', async (get, route, edit) => {
  async function send(seen: string) {
    const { code } = (await (await client.post(route, edit(textDigest(seen)))).json()) as { code: number }
    return [code, await client.control({ do: 'state', get })]
  }
  expect(await send('Older')).toEqual([API_CODE.textChanged, 'Seen'])
  expect(await send('Seen')).toEqual([0, 'New'])
})
