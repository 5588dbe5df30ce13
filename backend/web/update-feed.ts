import type { ServerResponse } from 'node:http'
import type { ControlEffect } from '#shared/backend-api/control'
import type { UpdateFeed } from '#shared/backend-api/update-feed'
import { sendJson } from '../http/send-json'

export const UPDATE_FEED_PATH = '/desktop/stable/darwin/arm64/RELEASES.json'

/** There is no newer release unless a test injects one. */
const NO_UPDATE: UpdateFeed = { currentRelease: '0.0.0', releases: [] }

export function serveUpdateFeed(response: ServerResponse, effect: ControlEffect | undefined): Promise<void> {
  return sendJson(response, effect, effect?.status ?? 200, effect?.raw ?? JSON.stringify(effect?.body ?? NO_UPDATE))
}
