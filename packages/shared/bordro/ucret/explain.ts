// How a month's figures came about: their formulas with the numbers, and their sources.
import { daysInMonth } from '../../dates/months.ts';
import type { Decimal } from '../../money/decimal.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { PAYROLL_CODES as CODES, TARIFF_CODES } from '../../parametre/payroll-codes.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { formatNumber, formatTRY as tl } from '../../text/display.ts';
import { yuzdeMetni as percent } from '../../vergi/hesap/texts.ts';
import { inputSource, periodDate } from '../calculation.ts';
import type { RawPayroll } from './compute.ts';
import {
  employeeCodes,
  isAfterJanuary,
  isHelpOfDays,
  type NormalizedInput,
  type PayrollValues,
} from './parameters.ts';
import { PAYROLL_FIELD_LABELS, type PayrollField } from './results.ts';
import { type Bracket, slicesOnSpan } from './tariff.ts';

/**
 * The value's own count of decimals is passed on, so a whole number of days isn't padded with
 * zeros and a fraction isn't cut.
 */
export const plain = (value: Decimal): string => formatNumber(value, value.decimalPlaces());

/**
 * One product for each slice of the span, joined by plus signs. Where the span yields no slices,
 * join gives an empty string, and the fallback puts a formatted zero there so that the sentence
 * around it still has a term.
 */
export const tariffFormula = (from: Decimal, to: Decimal, brackets: readonly Bracket[]): string =>
  slicesOnSpan(from, to, brackets)
    .map(({ amount, rate }) => `${tl(amount)} × ${percent(rate)}`)
    .join(' + ') || tl(0);

/**
 * Stands in for all the tax steps when exemptWork is anything but 'yok'.
 */
const TAX_EXEMPT = 'Ücret gelir ve damga vergisinden istisnadır (GVK md. 23/6; DVK (2) sayılı tablo IV/34).';

/**
 * The results are read from raw, not computed again, so a changed calculation needs its wording
 * changed here too. A step that doesn't apply must be false: the closing filter drops nothing
 * else, and an empty string would stay as a blank step.
 */
