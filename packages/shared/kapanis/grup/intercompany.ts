// What group companies owe each other stands in two of their sheets; taken together it must stand in neither.
import { sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { NO_DATE } from '../../dates/compare-keys.ts';
import { addMonths, monthEnd, monthOf } from '../../dates/months.ts';
import { closableSpan } from '../../dates/span.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { foldText, identityKey } from '../../text/folding.ts';

export interface IntercompanyEntry {
  id: string;
  creditorCompanyId: string;
  debtorCompanyId: string;
  entryDate: string;
  currency: string;
  reference: string | null;
  updatedAt: string;
  inBothSheets: boolean;
  bookValueMinor: number | null;
  status: string;
  closedFrom: string | null;
}

type Account = Pick<IntercompanyEntry, 'creditorCompanyId' | 'debtorCompanyId' | 'currency' | 'reference'>;

/** Of records about one debt or running account between two companies. */
export const accountKeyOf = ({ creditorCompanyId, debtorCompanyId, currency, reference }: Account): string =>
  identityKey(creditorCompanyId, debtorCompanyId, currency, foldText(reference ?? '').replaceAll(' ', ''));

type Balance = Account & Pick<IntercompanyEntry, 'entryDate' | 'closedFrom'>;

/** For each balance of a month's end the day of the next one of the same account. */
function nextBalances<Entry extends Balance>(entries: readonly Entry[]): ReadonlyMap<Entry, string> {
  const balances = entries.filter(({ entryDate }) => entryDate === monthEnd(monthOf(entryDate)));
  return new Map(
    [...Map.groupBy(balances, accountKeyOf).values()].flatMap((account) => {
      const days = account.map(({ entryDate }) => entryDate).sort();
      return account.flatMap((entry) => {
        const next = days.find((day) => day > entry.entryDate);
        return next ? [[entry, next] as const] : [];
      });
    }),
  );
}

/**
 * A running account is often entered as the balance of each month's end, and the one before closed only then, some days
 * into the next month. It ended where the new one begins: no day owes both.
 */
export function endedByNext<Entry extends Balance>(entries: readonly Entry[]): Entry[] {
  const nextOf = nextBalances(entries);
  return entries.map((entry) => {
    const [next, { closedFrom }] = [nextOf.get(entry), entry];
    const isRenewed =
      next && closedFrom && next < closedFrom && closedFrom <= monthEnd(addMonths(monthOf(next), 1));
    return isRenewed ? { ...entry, closedFrom: next } : entry;
  });
}

export const SEVERAL_BALANCES =
  'Aynı hesabın birden çok ay sonu bakiyesi açık; yenisi öncekini de içeriyorsa tutar fazladır. Öyleyse eski kaydı arşive alın.';

/** Balances that are still open beside a newer one of their account. */
export const besideNewer = <Entry extends Balance>(entries: readonly Entry[]): ReadonlySet<Entry> =>
  new Set(nextBalances(entries.filter(({ closedFrom }) => !closedFrom)).keys());

const REASONS = {
  aktif_degil: 'Kayıt bilanço gününde açık değil; o gün kapalı ya da arşivde olan kayıt mahsup edilmez.',
  iki_bilancoda_degil: 'Tutar iki şirketin yönetim bilançosunda da yer almıyor.',
  kapsam_disi: 'Taraflardan biri seçilen şirketler arasında değil.',
  defter_degeri_yok: 'TL defter değeri girilmemiş.',
  bilanco_eksik: 'Seçilen şirketlerden birinin yönetim bilançosu yok.',
  bilanco_tarihinden_sonra: 'Kayıt tarihi, şirketlerden birinin bilanço tarihinden sonra.',
} as const;

/** `sheetDates` has every company of the scope; none for one without a sheet. */
function whyNot(
  entry: IntercompanyEntry,
  sheetDates: ReadonlyMap<string, string | null>,
): keyof typeof REASONS | null {
  const dates = [...sheetDates.values()];
  // One that was paid since was still owed on the day of the sheets.
  const { to } = closableSpan(entry);
  if (to && dates.some((date) => (date ?? NO_DATE) > to)) return 'aktif_degil';
  if (!entry.inBothSheets) return 'iki_bilancoda_degil';
  if (!sheetDates.has(entry.creditorCompanyId) || !sheetDates.has(entry.debtorCompanyId))
    return 'kapsam_disi';
  if ((entry.bookValueMinor ?? 0) <= 0) return 'defter_degeri_yok';
  if (dates.includes(null)) return 'bilanco_eksik';
  return dates.some((date) => date !== null && entry.entryDate > date) ? 'bilanco_tarihinden_sonra' : null;
}

export const OLD_RATE =
  'Dövizli bir kaydın TL defter değeri bilanço gününden önce yazılmış; bilanço o günün kuruyla değerlendiyse tutar eksik veya fazladır. Kaydın TL defter değerini güncelleyin.';

/** Each sheet has a debt in foreign currency at its own day's rate, which nobody knew before. */
export const hasOldRate = (
  { currency, updatedAt }: Pick<IntercompanyEntry, 'currency' | 'updatedAt'>,
  sheetDates: Iterable<string | null>,
): boolean =>
  currency !== 'TRY' && [...sheetDates].some((date) => date !== null && updatedAt.slice(0, 10) < date);

const CLOSED_SINCE =
  'Kayıt bilanço gününden sonra kapatılmış; borç o günden önce ödendiyse tutar fazladır. Öyleyse kaydı arşive alın.';

export function matchIntercompany(
  entries: readonly IntercompanyEntry[],
  sheetDates: ReadonlyMap<string, string | null>,
) {
  const judged = entries
    .toSorted((a, b) => (a.id < b.id ? -1 : 1))
    .map((entry) => ({ entry, reason: whyNot(entry, sheetDates) }));
  const doubled = besideNewer(judged.flatMap(({ entry, reason }) => (reason ? [] : entry)));
  const matched = judged.flatMap(({ entry, reason }) => {
    const { id, reference, entryDate, bookValueMinor } = entry;
    const amount = fromMinor(bookValueMinor ?? 0);
    const source = src('kayit', id, ['Şirketler arası hesap', reference].filter(Boolean).join(' · '), {
      table: 'intercompany_entries',
      date: entryDate,
      amount,
    });
    if (reason) return [];
    // A payment is often recorded weeks later.
    const doubt =
      (hasOldRate(entry, sheetDates.values()) && OLD_RATE) ||
      (doubled.has(entry) && SEVERAL_BALANCES) ||
      (entry.closedFrom && CLOSED_SINCE);
    const bookValue = doubt
      ? estimated(amount, [source], doubt, 'para')
      : figure(amount, [source], { unit: 'para' });
    return { entryId: id, bookValue };
  });
  return {
    matched,
    unmatched: judged.flatMap(({ entry, reason }) =>
      reason ? { entryId: entry.id, reason, message: REASONS[reason] } : [],
    ),
    elimination: asSure(
      matched.find(({ bookValue }) => bookValue.status !== 'kesin')?.bookValue,
      sumOf(matched, ({ bookValue }) => bookValue.value ?? ZERO),
      matched.flatMap(({ bookValue }) => bookValue.sources),
    ),
  };
}

/** An amount that rests on an estimate is one. */
const asSure = (part: Figure | undefined, value: Decimal, sources: readonly SourceRef[]): Figure =>
  part?.status === 'tahmini'
    ? estimated(value, sources, part.note ?? OLD_RATE, 'para')
    : figure(value, sources, { unit: 'para' });

/** `comparable`: every company has a sheet, all of one date, with every current asset and short-term liability entered. */
export function netOfElimination(
  assets: Figure,
  liabilities: Figure,
  elimination: Figure,
  comparable: boolean,
) {
  const sources = [...assets.sources, ...liabilities.sources, ...elimination.sources];
  const offset = elimination.value ?? ZERO;
  const eligible = comparable && [assets, liabilities].every(({ value }) => value?.gte(offset));
  const net = ({ value }: Figure) =>
    eligible && value
      ? asSure(elimination, value.minus(offset), sources)
      : missing(
          'Mahsup sonrası sonuç hesaplanamadı: aynı tarihli ve eksiksiz bilançolar ile tutar kontrolü gerekir.',
          sources,
          [],
          'para',
        );
  return { eligible, netCurrentAssets: net(assets), netShortLiabilities: net(liabilities) };
}
