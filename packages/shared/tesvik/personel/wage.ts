// The two incentives on one person's wage of a month: the waived income tax and the premium support. They are never added.

import { z } from 'zod';
import {
  asEstimated,
  type Computed,
  inputSource,
  missingMoney,
  moneyFigure,
  periodDate,
  summarySchema,
  texts,
} from '../../bordro/calculation.ts';
import { lacksCumulative, type PayrollInput } from '../../bordro/ucret/parameters.ts';
import {
  calculateWithReader,
  MISSING_CUMULATIVE_NOTE,
  MISSING_CUMULATIVE_WARNING,
} from '../../bordro/ucret/payroll.ts';
import { forFields, type PayrollResult } from '../../bordro/ucret/results.ts';
import { propagate } from '../../money/combine.ts';
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { PAYROLL_CODES } from '../../parametre/payroll-codes.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDateTR, formatMonth } from '../../text/dates.ts';
import { formatPercent, formatTRY as tl } from '../../text/display.ts';
import { yuzdeMetni as percent } from '../../vergi/hesap/texts.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import type { SharedExemption } from './exemption-part.ts';
import { ARGE_CODES } from './parameters.ts';
import { type PremiumConditions, premiumBaseOf, premiumSupport, premiumSupportSchema } from './premium.ts';
import { decideRate5746, type ProgramArea, type RateDecision } from './rate-5746.ts';
import {
  ARGE_PATHWAY_BASIS,
  ARGE_PATHWAYS,
  type ArgeEducation,
  type ArgePathway,
  type ArgeRole,
} from './records.ts';
import { unapprovedText } from './time.ts';
import type { WageCoverage } from './wage-share.ts';

/** In the order of their computation. */
export const WITHHOLDING_LABELS = {
  normalTax: 'Teşviksiz gelir vergisi',
  coveredWage: 'Kapsanan ücret',
  ceilingAmount: 'Ücret tavanı',
  cappedWage: 'Teşvike esas ücret',
  computedTax: 'Bu ücretin gelir vergisi',
  minimumWageExemption: 'Asgari ücret istisnası',
  taxBasis: 'Terkine esas vergi',
  withholdingIncentive: 'Terkin edilecek gelir vergisi',
  taxAfterIncentive: 'Teşvikten sonra kalan gelir vergisi',
  extraStampBenefit: 'Ek damga vergisi istisnası',
} as const;

/**
 * Each key of WITHHOLDING_LABELS becomes a required figure here and is filled generically by
 * emptyResult and nothing. A label added there must also be given a figure by hand in withholding,
 * which names its fields one by one.
 */
export const withholdingSchema = summarySchema.extend({
  ok: z.boolean(),
  pathway: z.enum(ARGE_PATHWAYS),
  period: z.string(),
  errors: texts,
  ...forFields(WITHHOLDING_LABELS, () => figureDtoSchema),
  rate: figureDtoSchema,
  rateBasis: z.string(),
  /** What each possible rate would give while the diploma's field is unknown. */
  alternatives: z.array(z.object({ rate: figureDtoSchema, incentive: figureDtoSchema })),
  status: z.enum(['kesin', 'tahmini', 'kismi', 'eksik']),
  steps: texts,
  warnings: texts,
});
export type WithholdingResult = Computed<z.output<typeof withholdingSchema>>;

export const wageIncentiveSchema = z.object({
  withholding: withholdingSchema,
  premium: premiumSupportSchema,
});

/**
 * One object feeds both incentives: calculateWageIncentive hands it whole to withholding and to
 * premiumSupport, so a changed field can move either result.
 */
