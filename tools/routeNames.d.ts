/** Outside `src` the screens are not read: any route may be named there, and be told anything. */
declare module '@/shell/navigation' {
  interface RouteNames {
    // eslint-disable-next-line @typescript-eslint/no-explicit-any
    [name: string]: { told: any }
  }
}

export {}
