// "Satış; Ödenen; Nereye": beside a day's sales stands what went out of them, and where it went.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { TRADE, TURNOVER } from '../kinds/words.ts';

const PAID = /^(?:odenen|odeme|odemeler|verilen|cikan)(?: (?:para|tutar))?$/;
const WHERE = /^(?:nereye|kime|neye)(?: (?:odendi|verildi|gitti|harcandi))?$/;

/** Names both as the costs that they are. A passenger who goes somewhere comes from somewhere. */
export function withPaidWhere(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], cellText);
  const texts = headings.map(normalizeImportText);
  const [paid, where] = [PAID, WHERE].map((name) => texts.findIndex((text) => name.test(text)));
  const isOfSales = texts.some((text) => TRADE.test(text) || TURNOVER.test(text));
  if (!isOfSales || paid === undefined || where === undefined || paid < 0 || where < 0) return sheet;
  if (texts.some((text) => /^(?:nereden|kimden)\b/.test(text))) return sheet;
  const named = headings.with(paid, 'Gider').with(where, 'Gider açıklaması');
  return { ...sheet, rows: rows.with(headerRow, named) };
}
