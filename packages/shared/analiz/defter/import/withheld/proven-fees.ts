// Of a fee its payer withholds the tax and adds the VAT: net = gross − tax + VAT in each row, whatever the columns are called.
import { type Decimal, ONE, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { kindNamed, numberIn, readRate } from '../headings/cells.ts';
import { headingsRowOf } from '../headings/column-questions.ts';
import type { BookImportColumn } from '../headings/columns.ts';
import { datedTable } from '../headings/equations.ts';
import { holdsVat, matchColumn } from '../headings/layout.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { isPayroll } from '../payroll/payroll-list.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

const [GROSS, TAX] = ['Brüt tutar', 'Stopaj'] as const;

interface Fees {
  gross: number;
  tax: number;
  net: number;
  /** Whether the gross has its VAT in it. */
  isWithVat: boolean;
  /** The rate of that VAT: the tax is a share of the rest. */
  rate: number | undefined;
  /** Some of it hasn't come yet. */
  isPartlyPaid: boolean;
}

/** What others keep of a fee, or what it cost, may be a fifth of it, too. */
const NO_TAX =
  /\b(?:platform|site|uygulama|portal|banka|pos|komisyon|payi?|masraf|indirim|iskonto|avans|kapora|pesinat|kalan|bakiye|borc|oden|yol|malzeme)/;
const TAX_NAMED = /\b(?:kes|vergi|gv\b)/;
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
  const rate = vat < 0 ? VAT_RATES.find(isTax) : undefined;
  // "Tutar" and its "Vergi" make "Toplam": as much as the VAT it is that, unless its name says otherwise.
  const isItsVat =
    rate !== undefined &&
    fields[tax] !== 'withholding' &&
    !/\bkes/.test(texts[tax] ?? '') &&
    !NET.test(texts[net] ?? '') &&
    taxed.every((row) => isVatInLira(of(row, tax), of(row, net), [rate * 100]));
  const isVat = fees.every((row) => of(row, vat).isZero() || isVatInLira(of(row, vat), of(row, gross)));
  // An assistant or a clinic may get a fifth as well, and cards may have paid it: without a VAT only words tell a tax.
  const isTold = fields[tax] === 'withholding' || TAX_NAMED.test(texts[tax] ?? '');
  const isPartlyPaid = !NET.test(texts[net] ?? '') && proving.length < fees.length;
  const isProven =
    (vat >= 0 || rate !== undefined || isTold) &&
    (rate !== undefined || isTax(0)) &&
    isVat &&
    !isItsVat &&
    proving.length > 1 &&
    proving.length * 2 > paid.length;
  return isProven && (isPartlyPaid || proving.length === paid.length)
    ? { gross, tax, net, isWithVat: rate !== undefined || holdsVat(headings[gross]), rate, isPartlyPaid }
    : null;
}

/** "Teslim" and "İş bitimi" become days only later. */
function tableOf(sheet: SheetData): ReturnType<typeof datedTable> {
  const table = datedTable(sheet);
  if (table.headerRow >= 0) return table;
  const headerRow = headingsRowOf(sheet.rows);
  const headings = Array.from(sheet.rows[headerRow] ?? []);
  const below = sheet.rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  return { headerRow, headings, texts: headings.map(normalizeImportText), below, day: -1 };
}

function feesIn(sheet: SheetData): Fees | null {
  const dated = tableOf(sheet);
  const { texts, below } = dated;
  const [ofRate, another] = rateColumns(dated.headings).filter(({ what }) => what === 'vat');
  // "KDV (%20)"
  const fields = texts.map((text, column) =>
    column === ofRate?.column && !another ? 'vat' : matchColumn(text, true),
  );
  const open = [...texts.keys()].filter(
    (column) =>
      texts[column] &&
      !['vat', 'vatWithheld', 'vatRate'].includes(fields[column] ?? '') &&
      holdsAmounts(below, column),
  );
  if (dated.headerRow < 0 || open.length < 3 || isPayroll(sheet.rows)) return null;
  const mayBeTax = (column: number) => {
    const text = texts[column] ?? '';
    return (
      fields[column] === 'withholding' || !(NO_TAX.test(text) || /\bkdv\b/.test(text) || kindNamed(text))
    );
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
  const { headerRow, headings, texts } = tableOf(sheet);
  const { gross, tax, net, isWithVat, rate: proven, isPartlyPaid } = fees;
  const isNamed = cellText(headings[gross]).startsWith(GROSS) && headings[tax] === TAX;
  if (isNamed) return sheet;
  const rate = texts.findIndex((text) => matchColumn(text, true) === 'vatRate');
  // "Tahsil edilen" may be printed before it came: its day tells.
  const isReceipt = matchColumn(texts[net] ?? '', true) === 'collected';
  const received = isReceipt ? (headings[net] ?? null) : isPartlyPaid ? 'Tahsil edilen' : 'Net';
  const named = headings.with(tax, TAX).with(net, received);
  const withNames = (names: Row) => ({ ...sheet, rows: sheet.rows.with(headerRow, names) });
  const told = holdsVat(headings[gross]) ? proven : undefined;
  if (!isWithVat || (rate < 0 && told === undefined))
    return withNames(named.with(gross, isWithVat ? `${GROSS} (KDV dahil)` : GROSS));
  const baseIn = (row: Row) =>
    toMoney(numberIn(row, gross).div(ONE.plus(readRate(row[rate] ?? null).value ?? told ?? ZERO)));
  const bare = named.with(gross, '');
  return withColumns(withNames(rate < 0 ? bare : bare.with(rate, '')), headerRow, [
    { heading: GROSS, cellOf: (row) => baseIn(row).toNumber() },
    { heading: 'KDV', cellOf: (row) => numberIn(row, gross).minus(baseIn(row)).toNumber() },
  ]);
}
