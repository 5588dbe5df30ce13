/**
 * A web address in plain text; `split` leaves it at the odd indices. It may hold Latin letters with accents ("ü"), and ends
 * at the first character of another script: Chinese text follows it without a space.
 */
export const BARE_URL =
  /(?<![a-z\d])(https?:\/\/[a-z\dÀ-ɏ](?:[\wÀ-ɏ.~:/?#@!$&+,;=%*-]|\([\wÀ-ɏ.,%-]*\))*(?<![.,:;!?*~_]))/i
