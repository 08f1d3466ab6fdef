// When somebody on a staff list came and went, and why he isn't paid in the month.
import { monthOf } from '../../../../dates/months.ts';
import { holdsIn } from '../../../../dates/span.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES, formatDateTR, MONTH_NAMES } from '../../../../text/dates.ts';
import { enteredDate } from '../../../uygunluk/employee-cells.ts';
import { saysNo } from '../columns/cells.ts';
import { paidWithoutWage } from '../columns/extras.ts';
import { isMonth, monthIn } from '../sheet/month-names.ts';
import { DAY, LONGEST_REMARK, remarkedDay } from './remarks.ts';
import { cellOf, DAYS, DAYS_NAMED, type PersonColumns, type Topic } from './topics.ts';
import { IS_THERE, traitOfWord } from './traits.ts';

const DAY_AND_MONTH = new RegExp(`^\\d{1,2} (${FOLDED_MONTH_NAMES.join('|')})$`);

const NO_EMPLOYMENT = 'izi?n|rapor|kurs|okul|cocu[gk]|egitim|vardiya|gorev|avans';
const HIRED = new RegExp(`^(?!.*\\b(${NO_EMPLOYMENT})).*\\b(giris|girdi|alindi|basladi|baslama)\\b`);
const LEFT = new RegExp(
  `^(?!.*\\b(${NO_EMPLOYMENT})).*\\b(cikis|cikti|cikarildi|ayrildi|ayrilis|istifa( etti)?|feshedildi)\\b`,
);

/**
 * "16.01" or "10 Oca" may be a day of the payroll's month. Where nothing was entered, some write zeros; whoever was hired
 * before the payroll's year, `hiredUntil`, needs no day, and "08:30" is no date.
 */
function isOpenDay(cell: Cell, hiredUntil: string | null): boolean {
  const text = cellText(cell);
  // "16" may be a day of the month.
  if (/^([1-9]|[12]\d|3[01])$/.test(text)) return true;
  if (typeof cell !== 'string' || /\d:\d/.test(text) || /\b1(899|900)\b/.test(text) || readDate(cell))
    return false;
  // "Ocak", "Evet" or "X" below a day of leaving, and "Yeni" below one of coming.
  const word = normalizeImportText(text);
  if (!/\d/.test(text))
    return hiredUntil
      ? /\byeni\b/.test(word)
      : Boolean(word) && !saysNo(cell) && !IS_THERE.test(word) && !traitOfWord(word);
  if (!/[1-9]/.test(text)) return false;
  const year = text.match(/(?<!\d)(19|20)\d\d(?!\d)/g)?.at(-1);
  return !year || !hiredUntil || year >= hiredUntil.slice(0, 4);
}

export function absence(columns: PersonColumns, row: Row, hasLeft: boolean): string | null {
  const named = monthIn(cellOf(columns, row, 'month'));
  const year = named?.year ?? (Number(cellText(cellOf(columns, row, 'year'))) || null);
  if (named && !isMonth({ ...named, year }, columns.period))
    return `satır ${[MONTH_NAMES[named.month - 1], year].filter(Boolean).join(' ')} ayına ait`;
  const unread = (['hire', 'exit'] as const).find((topic) =>
    isOpenDay(cellOf(columns, row, topic), topic === 'hire' ? columns.period : null),
  );
  if (unread)
    return `${unread === 'hire' ? 'işe giriş' : 'işten çıkış'} tarihi okunamadı (“${cellText(cellOf(columns, row, unread))}”)`;
  const both = readDate(cellOf(columns, row, 'hire'));
  const heading = normalizeImportText(columns.titles[columns.topics.indexOf('hire')]);
  if (
    both &&
    monthOf(both) === columns.period &&
    DAYS_NAMED.exit.test(heading) &&
    !/\p{L}/u.test(cellText(cellOf(columns, row, 'hire'))) &&
    (cellText(cellOf(columns, row, 'hire')).match(DAY)?.length ?? 0) < 2
  )
    return `${formatDateTR(both)} giriş mi, çıkış mı belli değil`;
  const { from, to } = employment(columns, row);
  if (!holdsIn({ from, to }, columns.period))
    return to && monthOf(to) < columns.period
      ? `${formatDateTR(to)} tarihinde işten ayrılmış${paidWithoutWage(columns, row)}`
      : `${formatDateTR(from ?? '')} tarihinde işe giriyor`;
  return hasLeft && !to ? `işten ayrılmış${paidWithoutWage(columns, row)}` : null;
}

