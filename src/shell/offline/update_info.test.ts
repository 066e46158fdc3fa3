/*
 * Checks which version files `readUpdateInfo` takes for an update to a running build of 395, and
 * what it fills in for fields that are absent or refused.
 */
import { expect, test } from 'vitest'
import { deployment } from '../../domain/index.js'
import { readUpdateInfo } from './update_info.js'

const OWN_APK = 'https://download.velmoran.example/own.apk'
const read = (file: unknown) => readUpdateInfo(file, 395, OWN_APK)

// An equal build is not newer, and a file without a usable number must not count as newer either.
test.each([[{ build: 395 }], [{ build: 'baru' }], [{ version: 'v9' }], ['<html>']])('%o is no update', (file) => {
  expect(read(file)).toBeUndefined()
})

test('a build number alone is an update', () => {
  expect(read({ build: 396 })).toEqual({
    version: 'Build 396',
    build: 396,
    changelog: ['Pembaruan stabilitas dan fitur kasir.'],
    apkUrl: OWN_APK,
    minSupportedBuild: 0,
    isMandatory: false,
  })
})

// The running 395 is not below 395, so the user may wait; it is below 396, so the update is
// forced.
test.each([
  [395, false],
  [396, true],
])('when build %i is the oldest one supported, the update is mandatory: %s', (minSupportedBuild, isMandatory) => {
  expect(read({ buildNumber: '400', minSupportedBuild })).toMatchObject({ build: 400, isMandatory })
})

// The slash after the host is part of the comparison, so a longer host that merely begins alike is
// refused.
test.each([
  [`${deployment.downloadUrl}/download/next.apk`, true],
  [deployment.downloadUrl.replace('https', 'http'), false],
  [`${deployment.downloadUrl}.attacker.example/next.apk`, false],
  [`${deployment.downloadUrl}@attacker.example/next.apk`, false],
  ['intent://next', false],
])('the package at %s is accepted: %s', (apkUrl, isAccepted) => {
  expect(read({ build: 396, apkUrl })?.apkUrl).toBe(isAccepted ? apkUrl : OWN_APK)
})
