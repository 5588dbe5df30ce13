/*
 * Sends reports through the real Sentry client to a local HTTP server and inspects what arrives.
 * The reporter is created on a late client, which `beforeAll` provides once the server's port is
 * known. Both tests share `received`, and `takeReports` empties it, so their order matters. They
 * check redaction, the suppression of a repeated error and the delivery of a fatal error after a
 * restart.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { gunzipSync } from 'node:zlib'
import { close } from '@sentry/node'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { createLateClient } from '#shared/diagnostic-feedback/late-client'
import { type CoreSentryOptions, startCoreSentry } from './core-sentry'
import { type CoreCrashClient, createDesktopReporter } from './desktop-reporter'

type Item = Record<string, unknown>

/** A fake crash-reporting service that records everything sent to it. */
const received: Item[] = []
const service = createServer((request, response) => {
  const chunks: Buffer[] = []
  request.on('data', (chunk) => chunks.push(chunk))
  request.on('end', () => {
    const body = Buffer.concat(chunks)
    // The client may compress a body, so both forms are accepted.
    const text = (request.headers['content-encoding'] === 'gzip' ? gunzipSync(body) : body).toString()
    // An envelope is a series of JSON lines. Its first line is a header that can carry an
    // `event_id` itself and would be counted as a second event, so it is dropped. Item headers and
    // payloads are both recorded.
    received.push(
      ...text
        .split('\n')
        .slice(1)
        .filter(Boolean)
        .map((line) => JSON.parse(line)),
    )
    response.end('{}')
  })
})
const folder = mkdtempSync(path.join(os.tmpdir(), 'reports-'))
const crashClient = createLateClient<CoreCrashClient>()
const reporter = createDesktopReporter(crashClient)
let options: CoreSentryOptions

beforeAll(async () => {
  // The address of the service contains its port, which is known only after it listens.
  await new Promise<void>((resolve) => service.listen(0, '127.0.0.1', resolve))
  options = {
    dsn: `http://${'a'.repeat(32)}@127.0.0.1:${(service.address() as AddressInfo).port}/1`,
    release: 'tessaloom-desktop@1.2.3',
    environment: 'development',
    channel: 'stable',
    isPackaged: false,
    tags: { platform: 'desktop' },
    unsentReportPath: path.join(folder, 'unsent'),
    isIgnoredFault: (error) => String(error).includes('ERR_NETWORK_CHANGED'),
  }
  crashClient.provide(startCoreSentry(options))
})

afterAll(() => {
  service.close()
  rmSync(folder, { recursive: true })
})

async function takeReports(count: number): Promise<Item[]> {
  // Waits for the number of events, but returns the other recorded items too, such as headers and
  // attachments.
  await vi.waitFor(() => expect(received.filter((item) => 'event_id' in item)).toHaveLength(count))
  return received.splice(0)
}

/**
 * Fragments of the private values used below. Case is ignored, so "Bob's" in the breadcrumb's
 * message counts as well.
 */
const PRIVATE = /bob|k3y|a4:83|plan\.txt/i

test('a report arrives once, with nothing private in any part of it', async () => {
  const attachment = { filename: 'state.json', data: '{"accessToken":"k3y","path":"/home/bob/My Notes/plan.txt"}' }
  reporter.addDesktopBreadcrumb({
    category: 'main.log',
    message: "Connected to Bob's AirPods",
    data: { authToken: 'k3y', address: 'a4:83:e7:0c:1f:92' },
  })
  // Both attempts have the same kind and key, and only the first may arrive. The reporter's own
  // `error_category` must also win over the tag given here.
  for (const attempt of [1, 2]) {
    reporter.reportDesktopError(new Error('Cannot read /home/bob/My Notes/plan.txt'), {
      kind: 'ipc',
      key: ['notes', 'FAILED'],
      tags: { attempt: String(attempt), error_category: 'mine' },
      extra: { url: 'https://api/notes?accessToken=k3y&page=2' },
      attachment,
    })
  }
  reporter.reportDesktopWarning('Slow answer from a4:83:e7:0c:1f:92', { kind: 'ring' })

  // One error and one warning.
  const reports = await takeReports(2)
  expect(JSON.stringify(reports)).not.toMatch(PRIVATE)
  const events = reports.filter((item) => 'event_id' in item)
  expect(events).toMatchObject([
    {
      level: 'error',
      exception: { values: [{ value: 'Cannot read [REDACTED_PATH]' }] },
      fingerprint: ['desktop', 'ipc', 'notes', 'FAILED'],
      tags: { platform: 'desktop', attempt: '1', error_category: 'ipc', error_scope: 'notes:FAILED' },
      extra: { url: 'https://api/notes?accessToken=[REDACTED]&page=2' },
      breadcrumbs: [{ category: 'main.log', data: { authToken: '[REDACTED]', address: '[REDACTED_MAC]' } }],
    },
    { level: 'warning', message: 'Slow answer from [REDACTED_MAC]', fingerprint: ['desktop', 'ring'] },
  ])
  // The attachment is a single line of JSON, so the service recorded it as an item of its own.
  expect(reports).toContainEqual({ accessToken: '[REDACTED]', path: '[REDACTED_PATH]' })
  expect(reporter.getRecentMainFaults().map((fault) => fault.eventId)).toEqual(events.map((event) => event.event_id))
})

test('the fault that ends the process is sent by the next run', async () => {
  // Emitting this event by hand informs its listeners without ending the process. The first error
  // matches `isIgnoredFault`, so only the second may be reported.
  process.emit('uncaughtExceptionMonitor', new Error('net::ERR_NETWORK_CHANGED'))
  process.emit('uncaughtExceptionMonitor', new Error('No such folder: /home/bob/Music'))
  expect(received).toEqual([])

  // Closing the client and starting it again with the same options, and so the same
  // `unsentReportPath`, plays the part of the next run.
  await close()
  startCoreSentry(options)
  // The skipped first item is the event's item header.
  const [, event] = await takeReports(1)
  expect(event).toMatchObject({ level: 'fatal', exception: { values: [{ value: 'No such folder: [REDACTED_PATH]' }] } })
})
