import { expect, test } from 'vitest'
import { resolveOAuthCallbackRoute, resolveOAuthCallbackRouteFromArgv } from './callback-routes'

const APP = 'tessaloom-global://app'

test.each([
  [`${APP}/auth/wechatWebLoginRedirect/?code=a%20b&state=s`, '/auth/wechatWebLoginRedirect?code=a+b&state=s'],
  ['https://app.tessaloom.invalid/auth/wechat-login-redirect?code=1', '/auth/wechatWebLoginRedirect?code=1'],
  [`${APP}/auth/wechatWebLoginRedirect?code=%20`, null],
  ['http://app.tessaloom.invalid/auth/wechat-login-redirect?code=1', null],
  ['https://app.tessaloom.invalid/published/page?code=1', null],
  [`${APP}/mcp/result?status=success&target=calendar_account`, '/calendar?mcpResult=success'],
  [`${APP}/mcp/result?status=fail`, '/ai/connectors?mcpResult=fail'],
  [`${APP}/mcp/result?status=success&target=billing`, null],
  [`${APP}/mcp/result?status=ok`, null],
  [`${APP}/custom-mcp/result?status=success`, '/ai/connectors?customMcpAuth=success'],
  ['tessaloom-global://other/mcp/result?status=success', null],
  ['not an address', null],
])('%s leads to %s', (address, route) => {
  expect(resolveOAuthCallbackRoute(address)).toBe(route)
})

test('the last URL on a command line wins', () => {
  const argv = ['app', `${APP}/mcp/result?status=fail`, `${APP}/custom-mcp/result?status=fail`, '--flag']
  expect(resolveOAuthCallbackRouteFromArgv(argv)).toBe('/ai/connectors?customMcpAuth=fail')
})
