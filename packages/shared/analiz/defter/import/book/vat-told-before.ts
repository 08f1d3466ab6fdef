// A practice's program prints what patients paid, and neither its VAT nor its rate. Who has once written them into the list, as
// he is asked to, has told them of the next months' lists, too.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { readRate } from '../headings/cells.ts';
import { headingKey } from '../headings/column-questions.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';

/** What somebody may have written into a list by hand. */
export interface ToldVat {
  /** As `headingKey` has them. */
  headings: string[];
  /** Where its column of rates stands, and the only rate in it. */
  rate: { column: number; percent: number } | null;
}

const WITHIN = / kdv dahil$/;
const isOfRate = (heading: unknown): boolean =>
  matchColumn(normalizeImportText(heading), false) === 'vatRate';

const entriesBelow = (rows: readonly Row[], headerRow: number): Row[] =>
  rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));

/** What a list tells of the VAT in its amounts; none where it says nothing that may lack next month. */
export function toldVatOf(rows: readonly Row[]): ToldVat | null {
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], headingKey);
  const column = headings.findIndex(isOfRate);
  if (headerRow < 0 || column < 0 || !headings.some((heading) => WITHIN.test(heading))) return null;
  const rates = new Set(
    entriesBelow(rows, headerRow).map((row) =>
      readRate(row[column] ?? null)
        .value?.times(100)
        .toNumber(),
    ),
  );
  const [percent] = rates;
  return { headings, rate: rates.size === 1 && percent ? { column, percent } : null };
}

const areEqual = (own: readonly string[], others: readonly string[]): boolean =>
  own.length === others.length && own.every((heading, at) => heading === others[at]);

/** The list with what was written into an earlier one and lacks here, and how to tell it. */
export function withToldVat(
  sheet: SheetData,
  known: readonly ToldVat[],
): { sheet: SheetData; told: string | null } {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const written = rows[headerRow] ?? [];
  const headings = Array.from(written, headingKey);
  const none = { sheet, told: null };
  if (headerRow < 0 || known.some((one) => areEqual(one.headings, headings))) return none;
  const withoutWithin = (all: readonly string[]) => all.map((heading) => heading.replace(WITHIN, ''));
  for (const { headings: before, rate } of known) {
    const isRated = headings.some(isOfRate);
    const column = rate?.column ?? -1;
    const expected = isRated ? before : before.toSpliced(column, 1);
    // Without its rate a list has to say itself that its amounts hold VAT: any list may have a day, a text and an amount.
    const isSame = isRated
      ? areEqual(withoutWithin(expected), withoutWithin(headings))
      : rate !== null && areEqual(expected, headings);
    if (!isSame) continue;
    const lacks = headings.flatMap((heading, at) => (heading === expected[at] ? [] : [at]));
    // Somebody who says “KDV hariç” now has other amounts.
    if (lacks.some((at) => WITHIN.test(headings[at] ?? ''))) continue;
    const named = Array.from(written, (heading, at) =>
      lacks.includes(at) ? `${cellText(heading)} (KDV dahil)` : heading,
    );
    const entries = new Set(entriesBelow(rows, headerRow));
    const rated = (row: Row, at: number): Row => {
      const own = at === headerRow ? named : Array.from({ length: written.length }, (_, cell) => row[cell]);
      if (isRated) return at === headerRow ? named : row;
      const cell = at === headerRow ? 'KDV Oranı' : entries.has(row) ? `%${rate?.percent}` : undefined;
      return at < headerRow ? row : own.toSpliced(column, 0, cell);
    };
    const amounts = named.filter((_, at) => WITHIN.test(expected[at] ?? '')).map(cellText);
    return {
      sheet: { ...sheet, rows: rows.map(rated) },
      told: `Önceki aylardaki gibi “${amounts.join('”, “')}” tutarlarının içinde ${isRated ? 'yazılı oranla' : `%${rate?.percent}`} KDV var sayıldı. Değilse ${isRated ? 'sütunun başlığına “KDV hariç” yazıp' : 'listeye “KDV Oranı” sütunu ekleyip'} dosyayı yeniden seçin.`,
    };
  }
  return none;
}
