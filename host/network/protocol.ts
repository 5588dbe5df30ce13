/*
 * Holds the custom schemes, which can be declared only until the application is ready, and their
 * handlers, which can be added only from then on. A request finds its handler by the scheme of its
 * URL, and `addressConfig` passes the declared schemes on together with a key drawn once per
 * instance.
 */
import { randomBytes } from 'node:crypto'
import { assertReady, isReady } from '../app/readiness'
import { HostObject } from '../host-object'
import type { AddressConfig } from '../ipc/page-messages'

type SchemeHandler = (request: Request) => Response | Promise<Response>

interface CustomScheme {
  scheme: string
  privileges?: { standard?: boolean }
}

/** The application's custom schemes and their handlers. */
export class Protocol extends HostObject {
  private readonly handlers = new Map<string, SchemeHandler>()
  private schemes: CustomScheme[] = []
  private readonly key = randomBytes(12).toString('hex')

  registerSchemesAsPrivileged(schemes: CustomScheme[]): void {
    if (isReady()) throw new Error('protocol.registerSchemesAsPrivileged should be called before app is ready')
    // Replaces the list, so a second call drops the schemes of the first.
    this.schemes = schemes
  }

  handle(scheme: string, handler: SchemeHandler): void {
    assertReady('protocol')
    if (this.handlers.has(scheme)) throw new Error(`The scheme ${scheme} has a handler already`)
    this.handlers.set(scheme, handler)
  }

  isProtocolHandled(scheme: string): boolean {
    return this.handlers.has(scheme)
  }

  async answer(request: Request): Promise<Response> {
    // Without a handler the answer is a 404 response, not a rejection. An error thrown by a
    // handler does reject.
    const handler = this.handlers.get(new URL(request.url).protocol.slice(0, -1))
    return handler === undefined ? new Response('Not found', { status: 404 }) : handler(request)
  }

  addressConfig(isPackaged: boolean): AddressConfig {
    // The first scheme marked `standard` wins, and it is passed on only when packaged.
    const pageScheme = this.schemes.find(({ privileges }) => privileges?.standard)?.scheme
    return {
      pageScheme: isPackaged ? pageScheme : undefined,
      schemes: this.schemes.map(({ scheme }) => scheme),
      key: this.key,
    }
  }
}

export const protocol = new Protocol()
