// What is said of days that the list may tell otherwise than they were counted.
import { readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { cellIn, minorIn } from '../columns/table.ts';
import { FULL_MONTH, partOf } from '../earnings/part-of-month.ts';
import { mayTellMissed, mayTellPart, remarksOfPay, tellsOfDays } from '../person/remarks.ts';
import { nameColumns } from '../sheet/workplaces.ts';
import { few, type Note, type Told, wageIn } from './told.ts';

/**
 * Stands in for the days of somebody the reading has no dates for. No month is longer, so in
 * moreThanDates such a row is never below month.length and stays unreported.
 */
const LONGEST_MONTH = 31;
/**
 * In hundredths, as minorIn reads numbers: 40 hours. A column whose highest value is lower is
 * taken for hours only if its heading speaks of a rate.
 */
const FEWEST_HOURS = 40_00;
/**
 * Tested on normalised headings. The lookahead drops every heading that also has a word of
 * overtime, pay, leave, night or the like: "calisma suresi" matches, "fazla calisma suresi"
 * doesn't. A bare "saat" must be the whole heading.
 */
const OWN_HOURS =
  /^(?!.*\b(fazla|mesai|ucret\w*|izi?n\w*|yemek|gece|egitim|rapor\w*)\b)(saat|.*\b(calis\w*|haftalik|gunluk|toplam) (saat|sure\w*|oran\w*))$/;
/** What some days of leave or overtime are paid may be a part of the wage. */
const OTHER_SHARE =
  /\b(ubgt|bayram|nobet|fazla|no|sira|sicil|yas\w*|cocuk|izi?n\w*|mesai|tatil\w*|ikramiye|prim|kidem|ihbar|gunluk|avans)\b/;

/** Those that tell who somebody is, and how he is paid. */
const personalColumns = ({ reading, columns }: Told): number[] => [
  ...reading.people.columns(),
  ...nameColumns(columns),
];

/**
 * Makes the test that mayTellPart and mayTellMissed get, of whether the reading has dealt with a
 * cell already. Outside the personal columns nothing counts as read. Within them a cell that tells
 * of days stays open, unless its column is a topic of the reading or holds names.
 */
function isReadIn(told: Told): (column: number, cell: Cell) => boolean {
  const [named, names] = [personalColumns(told), nameColumns(told.columns)];
  return (column, cell) =>
    named.includes(column) &&
    (told.reading.people.isTopic(column) || names.includes(column) || !tellsOfDays(cell));
}

/** "%50" is a number, too. */
function measureIn(row: Row, column: number): number {
  const cell = cellIn(row, column);
  return minorIn(typeof cell === 'string' ? cell.replace('%', '') : cell);
}

/** Hours of which most have the same, and some fewer. */
const hoursOf = (told: Told): { column: number; most: number }[] =>
  told.headings.flatMap((heading, column) => {
    const own = told.taken.map(({ row }) => measureIn(row, column));
    // One cell that minorIn can't read makes this NaN. Nothing equals NaN, so isShared fails and
    // the whole column is left out.
    const most = Math.max(...own);
    // At least half must have the highest value: 3 of 5 people with 225 hours will do (6 >= 5), 2
    // of 5 won't (4 < 5).
    const isShared = own.filter((one) => one === most).length * 2 >= own.length;
    return OWN_HOURS.test(heading) &&
      !personalColumns(told).includes(column) &&
      isShared &&
      // Otherwise they are years.
      (most >= FEWEST_HOURS || /\boran/.test(heading))
      ? [{ column, most }]
      : [];
  });

/** "Kıst gün 15" beside 30.000 of his 60.000. */
function shareIn(told: Told, row: Row, named: readonly number[]): number {
  // Finds a column with a count of days for which another column of the same row holds just that
  // part of the wage. Gives the index of the days' column, or -1, which the caller has to test
  // for.
  const { headings, earnings } = told;
  // The wage itself, personal columns and headings of OTHER_SHARE can be neither the count nor the
  // amount, as they may fit by chance.
  const isOpen = (column: number) =>
    column !== earnings.column && !named.includes(column) && !OTHER_SHARE.test(headings[column] ?? '');
  return headings.findIndex((_, column) => {
    const count = minorIn(row[column]) / 100;
    // Text gives NaN, which is no integer, and so falls out here. A count of FULL_MONTH or more
    // tells of no part.
    if (!isOpen(column) || !Number.isInteger(count) || count < 1 || count >= FULL_MONTH) return false;
    // In minor units: 6.000.000 * 15 / 30 = 3.000.000, which is the 30.000 looked for below. The
    // difference of 1 allowed there takes up rounding: 7 days of 50.000 are 1.166.666,67, written
    // as 11.666,67.
    const share = (wageIn(told, row) * count) / FULL_MONTH;
    return headings.some(
      (_other, at) => at !== column && isOpen(at) && Math.abs(minorIn(row[at]) - share) <= 1,
    );
  });
}

/** Of whom the list may tell that he was there for a part of the month only, and how. */
function perhapsInPart(told: Told): string[] {
  const { taken, titles, reading, month } = told;
  const [hours, named, isRead] = [hoursOf(told), personalColumns(told), isReadIn(told)];
  return taken.flatMap(({ row, name, days }) => {
    // Asks only about those for whom no days were counted and whose dates span the whole month. A
    // row without an entry in persons gives undefined here and is passed over, too.
    if (days !== null || reading.persons.get(row)?.daysThere !== month.length) return [];
    // From the plainest sign to the weakest: words in a cell, then a count of days beside its
    // share of the wage, then fewer hours than most have. The first that is found ends the search,
    // so nobody is named twice for one row.
    const part = mayTellPart(titles, row, month.period, isRead);
    if (part) return `${name}: ${part}`;
    const share = shareIn(told, row, named);
    const column = share >= 0 ? share : hours.find((one) => measureIn(row, one.column) < one.most)?.column;
    return column === undefined ? [] : `${name}: ${cellText(titles[column])} ${cellText(row[column])}`;
  });
}

export const partsOfMonth: Note = (told) => {
  const partly = perhapsInPart(told);
  // If it seems so of everybody in a list of several, the sign sets nobody apart and nothing is
  // said. A single person can't be compared with others, so he is named anyway.
  if (partly.length && (partly.length < told.taken.length || told.taken.length === 1))
    return `Tam ay sayıldı, ama liste ayın bir kısmını anlatıyor olabilir (${few(partly)}); gününü ve o günlerin brütünü denetleyin.`;
};

export const missedBesideDates: Note = (told) => {
  const { taken, titles, columns, reading, month } = told;
  const isRead = isReadIn(told);
  const missed = taken.flatMap(({ row, name, days }) => {
    const { daysThere = 0 } = reading.persons.get(row) ?? {};
    // The days paid are those between his dates, and his cell for days is empty: somebody there
    // for 20 days of 30 is paid 20. A number in that cell would mean that the list has told his
    // days itself.
    const isPaidByDates =
      daysThere < month.length && days === daysThere && !cellText(cellIn(row, columns.days));
    const said = isPaidByDates && mayTellMissed(titles, row, isRead);
    return said ? [`${name}: ${said}`] : [];
  });
  if (missed.length)
    return `İşe giriş ya da çıkış gününe göre ödendi, ama liste o günlerden bir kısmını ücretsiz gösteriyor olabilir (${few(missed)}); gününü ve brütünü denetleyin.`;
};

/** "30 gün" of somebody who left on the 10th. */
export const moreThanDates: Note = ({ taken, columns, reading, month, base }) => {
  // Compares the list's own cell for days, not the days counted from it, with the dates. An empty
  // cell counts as 0 and can't be too long. With 30 in the cell and 10 days there, 10 <
  // month.length and 30 > 10, so he is named.
  const tooLong = taken.filter(({ row }) => {
    const counted = readNumber(cellIn(row, columns.days)).value?.toNumber() ?? 0;
    const { daysThere = LONGEST_MONTH } = reading.persons.get(row) ?? {};
    // February has 30 premium days, too.
    return daysThere < month.length && counted > daysThere;
  });
  // Silent for a table carried over from a month's end, whose days are the former month's;
  // daysOfLastMonth speaks of those.
  if (tooLong.length && !base?.isMonthEnd)
    return `Günü, işe giriş ya da çıkış tarihinden uzun (${few(tooLong)}); gününü ve o günlerin brütünü denetleyin.`;
};

export const openRemarks: Note = (told) => {
  const { taken, titles, reading } = told;
  // Those with a remark of being away who are still paid for a full month. Unknown days count as
  // 0, so they aren't named here.
  const awayAllMonth = taken.flatMap(({ row, name, days }) => {
    const away = reading.persons.get(row)?.away;
    return away && (days ?? 0) >= FULL_MONTH ? [`${name}: ${away}`] : [];
  });
  // A remark equal to one of perhapsInPart is dropped below. Whole strings are compared, so both
  // must keep the form "name: title cell"; a change to one of them alone would let the same remark
  // through again.
  const partly = perhapsInPart(told);
  const named = personalColumns(told);
  const ofPay = remarksOfPay(titles, taken, (column) => named.includes(column));
  const remarks = [...awayAllMonth, ...ofPay.filter((remark) => !partly.includes(remark))];
  if (remarks.length) return `Notlar hesaba katılmadı (${few(remarks)}); ücreti değiştiriyorlarsa düzeltin.`;
};

export const daysOfLastMonth: Note = ({ taken, base }) => {
  // Anybody paid for less than a full month, whose gross and days can't simply be taken over into
  // the next one.
  const leftOver = taken.filter(({ days }) => partOf(days) < 1);
  if (base?.isMonthEnd && leftOver.length)
    return `${few(leftOver)}: brüt ücret ve prim günü, tam çalışılmayan önceki aydan kaldı. Bu ayınkileri yazın.`;
};
