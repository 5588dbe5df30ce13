/*
 * Checks which routes and window options are accepted, and that the error for a bad spec names the
 * failing fields by their paths.
 */
import { expect, test } from 'vitest'
import { validateWindowOpenSpec, validateWindowRoute } from './windows'

// The last route has 2049 characters, one more than the limit.
test.each(['', 'note', '//host/note', '/\\host/note', '/\t/host/note', `/${'a'.repeat(2048)}`])(
  'the route %j may lead out of the application',
  (route) => {
    expect(() => validateWindowRoute(route)).toThrow('Invalid window route')
  },
)

// The empty route breaks two rules but is named once, and an unknown key has an empty path, hence
// "(root)".
test('a page may ask for a window of its own, never for guest views', () => {
  const spec = { route: '/', size: { width: 1, height: 10_000 }, webviewTag: true }
  expect(validateWindowOpenSpec(spec)).toEqual({ ...spec, webviewTag: false })
  const wrong = { route: '', size: { width: 0 }, minSize: { width: 10_001 } }
  expect(() => validateWindowOpenSpec(wrong)).toThrow(/: route, size.width, size.height, minSize.width$/)
  expect(() => validateWindowOpenSpec({ route: '/', frame: false })).toThrow(/: \(root\)$/)
})
