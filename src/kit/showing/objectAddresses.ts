import { getCurrentScope, onScopeDispose } from 'vue'

/** Local addresses of pictures; the memory is freed together with the screen, also when a picture comes late. */
export function useObjectAddresses() {
  const screen = getCurrentScope()!
  const addresses: string[] = []
  onScopeDispose(() => addresses.forEach((address) => URL.revokeObjectURL(address)))
  return (picture: Blob | string) => {
    if (!screen.active) return ''
    if (typeof picture === 'string') return picture
    const address = URL.createObjectURL(picture)
    addresses.push(address)
    return address
  }
}