export interface WageInput extends PremiumConditions {
  pathway: ArgePathway;
  period: string;
  /** Without overtime pay. */
  gross: Decimal;
  /**
   * Enters the payroll of the whole month alone, as an extra payment. The covered wage is a share
   * of gross without it, so overtime raises the normal tax and the tax that remains, not the tax
   * basis.
   */
  overtime: Decimal | null;
  /** When the user knows it better than the time records do. */
  coveredWage: Decimal | null;
  /**
   * When null, lacksCumulative decides by the period whether that matters; if so, the taxes are
   * still computed but marked as estimates, and the result carries a warning.
   */
  cumulativeBase: Decimal | null;
  /** What the premium ceiling of the two months before left of extra payments. */
  carriedExtras: Decimal | null;
  /** 0 for none. */
  disabilityDegree: number;
  /** Not for who earns more elsewhere (GVK 23/18). */
  applyMinimumWageExemption: boolean;
  /**
   * Null means unknown and lets the calculation go on; 0 is a statement that ends it with no
   * incentive. The two must not be merged into one falsy check.
   */
  days: number | null;
  manufacturing: boolean;
  /** In force in the month. */
  status: (ProgramArea & { role: ArgeRole; educationLevel: ArgeEducation | null }) | null;
  /** Why no day of the month was worked in a centre or technopark; none when one may have been. */
  lostPlace: string | null;
  /** When the person has another record in the month; none otherwise. */
  sharedExemption: SharedExemption | null;
  /** None when the month has no time records. */
  coverage: WageCoverage | null;
  /** The incentive that has paid the month's premium already. */
  otherPremiumIncentive?: string | null;
}

type Summary = Pick<WithholdingResult, 'parameters' | 'missingParameters' | 'unverified'>;
const NO_SUMMARY: Summary = { parameters: [], missingParameters: [], unverified: false };

/**
 * A result of the full shape in which each figure is missing for the same reason. The errors
 * default to the note; a caller with several errors passes them separately, and nothing passes an
 * empty list because its month is no failure.
 */
export function emptyResult(
  { pathway, period }: Pick<WageInput, 'pathway' | 'period'>,
  note: string,
  summary: Partial<WithholdingResult> = {},
  errors: readonly string[] = [note],
): WithholdingResult {
  // The order of the spreads matters: the empty summary gives the defaults, and whatever the
  // caller passes in summary comes last and overrides them.
  return {
    ok: false,
    pathway,
    period,
    errors: [...errors],
    ...forFields(WITHHOLDING_LABELS, () => missingMoney(note)),
    rate: missing(note, [], [], 'oran'),
    rateBasis: note,
    alternatives: [],
    status: 'eksik',
    steps: [],
    warnings: [],
    ...NO_SUMMARY,
    ...summary,
  };
}

/**
 * Amounts that are surely zero when no wage is covered. The other labelled figures, such as the
 * normal tax, would need a payroll run that an excluded month doesn't get, so nothing marks them
 * as not calculable instead of claiming a zero.
 */
const NOTHING_COVERED = [
  'coveredWage',
  'cappedWage',
  'taxBasis',
  'withholdingIncentive',
  'extraStampBenefit',
] as const;

/** A month that earns no incentive, which is known and not missing. */
function nothing(input: WageInput, reason: string, summary: Summary): WithholdingResult {
  const zero = moneyFigure(ZERO, [], reason);
  // No value, yet not a gap for the user to fill: notCalculable keeps it apart from a figure that
  // lacks an input.
  const unasked: Figure = { ...missingMoney(reason), notCalculable: true };
  return {
    ...emptyResult(input, reason, summary, []),
    ok: true,
    status: 'kesin',
    ...forFields(WITHHOLDING_LABELS, (field) =>
      NOTHING_COVERED.some((covered) => covered === field) ? zero : unasked,
    ),
    rate: { ...missing(reason, [], [], 'oran'), notCalculable: true },
    steps: [reason],
  };
}

/** An amount that is no surer than what it rests on. */
const resting = (value: Decimal, parts: readonly Figure[], note?: string): Figure =>
  figure(
    toMoney(value),
    parts.flatMap(({ sources }) => sources),
    {
      unit: 'para',
      note: note ?? parts.find(({ status }) => status !== 'kesin')?.note,
      ...propagate(parts, true),
    },
  );

const NO_TIME =
  'Bu ay için kapsama giren süre belirlenemedi: personelin süre kayıtlarını ekleyin ya da kapsanan ücreti kendiniz yazın.';

