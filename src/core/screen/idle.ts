/** Once nothing else happens. */
export const idle = () => new Promise((next) => ('requestIdleCallback' in window ? requestIdleCallback(next) : setTimeout(next, 200)));
