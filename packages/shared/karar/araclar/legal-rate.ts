// Interest at a legal rate between two dates, and amounts raised by the revaluation rate.

import { RATE_PERIOD_LABELS } from '../../banka/kredi/terms.ts';
import { addDays } from '../../dates/iso-date.ts';
import { monthEnd, monthOf, monthRange } from '../../dates/months.ts';
import { type Decimal, toMoney } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { parameterDecimal, resolveParameter } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import {
  computeLegalRateAccrual,
  computeMonthlyAccrual,
  ledgerRateEntries,
  PERIOD_DAYS,
} from '../faiz/legal-accrual.ts';
import { LEGAL_RATE_TYPES, type LegalRateType, SURCHARGE_MINIMUM_CODE } from '../faiz/legal-rate-types.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addFigure,
  addTable,
  column,
  echo,
  failed,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  missingFigure,
  moneyCell,
  moneyFigure,
  moneyText,
  newOutput,
  percentText,
  rateCell,
} from '../hesap/output.ts';
import {
  missingParameterNote,
  parameterSource,
  parameterUse,
  readParameter,
  recordParameter,
} from '../hesap/parameters.ts';
import { readDate, readMoney } from '../hesap/readers.ts';

/**
 * Dates are ISO strings, which compare correctly as text. legalRateTool builds a claim only when
 * end is later than start, and the functions below rely on that order.
 */
interface Claim {
  type: LegalRateType;
  principal: Decimal;
  start: string;
  end: string;
}

const money = moneyText('TRY');

/**
 * Explanations added to the result by accrue. The map is partial: a type without an entry gets no
 * note of its own.
 */
const TYPE_NOTES: Readonly<Partial<Record<LegalRateType['type'], string>>> = {
  ticari_temerrut:
    'Önceki 31 Aralık’taki avans oranı bütün yıl geçerlidir; 30 Haziran’daki oran bundan en az 5 puan farklıysa 1 Temmuz’dan sonra o uygulanır.',
  gecikme_faizi: 'Yalnız dolan aylar sayıldı: gecikme faizinde ay kesirleri dikkate alınmaz (VUK md. 112/3).',
  gecikme_zammi:
    'Vadeden başlayarak dolan her ay aylık oranı bütünüyle taşır; kalan günler aylık oranın otuzda biriyle hesaplanır (6183 sayılı Kanun md. 51).',
};

/** Those who applied for a deferral on certain days pay a rate of their own, whenever the interest runs. */
const deferralOffers = ({ parameters }: HesapEnv, { end }: Claim): string[] =>
  ledgerRateEntries(parameters, 'TECIL_FAIZI_OZEL_YILLIK', 'yillik').flatMap(
    ({ entry: { rate, effectiveFrom }, parameter: { validTo } }) =>
      validTo && effectiveFrom < end
        ? `${formatDateTR(effectiveFrom)} – ${formatDateTR(validTo)} arasında yapılan tecil başvurularına ${percentText(rate)} özel oran uygulanır. Başvurunuz bu tarihlerdeyse faizi Basit Faiz aracında bu oranla hesaplayın.`
        : [],
  );

/** The increase and the total: missing when no rate was found, partial when some were, else as exact as their rates. */
function addTotals(
  out: HesapOutput,
  { principal }: Claim,
  labels: [string, string],
  increase: Decimal,
  rates: readonly SourceRef[],
  gaps: readonly string[],
  assumption?: string | null,
): void {
  // The typed input is the first source; the rates that were used follow it.
  const sources = [inputSource('yasal-oran', 'Girilen anapara ve tarihler'), ...rates];
  const note = gaps.join(' ');
  // Gaps outrank an assumption: a result with days left out is marked partial even if later days
  // also rest on an assumed rate.
  const judged = gaps.length
    ? ({ status: 'kismi', note: `Kısmi: ${note}`, missing: gaps } as const)
    : assumption
      ? ({ status: 'tahmini', note: assumption } as const)
      : {};
  // With no rates and no gaps the figure is still made, since nothing accrued is a real answer, as
  // when no full month has passed. Only gaps without a single rate make it missing.
  const made = (value: Decimal) =>
    rates.length || !gaps.length
      ? moneyFigure(value, sources, judged)
      : missingFigure(note, sources, gaps, 'para');
  addFigure(out, 'faiz', labels[0], made(increase), 'money', { currency: 'TRY' });
  addFigure(out, 'toplam', labels[1], made(principal.plus(increase)), 'money', { currency: 'TRY' });
  out.warnings.push(...gaps);
  // A default that revalue replaces after its own call.
  out.headlineKey = 'faiz';
}