/** What the records of the time don't say. */
function unrecordedNote({
  unrecordedDays,
  statuslessDays,
  shortDays,
  unapproved,
}: WageCoverage): string | null {
  // The checks run from whole days without a record to single short days, and the first that
  // applies is the one told. With 2 unrecorded and 3 short days the note speaks of the 2; the 3
  // appear once those are filled in.
  if (unrecordedDays)
    return `Ayın ${unrecordedDays} iş gününde süre kaydı yok; kapsanan pay yalnız kayıtlı günlerden bulundu.`;
  if (statuslessDays)
    return `Ayın ${statuslessDays} iş gününde personelin ne statüsü ne süre kaydı var; ücretin o günlere düşen payı sayılmadı. O günlerde araştırmada değildiyse "Kapsam dışı personel" statüsü ekleyin, araştırmadaysa statüsünü ve süresini yazın.`;
  if (shortDays)
    return `Ayın ${shortDays} iş gününde kayıtlı süre, personelin günlük normal çalışma süresinden az; kapsanan pay yalnız kayıtlı saatlerden bulundu. Kalan saatleri de türüyle yazın.`;
  return unapproved ? unapprovedText(unapproved) : null;
}

/**
 * Begins with a space because it is appended to the note on unverified time. Fewer premium days
 * let wageCoverageOf take unpaid sickness out of the whole: with 16 covered and 4 sick days of
 * equal length the share is 16/20 = 80%, and without the 4 unpaid days 16/16 = 100%.
 */
const SICK_DAYS =
  ' İstirahat raporlu günlerin ücreti ödenmediyse gün sayısını onlarsız yazın; o zaman payı azaltmazlar.';

/**
 * Takes the first basis it finds: the wage the user entered, else gross times the lower share of
 * the time records, else a missing figure that asks for either.
 */
function coveredWageOf({ gross, coveredWage, coverage }: WageInput): Figure {
  const source = inputSource('gross', 'Brüt ücret', gross);
  // A Decimal is an object and therefore truthy even at zero, so an entered covered wage of 0 is
  // respected and doesn't fall back to the time records.
  if (coveredWage) return moneyFigure(coveredWage, [inputSource('covered', 'Kapsanan ücret', coveredWage)]);
  const lower = coverage?.lower;
  if (!lower) return missingMoney(NO_TIME, ['süre kaydı']);
  const wage = gross.times(lower);
  // With no unverified minutes the share itself is settled, but days or hours without a record, or
  // unapproved time, still turn the amount into an estimate.
  if (!coverage.unverifiedMinutes.gt(0)) {
    const unrecorded = unrecordedNote(coverage);
    return unrecorded ? asEstimated(moneyFigure(wage, [source]), unrecorded) : moneyFigure(wage, [source]);
  }
  // The amount stays at the lower bound and the note tells the upper one. A gross of 100,000 with
  // shares of 0.60 and 0.75 gives 60,000 as a partial figure and mentions 75,000. Gaps in the
  // records aren't told here; withholding adds them as a warning.
  return figure(toMoney(wage), [source], {
    unit: 'para',
    status: 'kismi',
    missing: ['doğrulanamayan süre'],
    note: `Doğrulanamayan süre sayılmadı; sayılsaydı kapsanan ücret ${tl(gross.times(coverage.upper ?? lower))} olurdu.${coverage.hasSickness ? SICK_DAYS : ''}`,
  });
}

/** The wage beyond which no tax is waived. Before the law named one there was none. */
function ceilingOf(reader: ParameterReader, period: string): Figure {
  const date = periodDate(period);
  const { wageCeilingMultiple: code } = ARGE_CODES;
  // The widest span of dates finds the earliest version, which relies on the versions coming
  // oldest first. It separates a month before the ceiling existed, which simply has none, from a
  // month whose value is lacking in the parameters, which stops the calculation.
  const [first] = reader.versionsBetween(code, '0000-01-01', '9999-12-31');
  if (first && first.validFrom > date) {
    const note = `Ücret tavanı ${formatDateTR(first.validFrom)} tarihinde başladı; bu ayda tavan yoktur.`;
    return { ...missingMoney(note), notCalculable: true };
  }
  const multiple = reader.decimal(code, date);
  const wage = reader.decimal(PAYROLL_CODES.minimumWage, date);
  const codes = [code, PAYROLL_CODES.minimumWage];
  if (!multiple || !wage)
    return missingMoney(
      `Ücret tavanı hesaplanamadı: ${code} değeri Parametreler defterinde ${formatDateTR(date)} için yok.`,
      codes,
    );
  return moneyFigure(
    wage.times(multiple),
    codes.map((used) => reader.source(used, date)),
  );
}

