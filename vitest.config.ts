import './scripts/lib/clock.mjs';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // generous, for machines that do something else meanwhile
    testTimeout: 180_000,
    projects: [
      { extends: true, test: { name: 'app', include: ['src/**/*.spec.ts'] } },
      // its files share what they import: loading the service anew for each takes longer than the tests
      { extends: true, test: { name: 'service', include: ['local-backend/**/*.spec.ts'], isolate: false } },
    ],
  },
});
