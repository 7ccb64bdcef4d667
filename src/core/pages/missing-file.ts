/** How browsers say that the code of a page or dialog couldn't be fetched, or that something else came in its place. */
const NOT_FETCHED = /dynamically imported module|importing a module script|valid JavaScript MIME type/i;

/** In ms: who taps waits for it. */
const PATIENCE = 3000;

export const isNotFetched = (error: unknown): boolean => NOT_FETCHED.test(String(error));

/** Not every browser names the file. */
export const missingFile = (error: unknown): string | undefined =>
  isNotFetched(error) ? /https?:\S+/.exec(String(error))?.[0] : undefined;

/** Whether there is a connection to where the file comes from. "It is gone" is an answer, too: a new version has taken its place. */
export const isAnswered = (file: string): Promise<boolean> =>
  // the browser's own copy would tell nothing
  fetch(file, { cache: 'no-cache', signal: AbortSignal.timeout(PATIENCE) }).then(
    ({ status }) => status < 500,
    () => false,
  );

const fetchedAgain = new Map<string, unknown>();

/**
 * Code that a tap needs on the page that stands. Some browsers never ask twice for a file that failed, but they do under another name. So
 * what was typed around stays as it is.
 */
export async function fetchCode<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await load();
  } catch (error) {
    const file = missingFile(error);
    if (!file) throw error;
    if (!fetchedAgain.has(file)) {
      if (!(await isAnswered(file))) throw error;
      fetchedAgain.set(file, await import(/* @vite-ignore */ `${file}?${Date.now()}`));
    }
    return fetchedAgain.get(file) as T;
  }
}

/**
 * Whether a new start of the app may bring the code: there is a connection, and the last start wasn't for the same file. A later tap may
 * try again, since the connection may have gone during that start.
 */
export async function mayStartAnew(error: unknown): Promise<boolean> {
  // where the browser doesn't name the missing file, this one tells just as well whether there is a connection
  const file = missingFile(error) ?? import.meta.url;
  const mark = `vm.anew.${file.split('?')[0]}`;
  if (!isNotFetched(error) || !(await isAnswered(file))) return false;
  const wasTried = sessionStorage.getItem(mark);
  if (wasTried) sessionStorage.removeItem(mark);
  else sessionStorage.setItem(mark, 'yes');
  return !wasTried;
}
