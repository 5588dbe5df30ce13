import { expect, test } from 'vitest'
import { LANDING_ROUTE, resolveInternalRoute } from './internal-route'

const PAGE = 'tessaloom-global://app/auth'

test.each([
  { value: '/boards?view=list#top', route: '/boards?view=list#top' },
  { value: 'tessaloom-global://app/ai', route: '/ai' },
  { value: undefined, route: LANDING_ROUTE },
  { value: '//evil.example', route: LANDING_ROUTE },
  { value: '/\\evil.example', route: LANDING_ROUTE },
  { value: 'tessaloom-global://app//evil.example', route: LANDING_ROUTE },
  { value: '/\t/evil.example', route: LANDING_ROUTE },
  { value: 'https://evil.example/boards', route: LANDING_ROUTE },
  { value: 'tessaloom-global://other/boards', route: LANDING_ROUTE },
  { value: 'javascript:alert(1)', route: LANDING_ROUTE },
])('$value leads to $route', ({ value, route }) => {
  expect(resolveInternalRoute(value, PAGE)).toBe(route)
})
