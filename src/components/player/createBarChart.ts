/*
 * Draws a ChartPlan as bars with Chart.js and keeps one chart for all later plans. show stores the
 * plan and the theme before it updates the chart, because the options and the color callbacks read
 * both from there. A tap travels the other way: its pixel becomes a column index, which goes to
 * open. The caller must call remove when the canvas is no longer needed.
 */
import {
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  LinearScale,
  type ChartOptions,
  type ScriptableContext,
} from 'chart.js'
import { tickLabel, type ChartPlan } from './chartPlan'
import { PlayerConstants } from './PlayerConstants'

// Chart.js knows only the parts that are registered, and creating a bar chart without them fails.
Chart.register(BarController, BarElement, CategoryScale, LinearScale)

/** Draws a bar chart on a canvas that fills its parent. Calls `open` with the index of the tapped column. */
export function createBarChart(canvas: HTMLCanvasElement, open: (slot: number) => void) {
  let plan: ChartPlan = { slots: [], isFlat: false }
  let isDark = false
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches
  // These defaults are global, so they also apply to other charts. The font family is copied
  // because text drawn on a canvas doesn't inherit the page's font.
  Chart.defaults.font = { ...Chart.defaults.font, family: getComputedStyle(canvas).fontFamily, size: 14 }
  const chart = new Chart<'bar', (number | null)[], string>(canvas, {
    type: 'bar',
    data: { labels: [], datasets: [] },
  })

  function show(latest: ChartPlan, dark: boolean): void {
    // Must be worked out before isDark is overwritten. A change of theme then repaints at once,
    // while the first drawing is still animated.
    const isRepainted = dark !== isDark && chart.data.datasets.length > 0
    plan = latest
    isDark = dark
    const { slots } = plan
    chart.data.labels = slots.map(({ label }) => label)
    // A column without a bar needs null as a placeholder, so that the indexes of data, labels and
    // plan.slots stay the same.
    const data = slots.map(({ value }) => value ?? null)
    // Keeping the dataset object lets the bars move from their old height to the new one.
    if (chart.data.datasets[0]) chart.data.datasets[0].data = data
    else
      chart.data.datasets = [
        { data, backgroundColor: fill, hoverBackgroundColor: color, borderWidth: 0, borderRadius: 3 },
      ]
    chart.options = options()
    chart.update(isRepainted ? 'none' : undefined)
  }

  function options(): ChartOptions<'bar'> {
    const text = isDark ? PlayerConstants.CHART_COLOR_DARK : PlayerConstants.CHART_COLOR_LIGHT
    const line = isDark ? 'rgba(255, 255, 255, 0.1)' : 'rgba(0, 0, 0, 0.1)'
    const title = (words?: string) => ({ display: !!words, text: words, color: text })
    const labels = { title: title(plan.title), ticks: { color: text } }
    // The scale reaches at least 5, so the 0.25 that stands for zero points stays a thin bar
    // instead of filling the chart.
    const points = {
      title: title(plan.measure),
      beginAtZero: true,
      suggestedMax: 5,
      ticks: { color: text, callback: (value: string | number) => tickLabel(Number(value)) },
    }
    const [x, y] = plan.isFlat ? [points, labels] : [labels, points]
    return {
      indexAxis: plan.isFlat ? 'y' : 'x',
      maintainAspectRatio: false,
      resizeDelay: 700,
      events: ['click'],
      animation: isStill ? false : undefined,
      // Don't repeat the animation when the member comes back to this screen.
      transitions: { attach: { animation: { duration: 0 } } },
      scales: {
        x: { ...x, grid: { display: false }, border: { color: line }, ticks: { ...x.ticks, padding: 5 } },
        y: {
          ...y,
          grid: { color: line, drawTicks: false },
          border: { display: false },
          ticks: { ...y.ticks, padding: 10 },
        },
      },
      // A tap above or beside a bar also counts.
      onClick({ x, y }) {
        // The scale with the columns turns a pixel into a column index. In a flat chart the
        // columns lie along y, otherwise along x.
        const slot = plan.isFlat
          ? chart.scales.y!.getValueForPixel(y ?? 0)
          : chart.scales.x!.getValueForPixel(x ?? 0)
        if (slot !== undefined) open(slot)
      },
    }
  }

  function color({ dataIndex }: Pick<ScriptableContext<'bar'>, 'dataIndex'>): string {
    // Negative points take precedence over live ones. If several columns are live, only the last
    // one gets the live color.
    if ((plan.slots[dataIndex]?.value ?? 0) < 0) return PlayerConstants.BAR_COLOR_NEGATIVE
    if (dataIndex === plan.slots.findLastIndex(({ isLive }) => isLive)) return PlayerConstants.BAR_COLOR_LIVE
    return isDark ? PlayerConstants.BAR_COLOR_DARK : PlayerConstants.BAR_COLOR_LIGHT
  }

  /** One color gradient covers the whole chart. Each bar shows the part that is behind it. */
  function fill(context: ScriptableContext<'bar'>): CanvasGradient {
    const { ctx, width, height } = chart
    const full = color(context)
    // Appending an alpha of b3, about 70% opacity, works only with colors written as # and six hex
    // digits.
    const faded = `${full}b3`
    // The gradient of a flat chart is four times as wide as the chart, so only its first quarter
    // is visible and the color changes little.
    const gradient = plan.isFlat
      ? ctx.createLinearGradient(0, 0, width * 4, 0)
      : ctx.createLinearGradient(0, 0, 0, height)
    // Upright bars in the light theme and flat bars in the dark theme start faded, at the top or
    // the left; the other two cases start with the full color.
    const isFadedFirst = plan.isFlat === isDark
    gradient.addColorStop(0, isFadedFirst ? faded : full)
    gradient.addColorStop(1, isFadedFirst ? full : faded)
    return gradient
  }

  /** Highlights the bar of this column. Without an index, no bar is highlighted. */
  function mark(slot?: number): void {
    // An active bar is drawn in hoverBackgroundColor, the full color without the gradient.
    chart.setActiveElements(slot === undefined ? [] : [{ datasetIndex: 0, index: slot }])
    chart.update('none')
  }

  return { show, mark, remove: () => chart.destroy() }
}
