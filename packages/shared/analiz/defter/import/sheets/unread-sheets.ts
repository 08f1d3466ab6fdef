// Money on the other sheets of a workbook is never silent: whoever loads one of them is asked about the rest, and finds the next.
import { monthEnd, monthOf } from '../../../../dates/months.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { JOINED_SHEETS, namesSummary, unreadSheets } from '../../../../sheets/best-sheet.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { MONTH_NAMES } from '../../../../text/dates.ts';
import { monthOfFile } from '../days/month-of-sheet.ts';
import {
  type ColumnAnswer,
  type ColumnQuestion,
  columnQuestion,
  isOneColumn,
} from '../headings/column-questions.ts';
import { detectBookImportLayout, matchColumn } from '../headings/layout.ts';
import { MEMBER_NAMED } from '../owed/dues-owed.ts';
import { PERSON } from '../payroll/words.ts';
import { COUNTED } from '../vat/own-vats.ts';

/** On a sheet without days nobody can tell when its money moved. */
interface SheetMoney {
  day: string | null;
  minor: number;
}
type IsNew = (day: string | null, minor: number) => boolean;

const NO_MONEY = /^(?:gun|ay|yil|tarih)$|\b(?:gun|saat|oran|kod)\w*\b/;
const SETTING = /^(?:ay|yil|donem)$|\borani?$/;
const isMoney = (heading: string): boolean =>
  !COUNTED.test(heading) &&
  !NO_MONEY.test(heading) &&
  !MEMBER_NAMED.test(heading) &&
  !['documentNo', 'vatRate'].includes(matchColumn(heading, true) ?? '');

/** Also where no heading is known: what stands below a text that counts or numbers nothing. */
function moneyOn(rows: readonly Row[]): SheetMoney[] {
  const { headerRow = -1, mapping = {} } = detectBookImportLayout(rows) ?? {};
  const { date = -1, amount, expenseAmount } = mapping;
  const sides = [amount, expenseAmount].filter((column) => column !== undefined);
  const above: string[] = [];
  const money = rows.slice(Math.max(headerRow, 0)).flatMap((row) => {
    const isOther = row.some((cell) => namesTotal(cell) || SETTING.test(normalizeImportText(cell)));
    const day = readDate(row[date] ?? null);
    return Array.from(row).flatMap((cell = null, column) => {
      const text = cellText(cell);
      const { value } = readNumber(cell);
      if (!value && /\p{L}/u.test(text)) above[column] = normalizeImportText(text);
      // "01" is a code, and eleven digits are somebody's number.
      if (!value || value.isZero() || isOther || /^0\d+$|^\d{10,}$/.test(text)) return [];
      const isOfList = sides.length
        ? sides.includes(column)
        : column !== date && isMoney(above[column] ?? '');
      return isOfList ? [{ day, minor: decimalToMinor(value.abs()) }] : [];
    });
  });
  const dated = money.filter(({ day }) => day);
  return dated.length ? dated : money;
}

/** A workbook's month, told by its name or by all of its days: "Ekim 2026". */
export function monthOfWorkbook(fileName: string, sheets: readonly SheetData[]): string | null {
  const months = sheets.flatMap(({ rows }) => moneyOn(rows).flatMap(({ day }) => (day ? monthOf(day) : [])));
  const [month, another] = new Set(months);
  const [year, number] = month?.split('-') ?? [];
  return monthOfFile(fileName) ?? (another || !month ? null : `${MONTH_NAMES[Number(number) - 1]} ${year}`);
}

/** What the columns of a sheet come to, and each of its amounts. */
function sumsOn({ rows }: SheetData): { sums: number[]; amounts: number[] } {
  const sums: number[] = [];
  const amounts = rows.flatMap((row) =>
    Array.from(row).flatMap((cell = null, column) => {
      const { value } = readNumber(cell);
      const minor = value ? decimalToMinor(value.abs()) : 0;
      if (minor && !row.some(namesTotal)) sums[column] = (sums[column] ?? 0) + minor;
      return minor || [];
    }),
  );
  return { sums: sums.filter(Boolean), amounts };
}

/** "Özet" has the sums of the other sheets; a payroll that is called so stands on its own. */
function isSummary(sheet: SheetData, sheets: readonly SheetData[]): boolean {
  if (!namesSummary(sheet)) return false;
  const others = new Set(
    sheets.flatMap((other) => (other === sheet || other.parts ? [] : sumsOn(other).sums)),
  );
  return Object.values(sumsOn(sheet)).some((own) => own.some((minor) => others.has(minor)));
}

const holdsNew = (sheet: SheetData, sheets: readonly SheetData[], isNew: IsNew): boolean =>
  moneyOn(sheet.rows).some(({ day, minor }) => isNew(day, minor)) && !isSummary(sheet, sheets);

const ASKED = 'Yalnız seçilen sayfa okundu; dosyada deftere girmemiş başka para da var: {sütunlar}.';
const headingOf = (name: string): string => `“${name}” sayfası`;

const isUndated = ({ rows }: SheetData): boolean => moneyOn(rows).every(({ day }) => !day);
/** Also where its workbook's month gave it its days. */
const isOfWholeMonths = ({ rows }: SheetData): boolean =>
  moneyOn(rows).every(({ day }) => !day || day === monthEnd(monthOf(day)));

/** Whom a list without days names beside its money; below a heading of his own "Ayşe" is somebody, too. */
const peopleOn = ({ rows }: SheetData): string[] => {
  const headings = rows[detectBookImportLayout(rows)?.headerRow ?? -1] ?? [];
  const column = headings.findIndex((cell) => PERSON.test(normalizeImportText(cell)));
  return rows.flatMap((row) => {
    const [name] = [row[column], ...row].filter(
      (cell, at) => (at === 0 ? /\p{L}/u : /\p{L} \p{L}/u).test(cellText(cell)) && !headings.includes(cell),
    );
    const hasMoney = row.some((cell) => readNumber(cell).value?.gt(0));
    return name && hasMoney && !row.some(namesTotal) ? [normalizeImportText(name)] : [];
  });
};

