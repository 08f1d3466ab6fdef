// An invoice has a sender and a buyer; the one who isn't the book's owner is whom its entry names.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { datedHeadingsOf, layoutOf } from '../headings/layout.ts';

const PARTY =
  /^(?:fatura(?:yi)? )?(?:gonder(?:ici|en)|duzenleyen|kesen|alici)(?: (?:firma|kisi|kurum|mukellef|adi?|soyadi?|ismi|unvani?|ve|veya))*$/;

/** Who has something built, and what; over amounts they are an employer's shares and what a project came to. */
const OF_WORK = [
  ['counterparty', /^(?:isveren|is sahibi)(?: (?:adi?|unvani?))?$/, 'Müşteri'],
  ['description', /^(?:proje|is|isin)(?: (?:adi|konusu))?$/, 'Açıklama'],
] as const;

/** An architect's "İşveren" and "Proje" say whom and what an entry is for (VUK md. 210). */
export function withWorkNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const { mapping } = layoutOf(headings, headerRow);
  const isText = (column: number) =>
    rows.slice(headerRow + 1).every((row) => !cellText(row[column]) || /\p{L}/u.test(cellText(row[column])));
  for (const [field, pattern, name] of OF_WORK) {
    const column = headings.findIndex((heading) => pattern.test(normalizeImportText(heading)));
    if (column >= 0 && mapping[field] === undefined && isText(column)) headings[column] = name;
  }
  return headings.some((heading, column) => heading !== rows[headerRow]?.[column])
    ? { ...sheet, rows: rows.with(headerRow, headings) }
    : sheet;
}

/** Names a column "Unvan" that tells the other party, where no other does or that one has the owner in each row. */
export function withOtherParty(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  // Between a buyer and a seller stands their agent.
  if (!texts.some((text) => PARTY.test(text)) || texts.includes('satici')) return sheet;
  const namesIn = (column: number) =>
    new Set(
      rows
        .slice(headerRow + 1)
        .flatMap((row) => normalizeImportText(row[column]) || [])
        .filter((name) => /[a-z]/.test(name)),
    ).size;
  const told = layoutOf(headings, headerRow).mapping.counterparty;
  const [first, second] = [...texts.keys()]
    .filter((column) => column !== told && PARTY.test(texts[column] ?? '') && namesIn(column) > 0)
    .sort((a, b) => namesIn(b) - namesIn(a));
  if (first === undefined) return sheet;
  const others = [told, second].flatMap((column) => column ?? []);
  // Of a single invoice nothing tells whose it is.
  if (others.some((column) => namesIn(column) >= namesIn(first))) return sheet;
  const named = headings.map((heading, column) => {
    if (column === first) return 'Unvan';
    return others.includes(column) && cellText(heading) ? '' : heading;
  });
  return { ...sheet, rows: rows.with(headerRow, named) };
}
