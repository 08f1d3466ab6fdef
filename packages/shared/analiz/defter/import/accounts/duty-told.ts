// Banks may name whom a duty was paid to in a column of its own: "SGK" beside "PRİM 10/2026", "Vergi" beside a tax's code.
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { isOfMoney } from './carried-rows.ts';

const TEXT = /^(?:islem )?aciklama(?:si|lar)?$/;
const WHAT = /^(?:islem|hareket)(?: (?:adi|tipi|turu))?$|^etiket$/;

/** Adds the duty to the text that doesn't name it. */
export function withDutyTold(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const [text = -1, what = -1] = [TEXT, WHAT].map((name) =>
    headings.findIndex((heading) => name.test(normalizeImportText(heading))),
  );
  if (text < 0 || what < 0 || !isOfMoney(headings)) return sheet;
  const namesMore = (duty: Cell = null, told: Cell = null) => {
    const known = taxesNamedIn(cellText(told));
    const isTax = known.size === 0 && /\bvergi/.test(normalizeImportText(duty));
    return isTax || [...taxesNamedIn(cellText(duty))].some((one) => !known.has(one));
  };
  const told = (row: Row, at: number): Row =>
    at > headerRow && cellText(row[text]) && namesMore(row[what], row[text])
      ? row.with(text, `${cellText(row[what])} ${cellText(row[text])}`)
      : row;
  return { ...sheet, rows: rows.map(told) };
}
