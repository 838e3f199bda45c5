import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'modules',
          include: ['{app,shell,servers,scripts}/**/*.test.{ts,tsx}'],
          // Some start servers, browsers or the recogniser, which takes its time on a busy machine.
          testTimeout: 30_000,
          hookTimeout: 120_000,
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['journeys/**/*.test.ts'],
          globalSetup: 'journeys/setup.ts',
          testTimeout: 90_000,
          // Several applications start and speak at once.
          expect: { poll: { timeout: 20_000 } },
        },
      },
    ],
  },
})
