// What a single-entry book tells of the things that it has as its own: their depreciation, and what came in for those sold.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { FILLER } from '#shared/analiz/defter/ordinary-words.ts';
import { namesRunningCost } from '#shared/analiz/defter/uncounted.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import { named } from './entry-names.ts';

/** What was earned or lost by a sale is the difference already. */
const DIFFERENCE = /\b(?:kari?|zarari?|komisyon\w*)\b/;
/** "Araç satışı", but neither "Kamyondan satış" nor "Taksim satışları". */
const SOLD_ASSET =
  /\b(?:demirbas|sabit kiymet|duran varlik|iktisadi kiymet|arac|tasit|(?<!\bel )araba|otomobil|kamyon|minibus|otobus|traktor|motosiklet|taksi(?![mt])|plaka)(?!\w*[dt][ae]n )\w* (?:satis|devir|devri)/;
/** "Fotoğraf makinesi alımı" and "Fotoğraf makinesi satışı" name one thing. */
const TRADED = / (?:(?:satin )?al(?:im|is|indi)|satis|satildi)\w*(?: .*)?$/;
const USED = /\b(?:eski|kullanilmis|(?:2|ikinci) el|satilan) /g;
const REMAINING_VALUE = /\b(?:kalan|net|defter|kayitli) (?:defter )?deger/;

const textOf = ({ description }: BookEngineEntry): string => normalizeImportText(description);

const HARDENED: Readonly<Record<string, string>> = { b: 'p', c: 'c', d: 't', g: 'k' };
/** "Dolap" and "çiçek dolabı", "makine" and "kahve makinesi". */
const stemOf = (word: string): string =>
  word.replace(/(?:l[ae]r)?(?:s?[iu])?$/, '').replace(/[bcdg]$/, (end) => HARDENED[end] ?? end);

/** What was bought or sold, its noun last. */
const thingOf = (entry: BookEngineEntry): string[] =>
  textOf(entry).replace(TRADED, '').replace(USED, '').split(' ').map(stemOf).filter(Boolean);

/** "Soğutma dolabı" is the "Çiçek soğutma dolabı", but a "Kahve" isn't the "Kahve makinesi". */
function isOneThing(one: readonly string[], other: readonly string[]): boolean {
  const [short = [], long = []] = [one, other].sort((a, b) => a.length - b.length);
  return short.length > 0 && short.at(-1) === long.at(-1) && short.every((word) => long.includes(word));
}

const isUsed = (entry: BookEngineEntry): boolean => textOf(entry).search(USED) >= 0;

/** Goods are sold all the time; only a used thing among them may be one's own. */
const maySellAsset = (entry: BookEngineEntry): boolean =>
  SALES_KINDS.includes(entry.kind) &&
  !DIFFERENCE.test(textOf(entry)) &&
  (isUsed(entry) || (entry.kind === 'gelir' && TRADED.test(textOf(entry))));

/** Who has bought a program may write and sell others; his own brings less than it cost. */
function maySell(sale: BookEngineEntry, asset: BookEngineEntry): boolean {
  const [thing, own] = [thingOf(sale), thingOf(asset)];
  return (
    asset.date <= sale.date &&
    isOneThing(thing, own) &&
    (thing.length === own.length || isUsed(sale) || sale.amount.lte(asset.amount))
  );
}

/** The sales of things that the book has as its own, each with that thing; whoever sells more of them than he bought trades in them. */
function soldAssets(trades: readonly BookEngineEntry[]): Map<BookEngineEntry, BookEngineEntry> {
  const assets = trades.filter(({ kind }) => kind === 'demirbas').sort((a, b) => (a.date < b.date ? -1 : 1));
  const sold = new Map<BookEngineEntry, BookEngineEntry>();
  if (!assets.length) return sold;
  const byThing = Map.groupBy(trades.filter(maySellAsset), (sale) => thingOf(sale).join(' '));
  for (const sales of byThing.values()) {
    const own = assets.filter((asset) => sales.some((sale) => maySell(sale, asset)));
    if (sales.length <= own.length)
      for (const [at, sale] of sales.entries()) if (own[at]) sold.set(sale, own[at]);
  }
  return sold;
}

