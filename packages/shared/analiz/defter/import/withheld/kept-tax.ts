// “Kesinti” of a fee, a royalty or a rent may be the tax that its payer withheld, his commission or both: its share tells which.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { numberIn } from '../kinds/kind-column.ts';
import { payoutIn } from '../orders/taken-off.ts';
import { payrollIn } from '../payroll/payroll-list.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

/** Says that something was kept back, and not what. */
export const KEPT = /^(?:(?:toplam|yapilan) )?kesinti(?:ler|si|leri)?(?: (?:tutar|toplam)i?)?$/;
/** From them a firm withholds the tax, whatever books their earner keeps (GVK md. 94). */
const BEARS_TAX = /\b(?:telif|kira|vekalet|honorer|serbest meslek|makbuz)/;
/** As many call the income tax that was withheld from their fees, too; of an invoice's VAT a buyer never withholds all. */
const WITHHELD = /^(?:toplam )?tevkifat(?: tutari)?$/;
const ROUNDED = 0.05;

const isShareOf = (all: Decimal, tax: Decimal): boolean =>
  WITHHELD_SHARES.some((share) => all.times(share).minus(tax).abs().lt(ROUNDED));

/** Names "Tevkifat" of who lives of fees as his income tax where it is the law's share of each fee (GVK md. 94). */
export function withFeesTaxNamed(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = Array.from(sheet.rows[headerRow] ?? []);
  const withheld = headings.findIndex((heading) => WITHHELD.test(normalizeImportText(heading)));
  if (headerRow < 0 || withheld < 0) return sheet;
  const taxed = sheet.rows.slice(headerRow + 1).filter((row) => numberIn(row[withheld])?.gt(0));
  const isFee = (heading: Cell, column: number) =>
    !/\bkdv\b/.test(normalizeImportText(heading)) &&
    taxed.every((row) => isShareOf(numberIn(row[column]) ?? ZERO, numberIn(row[withheld]) ?? ZERO));
  if (taxed.length === 0 || !headings.some(isFee)) return sheet;
  return { ...sheet, rows: sheet.rows.with(headerRow, headings.with(withheld, 'Stopaj')) };
}

/** Names it as the tax where it is the law's share of each amount, and as what is left what was paid of it: no cost. */
export function withKeptTaxNamed(sheet: SheetData, livesOfFees = false): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const told = texts.findIndex((text) => matchColumn(text, true) === 'withholding');
  const kept = told < 0 ? texts.findIndex((text) => KEPT.test(text)) : told;
  if (headerRow < 0 || kept < 0) return sheet;
  const { whole = -1, paid = -1, parts = [] } = payoutIn(rows, headerRow, 1) ?? {};
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const isShare = below.every((row) => {
    const [all, tax] = [numberIn(row[whole]), numberIn(row[kept])];
    return !all || !tax || isShareOf(all, tax);
  });
  const isTax = told >= 0 || (isShare && (livesOfFees || texts.some((text) => BEARS_TAX.test(text))));
  if (!parts.includes(kept) || !isTax || payrollIn(rows)) return sheet;
  const named = told < 0 ? headings.with(kept, 'Stopaj') : headings;
  return {
    ...sheet,
    rows: rows.with(headerRow, texts[paid] === 'odenen' ? named.with(paid, 'Net Ödenen') : named),
  };
}
