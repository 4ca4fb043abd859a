import { type Component, defineAsyncComponent, h } from 'vue'

export { addressAt, searchPlaces } from './addresses'
export { default as MarkerPicture } from './MarkerPicture.vue'
export { headingOf, type Marker, type Position } from './positions'

type Parts = typeof import('./parts')

/** The map library comes with the first map that is shown; until then an empty box holds its place. */
const part = <Name extends keyof Parts>(name: Name, loadingComponent?: Component) =>
  defineAsyncComponent({
    loader: async () => (await import('./parts'))[name] as Component,
    loadingComponent,
    delay: 0,
    onError: (_error, retry) => void setTimeout(retry, 3000),
  }) as unknown as Parts[Name]

const EmptyBox = () => h('div', { class: 'map' })
EmptyBox.inheritAttrs = false

export const MapView = part('MapView', EmptyBox as Component)
export const Markers = part('Markers')
export const TrackLine = part('TrackLine')
export const MapWindow = part('MapWindow')
