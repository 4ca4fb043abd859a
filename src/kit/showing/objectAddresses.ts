import { getCurrentScope, onScopeDispose } from 'vue'

/** Creates URLs for downloaded pictures. Frees their memory when the component is removed. */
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