const headingsIn = ({ rows }: SheetData): string =>
  String(rows[detectBookImportLayout(rows)?.headerRow ?? -1]?.map(normalizeImportText));

export const personOf = (day: string, name: string | null | undefined): string =>
  `${monthOf(day)} ${normalizeImportText(name)}`;

/**
 * Two shops' workers may earn the same: whoever has one of their lists in the book, and others' names on a sheet of that month,
 * has other money there.
 */
export function otherPeopleReader(
  inBook: readonly SheetData[],
  people: ReadonlySet<string>,
): (sheet: SheetData) => boolean {
  const namesOn = (sheet: SheetData) => {
    const [day] = datedMoneyOn(sheet);
    return day && isOfWholeMonths(sheet) ? peopleOn(sheet).map((name) => personOf(day.day, name)) : [];
  };
  const isKnown = inBook.some((sheet) => namesOn(sheet).some((name) => people.has(name)));
  return (sheet) => isKnown && namesOn(sheet).some((name) => !people.has(name));
}

interface KnownOfSheets {
  /** Whom the book names in each month, as `personOf` tells them. */
  people: ReadonlySet<string>;
  fileName: string;
  answers: readonly ColumnAnswer[];
  /** What was typed by hand in the list's months, and before them. */
  typed: ReadonlySet<number>;
  typedBefore: ReadonlySet<number>;
}

/** Whether most rows of a sheet are in the book by hand: fixed costs and wages are the same each month. */
function isTyped({ rows }: SheetData, typed: ReadonlySet<number>): boolean {
  const amounts = rows
    .map((row) => row.flatMap((cell) => readNumber(cell).value ?? []).map((one) => decimalToMinor(one.abs())))
    .filter((row) => row.length);
  return amounts.filter((row) => row.some((minor) => typed.has(minor))).length * 2 > amounts.length;
}

/** Asks about sheets that weren't read though they hold money: a warning would let a building's costs get lost. */
export function unreadQuestion(
  sheets: readonly SheetData[],
  read: number,
  isNew: IsNew,
  { fileName, answers, people, typed, typedBefore }: KnownOfSheets,
): ColumnQuestion[] {
  const own = sheets.slice(read, read + 1);
  // The list of another shop or kind of cost; payments of what was read have other columns.
  const isAlike = (sheet: SheetData) => own.some((one) => headingsIn(one) === headingsIn(sheet));
  const areOthers = otherPeopleReader(own, people);
  const unread = unreadSheets(sheets, read).filter(
    (sheet) =>
      areOthers(sheet) ||
      (holdsNew(sheet, sheets, isNew) && !(isOfWholeMonths(sheet) && isTyped(sheet, typed))),
  );
  const isLeftOut = (sheet: SheetData) =>
    !isAlike(sheet) &&
    !isTyped(sheet, typedBefore) &&
    answers.some(({ asked, heading }) => asked === ASKED && isOneColumn(heading, headingOf(sheet.name)));
  const areOffered = sheets.some(({ parts }) => parts?.includes(read));
  return [...Map.groupBy(unread, isLeftOut).values()].map((some) => {
    const lacksMonth = some.some(isUndated) && !monthOfWorkbook(fileName, sheets);
    const question = columnQuestion(
      ASKED,
      some.map(({ name }) => ({ heading: headingOf(name) })),
      [
        areOffered
          ? `O da bu defterinse Geri’ye basıp “${JOINED_SHEETS}” sayfasını seçin.`
          : 'O da bu defterinse bunu ekledikten sonra dosyayı yeniden seçip o sayfayı da ekleyin.',
        ...(lacksMonth ? ['Tarihi olmayan sayfanın başına önce ayını yazın (“Ekim 2026”).'] : []),
        'Aynı paranın borcu, ödemesi ya da özetiyse gerekmez.',
      ].join(' '),
    );
    return { ...question, isOfMonth: !some.every(isLeftOut) };
  });
}

/** Who loads a sheet after all doesn't leave it out: the next month asks about it again. */
export const withoutLoaded = (answers: readonly ColumnAnswer[], loaded: readonly string[]): ColumnAnswer[] =>
  answers.filter(
    ({ asked, heading }) => asked !== ASKED || !loaded.some((name) => isOneColumn(heading, headingOf(name))),
  );

/** What a sheet tells of single days. */
export const datedMoneyOn = ({ rows }: SheetData): { day: string; minor: number }[] =>
  moneyOn(rows).flatMap(({ day, minor }) => (day ? { day, minor } : []));

/**
 * A file that is picked again for its other sheets: those that the book has are empty, as long as another holds new money. Of a
 * corrected sheet only some is new.
 */
export function withoutRead(
  sheets: readonly SheetData[],
  isNew: IsNew,
  areOthers: (sheet: SheetData) => boolean,
  least: 'most' | 'some' = 'most',
): readonly SheetData[] {
  const areOpen = sheets.map((sheet) => {
    const money = datedMoneyOn(sheet);
    const added = money.filter(({ day, minor }) => isNew(day, minor)).length;
    const isOpen = areOthers(sheet) || (least === 'some' ? added > 0 : added * 2 > money.length);
    return isOpen && !isSummary(sheet, sheets);
  });
  return areOpen.some(Boolean)
    ? sheets.map((sheet, at) => (areOpen[at] ? sheet : { ...sheet, rows: [] }))
    : sheets;
}
