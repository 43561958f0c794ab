import type { Server } from 'node:http'

/** The service accepts connections only from this machine. */
export const HOST = '127.0.0.1'

/**
 * Starts the servers on consecutive ports and returns the first port. `wanted` is the first port to try; 0 takes any
 * free ports.
 */
export async function listen(servers: Server[], wanted: number): Promise<number> {
  for (let attempt = 1; ; attempt++) {
    const port = wanted || 20_000 + Math.floor(Math.random() * 12_000)
    try {
      for (const [index, server] of servers.entries()) await listenOn(server, port + index)
      return port
    } catch (problem) {
      await Promise.all(servers.map(close))
      if (wanted || attempt === 20) throw problem
    }
  }
}

function listenOn(server: Server, port: number): Promise<void> {
  return new Promise((done, failed) => {
    server.once('error', failed)
    server.listen(port, HOST, () => {
      server.off('error', failed)
      done()
    })
  })
}

export function close(server: Server): Promise<void> {
  return new Promise((done) => {
    server.close(() => done())
    server.closeAllConnections()
  })
}
