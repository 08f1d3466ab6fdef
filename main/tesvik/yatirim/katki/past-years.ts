// What earlier years have made of a certificate's contribution: lost, raised, and since when its use counts.
import { monthEnd } from '#shared/dates/months.ts';
import { D, type Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { lawDayOfYear, lawDayWithin } from '#shared/parametre/tax-year.ts';
import {
  ALL_SPENDING,
  type contributionPoolOf,
  earnedContribution,
} from '#shared/tesvik/yatirim/belge/evaluate.ts';
import type { ManufacturingExtra } from '#shared/tesvik/yatirim/belge/manufacturing.ts';
import { periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { formatTRY } from '#shared/text/display.ts';
import { sifirAlti } from '#shared/vergi/hesap/arithmetic.ts';
import { KATKI_KODLARI } from '#shared/vergi/parameter-codes.ts';
import {
  type CertificateLife,
  type EndOfUse,
  endOfUse,
  IN_ARCHIVE,
} from '#shared/vergi/tesvik/certificate-life.ts';
import { type Lapse, lapseOf, type PastYear } from '#shared/vergi/tesvik/lapse.ts';
import { INCENTIVE_PARAMETER_CODES } from '#shared/vergi/tesvik/parameter-codes.ts';
import { rejimiTuret } from '#shared/vergi/tesvik/regime.ts';
import { type RegimeOverrides, rejimGirdisi } from '#shared/vergi/tesvik/regime-input.ts';
import type { Degerleme } from '#shared/vergi/tesvik/revaluation.ts';
import type { Db } from '../../../db/connection.ts';
import { getCompany } from '../../../db/stores/sirket/companies.ts';
import { extendedReturnDue } from '../../../db/stores/takvim/return-due.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import type {
  ContributionUseRow,
  KvCertificateTermsRow,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import {
  type Earnings,
  earningsBeside,
  type Ledger,
  ledgerOf,
  operationDayOf,
} from './contribution-ledger.ts';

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

/** When a certificate's investment began and ended, by fiscal years, and what its spendings had earned by then. */
function courseOf(ledger: Ledger, { certificate, life, terms, earned, uses, extraUntil }: UsedCertificate) {
  const { years, now, quarterEnd } = ledger.yearsOfCompany(certificate.companyId);
  const yearOf = (date: string | null | undefined) => (date ? years.numberOf(date) : null);
  const months = ledger.taxBasis.get(certificate.id) ?? [];
  const earnedBy = (year: number): Decimal => {
    if (earned.basis !== 'hak_edilen') return earned.pool.value ?? ZERO;
    const spent = months
      .filter(({ month }) => years.numberOf(monthEnd(month)) <= year)
      .reduce((sum, { amountMinor }) => sum + amountMinor, 0);
    return earnedContribution(
      {
        investment: fromMinor(certificate.investmentMinor),
        contributionRate: D(certificate.contributionRate),
        extra: extraUntil(years.yearOf(year).endDate),
      },
      fromMinor(spent),
    );
  };
  const usedBefore = (year: number) =>
    uses.reduce(
      (sum, { period, usedContributionMinor }) =>
        periodYear(period) < year ? sum + usedContributionMinor : sum,
      certificate.usedContributionMinor,
    );
  const [lastSpent = ''] = months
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
  const visa = yearOf(life.completedOn);
  const completed = visa === null ? null : yearOf(finishedOn);
  const left = completed === null ? null : leftBefore(certificate, completed, now);
  return {
    years,
    now,
    yearOf,
    earnedBy,
    usedBefore,
    issued: yearOf(life.issuedOn) ?? now,
    started: yearOf(operationDayOf(terms)),
    visa,
    completed,
    /** The investment's last day, where it lies in a quarter of this year before a day. */
    endedBefore: (day: string) =>
      finishedOn && yearOf(finishedOn) === now && quarterEnd(finishedOn) < day ? finishedOn : null,
    lastSpentIn: yearOf(lastSpent),
    left,
    /** The last year whose revaluation needs no reckoning. */
    settled: left?.year ?? completed,
    firstUse: Math.min(now + 1, ...uses.map(({ period }) => periodYear(period))),
  };
}

type Course = ReturnType<typeof courseOf>;

/** By how much a year raised what was left of the contribution; none where the ledger lacks it. */
const revaluationOf = ({ rateOn }: Ledger, { settled, years }: Course, year: number): Decimal | null =>
  settled !== null && year > settled
    ? rateOn(KATKI_KODLARI.yenidenDegerleme, lawDayOfYear(years.yearOf(year)))
    : ZERO;

/** What could be used in each year before this one. `isOpen` tells of a year whose return is still to be given. */
function usableYears(
  ledger: Ledger,
  { certificate, life, uses }: UsedCertificate,
  course: Course,
  earnings: Earnings,
  isOpen: (year: number) => boolean,
): PastYear[] {
  const { years, now, yearOf, issued, started, completed, left } = course;
  const revised = yearOf(life.revisedOn);
  const operating = Math.min(
    started ?? now,
    ...uses.filter(({ source }) => source === 'yatirim').map(({ period }) => periodYear(period)),
  );
  const first = left?.year ?? Math.min(issued, (completed ?? now) + 1);
  return Array.from({ length: Math.max(now - first, 0) }, (_, at) => first + at).map((year) => ({
    year,
    earned: course.earnedBy(year),
    difference:
      ledger
        .rateOn(INCENTIVE_PARAMETER_CODES.corporateRate, lawDayOfYear(years.yearOf(year)))
        ?.times(certificate.discountRate) ?? null,
    // Nobody knows what a certificate gave before its revision: what that added couldn't be used earlier.
    earning: year < (revised ?? year) ? null : earnings.ownIn(year),
    revaluation: revaluationOf(ledger, course, year),
    // Earnings of a year in which it didn't operate are those of another investment. A year can be used until its
    // return is due. What it has left, as its return says, is without what was lost.
    idle:
      (year === left?.year && !uses.some(({ period }) => periodYear(period) === year)) ||
      year < issued ||
      year < (started ?? year) ||
      (!earnings.investmentIn(year) && year < operating) ||
      isOpen(year),
  }));
}

function lapseUntilNow(record: UsedCertificate, { left, usedBefore, earnedBy }: Course, years: PastYear[]) {
  return lapseOf(
    years,
    record.uses.map((use) => ({
      year: periodYear(use.period),
      source: use.source,
      used: fromMinor(use.usedContributionMinor),
      base: reducedBaseOf(use),
    })),
    fromMinor(record.certificate.usedContributionMinor),
    {
      keepsUnused: rejimiTuret(rejimOf(record)).yeniRejim !== true,
      ...(left && {
        raised: left.amount.plus(fromMinor(usedBefore(left.year))).minus(earnedBy(left.year)),
      }),
    },
  );
}

/** The first year with earnings that could take the reduced rate, and contribution for them; none where only the user knows. */
function firstUsableYear(
  { usedContributionMinor }: IncentiveCertificateRow,
  { now, issued, started, firstUse, earnedBy }: Course,
  earnings: Earnings,
): number | null {
  const couldUse = (year: number) => {
    const own = earnings.investmentIn(year);
    const operates = started === null ? own !== null && !earnings.isShared(year) : year >= started;
    const earns = (operates && !own?.lessThanOrEqualTo(0)) || earnings.hadOther(year);
    return earns && earnedBy(year).greaterThan(0);
  };
  let first = Math.min(issued, firstUse);
  while (first < firstUse && !couldUse(first)) first++;
  // What was used before the ledger began was so in a year that only the user knows.
  return first > now || usedContributionMinor ? null : first;
}

/** What revaluation has added to what was left, and adds in this year, of which a quarter may be looked at. */
function revaluedIn(
  ledger: Ledger,
  { certificate, life, terms, uses }: UsedCertificate,
  course: Course,
  lapse: Lapse,
  quarterEnd: string | null,
): Degerleme {
  const { years, now, issued, started, visa, completed, left, settled, lastSpentIn } = course;
  return {
    onceki: lapse.raised,
    // Within a year its rate is that of the quarter.
    oran:
      settled !== null && now > settled && quarterEnd
        ? ledger.rateOn(KATKI_KODLARI.geciciYenidenDegerleme, lawDayWithin(years.yearOf(now), quarterEnd))
        : revaluationOf(ledger, course, now),
    gecici: quarterEnd !== null,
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
      !terms?.fullOperationDate &&
      Math.max(issued, started ?? issued, lastSpentIn ?? issued) < visa
        ? visa
        : null,
  };
}

/** Gives what the fiscal years before a day, or before that of a period, have made of each certificate. */
export function pastYears(
  db: Db,
  records: readonly UsedCertificate[],
  asOf: string,
  period?: string,
): (record: UsedCertificate) => PastYears {
  const ledger = ledgerOf(db, records, asOf, period);
  return (record) => {
    const { certificate, life, terms, earned } = record;
    const course = courseOf(ledger, record);
    const { years, now, yearOf, earnedBy, usedBefore, issued, started, visa, completed } = course;
    const earnings = earningsBeside(ledger, certificate);
    const companyType = getCompany(db, certificate.companyId)?.companyType ?? 'AS';
    const isOpen = (year: number) =>
      period === undefined && asOf <= extendedReturnDue(db, years.yearOf(year).endDate, companyType);
    const lapse = lapseUntilNow(record, course, usableYears(ledger, record, course, earnings, isOpen));
    const firstUse = Math.min(now, course.firstUse);
    const isWithinYear = period !== undefined && asOf !== years.yearOf(now).endDate;
    return {
      year: now,
      end: certificate.status === 'arsiv' ? IN_ARCHIVE : endOfUse(life, years),
      completed: visa === null ? life.completed : visa <= now,
      underWay:
        life.completed === (completed !== null) &&
        [completed, yearOf(terms?.fullOperationDate), yearOf(life.expiresOn)].every(
          (ended) => (ended ?? now) >= now,
        ),
      endedWithin: course.endedBefore(asOf),
      // The plan stands in for spendings that nobody entered; what is left of it is no answer.
      doubt:
        missingSpendingOf(certificate, completed, now, (year) =>
          (earned.basis === 'planlanan' ? ZERO : earnedBy(year)).minus(fromMinor(usedBefore(year))),
        ) ?? usedInFirstYear(certificate, terms?.firstPeriodYear ?? yearOf(life.issuedOn), firstUse),
      lapse,
      carriedOther:
        started !== null && started >= firstUse
          ? sifirAlti(
              fromMinor(certificate.usedContributionMinor).minus(earnedBy(now).times(MOST_FOR_OTHER_TAXES)),
            )
          : ZERO,
      degerleme: revaluedIn(ledger, record, course, lapse, isWithinYear ? asOf : null),
      earningsShared: earnings.isShared(now),
      ilkDonemYili: terms?.firstPeriodYear ?? firstUsableYear(certificate, course, earnings),
      enErkenYil: issued,
    };
  };
}
