/** Runs a step that must not stop the ones after it: one broken screen leaves the rest of the till working. */
export async function attempt(step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    console.warn('[Shell]', error)
  }
}
