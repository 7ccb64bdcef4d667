/** What found no room in the browser's store. */
const unstored = new Map<string, string>();

/** What this window knows through its reloads. Where the browser's store is full it knows that until the next one, and no action fails. */
export const windowStore: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> = {
  getItem: (key) => unstored.get(key) ?? sessionStorage.getItem(key),
  setItem(key, value) {
    windowStore.removeItem(key);
    try {
      sessionStorage.setItem(key, value);
    } catch {
      unstored.set(key, value);
    }
  },
  removeItem(key) {
    unstored.delete(key);
    sessionStorage.removeItem(key);
  },
};
