/** Resolves when the browser has nothing else to do. */
export const idle = () => new Promise((next) => ('requestIdleCallback' in window ? requestIdleCallback(next) : setTimeout(next, 200)));
