// A list proves its reading with its own total row.
import { formatMoneyMinor } from '../text/display.ts';
import { foldChars, foldText } from '../text/folding.ts';
import { readNumber } from './list-cells.ts';
import { withoutCurrencies } from './money-cell.ts';
import { type Cell, normalizeHeader, type Row } from './sheet.ts';

/** "Toplam", "Toplamı", "Toplam Tutarlar", "Toplam Borç", "Yekûn". */
const SUM =
  '(toplam(i|lar|lari)?( (tutar|borc|alacak|bakiye|hareket)(i|u|si|lar|lari|ler|leri)?)?|yekun(u)?)';

/** "Toplam", "GENEL TOPLAM:", "Muhasebe Bölümü Toplamı"; the skill in "Toplam Kalite Uzmanı" is none. */
const TOTAL = new RegExp(`(^|[ .:/-])${SUM}[ :.=]*$`);

/** Spares the cells of a long list from being written anew. */
const MAYBE_TOTAL = /top|yek/i;

/** Whether a cell says that its row adds up others. */
export const namesTotal = (cell: Cell): boolean =>
  typeof cell === 'string' && MAYBE_TOTAL.test(cell) && TOTAL.test(normalizeHeader(cell));

/** Alone in its cell, or with a currency: "Toplam satışlar" may as well be an entry. */
const TOTAL_LABEL = new RegExp(
  `^((genel|ara|hesap|sayfa|cari|donem|ay|fis|grand|sub) )?(${SUM}|total)$|^nakli yekun$`,
);
export const isTotalLabel = (cell: Cell): boolean =>
  typeof cell === 'string' && /to[pt]|yek/i.test(cell) && TOTAL_LABEL.test(withoutCurrencies(cell).trim());

const PROVEN_BY_SUM =
  /toplam(?!oglu|ci)|^(?:(?:genel|gen|gn|g|ara|grand|sub)[. ]*)?(?:total|top|sum|[σ∑]|devreden|devir)[. :]*$/;

/** "T O P L A M", "Toplam (3 kayıt)", "Gen. Top.": a total where its amount is the sum of the others. */
export const mayNameTotal = (cell: Cell): boolean =>
  typeof cell === 'string' &&
  (PROVEN_BY_SUM.test(foldChars(cell.trim())) || /^toplam/.test(foldText(cell).replaceAll(' ', '')));

/**
 * Whether a row adds up others. `name` is what it names beside a total: "Toplam Kalite Uzmanı" is somebody's work,
 * "Toplam: 12 kişi" nobody's.
 */
export const isTotalRow = (row: Row, name: string): boolean =>
  row.some(namesTotal) || (!name && row.some((cell) => normalizeHeader(cell).includes('toplam')));

/**
 * Tells of each row, in their order, whether it is a total: by its label, or because it names a sum and holds that of the
 * rows since the last one, or of all.
 */
export function totalWatcher(): (row: Row, minor: number | null) => boolean {
  let [part, all] = [0, 0];
  return (row, minor) => {
    const isSum = [part, all].some((sum) => sum && Math.abs(sum - (minor ?? 0)) <= TOLERATED_MINOR);
    if (row.some(isTotalLabel) || (isSum && row.some(mayNameTotal))) {
      part = 0;
      return true;
    }
    part += minor ?? 0;
    all += minor ?? 0;
    return false;
  };
}

interface ReadColumn {
  label: string;
  column: number;
  /** What was read of each row, by its place among the rows: in lira, and with the sign of a return. */
  amounts: Pick<ReadonlyMap<number, number>, 'get' | 'has'>;
  /** The VAT of each row, which a total may have in it. */
  taxes?: Pick<ReadonlyMap<number, number>, 'get'>;
}

/** One lira: where each line was rounded, sums differ by a little. */
export const TOLERATED_MINOR = 100;

const minorOf = (cell: Cell): number => Math.round((readNumber(cell).value?.toNumber() ?? 0) * 100);

/** Sentences with both figures, for each column whose total isn't the sum of the rows above it. */
export function totalDoubts(
  rows: readonly Row[],
  headerRow: number,
  columns: readonly ReadColumn[],
  shown: (minor: number) => string = formatMoneyMinor,
): string[] {
  // "Günlük hasılat toplamı" may as well be an entry.
  const isTotal = (row: Row, at: number) =>
    row.some(namesTotal) && !columns.some(({ amounts }) => amounts.has(at));
  const last = rows.findLastIndex(
    (row, at) => at > headerRow && isTotal(row, at) && columns.some(({ column }) => minorOf(row[column])),
  );
  return columns.flatMap(({ label, column, amounts, taxes }) => {
    const printed = minorOf(rows[last]?.[column]);
    if (!printed) return [];
    // As read, as printed, and with the rows that were left out: a program may count cancelled ones, too.
    const sums = [0, 0, 0];
    let withTax = 0;
    // "Gelir toplamı" and "Gider toplamı" are the whole list's together.
    const totals = [printed];
    for (let at = last - 1; at > headerRow; at--) {
      const row = rows[at] ?? [];
      if (isTotal(row, at)) {
        if (at === last - totals.length) totals.push((totals.at(-1) ?? 0) + minorOf(row[column]));
        continue;
      }
      const cell = minorOf(row[column]);
      const read = amounts.get(at);
      for (const [way, amount] of [read ?? 0, read === undefined ? 0 : cell, cell].entries())
        sums[way] = (sums[way] ?? 0) + amount;
      withTax += (read ?? 0) + (taxes?.get(at) ?? 0);
      // The total may be that of a page.
      const isSum = (sum: number) =>
        totals.some((total) => Math.abs(Math.abs(sum) - Math.abs(total)) <= TOLERATED_MINOR);
      if ([...sums, withTax].some(isSum)) return [];
    }
    // The sum of what stands below it.
    if (!sums.some(Boolean)) return [];
    // A row that was read and left out is no part of what is missing.
    const missing = (sum: number) => Math.abs(Math.abs(sum) - Math.abs(printed));
    const [nearest = 0] = sums.toSorted((a, b) => missing(a) - missing(b));
    return `Dosyadaki ${label} toplamı ${shown(printed)}, okunan ${shown(nearest)}.`;
  });
}
