import DOMPurify from 'dompurify'

/** Removes scripts, form elements and stylesheets from HTML. Links open in a new window. */
export function cleanHtml(html: string) {
  const body = DOMPurify.sanitize(html, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
    FORBID_ATTR: ['class', 'id', 'popover'],
    RETURN_DOM: true,
  }) as HTMLElement
  for (const link of body.querySelectorAll<HTMLAnchorElement>('a, area')) {
    Object.assign(link, { target: '_blank', rel: 'noopener noreferrer' })
  }
  return body.innerHTML
}
