import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const read = (file: string) => readFileSync(file, 'utf8')
const { dependencies } = JSON.parse(read('package.json')) as { dependencies: Record<string, string> }
const plugins = Object.keys(dependencies).filter(
  (name) => JSON.parse(read(`node_modules/${name}/package.json`)).capacitor,
)
const manifest = read('android/app/src/main/AndroidManifest.xml')
const facts = read('ios/App/App/Info.plist')

it.each([
  'android/app/src/main/AndroidManifest.xml',
  'android/app/src/google/AndroidManifest.xml',
  'android/app/src/amazon/AndroidManifest.xml',
  'android/app/src/main/res/values/styles.xml',
  'android/app/src/main/res/drawable/notify.xml',
  'ios/App/App/Info.plist',
  'ios/App/App/App.entitlements',
  'ios/App/App/PrivacyInfo.xcprivacy',
])('%s is well-formed', (file) => {
  const problems = (text: string) =>
    new DOMParser().parseFromString(text, 'text/xml').querySelectorAll('parsererror').length
  expect(problems(read(file))).toBe(0)
  expect(problems(read(file).replace(/<\/\w+>\s*$/, ''))).toBe(1)
})

it('has every plug-in in both projects', () => {
  const android = read('android/capacitor.settings.gradle')
  const ios = read('ios/App/CapApp-SPM/Package.swift')
  expect(plugins.length).toBeGreaterThan(10)
  expect(plugins.filter((name) => !android.includes(`node_modules/${name}/android'`))).toEqual([])
  expect(plugins.filter((name) => !ios.includes(`node_modules/${name}"`))).toEqual([])
})

it('asks for the permissions that the bridge uses, and for no others', () => {
  const asked = (text: string) =>
    [...text.matchAll(/<uses-permission[^>]*?name="([\w.]+)"[^>]*>/g)].map(([tag, name]) => ({
      name: name!.replace(/.*\./, ''),
      isRemoved: tag.includes('remove'),
    }))
  const own = asked(manifest + read('android/app/src/google/AndroidManifest.xml'))
  const removed = own.filter(({ isRemoved }) => isRemoved).map(({ name }) => name)
  const theirs = plugins.flatMap((name) => {
    const file = `node_modules/${name}/android/src/main/AndroidManifest.xml`
    return asked(read(file))
  })
  const all = new Set([...own, ...theirs].map(({ name }) => name).filter((name) => !removed.includes(name)))
  expect([...all].sort()).toEqual([
    'ACCESS_COARSE_LOCATION',
    'ACCESS_FINE_LOCATION',
    'ACCESS_NETWORK_STATE',
    'BILLING',
    'INTERNET',
    'POST_NOTIFICATIONS',
    'VIBRATE',
  ])
  expect([...facts.matchAll(/<key>(NS\w+UsageDescription)<\/key>/g)].map(([, name]) => name)).toEqual([
    'NSLocationAlwaysAndWhenInUseUsageDescription',
    'NSLocationWhenInUseUsageDescription',
  ])
})

it('declares to Apple what the plug-ins read', () => {
  const kinds = (file: string) => read(file).match(/NSPrivacyAccessedAPICategory\w+/g) ?? []
  const theirs = plugins.flatMap((name) => kinds(`node_modules/${name}/README.md`))
  expect(theirs).not.toEqual([])
  expect(new Set(kinds('ios/App/App/PrivacyInfo.xcprivacy'))).toEqual(new Set(theirs))
})

it('compiles every Swift file of the iPhone project, and names none that is missing', () => {
  const [, sources = ''] = /Begin PBXSourcesBuildPhase([^]*)End PBXSourcesBuildPhase/.exec(
    read('ios/App/App.xcodeproj/project.pbxproj'),
  )!
  const compiled = [...sources.matchAll(/(\w+\.swift) in Sources/g)].map(([, file]) => file)
  expect(compiled.sort()).toEqual(
    readdirSync('ios/App/App')
      .filter((file) => file.endsWith('.swift'))
      .sort(),
  )
})

it('imports Swift code by the names that its packages give it', () => {
  const names = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, name]) => name!)
  const known = plugins.flatMap((name) =>
    names(read(`node_modules/${name}/Package.swift`), /\.target\(\s*name: "(\w+)"/g),
  )
  const imported = names(read('ios/App/App/SceneDelegate.swift'), /^import (\w+)/gm)
  expect(imported.filter((name) => !['UIKit', 'Capacitor', ...known].includes(name))).toEqual([])
  expect(known).toHaveLength(plugins.length)
})

it.each(['tel', 'market', 'amzn', 'samsungapps'])('may ask whether %s addresses open on Android', (scheme) =>
  expect(manifest).toContain(`<data android:scheme="${scheme}" />`),
)
it.each(['tel', 'itms-apps'])('may ask whether %s addresses open on an iPhone', (scheme) =>
  expect(facts).toMatch(
    new RegExp(`LSApplicationQueriesSchemes</key>[^/]*(</string>[^/]*)*<string>${scheme}<`),
  ),
)

it('has one version in both projects, and no older one in the page', () => {
  const version = /versionName "([\d.]+)"/.exec(read('android/app/build.gradle'))![1]!
  expect(read('ios/App/App.xcodeproj/project.pbxproj')).toContain(`MARKETING_VERSION = ${version};`)
  // The page may have a newer version than the apps, since its content is also published between two releases.
  const page = /version = ref\('([\d.]+)'\)/.exec(read('src/app/settings/SettingsService.ts'))![1]!
  expect(page >= version).toBe(true)
})
