import type { ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import type { ControlEffect } from '#shared/backend-api/control'
import { createBreakPoint } from './break-point'

/** Sends a JSON response, applying the faults that a test has injected. */
export async function sendJson(
  response: ServerResponse,
  effect: ControlEffect | undefined,
  status: number,
  text: string,
): Promise<void> {
  const { headers = {}, padTo = 0, cutAnswerAt: cutAt, stallAnswerAt: stallAt } = effect ?? {}
  const bytes = Buffer.from(text + ' '.repeat(Math.max(0, padTo - Buffer.byteLength(text))))
  response.statusCode = status
  response.setHeader('content-type', 'application/json; charset=utf-8')
  // A browser would keep notes on the disk that have long been deleted.
  response.setHeader('cache-control', 'no-store')
  response.setHeader('content-length', bytes.length)
  for (const [name, value] of Object.entries(headers)) {
    if (value === null) response.removeHeader(name)
    else response.setHeader(name, value)
  }
  if (cutAt === undefined && stallAt === undefined) response.end(bytes)
  else await pipeline([bytes], createBreakPoint({ cutAt, stallAt, cut: () => response.destroy() }), response)
}
