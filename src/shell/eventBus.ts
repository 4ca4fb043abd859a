interface Events {
  /** The quick functions were saved. */
  updateModule: ''
  /** Shows a tab of the home, named by its component. */
  'tab-switch': string
}

type Name = keyof Events
type Listener = (payload: never) => void

const listeners = new Map<Name, Listener[]>()

/** How screens signal each other that do not stand in one another. */
export const EventBus = {
  on<Event extends Name>(event: Event, listener: (payload: Events[Event]) => void) {
    listeners.set(event, [...(listeners.get(event) ?? []), listener])
  },
  emit<Event extends Name>(event: Event, payload: Events[Event]) {
    for (const listener of listeners.get(event) ?? []) listener(payload as never)
  },
}