/**
 * Taken from the accrual function's fourth parameter, so the two cannot drift apart.
 */
type Entries = Parameters<typeof computeLegalRateAccrual>[3];

/**
 * Adds to each period the time and factor texts that the steps and the table show. byMonths
 * returns the same fields, which lets accrue treat both alike.
 */
function byDays({ principal, start, end }: Claim, entries: Entries) {
  const accrual = computeLegalRateAccrual(principal, start, end, entries);
  const periods = accrual.periods.map((row) => ({
    ...row,
    time: row.days,
    factor: `${row.days} ÷ ${PERIOD_DAYS.yillik}`,
  }));
  return { ...accrual, periods, totalDays: accrual.periods.reduce((sum, { days }) => sum + days, 0) };
}

/**
 * The monthly counterpart of byDays. For gecikme_faizi part months are not counted; for the other
 * types they are.
 */
function byMonths({ type: { type }, principal, start, end }: Claim, entries: Entries) {
  const countPartMonth = type !== 'gecikme_faizi';
  const accrual = computeMonthlyAccrual(principal, start, end, entries, { countPartMonth });
  const periods = accrual.periods.map((row) => {
    // Joins whole months and parts: 2 months with one part p read "2 + p", and the factor puts
    // that sum in brackets before "ay". Zero whole months are left out, so a lone part does not
    // read "0 + p".
    const time = [...(row.months ? [String(row.months)] : []), ...row.parts].join(' + ');
    return { ...row, time, factor: row.parts.length ? `(${time}) ay` : `${time} ay` };
  });
  // Null because the time column holds month texts here, which have no sum in days.
  return { ...accrual, periods, totalDays: null };
}

/** The least surcharge, where it is more than what has accrued. */
function leastSurcharge(out: HesapOutput, env: HesapEnv, { end }: Claim, accrued: Decimal) {
  const code = SURCHARGE_MINIMUM_CODE;
  // The first lookup does not receive out, so a minimum that does not apply leaves the output
  // untouched. readParameter, which does receive it, runs only when the minimum is strictly
  // greater than what has accrued.
  if (!parameterDecimal(resolveParameter(env.parameters, code, end))?.greaterThan(accrued)) return null;
  const { value, source } = readParameter(out, env, code, 'Gecikme zammının en az tutarı', end);
  return value && { value, source };
}

/**
 * Covers the types whose interest runs over time, by month or by day. It gathers the rate
 * versions, computes the periods, records what was used, and then writes totals, steps and table.
 * One period list feeds all of these.
 */
