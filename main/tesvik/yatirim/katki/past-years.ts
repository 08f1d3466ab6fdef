// What earlier years have made of a certificate's contribution: lost, raised, and since when its use counts.
import { monthEnd } from '#shared/dates/months.ts';
import { D, type Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { lawDayOfYear, lawDayWithin } from '#shared/parametre/tax-year.ts';
import type { NumberedYears } from '#shared/sirket/periods/fiscal-year.ts';
import {
  ALL_SPENDING,
  type contributionPoolOf,
  earnedContribution,
} from '#shared/tesvik/yatirim/belge/evaluate.ts';
import type { ManufacturingExtra } from '#shared/tesvik/yatirim/belge/manufacturing.ts';
import { periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import type { ContributionSource } from '#shared/tesvik/yatirim/records.ts';
import { formatTRY } from '#shared/text/display.ts';
import { sifirAlti } from '#shared/vergi/hesap/arithmetic.ts';
import { KATKI_KODLARI } from '#shared/vergi/parameter-codes.ts';
import {
  type CertificateLife,
  type EndOfUse,
  endedIn,
  endOfUse,
  IN_ARCHIVE,
  operationStart,
} from '#shared/vergi/tesvik/certificate-life.ts';
import { CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { type Lapse, lapseOf, type PastYear } from '#shared/vergi/tesvik/lapse.ts';
import { INCENTIVE_PARAMETER_CODES } from '#shared/vergi/tesvik/parameter-codes.ts';
import { rejimiTuret } from '#shared/vergi/tesvik/regime.ts';
import { type RegimeOverrides, rejimGirdisi } from '#shared/vergi/tesvik/regime-input.ts';
import type { Degerleme } from '#shared/vergi/tesvik/revaluation.ts';
import type { Db } from '../../../db/connection.ts';
import { getCompany } from '../../../db/stores/sirket/companies.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { extendedReturnDue } from '../../../db/stores/takvim/return-due.ts';
import {
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  type KvCertificateTermsRow,
  listContributionUses,
  listKvCertificateTerms,
  listPeriodEarnings,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { sumTaxBasisByMonth } from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { countedDaysOf, livesOf } from '../lives.ts';
import { tesvikParametersOn } from '../parameters.ts';

/** One in the archive claims no earnings. */
export const COUNTED_STATUSES = CERTIFICATE_STATUSES.filter((status) => status !== 'arsiv');

/** A certificate before its past is known. */
export interface UsedCertificate {
  certificate: IncentiveCertificateRow;
  life: CertificateLife;
  terms: KvCertificateTermsRow | null;
  earned: ReturnType<typeof contributionPoolOf>;
  /** What manufacturers' outlays up to a day earn beside the certificate's rate. */
  extraUntil(day: string): ManufacturingExtra | null;
  /** The active ones. */
  uses: readonly ContributionUseRow[];
}

export interface PastYears {
  /** The fiscal year, by its name. */
  year: number;
  /** Why and from when on nothing may be used. */
  end: EndOfUse | null;
  /** The investment is complete by the end of the year. */
  completed: boolean;
  /** By its records it still goes on in the year. */
  underWay: boolean;
  /** The investment ended on this day, in a quarter before the last one that is looked at. */
  endedWithin: string | null;
  lapse: Lapse;
  degerleme: Degerleme;
  /** Of what was used before the ledger began, what only other income can have used: the investment didn't operate yet. */
  carriedOther: Decimal;
  /** Why more of the contribution may be left: some of what was spent is missing, or a use counts twice. */
  doubt: string | null;
  /** Other certificates may have a part in the year's investment earnings. */
  earningsShared: boolean;
  /** The year in which the right could first be used; none while it couldn't, or where only the user knows. */
  ilkDonemYili: number | null;
  /** The year before which nobody can have had the right. */
  enErkenYil: number;
}

/** So much of what is earned may have gone into other taxes, with what is given up for them (KVK md. 32/A-8). */
const MOST_FOR_OTHER_TAXES = 0.2;

/** The regime follows from the same dates as everything else, wherever they were recorded. */
export const rejimOf = (
  { certificate, life, terms }: Pick<UsedCertificate, 'certificate' | 'life' | 'terms'>,
  overrides?: RegimeOverrides,
) =>
  rejimGirdisi(
    {
      certificate: {
        ...certificate,
        applicationDate: life.appliedOn,
        issueDate: life.issuedOn,
        revisionDate: life.revisedOn,
      },
      terms,
    },
    overrides,
  );

const operationDayOf = (terms: KvCertificateTermsRow | null | undefined): string | null =>
  operationStart({
    kismiIsletmeTarihi: terms?.partialOperationDate ?? null,
    tamIsletmeTarihi: terms?.fullOperationDate ?? null,
  });

/** The earnings that got the reduced rate; older records hold them only through their rates. */
export function reducedBaseOf(use: ContributionUseRow): Decimal {
  const { reducedBaseMinor, usedContributionMinor, corporateRate, discountRate } = use;
  if (reducedBaseMinor !== null) return fromMinor(reducedBaseMinor);
  const difference = D(corporateRate).times(discountRate);
  return difference.isZero() ? ZERO : fromMinor(usedContributionMinor).dividedBy(difference);
}

/** What use from before the ledger has left in a year since the completion, if that year has come. */
function leftBefore(
  { leftContributionMinor, leftContributionYear }: IncentiveCertificateRow,
  completed: number,
  now: number,
): { year: number; amount: Decimal } | null {
  if (leftContributionMinor === null || leftContributionYear === null) return null;
  return leftContributionYear >= completed && leftContributionYear <= now
    ? { year: leftContributionYear, amount: fromMinor(leftContributionMinor) }
    : null;
}

/** While an investment goes on, what is left follows from its spendings: less than was written down is too little. */
function missingSpendingOf(
  { leftContributionMinor, leftContributionYear: year }: IncentiveCertificateRow,
  completed: number | null,
  now: number,
  leftIn: (year: number) => Decimal,
): string | null {
  if (leftContributionMinor === null || year === null || year > now) return null;
  if (completed !== null && year >= completed) return null;
  const [told, found] = [fromMinor(leftContributionMinor), sifirAlti(leftIn(year))];
  return found.lessThan(told)
    ? `Belgede ${year} yılından ${formatTRY(told)} katkı kaldığı yazıyor, harcamalara göre ${formatTRY(found)} kaldı. ${ALL_SPENDING}`
    : null;
}

/** Nobody can have used it before the year in which the right began: what was typed as earlier use is that year's own. */
function usedInFirstYear(
  { usedContributionMinor: used, leftContributionYear }: IncentiveCertificateRow,
  began: number | null,
  firstUse: number,
): string | null {
  // Where the certificate was taken over, the former owner's use is no double.
  return used > 0 && leftContributionYear === null && began === firstUse
    ? `Katkı en erken ${began} yılında kullanılabilirdi; belgede önceden kullanılan ${formatTRY(fromMinor(used))} o yılın dönemlerindense iki kez düşülür. Alanı boşaltın, dönemleri Katkı Kullanım Defteri’ne yazın.`
    : null;
}

/** Reads a year's legal values once. */
function ratesOf(db: Db) {
  const parametersOn = tesvikParametersOn(db);
  const known = new Map<string, Decimal | null>();
  return (code: string, date: string): Decimal | null => {
    const key = `${code} ${date}`;
    const found = known.get(key);
    if (found !== undefined) return found;
    const rate = parametersOn(date).find(code)?.value ?? null;
    known.set(key, rate);
    return rate;
  };
}

/** The fiscal years of companies by their names, and the one in which a day or a period of the ledger lies. */
function yearsOf(db: Db, asOf: string, period: string | undefined) {
  const known = new Map<string, { years: NumberedYears; now: number; quarterEnd(day: string): string }>();
  return (companyId: string) => {
    const found = known.get(companyId);
    if (found) return found;
    const all = companyYears(db, companyId);
    const years = all.numberedFrom(periodYear(period ?? asOf));
    const own = {
      years,
      now: period ? periodYear(period) : years.numberOf(asOf),
      quarterEnd: (day: string) => all.taxQuarterOf(day).endDate,
    };
    known.set(companyId, own);
    return own;
  };
}

/** Gives what the fiscal years before a day, or before that of a period, have made of each certificate. */
export function pastYears(
  db: Db,
  records: readonly UsedCertificate[],
  asOf: string,
  period?: string,
): (record: UsedCertificate) => PastYears {
  const yearsOfCompany = yearsOf(db, asOf, period);
  const companyIds = [...new Set(records.map(({ certificate }) => certificate.companyId))];
  const counted = listIncentiveCertificates(db, { companyIds, statuses: COUNTED_STATUSES });
  const countedIds = new Set(counted.map(({ id }) => id));
  const ofCompany = Map.groupBy(counted, ({ companyId }) => companyId);
  const lives = new Map(records.map(({ certificate, life }) => [certificate.id, life]));
  for (const [id, life] of livesOf(
    db,
    counted.filter((certificate) => !lives.has(certificate.id)),
  ))
    lives.set(id, life);
  const termsOf = new Map(
    listKvCertificateTerms(db, { certificateIds: counted.map(({ id }) => id) }).map((row) => [
      row.certificateId,
      row,
    ]),
  );
  const earnings = new Map(
    listPeriodEarnings(db, { companyIds, statuses: ['aktif'] }).map(
      ({ companyId, source, period, amountMinor }) => [
        `${companyId} ${source} ${period}`,
        fromMinor(amountMinor),
      ],
    ),
  );
  const taxBasis = Map.groupBy(
    sumTaxBasisByMonth(
      db,
      records.map(({ certificate }) => certificate.id),
      countedDaysOf(new Map(records.map(({ certificate, life }) => [certificate.id, life]))),
    ),
    ({ certificateId }) => certificateId,
  );
  const rateOn = ratesOf(db);
  const recorded = Map.groupBy(
    listContributionUses(db, { companyIds, statuses: ['aktif'] }).filter(({ certificateId }) =>
      countedIds.has(certificateId),
    ),
    ({ source }) => source,
  );
  const claims = recorded.get('yatirim') ?? [];
  /** Where nobody wrote a year's other income, what any certificate used of it tells that there was some. */
  const hadOtherIncome = new Set(
    (recorded.get('diger') ?? [])
      .filter(({ taxableBaseMinor }) => taxableBaseMinor > 0)
      .map(({ companyId, period }) => `${companyId} ${periodYear(period)}`),
  );

  return (record) => {
    const { certificate, life, terms, earned, uses, extraUntil } = record;
    const { id, companyId } = certificate;
    const { years: fiscalYears, now, quarterEnd } = yearsOfCompany(companyId);
    const yearOf = (date: string | null | undefined) => (date ? fiscalYears.numberOf(date) : null);
    const lawDay = (year: number) => lawDayOfYear(fiscalYears.yearOf(year));
    const companyType = getCompany(db, companyId)?.companyType ?? 'AS';
    const returnDue = (year: number) => extendedReturnDue(db, fiscalYears.yearOf(year).endDate, companyType);
    /** Whether a certificate's investment may have had a part in the earnings of a year. */
    const mayShare = (other: IncentiveCertificateRow, year: number) => {
      const known = lives.get(other.id);
      if (!known) return true;
      const since = yearOf(operationDayOf(termsOf.get(other.id)) ?? known.issuedOn ?? known.appliedOn);
      if (since !== null && since > year) return false;
      // A cancellation takes back what was used, but until then the investment had its earnings.
      return known.cancelled
        ? year < (yearOf(known.cancelledOn) ?? now)
        : !endedIn(endOfUse(known, fiscalYears), year);
    };
    const shared = (year: number) =>
      (ofCompany.get(companyId) ?? []).some((other) => other.id !== id && mayShare(other, year));
    const earningOf = (source: ContributionSource, year: number) =>
      earnings.get(`${companyId} ${source} ${year}`) ?? null;
    /** None where several investments may share the earnings, unless the ledger has told all of them apart. */
    const ownEarningOf = (year: number): Decimal | null => {
      const earning = earningOf('yatirim', year);
      if (!earning || !shared(year)) return earning;
      const told = claims.filter((use) => use.companyId === companyId && periodYear(use.period) === year);
      const baseOf = (uses: typeof told) =>
        fromMinor(uses.reduce((sum, { taxableBaseMinor }) => sum + taxableBaseMinor, 0));
      return baseOf(told).lessThan(earning)
        ? null
        : baseOf(told.filter(({ certificateId }) => certificateId === id));
    };
    const earnedBy = (year: number): Decimal => {
      if (earned.basis !== 'hak_edilen') return earned.pool.value ?? ZERO;
      const spent = (taxBasis.get(id) ?? [])
        .filter(({ month }) => fiscalYears.numberOf(monthEnd(month)) <= year)
        .reduce((sum, { amountMinor }) => sum + amountMinor, 0);
      return earnedContribution(
        {
          investment: fromMinor(certificate.investmentMinor),
          contributionRate: D(certificate.contributionRate),
          extra: extraUntil(fiscalYears.yearOf(year).endDate),
        },
        fromMinor(spent),
      );
    };
    const visa = yearOf(life.completedOn);
    const [lastSpent = ''] = (taxBasis.get(id) ?? [])
      .map(({ month }) => monthEnd(month))
      .sort()
      .reverse();
    const fullOperation = terms?.fullOperationDate ?? null;
    /** The visa may come in the year after the investment's end. Who still spent wasn't done. */
    const [finishedOn = null] = [
      fullOperation && lastSpent > fullOperation ? lastSpent : fullOperation,
      life.completedOn,
    ]
      .flatMap((day) => day ?? [])
      .sort();
    const completed = visa === null ? null : yearOf(finishedOn);
    const left = completed === null ? null : leftBefore(certificate, completed, now);
    /** The last year whose revaluation needs no reckoning. */
    const settled = left?.year ?? completed;
    const revaluationOf = (year: number) =>
      settled !== null && year > settled ? rateOn(KATKI_KODLARI.yenidenDegerleme, lawDay(year)) : ZERO;
    const usedBefore = (year: number) =>
      uses.reduce(
        (sum, { period, usedContributionMinor }) =>
          periodYear(period) < year ? sum + usedContributionMinor : sum,
        certificate.usedContributionMinor,
      );

    const issued = yearOf(life.issuedOn) ?? now;
    const started = yearOf(operationDayOf(terms));
    const revised = yearOf(life.revisedOn);
    const operating = Math.min(
      started ?? now,
      ...uses.filter(({ source }) => source === 'yatirim').map(({ period }) => periodYear(period)),
    );
    const years: PastYear[] = [];
    for (let year = left?.year ?? Math.min(issued, (completed ?? now) + 1); year < now; year++) {
      const earning = earningOf('yatirim', year);
      years.push({
        year,
        earned: earnedBy(year),
        difference:
          rateOn(INCENTIVE_PARAMETER_CODES.corporateRate, lawDay(year))?.times(certificate.discountRate) ??
          null,
        // Nobody knows what a certificate gave before its revision: what that added couldn't be used earlier.
        earning: year < (revised ?? year) ? null : ownEarningOf(year),
        revaluation: revaluationOf(year),
        // Earnings of a year in which it didn't operate are those of another investment. A year can be used until its
        // return is due. What it has left, as its return says, is without what was lost.
        idle:
          (year === left?.year && !uses.some(({ period }) => periodYear(period) === year)) ||
          year < issued ||
          year < (started ?? year) ||
          (!earning && year < operating) ||
          (period === undefined && asOf <= returnDue(year)),
      });
    }
    const lapse = lapseOf(
      years,
      uses.map((use) => ({
        year: periodYear(use.period),
        source: use.source,
        used: fromMinor(use.usedContributionMinor),
        base: reducedBaseOf(use),
      })),
      fromMinor(certificate.usedContributionMinor),
      {
        keepsUnused: rejimiTuret(rejimOf(record)).yeniRejim !== true,
        ...(left && {
          raised: left.amount.plus(fromMinor(usedBefore(left.year))).minus(earnedBy(left.year)),
        }),
      },
    );

    /** Whether a year had earnings that could take the reduced rate, and contribution for them. */
    const couldUse = (year: number) => {
      const own = earningOf('yatirim', year);
      const operates = started === null ? own !== null && !shared(year) : year >= started;
      const other = earningOf('diger', year)?.greaterThan(0) ?? hadOtherIncome.has(`${companyId} ${year}`);
      const earns = (operates && !own?.lessThanOrEqualTo(0)) || other;
      return Boolean(earns) && earnedBy(year).greaterThan(0);
    };
    const firstUse = Math.min(now + 1, ...uses.map(({ period }) => periodYear(period)));
    let first = Math.min(issued, firstUse);
    while (first < firstUse && !couldUse(first)) first++;
    // What was used before the ledger began was so in a year that only the user knows.
    const derived = first > now || certificate.usedContributionMinor ? null : first;

    // Within a year its rate is that of the quarter.
    const isProvisional = period !== undefined && asOf !== fiscalYears.yearOf(now).endDate;
    const raises = settled !== null && now > settled;
    return {
      year: now,
      end: certificate.status === 'arsiv' ? IN_ARCHIVE : endOfUse(life, fiscalYears),
      completed: visa === null ? life.completed : visa <= now,
      underWay:
        life.completed === (completed !== null) &&
        [completed, yearOf(terms?.fullOperationDate), yearOf(life.expiresOn)].every(
          (ended) => (ended ?? now) >= now,
        ),
      endedWithin:
        finishedOn && yearOf(finishedOn) === now && quarterEnd(finishedOn) < asOf ? finishedOn : null,
      // The plan stands in for spendings that nobody entered; what is left of it is no answer.
      doubt:
        missingSpendingOf(certificate, completed, now, (year) =>
          (earned.basis === 'planlanan' ? ZERO : earnedBy(year)).minus(fromMinor(usedBefore(year))),
        ) ??
        usedInFirstYear(
          certificate,
          terms?.firstPeriodYear ?? yearOf(life.issuedOn),
          Math.min(now, firstUse),
        ),
      lapse,
      carriedOther:
        started !== null && started >= Math.min(now, firstUse)
          ? sifirAlti(
              fromMinor(certificate.usedContributionMinor).minus(earnedBy(now).times(MOST_FOR_OTHER_TAXES)),
            )
          : ZERO,
      degerleme: {
        onceki: lapse.raised,
        oran:
          raises && isProvisional
            ? rateOn(KATKI_KODLARI.geciciYenidenDegerleme, lawDayWithin(fiscalYears.yearOf(now), asOf))
            : revaluationOf(now),
        gecici: isProvisional,
        eksikYillar: lapse.unraised,
        tamamlandi: completed !== null && now > completed,
        tarihsiz: life.completed && completed === null,
        // What was used before the ledger began has no year.
        yilsizKullanim:
          completed !== null &&
          !left &&
          certificate.usedContributionMinor > 0 &&
          Math.min(now, ...uses.map(({ period }) => periodYear(period))) > completed + 1
            ? completed + 1
            : null,
        vizeYili:
          visa !== null &&
          visa <= now &&
          !left &&
          fullOperation === null &&
          Math.max(issued, started ?? issued, yearOf(lastSpent) ?? issued) < visa
            ? visa
            : null,
      },
      earningsShared: shared(now),
      ilkDonemYili: terms?.firstPeriodYear ?? derived,
      enErkenYil: issued,
    };
  };
}
