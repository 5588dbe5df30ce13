export function desktopFile(name: string): string | null
