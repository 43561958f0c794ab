import { parseArgs } from 'node:util'
import { startService } from './server'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8140' },
    scene: { type: 'string', default: 'live' },
    seed: { type: 'string' },
    app: { type: 'string' },
  },
})

const { url, blog, control } = await startService({
  port: Number(values.port),
  scene: values.scene,
  seed: values.seed === undefined ? undefined : Number(values.seed),
  staticDir: values.app,
})

console.log(`Game      ${url}
Blog, ads ${blog}
Controls  ${control}
Sign in as rowan@example.com, password birdie18`)
