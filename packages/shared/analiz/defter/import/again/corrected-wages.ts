// A month's wages come again once they were corrected, often all of them: after a raise or with forgotten overtime no amount is
// left as it was. Whom they were paid to tells it.
import { monthEnd, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { partyKey } from '../../../../text/party-key.ts';
import type { ExpenseCategory } from '../../entries.ts';
import { nameOf, type RecordedDocument } from '../book/duplicates.ts';
import { fileOf } from '../book/other-lists.ts';
import { isBesideMonthsWage } from '../payroll/leaving-pay.ts';
import { BESIDE_WAGE } from '../payroll/words.ts';
import { type Again, categoryOf } from './typed-entries.ts';

const OF_STAFF: readonly ExpenseCategory[] = ['personel', 'sgk'];
const rowOf = ({ sourceRef, rowNo }: RecordedDocument) => sourceRef ?? rowNo;

/** What lists have in the rows of wages: a bonus may stand beside them. */
function paidToStaff(entries: readonly RecordedDocument[]): RecordedDocument[] {
  const costs = entries.filter(({ kind, source }) => kind === 'gider' && source !== 'elle');
  const rows = new Set(costs.filter((entry) => OF_STAFF.includes(categoryOf(entry))).map(rowOf));
  return costs.filter((entry) => rows.has(rowOf(entry)));
}

/** A payroll that has the employer's shares since has the same wages. */
const wageOf = (entry: RecordedDocument): string =>
  [
    entry.entryDate,
    normalizeImportText(entry.description).replace(/^(brut ucret) ve isveren payi$/, '$1'),
    partyKey(nameOf(entry)),
  ].join(' ');
const sumOf = (entries: readonly RecordedDocument[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

/** The wages of a list that the book has for the same people and the same day from another one, whatever they come to. */
export function correctedWages(
  rows: readonly RecordedDocument[],
  inBook: readonly RecordedDocument[],
): Again<RecordedDocument>[] {
  const own = paidToStaff(rows);
  if (!own.length) return [];
  const days = new Set(own.map(({ entryDate }) => entryDate));
  const files = Map.groupBy(
    paidToStaff(inBook.filter(({ entryDate }) => days.has(entryDate))),
    (entry) => `${entry.entryDate} ${fileOf(entry)}`,
  );
  const left = new Set(own);
  return [...files.values()].flatMap((stored) => {
    const ofDay = [...left].filter(({ entryDate }) => entryDate === stored[0]?.entryDate);
    const wages = Map.groupBy(stored, wageOf);
    const pairs = ofDay.flatMap((row) => {
      const same = wages.get(wageOf(row))?.shift();
      return same ? { row, stored: same } : [];
    });
    const areMost = pairs.length * 2 >= Math.max(ofDay.length, stored.length);
    if (!pairs.length || !areMost) return [];
    for (const { row } of pairs) left.delete(row);
    return pairs;
  });
}

const weekOf = (fileName: string): string | undefined =>
  /\b\d hafta\b|\bhafta \d\b/.exec(normalizeImportText(fileName))?.[0].replace(/\D/g, '');
/** A raise that was decided late is paid for the months before it in a payroll of its own, as is the leave that somebody didn't take. */
const PAID_LATER = /\bizin ucret|\bfark(?:i|lar|lari)?\b|\b(?:ek|ilave) (?:ucret|maas|bordro|odeme|tahakkuk)/;
/** What is paid beside the wages is less than half of them. */
const MOST_OF_BONUS = 0.5;

/**
 * Whether the book has an entry of another payment to the same people, which without days stands on the month's last one as well:
 * of another week, or the wages beside "ikramiye.csv" or below "Ücret Farkı Bordrosu".
 */
export function otherPaymentsReader(
  fileName: string,
  titles: readonly string[],
  rows: readonly RecordedDocument[],
  inBook: readonly RecordedDocument[],
): (entry: RecordedDocument) => boolean {
  const [day = '', another] = new Set(rows.map(({ entryDate }) => entryDate));
  if (another || day !== monthEnd(monthOf(day)) || rows.some(({ kind }) => kind !== 'gider'))
    return () => false;
  const isOfStaff = paidToStaff(rows).length > 0;
  const isPaidLater = (text: string) => isOfStaff && PAID_LATER.test(normalizeImportText(text));
  const isBonus = (file: string) => BESIDE_WAGE.test(normalizeImportText(file)) || isPaidLater(file);
  const isOwnBonus = isBonus(fileName) || titles.some(isPaidLater);
  const isOther = (file: string, stored: readonly RecordedDocument[]): boolean => {
    const [week, theirs] = [fileName, file].map(weekOf);
    if (week && theirs) return week !== theirs;
    // Leave that wasn't taken, severance or a 13th wage, by the titles of their lists.
    if (rows.every(isBesideMonthsWage) !== stored.every(isBesideMonthsWage)) return true;
    const [less = 0, more = 0] = [sumOf(rows), sumOf(stored)].sort((a, b) => a - b);
    return isOwnBonus !== isBonus(file) && less < more * MOST_OF_BONUS;
  };
  const ofDay = inBook.filter(({ entryDate, source }) => entryDate === day && source !== 'elle');
  const others = new Set(
    [...Map.groupBy(ofDay, fileOf)].flatMap(([file, stored]) => (isOther(file, stored) ? stored : [])),
  );
  return (entry) => others.has(entry);
}
