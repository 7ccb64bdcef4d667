import { fill } from './sample/fill';
import type { SIZES } from './sample/sizes';
import { Store } from './engine/store';

// more than the number of browser tests that run at the same time
const MAX_SPACES = 60;

type Sizes = typeof SIZES | undefined;
const samples = new Map<Sizes, Store>();
/** The sample data, generated once for each size. */
export function sampleData(sizes: Sizes): Store {
  const sample = samples.get(sizes) ?? fill(new Store(':memory:'), sizes);
  samples.set(sizes, sample);
  return sample;
}

/** Separate data for each browser test, so that tests can run in parallel. */
export class Spaces {
  private readonly stores = new Map<string, Store>();

  constructor(private readonly sizes: Sizes) {}

  open(name: string): Store {
    const store = this.stores.get(name) ?? this.fresh();
    this.stores.delete(name);
    this.stores.set(name, store);
    const [oldest = name] = this.stores.keys();
    if (this.stores.size > MAX_SPACES) {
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
