// A list may hold a letter of credit as it was opened and again as it was amended: only the newest row is owed.
import { compareKeys } from '../../dates/compare-keys.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { identityKey } from '../../text/folding.ts';
import { parseImportDate } from './cells.ts';
import { type ProductLine, problemsOf } from './product-lines.ts';

const AMENDMENT = /\b(tadil|degisiklik|revize|revizyon|amend)/;
const INCREASE = /\b(artis|artir|ilave|increase)/;
/** Of the letter itself, not of its payment. */
const OWN_DAY = /^(islem|kayit|acilis|guncelleme|duzenleme|son islem) tarihi$/;

/** Digits that grow with each amendment: of its day, else its number. */
const orderIn = (row: Row, column: number): number =>
  Number((parseImportDate(row[column]) || cellText(row[column])).replace(/\D/g, ''));

const letterOf = ({ bankId, bank, currency, reference }: ProductLine): string =>
  reference && identityKey(bankId ?? bank, currency, reference);

/** Which rows the list's own total leaves out: those of letters that stand once more, as they are now. */
function leftOutOfTotal(lines: readonly ProductLine[], totals: readonly number[]): readonly ProductLine[] {
  const sum = (own: readonly ProductLine[]) =>
    own.reduce((total, line) => total + (line.amountMinor ?? 0), 0);
  if (new Set(lines.map(({ currency }) => currency)).size !== 1 || totals.includes(sum(lines))) return [];
  const letters = [...Map.groupBy(lines.filter(letterOf), letterOf).values()].filter(
    ({ length }) => length > 1,
  );
  const oldBy = [
    (own: readonly ProductLine[]) => own.toSorted((a, b) => compareKeys(a.due, b.due)).slice(0, -1),
    (own: readonly ProductLine[]) => own.slice(0, -1),
    (own: readonly ProductLine[]) => own.slice(1),
  ];
  return oldBy.map((old) => letters.flatMap(old)).find((old) => totals.includes(sum(lines) - sum(old))) ?? [];
}

/**
 * Several documents of one letter are due on days of their own: these stay, unless the list calls them amended or its
 * total holds only the newest.
 */
export function withoutAmended(
  rows: readonly Row[],
  header: number,
  lines: readonly ProductLine[],
  totals: readonly number[],
) {
  const headings = Array.from(rows[header] ?? [], normalizeImportText);
  const columnsOf = (wanted: RegExp) =>
    headings.flatMap((heading, column) => (wanted.test(heading) ? [column] : []));
  const amendments = columnsOf(AMENDMENT);
  const ordered = [...amendments, ...columnsOf(OWN_DAY)];
  const rowOf = ({ sourceRow }: ProductLine): Row => rows[sourceRow - 1] ?? [];
  const says = (row: Row, words: RegExp) => row.some((cell) => words.test(normalizeImportText(cell)));
  const isAmended = (row: Row) =>
    says(row, AMENDMENT) || amendments.some((column) => orderIn(row, column) > 0);
  const isNewer = (line: ProductLine, other: ProductLine): boolean => {
    const [row, before] = [rowOf(line), rowOf(other)];
    const column = ordered.find((at) => orderIn(row, at) !== orderIn(before, at));
    return column === undefined
      ? line.sourceRow > other.sourceRow
      : orderIn(row, column) > orderIn(before, column);
  };
  const replaces = (line: ProductLine, other: ProductLine): boolean => {
    if (line === other || !letterOf(line) || letterOf(line) !== letterOf(other) || !isNewer(line, other))
      return false;
    if (!line.amountMinor || !other.amountMinor) return false;
    // The row may hold only by how much the letter grew.
    if (says(rowOf(line), INCREASE) && line.amountMinor < other.amountMinor) return false;
    return line.due === other.due || isAmended(rowOf(line)) || isAmended(rowOf(other));
  };
  const byReference = Map.groupBy(lines, ({ reference }) => identityKey(reference));
  const marked = lines.filter((other) =>
    byReference.get(identityKey(other.reference))?.some((line) => replaces(line, other)),
  );
  const old = new Set(marked.length ? marked : leftOutOfTotal(lines, totals));
  const left = Array.from(
    old,
    ({ reference, sourceRow, amountMinor, currency }) =>
      `${reference} (${sourceRow}. satır, ${formatMoneyMinor(amountMinor ?? 0, currency)})`,
  );
  return {
    lines: lines.filter((line) => !old.has(line)),
    warnings: problemsOf([
      left.length > 0,
      `Dosyada birden çok satırı olan akreditiflerin yalnız en yeni satırı sayıldı; alınmayanlar: ${left.join(', ')}. Bunlar ayrı borçsa Ürün Bazlı Riskler ekranında ekleyin.`,
    ]),
  };
}
