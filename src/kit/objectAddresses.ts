import { getCurrentScope, onScopeDispose } from 'vue'

/** Local addresses of pictures; the memory is freed together with the screen, also when a picture comes late. */
export function useObjectAddresses() {
  const screen = getCurrentScope()!
  const addresses: string[] = []
  onScopeDispose(() => addresses.forEach((address) => URL.revokeObjectURL(address)))
  return (bytes: Blob) => {
    if (!screen.active) return ''
    const address = URL.createObjectURL(bytes)
    addresses.push(address)
    return address
  }
}
