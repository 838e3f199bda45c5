import { defineConfig, type TestProjectInlineConfiguration } from 'vitest/config'

const modules: TestProjectInlineConfiguration = {
  test: {
    name: 'modules',
    include: ['{app,shell,servers,scripts}/**/*.test.{ts,tsx}'],
    setupFiles: 'app/testing/setup.ts',
    // Some start servers, browsers or the recogniser, which takes its time on a busy machine.
    testTimeout: 30_000,
    hookTimeout: 120_000,
  },
}

const journeys: TestProjectInlineConfiguration = {
  test: {
    name: 'journeys',
    include: ['journeys/**/*.test.ts'],
    globalSetup: 'journeys/setup.ts',
    testTimeout: 90_000,
    hookTimeout: 90_000,
    expect: { poll: { timeout: 20_000 } },
    // After the modules and on half of the processors: a busy machine would swallow parts of what is said to it.
    sequence: { groupOrder: 1 },
    maxWorkers: '50%',
  },
}

// A journey's display and microphone are Linux programs.
export default defineConfig({
  test: {
    // What is logged on the way to a good end would hide the one failure.
    silent: 'passed-only',
    projects: process.platform === 'linux' ? [modules, journeys] : [modules],
  },
})
