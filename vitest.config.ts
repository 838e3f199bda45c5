import { configDefaults, defineConfig, type TestProjectInlineConfiguration } from 'vitest/config'

const PAGE_TESTS = 'app/**/*.page.test.ts'
const END_WITH_RUN = 'app/testing/endWithRun.ts'

const modules: TestProjectInlineConfiguration = {
  test: {
    name: 'modules',
    include: ['{app,shell,servers,scripts}/**/*.test.{ts,tsx}'],
    setupFiles: [END_WITH_RUN, 'app/testing/setup.ts'],
    exclude: [...configDefaults.exclude, PAGE_TESTS],
    // Some tests start servers, browsers or the recogniser, which is slow on a busy machine.
    testTimeout: 30_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 10_000 } },
  },
}

const pages: TestProjectInlineConfiguration = {
  test: {
    name: 'pages',
    include: [PAGE_TESTS],
    globalSetup: 'journeys/setup.ts',
    setupFiles: END_WITH_RUN,
    testTimeout: 180_000,
    hookTimeout: 90_000,
    expect: { poll: { timeout: 20_000 } },
    // A worker keeps its browser and servers from one file to the next.
    isolate: false,
    sequence: { groupOrder: 1 },
    maxWorkers: '50%',
  },
}

const journeys: TestProjectInlineConfiguration = {
  test: {
    name: 'journeys',
    include: ['journeys/**/*.test.ts'],
    globalSetup: 'journeys/setup.ts',
    setupFiles: END_WITH_RUN,
    testTimeout: 240_000,
    hookTimeout: 90_000,
    expect: { poll: { timeout: 45_000 } },
    // Last, and few at a time: a journey keeps about two cores busy, and a saturated machine drops audio and keystrokes.
    sequence: { groupOrder: 2 },
    maxWorkers: '25%',
  },
}

/** Page tests and end-to-end tests need a browser, display and microphone that are only set up on Linux. */
const onLinuxOnly = (project: TestProjectInlineConfiguration): TestProjectInlineConfiguration =>
  process.platform === 'linux'
    ? project
    : { test: { ...project.test, globalSetup: [], setupFiles: 'journeys/skip.ts', isolate: true } }

export default defineConfig({
  test: {
    // Logs from passing tests would bury the failures.
    silent: 'passed-only',
    projects: [modules, onLinuxOnly(pages), onLinuxOnly(journeys)],
  },
})
