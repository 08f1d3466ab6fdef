// A workbook with a sheet for each month may name it there alone: over the days 1 to 31, or over rows without a day.
import { monthEnd, monthOf } from '../../../../dates/months.ts';
import { isOfMonth } from '../../../../sheets/best-sheet.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES, formatMonth } from '../../../../text/dates.ts';
import { foldChars } from '../../../../text/folding.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, detectBookImportLayout, layoutOf, matchColumn } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { OF_MONTH, WORKER } from '../kinds/words.ts';
import { MEMBER_NAMED } from '../owed/dues-owed.ts';
import { arePaidForMonth } from '../payroll/payroll-list.ts';
import { PERSON, spelt } from '../payroll/words.ts';
import { monthColumns } from './month-columns.ts';
import { isNamedEntry, monthsEnd, ofYear } from './month-ends.ts';
import { areRegistrations } from './registration-days.ts';

const LIST_WORD =
  '(?:ve|aylik|gunluk|gelir|gider|kasa|satis|hasilat|ciro|hesap|liste|tablo|defter|ozet|cizelge|aidat|kira|borc|odeme|tahsilat|tahakkuk|bordro|ucret|maas|personel|puantaj)\\w*';
/** "OCAK 2026", "Ocak ayı gelir gider tablosu"; not "Eylül Market kasası". */
const TITLE = new RegExp(
  `^((?:20\\d\\d )?(?:${FOLDED_MONTH_NAMES.join('|')}))(?: ayi)?( 20\\d\\d)?(?: ${LIST_WORD})*$`,
);

const MONTHS = FOLDED_MONTH_NAMES.join('|');
/** Beside its year a month is no name of a firm; behind a number it is that of a day. */
const WITHIN = new RegExp(
  `(?<!\\d )\\b(?:(?:${MONTHS})(?: ayi)? 20\\d\\d|20\\d\\d (?:yili )?(?:${MONTHS}))\\b`,
  'g',
);
/** Titles whose numbers are a month; elsewhere "10/2026" may be that of a paper. */
const OF_PERIOD =
  /\b(?:(?:donem|bordro|puantaj|icmal|aidat|kira|ucret|maas|liste|cetvel|tablo)\w*|ay(?:i|lik)?)\b/;
const NUMBERED =
  /(?<!\d |\b(?:no|sayi|karar) )\b(?:(0?[1-9]|1[0-2]) (20\d\d)|(20\d\d) (0?[1-9]|1[0-2]))\b(?! \d| sayili)/g;
/** When the list was made, beside whose it is. */
const MADE_ON = /\b(?:duzenle\w*|basim|yazdir\w*|rapor|cikti) tarihi \d{1,2} \d{1,2} 20\d\d\b/g;
const DAYS = /\b(?:\d{1,2} \d{1,2} 20\d\d|20\d\d \d\d \d\d)\b/g;
const ONE_MONTH = new RegExp(`\\b(?:${MONTHS})\\b`, 'g');
/** Until when to pay, when the list was made, and what nobody has paid. */
const NOT_OF_LIST =
  /\b(?:son odeme|vade|itibar\w*|duzenle\w*|rapor tarihi|basim|yazdir\w*|kurulus|stok|envanter|sayim\w*|fiyat|mizan\w*|siparis\w*|teklif\w*|butce\w*|hedef\w*|tahmin\w*|plan\w*)\b/;

const monthWritten = (year: string, month: string): string =>
  `${FOLDED_MONTH_NAMES[Number(month) - 1]} ${year}`;

/** "BORDRO DÖNEMİ: 10/2026", "Yıl: 2026 Ay: 10", "01.10.2026 - 31.10.2026" */
function monthsNumbered(title: string): string[] {
  const days = (title.match(DAYS) ?? []).flatMap((day) => readDate(day.replaceAll(' ', '-')) ?? []);
  const [from, to, another] = days;
  // A workbook makes a day of "10/2026".
  const isWhole = to ? to === monthEnd(monthOf(from ?? to)) : /\bdonem\w* (?:0?1 \d|20)/.test(title);
  if (from?.endsWith('-01') && isWhole && !another) return [monthWritten(from.slice(0, 4), from.slice(5, 7))];
  if (!OF_PERIOD.test(title)) return [];
  const numbers = title.replace(/\b(?:yil|ay)i? /g, '').matchAll(NUMBERED);
  return Array.from(numbers, ([, month = '', year = '', yearBefore = year, monthBehind = month]) =>
    monthWritten(yearBefore, monthBehind),
  );
}