const ONLY_DIFFERENCE =
  'bedel ile amortismanlar düşüldükten sonra kalan değerin farkıdır (VUK md. 328); kalan değeri “kalan değer” açıklamasıyla gider olarak ekleyin. Kalan değeri yoksa bir şey yapmayın.';

/** Its VAT proves that the business has sold a thing. */
const unlessOwners = (sold: readonly BookEngineEntry[]): string =>
  sold.some(({ vat }) => vat.isZero())
    ? ' İşletmeye kayıtlı değilse, kendi otomobiliniz gibi, bedeli gelir değildir: kaydı iptal edin.'
    : '';

/** Only the difference between the price and what was left of the value is earned (VUK md. 328). */
export function soldAssetNote(
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
  formerTrades: () => readonly BookEngineEntry[],
  /** Who trades in no goods has used himself what he sells for more than this. */
  ownAbove: Decimal | null,
  /** Of which only the buyer and the price tell. */
  perhaps: readonly BookEngineEntry[] = [],
): string[] {
  const own = entries.filter(({ date }) => date >= startDate && date <= endDate);
  const ofOwn = own.some(maySellAsset) ? soldAssets([...formerTrades(), ...entries]) : null;
  const sold = own.filter(
    (entry) =>
      ofOwn?.has(entry) ||
      (entry.kind === 'gelir' && !DIFFERENCE.test(textOf(entry)) && SOLD_ASSET.test(textOf(entry))) ||
      (ownAbove?.lt(entry.amount) && maySellAsset(entry) && isUsed(entry) && TRADED.test(textOf(entry))),
  );
  const written = own.filter((entry) => entry.kind === 'gider' && REMAINING_VALUE.test(textOf(entry)));
  // What was left of one thing says nothing of those that are sold in later months.
  const isOpen = ({ date }: BookEngineEntry) =>
    !written.some((entry) => monthOf(entry.date) >= monthOf(date));
  const open = sold.filter(isOpen);
  const maybe = perhaps.filter((entry) => own.includes(entry) && isOpen(entry) && !sold.includes(entry));
  return [
    ...(open.length
      ? [
          `Satılan demirbaşın bedelinin tamamı kazanca girdi: ${named(open, 'satış')}. Kazanç, ${ONLY_DIFFERENCE}${unlessOwners(open)}`,
        ]
      : []),
    ...(maybe.length
      ? [
          `Kullanılmış aracın ya da demirbaşın satışı olabilecek bedelin tamamı kazanca girdi: ${named(maybe, 'satış')}. Öyleyse kazanç, ${ONLY_DIFFERENCE}${unlessOwners(maybe)}`,
        ]
      : []),
  ];
}

/** Most of what an office or a shop uses lasts five years, the first of which is that of the purchase. */
export const MONTHS_DEPRECIATED = 48;
/** Three quarters of a computer's share are less than a year's of what lasts five years. */
const FEWEST_YEARS = 4;
/** A quarter's last bills are in the book by then. */
const LAST_DAYS = 7;

const LOST = 'bir yılın amortismanı sonraki yıllarda düşülemez (VUK md. 320).';

const sumOf = (some: readonly BookEngineEntry[]): Decimal =>
  some.reduce((sum, { amount }) => sum.plus(amount), ZERO);

/** Who deducts it for each quarter's tax may forget the later ones; who has deducted a year's at once has deducted more. */
function forgottenQuarters(
  shares: readonly BookEngineEntry[],
  assets: readonly BookEngineEntry[],
  entries: readonly BookEngineEntry[],
  quarters: readonly Days[],
  isYearOver: boolean,
): string[] {
  if (!shares.length) return [];
  const last =
    shares
      .map(({ date }) => date)
      .sort()
      .at(-1) ?? '';
  const at = quarters.findIndex(({ endDate }) => last <= endDate);
  const next = quarters[at + 1];
  const isOver = next && (isYearOver || entries.some(({ date }) => date > addDays(next.endDate, -LAST_DAYS)));
  const ofQuarters = sumOf(assets)
    .div(FEWEST_YEARS)
    .times(at + 1)
    .div(quarters.length);
  return isOver && sumOf(shares).lte(ofQuarters.plus(1))
    ? [
        `Demirbaşların amortismanı ${formatDateTR(last)} gününden sonra gider yazılmadı (bu yıl yazılan ${formatMoney(sumOf(shares))}): ${named(assets, 'demirbaş')}. Kalan ayların payını yıl kapanmadan gider olarak ekleyin; ${LOST}`,
      ]
    : [];
}

