/*
 * Draws the two charts of the owner page, revenue by hour as a line and payment methods as a ring.
 * Both start with `prepare`, which registers the parts of the library, destroys charts that are in
 * the way and returns a reader for the page's CSS colours. Only then is the new chart made, so a
 * redraw replaces the chart as a whole instead of updating it.
 */
import {
  ArcElement,
  CategoryScale,
  Chart,
  DoughnutController,
  Filler,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
} from 'chart.js'
import { formatRupiah } from '../data/formats.js'
import type { HourlyRevenueBucket } from '../figures/hourly_revenue.js'
import { PAYMENT_GROUPS, type PaymentMix } from '../figures/payment_mix.js'

/* The only file that knows the chart library; it is loaded when the panel first opens. */

const PARTS = [LineController, LineElement, PointElement, CategoryScale, LinearScale, Filler, Tooltip]
/**
 * Every fourth hour, and 23 in place of 24 so that the last point of the day has a label too.
 */
const LABELLED_HOURS = [0, 4, 8, 12, 16, 20, 23]
const SLICE_NAMES = { cash: 'Tunai (Cash)', qris: 'QRIS', transfer: 'Transfer Bank', kasbon: 'Kasbon' }
const STILL = { responsive: true, maintainAspectRatio: false, animation: false } as const

/**
 * The position of a bucket is taken as its hour, so the list has to start at midnight and leave no
 * hour out, even one without sales.
 */
export function drawHourlyRevenue(canvas: HTMLCanvasElement, buckets: readonly HourlyRevenueBucket[]): void {
  const token = prepare(canvas)
  const hourOf = (index: number) => String(index).padStart(2, '0')
  // The fill appends `14` to the brand colour as its alpha, about 8 percent, which works only
  // while `--brand` is a six-digit hex colour. Hours without revenue get a smaller point with no
  // border.
  const series = {
    label: 'Omzet Per Jam (Rp)',
    data: buckets.map(({ omzet }) => omzet),
    // A plain spline would dip below zero beside a busy hour.
    cubicInterpolationMode: 'monotone',
    borderWidth: 2.5,
    borderColor: token('--brand'),
    fill: true,
    backgroundColor: `${token('--brand')}14`,
    pointBackgroundColor: token('--brand'),
    pointBorderColor: token('--surface'),
    pointBorderWidth: buckets.map(({ omzet }) => (omzet > 0 ? 1.5 : 0)),
    pointRadius: buckets.map(({ omzet }) => (omzet > 0 ? 3.5 : 1.5)),
    pointHoverRadius: 5,
    pointHitRadius: 12,
  } as const
  // With no revenue at all, the axis is stretched to 100,000 so that it still shows sensible
  // steps. `suggestedMax` is left out as soon as one bucket differs from zero.
  new Chart(canvas, {
    type: 'line',
    data: { labels: buckets.map(({ label }) => label), datasets: [{ ...series }] },
    options: {
      ...STILL,
      plugins: {
        tooltip: {
          displayColors: false,
          callbacks: {
            title: ([point]) => point && `Jam ${hourOf(point.dataIndex)}:00 – ${hourOf(point.dataIndex)}:59`,
            label: ({ dataIndex, raw }) => ` ${formatRupiah(raw)} (${buckets[dataIndex]?.trxCount} trx)`,
          },
        },
      },
      scales: {
        y: {
          beginAtZero: true,
          ...(buckets.every(({ omzet }) => omzet === 0) && { suggestedMax: 100_000 }),
          border: { display: false },
          grid: { color: token('--line') },
          ticks: {
            precision: 0,
            maxTicksLimit: 6,
            color: token('--ink-2'),
            font: { size: 11 },
            callback: formatRupiah,
          },
        },
        x: {
          border: { display: false },
          grid: { display: false },
          ticks: {
            autoSkip: false,
            maxRotation: 0,
            color: token('--ink-2'),
            font: { size: 10 },
            // Hour 4 becomes "04" and hour 5 an empty label. `autoSkip` is off so that the library
            // doesn't drop some of the chosen hours itself.
            callback: (_, hour) => (LABELLED_HOURS.includes(hour) ? hourOf(hour) : ''),
          },
        },
      },
    },
  })
}

export function drawPaymentMix(canvas: HTMLCanvasElement, { amounts, total }: PaymentMix): void {
  const token = prepare(canvas)
  // A ring of zeros would draw nothing, so a total of 0 gets one slice of amount 1 in the line
  // colour. Otherwise `kasbon` is left out while it is zero, and the other groups stay.
  const slices =
    total === 0
      ? [{ name: 'Belum Ada Transaksi', amount: 1, colour: token('--line') }]
      : PAYMENT_GROUPS.filter((group) => group !== 'kasbon' || amounts.kasbon > 0).map((group) => {
          // Each group needs a custom property of its own name, such as `--qris`, and an entry in
          // `SLICE_NAMES`.
          return { name: SLICE_NAMES[group], amount: amounts[group], colour: token(`--${group}`) }
        })
  new Chart(canvas, {
    type: 'doughnut',
    data: {
      labels: slices.map(({ name }) => name),
      datasets: [
        {
          data: slices.map(({ amount }) => amount),
          backgroundColor: slices.map(({ colour }) => colour),
          borderWidth: 0,
        },
      ],
    },
    options: {
      ...STILL,
      cutout: '72%',
      plugins: {
        tooltip: {
          enabled: total > 0,
          callbacks: {
            label: ({ label, parsed }) => ` ${label}: ${formatRupiah(parsed)} (${Math.round((parsed / total) * 100)}%)`,
          },
        },
      },
    },
  })
}

/** Frees the canvas, and answers how to read the page's colours for it. */
function prepare(canvas: HTMLCanvasElement): (token: string) => string {
  Chart.register(...PARTS, DoughnutController, ArcElement)
  // The lock draws the page anew, and leaves the charts of the old one behind.
  for (const chart of Object.values(Chart.instances)) {
    // The library refuses a canvas that still belongs to another chart, so the old one has to go
    // first.
    if (chart.canvas === canvas || !chart.canvas.isConnected) chart.destroy()
  }
  const style = getComputedStyle(canvas)
  Chart.defaults.font.family = style.fontFamily
  // A custom property can come with spaces round its value, which would spoil the colour; one that
  // isn't set gives an empty string.
  return (token) => style.getPropertyValue(token).trim()
}
