import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  plugins: [react(), tailwindcss()],
  build: { outDir: 'build/page', emptyOutDir: true, target: 'chrome120', assetsInlineLimit: 0 },
  test: {
    // The browser's viewer of a document that is being printed may end before Playwright has heard all of it.
    onUnhandledError: error => error.message !== 'Frame has been detached.',
    projects: [
      {
        test: { name: 'rules and host', include: ['src/**/*.test.ts'], environment: 'node', testTimeout: 30_000 },
      },
      {
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          environment: 'node',
          // A step that waits in vain says so after 30 seconds; the whole way may take long on a busy machine.
          testTimeout: 180_000,
          hookTimeout: 180_000,
          expect: { poll: { timeout: 20_000 } },
        },
      },
    ],
  },
})
