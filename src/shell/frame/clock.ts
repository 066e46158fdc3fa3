/*
 * Writes the device's current date and time, in Indonesian form, into whichever of three places
 * the page has.
 */
import { optional, writeText } from '../page_elements.js'

const DATE = new Intl.DateTimeFormat('id-ID', { weekday: 'short', day: '2-digit', month: 'short' })
const TIME = new Intl.DateTimeFormat('id-ID', {
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
  hourCycle: 'h23',
})

export function updateLiveClock(): void {
  const now = new Date()
  const [date, time] = [DATE.format(now), TIME.format(now)]
  const dateLine = optional('live-date')
  writeText(dateLine, date)
  // Without a date line of its own, the date moves in front of the time.
  writeText(optional('live-clock'), dateLine ? time : `${date} • ${time}`)
  writeText(optional('mobile-live-clock'), time)
}
