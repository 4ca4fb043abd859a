/** Width in Chinese characters; a letter counts 0.56. Not in `lines.ts`, which the start-up doesn't load. */
export const widthOf = (text: string) => text.length - 0.44 * text.replace(/[^ -~]/g, '').length
