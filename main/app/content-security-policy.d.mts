export function createContentSecurityPolicy(html: string): string
