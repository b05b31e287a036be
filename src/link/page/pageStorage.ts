const inMemory = new Map<string, string>()

/** A browser that blocks it throws at its very name. */
function browserStorage(): Storage | undefined {
  try {
    return sessionStorage
  } catch {
    return undefined
  }
}

/** Without it there are no cookies either, and the host answers nobody. */
export const isStorageBlocked = browserStorage() === undefined

/** What this page keeps over a reload. What the browser has no room for lasts until then: a sale must not end on it. */
export const pageStorage = {
  getItem: (key: string): string | null => inMemory.get(key) ?? browserStorage()?.getItem(key) ?? null,

  setItem(key: string, value: string): void {
    try {
      sessionStorage.setItem(key, value)
      inMemory.delete(key)
    } catch {
      this.removeItem(key)
      inMemory.set(key, value)
    }
  },

  removeItem(key: string): void {
    inMemory.delete(key)
    browserStorage()?.removeItem(key)
  },
}
