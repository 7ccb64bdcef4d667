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

/**
 * The code of a dialog that couldn't be fetched before. Some browsers never ask twice for a file that failed, but they do under another
 * name. So what was typed around the dialog stays as it is.
 */
export async function fetchAgain<T>(error: unknown): Promise<T> {
  const file = missingFile(error);
  if (!file || !(await isAnswered(file))) throw error;
  return import(`${file}?${Date.now()}`) as Promise<T>;
}