function accrue(out: HesapOutput, env: HesapEnv, claim: Claim, period: 'aylik' | 'yillik'): HesapOutput {
  const {
    type: { type, code, label },
    principal,
  } = claim;
  const versions = ledgerRateEntries(env.parameters, code, period);
  // Each entry carries its ledger source along, so the periods can name the rate they were
  // computed with.
  const entries = versions.map(({ parameter, entry }) => ({
    ...entry,
    sourceRef: parameterSource(parameter),
  }));
  const { periods, totalDays, totalAccrual, uncoveredGaps } =
    period === 'aylik' ? byMonths(claim, entries) : byDays(claim, entries);
  // Only versions that some period used are recorded. The match compares entry.source with the
  // source on the period, so the accrual must pass that value through unchanged.
  for (const { parameter, entry } of versions)
    if (periods.some(({ source }) => source === entry.source))
      recordParameter(out, parameterUse(parameter, code, label));
  // A null parameter records that the code was needed but had no rate for some of the days.
  if (uncoveredGaps.length) recordParameter(out, parameterUse(null, code, label));
  const gaps = uncoveredGaps.map(
    ({ gapStart, gapEnd }) =>
      `${formatDateTR(gapStart)} – ${formatDateTR(gapEnd)} arası için Parametreler defterinde oran yok; bu günlere faiz işletilmedi.`,
  );
  // Nobody knows how long the ledger's last rate will hold.
  const counted = periods.at(-1)?.periodEnd ?? '';
  // Period ends are not counted themselves, so a period ending on the day after asOf still holds
  // no later day; hence the added day. A rate with a known end is not an assumption, only an open
  // one that began before the counted end.
  const isAssumed =
    counted > addDays(env.asOf, 1) &&
    entries.some(({ effectiveFrom, effectiveTo }) => !effectiveTo && effectiveFrom < counted);
  const assumption = isAssumed
    ? `${formatDateTR(env.asOf)} tarihinden sonraki günler o günkü oranla hesaplandı; oran değişirse tutar da değişir.`
    : null;
  // The minimum applies to gecikme_zammi alone, and only if something accrued. When it applies it
  // replaces the accrued sum and its source joins the others.
  const raised =
    type === 'gecikme_zammi' && periods.length ? leastSurcharge(out, env, claim, totalAccrual) : null;
  addTotals(
    out,
    claim,
    [label, 'Anapara ile toplam'],
    raised?.value ?? toMoney(totalAccrual),
    [...periods.flatMap(({ sourceRef }) => sourceRef ?? []), ...(raised ? [raised.source] : [])],
    gaps,
    assumption,
  );
  if (assumption) out.notes.push(assumption);
  if (raised)
    out.notes.push(`Gecikme zammı ${money(raised.value)} tutarından az olamaz (6183 sayılı Kanun md. 51).`);

  // One line per period, with each amount formatted on its own. The total is not built from these
  // rounded figures, so adding them by hand may differ slightly.
  for (const { periodStart, periodEnd, rate, factor, accrualAmount } of periods)
    out.steps.push(
      `${formatDateTR(periodStart)} – ${formatDateTR(periodEnd)}: ${money(principal)} × ${percentText(rate)} × ${factor} = ${money(accrualAmount)}`,
    );
  // The totals row keeps the accrued sum, also where the headline figure was lifted to the
  // minimum.
  if (periods.length)
    addTable(out, {
      key: 'donemler',
      title: 'Oran dönemleri',
      currency: 'TRY',
      note: 'Bitiş günü sayılmaz; toplam, yuvarlanmamış dönem tutarlarından bulunur.',
      columns: [
        column('start', 'Başlangıç', 'tarih'),
        column('end', 'Bitiş', 'tarih'),
        period === 'aylik' ? column('time', 'Ay', 'metin') : column('time', 'Gün', 'gun'),
        column('rate', `${RATE_PERIOD_LABELS[period]} oran`, 'yuzde'),
        column('amount', 'Tutar'),
      ],
      rows: periods.map((row) => ({
        start: row.periodStart,
        end: row.periodEnd,
        time: row.time,
        rate: rateCell(row.rate),
        amount: moneyCell(row.accrualAmount),
      })),
      totals: { time: totalDays, amount: moneyCell(totalAccrual) },
    });
  if (period === 'yillik') out.notes.push('Yıl 365 gün sayıldı; faize faiz yürütülmedi.');
  else if (!periods.length && !gaps.length) out.notes.push('Bu tarihler arasında dolan bir ay yok.');
  const own = TYPE_NOTES[type];
  if (own) out.notes.push(own);
  // Warns about special deferral rates that began before the claim's end, since the period
  // calculation does not apply them.
  if (type === 'tecil_faizi') out.warnings.push(...deferralOffers(env, claim));
  return out;
}

