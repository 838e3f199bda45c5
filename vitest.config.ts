import { configDefaults, defineConfig, type TestProjectInlineConfiguration } from 'vitest/config'

const PAGE_TESTS = 'app/**/*.page.test.ts'

const modules: TestProjectInlineConfiguration = {
  test: {
    name: 'modules',
    include: ['{app,shell,servers,scripts}/**/*.test.{ts,tsx}'],
    setupFiles: 'app/testing/setup.ts',
    exclude: [...configDefaults.exclude, PAGE_TESTS],
    // Some start servers, browsers or the recogniser, which takes its time on a busy machine.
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
    testTimeout: 90_000,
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
    testTimeout: 90_000,
    hookTimeout: 90_000,
    expect: { poll: { timeout: 20_000 } },
    // Last, and on half of the processors: a busy machine would swallow parts of what is said to it.
    sequence: { groupOrder: 2 },
    maxWorkers: '50%',
  },
}

/** The browser of the page tests, and a journey's display and microphone, are Linux programs. */
const onLinuxOnly = (project: TestProjectInlineConfiguration): TestProjectInlineConfiguration =>
  process.platform === 'linux'
    ? project
    : { test: { ...project.test, globalSetup: [], setupFiles: 'journeys/skip.ts', isolate: true } }

export default defineConfig({
  test: {
    // What is logged on the way to a good end would hide the one failure.
    silent: 'passed-only',
    projects: [modules, onLinuxOnly(pages), onLinuxOnly(journeys)],
  },
})
