/*
 * Works out the deduction of one R&D or design period from the stored records and shapes the
 * result for the view. `calculate` drives it: it gathers the expenses, the remainder brought in,
 * last year's centre spending, what the other column used and what is exempt, passes them to
 * `computeDeduction`, and derives the tax effect, warnings, headline and next steps from the
 * answer. Amounts of neighbouring periods are read with `storedAmounts`, which is told through
 * `outdated` which results no longer fit. An amount that can't be read becomes a missing figure
 * with a note, so the calculation goes on and the view can say what to fill in. `restsOn` picks
 * periods with the same helpers as `calculate`; a change to one of these must suit both.
 */
import type { ArgeSonucu } from '#shared/contracts/tesvik/arge/views.ts';
import type { Steps } from '#shared/data/steps.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { noSurerThan } from '#shared/money/combine.ts';
import { D, type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { type Figure, figure, missing, STATUS_RANK } from '#shared/money/figure.ts';
import { decimalToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import {
  type BaseRow,
  classifyArgeIndExpenses,
  isSettledOutside,
  summarizeBase,
} from '#shared/tesvik/arge/base.ts';
import type { BaseGap } from '#shared/tesvik/arge/base-gaps.ts';
import { certificateOn } from '#shared/tesvik/arge/certificate.ts';
import {
  computeDeduction,
  corporateTaxInput,
  type ExemptIncome,
  earningsOf,
  type OtherColumn,
  type TaxInput,
} from '#shared/tesvik/arge/deduction.ts';
import { paramUsage } from '#shared/tesvik/arge/parameters.ts';
import { ARGE_IND_DEDUCTION_LABELS } from '#shared/tesvik/arge/records.ts';
import { argeIndVergiEtkisi, type TaxEffect } from '#shared/tesvik/arge/tax-effect.ts';
import { arisingDuty } from '#shared/tesvik/girisim/arising.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { figuresToCappedDto, fromFigureDto, toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import {
  companyYears,
  isInFirstYears,
  lawDayOfDays,
  namedFiscalYear,
  paysIncomeTaxOn,
} from '../../db/stores/sirket/fiscal-years.ts';
import {
  type ArgePeriodRow,
  listArgeIndIndicators,
  listArgeIndPeriods,
} from '../../db/stores/tesvik/arge/records.ts';
import { researchBenefit } from '../girisim/arising.ts';
import { missedDuties } from '../girisim/missed-duty.ts';
import { owesInvestment, recordedDuty } from '../girisim/recorded.ts';
import { yatirimciIndirimi } from '../girisim/year-deduction.ts';
import { patentIstisnasi } from '../girisim/year-exemption.ts';
import { hizmetIhracatiIndirimi } from '../ihracat/service-view.ts';
import { teknokentIstisnasi, teknokentZarari } from '../teknokent/exemption/year-exemption.ts';
import { loadBaseGaps } from './base-gaps.ts';
import { baseWarnings, columnWarnings, indicatorOf, type Moment, summaryDto } from './base-view.ts';
import { certificateFiles } from './certificates.ts';
import { holdsWholeYear } from './deducted.ts';
import { withDepreciationSoFar } from './depreciation-so-far.ts';
import { periodDto } from './dto.ts';
import { type ArgeExpense, loadExpenseContext } from './expense-context.ts';
import { type OutdatedPeriods, type StoredAmounts, storedAmounts } from './stored-result.ts';

/** Provisional tax is that of the year until a quarter's end, also where somebody has entered the quarter's own first day. */
const asCounted = (db: Db, period: ArgePeriodRow): ArgePeriodRow =>
  period.periodKind === 'gecici'
    ? { ...period, periodFrom: companyYears(db, period.companyId).fiscalYearAt(period.periodTo).startDate }
    : period;

/** Whoever enters a quarter's own days may have typed that quarter's earnings. */
function earningsGapOf(db: Db, entered: ArgePeriodRow, counted: ArgePeriodRow): string | null {
  const { beganOn } = companyYears(db, entered.companyId);
  // A company that began within the year can't have earnings before that day, so its own first day
  // counts as the start. With a year from 1 January and a company that began on 15 March, a
  // quarter entered from 15 March passes, while one entered from 1 April gets the text. Annual
  // periods never get it, since for them `counted` is `entered` itself.
  const first = beganOn && beganOn > counted.periodFrom ? beganOn : counted.periodFrom;
  const day = formatDateTR(counted.periodFrom);
  return entered.periodFrom > first
    ? `Geçici vergide tutarlar hesap yılının başından dönem sonunadır: giderler ${day} gününden beri sayıldı. Başlangıcı ${day} yapın, kazancı da o günden beri yazın.`
    : null;
}

/**
 * Keyed by company id. Callers share the same array, so they have to filter or copy it and never
 * sort or change it in place.
 */
const knownPeriods = knownUntilWritten<readonly ArgePeriodRow[]>();

/** All periods of its company, among which a calculation finds those that it rests on. */
export function periodsBeside(
  db: Db,
  { companyId }: Pick<ArgePeriodRow, 'companyId'>,
): readonly ArgePeriodRow[] {
  const known = knownPeriods(db);
  const periods =
    known.get(companyId) ?? listArgeIndPeriods(db, { companyIds: [companyId], statuses: ['aktif'] });
  known.set(companyId, periods);
  return periods;
}

/**
 * The period asked about can be among these rows itself; `lastBefore` leaves it out by id,
 * `yearBefore` by the fiscal year.
 */
const annualPeriods = (beside: readonly ArgePeriodRow[], { deductionKind }: ArgePeriodRow) =>
  beside.filter((row) => row.periodKind === 'yillik' && row.deductionKind === deductionKind);

/**
 * The remainder brought into a period and where it came from: `figure` enters the calculation,
 * `source` goes to the view, and `fromEarlierYear` decides whether the amount is handed on as one
 * to revalue.
 */
interface CarryIn {
  minor: number | null;
  source: 'onceki_donem' | 'elle' | 'yok';
  figure: Figure;
  fromEarlierYear: boolean;
}

/** The annual period that ended last before this one, of whatever year. */
const lastBefore = (beside: readonly ArgePeriodRow[], period: ArgePeriodRow): ArgePeriodRow | null =>
  annualPeriods(beside, period)
    .filter((row) => row.id !== period.id && row.periodTo < period.periodFrom)
    .reduce<ArgePeriodRow | null>((last, row) => (last && last.periodTo > row.periodTo ? last : row), null);

/** The same, unless a year without a calculation lies between. */
function previousOf(beside: readonly ArgePeriodRow[], period: ArgePeriodRow): ArgePeriodRow | null {
  const last = lastBefore(beside, period);
  // For 2024 an annual period of 2023 is accepted and one of 2022 is not, because 2023 may have
  // used up the remainder. A short annual period of 2024 that ended before this one began is
  // accepted too, hence the comparison instead of an equality.
  return last && last.fiscalYear >= period.fiscalYear - 1 ? last : null;
}

/** The centre's spending of the year before is read from these. */
const yearBefore = (beside: readonly ArgePeriodRow[], period: ArgePeriodRow): ArgePeriodRow[] =>
  period.priorSpendManualMinor === null
    ? annualPeriods(beside, period).filter((row) => row.fiscalYear === period.fiscalYear - 1)
    : [];

/** The periods whose finalised results a period's calculation starts from. */
export function restsOn(db: Db, entered: ArgePeriodRow): ArgePeriodRow[] {
  // Widened first, because `previousOf` compares with `periodFrom`; with a quarter's own first day
  // it could settle on a different annual period than `calculate` does.
  const period = asCounted(db, entered);
  const beside = periodsBeside(db, period);
  const previous = previousOf(beside, period);
  // The same row can appear twice: last year's annual period gives both the remainder and, unless
  // last year's spending was typed, the centre's spending. Whoever needs distinct periods has to
  // compare ids.
  return [
    ...(previous ? [previous] : []),
    ...yearBefore(beside, period),
    ...otherColumnPeriods(beside, period),
  ];
}

/** What an earlier year left over when nobody has worked out the year between. */
function leftBeforeGap(
  beside: readonly ArgePeriodRow[],
  period: ArgePeriodRow,
  outdated: OutdatedPeriods,
): string | null {
  const earlier = lastBefore(beside, period);
  const left = earlier && D(storedAmounts(earlier, outdated)?.deduction.carryOut.value ?? 0);
  // No earlier period, no readable result and a remainder of zero end alike: there is nothing to
  // warn about.
  if (!earlier || !left?.greaterThan(0)) return null;
  // The text names the year directly before, where the remainder has to arrive. If the last annual
  // period is of 2021 and this one of 2024, it asks for 2023.
  const between = period.fiscalYear - 1;
  return `${earlier.fiscalYear} yılından ${formatTRY(left)} indirim devretmişti, ama ${between} yılının dönem hesabı yok. ${between} yılını ekleyin ya da o yıl kullanılanı düşüp ${between} sonunda kalanı "Devreden indirim" alanına yazın.`;
}

/** What the year before left over by its quarters, when it has no calculation of its own. */
function leftByQuarters(
  db: Db,
  beside: readonly ArgePeriodRow[],
  { deductionKind, fiscalYear }: ArgePeriodRow,
  outdated: OutdatedPeriods,
): string | null {
  // Only a provisional period that holds the whole year will do. An earlier quarter's remainder
  // may still be used up by the quarters after it.
  const last = beside.find(
    (row) =>
      row.periodKind === 'gecici' &&
      row.deductionKind === deductionKind &&
      row.fiscalYear === fiscalYear - 1 &&
      holdsWholeYear(db, row),
  );
  const left = last && D(storedAmounts(last, outdated)?.deduction.carryOut.value ?? 0);
  return left?.greaterThan(0)
    ? `${fiscalYear - 1} yılının son geçici vergi döneminden ${formatTRY(left)} indirim kalmıştı, ama yılın yıllık dönem hesabı yok. Yıllık dönemi ekleyip kesinleştirin; devreden tutar oradan okunur.`
    : null;
}

/** What the period before this one left over. */
function carryInOf(
  db: Db,
  beside: readonly ArgePeriodRow[],
  period: ArgePeriodRow,
  attention: string[],
  outdated: OutdatedPeriods,
): CarryIn {
  // Tries three sources in turn: the previous annual calculation, the typed amount, and at last a
  // missing figure. A typed amount therefore doesn't override a readable calculation, except after
  // a merger or division.
  const { fiscalYear, carryInManualMinor: manual, mergerKind } = period;
  const previous = previousOf(beside, period);
  // Also true without a previous period, so a typed remainder then counts as coming from an
  // earlier year. It is false only where two annual periods share one fiscal year.
  const fromEarlierYear = previous?.fiscalYear !== fiscalYear;

  const carryOut = previous && storedAmounts(previous, outdated)?.deduction.carryOut;
  // A merger brings another company's remainder, a division takes a part away: only who types it knows.
  const isRegrouped = mergerKind !== 'yok' && manual !== null;
  if (previous && carryOut?.value && !isRegrouped) {
    // The figure below is built from this rounded amount and not from the stored decimal, so
    // `minor` and `figure` can't differ by a fraction of a kuruş.
    const minor = decimalToMinor(D(carryOut.value));
    const source = src('kayit', previous.id, `${previous.fiscalYear} yılı dönem hesabı`, {
      table: 'arge_ind_periods',
    });
    // The earlier result's status and notes travel along: a remainder that was an estimate there
    // stays one here.
    const { status, missing: names, note } = carryOut;
    return {
      minor,
      source: 'onceki_donem',
      figure: figure(minorToDecimal(minor), [source], { unit: 'para', status, missing: names, note }),
      fromEarlierYear,
    };
  }
  if (previous && !previous.finalizedAt)
    attention.push(
      `${previous.fiscalYear} yılı dönem hesabı kesinleştirilmemiş; devreden indirim o hesaptan okunamadı, elle girilen değer kullanıldı.`,
    );
  // A typed 0 doesn't stop this search, as 0 is falsy: if an earlier year left something over, the
  // warning still appears beside the 0. The year's quarters are asked first because they lie
  // nearer than an annual period from before the gap.
  const gap =
    previous || manual
      ? null
      : (leftByQuarters(db, beside, period, outdated) ?? leftBeforeGap(beside, period, outdated));
  if (gap) attention.push(gap);
  // Here 0 and null part ways: a typed 0 gives a known figure of zero, null gives a missing one
  // whose note repeats the gap, if there is one. `source` is 'yok' for both.
  return {
    minor: manual,
    source: manual ? 'elle' : 'yok',
    figure:
      manual === null
        ? missing(
            gap ?? 'Önceki dönemden devreden indirim girilmemiş; yoksa 0 yazın.',
            [],
            ['devreden indirim'],
            'para',
          )
        : figure(minorToDecimal(manual), [src('girdi', 'devreden', 'Elle girilen devreden indirim')], {
            unit: 'para',
          }),
    fromEarlierYear,
  };
}

/** A year's twelve months, give or take the days by which a special fiscal year differs. */
const FULL_YEAR_DAYS = 360;

/**
 * Both end days count, hence the 1 added for every period: 1 January to 31 December 2023 is 364 +
 * 1 = 365. Two halves of 181 and 184 days also pass together, nine months with 273 don't. The days
 * are simply added up, so the periods must not overlap.
 */
const isWholeYear = (periods: readonly Pick<ArgePeriodRow, 'periodFrom' | 'periodTo'>[]) =>
  periods.reduce(
    (days, { periodFrom, periodTo }) => days + (daysBetween(periodFrom, periodTo) ?? 0) + 1,
    0,
  ) >= FULL_YEAR_DAYS;

/** A centre that held its certificate all the while and has no project with spending has spent nothing. */
const hadCenter = (db: Db, { companyId, deductionKind, periodFrom, periodTo }: ArgePeriodRow): boolean =>
  certificateFiles(db, companyId).some(
    (file) =>
      (file.centerKind === 'tasarim_merkezi') === (deductionKind === 'tasarim') &&
      [periodFrom, periodTo].every((day) => certificateOn(file, day).state === 'gecerli'),
  );

function priorSpendOf(
  db: Db,
  beside: readonly ArgePeriodRow[],
  period: ArgePeriodRow,
  outdated: OutdatedPeriods,
): Figure {
  const { priorSpendManualMinor: manual, fiscalYear } = period;
  // Compared with null so that a typed 0 stands as an answer. `yearBefore` makes the same check,
  // so no stored period is looked up once an amount is typed.
  if (manual !== null)
    return figure(
      minorToDecimal(manual),
      [src('girdi', 'onceki-harcama', 'Elle girilen önceki yıl harcaması')],
      {
        unit: 'para',
      },
    );
  const previous = yearBefore(beside, period);
  // Spending of twelve months set against spending of six would show a growth or a fall that never
  // happened. Only annual periods are checked here; without any previous period the code goes on
  // to the missing figure further down.
  if (period.periodKind === 'yillik' && previous.length && !(isWholeYear([period]) && isWholeYear(previous)))
    return missing(
      'Dönemlerden biri yılın tamamını kapsamadığı için harcama artışı karşılaştırılamadı; aynı uzunluktaki önceki dönemin merkez harcamasını elle yazın.',
      [],
      ['önceki yıl harcaması'],
      'para',
    );
  const spent = previous.map((row) => storedAmounts(row, outdated)?.centerBase);
  // Null and undefined differ here. Null means that a result was read and had no centre base,
  // which counts as zero spending if the centre held its certificate. Undefined means that no
  // result could be read, and adds nothing, so `known` ends up shorter than `previous`.
  const known = spent.flatMap((one, index) => {
    const row = previous[index];
    if (one === null && row && hadCenter(db, row))
      return [figure(0, [src('kayit', row.id, `${row.fiscalYear} yılı dönem hesabı`)], { unit: 'para' })];
    return one?.value ? [fromFigureDto({ ...one, value: one.value })] : [];
  });
  // One unread period spoils the sum: with two short periods of which one is readable, the total
  // would be too low and the increase over it too high.
  if (!known.length || known.length < previous.length)
    return missing(
      `${fiscalYear - 1} yılının merkez harcaması kesinleşmiş bir dönem hesabından okunamadı; elle yazın.`,
      [],
      ['önceki yıl harcaması'],
      'para',
    );
  // The value is the sum, while status and notes come from the less sure part. 100 that is 'kesin'
  // plus 50 of a higher-ranked status gives 150 with that status and the sources of both.
  return known.reduce((sum, one) => ({
    ...(STATUS_RANK[one.status] > STATUS_RANK[sum.status] ? one : sum),
    value: D(sum.value ?? 0).plus(one.value ?? 0),
    sources: [...sum.sources, ...one.sources],
  }));
}

/** An effect of a deduction that isn't exact is no more exact than the deduction. */
const asSureAs = (used: Figure, effect: TaxEffect): TaxEffect => ({
  ...effect,
  indirimliVergi: noSurerThan(used, effect.indirimliVergi),
  etki: noSurerThan(used, effect.etki),
});

/** The base of the projects that run in a centre; none without such a project. */
function centerBaseOf(
  kind: ArgePeriodRow['deductionKind'],
  expenses: readonly ArgeExpense[],
  rows: readonly BaseRow[],
  gaps: readonly BaseGap[],
): Figure | null {
  // `rows` and `expenses` are matched by position, so both must be complete and in the same order.
  // Passing rows that were already filtered would look up the wrong expense.
  const own = rows.filter((row, index) => row.deductionKind === kind && expenses[index]?.ofCenter);
  const { base, gaps: ownGaps } = summarizeBase(
    kind,
    own,
    gaps.filter(({ ofCenter }) => ofCenter),
  );
  // Null says that there is no centre at all, which is not the same as a centre with a base of
  // zero. A gap alone is enough for a figure, so that missing records show up instead of
  // vanishing.
  return own.length || ownGaps.length ? base : null;
}

const withFewSources = (sum: Figure): Figure => fromFigureDto(toCappedFigureDto(sum));

/** The periods in which the other column draws on the same earnings. Provisional periods hold the ones before them. */
const otherColumnPeriods = (beside: readonly ArgePeriodRow[], period: ArgePeriodRow): ArgePeriodRow[] =>
  beside.filter(
    (row) =>
      row.fiscalYear === period.fiscalYear &&
      row.deductionKind !== period.deductionKind &&
      row.periodKind === period.periodKind &&
      (period.periodKind === 'gecici'
        ? row.periodTo === period.periodTo
        : row.periodFrom <= period.periodTo && row.periodTo >= period.periodFrom),
  );

/** Results of open periods, for whoever adds up both columns before either is finalised. */
export type OpenResults = ReadonlyMap<string, StoredAmounts>;

/** What the other column has used; none before one of its periods is finalised. */
function otherColumnOf(
  periods: readonly ArgePeriodRow[],
  outdated: OutdatedPeriods,
  open: OpenResults,
): OtherColumn | null {
  // A stored result goes before an open one. Periods that have neither, or whose use is unknown,
  // drop out, and if none is left the other column counts as absent.
  const stored = periods.flatMap((row) => {
    const amounts = storedAmounts(row, outdated) ?? open.get(row.id);
    const used = amounts?.totalUsed.value;
    return used ? [{ row, used, earnings: amounts.deduction.earnings?.value ?? null }] : [];
  });
  const [first] = stored;
  if (!first) return null;
  // One unknown amount makes the total earnings null instead of a partial sum, while the used
  // amounts are still added: uses of 100 and 50 with earnings of 400 and null give 150 and null.
  return {
    label: ARGE_IND_DEDUCTION_LABELS[first.row.deductionKind],
    used: stored.reduce((sum, { used }) => sum.plus(used), ZERO),
    earnings: stored.reduce<Decimal | null>(
      (sum, { earnings }) => (sum && earnings ? sum.plus(earnings) : null),
      ZERO,
    ),
  };
}

function sharedEarningsWarning(periods: readonly ArgePeriodRow[], other: OtherColumn | null): string[] {
  const [first] = periods;
  if (!first) return [];
  const label = ARGE_IND_DEDUCTION_LABELS[first.deductionKind];
  // `other` is null when the other column has periods but no readable use yet. The user then
  // learns that the order of finalising decides which column takes the earnings first.
  return [
    other
      ? `Aynı dönemde ${label} kolunda ${formatTRY(other.used)} kullanıldı; bu kol kazancın yalnız kalanından indirilir.`
      : `Aynı dönemde ${label} kolunun da hesabı var; iki kolun indirimi birlikte kazancı aşamaz. Önce kesinleşen kol kazançtan indirilir, diğerine kalanı düşer.`,
  ];
}

/**
 * Both fields are null when the period doesn't start with its fiscal year, since the exemptions
 * can't be split to fit such a period.
 */
interface Exempted {
  exemptIncome: ExemptIncome | null;
  /** Why it may be more. */
  openIncome: string | null;
}

/** What of the period's earnings other records exempt or deduct first, as far as its tax input doesn't name it already. */
export function* exemptIncomeOf(
  db: Db,
  { companyId, fiscalYear, periodFrom, periodTo }: ArgePeriodRow,
  taxInput: TaxInput | null,
): Steps<Exempted> {
  // The exemptions are known from the year's first day on.
  if (namedFiscalYear(db, companyId, fiscalYear).startDate !== periodFrom)
    return { exemptIncome: null, openIncome: null };
  const asked = { companyId, periodId: null };
  const zone = yield* teknokentIstisnasi(db, asked, fiscalYear, { until: periodTo });
  const patents = patentIstisnasi(db, asked, fiscalYear, periodTo);
  // What exported services and capital in startups don't use of theirs is lost, what research doesn't use is carried on.
  const services = hizmetIhracatiIndirimi(db, companyId, fiscalYear, periodTo);
  const capital = yatirimciIndirimi(db, asked, fiscalYear, periodTo);
  // These three are also checked for being unsettled below; the capital deduction only enters the
  // sum.
  const reliefs = [zone, patents, services];
  const exempt = [...reliefs, capital].reduce((sum, one) => sum.plus(one?.value ?? ZERO), ZERO);
  const named = taxInput ? minorToDecimal(taxInput.dusulebilirMinor + taxInput.dusulemezMinor) : ZERO;
  // What the tax input doesn't cover yet. Exemptions of 1.000,00 against 999,60 named leave 0,40,
  // which is below one lira and taken as rounding; against 600,00 they leave 400,00, which is
  // handed on. Without a tax input nothing is named and any positive amount is handed on.
  const amount = exempt.minus(named);
  // Half of each invoice and half of a year's invoices differ by some kuruş.
  const isNamed = taxInput ? amount.lt(ONE) : amount.lte(0);
  // Of exported services only missing ones take more; an estimate is one for its unapproved rate.
  const open = reliefs.find(
    (one) => one && one.status !== 'kesin' && !(one === services && one.status === 'tahmini'),
  );
  return {
    exemptIncome: isNamed ? null : { amount, isLeftIn: taxInput !== null },
    openIncome: open
      ? `Aynı kazancın ${open === services ? 'hizmet ihracatı indirimi' : 'teknokent ya da patent istisnası'} kesin değil; artarsa indirime daha az kazanç kalır. ${open.note ?? ''}`
      : null,
  };
}

/** The other earnings don't bear what a technopark's projects lose: whoever typed the books' profit has left some of them out. */
function* zoneLossGap(
  db: Db,
  { companyId, fiscalYear, periodFrom, periodTo, profitMinor }: ArgePeriodRow,
  taxInput: TaxInput | null,
  carryOut: Figure,
): Steps<string | null> {
  // Without a remainder the deduction was used in full, so higher earnings would change nothing.
  if (!carryOut.value?.gt(0) || namedFiscalYear(db, companyId, fiscalYear).startDate !== periodFrom)
    return null;
  const loss = (yield* teknokentZarari(db, { companyId, periodId: null }, fiscalYear, periodTo))?.value;
  // Disallowed expenses at least as high as the loss are taken to contain it already. With a loss
  // of 300 and 250 entered, the check goes on.
  if (!loss || (taxInput && minorToDecimal(taxInput.kkegMinor).gte(loss))) return null;
  const lossMinor = decimalToMinor(loss);
  // A trial run with the loss added back, to see whether it would open up room for the deduction.
  // A typed profit of -100 and a loss of 300 are tried as 200. Nothing of it is kept but the
  // decision whether to warn.
  const without = earningsOf({
    fiscalYear,
    profitMinor: (profitMinor ?? 0) + lossMinor,
    taxInput: taxInput && { ...taxInput, kkegMinor: taxInput.kkegMinor + lossMinor },
  });
  // If the earnings stay at zero or below even so, no more could be deducted and the text would
  // promise too much.
  if (!without.value?.gt(0)) return null;
  return `Teknokent projelerinin ${formatTRY(loss)} zararı öteki kazançlardan düşülemez (KVK md. 5/3). ${taxInput ? 'Vergi girdisinde kanunen kabul edilmeyen giderlere ekleyin' : '"İndirim öncesi kazanç" bu zarar eklendikten sonraki tutar olmalıdır'}; eklenmediyse bu dönemde daha çok indirim kullanılabilir.`;
}

/** As the records stand; `outdated` tells which finalised results that it starts from no longer fit. */
export function* calculate(
  db: Db,
  entered: ArgePeriodRow,
  moment: Moment,
  outdated: OutdatedPeriods,
  open: OpenResults = new Map(),
): Steps<ArgeSonucu> {
  // From here on `period` carries the counted days and `entered` the typed ones. Mixing them up
  // would load a provisional period's expenses for its last quarter only.
  const period = asCounted(db, entered);
  const { companyId, deductionKind: kind, fiscalYear, periodFrom, periodTo } = period;
  const { set, today } = moment;
  const lawDay = lawDayOfDays(db, companyId, { from: periodFrom, to: periodTo });
  // Shared with `carryInOf`, which pushes its warnings into it; they come first in the finished
  // list.
  const attention: string[] = [];
  const spent = yield* loadExpenseContext(db, companyId, { from: periodFrom, to: periodTo });
  const expenses = withDepreciationSoFar(db, period, spent);
  const rows = classifyArgeIndExpenses(expenses);
  // The bare yields hand control back to whoever runs the steps, between pieces of work that are
  // synchronous in themselves.
  yield;
  const gaps = yield* loadBaseGaps(db, companyId, { from: periodFrom, to: periodTo }, spent);
  // Rows settled outside are left out for this sum only. `rows` itself stays whole, because
  // `centerBaseOf` matches it with `expenses` by position.
  const summary = summarizeBase(
    kind,
    rows.filter((row) => !isSettledOutside(row)),
    gaps,
  );
  yield;
  const centerBase = centerBaseOf(kind, expenses, rows, gaps);
  yield;

  const beside = periodsBeside(db, period);
  const carryIn = carryInOf(db, beside, period, attention, outdated);
  const priorSpend = priorSpendOf(db, beside, period, outdated);
  const indicatorRows = listArgeIndIndicators(db, {
    companyIds: [companyId],
    statuses: ['aktif'],
    kind,
    year: fiscalYear,
  });
  // Made from the entered row, so the view shows the days as typed. Where they differ from the
  // counted ones in a way that matters, `earningsGapOf` explains it.
  const dto = periodDto(entered);
  const otherPeriods = otherColumnPeriods(beside, period);
  const otherColumn = otherColumnOf(otherPeriods, outdated, open);
  const { exemptIncome, openIncome } = yield* exemptIncomeOf(db, period, dto.taxInput);
  const earningsGap = earningsGapOf(db, entered, period);
  // There is room for one reason why the earnings are unsure, and wrongly entered days go before
  // an exemption that is still open.
  const { deduction, totalUsed, exemptionGap, indicators, readings, steps } = computeDeduction({
    period: dto,
    lawDay,
    base: withFewSources(summary.base),
    centerBase: centerBase && withFewSources(centerBase),
    priorSpend,
    carryIn: carryIn.figure,
    carryInRevalued: carryIn.fromEarlierYear,
    otherColumn,
    exemptIncome,
    earningsGap: earningsGap ?? openIncome,
    indicators: indicatorRows.map(indicatorOf),
    set,
  });
  // Has to follow `computeDeduction`, as it asks whether anything is carried on.
  const lossGap = yield* zoneLossGap(db, period, dto.taxInput, deduction.carryOut);
  // Null without a tax input. If the used amount is unknown, null is passed on instead of 0, which
  // would read as a deduction without effect.
  const taxEffect =
    dto.taxInput &&
    asSureAs(
      totalUsed,
      argeIndVergiEtkisi({
        indirimMinor: totalUsed.value && decimalToMinor(totalUsed.value),
        kurumlar: {
          ...corporateTaxInput(Number(lawDay.slice(0, 4)), dto.taxInput),
          ilkHesapDonemleri: isInFirstYears(db, companyId, periodTo),
        },
        ofIncomeTax: paysIncomeTaxOn(db, companyId, periodTo),
        set,
      }),
    );

  // The investment duty is worked out from both columns together: 300 used here and 200 there are
  // judged as 500. If this column's use is unknown, no duty is worked out, whatever the other one
  // has used.
  return {
    asOf: today,
    headline: headlineOf(period, deduction.entitlement, totalUsed, deduction.carryOut),
    attention: [
      ...attention,
      ...baseWarnings(summary),
      ...(deduction.added.value
        ? []
        : [`Artış için ilave indirim belli değil: ${deduction.added.note ?? 'bilgi eksik.'}`]),
      ...sharedEarningsWarning(otherPeriods, otherColumn),
      ...(exemptionGap ? [exemptionGap] : []),
      ...(lossGap ? [lossGap] : []),
      ...(earningsGap ? [earningsGap] : []),
      ...(taxEffect ? taxEffect.uyarilar : []),
      ...investmentDuty(db, period, totalUsed.value?.plus(otherColumn?.used ?? 0), moment),
      ...columnWarnings(db, companyId, kind, { from: periodFrom, to: periodTo }),
    ],
    next: nextOf(period, deduction.entitlement, totalUsed, deduction.carryOut),
    period: dto,
    summary: summaryDto(summary),
    ...figuresToCappedDto({ deduction, totalUsed, centerBase, priorSpend, taxEffect }),
    carryInSource: carryIn.source,
    indicators,
    steps,
    parameters: paramUsage(readings),
  };
}

/** What goes with the deduction and costs a part of it when it is forgotten. */
function investmentDuty(
  db: Db,
  period: ArgePeriodRow,
  used: Decimal | undefined,
  { set, today }: Moment,
): string[] {
  const { companyId, fiscalYear, periodTo } = period;
  // The duty is looked at once the period holds the whole year, so the earlier quarters don't
  // announce it on amounts that can still change.
  if (!used || !holdsWholeYear(db, period) || !owesInvestment(db, companyId)) return [];
  const benefit = researchBenefit(fiscalYear, periodTo, decimalToMinor(used));
  const duty = arisingDuty(benefit, set, today, recordedDuty(db, companyId, benefit, { set, today }));
  return [
    ...(duty ? [duty.text] : []),
    ...missedDuties(db, { companyId, ...benefit }, today).map(({ text }) => text),
  ];
}

function headlineOf(
  { fiscalYear, deductionKind }: ArgePeriodRow,
  entitlement: Figure,
  used: Figure,
  carryOut: Figure,
): string {
  const what = `${fiscalYear} ${ARGE_IND_DEDUCTION_LABELS[deductionKind]}`;
  if (!entitlement.value) return `${what} hakkı hesaplanamadı.`;
  // The used and the carried amount are shown together or not at all, because one without the
  // other wouldn't account for the entitlement.
  const rest =
    used.value && carryOut.value
      ? `kullanılan ${formatTRY(used.value)}, devreden ${formatTRY(carryOut.value)}`
      : 'kullanılan tutar için bilgi eksik';
  return `${what} hakkı ${formatTRY(entitlement.value)}; ${rest}.`;
}

function nextOf(
  { finalizedAt }: ArgePeriodRow,
  entitlement: Figure,
  used: Figure,
  carryOut: Figure,
): string[] {
  // The order matters: a finalised period needs no further input, and the earnings are asked for
  // only once the entitlement is known. A known entitlement with an unknown use thus leads to the
  // note about the use, or to the request for the earnings.
  if (finalizedAt) return ['Dönem kesinleşti; düzeltmek için kaydı gerekçesiyle açın.'];
  if (!entitlement.value) return [entitlement.note ?? 'İndirime esas harcamaları tamamlayın.'];
  if (!used.value) return [used.note ?? 'Dönemin kazancını yazın.'];
  return [entitlement, used, carryOut].every(({ status }) => status === 'kesin')
    ? ['Adımları kontrol edip dönemi kesinleştirin.']
    : ['Kesin olmayan tutarların eksiklerini tamamlayın, sonra dönemi kesinleştirin.'];
}