const ROLE_UNKNOWN =
  'Bu ay için statü kaydı yok; kişi Ar-Ge personeli sayıldı. Rolünü kaydedin, kapsam dışıysa teşvik doğmaz.';

/**
 * The share told is the width of this record's part of the month: from 0.4 to 1 reads as 60%.
 */
const sharedNote = ({ from, to, others }: SharedExemption) =>
  `Personelin bu ay ${others} koduyla da kaydı var. Asgari ücret istisnası ayda bir kez uygulanır; çalışılan günlere göre ${formatPercent(to.minus(from))} payı bu kayda düştü. Ücretin ve gün sayısının yalnız bu kayda ait kısmını, kümülatif matraha önceki kaydın bu aydaki matrahını da katarak yazın. Kayıtlar ayrı kişilere aitse adlarını yazın.`;

type Ranked = Pick<WageInput, 'pathway' | 'status' | 'period'>;

/**
 * For 5746 the rate depends on education and programme area and may stay undecided, with no code
 * and a basis that says why. For 4691 one parameter holds for everybody, whatever the status.
 */
const decisionOf = ({ pathway, status, period }: Ranked): RateDecision =>
  pathway === '5746'
    ? decideRate5746(status?.educationLevel ?? null, status, period)
    : {
        code: ARGE_CODES[4691].rate,
        ambiguous: false,
        alternatives: [],
        basis: `Teknoloji geliştirme bölgesi personeli: ${ARGE_PATHWAY_BASIS[4691]}.`,
      };

/**
 * An absent parameter gives a missing figure that names the code, not a rate of zero, which would
 * read as a known lack of incentive.
 */
function rateOf(reader: ParameterReader, period: string, code: string): Figure {
  const date = periodDate(period);
  const rate = reader.decimal(code, date);
  const source = reader.source(code, date);
  return rate
    ? figure(rate, [source], { unit: 'oran' })
    : missing(
        `${code} değeri Parametreler defterinde ${formatDateTR(date)} için yok.`,
        [source],
        [code],
        'oran',
      );
}

/** The share of the tax that is waived for such a person, as a user reads it. */
export function incentiveRateText(reader: ParameterReader, person: Ranked): string {
  // Has to come before decisionOf, which for 4691 gives a rate without looking at the role.
  if (person.status?.role === 'kapsam_disi') return percent(ZERO);
  const { code } = decisionOf(person);
  const rate = code ? rateOf(reader, person.period, code).value : null;
  return rate ? percent(rate) : 'bilinmiyor';
}

/**
 * A known zero on either side multiplies to a known zero. If a side has no value, the product
 * lists what both lack and explains itself with the rate's note first.
 */
const times = (basis: Figure, rate: Figure): Figure =>
  basis.value && rate.value
    ? resting(basis.value.times(rate.value), [basis, rate])
    : missingMoney(rate.note ?? basis.note ?? '', [...(rate.missing ?? []), ...(basis.missing ?? [])]);

/**
 * Compares two payrolls: month taxes the whole wage, part taxes the capped covered wage alone. The
 * rate applies to the payable tax of the part, and the result is taken off the tax of the month.
 * With a month's tax of 9,000, a part's tax of 6,000 and a rate of 80%, 4,800 is waived and 4,200
 * remains.
 */
