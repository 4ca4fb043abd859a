import { replaceModule } from './replaceModule.ts'

/** Removes the `fetch` adapter of Axios from the build. Axios prefers XMLHttpRequest and never uses it. */
export const oneAdapter = () =>
  replaceModule(
    /axios\/lib\/adapters\/fetch\.js$/,
    () => 'export const getFetch = () => null, isFetchAdapter = () => false',
  )
