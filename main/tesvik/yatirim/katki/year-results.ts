// What the incentive records say of a year's corporate tax, for the calculators that start from it.
import type { Steps } from '#shared/data/steps.ts';
import { combineSum } from '#shared/money/combine.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import { contains } from '#shared/sirket/periods/year-days.ts';
import { ARGE_IND_DEDUCTION_LABELS } from '#shared/tesvik/arge/records.ts';
import {
  comparePeriods,
  isQuarter,
  periodEndDate,
  periodLabel,
  periodYear,
} from '#shared/tesvik/yatirim/katki/periods.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { endedIn } from '#shared/vergi/tesvik/certificate-life.ts';
import { rejimiTuret } from '#shared/vergi/tesvik/regime.ts';
import type { Db } from '../../../db/connection.ts';
import {
  companyYears,
  namedFiscalYear,
  periodsOfFiscalYear,
} from '../../../db/stores/sirket/fiscal-years.ts';
import { listArgeIndPeriods } from '../../../db/stores/tesvik/arge/records.ts';
import { listIncentiveCertificates } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  listContributionUses,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { ONLY_PROVISIONAL } from '../../arge/deducted.ts';
import { afterMissedDuty } from '../../girisim/missed-duty.ts';
import { belgeKayitlari } from './pack.ts';
import { rejimOf } from './past-years.ts';
import { finalisedResearch } from './research-deduction.ts';
import { missedUses, outdatedUses } from './settled-uses.ts';

/**
 * A certificate whose contribution comes from two sources has two chains, so each source must
 * reach the day or the year's end by itself.
 */
const chainKey = ({ certificateId, source }: ContributionUseRow) => `${certificateId} ${source}`;

/**
 * Both the research calculations and the contribution uses are brought to this shape, so that
 * sumOf can treat them alike.
 */
interface Part {
  id: string;
  label: string;
  amount: Decimal;
  /** Exact without it. */
  surety?: Pick<Figure, 'status' | 'missing' | 'note'>;
  /** Why the record no longer fits. */
  outdated: string | null;
}

/**
 * Turns each part into a figure that names its record in the table as its source, then lets
 * settledFigure apply the reason why it is outdated. Three parts are combined, a single one is
 * returned as it stands, and an empty list gives null, not zero.
 */
function sumOf(parts: readonly Part[], table: string): Figure | null {
  const figures = parts.map(({ id, label, amount, surety, outdated }) =>
    settledFigure(
      figure(amount, [src('kayit', id, label, { amount, table })], { unit: 'para', ...surety }),
      outdated,
    ),
  );
  return figures.length > 1 ? combineSum(figures, 'para') : (figures[0] ?? null);
}

/** The finalised research deduction of a fiscal year up to one of its days, or what is left of the whole year's today. */
export function* kesinArgeIndirimi(
  db: Db,
  asked: { companyId: string; periodId: string | null },
  year: number,
  moment: { until: string } | { today: string },
): Steps<Figure | null> {
  // The deduction up to a day is returned as the finalised records give it; only the other branch
  // goes on to afterMissedDuty.
  if ('until' in moment) return yield* finalisedDeduction(db, asked, year, moment.until);
  const { companyId, periodId } = asked;
  const { endDate: yearEnd } = namedFiscalYear(db, companyId, year, periodId);
  const deduction = yield* finalisedDeduction(db, asked, year);
  const duty = { companyId, regime: 'arge_5746', incomeYear: year, yearEnd } as const;
  // Without a finalised deduction the result stays null and the duty isn't looked at.
  return deduction && afterMissedDuty(db, duty, deduction, moment.today);
}

/**
 * Picks the finalised calculations that belong to the day or to the whole year, adds up what they
 * used, and marks the sum as partial if an overlapping calculation is still open.
 */