/** "GÜL APARTMANI EKİM 2026 AİDAT LİSTESİ", "Dönem: Ekim 2026"; "Ocak - Ekim 2026" are several. */
function monthWithin(title: string): string[] {
  const [found, another] = title.match(WITHIN) ?? monthsNumbered(title);
  const isOne = new Set(title.match(ONE_MONTH)).size < 2 && !another;
  return found && isOne && !NOT_OF_LIST.test(title) ? [found.replace(/ (?:ayi|yili)(?= )/, '')] : [];
}

const OF_LIST = new RegExp(`^${LIST_WORD}$`);
const BEFORE_MONTH = new RegExp(`^(?:${LIST_WORD} )+`);

/** These are names of people and firms as well: "Ekim Market", "Ahmet Ocak". */
const MAYBE_NAME = /^(?:ocak|nisan|eylul|ekim|kasim)$/;
const OF_FILE =
  /^(?:\d+|calisan\w*|isci\w*|eleman\w*|usta\w*|para\w*|s[gs]k|prim\w*|sigorta\w*|banka\w*|nakit|elden|haftalik|yeni|son|duzeltilmis|kopya|v\d)$/;
const OF_PAPER = /\b(?:fatura|makbuz|dekont|belge|karar|no|sayi)\b/;

/** "şubat işçi paraları", "Ada Fırın şubat", "Ada Fırın 02.2026": of a file's name a month is what tells when its rows are of. */
function monthAmongOthers(text: string): string | null {
  const [numbered, another] = OF_PAPER.test(text) || text.search(DAYS) >= 0 ? [] : text.matchAll(NUMBERED);
  if (numbered && !another) {
    const [, month = '', year = '', yearBefore = year, monthBehind = month] = numbered;
    return monthWritten(yearBefore, monthBehind);
  }
  const words = text.split(' ');
  const [at = -1, second] = words.flatMap((word, index) => (FOLDED_MONTH_NAMES.includes(word) ? index : []));
  const month = words[at] ?? '';
  // "30 Ağustos" is a day, or a street.
  if (at < 0 || second !== undefined || /^\d{1,2}$/.test(words[at - 1] ?? '')) return null;
  const isOrdinary = (word: string) => word === month || OF_FILE.test(word) || OF_LIST.test(word);
  return !MAYBE_NAME.test(month) || words.every(isOrdinary) ? month : null;
}

/** A file's name without that of its client: "Ada Fırın Ocak maaş" is of January. */
export function withoutClient(fileName: string, client: string): string {
  const words = normalizeImportText(client).split(' ');
  return foldChars(fileName).replace(/[a-z0-9]+/g, (word) => (words.includes(word) ? '' : word));
}

/** "Ekim 2026 bordro (1).xlsx", "bordro_ekim.csv" */
export function monthOfFile(fileName: string): string | null {
  const text = normalizeImportText(fileName.replace(/(?: ?\(\d+\))?\.\w+$/, ''));
  const [, month, year = ''] = TITLE.exec(text.replace(BEFORE_MONTH, '')) ?? [];
  const isOfList = !NOT_OF_LIST.test(text);
  if (!isOfList) return null;
  return month ? `${month}${year}` : (monthWithin(text)[0] ?? monthAmongOthers(text));
}

const NOUNS: Readonly<Record<string, string>> = { aidat: 'Aidat', kira: 'Kira', ucret: 'Ücret' };
/** "Ekim Aidatı", "Ekim 2026" over the only amounts that name their month. */
const OF_MONTH_ALONE = new RegExp(
  `^((?:${MONTHS})(?: 20\\d\\d)?)(?: ayi)?(?: (${Object.keys(NOUNS).join('|')})(?:i|si)?)?$`,
);

const PART_OF_MONTH = new RegExp(`^(?:yili?|ayi?) (20\\d\\d|${MONTHS})$`);

/** "1" and "2" may as well be two flats. */
const NO_NUMBER = /\p{L}|20\d\d/u;

