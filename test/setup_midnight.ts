/*
 * Many tests make records of today and then ask for today's figures. A file that midnight could fall into waits for the
 * new day before it is even imported. Tests of the change of day set a clock of their own.
 */

/** Longer than a file takes, also on a busy machine. */
const ROOM_MS = 10 * 60_000
/** A timer may fire a moment early. */
const SPARE_MS = 1_000

const untilMidnight = new Date().setHours(24, 0, 0, 0) - Date.now()
if (untilMidnight < ROOM_MS) await new Promise((resume) => setTimeout(resume, untilMidnight + SPARE_MS))

export {}