function* finalisedDeduction(
  db: Db,
  { companyId, periodId }: { companyId: string; periodId: string | null },
  year: number,
  until?: string,
): Steps<Figure | null> {
  const days = namedFiscalYear(db, companyId, year, periodId);
  // Of two fiscal years with one name, each has its own.
  const isShared = periodsOfFiscalYear(db, companyId, year).length > 1;
  // The days are compared only if the name is shared. With a single fiscal year of that name, a
  // period that runs past its end stays in.
  const ofYear = (yield* finalisedResearch(db, companyId, year)).filter(
    ({ period }) => !isShared || contains(days, { startDate: period.periodFrom, endDate: period.periodTo }),
  );
  const yearEnd = days.endDate;
  const day = until ?? yearEnd;
  // The end must be exactly the day: for 30 June, a period that ended on 31 March isn't added.
  const ended = ofYear.filter(({ period }) => period.periodTo === day);
  // A year's calculation replaces the fourth quarter's. It may consist of parts, or end in the year after.
  const annual = (day === yearEnd ? ofYear : ended).filter(({ period }) => period.periodKind === 'yillik');
  // At the year's end the yearly calculations count whatever day they end on; on an earlier day
  // only those that end on it do. Taking them alone avoids a double count: a yearly 100 beside a
  // last quarter of 100 gives 100, not 200.
  const taken = annual.length ? annual : ended;
  // A record's own reason comes first. ONLY_PROVISIONAL is given only if the whole year was asked
  // for and no yearly calculation exists.
  const sum = sumOf(
    taken.map(({ period: { id, periodFrom, periodTo }, used, surety, outdated }) => ({
      id,
      amount: used,
      surety,
      label: `Kesinleşmiş Ar-Ge / tasarım dönem hesabı (${formatDateTR(periodFrom)} – ${formatDateTR(periodTo)})`,
      outdated: outdated ?? (until || annual.length ? null : ONLY_PROVISIONAL),
    })),
    'arge_ind_periods',
  );
  // Research and design have a calculation each, and the return deducts both.
  const open = listArgeIndPeriods(db, { companyIds: [companyId], statuses: ['aktif'], year }).filter(
    ({ finalizedAt, periodKind, periodFrom, periodTo }) =>
      !finalizedAt &&
      taken.some(
        ({ period }) =>
          period.periodKind === periodKind && period.periodFrom <= periodTo && period.periodTo >= periodFrom,
      ),
  );
  // Open ones are active, not finalised, of the same period kind as one that was taken, and share
  // at least a day with it. Both ends count as days of a period.
  if (!sum?.value || !open.length) return sum;
  const names = open.map(({ deductionKind }) => ARGE_IND_DEDUCTION_LABELS[deductionKind]);
  // The amount stays that of the finalised calculations. Names already missing are kept, but an
  // earlier note is replaced.
  return {
    ...sum,
    status: 'kismi',
    missing: [...(sum.missing ?? []), ...names],
    note: `${names.join(', ')} hesabı kesinleştirilmediği için toplamda yok.`,
  };
}

/**
 * The contribution that the ledger used in a year, by whether it lowers the minimum tax as well. For a return that isn't
 * filed yet it is that up to a day, without what certificates no longer give.
 */
export function yilinKatkisi(db: Db, companyId: string, year: number, until?: string) {
  const years = companyYears(db, companyId);
  // A period that ends on the day itself still counts.
  const uses = listContributionUses(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    ({ period }) => periodYear(period) === year && (!until || periodEndDate(period, years) <= until),
  );
  // No use at all gives null for both, which is not the same as a contribution of zero.
  if (!uses.length) return { eski: null, yeni: null };
  const certificates = listIncentiveCertificates(db, { companyIds: [companyId] });
  const known = belgeKayitlari(db, certificates, namedFiscalYear(db, companyId, year).endDate);
  const idsOf = (isMeant: (records: (typeof known)[number]) => boolean) =>
    new Set(known.flatMap((records) => (isMeant(records) ? records.certificate.id : [])));
  // Only an explicit false makes a certificate old. One with another value, or without records
  // here, falls to yeni.
  const old = idsOf((records) => rejimiTuret(rejimOf(records)).asgariKvdenDusulmez === false);
  // Certificates that ended are dropped only for a return up to a day; for a whole year the set
  // stays empty.
  const ended = idsOf(({ end }) => until !== undefined && endedIn(end, year) !== null);
  const outdated = outdatedUses(db, uses);
  // The reverse of the set above: missed uses are looked for only when the whole year is asked.
  // They are keyed by certificate, while outdated is keyed by use.
  const missed = until ? new Map<string, string>() : missedUses(db, uses, certificates, year);
  const numbers = new Map(certificates.map(({ id, certificateNo }) => [id, certificateNo]));
  const katkiOf = (isOld: boolean): Figure | null => {
    // The comparison with isOld puts a use in one of the two sums, never in both.
    const own = uses.filter(
      ({ certificateId }) => old.has(certificateId) === isOld && !ended.has(certificateId),
    );
    const sum = sumOf(
      own.map(({ id, certificateId, period, usedContributionMinor }) => ({
        id,
        amount: fromMinor(usedContributionMinor),
        label: `Katkı kullanımı ${numbers.get(certificateId) ?? ''} · ${period}`,
        outdated: outdated.get(id) ?? missed.get(certificateId) ?? null,
      })),
      'contribution_uses',
    );
    // Quarters alone are no year: its last months and its limits may change what is used.
    const ends = [...Map.groupBy(own, chainKey).values()].flatMap(
      (chain) => chain.toSorted((a, b) => comparePeriods(a.period, b.period)).at(-1) ?? [],
    );
    // Up to 30 June, a chain whose last record ends on 31 March is open. For the whole year, a
    // chain is open as long as its last record is a quarter.
    const open = ends.filter(({ period }) =>
      until ? periodEndDate(period, years) < until : isQuarter(period),
    );
    // Only an exact sum is lowered to an estimate. A sum with another status keeps that status and
    // its note.
    if (!sum || !open.length || sum.status !== 'kesin') return sum;
    const names = open.map(
      ({ certificateId, period }) => `${numbers.get(certificateId)}: ${periodLabel(period)}`,
    );
    // The Set names a certificate once if two of its sources stop at the same period.
    return {
      ...sum,
      status: 'tahmini',
      note: `Katkı Kullanım Defterinde ${until ? 'bu dönemin' : 'yılın'} kullanımı yazılmamış; son kayıtlar ${[...new Set(names)].join(', ')}. ${until ? 'Dönemin' : 'Yılın tamamının'} kullanımını deftere yazın.`,
    };
  };
  return { eski: katkiOf(true), yeni: katkiOf(false) };
}
