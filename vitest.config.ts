import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['{src,local-backend}/**/*.spec.ts'],
    // generous, for machines that do something else meanwhile
    testTimeout: 20_000,
    // the files of a worker share what they import: loading it anew for each takes longer than the tests
    isolate: false,
  },
});
