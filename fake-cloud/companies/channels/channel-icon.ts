const COLORS: Readonly<Record<string, string>> = { wechat: '#2f9e62', telegram: '#3b82c4' }

/** A plain speech bubble, since the real marks belong to their owners. */
export function channelIcon(channel: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32" fill="${COLORS[channel] ?? '#7a8699'}"/><path d="M9 9h14a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2h-8l-5 4v-4H9a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2z" fill="#fff"/></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}
