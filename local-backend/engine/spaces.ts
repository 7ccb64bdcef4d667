import { fill } from '../sample/fill';
import type { SIZES } from '../sample/sizes';
import { Store } from './store';

// a browser test ends long before this many others have begun
const KEPT = 60;

type Sizes = typeof SIZES | undefined;
const samples = new Map<Sizes, Store>();
/** The sample data of this size, made once. */
export function sampleData(sizes: Sizes): Store {
  const sample = samples.get(sizes) ?? fill(new Store(':memory:'), sizes);
  samples.set(sizes, sample);
  return sample;
}

/** One set of data for each name, so that browser tests run side by side. */
export class Spaces {
  private readonly stores = new Map<string, Store>();

  constructor(private readonly sizes: Sizes) {}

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
    store.takeOver(sampleData(this.sizes));
    return store;
  }
}
