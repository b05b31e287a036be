/** Whether the location is the page of this path or one below it. */
export const isRouteActive = (location: string, path: string) => location === path || location.startsWith(`${path}/`)
