import { onScopeDispose, watch } from 'vue'
import { settings } from '../settings'
import type { MapContext } from './map'
import { createSheet, type Sheet } from './sheet'

/** Milliseconds after which a failed tile may be requested again when the map moves. */
const pause = 1000

/** Milliseconds between retries while the map doesn't move. They double from `first` up to `last`. */
const retries = { first: 5000, last: 60_000 }

/** Milliseconds before tiles of a new zoom level are requested. A quick zoom skips the levels between. */
const rest = 150

/** Shows the map service's tiles. Those of earlier zoom levels stay visible until the new ones load. */
export function useStreets({ map, view, frame }: MapContext) {
  const ground = document.createElement('div')
  map.getOverlayContainer()!.append(ground)
  let newest: Sheet | undefined
  const beneath: Sheet[] = []
  const awaited = new Set<HTMLImageElement>()
  const failed: { tile: HTMLImageElement; at: number }[] = []

  let wait = retries.first
  let retrying: ReturnType<typeof setTimeout> | undefined
  function retry() {
    retrying = undefined
    wait = Math.min(wait * 2, retries.last)
    askAgain()
  }
  onScopeDispose(() => clearTimeout(retrying))

  function tileAt(z: number, x: number, y: number) {
    if (Math.min(x, y) < 0 || Math.max(x, y) >= 2 ** z) return undefined
    const tile = new Image()
    tile.alt = ''
    tile.decoding = 'async'
    tile.src = settings.mapTiles.replace(/\{([xyz])\}/g, (_, name: 'x' | 'y' | 'z') =>
      String({ x, y, z }[name]),
    )
    awaited.add(tile)
    tile.onload = () => {
      awaited.delete(tile)
      tile.hidden = false
      wait = retries.first
      if (hasArrived()) dropBeneath()
    }
    tile.onerror = () => {
      tile.hidden = true
      failed.push({ tile, at: Date.now() })
      retrying ??= setTimeout(retry, wait)
    }
    return tile
  }

  /** Cancels the tile requests of other zoom levels, which would delay visible tiles and other responses. */
  function callOff(wanted?: Sheet) {
    for (const tile of awaited) {
      if (tile.parentNode === wanted?.element) continue
      awaited.delete(tile)
      tile.removeAttribute('src')
      tile.remove()
    }
  }
  onScopeDispose(callOff)

  /** Keeps up to three earlier zoom levels visible. Never drops the oldest, as only that one is complete. */
  function putBeneath(sheet: Sheet) {
    callOff()
    if (sheet.element.firstChild) beneath.push(sheet)
    else sheet.element.remove()
    if (beneath.length > 3) beneath.splice(1, 1)[0].element.remove()
  }

  const hasArrived = () =>
    beneath.length > 0 &&
    frame.value!.isAtRest &&
    [...newest!.element.querySelectorAll('img')].every((tile) => tile.naturalWidth)

  const dropBeneath = () => beneath.splice(0).forEach(({ element }) => element.remove())

  function lay(zoom: number) {
    if (newest) putBeneath(newest)
    newest = createSheet('tiles', { zoom, draw: (x, y) => tileAt(zoom, x, y) })
    ground.append(newest.element)
    return newest
  }

  let resting: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(resting))

  watch(frame, (now) => {
    if (!now) return
    clearTimeout(resting)
    const zoom = Math.round(view.getZoomForResolution(now.resolution)!)
    const sheet = newest ?? lay(zoom)
    if (zoom !== sheet.zoom) {
      resting = setTimeout(() => {
        lay(zoom)
        map.render()
      }, rest)
    } else if (!sheet.fill(now)) map.render()
    callOff(sheet)
    if (hasArrived()) dropBeneath()
    for (const one of [...beneath, sheet]) one.move(now)
  })

  function askAgain() {
    while (failed.length && Date.now() - failed[0].at > pause) {
      const { tile } = failed.shift()!
      if (awaited.has(tile)) tile.setAttribute('src', tile.src)
    }
  }
  map.on('moveend', askAgain)
}
