import { replaceModule } from './replaceModule.ts'

/** Axios knows two ways to send from a browser and takes the first; the login need not wait for the other. */
export const oneAdapter = () =>
  replaceModule(
    /axios\/lib\/adapters\/fetch\.js$/,
    () => 'export const getFetch = () => null, isFetchAdapter = () => false',
  )
