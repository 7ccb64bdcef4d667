import { afterRenderEffect, Component, computed, DestroyRef, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { BarController, BarElement, CategoryScale, Chart, LinearScale, type Plugin } from 'chart.js';
import { locale, t } from '#core/words/translation';
import { valuePosition } from './value-position';

export interface ChartBar {
  /** The text below the bar, one line or several. */
  label: string | string[];
  /** The full name, for the table. */
  name: string;
  value: number;
}

Chart.register(BarController, BarElement, CategoryScale, LinearScale);

// in px
const FONT_PX = 10;
const LETTER_PX = 6;
/** The width for a bar with a vertical label and value. */
const MIN_BAR_PX = 32;

/** The width that a bar needs. Labels with several lines can't be vertical. */
const minWidthOf = ({ label }: ChartBar) =>
  Array.isArray(label) ? Math.max(MIN_BAR_PX, LETTER_PX * (2 + Math.max(...label.map(({ length }) => length)))) : MIN_BAR_PX;

type BarBox = Record<'x' | 'y' | 'base' | 'width', number>;

/** Writes each value in its bar, or next to it if the bar is too low. If a value is wider than its bar, all values are vertical. */
const valueLabels = (format: Intl.NumberFormat, ink: string, font: string): Plugin<'bar'> => ({
  id: 'valueLabels',
  afterDatasetsDraw(chart) {
    const { ctx } = chart;
    const values = chart.data.datasets[0]!.data as number[];
    const texts = values.map((value) => format.format(value));
    ctx.save();
    ctx.font = `bold ${FONT_PX}px ${font}`;
    const boxes = chart.getDatasetMeta(0).data.map((bar) => (bar as BarElement).getProps(['x', 'y', 'base', 'width'], true) as BarBox);
    const lengths = texts.map((text) => ctx.measureText(text).width + 4);
    const isUpright = boxes.some(({ width }, index) => lengths[index]! > width);
    for (const [index, bar] of boxes.entries()) {
      const { y, side } = valuePosition(bar, values[index]! < 0, isUpright ? lengths[index]! : FONT_PX + 4, chart.chartArea);
      ctx.save();
      ctx.translate(bar.x, y);
      if (isUpright) ctx.rotate(-Math.PI / 2);
      ctx.textAlign = side === 'inside' || !isUpright ? 'center' : side === 'below' ? 'right' : 'left';
      ctx.textBaseline = side === 'inside' || isUpright ? 'middle' : side === 'below' ? 'top' : 'bottom';
      ctx.fillStyle = side === 'inside' ? '#fff' : ink;
      ctx.fillText(texts[index]!, 0, 0);
      ctx.restore();
    }
    ctx.restore();
  },
});

/** A bar chart, followed by a table with the same values. Scrolls horizontally if there are too many bars. */
@Component({
  selector: 'app-bar-chart',
  styles: `
    :host {
      display: block;
    }
    .window {
      overflow-x: auto;
      padding: var(--vm-pad);
    }
    .sheet {
      position: relative;
      height: 260px;
      /* the chart measures its canvas; this avoids a new layout of the whole page */
      contain: strict;
    }
    summary {
      padding: 12px var(--vm-pad);
      border-top: 1px solid var(--vm-line);
      font-size: var(--vm-13);
      font-weight: 600;
      cursor: pointer;
    }
    tbody th {
      position: static;
      background: none;
      color: inherit;
    }
    td {
      padding-inline-end: var(--vm-pad);
    }
  `,
  template: `
    <div #scroller class="window" role="img" tabindex="0" [attr.aria-label]="summary()">
      <div class="sheet" [style.min-width.px]="width()"><canvas #canvas></canvas></div>
    </div>
    <details #details (toggle)="isOpen.set(details.open)">
      <summary>{{ t('Show as table') }}</summary>
      @if (isOpen()) {
        <table class="vm-table" [attr.aria-label]="label()">
          <tbody>
            @for (bar of bars(); track $index) {
              <tr>
                <th scope="row">
                  <bdi>{{ bar.name }}</bdi>
                </th>
                <td class="vm-num" dir="ltr">{{ exact().format(bar.value) }}</td>
              </tr>
            }
          </tbody>
        </table>
      }
    </details>
  `,
})
export class BarChartComponent {
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  readonly t = t;

  /** What the values are, for screen readers. */
  readonly label = input.required<string>();
  readonly bars = input.required<readonly ChartBar[]>();
  /** A CSS variable with a colour that is dark enough for white text. */
  readonly colour = input('--vm-blue');
  readonly decimals = input(0);
  /** Scrolls to the last bars, for example to the latest days. */
  readonly fromEnd = input(false);

  readonly width = computed(() => this.bars().length * Math.max(...this.bars().map(minWidthOf)));
  // shared by all values, because creating a formatter takes as long as formatting a hundred of them
  readonly exact = computed(() => new Intl.NumberFormat(locale(), { minimumFractionDigits: this.decimals() }));
  readonly summary = computed(() => {
    const values = this.bars().map(({ name, value }) => `${name} ${this.exact().format(value)}`);
    return `${this.label()}: ${values.join(', ')}`;
  });
  readonly isOpen = signal(false);

  private chart?: Chart<'bar'>;

  constructor() {
    afterRenderEffect({
      write: () => {
        this.show(this.bars());
        const { nativeElement: scroller } = this.scroller();
        // in right-to-left languages, scroll positions are negative
        const end = getComputedStyle(scroller).direction === 'rtl' ? -this.width() : this.width();
        scroller.scrollLeft = this.fromEnd() ? end : 0;
      },
    });
    inject(DestroyRef).onDestroy(() => this.chart?.destroy());
  }

  private show(bars: readonly ChartBar[]): void {
    const labels = bars.map(({ label }) => label);
    const values = bars.map(({ value }) => value);
    if (!this.chart) return void (this.chart = this.draw(labels, values));
    const { width, data } = this.chart;
    data.labels = labels;
    data.datasets[0]!.data = values;
    // `resize` also draws the chart, but only if its size has changed
    this.chart.resize();
    if (this.chart.width === width) this.chart.update();
  }

  private draw(labels: ChartBar['label'][], data: number[]): Chart<'bar'> {
    // of the body, because a card that isn't rendered yet has no styles
    const style = getComputedStyle(document.body);
    const isMirrored = style.direction === 'rtl';
    const font = { size: FONT_PX, family: style.fontFamily };
    const ink = style.getPropertyValue('--vm-ink');
    const ticks = { font, color: ink };
    return new Chart(this.canvas().nativeElement, {
      type: 'bar',
      data: { labels, datasets: [{ data, backgroundColor: style.getPropertyValue(this.colour()), maxBarThickness: 96 }] },
      options: {
        animation: false,
        maintainAspectRatio: false,
        locale: locale(),
        events: [],
        // slanted labels start to the left of their bars; usually the axis leaves room for that, but here it is on the right
        layout: { padding: { left: isMirrored ? MIN_BAR_PX : 0 } },
        datasets: { bar: { categoryPercentage: 1, barPercentage: 0.85 } },
        scales: {
          x: { reverse: isMirrored, grid: { display: false }, ticks: { ...ticks, autoSkip: false, maxRotation: 90 } },
          // `grace` leaves room for values above the highest bars
          y: {
            beginAtZero: true,
            grace: '10%',
            position: isMirrored ? 'right' : 'left',
            ticks,
            grid: { color: style.getPropertyValue('--vm-line') },
          },
        },
      },
      plugins: [valueLabels(this.exact(), ink, font.family)],
    });
  }
}
