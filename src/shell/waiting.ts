/** Milliseconds. A shorter wait needs no sign, which would only flicker. */
export const noticeableWait = 300
