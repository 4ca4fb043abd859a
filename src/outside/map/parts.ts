export { default as MapView } from './MapView.vue'
export { default as MapWindow } from './MapWindow.vue'
export { default as Markers } from './Markers.vue'
export { default as TrackLine } from './TrackLine.vue'