const isShare = (entry: BookEngineEntry): boolean =>
  entry.kind === 'gider' && (entry.expenseCategory === 'amortisman' || textOf(entry).includes('amortisman'));

const NAMES_NOTHING = /^(?:amortisman|demirbas|gider|payi?|.{0,2})$/;
/** "Araç giderleri" are what its use costs. */
const COSTS = /\b(?:gider|masraf|harcama)\w*$/;

/** What was deducted whole, though the book depreciates it, too: "Raf amortismanı" beside the "Kitap rafı" among the costs. */
export function depreciatedCosts(entries: readonly BookEngineEntry[], limit: Decimal): BookEngineEntry[] {
  const namesOf = (entry: BookEngineEntry) =>
    thingOf(entry).filter((word) => !NAMES_NOTHING.test(word) && !FILLER.test(word));
  const bought = entries.filter(({ kind }) => kind === 'demirbas');
  const assets = new Set(bought.flatMap(namesOf));
  const shares = entries.filter(isShare);
  /** At most half of a price is deducted in a year: a car of earlier years has a larger share than what is spent on it. */
  const mayBeDepreciated = (name: string, price: Decimal) => {
    const own = shares.filter((share) => namesOf(share).includes(name));
    // "Panelvan, reyon ve dolap amortismanı" is that of all three.
    const named = new Set(own.flatMap(namesOf));
    const beside = bought.filter((asset) => namesOf(asset).some((word) => named.has(word)));
    return own.length > 0 && sumOf(own).times(2).lte(sumOf(beside).plus(price));
  };
  return entries.filter((entry) => {
    if (entry.kind !== 'gider' || entry.amount.lte(limit) || isShare(entry)) return false;
    if (COSTS.test(textOf(entry)) || namesRunningCost(entry)) return false;
    const name = namesOf(entry).at(-1);
    return name !== undefined && !assets.has(name) && mayBeDepreciated(name, entry.amount);
  });
}

/** A year's depreciation that wasn't deducted is lost (VUK md. 320); that of a thing in the year of its sale is part of what it brings. */
export function depreciationNotes(
  entries: readonly BookEngineEntry[],
  formerTrades: readonly BookEngineEntry[],
  quarters: readonly Days[],
  isOver: boolean,
): string[] {
  if (!entries.length) return [];
  const sold = new Set(soldAssets([...formerTrades, ...entries]).values());
  const isKept = (entry: BookEngineEntry) => entry.kind === 'demirbas' && !sold.has(entry);
  const [bought, former] = [entries.filter(isKept), formerTrades.filter(isKept)];
  const shares = entries.filter(isShare);
  const forgotten = forgottenQuarters(shares, [...former, ...bought], entries, quarters, isOver);
  const lastMonth = monthOf(quarters.at(-1)?.endDate ?? '');
  // Until then nothing is late.
  const isEnding = isOver || entries.some(({ date }) => monthOf(date) >= lastMonth);
  if (forgotten.length || !isEnding) return forgotten;
  // What was deducted before a purchase has nothing of it.
  const untold = bought.filter(({ date }) => shares.every((share) => share.date < date));
  return [
    untold.length
      ? `Bu yıl alınan demirbaşların amortismanı gider yazılmadı: ${named(untold, 'demirbaş')}. Yıl kapanmadan gider olarak ekleyin; ${LOST}`
      : '',
    former.length && !shares.length
      ? `Önceki yıllarda alınan demirbaşların bu yılki amortismanı gider yazılmadı: ${named(former, 'demirbaş')}. Kullanılıyor ve itfa süresi sürüyorsa yıl kapanmadan gider olarak ekleyin; ${LOST}`
      : '',
  ].filter(Boolean);
}
