// A garage charges parts and labour: both make the price of a job, whichever of them a list adds up.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { COST_NAMED, numberIn } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { AMOUNT_WITH_VAT, datedHeadingsOf, holdsVat, layoutOf } from '../headings/layout.ts';
import { sumIn, withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf } from '../kinds/vat-remarks.ts';

const PRICED = '(?: (?:tutar|ucret|bedel)i)?$';
const LABOUR = new RegExp(`^iscilik${PRICED}`);
const PARTS = new RegExp(`^(?:(?:yedek )?parca|malzeme)${PRICED}`);
const WHOLE = /^(?:(?:genel|ara) )?toplam(?: tutari?)?$|^tutar$/;
const WHOLE_JOB = 'Mal hizmet tutarı';
const TOTAL = /\btoplam/;
const SETTLED = /^(?:alinan|oden\w+|tahsil\w*|kalan|borc|bakiye)\b/;
/** "Malzeme KDV" */
const OWN_VAT = /^(?!(?:hesaplanan|toplam)\b)[a-z]\w* .*\bkdv(?:si)?(?: tutari)?$/;
const NO_MONEY = /\b(?:no|numarasi|km|kilometre|saat|yil\w*|model\w*|tel\w*|sira|kdv\w*|oran\w*)\b/;

/** Whether its amounts are what parts and labour came to: nobody borrows or gives away that. */
export const areJobs = (headings: Row, { amount = -1 }: BookImportMapping): boolean =>
  [WHOLE_JOB, AMOUNT_WITH_VAT].includes(cellText(headings[amount])) &&
  [LABOUR, PARTS].every((part) => headings.some((heading) => part.test(normalizeImportText(heading))));

/** Adds the price of each job where a list has no other amount but what it cost and how it was settled. */
export function withJobsSummed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const { amount, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const money = headings.flatMap((heading, column) => {
    const text = nounOf(heading);
    return text && !NO_MONEY.test(text) && holdsAmounts(below, column) ? [{ column, text }] : [];
  });
  const parts = money.filter(({ text }) => LABOUR.test(text) || PARTS.test(text));
  const others = money.filter((one) => !parts.includes(one) && !COST_NAMED.test(one.text));
  const hasTotal = others.some(
    ({ column, text }) =>
      WHOLE.test(text) && below.every((row) => numberIn(row, column).gte(sumIn(row, parts) ?? 0)),
  );
  const isJob =
    parts.length === 2 &&
    !headings.some((heading) => OWN_VAT.test(normalizeImportText(heading))) &&
    parts.some(({ text }) => LABOUR.test(text)) &&
    parts.some(({ text }) => PARTS.test(text)) &&
    others.every(({ text }) => WHOLE.test(text) || (hasTotal && SETTLED.test(text)));
  if (amount !== undefined)
    return isJob && below.every((row) => numberIn(row, amount).eq(sumIn(row, parts) ?? 0))
      ? { ...sheet, rows: rows.with(headerRow, headings.with(amount, WHOLE_JOB)) }
      : sheet;
  // A total "KDV dahil" that is no more than both has told that the VAT is in them.
  const isWithVat =
    vat === undefined &&
    vatRate === undefined &&
    (parts.every(({ column }) => holdsVat(headings[column])) ||
      headings.some(
        (heading, column) =>
          holdsVat(heading) && below.every((row) => numberIn(row, column).eq(sumIn(row, parts) ?? 0)),
      ));
  // Beside a single cost the jobs are known to be income; beside several, or what these come to, they have to be named so.
  const costs = money.filter(({ text }) => COST_NAMED.test(text));
  if (isJob && !isWithVat && (costs.length > 1 || costs.some(({ text }) => TOTAL.test(text))))
    return {
      ...sheet,
      rows: rows.with(
        headerRow,
        headings.map((one, column) => {
          if (parts.some((part) => part.column === column)) return `${cellText(one)} geliri`;
          return costs.length === 1 && costs[0]?.column === column ? 'Gider' : one;
        }),
      ),
    };
  const heading = isWithVat ? AMOUNT_WITH_VAT : WHOLE_JOB;
  return isJob
    ? withColumns(sheet, headerRow, [{ heading, cellOf: (row) => sumIn(row, parts)?.toNumber() }])
    : sheet;
}
