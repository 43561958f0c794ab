// `npm start`: builds the app, and serves it together with the stand-in game service at one address.
import { install, needPorts, port, run, start, stop } from './common.mjs'

await needPorts(port, port + 1, port + 2)
install()
if (!(await run('vite', 'build', '--mode', 'desk', '--logLevel', 'warn'))) {
  stop('The app could not be built: see the message above.')
}
start('tsx', 'local/service/main.ts', '--port', String(port), '--app', '.cache/app', ...process.argv.slice(2))
