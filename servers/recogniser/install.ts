// Installs the model for live speech: npx tsx servers/recogniser/install.ts
import { installSpeechModel } from './speechModel'

await installSpeechModel()
