/** The error messages of different browsers when the code of a page can't be loaded, or when the server sends something else instead. */
const LOAD_ERROR = /dynamically imported module|importing a module script|valid JavaScript MIME type/i;

/** In ms. The user is waiting during this time. */
const FETCH_TIMEOUT_MS = 3000;

export const isLoadError = (error: unknown): boolean => LOAD_ERROR.test(String(error));

/** The URL of the file that couldn't be loaded. Some browsers don't include it in the message. */
export const missingFile = (error: unknown): string | undefined => (isLoadError(error) ? /https?:\S+/.exec(String(error))?.[0] : undefined);

/** Whether the server can be reached. A 404 counts, too: it means that an update has replaced the file. */
export const isReachable = (file: string): Promise<boolean> =>
  // a cached file says nothing about the connection
  fetch(file, { cache: 'no-cache', signal: AbortSignal.timeout(FETCH_TIMEOUT_MS) }).then(
    ({ status }) => status < 500,
    () => false,
  );

const retriedModules = new Map<string, unknown>();

/**
 * Loads the code of a page or dialog. After a failure it retries with a different URL, because some browsers never request a failed module
 * again. This avoids a reload, which would lose the user's input.
 */
export async function fetchCode<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await load();
  } catch (error) {
    const file = missingFile(error);
    if (!file) throw error;
    if (!retriedModules.has(file)) {
      if (!(await isReachable(file))) throw error;
      retriedModules.set(file, await import(/* @vite-ignore */ `${file}?${Date.now()}`));
    }
    return retriedModules.get(file) as T;
  }
}

/**
 * Whether to reload the app to get the missing code: the server can be reached, and the last reload wasn't for the same file. The reload
 * after that is allowed again, since the connection may have been lost in between.
 */
export async function mayReload(error: unknown): Promise<boolean> {
  // if the browser doesn't name the missing file, any file of the app will do to test the connection
  const file = missingFile(error) ?? import.meta.url;
  const storageKey = `vm.anew.${file.split('?')[0]}`;
  if (!isLoadError(error) || !(await isReachable(file))) return false;
  const wasTried = sessionStorage.getItem(storageKey);
  if (wasTried) sessionStorage.removeItem(storageKey);
  else sessionStorage.setItem(storageKey, 'yes');
  return !wasTried;
}
