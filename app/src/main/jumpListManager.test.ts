import path from 'node:path'
import { expect, it } from 'vitest'
import { app } from '../../testing/electron'
import { buildUserTasks } from './jumpListManager'

it('passes the application folder in an unpackaged run, quoted when it contains a space', () => {
  app.getAppPath.mockReturnValue('/My Sources/app')
  expect(buildUserTasks()[2]).toMatchObject({
    arguments: '"/My Sources/app" --jump-task=restart-application',
    iconPath: path.join('/My Sources/app/assets/system_tray_logo-256-NEWSCALE.ico'),
  })
})
