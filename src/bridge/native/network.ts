import { Network, type ConnectionStatus } from '@capacitor/network'
import { signal } from '@/bridge/signal'
import type { ConnectionType, NetworkFacility } from '@/bridge/types'
import { atStart } from './atStart'

export async function networkFacility(): Promise<NetworkFacility> {
  const changed = signal<[ConnectionType]>()
  const status = await atStart(Network.getStatus())
  let type = status ? read(status) : null

  void Network.addListener('networkStatusChange', (status) => {
    type = read(status)
    changed.tell(type)
  })

  return { type: () => type, onChange: changed.on }
}

function read({ connected, connectionType }: ConnectionStatus): ConnectionType {
  return connected ? connectionType : 'none'
}
