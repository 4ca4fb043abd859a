/** In Chinese characters; a digit or a letter is a little over half as wide. The start needs it, and none of `lines.ts`. */
export const widthOf = (text: string) => text.length - 0.44 * text.replace(/[^ -~]/g, '').length