function withholding(
  reader: ParameterReader,
  input: WageInput,
  covered: Figure,
  payrollOf: (gross: Decimal, more?: Partial<PayrollInput>) => PayrollResult,
  month: PayrollResult,
): WithholdingResult {
  const { period, gross, overtime, coverage, coveredWage, status, pathway, cumulativeBase, sharedExemption } =
    input;
  const ceiling = ceilingOf(reader, period);
  // A ceiling that is not calculable is one the law didn't have yet, so it doesn't stop the
  // calculation; a missing one does. The covered wage stands first, so its note is told when both
  // lack a value.
  const lacking = [covered, ceiling].find(({ value, notCalculable }) => !value && !notCalculable);
  if (!covered.value || lacking) return emptyResult(input, lacking?.note ?? NO_TIME, reader.summary());

  // The ceiling counts as a part only when it has a value; otherwise the capped wage is as sure as
  // the covered wage by itself.
  const capped = resting(
    ceiling.value ? Decimal.min(covered.value, ceiling.value) : covered.value,
    ceiling.value ? [covered, ceiling] : [covered],
  );
  const base = capped.value ?? ZERO;
  // What the whole wage has beyond the premiums' ceiling, or a bonus of earlier months adds, concerns all its parts alike.
  const isShared = month.ceilingApplied || input.carriedExtras?.gt(0);
  // Runs with the days, cumulative base and exemption settings of the whole month, so the two
  // taxes can be compared, but without overtime.
  const part = payrollOf(base, { premiumBase: isShared ? premiumBaseOf(base, month) : null });
  if (!part.ok) return emptyResult(input, part.errors.join(' '), reader.summary(), part.errors);
  const noCumulative = lacksCumulative(period, cumulativeBase);
  const assumed = (known: Figure) => (noCumulative ? asEstimated(known, MISSING_CUMULATIVE_NOTE) : known);
  // Resting on the capped wage too passes gaps in the time records on to each tax of the part,
  // even where the payroll itself is certain.
  const ofPart = (known: Figure) => resting(known.value ?? ZERO, [capped, assumed(known)]);
  const [computedTax, minimumWageExemption] = [ofPart(part.computedTax), ofPart(part.minimumWageExemption)];
  // Concerns 4691 alone, where the rate is found without a status and nothing else would show that
  // the role was assumed. For 5746 the missing status goes into the decision on the rate.
  const roleUnknown = pathway === '4691' && !status;
  const taxBasis = roleUnknown ? asEstimated(ofPart(part.payableTax), ROLE_UNKNOWN) : ofPart(part.payableTax);
  // Comes from the whole wage, so unlike the figures of the part it isn't weakened by incomplete
  // time records.
  const normalTax = assumed(month.payableTax);

  const decision = decisionOf(input);
  // Without a code the decision's basis becomes the note of the missing rate, and from there,
  // through times, the error of the result.
  const rate = decision.code
    ? rateOf(reader, period, decision.code)
    : missing(decision.basis, [], ['diploma'], 'oran');
  const incentive = times(taxBasis, rate);
  const after =
    normalTax.value && incentive.value
      ? resting(normalTax.value.minus(incentive.value), [normalTax, incentive])
      : missingMoney(incentive.note ?? '', incentive.missing);
  const waived = incentive.value;
  // An entered covered wage doesn't rest on the records, so their gaps would be a misleading
  // warning.
  const unrecorded = !coveredWage && coverage ? unrecordedNote(coverage) : null;
  return {
    ok: waived !== null,
    pathway,
    period,
    errors: waived ? [] : [incentive.note ?? decision.basis],
    normalTax,
    coveredWage: covered,
    ceilingAmount: ceiling,
    cappedWage: capped,
    computedTax,
    minimumWageExemption,
    taxBasis,
    rate,
    rateBasis: decision.basis,
    withholdingIncentive: incentive,
    taxAfterIncentive: after,
    extraStampBenefit: ofPart(part.payableStamp),
    alternatives: decision.alternatives.map((code) => {
      // The tax basis doesn't depend on the rate, so these amounts exist even while the rate
      // itself is undecided: a basis of 6,000 gives 4,800 at 80% and 5,400 at 90%.
      const possible = rateOf(reader, period, code);
      return { rate: possible, incentive: times(taxBasis, possible) };
    }),
    status: incentive.status,
    steps: [
      `${formatMonth(period)} ücreti ${tl(gross)}${overtime?.gt(0) ? ` ve fazla çalışma ${tl(overtime)}` : ''}; teşviksiz gelir vergisi ${tl(normalTax.value)}.`,
      coveredWage || !coverage?.lower
        ? `Kapsanan ücret ${tl(covered.value)} olarak girildi.`
        : `Kapsanan ücret = ${tl(gross)} × ${percent(coverage.lower)} (kapsama giren sürenin payı) = ${tl(covered.value)}. Fazla çalışma ücreti kapsanmaz.`,
      ceiling.value
        ? `Ücret tavanı ${tl(ceiling.value)}; teşvike esas ücret ${tl(base)}.`
        : (ceiling.note ?? ''),
      `${tl(base)} ücretin gelir vergisi ${tl(computedTax.value)} − asgari ücret istisnası ${tl(minimumWageExemption.value)} = ${tl(taxBasis.value)}.`,
      ...(waived
        ? [`Terkin edilecek vergi = ${tl(taxBasis.value)} × ${percent(rate.value)} = ${tl(waived)}.`]
        : []),
    ],
    warnings: [
      ...(noCumulative ? [MISSING_CUMULATIVE_WARNING] : []),
      ...(sharedExemption ? [sharedNote(sharedExemption)] : []),
      ...(roleUnknown ? [ROLE_UNKNOWN] : []),
      ...(unrecorded ? [unrecorded] : []),
    ],
    ...reader.summary(),
  };
}

