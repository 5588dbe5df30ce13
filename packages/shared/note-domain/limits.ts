/** For a note and for a recording. */
export const MAX_ATTACHMENTS = 100

/** In UTF-16 units. */
export const MAX_TOPIC_NAME_LENGTH = 50
