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
  const hasOwnDate = write('live-date', date)
  write('live-clock', hasOwnDate ? time : `${date} • ${time}`)
  write('mobile-live-clock', time)
}

function write(id: string, text: string): boolean {
  const element = document.getElementById(id)
  if (element && element.textContent !== text) element.textContent = text
  return element !== null
}
