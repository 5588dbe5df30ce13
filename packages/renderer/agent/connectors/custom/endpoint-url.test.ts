import { expect, test } from 'vitest'
import { validateMcpEndpointUrl } from './endpoint-url'

test.each([
  { address: ' ', result: { ok: false, reason: 'invalid' } },
  { address: 'example.com/mcp', result: { ok: false, reason: 'invalid' } },
  { address: 'ftp://example.com/mcp', result: { ok: false, reason: 'scheme' } },
  { address: 'http://example.com/mcp', result: { ok: false, reason: 'scheme' } },
  { address: 'http://localhost.example.com/mcp', result: { ok: false, reason: 'scheme' } },
  { address: 'http://[::1]:8080/mcp', result: { ok: true } },
  { address: ' https://example.com/v1/mcp//?key=1 ', result: { ok: true } },
  { address: 'https://example.com/mcp#x', result: { ok: false, reason: 'fragment' } },
  { address: 'https://example.com/api', result: { ok: true, hint: 'path' } },
  { address: 'https://example.com/MCP', result: { ok: true, hint: 'path' } },
])('the address "$address"', ({ address, result }) => {
  expect(validateMcpEndpointUrl(address)).toEqual(result)
})
