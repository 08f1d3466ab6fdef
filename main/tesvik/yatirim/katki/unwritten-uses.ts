// What a year's saved calculation used of a contribution and nobody wrote into the ledger: later years would use it again.
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { isQuarter, periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { formatTRY } from '#shared/text/display.ts';
import { storedSonuc } from '#shared/vergi/hesap/transfer.ts';
import type { Db } from '../../../db/connection.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import type { ContributionUseRow } from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { listTaxCalculations } from '../../../db/stores/vergi/tax-calculations.ts';

interface CalculatedUse {
  certificateId: string;
  period: string;
  usedMinor: number;
  createdAt: string;
  /** What it took for the use of earlier years. */
  earlierMinor: number;
}

/** Those of whole years that were calculated after their end, the newest first. */
const calculatedUses = (db: Db, companyIds: readonly string[]): CalculatedUse[] =>
  listTaxCalculations(db, {
    companyIds,
    includeIndependent: false,
    kind: 'indirimliKv',
    statuses: ['aktif'],
  })
    .filter(
      ({ periodLabel, createdAt, asOf }) => !isQuarter(periodLabel) && createdAt.slice(0, asOf.length) > asOf,
    )
    .flatMap(({ resultJson, createdAt }) => {
      const { indirimliKv, tablolar = [] } = storedSonuc(resultJson) ?? {};
      // A projection is never written into the ledger.
      if (indirimliKv?.senaryo !== 'gerceklesen') return [];
      const { donem: period, belgeler } = indirimliKv;
      const earlier = tablolar.find(({ key }) => key === 'belgeTakip')?.rows ?? [];
      return belgeler
        .filter(({ dahil }) => dahil)
        .map(({ belgeId: certificateId, belgeNo, yatirimKullanimMinor, digerKullanimMinor }) => ({
          certificateId,
          period,
          createdAt,
          usedMinor: yatirimKullanimMinor + digerKullanimMinor,
          earlierMinor: decimalToMinor(
            D(earlier.find(({ belge }) => belge === belgeNo)?.oncekiKullanim ?? 0),
          ),
        }));
    });

const usedIn = (uses: readonly ContributionUseRow[]): number =>
  uses.reduce((sum, { usedContributionMinor }) => sum + usedContributionMinor, 0);

/** Tells of the years before one. Whoever wrote the year itself into the ledger has decided how much it used. */
export function unwrittenUses(db: Db, companyIds: readonly string[]) {
  const calculated = calculatedUses(db, companyIds);
  return (
    { id, usedContributionMinor }: IncentiveCertificateRow,
    uses: readonly ContributionUseRow[],
    before: number,
  ): string | null => {
    const own = calculated.filter(
      ({ certificateId, period }) => certificateId === id && periodYear(period) < before,
    );
    const newest = own.filter(({ period }, index) => own.findIndex((one) => one.period === period) === index);
    const told = newest.flatMap(({ period, createdAt, usedMinor, earlierMinor }) => {
      const year = periodYear(period);
      const written = uses.filter((use) => periodYear(use.period) === year);
      const usedBefore = usedIn(
        uses.filter((use) => periodYear(use.period) < year && use.createdAt <= createdAt),
      );
      // What was typed on the certificate since then may hold the year's own use.
      const typedSince = Math.max(0, usedContributionMinor + usedBefore - earlierMinor);
      const missing = usedMinor - typedSince - usedIn(written);
      return missing > 0 && !written.some((use) => use.period === period)
        ? `${period} yılının kayıtlı hesabında kullanılan katkının ${formatTRY(fromMinor(missing))} tutarı Katkı Kullanım Defteri’nde yok; kalan katkı o kadar az olabilir. Beyan edilince deftere yazın; beyan edilmeyecekse hesabı arşivleyin.`
        : [];
    });
    return told.join(' ') || null;
  };
}