export function payrollSteps(raw: RawPayroll, values: PayrollValues, input: NormalizedInput): string[] {
  const { exemption: span, brackets } = values;
  // The base and the rate are only shown; the result comes from raw[field]. A caller that passes
  // the wrong base therefore prints a product that doesn't match its result. A rate of zero gives
  // false, which removes the step.
  const share = (field: PayrollField, rate: Decimal, base = raw.pek, more = '') =>
    !rate.isZero() &&
    `${PAYROLL_FIELD_LABELS[field]} = ${tl(base)} × ${percent(rate)}${more} = ${tl(raw[field])}.`;
  // What the premium base exceeds the employee's own base by. With 30.000 and 25.000 the gap is
  // 5.000, and the employer's steps show the employee's rate on those 5.000 as a further term.
  const gap = raw.pek.minus(raw.employeePek);
  // Gives an empty string, not false, because it is set into the middle of a share's sentence.
  const onGap = (rate: Decimal) =>
    gap.isZero() || rate.isZero()
      ? ''
      : ` + alt sınıra kadarki ${tl(gap)} farkın işçi payı (× ${percent(rate)}; 5510 md. 82)`;
  // This and its counterpart below bring their own sign and vanish at zero, so terms can be
  // chained without a stray "+ 0".
  const plus = (amount: Decimal) => (amount.isZero() ? '' : ` + ${tl(amount)}`);
  const less = (amount: Decimal) => (amount.isZero() ? '' : ` − ${tl(amount)}`);
  // Used for both the tax base and the net wage, as each starts from the gross total and takes off
  // the same two premiums.
  const premiums = less(raw.sgkEmployee) + less(raw.unemploymentEmployee);
  // For 15 days of a 30-day month "15/30 gün": the floor is then half the monthly minimum wage.
  const dayShare = `${plain(raw.days)}/${plain(values.fullMonthDays)} gün`;
  // Built even for exempt work and only then left out, so raw and values must hold these figures
  // in that case too. The exemption's formula leads to the uncapped amount, while the payable tax
  // subtracts the capped one: with 3.000 uncapped against a computed tax of 2.000, the note on the
  // cap appears and 2.000 − 2.000 leaves 0.
  const taxSteps = [
    `Gelir vergisi matrahı = ${tl(raw.grossTotal)}${premiums}${less(raw.disabilityDeduction)} = ${tl(raw.taxBase)}; kümülatif matrah ${tl(raw.cumulativeBefore)} iken ${tl(raw.cumulativeAfter)} oldu.`,
    `Hesaplanan gelir vergisi = ${tariffFormula(raw.cumulativeBefore, raw.cumulativeAfter, brackets)} = ${tl(raw.computedTax)}.`,
    span
      ? `Asgari ücret istisnası = asgari ücretlinin bu ayki vergisi: ${tariffFormula(span.cumulativeBefore, span.cumulativeBefore.plus(span.monthBase), brackets)} = ${tl(raw.exemptionUncapped)}${raw.minimumWageExemption.lt(raw.exemptionUncapped) ? '; hesaplanan vergiyle sınırlandı' : ''}.`
      : 'Asgari ücret istisnası uygulanmadı.',
    `Ödenecek gelir vergisi = ${tl(raw.computedTax)} − ${tl(raw.minimumWageExemption)} = ${tl(raw.payableTax)}.`,
    `Ödenecek damga vergisi = ${tl(raw.grossTotal)} × ${percent(values.stampRate)} − ${tl(raw.stampExemption)} istisna = ${tl(raw.payableStamp)}.`,
  ];
  // The order is that of the calculation: gross, premium base, the employee's premiums, taxes,
  // net, then the employer's side. Exempt extras are no part of the gross total, which is why they
  // are added separately to both the net wage and the employer's cost.
  return [
    `Brüt toplam = ${tl(input.gross)} ücret + ${tl(input.extraPayments)} ek ödeme = ${tl(raw.grossTotal)}.`,
    isHelpOfDays(input)
      ? `Aynı evde ayda 10 günden az çalışanın ücretinden prim kesilmez; çalıştıran, günlerinin alt sınırı ${tl(raw.pek)} üzerinden yalnız iş kazası primi öder (5510 ek md. 9).`
      : `Prime esas kazanç, alt sınır ${tl(raw.pekFloor)} (${tl(values.minimumWage)} × ${dayShare}) ile üst sınır ${tl(raw.pekCeiling)} (günlük asgari ücretin ${plain(values.ceilingMultiplier)} katı × ${plain(raw.days)} gün) arasında tutuldu: ${tl(raw.pek)}.`,
    !input.carriedExtras.isZero() &&
      `Prime esas kazanca, önceki iki ayda üst sınırı aştığı için prime tabi tutulamayan ${tl(input.carriedExtras)} ek ödeme üst sınıra kadar eklendi (5510 md. 80/1-d).`,
    share('sgkEmployee', values.employeeRate, raw.employeePek),
    share('unemploymentEmployee', values.unemploymentEmployeeRate, raw.employeePek),
    ...(input.exemptWork === 'yok' ? taxSteps : [TAX_EXEMPT]),
    `Net ücret = ${tl(raw.grossTotal)}${premiums}${less(raw.payableTax)}${less(raw.payableStamp)}${plus(raw.exemptExtras)} = ${tl(raw.net)}.`,
    share('sgkEmployer', values.employerRate, raw.pek, onGap(values.employeeRate)),
    share(
      'unemploymentEmployer',
      values.unemploymentEmployerRate,
      raw.pek,
      onGap(values.unemploymentEmployeeRate),
    ),
    share('treasuryDiscount', values.treasuryRate),
    input.sgdp && 'Sosyal güvenlik destek primine tabi çalışanda Hazine indirimi uygulanmaz.',
    `İşveren maliyeti = ${tl(raw.grossTotal)}${plus(raw.sgkEmployer)}${plus(raw.unemploymentEmployer)}${less(raw.treasuryDiscount)}${plus(raw.exemptExtras)} = ${tl(raw.employerCost)}.`,
  ].filter((step) => step !== false);
}

/** Whoever misses one day of 31 is insured for 30 and paid for 29. */
const leastPay = (pekFloor: Decimal, insured: Decimal, { period, days }: NormalizedInput): Decimal =>
  days && days < 31 && daysInMonth(period) === 31 ? pekFloor.minus(pekFloor.div(insured)) : pekFloor;

/**
 * The third parameter only unpacks input and is not meant to be passed. The first warning compares
 * with leastPay, not with the floor itself: if 30 insured days in a month of 31 have a floor of
 * 30.000, the limit is 30.000 − 1.000 = 29.000, so a gross of 29.500 raises no warning.
 */
export const payrollWarnings = (
  { ceilingApplied, floorApplied, grossTotal, pekCeiling, pekFloor, extrasAbove, ...raw }: RawPayroll,
  input: NormalizedInput,
  { period, cumulativeBase } = input,
): string[] =>
  [
    floorApplied &&
      grossTotal.lt(leastPay(pekFloor, raw.days, input)) &&
      `Brüt toplam, bu günlerin asgari ücretinin (${tl(pekFloor)}) altında; bir çalışana asgari ücretten az ödenemez. Stajyer ve çıraklar burada hesaplanmaz.`,
    !isAfterJanuary(period) &&
      !cumulativeBase.isZero() &&
      `Kümülatif matrah Ocak ayında sıfırdan başlar; girilen ${tl(cumulativeBase)} önceki yıldan kaldıysa silin.`,
    ceilingApplied &&
      `${grossTotal.gt(pekCeiling) ? 'Brüt toplam' : 'Brüt toplam, önceki aylardan devreden ek ödemeyle'} prime esas kazanç üst sınırını aşıyor; primler üst sınır üzerinden hesaplandı.`,
    !extrasAbove.isZero() &&
      `Ek ödemenin üst sınırı aşan ${tl(extrasAbove)} tutarı, ikramiye gibi ücret dışı bir ödemeyse sonraki iki ayın prime esas kazancına üst sınırlarına kadar eklenir (5510 md. 80/1-d).`,
    !raw.carriedOnwards.isZero() &&
      `Devreden ek ödemenin ${tl(raw.carriedOnwards)} tutarı bu ayın üst sınırına da sığmadı; geçen ay ödendiyse sonraki ayın prime esas kazancına eklenir (5510 md. 80/1-d).`,
  ].filter((warning) => warning !== false);

