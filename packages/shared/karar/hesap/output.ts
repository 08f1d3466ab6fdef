// What a calculator is given, and the output that it fills.
import { ENGINE_VERSION } from '../../data/versions.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { type Decimal, roundTo, toMoney } from '../../money/decimal.ts';
import { type Figure, type FigureUnit, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatInteger, formatMoney, formatNumber, formatPercent } from '../../text/display.ts';
import { toFigureDto } from '../../wire/figure-dto.ts';
import { HESAP_DISCLAIMER, HESAP_MAX_TABLE_ROWS } from './constants.ts';
import type { HesapKind } from './kinds.ts';
import type { FigureFormat, HesapColumn, HesapFigure, HesapRow, HesapSonuc, HesapTable } from './result.ts';

/**
 * `asOf` is copied into the output and is also the date for which `readParameter` looks up a
 * version unless it is given another.
 */
export interface HesapEnv {
  asOf: string;
  parameters: ParameterSet;
  fxRates: readonly RateTableRow[];
}

/**
 * The working form of a result, which the helpers below fill in place. Figures stay as Figure
 * objects until `toHesapSonuc` converts them and adds the disclaimer and the engine version.
 */
export interface HesapOutput
  extends Omit<HesapSonuc, 'figures' | 'disclaimer' | 'engineVersion' | 'journal'> {
  figures: (Omit<HesapFigure, 'figure'> & { figure: Figure })[];
}

/**
 * Every call creates new arrays. The helpers push into them, so shared ones would mix the results
 * of different calculations.
 */
export const newOutput = (kind: HesapKind, { asOf }: Pick<HesapEnv, 'asOf'>): HesapOutput => ({
  kind,
  asOf,
  errors: [],
  headlineKey: null,
  figures: [],
  tables: [],
  charts: [],
  steps: [],
  notes: [],
  warnings: [],
  inputs: [],
  parameters: [],
  missingParameters: [],
  unverified: false,
  extra: null,
});

/** Nothing was computed; what was read of the inputs and the ledger stays. */
export const failed = (out: HesapOutput, errors: readonly string[]): HesapOutput => {
  // Starting from a fresh output drops half-filled figures, tables, steps and warnings without
  // naming them; a field added later is dropped too unless it is listed here. Errors already in
  // `out` are replaced, not extended. The argument itself isn't changed, so the caller has to go
  // on with the returned object.
  const { inputs, parameters, missingParameters, unverified } = out;
  return {
    ...newOutput(out.kind, out),
    inputs,
    parameters,
    missingParameters,
    unverified,
    errors: [...errors],
  };
};

/**
 * The spread comes first, so that the converted figures replace the working ones.
 */
export const toHesapSonuc = (out: HesapOutput): HesapSonuc => ({
  ...out,
  figures: out.figures.map((entry) => ({ ...entry, figure: toFigureDto(entry.figure) })),
  disclaimer: HESAP_DISCLAIMER.value,
  engineVersion: ENGINE_VERSION,
});

export const inputSource = (id: string, label: string): SourceRef => src('girdi', id, label);

/**
 * Figures and table cells round through the same function, so a rate reads alike in both: one
 * third becomes 0.3333333333.
 */
const RATE_PLACES = 10;
export const roundedRate = (value: Decimal): Decimal => roundTo(value, RATE_PLACES);

/**
 * The unit is set after the options are spread, so it is 'para' in every case.
 */
export const moneyFigure = (
  value: Decimal,
  sources: readonly SourceRef[],
  options?: Pick<Partial<Figure>, 'status' | 'note' | 'missing'>,
): Figure => figure(toMoney(value), sources, { ...options, unit: 'para' });

export const missingFigure = missing;

export function addFigure(
  out: HesapOutput,
  key: string,
  label: string,
  value: Figure,
  format: FigureFormat,
  { currency, hint }: { currency?: string; hint?: string } = {},
): void {
  out.figures.push({ key, label, figure: value, format, currency: currency ?? null, hint: hint ?? null });
}

/**
 * Unlike on the printed sheet, `number` and `ratio` are kept apart here, as 'oran' and 'kat'.
 */
const UNITS: Readonly<Record<FigureFormat, FigureUnit>> = {
  money: 'para',
  percent: 'yuzde',
  number: 'oran',
  integer: 'adet',
  ratio: 'kat',
  days: 'gun',
};

/** Adds figures that share their currency and sources. A text in place of the value says why there is none. */
export function figureWriter(out: HesapOutput, currency: string, sources: readonly SourceRef[]) {
  // Fixes the format first, so that the returned object offers one function for each format, all
  // bound to the same output, currency and sources.
  const writer =
    (format: FigureFormat) => (key: string, label: string, value: Decimal | string, hint?: string) => {
      const unit = UNITS[format];
      const isMoney = format === 'money';
      // Money is rounded by `toMoney` and every other format to ten places, `integer` included;
      // display decimals are applied later. A text makes a missing figure that still carries its
      // sources and unit.
      const made =
        typeof value === 'string'
          ? missing(value, sources, [], unit)
          : figure(isMoney ? toMoney(value) : roundedRate(value), sources, { unit });
      // Only money carries the currency; for the other formats `addFigure` stores null.
      addFigure(out, key, label, made, format, { hint, ...(isMoney && { currency }) });
    };
  return {
    money: writer('money'),
    percent: writer('percent'),
    number: writer('number'),
    integer: writer('integer'),
    ratio: writer('ratio'),
    days: writer('days'),
  };
}

