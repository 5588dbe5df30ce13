export function claimFile(
  file: string,
  owner: string,
  options?: { readonly waits?: boolean; readonly signal?: AbortSignal },
): Promise<number | null>
