// "İçki (%20)" beside "Yemek (KDV %10 dahil)" says the same in short.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { BOOK_IMPORT_DETECTION, detectBookImportLayout } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { rateToldIn } from './vat-headings.ts';

const BARE_RATE = /(?<=\p{L}.*)\s*\(?\s*(?:%\s?(\d{1,2})|(\d{1,2})\s?%)\s*\)?(?=\s*(?:\u202f|$))/u;
const OF_TAX = /\b(?:kdv|matrah\w*|vergi\w*|stopaj|tevkifat)\b/;

function bareRateIn(cell: Cell): number | null {
  const [, before, after] = BARE_RATE.exec(cellText(cell)) ?? [];
  const percent = Number(before ?? after);
  return VAT_RATES.includes(percent) && !OF_TAX.test(normalizeImportText(cell)) ? percent : null;
}

/** The list with other names for the columns that tell their rate so; itself where another column tells of the VAT. */
function renamed(
  sheet: SheetData,
  remarkOf: (percent: number, told: readonly { isWithin: boolean }[]) => string | null,
): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => row.some((cell = null) => bareRateIn(cell) !== null));
  const headings = Array.from(rows[headerRow] ?? []);
  const told = headings.flatMap((heading = null) => rateToldIn(heading) ?? []);
  const isTaxBeside = headings.some(
    (heading = null) => !rateToldIn(heading) && OF_TAX.test(normalizeImportText(heading)),
  );
  if (!headings.length || isTaxBeside) return sheet;
  const below = rows.slice(headerRow + 1);
  const spelt = headings.map((heading = null, column) => {
    const percent = holdsAmounts(below, column) ? bareRateIn(heading) : null;
    const remark = percent === null ? null : remarkOf(percent, told);
    return remark === null ? heading : cellText(heading).replace(BARE_RATE, remark);
  });
  return { ...sheet, rows: rows.with(headerRow, spelt) };
}

export const withBareRatesSpelt = (sheet: SheetData): SheetData =>
  renamed(sheet, (percent, [first, ...others]) =>
    first && others.every(({ isWithin }) => isWithin === first.isWithin)
      ? ` (KDV %${percent} ${first.isWithin ? 'dahil' : 'hariç'})`
      : null,
  );

/** "Yemek (%10)" and "İçki (%20)" are no headings of a list that any reader knows: read as "Yemek" and "İçki", it has some. */
export function withHeadingsFound(
  given: readonly SheetData[],
  read: (sheets: readonly SheetData[]) => readonly SheetData[],
): readonly SheetData[] {
  const prepared = read(given);
  if (prepared.some(({ rows }) => detectBookImportLayout(rows))) return prepared;
  const bare = given.map((sheet) => renamed(sheet, () => ''));
  return bare.some((sheet, at) => sheet !== given[at]) ? read(bare) : prepared;
}