/** The month that a sheet's name, or the titles above its headings, give to all of it. */
export function monthNamed({ name, rows }: SheetData, headerRow: number): string | null {
  if (isOfMonth({ name }) && NO_NUMBER.test(name)) return name;
  const titles = rows
    .slice(0, headerRow)
    .map((row) => row.map(normalizeImportText).join(' ').replace(MADE_ON, '').replace(/ +/g, ' ').trim());
  // "Yıl: 2026" and "Ay: Ekim" may have a row each.
  const parts = titles.flatMap((title) => PART_OF_MONTH.exec(title)?.[1] ?? []).join(' ');
  const named = [...titles, parts].flatMap(
    (title) => TITLE.exec(title)?.slice(1).join('') ?? monthWithin(title),
  );
  return new Set(named).size === 1 ? (named[0] ?? null) : null;
}

/** Headings that name no day, over rows of amounts. Two tables beside each other have theirs twice. */
function undatedHeadingsOf(rows: readonly Row[]): number {
  const at =
    detectBookImportLayout(rows)?.headerRow ??
    rows.findIndex((row, index) => {
      const texts = row.filter(cellText);
      // Rates may stand between the headings and the first row.
      const below = rows.slice(index + 1).find((one) => one.some((cell) => /^[^%]+$/.test(cellText(cell))));
      return (
        texts.length > 1 &&
        texts.every((cell) => /\p{L}/u.test(cellText(cell))) &&
        below?.some((cell) => readNumber(cell).value)
      );
    });
  const names = (rows[at] ?? []).map(normalizeImportText).filter(Boolean);
  return new Set(names).size === names.length ? at : -1;
}

const DAY = /^\d{1,2}$/;
const OF_RATE = /^% ?\d{1,2}$|^\d{1,2} ?%?$/;

/** "22,5": who came in the morning alone has worked for half a day. */
const isHalfDay = (cell: Cell = null): boolean =>
  typeof cell === 'number' ? cell < 31 && !Number.isInteger(cell) : /^\d{1,2},\d{1,2}$/.test(cellText(cell));

/**
 * Whether days were worked and paid: with what one of them costs they make each row's amount. One row's may do so by chance, but
 * no month has a day after its last.
 */
function areDaysPaid(rows: readonly Row[], headerRow: number, column: number, end: string): boolean {
  const days = rows
    .slice(headerRow + 1)
    .filter((row) => DAY.test(cellText(row[column])) && !row.some(namesTotal));
  const others = (rows[headerRow] ?? []).flatMap((heading, at) =>
    at !== column && cellText(heading) ? [at] : [],
  );
  const isProduct = (price: number, amount: number) =>
    days.every((row) => {
      const paid = numberIn(row, column).times(numberIn(row, price));
      return !paid.isZero() && paid.eq(numberIn(row, amount));
    });
  // Any amount is its own product with one.
  const isProven =
    days.filter((row) => numberIn(row, column).gt(1)).length > 1 ||
    days.some((row) => numberIn(row, column).gt(end.slice(8)));
  return isProven && others.some((price) => others.some((amount) => isProduct(price, amount)));
}

/** Whether people were paid for so many days, mostly for thirty; February has less. */
function areDaysOfPeople(rows: readonly Row[], headerRow: number, column: number, end: string): boolean {
  const isPerson = (cell: Cell) => [PERSON, WORKER].some((name) => name.test(spelt(cell)));
  const paid = rows
    .slice(headerRow + 1)
    .filter((row) => DAY.test(cellText(row[column])) && !row.some(namesTotal));
  return (
    rows[headerRow]?.some(isPerson) === true &&
    (arePaidForMonth(paid, column) || paid.some((row) => numberIn(row, column).gt(end.slice(8))))
  );
}

const headerRowOf = (rows: readonly Row[]): number => {
  const dated = datedHeadingsOf(rows);
  return dated >= 0 ? dated : undatedHeadingsOf(rows);
};

