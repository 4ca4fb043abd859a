/** For case-sensitive fields, such as user names and passwords. iPhones would capitalise the first letter. */
export const noAutocorrect = { autocapitalize: 'none', autocorrect: 'off' } as const
