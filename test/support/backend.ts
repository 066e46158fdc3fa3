import { TestClient } from '../../backend/testing/test_client.js'
import { TestEndpoint } from '../../backend/testing/test_endpoint.js'
import { deployment } from '../../src/domain/index.js'

export { TEST_STORE, TEST_VENDOR_PIN } from '../../backend/testing/test_client.js'
export { realtimeOf } from '../../backend/testing/test_realtime.js'

/**
 * The real backend that the app's settings lead to in a `*.backend.browser.test.ts`, emptied of all but `TEST_STORE`,
 * which is the store of `testShop()`. No other test file that runs meanwhile shares it.
 */
export async function testBackend(): Promise<{ primary: TestEndpoint; mirror: TestEndpoint }> {
  if (!deployment.primaryUrl.startsWith('http://127.0.0.1:')) {
    throw new Error('No backend was started: name the file *.backend.browser.test.ts.')
  }
  const primary = new TestEndpoint('primary', new TestClient(deployment.primaryUrl, deployment.primaryAnonKey))
  const mirror = new TestEndpoint('mirror', new TestClient(deployment.mirrorUrl, deployment.mirrorAnonKey))
  await primary.handle('POST /__test/reset')
  return { primary, mirror }
}
