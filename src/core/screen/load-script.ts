const loading = new Map<string, Promise<void>>();

/** Loads the script of a third-party service only once. After a failure, the next call tries again. */
export function loadScript(address: string): Promise<void> {
  const existing = loading.get(address);
  if (existing) return existing;
  const script = Object.assign(document.createElement('script'), { src: address, async: true });
  const loaded = new Promise<void>((done, fail) => {
    script.onload = () => done();
    script.onerror = () => {
      loading.delete(address);
      script.remove();
      fail(new Error(`${address} can't be loaded`));
    };
  });
  loading.set(address, loaded);
  document.head.append(script);
  return loaded;
}
