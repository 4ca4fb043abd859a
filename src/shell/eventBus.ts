interface Events {
  /** The user has changed the frequently used functions of the home. */
  updateModule: ''
  /** Switches the home to the tab with this component name. */
  'tab-switch': string
}

type Name = keyof Events
type Listener = (payload: never) => void

const listeners = new Map<Name, Listener[]>()

export const EventBus = {
  on<Event extends Name>(event: Event, listener: (payload: Events[Event]) => void) {
    listeners.set(event, [...(listeners.get(event) ?? []), listener])
  },
  emit<Event extends Name>(event: Event, payload: Events[Event]) {
    for (const listener of listeners.get(event) ?? []) listener(payload as never)
  },
}
