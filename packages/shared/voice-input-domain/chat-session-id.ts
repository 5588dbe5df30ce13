/** Ids of this form can be opened; any other only leads to the chat page. */
export const CHAT_SESSION_ID = /^[A-Za-z0-9_-]{1,128}$/
