/** Milliseconds before a loading sign appears. During a shorter wait it would only flicker. */
export const noticeableWait = 300
