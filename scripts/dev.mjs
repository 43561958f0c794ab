// `npm run dev`: like `npm start`, but the page shows changes in the code at once. The stand-in service runs on the
// next ports.
import { install, needPorts, port, start } from './common.mjs'

await needPorts(port, port + 1, port + 2, port + 3)
install()
process.env.VITE_WEB_HOST = `http://127.0.0.1:${port + 1}`
process.env.VITE_BLOG_HOST = `http://127.0.0.1:${port + 2}`
start(
  'tsx',
  'watch',
  '--clear-screen=false',
  'local/service/main.ts',
  `--port=${port + 1}`,
  ...process.argv.slice(2),
)
// Don't let Vite clear the terminal. The stand-in service has written there how to sign in.
start(
  'vite',
  '--mode',
  'desk',
  '--host',
  '127.0.0.1',
  `--port=${port}`,
  '--strictPort',
  '--clearScreen=false',
)
