// What a client was billed beside the fee: a lawyer's way to the court is no cost where the bill's VAT and total have it.
import { HUNDRED, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { COST_NAMED, numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, layoutOf } from '../headings/layout.ts';
import { TOLERATED, withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { FEE } from '../kinds/words.ts';
import { isUndone } from '../rows/row-meaning.ts';

const OUTLAY = /^(?:yol|ulasim|konaklama|yemek|posta|kargo)(?: (?:ucret|bedel|para)i?)?$/;
const TOTAL = /^(?:(?:genel|fatura|makbuz) )?toplam(?: tutari?)?$/;

/** Adds up what makes a bill: its VAT is a rate's share of all of it, or its total has nothing else. */
export function withBilledPartsSummed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const { amount, vat = -1 } = layoutOf(headings, headerRow).mapping;
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => row.some(cellText) && !row.some(namesTotal) && !isUndone(row));
  const partsOf = (isOne: (text: string) => boolean) =>
    texts.flatMap((text, column) => (isOne(text) && holdsAmounts(below, column) ? [column] : []));
  const isFilled = below.some((row) => numberIn(row, vat).gt(0));
  // Without VAT "Ücret" may be a wage.
  const fees = partsOf((text) => (FEE.test(text) || (isFilled && text === 'ucret')) && !OUTLAY.test(text));
  const outlays = partsOf((text) => COST_NAMED.test(text) || OUTLAY.test(text));
  if (amount !== undefined || !fees.length || !outlays.length) return sheet;
  const parts = [...fees, ...outlays];
  const sumOf = (row: Row, columns = parts) =>
    columns.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO);
  const isTaxed = (columns: readonly number[]) =>
    VAT_RATES.some((rate) =>
      below.every((row) =>
        sumOf(row, [...columns])
          .times(rate)
          .div(HUNDRED)
          .minus(numberIn(row, vat))
          .abs()
          .lte(TOLERATED),
      ),
    );
  const isTotalled = texts.some(
    (text, column) =>
      TOTAL.test(text) && below.every((row) => sumOf(row).plus(numberIn(row, vat)).eq(numberIn(row, column))),
  );
  const isBilled =
    below.some((row) => !sumOf(row, outlays).isZero()) &&
    // What bears no VAT was laid out for the client.
    (isFilled ? isTaxed(parts) && (isTotalled || !isTaxed(fees)) : isTotalled);
  return isBilled
    ? withColumns(
        {
          ...sheet,
          rows: rows.with(
            headerRow,
            parts.reduce<Row>((row, at) => row.with(at, ''), headings),
          ),
        },
        headerRow,
        [{ heading: 'Matrah', cellOf: (row) => sumOf(row).toNumber() }],
      )
    : sheet;
}
