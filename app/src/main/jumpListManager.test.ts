/*
 * Checks the command line and the texts of the tasks by building them directly, without handing
 * them to Windows.
 */
import path from 'node:path'
import { expect, it } from 'vitest'
import { app } from '../../testing/electron'
import { buildUserTasks } from './jumpListManager'
import { settingsStore } from './settingsStore'

it('passes the application folder in an unpackaged run, quoted when it contains a space', () => {
  app.getAppPath.mockReturnValue('/My Sources/app')
  // Index 2 is the restart task, the last of the three.
  expect(buildUserTasks()[2]).toMatchObject({
    arguments: '"/My Sources/app" --jump-task=restart-application',
    iconPath: path.join('/My Sources/app/assets/system_tray_logo-256-NEWSCALE.ico'),
  })
})

it('speaks the chosen language, or that of the system', () => {
  // The tasks are built again on each call, so a changed language shows.
  const title = () => buildUserTasks()[2]?.title
  app.getLocale.mockReturnValue('fr-CA')
  expect(title()).toBe('Redémarrer Vudedir')
  settingsStore.set('uiLanguage', 'de')
  expect(title()).toBe('Vudedir neu starten')
})
