// Conversion at the stored rates of a day; two foreign currencies cross through lira.

import { addDays } from '../../dates/iso-date.ts';
import { RATE_FIELD_LABEL, type RateField } from '../../kur/fx-rate.ts';
import { findRate } from '../../kur/rate-lookup.ts';
import { ONE } from '../../money/decimal.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoney, formatNumber } from '../../text/display.ts';
import { FX_HISTORY_DAYS, FX_MAX_HISTORY_DAYS } from '../hesap/constants.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addTable,
  column,
  echo,
  failed,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  newOutput,
} from '../hesap/output.ts';
import { readCount, readMoney } from '../hesap/readers.ts';
import { resolveRateRef } from './holdings.ts';

/**
 * Used for the stored history as well as the step text, so both show parity at the same precision.
 */
const PARITY_PLACES = 6;

/** Only days with a record of their own: a weekend repeats nothing. */
function parityHistory(
  { from, to, date }: HesapInputs['kur'],
  env: HesapEnv,
  rateField: RateField,
  days: number,
) {
  // Grouping once by date means each lookup below sees just the records of its own day instead of
  // scanning the whole list.
  const byDay = Map.groupBy(env.fxRates, ({ rateDate }) => rateDate);
  // Runs from `days` before the date up to the date itself, oldest first: 2 days give offsets −2,
  // −1 and 0, and 0 days give the date alone.
  return Array.from({ length: days + 1 }, (_, index) => addDays(date, index - days)).flatMap((day) => {
    const [source, target] = [from, to].map((code) =>
      code === 'TRY'
        ? ONE
        : findRate(byDay.get(day) ?? [], code, day, { rateField, basis: 'ayni_gun' })?.rate,
    );
    // A day drops out when either rate is missing or the target rate is zero, which would
    // otherwise be the divisor.
    return source && target?.greaterThan(0)
      ? { date: day, parity: source.div(target).toFixed(PARITY_PLACES) }
      : [];
  });
}

/**
 * Divides the lira rate of the source by that of the target and multiplies the amount by the
 * result. At rates of 30 and 40 the parity is 0.75, so 200 units become 150. When no parity can be
 * formed, the figures carry an explanation in place of numbers.
 */
export function currencyTool(input: HesapInputs['kur'], env: HesapEnv): HesapOutput {
  const out = newOutput('kur', env);
  const errors: string[] = [];
  const { from, to, date } = input;
  const field = input.field ?? 'forexSelling';
  const amount = readMoney(errors, input.amountMinor, 'Tutar', { positive: true });
  const days = readCount(
    errors,
    input.historyDays ?? FX_HISTORY_DAYS.value,
    'Geçmiş gün sayısı',
    0,
    FX_MAX_HISTORY_DAYS.value,
  );
  if (from === to) errors.push('Kaynak ve hedef para birimi farklı olmalıdır.');
  // The day count is compared with null because 0 is a valid choice that a truthiness test would
  // reject.
  if (!amount || days === null || errors.length) return failed(out, errors);
  echo(out, {
    Tutar: formatMoney(amount, from),
    Çevrim: `${from} → ${to}`,
    Tarih: formatDateTR(date),
    'Kur türü': RATE_FIELD_LABEL[field],
  });

  // Lira is worth one lira, so it needs no lookup and has no source or note. Conversions to and
  // from lira thereby use the same division as two foreign currencies.
  const inLira = (code: string) =>
    code === 'TRY'
      ? { rate: ONE, source: null, note: null }
      : resolveRateRef(env, errors, { mode: 'kayit', date, field }, code, code);
  const [source, target] = [inLira(from), inLira(to)];
  const parity = source.rate && target.rate?.greaterThan(0) ? source.rate.div(target.rate) : null;
  // Built in advance but used only when there is no parity. A side with a usable rate contributes
  // an empty array, which flat() removes, so the text names just the currencies that lack one,
  // joined by "ve" if both do.
  const unknown = `${[source.rate ? [] : from, target.rate?.greaterThan(0) ? [] : to].flat().join(' ve ')} için ${formatDateTR(date)} tarihinde kayıtlı kur bulunamadı; kurları güncelleyin veya o günün kurunu elle kaydedin.`;
  const add = figureWriter(out, to, [
    inputSource('tutar', 'Girilen tutar'),
    ...[source, target].flatMap((leg) => leg.source ?? []),
  ]);
  add.money('sonuc', `${to} karşılığı`, parity?.times(amount) ?? unknown);
  add.number('parite', `1 ${from} = … ${to}`, parity ?? unknown);
  if (parity) {
    out.steps.push(
      `Parite = ${from} kuru ÷ ${to} kuru = ${formatNumber(source.rate, PARITY_PLACES)} ÷ ${formatNumber(target.rate, PARITY_PLACES)} = ${formatNumber(parity, PARITY_PLACES)}`,
      `${formatMoney(amount, from)} × ${formatNumber(parity, PARITY_PLACES)} = ${formatMoney(amount.times(parity), to)}`,
    );
    out.notes.push(...[source, target].flatMap(({ note }) => note ?? []));
  } else out.warnings.push(unknown);

  // The history is independent of the conversion above and is drawn up even when that day has no
  // parity.
  const rows = parityHistory(input, env, field, days);
  const label = `${from}/${to}`;
  if (rows.length)
    addTable(out, {
      key: 'gecmis',
      title: 'Parite geçmişi',
      columns: [column('date', 'Tarih', 'tarih'), column('parity', label, 'oran')],
      rows,
    });
  // A line needs two points, so a single day appears in the table only.
  if (rows.length > 1)
    out.charts.push({
      key: 'parite',
      title: 'Parite geçmişi',
      type: 'line',
      xKey: 'date',
      valueFormat: 'number',
      series: [{ key: 'parity', label }],
      data: rows.map((row) => ({ ...row, date: formatDateTR(row.date) })),
      currency: null,
    });
  out.headlineKey = 'sonuc';
  return out;
}
