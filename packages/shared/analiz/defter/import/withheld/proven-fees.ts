// Of a fee its payer withholds the tax and adds the VAT: net = gross − tax + VAT in each row, whatever the columns are called.
import { type Decimal, ONE, toMoney, ZERO } from '../../../../money/decimal.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { kindNamed, numberIn, readRate } from '../headings/cells.ts';
import type { BookImportColumn } from '../headings/columns.ts';
import { datedTable } from '../headings/equations.ts';
import { holdsVat, matchColumn } from '../headings/layout.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { isPayroll } from '../payroll/payroll-list.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

interface Fees {
  gross: number;
  tax: number;
  net: number;
  /** Whether the gross has its VAT in it: the tax is a share of the rest. */
  isWithVat: boolean;
  /** Some of it hasn't come yet. */
  isPartlyPaid: boolean;
}

/** What others keep of a fee, or what it cost, may be a fifth of it, too. */
const NO_TAX =
  /\b(?:komisyon|payi?|masraf|indirim|iskonto|avans|kapora|pesinat|kalan|bakiye|borc|oden|yol|malzeme)/;
const NET = /^net\b/;
const ROUNDED = 0.05;
/** Of fees. */
const VAT_RATES = [0.2, 0.1];

const isTaxOf = (fee: Decimal, tax: Decimal): boolean =>
  WITHHELD_SHARES.some((share) => fee.times(share).minus(tax).abs().lt(ROUNDED));

type Table = ReturnType<typeof datedTable> & { fields: readonly (BookImportColumn | undefined)[] };

/** What three columns prove to be; none where they aren't a fee, its tax and what came of it. */
function feesOf(table: Table, [gross, tax, net]: readonly [number, number, number]): Fees | null {
  const { headings, texts, below, fields } = table;
  const [vat, vatWithheld] = (['vat', 'vatWithheld'] as const).map((field) => fields.indexOf(field)) as [
    number,
    number,
  ];
  const of = (row: Row, column: number) => numberIn(row, column);
  const fees = below.filter((row) => !of(row, gross).isZero());
  const paid = fees.filter((row) => !of(row, net).isZero());
  const proving = paid.filter((row) => {
    const due = of(row, gross).minus(of(row, tax)).plus(of(row, vat)).minus(of(row, vatWithheld));
    return due.minus(of(row, net)).abs().lt(ROUNDED);
  });
  const taxed = fees.filter((row) => !of(row, tax).isZero());
  const isTax = (rate: number) =>
    taxed.length > 0 && taxed.every((row) => isTaxOf(of(row, gross).div(1 + rate), of(row, tax)));
  const isWithVat = vat < 0 && VAT_RATES.some(isTax);
  const isVat = fees.every((row) => of(row, vat).isZero() || isVatInLira(of(row, vat), of(row, gross)));
  const isPartlyPaid = !NET.test(texts[net] ?? '') && proving.length < fees.length;
  const isProven = (isWithVat || isTax(0)) && isVat && proving.length > 1 && proving.length * 2 > paid.length;
  return isProven && (isPartlyPaid || proving.length === paid.length)
    ? { gross, tax, net, isWithVat: isWithVat || holdsVat(headings[gross]), isPartlyPaid }
    : null;
}

function feesIn(sheet: SheetData): Fees | null {
  const dated = datedTable(sheet);
  const { texts, below } = dated;
  const fields = texts.map((text) => matchColumn(text, true));
  const open = [...texts.keys()].filter(
    (column) =>
      texts[column] &&
      !['vat', 'vatWithheld', 'vatRate'].includes(fields[column] ?? '') &&
      holdsAmounts(below, column),
  );
  if (dated.headerRow < 0 || open.length < 3 || isPayroll(sheet.rows)) return null;
  const mayBeTax = (column: number) => {
    const text = texts[column] ?? '';
    return fields[column] === 'withholding' || !(NO_TAX.test(text) || kindNamed(text));
  };
  for (const tax of open.filter(mayBeTax))
    for (const gross of open)
      for (const net of open) {
        const isThree = new Set([tax, gross, net]).size === 3;
        const fees = isThree ? feesOf({ ...dated, fields }, [gross, tax, net]) : null;
        if (fees) return fees;
      }
  return null;
}

/** Names the columns by what they prove to be. */
export function withFeesProven(sheet: SheetData): SheetData {
  const fees = isSaidOf(sheet) ? null : feesIn(sheet);
  if (!fees) return sheet;
  const { headerRow, headings, texts } = datedTable(sheet);
  const { gross, tax, net, isWithVat, isPartlyPaid } = fees;
  const rate = texts.findIndex((text) => matchColumn(text, true) === 'vatRate');
  // "Tahsil edilen" may be printed before it came: its day tells.
  const isReceipt = matchColumn(texts[net] ?? '', true) === 'collected';
  const received = isReceipt ? (headings[net] ?? null) : isPartlyPaid ? 'Tahsil edilen' : 'Net';
  const named = headings.with(tax, 'Stopaj').with(net, received);
  const withNames = (names: Row) => ({ ...sheet, rows: sheet.rows.with(headerRow, names) });
  if (!isWithVat || rate < 0)
    return withNames(named.with(gross, isWithVat ? 'Brüt tutar (KDV dahil)' : 'Brüt tutar'));
  const baseIn = (row: Row) =>
    toMoney(numberIn(row, gross).div(ONE.plus(readRate(row[rate] ?? null).value ?? ZERO)));
  return withColumns(withNames(named.with(gross, '').with(rate, '')), headerRow, [
    { heading: 'Brüt tutar', cellOf: (row) => baseIn(row).toNumber() },
    { heading: 'KDV', cellOf: (row) => numberIn(row, gross).minus(baseIn(row)).toNumber() },
  ]);
}
