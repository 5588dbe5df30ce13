const MAX_WAITING_ACTIONS = 200

/** A crash-reporting client that is loaded after the first reports were made, or never. */
export interface LateClient<Client> {
  /** Runs the action with the client, at once or when it has come; never throws. Without a client nothing happens. */
  use(action: (client: Client) => void): void
  /** Ends the wait; null says that none will come. */
  provide(client: Client | null): void
  readonly settled: Promise<Client | null>
}

export function createLateClient<Client>(): LateClient<Client> {
  const waiting: ((client: Client) => void)[] = []
  let current: Client | null | undefined
  let settle: (client: Client | null) => void
  const settled = new Promise<Client | null>((resolve) => {
    settle = resolve
  })

  function run(action: (client: Client) => void, client: Client): void {
    try {
      action(client)
    } catch {
      // A report that fails must not become a failure of what it reports.
    }
  }

  return {
    settled,
    use(action) {
      if (current) run(action, current)
      else if (current === undefined && waiting.push(action) > MAX_WAITING_ACTIONS) waiting.shift()
    },
    provide(client) {
      current = client
      settle(client)
      for (const action of waiting.splice(0)) {
        if (client !== null) run(action, client)
      }
    },
  }
}
