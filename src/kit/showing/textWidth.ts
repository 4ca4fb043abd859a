/** Width in Chinese characters; a letter counts 0.56. Separate from `lines.ts`: the start needs only this. */
export const widthOf = (text: string) => text.length - 0.44 * text.replace(/[^ -~]/g, '').length
