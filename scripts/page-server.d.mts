import type { IncomingMessage, ServerResponse } from 'node:http'

export function servePage(folder: string, request: IncomingMessage, response: ServerResponse): Promise<void>

export function servePages(folder: string): Promise<number>
