/*
 * Exports the map's helpers directly, but wraps the components of `./parts` so that one shared
 * dynamic import fetches them when the first is rendered.
 */
import { type Component, defineAsyncComponent } from 'vue'
import AwaitedMap from './AwaitedMap.vue'

export { addressAt } from './addresses'
export { setApart } from './apart'
export { default as MarkerPicture } from './MarkerPicture.vue'
export { headingOf, type Marker, type Position } from './positions'
export { outlineOf, rectangleOver, type Shape, type ShapeKind } from './shapes'

type Parts = typeof import('./parts')

/** Defines a component that is loaded, together with the map library, when it is first used. */
const part = <Name extends keyof Parts>(name: Name, loadingComponent?: Component) =>
  defineAsyncComponent({
    loader: async () => (await import('./parts'))[name] as Component,
    loadingComponent,
    delay: 0,
    // Vue keeps the load pending until `retry` runs, so a failed download is repeated every three
    // seconds without limit.
    onError: (_error, retry) => void setTimeout(retry, 3000),
  }) as unknown as Parts[Name]

/**
 * Only this one shows a placeholder, at once because `delay` is 0.
 */
export const MapView = part('MapView', AwaitedMap)
export const Markers = part('Markers')
export const MovingMarker = part('MovingMarker')
export const TrackLine = part('TrackLine')
export const MapWindow = part('MapWindow')
export const DrawingTool = part('DrawingTool')
