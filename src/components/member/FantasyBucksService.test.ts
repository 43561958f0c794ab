import { expect, test } from 'vitest'
import { useLoginService } from '@/components/login/LoginService'
import { playAs } from '../../../tests/playAs'
import { useFantasyBucksService } from './FantasyBucksService'

test('after a change of the balance, the history requests the missing entry', async () => {
  const { sent } = await playAs('rowan', '1501')
  const { getTransactions } = useFantasyBucksService()
  await getTransactions()
  await getTransactions()
  expect(sent).toHaveLength(1)
  useLoginService().updateMember({ fantasybucks: 5 })
  await getTransactions()
  expect(sent).toHaveLength(2)
})
