/**
 * A web address in plain text; `split` leaves it at the odd indices. It ends at the first character that is not ASCII:
 * Chinese text follows it without a space.
 */
export const BARE_URL = /(?<![a-z\d])(https?:\/\/[a-z\d](?:[\w.~:/?#@!$&+,;=%*-]|\([\w.,%-]*\))*(?<![.,:;!?*~_]))/i
