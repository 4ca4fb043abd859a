import { boundingExtent } from 'ol/extent'
import { defaults as gestures } from 'ol/interaction/defaults'
import type BaseLayer from 'ol/layer/Base'
import TileLayer from 'ol/layer/Tile'
import OlMap from 'ol/Map'
import { fromLonLat } from 'ol/proj'
import ImageTile from 'ol/source/ImageTile'
import type Tile from 'ol/Tile'
import View from 'ol/View'
import { inject, type InjectionKey, onScopeDispose } from 'vue'
import { settings } from '../settings'
import type { Position } from './positions'

export const mapKey: InjectionKey<OlMap> = Symbol('map')

/** The map of the `MapView` around a part. */
export const useMap = () => inject(mapKey)!

/** Puts a layer on the map for as long as the part lives. */
export function useLayer(layer: BaseLayer) {
  const map = useMap()
  map.addLayer(layer)
  onScopeDispose(() => map.removeLayer(layer))
  return map
}

export const projected = (position: Position) => fromLonLat([...position])

export const glide = 250

const tileSide = 256

/** A tile becomes pixels once, as fine as the screen; a drawn one would else be drawn anew in every frame. */
async function loadTile(z: number, x: number, y: number) {
  const image = new Image()
  image.src = settings.mapTiles.replace(/\{([xyz])\}/g, (_, name: 'x' | 'y' | 'z') =>
    String({ x, y, z }[name]),
  )
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = Math.round(tileSide * sharpness())
  canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas
}

/** Finer than this costs a cheap phone its frames and shows nothing more. */
const sharpness = () => Math.min(devicePixelRatio, 2)

export function createMap(centre: Position, zoom: number, minZoom: number, maxZoom: number) {
  const source = new ImageTile({ loader: loadTile, maxZoom: 18, transition: 0, wrapX: false })
  const map = new OlMap({
    controls: [],
    interactions: gestures({ altShiftDragRotate: false, pinchRotate: false }),
    layers: [new TileLayer({ source, cacheSize: 64 })],
    pixelRatio: sharpness(),
    // A finger trembles; that is still a tap.
    moveTolerance: 4,
    view: new View({
      center: projected(centre),
      zoom,
      minZoom,
      maxZoom,
      constrainResolution: true,
      enableRotation: false,
    }),
  })
  // What a weak network has dropped is asked for again with the next move.
  const failed: Tile[] = []
  source.on('tileloaderror', ({ tile }) => void failed.push(tile))
  map.on('moveend', () =>
    failed
      .splice(0)
      .slice(-24)
      .forEach((tile) => tile.load()),
  )
  return map
}

/** Shows all of the points, with room for their markers. */
export function fitView(map: OlMap, points: number[][], maxZoom: number, duration = 0) {
  if (points.length)
    map.getView().fit(boundingExtent(points), { padding: [48, 40, 40, 40], maxZoom, duration })
}
