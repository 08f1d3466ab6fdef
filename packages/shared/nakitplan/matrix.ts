/*
 * Describes one series as the rows of a table, with the weeks as its columns. A row holds no
 * figures but a function that picks its figure for a given week, so whoever draws the table calls
 * `pick` with each week and its position.
 */
import type { PlanSeriesDto } from '../contracts/nakitplan/plan.ts';
import { zeroMoney } from '../nakit/daily/totals.ts';
import { type FigureDto, toFigureDto } from '../wire/figure-dto.ts';
import { PLAN_CATEGORY_LABELS, paymentCategoriesOf } from './plan.ts';

type Week = PlanSeriesDto['weeks'][number];

export interface MatrixRow {
  key: string;
  label: string;
  /**
   * `position` counts from zero and must be the week's place in `series.weeks`.
   */
  pick(week: Week, position: number): FigureDto;
  strong?: boolean;
  /** A line stands above it. */
  divider?: boolean;
  indent?: boolean;
}

/** From the opening balance down to the closing one; of the categories only payments have rows. */
export function matrixRows(series: PlanSeriesDto): MatrixRow[] {
  const categories = paymentCategoriesOf(series);
  return [
    {
      key: 'acilis',
      label: 'Açılış bakiyesi',
      // A week opens with the closing of the week before: position 2 reads `weeks[1]`. At position
      // 0 there is no such week, and the series' own opening balance is taken.
      pick: (_, position) => series.weeks[position - 1]?.closing ?? series.opening,
    },
    { key: 'kesin', label: 'Kesin tahsilat', pick: (week) => week.collectionsCertain, divider: true },
    { key: 'olasi', label: 'Olası tahsilat', pick: (week) => week.collectionsProbable },
    { key: 'tahsilat', label: 'Toplama katılan tahsilat', pick: (week) => week.collections, strong: true },
    ...categories.map((category, position) => ({
      key: `odeme-${category}`,
      label: PLAN_CATEGORY_LABELS[category],
      // A category has a row as soon as one week needs it; weeks without an entry for it show
      // zero.
      pick: (week: Week) =>
        week.categories.find((entry) => entry.category === category)?.figure ?? toFigureDto(zeroMoney()),
      indent: true,
      divider: position === 0,
    })),
    {
      key: 'odeme',
      label: 'Toplam ödeme',
      // Takes over the dividing line that the first category row would otherwise carry.
      pick: (week) => week.payments,
      strong: true,
      divider: categories.length === 0,
    },
    { key: 'net', label: 'Net akış', pick: (week) => week.net, strong: true, divider: true },
    { key: 'kumulatif', label: 'Kümülatif net akış', pick: (week) => week.cumulativeNet },
    { key: 'kapanis', label: 'Kapanış bakiyesi', pick: (week) => week.closing, strong: true },
  ];
}
