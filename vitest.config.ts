import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: { include: ['{src,local-backend}/**/*.spec.ts'] },
});
