import { replaceModule } from './replaceModule.ts'

/** Removes the unused `fetch` adapter of Axios from the build, because Axios prefers XMLHttpRequest. */
export const oneAdapter = () =>
  replaceModule(
    /axios\/lib\/adapters\/fetch\.js$/,
    () => 'export const getFetch = () => null, isFetchAdapter = () => false',
  )
