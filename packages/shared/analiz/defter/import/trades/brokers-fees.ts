// A customs broker pays his customer's duties and storage and bills them beside his fee: the VAT shows which of the columns he earned.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';

/** Whoever buys has these costs himself. */
const OF_CUSTOMER = /^(?:musteri|mukellef|alici|ithalatci|ihracatci)\b/;
const OF_CUSTOMS = /\b(?:gumruk|ardiye|ordino|antrepo|liman|beyanname)/;
const FEE = /\b(?:hizmet|musavirlik|vekalet|komisyon|ucret)/;
const TOTAL = /^(?:genel )?toplam\b|^(?:fatura tutari|odenecek)/;

/** Leaves the fee and its VAT of what a customer was billed: what was laid out for him is neither earned nor spent. */
export function withBrokersFees(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const vat = texts.findIndex((text) => matchColumn(text, true) === 'vat');
  const isCustoms =
    texts.some((text) => OF_CUSTOMS.test(text)) && texts.some((text) => OF_CUSTOMER.test(text));
  if (headerRow < 0 || vat < 0 || !isCustoms || !below.length) return sheet;
  const columns = texts.flatMap((text, column) =>
    column !== vat && text && !/\bno\b/.test(text) && holdsAmounts(below, column) ? [column] : [],
  );
  const total = columns.find((column) => TOTAL.test(texts[column] ?? ''));
  const parts = columns.filter((column) => column !== total);
  const sumIn = (row: Row, some: readonly number[]) =>
    some.reduce<Decimal>((sum, column) => sum.plus(numberIn(row, column)), ZERO);
  const fee = parts.find(
    (column) =>
      FEE.test(texts[column] ?? '') &&
      below.every((row) => isVatInLira(numberIn(row, vat), numberIn(row, column))),
  );
  const laidOut = parts.filter((column) => column !== fee);
  const isBilled =
    total !== undefined &&
    below.every((row) => sumIn(row, [...parts, vat]).eq(numberIn(row, total))) &&
    below.some((row) => !sumIn(row, laidOut).isZero());
  return fee !== undefined && isBilled
    ? {
        ...sheet,
        rows: rows.with(
          headerRow,
          headings.map((heading, column) =>
            column === total ? '' : laidOut.includes(column) ? 'Masraf avansı' : heading,
          ),
        ),
      }
    : sheet;
}
