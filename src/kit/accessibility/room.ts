/** How much larger than drawn the phone shows its texts. */
export const textZoom = () => Number(document.documentElement.style.getPropertyValue('--zoom'))

/**
 * Notes on the page the size of its texts, which neither `em` nor a media query knows, and whether it leaves few
 * of them a row.
 */
export function watchRoom() {
  const probe = document.createElement('span')
  probe.className = 'probe'
  probe.textContent = '国'.repeat(10)
  document.body.append(probe)
  const page = document.documentElement
  function look() {
    const zoom = probe.offsetWidth / 160 || 1
    // A tablet has two columns.
    const column = innerWidth < 720 ? innerWidth : innerWidth / 2
    page.style.setProperty('--zoom', String(zoom))
    page.classList.toggle('narrow', column / zoom < 340)
  }
  look()
  new ResizeObserver(look).observe(probe)
  addEventListener('resize', look)
}
