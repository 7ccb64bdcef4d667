import { defineConfig } from 'vitest/config';

export default defineConfig({
  // generous, for machines that do something else meanwhile
  test: { include: ['{src,local-backend}/**/*.spec.ts'], testTimeout: 20_000 },
});
