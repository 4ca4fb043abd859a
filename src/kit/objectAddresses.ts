import { onScopeDispose } from 'vue'

/** Local addresses of pictures; the memory is freed together with the screen. */
export function useObjectAddresses() {
  const addresses: string[] = []
  onScopeDispose(() => addresses.forEach((address) => URL.revokeObjectURL(address)))
  return (bytes: Blob) => {
    const address = URL.createObjectURL(bytes)
    addresses.push(address)
    return address
  }
}
