import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'modules',
          include: ['{app,shell,servers,scripts}/**/*.test.{ts,tsx}'],
          testTimeout: 30_000,
          hookTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['journeys/**/*.test.ts'],
          globalSetup: 'journeys/setup.ts',
          testTimeout: 90_000,
          hookTimeout: 90_000,
          // After the modules and on half of the processors: a busy machine would swallow parts of what is said to it.
          sequence: { groupOrder: 1 },
          maxWorkers: '50%',
        },
      },
    ],
  },
})
