import type { Browser } from '@playwright/test';

/** What a measure works with: the browser and the addresses of our app and of the empty one. */
export interface Bench {
  browser: Browser;
  app: string;
  floor: string;
}

export interface Result {
  name: string;
  value: number;
  /** The highest value that is fast enough. */
  limit: number;
  unit: 'ms' | 'kB' | 'MB';
}

/** The default export of each file "….measure.ts". */
export type Measure = (bench: Bench) => Promise<Result[]>;

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;
