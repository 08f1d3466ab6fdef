import type { Decimal } from '../../../money/decimal.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { normalizeForSearch } from '../../../text/folding.ts';
import { topla } from '../../../vergi/hesap/arithmetic.ts';
import { type CertificateLife, spendingEnd } from '../../../vergi/tesvik/certificate-life.ts';
import type { SpendingTag } from '../records.ts';

/** In the description of a spending that came with a list of invoices it stands before the number. */
export const BEFORE_INVOICE = ' · ';

export interface SpendingRecord {
  id: string;
  spentOn: string;
  amount: Decimal;
  description: string | null;
  /** The supports that count the spending. */
  tags: readonly SpendingTag[];
  /** Entered for the tax reduction, but made outside its days: nobody may take the plan in its place. */
  lostTaxBasis?: boolean;
  /** Why it may not count after all. */
  doubt?: string | null;
  /** So many records that were added up stand behind it; none for a record by itself. */
  count?: number;
}

const countOf = (spendings: readonly SpendingRecord[]) =>
  spendings.reduce((sum, { count = 1 }) => sum + count, 0);

export interface SpendingSummary {
  total: Figure;
  eligible: Figure;
  taxBasis: Figure;
  excluded: Figure;
  excludedCount: number;
  hasTaxBasis: boolean;
  /** Some was entered for the tax reduction, but made outside its days. */
  lostTaxBasis: boolean;
}

/** An investment has thousands of invoices; nobody reads further down a figure's sources. */
export const MAX_LISTED_SOURCES = 10;
const TABLE = { table: 'incentive_spendings' };

const totalOf = (spendings: readonly SpendingRecord[]) => topla(spendings.map(({ amount }) => amount));

/** "Arazi" also names vehicles and what is done to land, "Tarla" and "Arsa" firms. */
const LAND =
  /\barsa(si|nin|sinin)?\b(?! *(duzenle|hafriyat|tesviye|islah|ustu|uzeri|cit|cevre|aydinlat|insaat))|\b(?:arazi|tarla)(si|nin|sinin)?\b(?= *($|[^a-z ]|bedel|alim|alis|satin|tapu))|\bparsel(i|in)?\b(?= *(bedel|alim|alis|satin|tahsis|tapu))/;

const WITHOUT_LAND = /\b(?:arsa|arazi|tarla|parsel)[a-z]*(?: (?:payi|bedeli|degeri))? (?:haric|disi)\b/g;

/** The price of land is no part of the fixed investment; what is built on it or done to it is. */
export const isLand = (description: string | null | undefined): boolean =>
  LAND.test(normalizeForSearch(description).replace(WITHOUT_LAND, ''));

export type UncountedSpending = 'basvuru_oncesi' | 'belge_sonrasi';

/** No support counts what was spent before the application, or after the certificate had come to its end. */
export function uncountedBecause(spentOn: string, life: CertificateLife): UncountedSpending | null {
  if (life.appliedOn && spentOn < life.appliedOn) return 'basvuru_oncesi';
  const end = spendingEnd(life);
  return end && spentOn > end.day ? 'belge_sonrasi' : null;
}

export const effectiveTags = (
  spentOn: string,
  tags: readonly SpendingTag[],
  life: CertificateLife,
): readonly SpendingTag[] => (uncountedBecause(spentOn, life) ? [] : tags);

export function spendingSources(spendings: readonly SpendingRecord[]): SourceRef[] {
  const first = new Set(spendings.filter(({ count = 1 }) => count === 1).slice(0, MAX_LISTED_SOURCES));
  const rest = spendings.filter((spending) => !first.has(spending));
  const listed = [...first].map(({ id, spentOn, amount, description }) => {
    const label = [`Harcama ${formatDateTR(spentOn)}`, description].filter(Boolean).join(' · ');
    return src('kayit', id, label, { amount, date: spentOn, ...TABLE });
  });
  if (!rest.length) return listed;
  const others = src('hesap', 'diger-harcamalar', `… ve ${countOf(rest)} harcama kaydı daha`, {
    amount: totalOf(rest),
    ...TABLE,
  });
  return [...listed, others];
}

export const certificateSource = ({ id, certificateNo }: { id: string; certificateNo: string }): SourceRef =>
  src('kayit', id, `Teşvik belgesi ${certificateNo}`, { table: 'incentive_certificates' });

export function summarizeSpendings(
  certificate: { id: string; certificateNo: string },
  spendings: readonly SpendingRecord[],
): SpendingSummary {
  const total = (some: readonly SpendingRecord[]) =>
    figure(totalOf(some), [certificateSource(certificate), ...spendingSources(some)], { unit: 'para' });
  const counted = (some: readonly SpendingRecord[]): Figure => {
    const doubts = [...new Set(some.flatMap(({ doubt }) => doubt ?? []))];
    return doubts.length ? { ...total(some), status: 'tahmini', note: doubts.join(' ') } : total(some);
  };
  const excluded = spendings.filter(({ tags }) => !tags.length);
  const taxBasis = counted(spendings.filter(({ tags }) => tags.includes('vergi')));
  return {
    total: total(spendings),
    eligible: counted(spendings.filter(({ tags }) => tags.length)),
    taxBasis,
    excluded: total(excluded),
    excludedCount: countOf(excluded),
    hasTaxBasis: Boolean(taxBasis.value?.greaterThan(0)),
    lostTaxBasis: spendings.some((spending) => spending.lostTaxBasis),
  };
}
