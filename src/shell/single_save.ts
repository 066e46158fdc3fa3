/** Tells whether a save of one kind is still waiting for the disk, so that a second press makes no second record. */
export class SingleSave {
  isRunning = false

  async run<Result>(save: () => Promise<Result>): Promise<Result> {
    this.isRunning = true
    try {
      return await save()
    } finally {
      this.isRunning = false
    }
  }
}
