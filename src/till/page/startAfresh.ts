/** Loads the page as if it had just been opened: what it kept, such as a cart, belongs to data that are gone. */
export function startAfresh(): void {
  sessionStorage.clear()
  location.assign('/')
}