/** A year's rate counts when the range passes that year's end. */
function revalue(out: HesapOutput, env: HesapEnv, claim: Claim): HesapOutput {
  const {
    type: { code, label },
    principal,
    start,
    end,
  } = claim;
  // Picks the December month ends inside the range. The start day is excluded and the end day
  // included: a range starting on a 31 December skips that year's rate, one ending on it uses that
  // year's.
  const yearEnds = monthRange(monthOf(start), monthOf(end))
    .filter((month) => month.endsWith('-12'))
    .map(monthEnd)
    .filter((day) => day > start && day <= end);
  if (!yearEnds.length)
    return failed(out, [
      'Yeniden değerleme için tarih aralığı en az bir yıl sonunu (31 Aralık) kapsamalıdır.',
    ]);
  const sources: SourceRef[] = [];
  const gaps: string[] = [];
  // Carries the raised amount from year to year, so the increases compound. 1,000 at 50% and then
  // 20% becomes 1,500.00 and then 1,800.00, each rounded before the next year uses it.
  let amount = principal;
  const rows = yearEnds.map((day) => {
    const year = day.slice(0, 4);
    // The last declared rate stays open in the ledger, but says nothing of the years after its own.
    const declared = env.parameters.filter(({ validFrom }) => validFrom.startsWith(year));
    const { value, source } = readParameter(out, { ...env, parameters: declared }, code, label, day);
    // A year without a rate leaves the amount as it was and adds a gap. Later years go on from
    // there, and addTotals marks the result partial.
    if (!value) {
      gaps.push(missingParameterNote(code, label, day));
      return { year, rate: null, amount: null };
    }
    const raised = toMoney(amount.times(value.plus(1)));
    // Must come before amount is reassigned, because the step shows the value the year started
    // from.
    out.steps.push(`${year}: ${money(amount)} × (1 + ${percentText(value)}) = ${money(raised)}`);
    sources.push(source);
    amount = raised;
    return { year, rate: rateCell(value), amount: moneyCell(amount) };
  });
  addTotals(out, claim, ['Değer artışı', 'Güncellenmiş tutar'], amount.minus(principal), sources, gaps);
  addTable(out, {
    key: 'yillar',
    title: 'Yıllara göre güncelleme',
    currency: 'TRY',
    columns: [
      column('year', 'Oranın yılı', 'metin'),
      column('rate', 'Oran', 'yuzde'),
      column('amount', 'Güncellenmiş tutar'),
    ],
    rows,
  });
  out.notes.push(
    'Aralığın kapsadığı her yıl sonu için o yılın oranı uygulandı; kanunlardaki had yuvarlamaları yapılmadı.',
  );
  // Has to follow addTotals, which sets the headline to the increase; here the updated total is
  // the answer.
  out.headlineKey = 'toplam';
  return out;
}

/**
 * Checks the input, then sends the claim by the type's period. All field errors are gathered
 * before failing, so the user sees them together.
 */
export function legalRateTool(input: HesapInputs['yasal_oran'], env: HesapEnv): HesapOutput {
  const out = newOutput('yasal_oran', env);
  const errors: string[] = [];
  const type = LEGAL_RATE_TYPES.value.find((entry) => entry.type === input.type);
  const principal = readMoney(errors, input.principalMinor, 'Anapara', { positive: true });
  const start = readDate(errors, input.startDate, 'Başlangıç tarihi');
  const end = readDate(errors, input.endDate, 'Bitiş tarihi');
  // Equal dates are refused too, because a range without a day has nothing to accrue.
  if (start && end && end <= start) errors.push('Bitiş tarihi başlangıç tarihinden sonra olmalıdır.');
  if (!type || !principal || !start || !end || errors.length) return failed(out, errors);
  echo(out, {
    Tür: type.label,
    Anapara: money(principal),
    Başlangıç: formatDateTR(start),
    Bitiş: formatDateTR(end),
  });
  out.notes.push(`Dayanak: ${type.basis}`);
  const claim = { type, principal, start, end };
  // A period of "tek" means one rate per year end and goes to revalue. The remaining values,
  // monthly and yearly, tell accrue how to count time.
  return type.period === 'tek' ? revalue(out, env, claim) : accrue(out, env, claim, type.period);
}