/** Repeats the inputs by their labels; what wasn't given is left out. */
export function echo(
  out: HesapOutput,
  lines: Readonly<Record<string, string | null | undefined | false>>,
): void {
  // Any falsy value is skipped, so callers can write `condition && text`. The lines appear in the
  // order of the object's keys, but JavaScript moves keys that look like whole numbers to the
  // front, so a label shouldn't be a bare number.
  for (const [label, value] of Object.entries(lines)) if (value) out.inputs.push({ label, value });
}

export const moneyText =
  (currency: string) =>
  (value: Decimal): string =>
    formatMoney(value, currency);
export const percentText = (value: Decimal): string => formatPercent(value, 2);
/** A typed or converted rate, with all the places that a field takes. */
export const rateText = (value: Decimal): string => formatPercent(value, 4);
/**
 * Shows as many decimals as the value has, up to six: 2.5 gets one, one third gets six.
 */
export const quantityText = (value: Decimal): string =>
  formatNumber(value, Math.min(value.decimalPlaces(), 6));

/**
 * Compared with the decimal exponent, which is 3 for 1000. So 1e30 is still written out, and 1e31
 * becomes 'Infinity'.
 */
const MOST_DIGITS = 30;
/** An absurd rate gives amounts of thousands of digits, which take seconds to write. `runHesap` refuses what is too large. */
export const moneyCell = (value: Decimal): string =>
  value.e > MOST_DIGITS ? 'Infinity' : toMoney(value).toFixed(2);
/**
 * A rate of zero is a Decimal object and so truthy; it gives '0', and only null stays null.
 * `toFixed` without an argument avoids exponent notation for very small rates.
 */
export const rateCell = (value: Decimal | null): string | null => value && roundedRate(value).toFixed();

export const column = (key: string, label: string, type: HesapColumn['type'] = 'para'): HesapColumn => ({
  key,
  label,
  type,
});

export function addTable(
  out: HesapOutput,
  table: Pick<HesapTable, 'key' | 'title' | 'columns' | 'rows'> & Partial<HesapTable>,
): void {
  // The defaults come before the spread, so whatever the caller passes wins.
  out.tables.push({ totals: null, note: null, currency: null, ...table });
}

/**
 * Keeps every `step`th row and always the last, because that one holds the closing state. The
 * result can exceed the limit by one: with a limit of 100, 300 rows give a step of 3, hence the
 * 100 rows 0 to 297, plus row 299. An empty list gives a step of 0, which no row is ever tested
 * against, and comes back empty and not thinned.
 */
export function thinRows<Row>(rows: readonly Row[]): { rows: Row[]; thinned: boolean } {
  const step = Math.ceil(rows.length / HESAP_MAX_TABLE_ROWS.value);
  return {
    rows: rows.filter((_, index) => index % step === 0 || index === rows.length - 1),
    thinned: step > 1,
  };
}

/**
 * The keys that mark a running column. A table with none of them gets no chart.
 */
const CHARTED_COLUMNS = ['balance', 'cumulative', 'value'];

/** The table of the periods, and the chart of its running column. */
export function pushSeries(
  out: HesapOutput,
  all: readonly HesapRow[],
  periodLabel: string,
  currency: string,
  title: string,
  columns: readonly HesapColumn[],
): void {
  // The chart below is drawn from the thinned rows as well, while the note states the full count.
  const { rows, thinned } = thinRows(all);
  const note = thinned
    ? `Tablo seyreltildi; tamamı ${formatInteger(all.length)} satırdır ve hesap tamamıyla yapıldı.`
    : null;
  addTable(out, {
    key: 'donemler',
    title,
    columns: [column('period', periodLabel, 'tamsayi'), ...columns],
    rows,
    note,
    currency,
  });
  // If several columns qualify, the first in the order of `columns` is taken, not the first of
  // CHARTED_COLUMNS.
  const charted = columns.find(({ key }) => CHARTED_COLUMNS.includes(key));
  if (!charted) return;
  const { key, label } = charted;
  // Cells that aren't text become null, which leaves a gap in the line but keeps the period on the
  // axis.
  const data = rows.map((row) => ({
    period: row.period ?? null,
    [key]: typeof row[key] === 'string' ? row[key] : null,
  }));
  out.charts.push({
    key: 'seri',
    title,
    type: 'line',
    xKey: 'period',
    valueFormat: 'money',
    series: [{ key, label }],
    data,
    currency,
  });
}
