import type { Plugin } from 'vite'

/** Axios knows two ways to send from a browser and takes the first; the login need not wait for the other. */
export const oneAdapter = (): Plugin => ({
  name: 'one-adapter',
  apply: 'build',
  load: {
    filter: { id: /axios\/lib\/adapters\/fetch\.js$/ },
    handler: () => 'export const getFetch = () => null, isFetchAdapter = () => false',
  },
})
