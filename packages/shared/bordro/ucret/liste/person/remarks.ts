// What a list says of somebody's month in a remark, "20 Kasım'da başladı" or "5 gün ücretsiz izin", where others have a
// column for it.
import { monthEnd, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../../../text/dates.ts';
import type { Columns } from '../columns/layout.ts';
import { openMarks } from '../sheet/attendance.ts';
import { readAttendance } from '../sheet/presence.ts';

/** Names, addresses and longer remarks needn't be looked at. */
export const LONGEST_REMARK = 60;

export const DAY = /(?<!\d)\d{1,2}([./-])\d{1,2}\1(?:20)?\d\d(?!\d)/g;
const DAY_OF_YEAR = /(?<![\d.,])(\d{1,2})[./](\d{1,2})(?![\d.,/]*\d)/;
const DAY_OF_MONTH = new RegExp(`\\b(\\d{1,2}) (${FOLDED_MONTH_NAMES.join('|')})\\b(?! 20\\d\\d)`);
const DAY_OF_OWN_MONTH = /\bayin (\d{1,2})\b/;

/** The only day in a remark; without a year it is the nearest to the payroll's month. */
export function remarkedDay(text: string, period: string): string | null {
  const remark = text.replace(/\b(20\d\d)-(\d\d)-(\d\d)\b/, '$3.$2.$1');
  const days = remark.match(DAY) ?? [];
  if (days.length) return days.length === 1 ? readDate(days[0] ?? null) : null;
  const words = normalizeImportText(remark);
  const [, dayBefore, monthAfter] = DAY_OF_YEAR.exec(remark) ?? [];
  const [, dayOfMonth, name = ''] = DAY_OF_MONTH.exec(words) ?? [];
  const [, dayOfOwn] = DAY_OF_OWN_MONTH.exec(words) ?? [];
  const day = dayBefore ?? dayOfMonth ?? dayOfOwn;
  if (!day) return readDate(/\d{1,2} \p{L}+ 20\d\d/u.exec(remark)?.[0] ?? null);
  const own = Number(period.slice(5));
  const month = monthAfter ? Number(monthAfter) : name ? FOLDED_MONTH_NAMES.indexOf(name) + 1 : own;
  const year = Number(period.slice(0, 4)) + (month - own > 6 ? -1 : own - month > 6 ? 1 : 0);
  return readDate(`${day}.${month}.${year}`);
}

const COUNT = /\b(\d{1,2}) gun\b/;
const DEGREE = /\b[1-3] derece\b/;
const MISSED = /\b(ucretsiz izin\w*|devamsiz\w*|gelmedi|calismadi|eksik)\b/;
const WORKED = /^(?!.*\b(fazla|mesai)\b).*\b(calisti|calismis|calismistir|calisilan|calisildi)\b/;
/** A remark that may tell of a part of the month. */
const OF_PART =
  /^(?!.*\b(izne|yillik)\b).*(?:\b(yarim|yari) ay\b|\b\d+ gun\b|\d.*\b(giris|girdi|basladi|cikis|cikti|ayrildi)\b|\b(giris|girdi|basladi|cikis|cikti|ayrildi)\b.*\d)/;

/** Days that change nobody's pay of the month. */
const OTHER_DAY =
  /\b(odeme\w*|zam\w*|artis|terfi|yillik|deneme|dogum (tarih|gun)\w*|donem\w*|duzenleme|imza|yururluk|gecerlilik|avans|icra|kidem|belge|muayene|saglik|isg|egitim|vize|ehliyet|kimlik|ruhsat\w*|sertifika\w*)\b/;
/** Whoever has one left, or missed days. */
const REASON = /\b(cikis|ayrilis|fesih|eksik gun)\b.*\b(kod\w*|neden\w*|sebe\w*)$/;
const CONTRACT_END = /\bsozlesme\w* (bitis|bitim|son)\w*|^aski\w*( baslangic\w*)?( tarih\w*)?$/;
const saysNothing = (cell: Cell): boolean =>
  /^([-–]|yok)$/i.test(cellText(cell)) || readNumber(cell).value?.isZero() === true;
const LONGEST_MONTH = 31;
const UNTIL = /\b(bitis|bitim|donus|son)\w*/;
/** On these days the employer pays nothing, or may pay less. */
const WITHOUT_PAY =
  /\b(ucretsiz|is goremezlik|dogum izn\w*|analik|asker\w*|aski\w*|rapor\w*|istirahat|hastalik|vizite\w*|grev|gozalti|(kisa|kismi) calisma|kco)\b/;

/** "05.01-12.01 ücretsiz izin", "01.01.2026-15.01.2026", "12 Ocak'ta askere gitti": a day within the month, but not its ends. */
function namesDayWithin(remark: string, period: string): boolean {
  const words = normalizeImportText(remark);
  // "3/1" is a grade.
  if (/^\d{1,2}\/\d{1,2}$/.test(remark.trim())) return false;
  if (OTHER_DAY.test(words) || /\bizne\b/.test(words) || /\d:\d/.test(remark)) return false;
  const whole = remark.match(DAY)?.map((day) => readDate(day)) ?? [];
  const short = whole.length ? [] : (remark.match(new RegExp(DAY_OF_YEAR, 'g')) ?? []);
  const days = [...whole, ...short.map((day) => remarkedDay(day, period)), remarkedDay(remark, period)];
  return days.some(
    (day) => day && monthOf(day) === period && !['-01', monthEnd(period).slice(-3)].includes(day.slice(-3)),
  );
}

const COUNTS_DAYS = /\b\d+ gun\b|\b(yarim|yari) ay\b/;
/** A column of remarks may tell of one employee's pension, and of another's days of sickness. */
export const tellsOfDays = (cell: Cell): boolean =>
  typeof cell === 'string' &&
  cell.length <= LONGEST_REMARK &&
  (COUNTS_DAYS.test(normalizeImportText(cell)) || (cell.match(DAY)?.length ?? 0) > 1);

/** What of somebody who was taken for a whole month may tell of a part of it; `isRead` are the cells that were read. */
export function mayTellPart(
  titles: readonly Cell[],
  row: Row,
  period: string,
  isRead: (column: number, cell: Cell) => boolean,
): string | null {
  for (const [at, cell] of row.entries()) {
    if (isRead(at, cell) || !cellText(cell)) continue;
    const heading = normalizeImportText(titles[at]);
    const days = [DAY, new RegExp(DAY_OF_YEAR, 'g')].map((name) => cellText(cell).match(name)?.length ?? 0);
    const isRange = Math.max(...days) > 1;
    const day = isRange ? null : readDate(cell);
    const until = readDate(row[at + 1] ?? null);
    const isAway =
      UNTIL.test(normalizeImportText(titles[at + 1])) &&
      day &&
      until &&
      WITHOUT_PAY.test(heading) &&
      monthOf(day) <= period &&
      monthOf(until) >= period;
    const isAmid =
      day && monthOf(day) === period && !['-01', monthEnd(period).slice(-3)].includes(day.slice(-3));
    if (day && day < period && CONTRACT_END.test(heading))
      return `${cellText(titles[at])} ${formatDateTR(day)}`;
    if (REASON.test(heading) && !saysNothing(cell)) return `${cellText(titles[at])} ${cellText(cell)}`;
    if (WITHOUT_PAY.test(heading) && /^(var|evet|x)$/i.test(cellText(cell))) return `${cellText(titles[at])}`;
    const count = readNumber(cell).value?.toNumber() ?? 0;
    const namesDay =
      WITHOUT_PAY.test(heading) || /^(?!.*\bsaat)(ay ici )?(giris|cikis|ayrilis)( gun\w*)?$/.test(heading);
    if (namesDay && Number.isInteger(count) && count > 0 && count <= LONGEST_MONTH)
      return `${cellText(titles[at])} ${count}`;
    if (isAway || (isAmid && !OTHER_DAY.test(heading))) return `${cellText(titles[at])} ${formatDateTR(day)}`;
    if (
      !day &&
      typeof cell === 'string' &&
      cell.length <= LONGEST_REMARK &&
      (OF_PART.test(normalizeImportText(cell)) ||
        ((!OTHER_DAY.test(heading) || isRange) && namesDayWithin(cell, period)))
    )
      return cell;
  }
  return openMarks(row, titles.map(cellText));
}

/** Days without pay of somebody who came or left within the month, and is paid for all between. */
export function mayTellMissed(
  titles: readonly Cell[],
  row: Row,
  isRead: (column: number, cell: Cell) => boolean,
): string | null {
  for (const [at, cell] of row.entries()) {
    if (isRead(at, cell)) continue;
    const count = readNumber(cell).value?.toNumber() ?? 0;
    const isCount = Number.isInteger(count) && count > 0 && count <= LONGEST_MONTH;
    if (isCount && WITHOUT_PAY.test(normalizeImportText(titles[at])))
      return `${cellText(titles[at])} ${count}`;
    if (tellsOfDays(cell) && WITHOUT_PAY.test(normalizeImportText(cell))) return cellText(cell);
  }
  return null;
}

const OF_PAY =
  /\b(net\w*|brut\w*|ele|elin\w*|ucret\w*|maas\w*|bordro\w*|ode(n|m|y)\w*|prim\w*|ikramiye\w*|mesai\w*|zam\w*|fark\w*|yarim|yari|sgdp\w*|emekli\w*|sigorta\w*|kismi|raporlu|ucretsiz|isveren\w*|istisna\w*)\b|\b(diger|baska|iki|ikinci|2|asil|esas) (bir )?(is(?! gun)|isi|isyer\w*|sirket\w*|firma\w*)\b|^(?!.*\b(19|20)\d\d\b)(?!.*\bizne\b).*\b(gir(di|ecek|iyor|is)|basla(di|yacak|yor)|cik(ti|acak|iyor|is)|ayril(di|acak|iyor))\b|\b(?!20\d\d\b)\d{4,}|\d \d{3}\b/;
/** Of a column's folded title. */
export const IS_REMARK = /^(ozel |diger )?(not\w*|aciklama\w*|dusunce\w*|durum|bilgi\w*|diger)$/;

/** What remarks say of somebody's pay, in words that no reader foresees. */
export function remarksOfPay(
  titles: readonly Cell[],
  people: readonly { name: string; row: Row }[],
  isRead: (column: number) => boolean,
): string[] {
  const columns = titles.flatMap((title, column) =>
    !isRead(column) && IS_REMARK.test(normalizeImportText(title)) ? [column] : [],
  );
  const isCounted = titles.some((title) => cellText(title) === REMARKED_DAYS);
  return people.flatMap(({ name, row }) =>
    columns.flatMap((column) => {
      const text = row[column];
      if (isCounted && Object.keys(daysIn(text ?? null)).length) return [];
      return typeof text === 'string' && OF_PAY.test(normalizeImportText(text)) ? [`${name}: ${text}`] : [];
    }),
  );
}

function daysIn(cell: Cell): { worked?: number; missed?: number } {
  if (typeof cell !== 'string' || cell.length > LONGEST_REMARK || !/g[üu]n/i.test(cell)) return {};
  const words = normalizeImportText(cell.replace(DAY, ''));
  const count = Number(COUNT.exec(words)?.[1]);
  if (!count || /\d/.test(words.replace(COUNT, '').replace(DEGREE, ''))) return {};
  if (MISSED.test(words)) return { missed: count };
  return WORKED.test(words) ? { worked: count } : {};
}

/** "Bora Er (emekli)", "Can Ok - 12.01 çıkış"; but "101 - Ayşe Ak" is a number and a name. */
const BESIDE_NAME = /^\d*[\s.-]*\p{L}[^(/*-]*(?: [-–] ?| ?[(/*])\s*(.*?)\)?\s*$/u;

/** What stands beside the names comes as a further column, where all remarks are read. */
export function withRemarksOfNames(rows: readonly Row[], headerRow: number, names: readonly number[]) {
  // "* 15 Ocak'ta ayrıldı" below the list is said of whoever has a star.
  const notes = new Map(
    rows.flatMap((row) => {
      const [only = '', another] = row.map(cellText).filter(Boolean);
      const [, mark, text] = /^\(?(\*+)\)?\s*(\S.*)$/.exec(only) ?? [];
      return mark && text && another === undefined ? [[mark, text] as const] : [];
    }),
  );
  const remarkIn = (row: Row) =>
    names
      .flatMap((column) => {
        const name = cellText(row[column]);
        const [, mark = ''] = /[^(*\s].*?(\*+)\)?$/.exec(name) ?? [];
        return notes.get(mark) ?? BESIDE_NAME.exec(name)?.[1] ?? [];
      })
      .at(-1);
  const remarks = rows.map((row, at) => (at > headerRow ? remarkIn(row) : undefined));
  if (!remarks.some(Boolean)) return rows;
  const width = Math.max(...rows.map(({ length }) => length));
  return rows.map((row, at) => {
    const cell = at === headerRow ? row[names[0] ?? -1] : remarks[at];
    return cell ? [...Array.from({ length: width }, (_, column) => row[column] ?? null), cell] : row;
  });
}

/** No list has a column of this name: whose days only a remark tells stands there with the wage that was agreed. */
export const REMARKED_DAYS = 'Nottaki gün';

/**
 * Gives a list without any column of paid days those that its remarks or its marks of attendance tell. Beside marks a
 * count of workdays or of missing ones tells nobody who came or left within the month.
 */
export function withRemarkedDays(rows: readonly Row[], headerRow: number, columns: Columns): readonly Row[] {
  const { days = -1, missingDays = -1 } = columns;
  const attendance = readAttendance(rows, headerRow);
  if (days >= 0 ? !attendance?.countsWork(days) : missingDays >= 0 && !attendance) return rows;
  const told = rows.map((row, at) => {
    if (at <= headerRow) return null;
    const own = attendance?.days[at] ?? row.map(daysIn).find((one) => Object.keys(one).length);
    const missed = Math.abs(readNumber(row[missingDays] ?? null).value?.toNumber() ?? 0);
    return own?.worked || missed <= (own?.missed ?? 0) ? own : { missed };
  });
  if (!told.some((one) => one && Object.keys(one).length) && days < 0) return rows;
  const width = Math.max(...rows.map(({ length }) => length));
  return rows.map((row, at) => {
    const { worked = null, missed = null } = told[at] ?? {};
    if (at !== headerRow && worked === null && missed === null) return row;
    return [
      ...Array.from({ length: width }, (_, column) =>
        at === headerRow && (column === days || column === missingDays) ? null : (row[column] ?? null),
      ),
      ...(at === headerRow ? [REMARKED_DAYS, 'Eksik gün'] : [worked, missed]),
    ];
  });
}
