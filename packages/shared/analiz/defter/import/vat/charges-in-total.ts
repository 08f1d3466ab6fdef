// Freight, a market's fee or a bill's other parts in columns of their own: what closes each row's total to the kuruş was billed.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { uncountedBy } from '../../uncounted.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { withProvenBase } from '../headings/headings.ts';
import { layoutOf } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { FEE, PAID_BY } from '../kinds/words.ts';
import { NO_MONEY } from '../outcome/unaccounted.ts';
import { PASSED_ON } from '../rows/row-totals.ts';
import { PRINCIPAL } from '../trades/cost-beside.ts';

/** One of them alone may make a total by chance. */
const FEWEST_PROOFS = 2;
/**
 * Every choice of the columns is tried, so the work doubles with each one more: eight make 256
 * choices, and each may be tried against every money column and row.
 */
const MOST_COLUMNS = 8;
/** Without VAT it was laid out for a client. */
const OUTLAY = /^(?:masraf|yol|ulasim|konaklama|yemek|posta|kargo)\b/;

/**
 * No columns come to zero, which lets an empty choice or nothing withheld go through the same
 * sums.
 */
const sumOf = (row: Row, columns: readonly number[]): Decimal =>
  columns.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO);

/** Each choice of some columns, the smallest first. */
export const choicesOf = <T>(columns: readonly T[]): T[][] =>
  Array.from({ length: 2 ** columns.length }, (_, chosen) =>
    columns.filter((_column, bit) => Math.floor(chosen / 2 ** bit) % 2),
  ).sort((a, b) => a.length - b.length);

/** Adds up a bill's amount and the charges that its total has beside the VAT. */
export function withChargesSummed(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(withProvenBase(sheet));
  const { mapping } = layoutOf(headings, headerRow);
  const { amount = -1, vat = -1, expenseAmount } = mapping;
  if (headerRow < 0 || amount < 0 || vat < 0 || expenseAmount !== undefined) return sheet;
  const used = Object.values(mapping);
  const money = texts.flatMap((text, column) =>
    text && !used.includes(column) && holdsAmounts(below, column) ? [column] : [],
  );
  // What is passed on stays among the candidates, since a total may close only with it. It is
  // dropped from the charges once the closing choice is found.
  const besides = money.filter((column) => {
    const text = texts[column] ?? '';
    return PASSED_ON.test(text) || !(NO_MONEY.test(text) || PAID_BY.test(text) || uncountedBy(text));
  });
  if (besides.length > MOST_COLUMNS) return sheet;
  const withheld = [mapping.vatWithheld, mapping.withholding].flatMap((column) => column ?? []);
  // One and the same column must be the total in all rows, either as it is or less all that was
  // withheld. An amount of 1000, VAT of 200 and freight of 50 close a total of 1250; a single row
  // that is a kuruş off rejects the choice.
  const isClosed = (some: readonly number[]) =>
    money.some(
      (total) =>
        !some.includes(total) &&
        [[], withheld].some((kept) =>
          below.every((row) =>
            sumOf(row, [amount, vat, ...some])
              .minus(sumOf(row, kept))
              .eq(numberIn(row, total)),
          ),
        ),
    );
  // The empty choice comes first: where amount and VAT make the total by themselves there are no
  // charges, and the sheet is returned as it came.
  const charges = (choicesOf(besides).find(isClosed) ?? []).filter(
    (column) => !PASSED_ON.test(texts[column] ?? ''),
  );
  const charged = below.filter((row) => !sumOf(row, charges).isZero());
  // Equal sums count once, so two rows of 1050 are one proof, while 1050 and 1300 are two. A
  // single charged row is enough where each charge's heading names a kind.
  const isProven =
    new Set(charged.map((row) => sumOf(row, [amount, ...charges]).toString())).size >= FEWEST_PROOFS ||
    (charged.length > 0 && charges.every((column) => kindNamed(headings[column])));
  const isTaxedAlone = charged.every((row) => isVatInLira(numberIn(row, vat), numberIn(row, amount)));
  const isLaidOut =
    isTaxedAlone &&
    (FEE.test(texts[amount] ?? '') ||
      texts.some((text) => PRINCIPAL.test(text)) ||
      charges.some((column) => OUTLAY.test(texts[column] ?? '')));
  if (!isProven || isLaidOut) return sheet;
  const parts = [amount, ...charges];
  // The parts lose their headings but keep their cells, so they aren't read by name beside the new
  // base, which is still added up from them.
  const bared = parts.reduce<Row>((row, column) => row.with(column, ''), headings);
  return withColumns({ ...sheet, rows: sheet.rows.with(headerRow, bared) }, headerRow, [
    { heading: 'Matrah', cellOf: (row) => sumOf(row, parts).toNumber() },
  ]);
}
