import { expect, test, vi } from 'vitest'
import { sharePictures, withoutRequests } from './docx-limits'

test.each([
  ['background:URL(https://a.example)', 'background:none(https://a.example)'],
  ['background:u\\72l(//a.example)', 'background:u72l(//a.example)'],
  ['background:u\\rl(//a.example)', 'background:none(//a.example)'],
  ['background:image-set("//a.example" 1x)', 'background:none("//a.example" 1x)'],
  ['background:url(data:image/svg+xml;base64,AA)', 'background:none(data:image/svg+xml;base64,AA)'],
  ['--bullet:url(blob:a);content:"1.\\9\\a0"', '--bullet:url(blob:a);content:"1.\\9\\a0"'],
])('%s becomes %s', (css, safe) => {
  expect(withoutRequests(css)).toBe(safe)
})

test('a picture that is shown in many places is held once, until the preview ends', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL')
  const unused = async (_id: string): Promise<string | null> => null
  const parsed = {
    getPathById: (_part: unknown, id: string) => (id === 'gone' ? null : '/word/logo.png'),
    loadDocumentImage: unused,
    loadNumberingImage: unused,
  }
  const preview = new AbortController()
  sharePictures(parsed, { 'word/logo.png': Uint8Array.of(1) }, preview.signal)
  const url = await parsed.loadNumberingImage('bullet')
  expect(await Promise.all(['a', 'b', 'gone'].map((id) => parsed.loadDocumentImage(id)))).toEqual([url, url, null])
  preview.abort()
  expect(revoke.mock.calls).toEqual([[expect.stringMatching(/^blob:/)]])
})