/** Says so where a list without days has last month's title: who copies the workbook renames the file alone. */
export function otherMonthsTitle(
  sheet: SheetData,
  period: { startDate: string; endDate: string; fileName: string },
): string[] {
  const headerRow = headerRowOf(sheet.rows);
  const [title, file] = [monthNamed(sheet, headerRow), monthOfFile(period.fileName)].map((month) =>
    readDate((month && monthsEnd(month, period)) ?? null),
  );
  if (!title || !file || title === file) return [];
  // Of a worker's row the day is that on which he began.
  const isDated = (row: Row) => row.some((cell) => readDate(cell)?.startsWith(monthOf(title)));
  const listed = sheet.rows.slice(headerRow + 1).filter((row) => row.some(cellText));
  if (listed.filter(isDated).length * 2 > listed.length) return [];
  const [ofTitle, ofFile] = [title, file].map((end) => formatMonth(monthOf(end)));
  return [
    `Dosyanın adı ${ofFile}, içindeki başlık ${ofTitle} diyor; kayıtlar ${ofTitle} ayına yazılır. Başlık başka aydan kaldıysa dosyada düzeltip yeniden seçin: yoksa ${ofFile} eksik kalır.`,
  ];
}

/** The list with whole days where its rows have them without their month, or none at all. */
export function withDaysOfMonth(
  sheet: SheetData,
  period: { startDate: string; endDate: string; fileName?: string },
  ofSheet?: number,
): SheetData {
  const { rows } = sheet;
  const dated = datedHeadingsOf(rows);
  const headerRow = headerRowOf(rows);
  const asWritten = rows[headerRow] ?? [];
  const [alone, another] = asWritten.flatMap((cell, at) => {
    const [, ofColumn, noun = ''] = OF_MONTH_ALONE.exec(normalizeImportText(cell)) ?? [];
    return ofColumn ? [{ at, ofColumn, noun: NOUNS[noun] ?? 'Tutar' }] : [];
  });
  const ofColumn = dated < 0 && !another ? alone : undefined;
  const headings = ofColumn ? Array.from(asWritten).with(ofColumn.at, ofColumn.noun) : asWritten;
  const title = monthNamed(sheet, headerRow);
  const month = title ?? ofColumn?.ofColumn ?? monthOfFile(period.fileName ?? '');
  const isMonthly =
    monthColumns(rows).headerRow >= 0 || headings.some((cell) => OF_MONTH.test(normalizeImportText(cell)));
  if (headerRow < 0) return sheet;
  const column = layoutOf(headings, headerRow).mapping.date;
  const withoutDay = (at: number) => {
    const named = Array.from(headings).with(at, null);
    return withDaysOfMonth({ ...sheet, rows: rows.with(headerRow, named) }, period, ofSheet);
  };
  if (column !== undefined && rows.slice(headerRow + 1).some((row) => isHalfDay(row[column])))
    return withoutDay(column);
  if (!month || isMonthly) return sheet;
  const end = readDate(monthsEnd(month, ofSheet ? ofYear(ofSheet) : period) ?? null);
  if (!end) return sheet;
  const isNoDay =
    column !== undefined &&
    (areRegistrations(rows, headerRow, column, monthOf(end), title !== null) ||
      areDaysPaid(rows, headerRow, column, end) ||
      areDaysOfPeople(rows, headerRow, column, end));
  if (isNoDay) return withoutDay(column);
  // "7" is a flat that pays its dues.
  const member = headings.findIndex((cell) => MEMBER_NAMED.test(normalizeImportText(cell)));
  // So is what was sold at "%10".
  const rate = headings.findIndex((cell) => matchColumn(normalizeImportText(cell), true) === 'vatRate');
  const isOfRate = (row: Row) => OF_RATE.test(cellText(row[rate])) && !row.some(namesTotal);
  const isOfMember = (row: Row) => cellText(row[member]) !== '' && !row.some(namesTotal);
  if (column === undefined)
    return withColumns({ ...sheet, rows: rows.with(headerRow, headings) }, headerRow, [
      {
        heading: 'Tarih',
        cellOf: (row) => ([isNamedEntry, isOfMember, isOfRate].some((is) => is(row)) ? end : undefined),
      },
    ]);
  const below = rows.slice(headerRow + 1).map((row) => cellText(row[column]));
  const dayOf = (cell: Cell | undefined) =>
    DAY.test(cellText(cell)) ? readDate(`${end.slice(0, 8)}${cellText(cell).padStart(2, '0')}`) : null;
  // Real days tell more.
  if (!below.some((text) => DAY.test(text)) || below.some((text) => readDate(text))) return sheet;
  return {
    ...sheet,
    rows: rows.map((row, at) =>
      at > headerRow && dayOf(row[column]) ? row.with(column, dayOf(row[column])) : row,
    ),
  };
}
