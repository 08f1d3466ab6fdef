import { cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { detectHeaderInRow, headingText, type MizanHeader } from './header.ts';

const codesOf = (rows: readonly Row[], column: number): string[] =>
  rows.map((row) => cellText(row[column])).filter((text) => /^\d/.test(text));

/** Where the same headings begin anew; two years of the same accounts have them, too. */
function secondList({ columns: { code }, headings }: MizanHeader, body: readonly Row[]): number | null {
  if (code === undefined) return null;
  const texts = headings.map(headingText);
  const second = texts.indexOf(texts[code] || ' ', code + 1);
  if (second < 0) return null;
  const isSame = texts.slice(code, second).every((text, index) => text === (texts[second + index] ?? ''));
  const first = new Set(codesOf(body, code));
  const others = codesOf(body, second);
  return isSame && others.length && !others.some((own) => first.has(own)) ? second : null;
}

/** A long list may go on beside its first accounts, as columns of a newspaper do. */
export function inOneList(sheet: SheetData, header: MizanHeader): readonly [SheetData, MizanHeader] {
  const body = sheet.rows.slice(header.rowNo);
  const second = secondList(header, body);
  if (second === null) return [sheet, header];
  const before = Array.from({ length: header.columns.code ?? 0 }, () => null);
  const rows = [
    ...sheet.rows.map((row) => row.slice(0, second)),
    ...body.map((row) => [...before, ...row.slice(second)]),
  ];
  const headings = header.headings.slice(0, second);
  return [
    { ...sheet, rows },
    { ...header, headings, columns: detectHeaderInRow(headings) },
  ];
}
