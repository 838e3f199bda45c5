// The set-up step of live speech: npx tsx servers/recogniser/install.ts
import { installSpeechModel } from './speechModel'

await installSpeechModel()
