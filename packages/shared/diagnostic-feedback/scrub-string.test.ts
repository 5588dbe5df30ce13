import { expect, test } from 'vitest'
import { scrubString } from './scrub-string'

test.each([
  ['open /Users/bob/Documents/My Report.pdf failed', 'open [REDACTED_PATH] failed'],
  ['open /Users/u1/Documents/My Notes/plan.txt:12:3 now', 'open [REDACTED_PATH]:12:3 now'],
  ['at /Users/bob/app/main.mjs:12:5', 'at [REDACTED_PATH]:12:5'],
  ['dir=/Users/bob/ then', 'dir=[REDACTED_PATH]/ then'],
  ['C:\\Users\\John Smith\\Desktop\\notes.txt saved', '[REDACTED_PATH] saved'],
  ['"C:\\\\Users\\\\bob\\\\a.txt"', '"[REDACTED_PATH]"'],
  ['\\\\server\\Users\\bob\\a.txt is gone', '[REDACTED_PATH] is gone'],
  ['/home/bob/My notes are here', '[REDACTED_PATH] notes are here'],
  ['PATH=/home/bob/bin:/home/eve/bin', 'PATH=[REDACTED_PATH]:[REDACTED_PATH]'],
  ['/Users/ alone', '/Users/ alone'],
  [
    'https://example.com/Users/bob and example.com/Users/bob',
    'https://example.com/Users/bob and example.com/Users/bob',
  ],
  ['Bearer abcdefgh!', '[REDACTED_TOKEN]!'],
  ['Bearer abcdefg!', 'Bearer abcdefg!'],
  ['id eyJhbGciOi.eyJzdWIi.c2ln-_ ok', 'id [REDACTED_TOKEN] ok'],
  ['desk-abcdefghij0123456789', 'de[REDACTED_TOKEN]'],
  ['?email=x&page=2&Access_Token=y#end', '?email=[REDACTED]&page=2&Access_Token=[REDACTED]#end'],
  ['?refresh.token=x', '?refresh.token=x'],
  ['a4:83:e7:0c:1f:92 a4-83-e7-0c-1f-92 a483.e70c.1f92', '[REDACTED_MAC] [REDACTED_MAC] [REDACTED_MAC]'],
  ['a4:83:e7:0c:1f:92:01 a483e70c1f92', 'a4:83:e7:0c:1f:92:01 a483e70c1f92'],
  ['on studio.local and bobs-macbook-pro.fritz.box.', 'on [REDACTED_HOST] and [REDACTED_HOST].'],
  ['my-macbookish thing in locale.localized', 'my-macbookish thing in locale.localized'],
])('%s', (text, scrubbed) => {
  expect(scrubString(text)).toBe(scrubbed)
})

test.each([
  'x-access-token: *',
  'X-Access-Token=*',
  'Sec-WebSocket-Protocol: x-access-token_*',
  "{ accessToken: '*' }",
  '{"authToken":"*"}',
  '"{\\"refreshToken\\":\\"*\\"}"',
  'id_token=*',
  'identity-token = *',
  '?token=*',
  'http://127.0.0.1:5000/done#tok=*',
])('the token that travels as %s', (text) => {
  expect(scrubString(`${text.replace('*', 'k3y.Of-the_user')} went out`)).toBe(
    `${text.replace('*', '[REDACTED]')} went out`,
  )
})

test.each([
  ['/users/bob/Library/Logs', '[REDACTED_PATH]'],
  ['file:///Users/Bob, then', '[REDACTED_PATH], then'],
  ['/srv/Users/bobby', '/srv/Users/bobby'],
  [
    'bob: bob.local bobby xbob bob_x bob-x [bob]',
    '[REDACTED_USER]: [REDACTED_USER].local bobby xbob bob_x bob-x [bob]',
  ],
  ['BOBS-MBP.local or Bobs-MBP', '[REDACTED_HOST] or [REDACTED_HOST]'],
])('what is known of the user in %s', (text, scrubbed) => {
  expect(scrubString(text, { homedir: '/Users/Bob', hostname: 'Bobs-MBP.local', username: 'bob' })).toBe(scrubbed)
})

test('redacts a home folder with a space completely, and does not treat a common word as a name', () => {
  const hints = { homedir: '/home/Bob Smith', username: 'admin' }
  expect(scrubString('/home/Bob Smith was opened by admin', hints)).toBe('[REDACTED_PATH] was opened by admin')
})

// A rule that starts again at each of a million characters would not end within the time of a test.
test.each(['eyJ', 'a-', '\\', 'a.', '/home/a ', ':1', 'Bearer ', 'token="'])('a megabyte of %j', (part) => {
  const text = part.repeat(2 ** 20 / part.length)
  expect(scrubString(`${text} /home/bob/x`, { homedir: '/home/bob' })).toMatch(/ \[REDACTED_PATH\]$/)
})
