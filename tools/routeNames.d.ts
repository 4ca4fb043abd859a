/** Code outside `src` is compiled without the screens, so any route name and query is allowed there. */
declare module '@/shell/navigation' {
  interface RouteNames {
    // eslint-disable-next-line @typescript-eslint/no-explicit-any
    [name: string]: { query: any }
  }
}

export {}
