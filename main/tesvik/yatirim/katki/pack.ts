// A certificate with everything that the reduced corporate tax asks of it.
import { D, type Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import {
  type CertificateEvaluation,
  contributionPoolOf,
  type PastUse,
  totalContributionOf,
} from '#shared/tesvik/yatirim/belge/evaluate.ts';
import type { ManufacturingExtra } from '#shared/tesvik/yatirim/belge/manufacturing.ts';
import { type SpendingRecord, summarizeSpendings } from '#shared/tesvik/yatirim/belge/spendings.ts';
import { type ZincirOzeti, zincirOzeti } from '#shared/tesvik/yatirim/katki/chain-summary.ts';
import type { LedgerCertificate, LedgerUse } from '#shared/tesvik/yatirim/katki/entitlement.ts';
import { periodEndDate, periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import {
  type CertificateLife,
  expiredNotes,
  isSettledLife,
  notBegun,
  notOperating,
  transferDoubt,
} from '#shared/vergi/tesvik/certificate-life.ts';
import { lostIn } from '#shared/vergi/tesvik/lapse.ts';
import { degerlenmis } from '#shared/vergi/tesvik/revaluation.ts';
import type { Db } from '../../../db/connection.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import {
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  type KvCertificateTermsRow,
  listContributionUses,
  listKvCertificateTerms,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import {
  repeatedSpendings,
  sumTaxBasisAfter,
  withLandSpendings,
} from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { evaluateCertificateRow, spendingRecordsOf } from '../evaluation.ts';
import { countedDaysOf, livesOf } from '../lives.ts';
import { COUNTED_STATUSES } from './contribution-ledger.ts';
import { machinesThatLeft } from './machines-that-left.ts';
import { extraReader } from './manufacturing.ts';
import { type PastYears, pastYears, reducedBaseOf, rejimOf } from './past-years.ts';
import { unspentMachines } from './unspent-machines.ts';
import { unwrittenUses } from './unwritten-uses.ts';

/**
 * Joins what the records say on asOf with what earlier years made of it. The evaluation depends on
 * both, so belgeKayitlari fills it in last.
 */
export interface BelgeKayitlari extends PastYears {
  certificate: IncentiveCertificateRow;
  life: CertificateLife;
  /**
   * Null where no terms are stored for the certificate, so readers have to allow for that.
   */
  terms: KvCertificateTermsRow | null;
  evaluation: CertificateEvaluation;
  spendings: SpendingRecord[];
  /** The active ones. */
  uses: ContributionUseRow[];
  /** Spent for the tax reduction after that day. */
  laterSpending: Decimal;
  /** What manufacturers' outlays earn beside the certificate's rate. */
  extra: ManufacturingExtra | null;
  /** The day on which the records are read. */
  asOf: string;
}

/** As they stand on a day, for a period of the ledger on its last one: nothing counts that is spent later. */
export function belgeKayitlari(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  asOf: string,
  period?: string,
): BelgeKayitlari[] {
  // The stores are read for all certificates at once, and the results are then looked up by id for
  // each certificate.
  const certificateIds = certificates.map(({ id }) => id);
  const terms = new Map(
    listKvCertificateTerms(db, { certificateIds }).map((row) => [row.certificateId, row]),
  );
  const usesOf = Map.groupBy(
    listContributionUses(db, { certificateIds, statuses: ['aktif'] }),
    ({ certificateId }) => certificateId,
  );
  // The spendings, the later sums and the extra all build on these same lives, so that they agree
  // on which days count.
  const lives = livesOf(db, certificates);
  const repeated = repeatedSpendings(db, certificateIds, asOf);
  const land = withLandSpendings(db, certificateIds, asOf);
  const spendingsOf = spendingRecordsOf(db, certificates, { lives, until: asOf, repeated, land });
  // Kept apart from the spendings up to asOf: these sums reach the pool and the evaluation as
  // laterTaxBasis and are not added to the spendings.
  const later = sumTaxBasisAfter(db, certificateIds, asOf, countedDaysOf(lives));
  const extraOf = extraReader(db, certificates, lives);
  // A first pass over all certificates, because pastYears builds its ledger from the whole list.
  // Doubts and evaluations can only follow once that ledger exists.
  const records = certificates.flatMap((certificate) => {
    const { id } = certificate;
    const life = lives.get(id);
    // A certificate without a life is dropped without an error, so the result can be shorter than
    // the input.
    if (!life) return [];
    const [spendings, uses] = [spendingsOf(certificate), usesOf.get(id) ?? []];
    const laterSpending = fromMinor(later.get(id) ?? 0);
    // Past years need the extra as it stood at their own ends, so the reader is passed along
    // beside the value for asOf.
    const extraUntil = (day: string) => extraOf(certificate, day);
    const extra = extraUntil(asOf);
    // This pool knows nothing of losses or revaluation yet. The reckoning of past years starts
    // from it, and its outcome then enters the evaluation below.
    const earned = contributionPoolOf(
      {
        ...certificate,
        ...amountsOf(certificate),
        laterTaxBasis: laterSpending,
        extra,
        notBegun: notBegun(life, asOf),
      },
      summarizeSpendings(certificate, spendings),
    );
    return {
      certificate,
      life,
      terms: terms.get(id) ?? null,
      earned,
      extraUntil,
      spendings,
      uses,
      laterSpending,
      extra,
      asOf,
    };
  });
  const past = pastYears(db, records, asOf, period);
  const unspent = unspentMachines(db, lives, asOf);
  const companyIds = [...new Set(certificates.map(({ companyId }) => companyId))];
  const left = machinesThatLeft(db, lives, companyIds, asOf);
  const unwritten = unwrittenUses(db, companyIds);
  // The working values earned and extraUntil are taken out here so that they don't end up in the
  // result. They are handed back only to past, which needs them.
  return records.map(({ earned, extraUntil, ...record }) => {
    const { certificate, spendings, uses, laterSpending, extra } = record;
    const found = past({ earned, extraUntil, ...record });
    // The order here is the order of the sentences in the text. The check for unwritten uses needs
    // the fiscal year that past has just found, so it can't run earlier.
    const doubts = [
      found.doubt,
      unspent.get(certificate.id),
      left.get(certificate.id),
      unwritten(certificate, uses, found.year),
    ].filter(Boolean);
    // The joined text replaces the doubt of the past years alone, and both the result and
    // pastUseOf get it. With no doubts the empty text becomes null.
    const years = { ...found, doubt: doubts.join(' ') || null };
    return {
      ...record,
      ...years,
      evaluation: evaluateCertificateRow(certificate, spendings, uses, asOf, {
        laterTaxBasis: laterSpending,
        extra,
        notBegun: notBegun(record.life, asOf),
        repeated: repeated.get(certificate.id),
        past: pastUseOf({ ...record, ...years }, earned.pool.value ?? ZERO, asOf),
      }),
    };
  });
}

/** What has become of the contribution by a day, by the same rules by which a year may use it. */
function pastUseOf(
  { certificate, life, year, end, degerleme, lapse, uses, doubt }: Omit<BelgeKayitlari, 'evaluation'>,
  pool: Decimal,
  asOf: string,
): PastUse {
  // Uses of the current year stay out, because the revaluation starts from what was left when the
  // year began.
  const before = uses.filter(({ period }) => periodYear(period) < year);
  const used = topla(before.map(({ usedContributionMinor }) => fromMinor(usedContributionMinor)));
  const lost = lostIn(lapse);
  // With a pool of 1,000, earlier raises of 100, a carried use of 200, ledger uses of 150 and a
  // loss of 50, the year opens with 700. If the year itself adds 70, raised becomes 170.
  const opening = pool
    .plus(degerleme.onceki)
    .minus(fromMinor(certificate.usedContributionMinor))
    .minus(used)
    .minus(lost);
  const { artis, notlar } = degerlenmis(opening, degerleme, year);
  // An end without a starting day applies at once. Otherwise it waits for the transfer day, and
  // where none is recorded asOf is compared with itself, so the end applies too. Once it does, the
  // notes and the doubt below are left out.
  const ended = end && (end.from === null || (life.transferredOn ?? asOf) <= asOf) ? end.message : null;
  return {
    raised: degerleme.onceki.plus(artis),
    lost,
    ended,
    unsure: ended ? [] : notlar,
    doubt: ended ? null : doubt,
    settled: isSettledLife(life, asOf),
  };
}

/** The certificates as a period of the ledger finds them. */
export function donemKayitlari(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  period: string,
): BelgeKayitlari[] {
  // Companies can have different fiscal years, so the same period may end on different days and
  // each company is read on its own. The result therefore comes grouped by company, which may
  // differ from the order of the input.
  const ofCompanies = Map.groupBy(certificates, ({ companyId }) => companyId);
  return [...ofCompanies].flatMap(([companyId, own]) =>
    belgeKayitlari(db, own, periodEndDate(period, companyYears(db, companyId)), period),
  );
}

/**
 * The list comes back empty when the certificate has no life, and a caller that needs exactly one
 * record gets an error instead of undefined.
 */
export function donemKaydi(db: Db, certificate: IncentiveCertificateRow, period: string): BelgeKayitlari {
  const [found] = donemKayitlari(db, [certificate], period);
  if (!found) throw new Error('A certificate without its records');
  return found;
}

/**
 * Carries counts and sums in place of the spending and use lists, which belgePaketleri reduces
 * before it drops them.
 */
export interface BelgePaketi extends Omit<BelgeKayitlari, 'spendings' | 'uses'> {
  spendingCount: number;
  taxBasisMinor: number;
  zincir: ZincirOzeti;
}

/** The certificates before a period of a year. */
export const belgePaketleri = (
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  yil: number,
  donem: string,
): BelgePaketi[] =>
  donemKayitlari(db, certificates, donem).map(({ spendings, uses, ...records }) => {
    // A basis without a value is given as 0 in minor units. In the count below, a record with a
    // count of 3 adds 3 and one without a count adds 1.
    const taxBasis = records.evaluation.taxBasisSpending.value;
    return {
      ...records,
      spendingCount: spendings.reduce((sum, { count = 1 }) => sum + count, 0),
      taxBasisMinor: taxBasis ? decimalToMinor(taxBasis) : 0,
      zincir: zincirOzeti(uses, yil, donem),
    };
  });

/**
 * Amounts leave their minor units here. Where a row holds no reduced base, reducedBaseOf derives
 * it: 150,000 used at a corporate rate of 0.25 and a discount of 0.6 gives 150,000 / 0.15 =
 * 1,000,000.
 */
export const toLedgerUse = (
  row: ContributionUseRow,
  certificateNo: string,
  outdated?: ReadonlyMap<string, string>,
): LedgerUse => ({
  id: row.id,
  certificateId: row.certificateId,
  certificateNo,
  period: row.period,
  source: row.source,
  taxableBase: fromMinor(row.taxableBaseMinor),
  used: fromMinor(row.usedContributionMinor),
  outdated: outdated?.get(row.id),
  reducedBase: reducedBaseOf(row),
});

/** What the company's other certificates use. One in the archive claims no earnings: its records count for nothing. */
export function usesBeside(
  db: Db,
  companyIds: readonly string[],
): (certificate: Pick<IncentiveCertificateRow, 'id' | 'companyId'>) => LedgerUse[] {
  // Doubles as the filter: a use whose certificate is missing from this map is skipped below.
  const numbers = new Map(
    listIncentiveCertificates(db, { companyIds, statuses: COUNTED_STATUSES }).map((row) => [
      row.id,
      row.certificateNo,
    ]),
  );
  const uses = listContributionUses(db, { companyIds, statuses: ['aktif'] });
  // The lists may span several companies, so the company is compared as well as the id. The lists
  // are read once, however many certificates are asked about.
  return ({ id, companyId }) =>
    uses.flatMap((use) => {
      const certificateNo = numbers.get(use.certificateId);
      return certificateNo !== undefined && use.companyId === companyId && use.certificateId !== id
        ? toLedgerUse(use, certificateNo)
        : [];
    });
}

/**
 * Spread after the certificate's own fields in belgeKayitlari, so that the contribution rate as a
 * Decimal replaces the stored one. The other order would bring the stored rate back.
 */
const amountsOf = ({ investmentMinor, contributionRate }: IncentiveCertificateRow) => ({
  investment: fromMinor(investmentMinor),
  contributionRate: D(contributionRate),
});

/** Of the whole investment: as it is planned, and once it is complete what it has earned. */
export function toplamKatki({
  certificate,
  completed,
  extra,
  evaluation: { contributionPool, poolBasis },
}: Pick<BelgeKayitlari, 'certificate' | 'completed' | 'extra' | 'evaluation'>): Decimal | null {
  // Completion alone isn't enough: the pool must also rest on what was earned, or the plan is
  // still used. The value may be null, and it is returned as it is.
  if (completed && poolBasis === 'hak_edilen') return contributionPool.value;
  const planned = totalContributionOf(amountsOf(certificate));
  // An extra that isn't sure is left out: a plan of 200 with a sure extra of 30 gives 230, with an
  // unsure one 200. Without a plan the result stays without a value.
  return planned && extra?.isSure ? planned.plus(extra.contribution) : planned;
}

/**
 * Needs records that have been through belgeKayitlari, since the lapse, the revaluation and the
 * end come from the past years and the pool from the final evaluation.
 */
export const ledgerCertificate = (records: Omit<BelgeKayitlari, 'spendings' | 'uses'>): LedgerCertificate => {
  const { certificate, terms, end, evaluation, laterSpending, extra, asOf, lapse, degerleme, ilkDonemYili } =
    records;
  // Everything that depends on a day is judged on asOf, the day on which the records were read, so
  // one entry doesn't mix two points in time. In firstPeriodYear a recorded year has already taken
  // precedence over the derived one, and null means that neither is known.
  return {
    id: certificate.id,
    certificateNo: certificate.certificateNo,
    discountRate: D(certificate.discountRate),
    pool: evaluation.contributionPool,
    totalContribution: toplamKatki(records),
    laterSpending,
    extra,
    idle: notOperating(rejimOf(records), asOf),
    expired: expiredNotes(certificate.certificateNo, records.life, asOf),
    incomeTracking: records.terms?.incomeTracking,
    lapse,
    degerleme,
    end,
    transferred: transferDoubt(end, asOf),
    endedWithin: records.endedWithin,
    carriedUse: fromMinor(certificate.usedContributionMinor),
    carriedOther: records.carriedOther,
    rejim: rejimOf(records),
    firstPeriodYear: ilkDonemYili,
    earliestYear: records.enErkenYil,
    otherIncomeShare: terms?.otherIncomeShare ?? null,
  };
};
