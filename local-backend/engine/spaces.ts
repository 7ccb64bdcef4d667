import { fill } from '../sample/fill';
import type { SIZES } from '../sample/sizes';
import { Store } from './store';

// a browser test ends long before this many others have begun
const KEPT = 60;

let sample: Store | undefined;
/** The sample data, made once, in the size that is asked for first. */
export const sampleData = (sizes?: typeof SIZES) => (sample ??= fill(new Store(':memory:'), sizes));

/** One set of data for each name, so that browser tests run side by side. */
export class Spaces {
  private readonly stores = new Map<string, Store>();

  open(name: string): Store {
    const store = this.stores.get(name) ?? this.fresh();
    this.stores.delete(name);
    this.stores.set(name, store);
    const [oldest = name] = this.stores.keys();
    if (this.stores.size > KEPT) {
      this.stores.get(oldest)?.close();
      this.stores.delete(oldest);
    }
    return store;
  }

  private fresh(): Store {
    const store = new Store(':memory:');
    store.takeOver(sampleData());
    return store;
  }
}
