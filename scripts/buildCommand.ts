// npm run build [-- --development]
import { build } from './build'
import { settingsOfCommand } from './buildSettings'

await build({ settings: settingsOfCommand() })
