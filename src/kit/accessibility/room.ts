/** Factor by which the phone's text size setting enlarges all text. */
export const textZoom = () => Number(document.documentElement.style.getPropertyValue('--zoom'))

/**
 * Sets `--zoom` to the factor by which the phone enlarges text, because CSS can't read it. Adds the class
 * `narrow` if a row has room for only little text.
 */
export function watchRoom() {
  const probe = document.createElement('span')
  probe.className = 'probe'
  probe.textContent = '国'.repeat(10)
  document.body.append(probe)
  const page = document.documentElement
  function look() {
    const zoom = probe.offsetWidth / 160 || 1
    // Tablets show two columns.
    const column = innerWidth < 720 ? innerWidth : innerWidth / 2
    page.style.setProperty('--zoom', String(zoom))
    page.classList.toggle('narrow', column / zoom < 340)
  }
  look()
  new ResizeObserver(look).observe(probe)
  addEventListener('resize', look)
}
