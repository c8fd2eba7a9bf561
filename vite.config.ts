import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { FILES_BEYOND_WINE, isWine } from './tests/wine.ts';

export default defineConfig(({ command }) => ({
  plugins: [react()],
  // Absolute, so that a page reloaded on a deep address still finds its files.
  base: '/',
  publicDir: false,
  // A development build has the tools that teach the application a record pool.
  define: { 'import.meta.env.DEV': String(command === 'serve') },
  // Builds and test runs would have the page of `npm run dev` load anew.
  server: { watch: { ignored: ['**/dist/**', '**/release/**'] } },
  build: { outDir: 'dist/build', emptyOutDir: true, target: 'chrome120', chunkSizeWarningLimit: 2000 },
  test: {
    include: ['**/*.test.{ts,tsx}'],
    exclude: ['node_modules', 'dist', 'release', ...(isWine ? FILES_BEYOND_WINE : [])],
    globalSetup: 'tools/test-set-up.mjs',
    // Long enough for a computer that has much else to do. Under wine, a process takes a second to start.
    testTimeout: isWine ? 400_000 : 180_000,
    hookTimeout: 240_000,
    expect: { poll: { timeout: 60_000 } },
  },
}));