/** For each figure the inputs, the figures before it and the legal values that it was computed from. */
export function payrollSources(
  raw: RawPayroll,
  input: NormalizedInput,
  reader: ParameterReader,
): Record<PayrollField, SourceRef[]> {
  const codes = employeeCodes(input);
  // Codes may be null where no legal value applies; they add no source. The others are looked up
  // for the date of the payroll's period, not for today.
  const law = (...used: readonly (string | null)[]) =>
    used.flatMap((code) => (code ? reader.source(code, periodDate(input.period)) : []));
  // Cites earlier figures with their amounts, one step back only: net names totalDeductions, whose
  // own entry names the premiums and taxes.
  const from = (...fields: PayrollField[]) =>
    fields.map((field) => src('hesap', field, PAYROLL_FIELD_LABELS[field], { amount: raw[field] }));
  const onPek = (...used: (string | null)[]) => [...from('pek'), ...law(...used)];
  // Once the floor was applied, the employee's premiums rest on the gross total instead of the
  // raised base. With a gross of 25.000 and a floor of 30.000, the 25.000 is cited, and onGap adds
  // the employee's rate to the employer's sources.
  const onWage = (code: string | null) => [...from(raw.floorApplied ? 'grossTotal' : 'pek'), ...law(code)];
  /** What the employer bears of the employee's premiums below the floor. */
  const onGap = (code: string | null) => (raw.floorApplied ? code : null);
  // The same array serves the income-tax and the stamp exemption, so changing it in place would
  // alter both entries.
  const exempting = input.applyExemption ? law(CODES.minimumWage) : [];
  // The return type demands an entry for each PayrollField, so a new field doesn't compile until
  // its sources are given here. An empty list is valid, as for a disability deduction without a
  // code. The computed tax cites the whole tariff, whichever brackets the month reached.
  return {
    grossTotal: [
      inputSource('brut', 'Brüt ücret', input.gross),
      inputSource('ek-odeme', 'Ek ödemeler', input.extraPayments),
    ],
    pekFloor: law(CODES.minimumWage, CODES.fullMonthDays),
    pekCeiling: law(CODES.minimumWage, CODES.pekCeilingMultiplier),
    pek: [
      ...from('grossTotal', 'pekFloor', 'pekCeiling'),
      ...(input.carriedExtras.isZero()
        ? []
        : [inputSource('devreden-ek-odeme', 'Devreden ek ödemeler', input.carriedExtras)]),
    ],
    sgkEmployee: onWage(codes.employeeRate),
    unemploymentEmployee: onWage(codes.unemploymentEmployeeRate),
    disabilityDeduction: law(codes.disability),
    taxBase: from('grossTotal', 'sgkEmployee', 'unemploymentEmployee', 'disabilityDeduction'),
    cumulativeBefore: [inputSource('kumulatif', 'Kümülatif matrah', input.cumulativeBase)],
    cumulativeAfter: from('cumulativeBefore', 'taxBase'),
    computedTax: [
      ...from('cumulativeBefore', 'taxBase'),
      ...law(...TARIFF_CODES.rates, ...TARIFF_CODES.wageLimits),
    ],
    minimumWageExemption: exempting,
    payableTax: from('computedTax', 'minimumWageExemption'),
    stampDuty: [...from('grossTotal'), ...law(CODES.stampRate)],
    stampExemption: exempting,
    payableStamp: from('stampDuty', 'stampExemption'),
    exemptExtras: [inputSource('istisna-odeme', 'İstisna yan ödemeler', input.exemptExtras)],
    totalDeductions: from('sgkEmployee', 'unemploymentEmployee', 'payableTax', 'payableStamp'),
    net: from('grossTotal', 'totalDeductions', 'exemptExtras'),
    sgkEmployer: onPek(codes.employerRate, onGap(codes.employeeRate)),
    unemploymentEmployer: onPek(codes.unemploymentEmployerRate, onGap(codes.unemploymentEmployeeRate)),
    treasuryDiscount: onPek(codes.treasuryRate),
    employerCost: from(
      'grossTotal',
      'sgkEmployer',
      'unemploymentEmployer',
      'treasuryDiscount',
      'exemptExtras',
    ),
  };
}
