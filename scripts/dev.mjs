// npm run dev: as npm start, with hot reload.
import { install, needPorts, port, start } from './common.mjs'

await needPorts(port, port + 1, port + 2, port + 3)
install()
start('tsx', 'local/service/main.ts', '--port', String(port), ...process.argv.slice(2))
start('vite', '--mode', 'desk', '--host', '127.0.0.1', '--port', String(port + 3), '--strictPort')
