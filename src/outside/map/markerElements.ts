import { h, render } from 'vue'
import MarkerPicture from './MarkerPicture.vue'
import type { Marker, Picture } from './positions'

const pictures = new Map<Picture, Element>()

/** Renders each picture once, and returns clones of it. */
function copyOf(picture: Picture) {
  if (!pictures.has(picture)) {
    const holder = document.createElement('div')
    render(h(MarkerPicture, { picture }), holder)
    pictures.set(picture, holder.firstElementChild!)
  }
  return pictures.get(picture)!.cloneNode(true)
}

function marker(kind: string, label: string | undefined, tap: () => void) {
  const element = document.createElement(label ? 'button' : 'div')
  element.className = `marker ${kind}`
  if (label) {
    element.setAttribute('aria-label', label)
    element.onclick = tap
  }
  return element
}

/** Creates a marker. With a label it is a button, and `side` shows the label next to the picture. */
export function singleElement(
  { picture, label }: Pick<Marker, 'picture' | 'label'>,
  side: 'below' | 'left' | 'right' | undefined,
  tap: () => void,
) {
  const element = marker(picture, label, tap)
  element.append(copyOf(picture))
  if (label && side) {
    element.classList.add('labelled', side)
    element.appendChild(document.createElement('span')).textContent = label
  }
  return element
}

export function clusterElement(count: number, tap: () => void) {
  const element = marker('cluster', `${count}辆车`, tap)
  element.textContent = String(count)
  return element
}
