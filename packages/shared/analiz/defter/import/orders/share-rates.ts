// "Komisyon %8": what somebody keeps may tell its share of the price in its heading, where others tell their VAT.
import { HUNDRED } from '../../../../money/decimal.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { VAT_RATES_OF_TODAY } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { datedOrMonthlyTable } from '../headings/equations.ts';
import { TOLERATED } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';

const RATE = /\s*\(?\s*(?:%\s?(\d{1,2}(?:[.,]\d+)?)|(\d{1,2}(?:[.,]\d+)?)\s?%)\s*\)?\s*/;
const COMMISSION = /\bkomisyon/;
/** What is kept of a price or comes off it; a partner's share and a tax have readers that need their rate. */
const KEPT =
  /^(?!.*\b(?:kdv|matrah|vergi|stopaj|tevkif)).*\b(?:komisyon|hizmet|aracilik|platform|pos|prim|servis|bahsis|indirim|iskonto)/;

/** Names such a column without its share: the rows prove that it is one, or today no VAT has that rate. */
export function withShareRatesUnnamed(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedOrMonthlyTable(sheet);
  const isShare = (column: number, percent: number) =>
    texts.some(
      (text, whole) =>
        text &&
        whole !== column &&
        below.some((row) => !numberIn(row, column).isZero()) &&
        below.every((row) =>
          numberIn(row, whole).times(percent).div(HUNDRED).minus(numberIn(row, column)).abs().lte(TOLERATED),
        ),
    );
  const named = headings.map((heading, column) => {
    const text = texts[column] ?? '';
    const [, before, after] = RATE.exec(cellText(heading)) ?? [];
    const percent = Number((before ?? after)?.replace(',', '.'));
    const noun = cellText(heading).replace(RATE, ' ').trim();
    const mayBeShare = percent > 0 && noun && KEPT.test(text) && holdsAmounts(below, column);
    const isNoVat = COMMISSION.test(text) && !VAT_RATES_OF_TODAY.includes(percent);
    return mayBeShare && (isNoVat || isShare(column, percent)) ? noun : heading;
  });
  return headerRow < 0 || named.every((heading, column) => heading === headings[column])
    ? sheet
    : { ...sheet, rows: sheet.rows.with(headerRow, named) };
}
