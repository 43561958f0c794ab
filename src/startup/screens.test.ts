import { existsSync } from 'node:fs'
import { expect, it } from 'vitest'
import { table } from '@/app/routes'

it('has a template for every address', () => {
  const missing = table.filter(([, , template]) => !existsSync(`src/components/${template}.vue`))
  expect(missing).toEqual([])
})