/**
 * Rules out excluded months first, then runs the payroll of the whole wage, finds the covered wage
 * once and gives it to both incentives. A failed payroll empties the withholding result, while
 * premiumSupport is still called with that payroll and answers for itself.
 */
export function calculateWageIncentive(set: ParameterSet, input: WageInput) {
  const reader = new ParameterReader(set);
  const { period, gross, overtime, cumulativeBase, carriedExtras, sgdp, status } = input;
  // The first reason that holds is the one shown. Unknown days are null, not 0, and so exclude
  // nothing.
  const excluded =
    (input.days === 0 && 'Gün sayısı 0 olduğu için bu ayda teşvik doğmaz.') ||
    (status?.role === 'kapsam_disi' && 'Personel bu ay kapsam dışı olarak kayıtlı; teşvik doğmaz.') ||
    input.lostPlace;
  // Leaves before any payroll is run, which is why premiumSupport gets null for the month and the
  // reason as its last argument.
  if (excluded)
    return {
      withholding: nothing(input, excluded, reader.summary()),
      premium: premiumSupport(reader, input, missingMoney(excluded), null, excluded),
    };

  // With a full count of 30, an entry of 31 is computed as 30 and 12 stays 12. If the parameter is
  // lacking, the days go on as entered.
  const fullMonth = reader.decimal(PAYROLL_CODES.fullMonthDays, periodDate(period));
  // A month has at most its full count of premium days, whatever the calendar says.
  const days = input.days && fullMonth ? Decimal.min(input.days, fullMonth).toNumber() : input.days;
  // The one place where both payroll runs get their common settings. The additions are spread
  // first, so they can bring in overtime or a premium base but can't replace the period, the days
  // or the other fields set below.
  const payrollOf = (wage: Decimal, more: Partial<PayrollInput> = {}) =>
    calculateWithReader(reader, {
      ...more,
      period,
      gross: wage,
      cumulativeBase,
      carriedExtras,
      sgdp,
      applyMinimumWageExemption: input.applyMinimumWageExemption,
      // A month has one discount; the first of a person's records takes it.
      disabilityDegree: input.sharedExemption?.from.gt(0) ? 0 : input.disabilityDegree,
      days,
      exemptionPart: input.sharedExemption,
    });
  const month = payrollOf(gross, { extraPayments: overtime });
  const covered = coveredWageOf(input);
  return {
    withholding: month.ok
      ? withholding(reader, input, covered, payrollOf, month)
      : emptyResult(input, month.errors.join(' '), reader.summary(), month.errors),
    premium: premiumSupport(
      new ParameterReader(set),
      input,
      covered,
      month,
      input.otherPremiumIncentive
        ? `Bu ayın bildirgesinde başka bir teşvik kullanılmış: ${input.otherPremiumIncentive}. Aynı ayın işveren hissesi ikinci kez karşılanmaz.`
        : undefined,
    ),
  };
}
