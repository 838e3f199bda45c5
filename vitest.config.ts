import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      { test: { name: 'modules', include: ['{app,shell,servers,scripts}/**/*.test.{ts,tsx}'] } },
      {
        test: {
          name: 'journeys',
          include: ['journeys/**/*.test.ts'],
          globalSetup: 'journeys/setup.ts',
          testTimeout: 90_000,
        },
      },
    ],
  },
})
