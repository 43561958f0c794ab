/*
 * Starts the service from the command line: reads the options, refuses an unknown scene, then
 * prints the addresses to open. Problems end the process with code 1.
 */
import { parseArgs } from 'node:util'
import { startService } from './server'
import { scenes } from './world/calendar'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8140' },
    scene: { type: 'string', default: 'live' },
    seed: { type: 'string' },
    /** The folder with the built app. The service serves it at the same address as the game. */
    app: { type: 'string' },
  },
})

// Looks only at the object's own names, so an inherited one such as "toString" is refused too.
if (!Object.hasOwn(scenes, values.scene)) fail(`Unknown scene. There are ${Object.keys(scenes).join(', ')}.`)

/**
 * `fail` never returns, so the names on the left are set whenever the next line runs.
 */
const { url, blog, control } = await startService({
  port: Number(values.port),
  scene: values.scene,
  seed: values.seed === undefined ? undefined : Number(values.seed),
  staticDir: values.app,
}).catch((problem) => fail(problem.code === 'EADDRINUSE' ? `Port ${problem.port} is taken.` : problem.stack))

console.log(`${values.app ? 'Game   ' : 'Service'}   ${url}
Blog, ads ${blog}
Controls  ${control}
Sign in as rowan@example.com, password birdie18`)

function fail(reason: string): never {
  console.error(reason)
  process.exit(1)
}
