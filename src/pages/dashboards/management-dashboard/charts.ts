import { localDay, monthNames } from '#core/words/dates';
import type { ChartBar } from '#shared/bar-chart.component';
import type { GarageAnalytics } from '#backend/reports';
import { type Bar, mapExpenseChartData, mapOrderAndIncomeChartData } from '../chart-series';

export interface Series {
  income: ChartBar[];
  expense: ChartBar[];
  orderCount: ChartBar[];
}
export interface Charts {
  byDate: Series;
  byOutlet: Series;
}
const EMPTY_SERIES: Series = { income: [], expense: [], orderCount: [] };
const NO_CHARTS: Charts = { byDate: EMPTY_SERIES, byOutlet: EMPTY_SERIES };

/** Days have the format "05-03-2024", months "2024-03". */
const isDay = (key: string) => key.split('-').length === 3;
const isoDay = (key: string) => key.split('-').reverse().join('-');
const monthOf = (key: string) => monthNames()[Number(key.slice(5)) - 1]!;

/** Returns days as "2024-03-05" and months by their name, because there is no room for the year. */
export const formatDate = (keys: readonly string[]): string[] => keys.map((key) => (isDay(key) ? isoDay(key) : monthOf(key)));
const fullDate = (key: string) => (isDay(key) ? localDay(isoDay(key)) : `${monthOf(key)} ${key.slice(0, 4)}`);

/** Splits a name into lines of about `width` characters. Words of more than 15 characters are cut. */
export function convertLongLabelInArray(name: string, width: number): string[] {
  const units = name.split(' ').map((word) => (word.length > 15 ? word.match(/.{1,10}/g)!.join(' ') : word));
  const lines: string[] = [];
  for (const unit of units.length === 1 ? units[0]!.split(' ') : units) {
    const merged = `${lines.at(-1)} ${unit}`;
    if (lines.length && unit.length < width && merged.length <= width) lines[lines.length - 1] = merged;
    else lines.push(unit);
  }
  return lines;
}

const shorten = (name: string) => (name.length > 13 ? `${name.slice(0, 11)}...` : name);

/** Shortens the names on phones, unless several of `all` would look the same, as is common for branches. */
export function getGarageNames(names: readonly string[], all: readonly string[], isDesktop: boolean): (string | string[])[] {
  const isClear = new Set(all.map(shorten)).size === new Set(all).size;
  return !isDesktop && isClear ? names.map(shorten) : names.map((name) => convertLongLabelInArray(name, 15));
}

export interface Outlets {
  /** The names of all outlets, by id. */
  names: Readonly<Record<string, string>>;
  selected: readonly string[];
  isDesktop: boolean;
}

const byDate = (bars: readonly Bar[]): ChartBar[] => {
  const labels = formatDate(bars.map(({ key }) => key));
  return bars.map(({ key, value }, index) => ({ label: labels[index]!, name: fullDate(key), value }));
};

function byOutlet(bars: readonly Bar[], { names, selected, isDesktop }: Outlets): ChartBar[] {
  const nameOf = (id: string) => names[id] ?? id;
  // a single outlet is shown even if there is no data for it
  if (isDesktop && selected.length === 1) return [{ label: nameOf(selected[0]!), name: nameOf(selected[0]!), value: bars[0]?.value ?? 0 }];
  const fullNames = bars.map(({ key }) => nameOf(key));
  const labels = getGarageNames(fullNames, Object.values(names), isDesktop);
  return bars.map(({ value }, index) => ({ label: labels[index]!, name: fullNames[index]!, value }));
}

/** Charts that are missing in the response stay as they are in `previous`. */
export function mapCharts(response: Partial<GarageAnalytics>, outlets: Outlets, previous = NO_CHARTS): Charts {
  const { income_details: income, expense_details: expense, order_count_details: orders } = response;
  const dates = (bars?: Bar[]) => bars && byDate(bars);
  const garages = (bars?: Bar[]) => bars && byOutlet(bars, outlets);
  return {
    byDate: {
      income: dates(mapOrderAndIncomeChartData(income?.income_per_interval_per_garage)) ?? previous.byDate.income,
      expense: dates(mapExpenseChartData(expense?.expense_stats_per_interval_per_garage)) ?? previous.byDate.expense,
      orderCount: dates(mapOrderAndIncomeChartData(orders?.order_counts_per_interval_per_garage)) ?? previous.byDate.orderCount,
    },
    byOutlet: {
      income: garages(mapOrderAndIncomeChartData(income?.income_per_garage_per_interval)) ?? previous.byOutlet.income,
      expense: garages(mapExpenseChartData(expense?.expense_stats_per_garage_per_interval)) ?? previous.byOutlet.expense,
      orderCount: garages(mapOrderAndIncomeChartData(orders?.order_counts_per_garage_per_interval)) ?? previous.byOutlet.orderCount,
    },
  };
}
