/** Any of these whole words. Each is a pattern, in which "_" stands for a space. */
export const anyOf = (...lists: readonly string[]) =>
  String.raw`(?<![\p{L}\p{N}])(?:${lists.join(' ').trim().replace(/\s+/g, '|').replaceAll('_', ' ')})(?![\p{L}\p{N}])`
