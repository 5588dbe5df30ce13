const ID_SEGMENT = /^(\d+|[0-9a-f-]{16,})$/i

/** The URL as reports may carry it: without the query, which can identify a user, and with ids masked. */
export function endpointPath(url: string): string {
  const { pathname } = new URL(url, 'http://page')
  return pathname
    .split('/')
    .map((segment) => (ID_SEGMENT.test(segment) ? ':id' : segment))
    .join('/')
}