export function employment(columns: PersonColumns, row: Row) {
  const dateIn = (topic: Topic) => enteredDate(readDate(cellOf(columns, row, topic)));
  const remarked = (words: RegExp) => remarkedOn(columns, row, words);
  // "20.01.2026 çıkış" below "Giriş/Çıkış"
  const said = normalizeImportText(cellOf(columns, row, 'hire'));
  const isExit = LEFT.test(said) && !HIRED.test(said);
  const from =
    dateIn('rehire') ??
    (isExit ? null : dateIn('hire')) ??
    remarked(HIRED) ??
    datedStatus(columns, row, HIRED);
  // "01.03.2020 - 10.01.2026" below "Giriş - Çıkış"
  const [, until = null] = cellText(cellOf(columns, row, 'hire')).match(DAY) ?? [];
  const exit =
    dateIn('exit') ??
    enteredDate(readDate(until)) ??
    (isExit ? dateIn('hire') : null) ??
    remarked(LEFT) ??
    datedStatus(columns, row, LEFT);
  // Whoever was hired anew had left before.
  return { from, to: exit && from && exit < from ? null : exit };
}

/**
 * The premium declaration's "21/01" or "21", whose days are counted beside it, is one of the payroll's month. Without them
 * only who leaves on "21/01" or "21 Ocak" does so surely: others may have come in another year.
 */
export function datedInMonth(columns: PersonColumns, row: Row, areCounted: boolean): Row {
  return row.map((cell, at) => {
    const isMeant = areCounted ? DAYS.includes(columns.topics[at]) : columns.topics[at] === 'exit';
    const text = isMeant ? cellText(cell) : '';
    const isShort =
      (areCounted && /^\d{1,2}$/.test(text)) ||
      (typeof cell === 'string' &&
        (/^\d{1,2}[./]\d{1,2}$/.test(text) || DAY_AND_MONTH.test(normalizeImportText(text))));
    const own = text.length > 2 ? text : `${text}/${columns.period.slice(5)}`;
    const day = isShort ? remarkedDay(own, columns.period) : null;
    return day && monthOf(day) === columns.period ? day : cell;
  });
}

/** "Ayrıldı" beside a day below "Tarih". */
function datedStatus(columns: PersonColumns, row: Row, words: RegExp): string | null {
  const column = columns.headings.indexOf('tarih');
  const day = columns.topics[column] ? null : readDate(row[column] ?? null);
  const isSaid = row.some(
    (cell, at) =>
      typeof cell === 'string' &&
      !/\d/.test(cell) &&
      cell.length <= LONGEST_REMARK &&
      !columns.skipped.has(at) &&
      words.test(normalizeImportText(cell)),
  );
  if (!day || !isSaid) return null;
  columns.said.add(column);
  return enteredDate(day);
}

/** "12.01.2026 tarihinde ayrıldı" in a column of remarks. */
function remarkedOn(columns: PersonColumns, row: Row, words: RegExp): string | null {
  for (const [at, cell] of row.entries()) {
    if (
      typeof cell !== 'string' ||
      cell.length > LONGEST_REMARK ||
      (columns.topics[at] && columns.topics[at] !== 'active') ||
      columns.skipped.has(at) ||
      !/\d/.test(cell)
    )
      continue;
    const text = normalizeImportText(cell);
    const [own, other] = [HIRED, LEFT].map((one) => one.test(text));
    const day = own !== other && words.test(text) ? remarkedDay(cell, columns.period) : null;
    if (!day) continue;
    columns.said.add(at);
    return enteredDate(day);
  }
  return null;
}
