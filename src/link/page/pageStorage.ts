type BrowserStorage = 'sessionStorage' | 'localStorage'

/** A browser that blocks it throws at its very name. */
function browserStorage(name: BrowserStorage): Storage | undefined {
  try {
    return globalThis[name]
  } catch {
    return undefined
  }
}

/** Without it there are no cookies either, and the host answers nobody. */
export const isStorageBlocked = browserStorage('sessionStorage') === undefined

/** What the browser has no room for lasts until the page is loaded anew: a sale must not end on it. */
function storageIn(name: BrowserStorage) {
  const inMemory = new Map<string, string>()
  return {
    getItem: (key: string): string | null => inMemory.get(key) ?? browserStorage(name)?.getItem(key) ?? null,

    setItem(key: string, value: string): void {
      try {
        globalThis[name].setItem(key, value)
        inMemory.delete(key)
      } catch {
        this.removeItem(key)
        inMemory.set(key, value)
      }
    },

    removeItem(key: string): void {
      inMemory.delete(key)
      browserStorage(name)?.removeItem(key)
    },
  }
}

/** What this page keeps over a reload. */
export const pageStorage = storageIn('sessionStorage')

/** What is still there when the window has gone, for every other one. */
export const lastingStorage = storageIn('localStorage')
