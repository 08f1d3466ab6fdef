// What is left of a fee once its payer has withheld the tax may stand beside it without that.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { numberIn, withColumns } from '../kinds/kind-column.ts';
import { CONSUMER, OWED, PAID } from '../vat/vat-of-rates.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

const FEE_OR_RENT = /\b(?:brut|ucret|vekalet|makbuz|honorer|telif|kira)/;
const OF_PAYER = /^(?:muvekkil|kiraci)\b/;
const WORKER = /^(?:personel|calisan|isci)/;
const LEFT_OF_FEE = /^(?:net|ele gecen|hesaba (?:gelen|gecen|yatan))\b/;
/** One client may have paid a part. */
const MOSTLY = 0.75;
const ROUNDED = 0.05;

/** Names the tax that only such a rest tells; no user types the space at its end. */
export const TAX_OF_REST = 'Stopaj\u00a0';

/** What a client withheld of a fee isn't owed any more: where the rest of each is that share of it, it is the tax (GVK 94). */
export function withTaxOfRest(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const fields = texts.map((text) => matchColumn(text, true));
  const isOther = (text: string) => OWED.test(text) || CONSUMER.test(text) || WORKER.test(text);
  const isTold = fields.includes('withholding') || texts.some(isOther);
  if (headerRow < 0 || isTold) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const vat = fields.indexOf('vat');
  const paid = texts.findIndex((text) => PAID.test(text) || LEFT_OF_FEE.test(text));
  const isOfPayer = texts.some((text) => OF_PAYER.test(text));
  const taxIn = (row: Row, fee: number): Decimal | null => {
    const [whole, left, ofVat] = [fee, paid, vat].map((column) => numberIn(row[column]) ?? ZERO);
    if (!whole || !ofVat || !left?.gt(0)) return null;
    const tax = whole.plus(ofVat).minus(left);
    // As much as the VAT may as well be that, paid apart or by nobody.
    return tax.gt(0) && !tax.eq(ofVat) ? tax : null;
  };
  const isWithheld = (row: Row, fee: number) => {
    const [whole, tax] = [numberIn(row[fee]), taxIn(row, fee)];
    if (!whole || !tax) return false;
    // A commission or a discount may be a fifth, too, alone or with others.
    const others = row.map((cell, column) =>
      [fee, paid, vat].includes(column) ? ZERO : (numberIn(cell) ?? ZERO),
    );
    const isNamed = [...others, others.reduce((sum, one) => sum.plus(one), ZERO)].some((one) => one.eq(tax));
    return !isNamed && WITHHELD_SHARES.some((share) => whole.times(share).minus(tax).abs().lt(ROUNDED));
  };
  const fee = texts.findIndex((text, column) => {
    const isFee = FEE_OR_RENT.test(text) || (isOfPayer && fields[column] === 'amount');
    const open = column !== paid && isFee ? below.filter((row) => taxIn(row, column)) : [];
    const proving = open.filter((row) => isWithheld(row, column));
    return proving.length > (/\bbrut\b/.test(text) ? 0 : 1) && proving.length >= open.length * MOSTLY;
  });
  if (paid < 0 || fee < 0) return sheet;
  return withColumns(sheet, headerRow, [
    { heading: TAX_OF_REST, cellOf: (row) => (isWithheld(row, fee) ? taxIn(row, fee)?.toNumber() : null) },
  ]);
}
