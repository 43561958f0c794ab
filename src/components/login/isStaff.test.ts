/*
 * Checks `isStaff` against a table: the domain must match in full but in any letter case, an empty
 * setting matches nobody, and the reviewer's id is enough by itself.
 */
import { expect, it } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { isStaff } from './isStaff'
import { useLoginService } from './LoginService'

it.each([
  [7, 'ada@Qorvanta.example', 'qorvanta.example', '', true],
  [7, 'ada@qorvanta.example.org', 'qorvanta.example', '', false],
  [7, 'ada@qorvanta.example', '', '', false],
  [7, 'ada@home.example', '', '7', true],
  [undefined, '', '', '', false],
])(
  'member %s with the address %s is staff for the domain "%s" and the reviewer "%s": %s',
  (id, email, staffDomain, reviewerId, is) => {
    Object.assign(useSettingsService(), { staffDomain, reviewerId })
    if (id) useLoginService().updateMember({ id, email, token: 'x' }, true)
    // In the fourth row the number 7 must match the text "7".
    expect(isStaff()).toBe(is)
  },
)
