import { randomUUID } from 'node:crypto'

/** An outside program that waits for the user's permission. The user is known only once they answer. */
interface ConsentRequest {
  readonly clientName: string
  readonly redirectUri: string
}

export type ConsentRequests = ReturnType<typeof createConsentRequests>

export function createConsentRequests() {
  const pending = new Map<string, ConsentRequest>()
  return {
    begin(request: ConsentRequest): string {
      const id = randomUUID()
      pending.set(id, request)
      return id
    },

    find: (id: string) => pending.get(id),

    /** Each request is answered once. */
    take(id: string): ConsentRequest | undefined {
      const request = pending.get(id)
      pending.delete(id)
      return request
    },
  }
}
