// Starts only the services, for manual testing: npx tsx servers/run.ts [PORT]
import { installSpeechModel } from './recogniser/speechModel'
import { startServers } from './start'

await installSpeechModel()
const servers = await startServers({
  port: Number(process.argv[2] ?? 3000),
  steerable: true,
  onCode: (email, code) => console.log(`Sign-in code for ${email}: ${code}`),
})
for (const [name, address] of Object.entries(servers.addresses)) console.log(`${name.padEnd(8)} ${address}`)
console.log(`anon key ${servers.backend.anonKey}`)
process.once('SIGINT', () => servers.stop())
