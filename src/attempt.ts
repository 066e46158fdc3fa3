/**
 * Runs a step that must not stop the ones after it, and logs its failure, early or late, under the tag.
 * Never for a save: the user has to hear of that.
 */
export async function attempt(tag: `[${string}]${string}`, step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    console.warn(tag, error)
  }
}
