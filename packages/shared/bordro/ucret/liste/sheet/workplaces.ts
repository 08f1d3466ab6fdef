// A workbook may have a sheet for each workplace or department: together they are the company's staff.
import { listeMetni } from '../../../../rapor/degerlendirme/items.ts';
import { hasAmounts, type SheetPart, withJoinedSheet } from '../../../../sheets/best-sheet.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { isTotalRow } from '../../../../sheets/list-total.ts';
import { normalizeText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { foldText } from '../../../../text/folding.ts';
import { plainHeader } from '../columns/headings.ts';
import { type Columns, HEADER_SEARCH_ROWS, layoutOf } from '../columns/layout.ts';
import { isGrossHeading } from '../earnings/gross-headings.ts';
import { monthAlone, monthTitle, otherMonthInTitle } from './month-names.ts';

/** A payroll office's workbook may as well have a sheet for each client: only such names tell one company's staff. */
const OF_ONE_COMPANY =
  /\b(merkez|genel mudurluk|sube|isyeri|fabrika|tesis|atolye|depo|magaza|santiye|ofis|buro|bolum|departman|uretim|imalat|idari|idare|yonetim|muhasebe|finans|satis|pazarlama|lojistik|sevkiyat|bakim|mutfak|servis|(beyaz|mavi) yaka|yeni giren|(hekim|doktor|hemsire|ogretmen|memur|isci|muhendis|teknisyen|operator|sofor|garson|kasiyer)l[ae]r$)/;
/** "Ayrılanlar", "Eski personel": they aren't paid any more. */
const OF_LEAVERS = /\b(ayrilan|cikan|cikis|pasif|eski|arsiv)/;
/** "Merkez Gıda Ltd. Şti." */
const COMPANY = /\b(ltd|limited|sti|sirket|a ?s|anonim|san|tic)\b/;
const SHEETS_SHOWN = 3;

/** "Üretim personeli", "Kadıköy Şubesi": a part of one company's staff. */
export function isWorkplaceName(name: string): boolean {
  const words = normalizeImportText(name);
  return OF_ONE_COMPANY.test(words) && !OF_LEAVERS.test(words) && !COMPANY.test(words);
}

export const nameColumns = ({ name, firstName, surname }: Columns): number[] =>
  name === undefined ? [firstName, surname].filter((column) => column !== undefined) : [name];

const namesOf = (sheets: readonly SheetData[], parts: readonly number[]): string =>
  listeMetni([...new Set(parts.map((part) => sheets[part]?.name ?? ''))], SHEETS_SHOWN);

const NAMES = ['ad soyad', 'soyad ad', 'ad', 'personel'];

/** Lists beside one another as a sheet each, in which every row keeps its place. */
export function besideOneAnother(sheet: SheetData): SheetData[] {
  for (const row of sheet.rows.slice(0, HEADER_SEARCH_ROWS)) {
    const headings = row.map(plainHeader);
    const first = headings.findIndex((heading) => NAMES.includes(heading));
    const starts = headings.flatMap((heading, at) =>
      first >= 0 && heading === headings[first] ? at - first : [],
    );
    const lists = starts.map((start, at) => {
      const own = headings.slice(start, starts[at + 1]);
      return { start, end: start + own.findLastIndex(Boolean) + 1, hasWages: own.some(isGrossHeading) };
    });
    // Beside the wages may stand who is paid a bonus: other people in the same rows.
    const isApart =
      starts.slice(1).every((start) => !headings[start - 1]) && lists.some(({ hasWages }) => hasWages);
    if (lists.length > 1 && (isApart || lists.every(({ hasWages }) => hasWages)))
      return lists.map(({ start, end }) => ({
        ...sheet,
        rows: sheet.rows.map((cells) => cells.slice(start, end)),
      }));
  }
  return [sheet];
}

/** Who stands on a sheet, in folded names. */
function peopleIn(rows: readonly Row[]): string[] {
  const { headerRow, columns } = layoutOf(rows) ?? {};
  const named = columns ? nameColumns(columns) : [];
  if (headerRow === undefined || !named.length) return [];
  return rows.slice(headerRow + 1).flatMap((row) => {
    const person = foldText(named.map((column) => normalizeText(row[column])).join(' ')).trim();
    return person && !isTotalRow(row, person) ? [person] : [];
  });
}

/** Whether the title above a list names the payroll's month, "2026 Ocak" or "Ocak Maaşları"; `null` where it names none. */
export function isTitledOwn(rows: readonly Row[], period: string): boolean | null {
  const titles = rows.slice(0, layoutOf(rows)?.headerRow ?? 0).flat();
  const named = titles.flatMap((cell) => {
    const month = monthAlone(cell);
    return monthTitle(cell, period)?.isOwn ?? (month ? month === Number(period.slice(5)) : []);
  });
  if (named.includes(true)) return true;
  return named.length || otherMonthInTitle(titles, period) ? false : null;
}

/**
 * With one more sheet that has the people of all workplaces. Sheets with the same people are other lists of them. Where a
 * title still names another month, its people tell: one of them on a list of this month makes it that month's list.
 */
export function withAllWorkplaces(sheets: readonly SheetData[], period: string): readonly SheetData[] {
  const seen = new Set<string>();
  const isOfCompany = (name: string) =>
    // Lists beside one another stand on one sheet.
    sheets.filter((sheet) => sheet.name === name).length > 1 || isWorkplaceName(name);
  const present = new Set(
    sheets.flatMap(({ rows }) => (isTitledOwn(rows, period) === false ? [] : peopleIn(rows))),
  );
  const isWorkplace = ({ name, rows, headerRow }: SheetPart): boolean => {
    const { headings = [] } = layoutOf(rows) ?? {};
    const people = peopleIn(rows);
    if (
      !people.length ||
      !isOfCompany(name) ||
      !hasAmounts(rows, headerRow, headings.findIndex(isGrossHeading))
    )
      return false;
    const known = people.filter((person) => seen.has(person));
    const isOther = isTitledOwn(rows, period) === false;
    // Somebody may work in two of them.
    if (
      isOther
        ? known.length || people.some((person) => present.has(person))
        : known.length * 2 > people.length
    )
      return false;
    for (const person of people) seen.add(person);
    return true;
  };
  return withJoinedSheet(sheets, layoutOf, isWorkplace).map((sheet) =>
    sheet.parts ? { ...sheet, name: namesOf(sheets, sheet.parts) } : sheet,
  );
}

/** Where a row of the read sheet stands in the file. */
export function rowNames(
  sheets: readonly SheetData[],
  { rows, parts }: SheetData,
): (index: number) => string {
  if (!parts) return (index) => `${index + 1}. satır`;
  const places = new Map<Row | undefined, string>(
    parts.flatMap((part) => {
      const { name = '', rows: own = [] } = sheets[part] ?? {};
      return own.map((row, at): [Row, string] => [row, `“${name}” ${at + 1}. satır`]);
    }),
  );
  return (index) => places.get(rows[index]) ?? `${index + 1}. satır`;
}

export const joinedNote = ({ name, parts }: SheetData): string[] =>
  parts ? [`“${name}”: bütün listeler birlikte okundu.`] : [];
