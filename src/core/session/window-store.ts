/** Values that didn't fit in the browser's storage. */
const unstored = new Map<string, string>();

/** Like `sessionStorage`, but never throws. If the browser's storage is full, a value is only kept until the next reload. */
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
