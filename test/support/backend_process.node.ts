import { startTestBackend } from '../../backend/testing/test_backend.js'

// The test run's end, however it comes, is this process's too.
process.once('disconnect', () => process.exit())
const { settings } = await startTestBackend()
process.send?.(settings)
