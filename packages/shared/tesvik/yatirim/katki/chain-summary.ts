/*
 * Splits a certificate's active uses into earlier years, the part of the year before a period, and
 * the rest of that year. The caller passes uses of one certificate, as nothing here tells them
 * apart. Cancelled uses are dropped first, so no sum or year sees them.
 */
import type { ContributionSource } from '../records.ts';
import { comparePeriods, periodYear } from './periods.ts';

export interface StoredUse {
  period: string;
  source: ContributionSource;
  status: 'aktif' | 'iptal';
  taxableBaseMinor: number;
  usedContributionMinor: number;
}

/** What the ledger holds of one certificate before a period; amounts in kuruş. */
export interface ZincirOzeti {
  oncekiYillar: Record<ContributionSource, number>;
  zincir: {
    yatirimKullanim: number;
    digerKullanim: number;
    yatirimMatrah: number;
    digerMatrah: number;
    kayitSayisi: number;
  };
  /** This period and later ones of its year that are recorded already. */
  mevcutKayitDonemleri: string[];
  ilkKullanimYili: number | null;
}

export function zincirOzeti(uses: readonly StoredUse[], year: number, period: string): ZincirOzeti {
  const active = uses.filter(({ status }) => status === 'aktif');
  const ofYear = active.filter((use) => periodYear(use.period) === year);
  // Strictly before, so a use recorded for the period itself isn't counted as its own predecessor.
  const chain = ofYear.filter((use) => comparePeriods(use.period, period) < 0);
  // Adds up one source at a time, in whole kuruş; without a third argument it takes the
  // contribution.
  const sum = (
    some: readonly StoredUse[],
    source: ContributionSource,
    amount: 'usedContributionMinor' | 'taxableBaseMinor' = 'usedContributionMinor',
  ) => some.reduce((total, use) => (use.source === source ? total + use[amount] : total), 0);
  const earlier = active.filter((use) => periodYear(use.period) < year);
  // Covers later years too, as the first use doesn't depend on the period asked for. Without uses
  // the result is null, since Math.min of nothing would be Infinity.
  const years = active.map((use) => periodYear(use.period));
  return {
    oncekiYillar: { yatirim: sum(earlier, 'yatirim'), diger: sum(earlier, 'diger') },
    zincir: {
      yatirimKullanim: sum(chain, 'yatirim'),
      digerKullanim: sum(chain, 'diger'),
      yatirimMatrah: sum(chain, 'yatirim', 'taxableBaseMinor'),
      digerMatrah: sum(chain, 'diger', 'taxableBaseMinor'),
      kayitSayisi: chain.length,
    },
    mevcutKayitDonemleri: [
      ...new Set(ofYear.filter((use) => !chain.includes(use)).map((use) => use.period)),
    ].sort(),
    ilkKullanimYili: years.length ? Math.min(...years) : null,
  };
}
