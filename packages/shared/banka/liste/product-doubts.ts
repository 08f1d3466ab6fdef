// What a list of debts can't prove of itself, said to whoever loads it.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { parseImportMoney } from './cells.ts';
import { isOpenAmount } from './mapping.ts';
import type { ProductLine } from './product-lines.ts';

/** Tells which rows of a list that also holds other products, as a column of their names says, aren't of the wanted kind. */
export function otherProducts(rows: readonly Row[], header: number, wanted: RegExp): (row: Row) => string {
  const below = rows.slice(header + 1);
  const nameIn = (row: Row, column: number) => normalizeImportText(row[column]);
  const column = (rows[header] ?? []).findIndex(
    (heading, at) =>
      PRODUCT_HEADING.test(normalizeImportText(heading)) && below.some((row) => wanted.test(nameIn(row, at))),
  );
  return (row) =>
    column >= 0 && nameIn(row, column) && !wanted.test(nameIn(row, column)) ? cellText(row[column]) : '';
}
const PRODUCT_HEADING =
  /^((kredi|urun|islem|risk) )?(urun|urunu|kredi|islem|tur|turu|tipi?|cinsi|adi|nevi)( adi)?$|^odeme (sekli|turu|tipi|yontemi)$/;

export const otherProductsWarning = (left: readonly string[]): string[] =>
  left.length
    ? [`${left.length} satır başka bir ürünün olduğu için yüklenmedi: ${[...new Set(left)].join(', ')}.`]
    : [];

/** What may be owed beside an invoice. */
export const besideWarning = (headings: readonly string[]): string[] =>
  headings.length
    ? [
        `${headings.map((heading) => `“${heading}”`).join(', ')} tutarları borca eklenmedi; ayrıca ödenecekse satırların tutarını düzeltin.`,
      ]
    : [];

const shapeOf = ({ bank, vendor, reference }: ProductLine) =>
  [bank, vendor, reference].map((text) => Boolean(text)).join();

/** A line that is the sum of others beside it, which are filled otherwise than itself: only one of them is owed. */
export function sumWarnings(lines: readonly ProductLine[]): string[] {
  const isSum = (line: ProductLine, beside: readonly ProductLine[]) => {
    let sum = 0;
    for (const [at, other] of beside.entries()) {
      if (shapeOf(other) === shapeOf(line) || other.currency !== line.currency) return false;
      sum += other.amountMinor ?? 0;
      if (at > 0 && sum === line.amountMinor) return true;
    }
    return false;
  };
  const sums = lines.filter(
    (line, at) => isSum(line, lines.slice(at + 1)) || isSum(line, lines.slice(0, at).reverse()),
  );
  return sums.length
    ? [
        `Tutarı, yanındaki satırların toplamı olan satırlar var: ${sums.map(({ sourceRow }) => `${sourceRow}. satır`).join(', ')}. Aynı borcun hem toplamı hem parçaları yüklenmesin; birini çıkarın.`,
      ]
    : [];
}

const USED = /^(kullanilan|kullanim|yuklenen|ibraz edilen)( (tutari?|miktari?|kisim))?$/;

/** Whether what was used of a letter of credit was paid, too, only its bank knows. */
export function usedWarning(rows: readonly Row[], header = -1, amount = -1): string[] {
  const headings = rows[header] ?? [];
  const used = headings.findIndex((heading) => USED.test(normalizeImportText(heading)));
  return used >= 0 &&
    !isOpenAmount(headings[amount]) &&
    rows.slice(header + 1).some((row) => parseImportMoney(row[used]))
    ? [
        `“${cellText(headings[used])}” sütunu dikkate alınmadı; akreditifler bütün tutarlarıyla açık sayıldı. Kullanılan kısmı ödenmiş olanların tutarını düzeltin.`,
      ]
    : [];
}
