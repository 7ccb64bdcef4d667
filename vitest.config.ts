import './scripts/lib/clock.mjs';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // generous, because other programs may be running on this machine
    testTimeout: 180_000,
    projects: [
      { extends: true, test: { name: 'app', include: ['src/**/*.spec.ts'] } },
      // the test files share the loaded modules, because loading the service again for each file takes longer than the tests
      { extends: true, test: { name: 'service', include: ['local-backend/**/*.spec.ts'], isolate: false } },
    ],
  },
});
