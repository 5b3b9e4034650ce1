import { BarChart, LineChart, PieChart } from 'echarts/charts'
import { GridComponent, TooltipComponent } from 'echarts/components'
import { init, use, type ComposeOption, type EChartsType } from 'echarts/core'
import type { BarSeriesOption, LineSeriesOption, PieSeriesOption } from 'echarts/charts'
import type { GridComponentOption, TooltipComponentOption } from 'echarts/components'
import { LabelLayout } from 'echarts/features'
import { SVGRenderer } from 'echarts/renderers'
import { round, showAmount, sum, type Amount } from '@/utils/money'
import { tints, type Figures } from './figures'

use([BarChart, LineChart, PieChart, GridComponent, TooltipComponent, LabelLayout, SVGRenderer])

type Option = ComposeOption<
  BarSeriesOption | LineSeriesOption | PieSeriesOption | GridComponentOption | TooltipComponentOption
>

/** The app's own colours, as they are now. */
function palette(box: HTMLElement) {
  const style = getComputedStyle(box)
  const colour = (name: string) => style.getPropertyValue(`--${name}`).trim()
  return {
    text: colour('text-2'),
    line: colour('line'),
    font: style.fontFamily,
  }
}

/** Drawn, since names of people and rooms stand in it: as part of the page, they could bring a script along. */
const tooltip = { confine: true, renderMode: 'richText' } as const

/** As many signs as there is room for. */
const wrapName = (name: unknown) => String(name).replace(/.{22}(?=.)/gu, '$&\n')

const tenThousand = 10_000
const amountText = (amount: unknown) => showAmount(amount as Amount)

export function draw(box: HTMLElement, pick: (index: number) => void) {
  // a page that is not seen yet has no size
  const size = () => ({ width: box.clientWidth || 350, height: box.clientHeight || 240 })
  const chart: EChartsType = init(box, null, size())
  const resized = new ResizeObserver(() => chart.resize(size()))
  resized.observe(box)
  // a finger means a month, not a point of a line
  chart.getZr().on('click', ({ offsetX, offsetY }) => {
    const place = [offsetX, offsetY]
    if (chart.containPixel('grid', place)) pick(chart.convertFromPixel({ gridIndex: 0 }, place)[0]!)
  })
  chart.on('click', ({ componentSubType, dataIndex }) => componentSubType === 'pie' && pick(dataIndex!))

  return {
    show(figures: Figures) {
      const colours = palette(box)
      const round = figures.kind === 'pie' || figures.kind === 'ring'
      chart.setOption(
        {
          animation: false, // the lines would wait for it behind a mask, and iPhones don't always end it
          color: tints,
          textStyle: { fontFamily: colours.font, color: colours.text },
          ...(round ? slices(figures, colours) : axes(figures, colours)),
        } satisfies Option,
        true,
      )
    },
    end() {
      resized.disconnect()
      chart.dispose()
    },
  }
}

type Colours = ReturnType<typeof palette>

function axes({ kind, categories, series, unit = '' }: Figures, { text, line }: Colours): Option {
  const highest = Math.max(0, ...series.flatMap(({ values }) => values.map((amount) => Math.abs(Number(amount) || 0))))
  const scale = highest >= 10 * tenThousand ? tenThousand : 1
  const label = { color: text, fontSize: 12 } as const
  return {
    grid: { top: 32, right: 12, bottom: 4, left: 4, outerBoundsMode: 'same', outerBoundsContain: 'axisLabel' },
    tooltip: { ...tooltip, trigger: 'axis', valueFormatter: amountText },
    xAxis: {
      type: 'category',
      data: [...categories],
      boundaryGap: kind === 'column',
      axisTick: { show: false },
      axisLine: { lineStyle: { color: line } },
      axisLabel: { ...label, hideOverlap: true },
    },
    yAxis: {
      type: 'value',
      name: scale > 1 ? unit.replace(/(元|㎡)/, '万$1') : unit,
      nameGap: 18,
      nameTextStyle: { ...label, align: 'left', padding: [0, 0, 0, -28] },
      splitLine: { lineStyle: { color: line, type: 'dashed' } },
      axisLabel: { ...label, formatter: (amount: number) => (amount / scale).toLocaleString('en') },
    },
    series: series.map(({ name, values }) => {
      const data = values.map((amount) => Number(amount) || 0)
      return kind === 'column'
        ? { type: 'bar', name, data, barMaxWidth: 16, itemStyle: { borderRadius: [3, 3, 0, 0] } }
        : {
            type: 'line',
            name,
            data,
            smooth: 0.3,
            smoothMonotone: 'x',
            lineStyle: { width: 2 },
            symbolSize: 6,
            showSymbol: series.length < 20, // a hundred buildings have more dots than anybody can tell apart
          }
    }),
  }
}

/**
 * One slice for each category. A loss takes as much room as an equal profit, but is paler, and its label has the amount.
 * Percentages are shares of all that was earned.
 */
function slices({ kind, categories, series }: Figures, { text }: Colours): Option {
  const values = categories.map((_, index) => Number(series[0]?.values[index]) || 0)
  const earned = sum(values.filter((amount) => amount > 0))
  const share = (amount: number) => (amount < 0 ? amountText(amount) : `${round((100 * amount) / (earned || 1))}%`)
  return {
    tooltip: {
      ...tooltip,
      trigger: 'item',
      formatter: ({ dataIndex }: any) => `${wrapName(categories[dataIndex])}\n${amountText(values[dataIndex])}`,
    },
    series: [
      {
        type: 'pie',
        radius: kind === 'ring' ? ['38%', '60%'] : '60%',
        data: values.map((amount, index) => ({
          name: String(categories[index]),
          value: Math.abs(amount),
          itemStyle: { opacity: amount < 0 ? 0.35 : 1 },
        })),
        itemStyle: { borderColor: '#fff', borderWidth: 1 },
        label: {
          color: text,
          opacity: 1, // else that of the slice
          formatter: ({ name, dataIndex }) => `${name}\n${share(values[dataIndex]!)}`,
          lineHeight: 16,
          bleedMargin: 0,
        },
        // a slice at the bottom has its label beside this line, and half of it stands above its end
        labelLine: { length: 14, length2: 2 },
        // of many small slices side by side some can be named, a tap names the others
        labelLayout: { hideOverlap: true },
      },
    ],
  }
}
