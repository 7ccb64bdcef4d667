import { afterRenderEffect, Component, computed, DestroyRef, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { BarController, BarElement, CategoryScale, Chart, LinearScale, type Plugin } from 'chart.js';
import { locale, t } from '#core/words/translation';
import { valuePlace } from './value-place';

export interface ChartBar {
  /** What stands under it, on several lines if need be. */
  label: string | string[];
  /** The same in full, for those who read the table. */
  name: string;
  value: number;
}

Chart.register(BarController, BarElement, CategoryScale, LinearScale);

// in px
const FONT_PX = 10;
const LETTER_PX = 6;
/** Room for a bar whose label and value stand upright. */
const MIN_BAR_PX = 32;

/** Labels of several lines can't stand upright. */
const roomOf = ({ label }: ChartBar) =>
  Array.isArray(label) ? Math.max(MIN_BAR_PX, LETTER_PX * (2 + Math.max(...label.map(({ length }) => length)))) : MIN_BAR_PX;

/** The place of a drawn bar. */
type Place = Record<'x' | 'y' | 'base' | 'width', number>;

/** Writes each value into its bar, or beside a low one. All stand upright where one is wider than its bar. */
const valueLabels = (format: Intl.NumberFormat, ink: string, font: string): Plugin<'bar'> => ({
  id: 'valueLabels',
  afterDatasetsDraw(chart) {
    const { ctx } = chart;
    const values = chart.data.datasets[0]!.data as number[];
    const texts = values.map((value) => format.format(value));
    ctx.save();
    ctx.font = `bold ${FONT_PX}px ${font}`;
    const places = chart.getDatasetMeta(0).data.map((bar) => (bar as BarElement).getProps(['x', 'y', 'base', 'width'], true) as Place);
    const lengths = texts.map((text) => ctx.measureText(text).width + 4);
    const isUpright = places.some(({ width }, index) => lengths[index]! > width);
    for (const [index, bar] of places.entries()) {
      const { y, side } = valuePlace(bar, values[index]! < 0, isUpright ? lengths[index]! : FONT_PX + 4, chart.chartArea);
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

/** A bar for each value, and the same as a table. More bars than fit are scrolled to. */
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
      /* each canvas is measured: the rest of the page needn't be laid out again for it */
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

  /** What the bars show. */
  readonly label = input.required<string>();
  readonly bars = input.required<readonly ChartBar[]>();
  /** A colour of the theme that white can be read on. */
  readonly colour = input('--vm-blue');
  readonly decimals = input(0);
  /** Begins at the last bars where not all fit, as at the newest days. */
  readonly fromEnd = input(false);

  readonly width = computed(() => this.bars().length * Math.max(...this.bars().map(roomOf)));
  // made once for all values: making one costs as much as a hundred of them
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
        // where people read from the right, scrolling counts to the left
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
    // `resize` draws, too, if there is more or less room now
    this.chart.resize();
    if (this.chart.width === width) this.chart.update();
  }

  private draw(labels: ChartBar['label'][], data: number[]): Chart<'bar'> {
    // the styles of the body: a card that isn't drawn yet has none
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
        // slanting labels begin left of their bars; where the axis doesn't stand there, nothing leaves room for the last one
        layout: { padding: { left: isMirrored ? MIN_BAR_PX : 0 } },
        datasets: { bar: { categoryPercentage: 1, barPercentage: 0.85 } },
        scales: {
          x: { reverse: isMirrored, grid: { display: false }, ticks: { ...ticks, autoSkip: false, maxRotation: 90 } },
          // room for the values over the highest bars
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
