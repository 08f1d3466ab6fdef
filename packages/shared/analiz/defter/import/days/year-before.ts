// What a cash book's January pays for the year before: it has the days of the money, a merchant's profit what was earned and owed in
// its year (GVK md. 39).
import { addMonths, monthEnd, monthOf } from '../../../../dates/months.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { formatInteger } from '../../../../text/display.ts';
import type { ExpenseCategory } from '../../entries.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { isCommonSum } from '../book/one-thing.ts';
import { monthOfWages } from '../book/paid-payrolls.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import { costNamed } from '../headings/cells.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { latePremiumIn, premiumIn } from '../payroll/late-premiums.ts';
import { isOpenCost } from '../payroll/net-paid.ts';
import { grossOf, LEAST_OF_NET, MOST_OF_NET } from '../payroll/premium-rates.ts';
import { isTakenOff } from '../payroll/support-taken-off.ts';
import { mayPayWithheld } from '../payroll/taxes-paid.ts';
import { monthPaidFor } from './month-told.ts';
import { namesOf, sumOf } from './turn-of-year.ts';

const DECEMBER = 12;
const HALF_A_YEAR = 6;

/** What is owed anew for each month; wages name people, and Eylül and Kasım are among them. */
const MONTHLY: readonly (ExpenseCategory | null)[] = ['kira', 'enerji_iletisim'];

/** "12/2026" and "2026/12", but no day: "28/12/2026" */
const IN_FIGURES = /^(?!.*\b\d\d? \d\d? 20\d\d\b).*\b(?:\d\d? 20\d\d|20\d\d ?\d\d)\b/;

const isOfFormerYear = (month: string | null, day: string): boolean =>
  month !== null && month < `${day.slice(0, 4)}-01` && month >= addMonths(monthOf(day), -HALF_A_YEAR);

/** Whether an entry's text names months that can only be last year's: "Aralık maaşı" among January's payments. */
function isOfYearBefore(entry: ImportedEntry): boolean {
  const { entryDate, documentNo, expenseCategory, description } = entry;
  // A document has its own day.
  if (documentNo) return false;
  const premium = premiumIn(entry);
  // What is paid later than it was due lowers the profit of its payment's year (5510 sayılı Kanun md. 88).
  if (premium || expenseCategory === 'sgk')
    return premium !== null && isOfFormerYear(premium.month, entryDate) && !latePremiumIn(entry);
  const text = normalizeImportText(description);
  if (IN_FIGURES.test(text)) return isOfFormerYear(monthPaidFor(entry), entryDate);
  const words = text.split(' ');
  const months = FOLDED_MONTH_NAMES.flatMap((name, at) => (words.includes(name) ? at + 1 : []));
  // "Kasım Usta" and "Eylül Kırtasiye" are names; nobody is called Aralık.
  const areMonths = months.includes(DECEMBER) || MONTHLY.includes(expenseCategory);
  return (
    months.length > 0 &&
    areMonths &&
    months.every((month) => month - Number(entryDate.slice(5, 7)) > HALF_A_YEAR) &&
    !words.includes(entryDate.slice(0, 4))
  );
}

const isIn = (month: string, { entryDate }: ListedEntry): boolean => entryDate.slice(5, 7) === month;

/** A payroll's premium or withheld tax, also what a payment of them has beside it. */
const isOfPayroll = (entry: ListedEntry): boolean =>
  isTakenOff(entry) || premiumIn(entry) !== null || taxesNamedIn(entry.description).has('muhtasar');

/** Some banks name no tax. The duty on a return is owed with it, in January. */
const mayPayDecembersTax = (entry: ImportedEntry): boolean =>
  mayPayWithheld(entry) && !taxesNamedIn(entry.description).has('damgavergisi');

/** A month's premiums and withheld tax are due in the next one, whether their text says so or not. */
const isDueInJanuary = (entry: ImportedEntry): boolean =>
  isIn('01', entry) &&
  entry.premiumMonth !== monthOf(entry.entryDate) &&
  monthPaidFor(entry) === null &&
  (isOfPayroll(entry) || mayPayDecembersTax(entry));

/** "Temizlik ücreti" may be that of a service; whoever lists his staff may say no more than their names. */
const isWage = (entry: ListedEntry): boolean => {
  const text = normalizeImportText(entry.description);
  return (
    entry.kind === 'gider' &&
    (/\b(?:brut ucret|ucret odeme)/.test(text) ||
      costNamed(text.replace('ucret', '')) === 'personel' ||
      (categoryOf(entry) === 'personel' && (!/\bucret/.test(text) || / · ücret$/i.test(entry.description))))
  );
};

/**
 * Whether what is paid for wages stands beside them: in a worker's own row, or in a list of months, where it has to be a legal share
 * of them.
 */
function areOfOwnWages(entries: readonly ImportedEntry[]): (entry: ImportedEntry) => boolean {
  const areMonths = entries.every(({ entryDate }) => entryDate === monthEnd(monthOf(entryDate)));
  const groupOf = ({ rowNo, entryDate }: ImportedEntry) => (areMonths ? entryDate : `${rowNo}`);
  const groups = Map.groupBy(entries, groupOf);
  const isProven = (some: readonly ImportedEntry[]) => {
    const sum = (isOf: (entry: ImportedEntry) => boolean) =>
      some.filter(isOf).reduce((all, { amountMinor }) => all + amountMinor, 0);
    const isPremium = (entry: ImportedEntry) => premiumIn(entry) !== null;
    const isTax = (entry: ImportedEntry) => !isPremium(entry) && !isWage(entry) && isOfPayroll(entry);
    const [wages, premiums] = [sum(isWage), sum(isPremium)];
    return [wages, wages + sum(isTax)].some(
      (left) => left > 0 && premiums > 0 && grossOf(left, premiums)?.areOfBoth === true,
    );
  };
  const proven = new Set([...groups].flatMap(([key, some]) => (isProven(some) ? [key] : [])));
  return (entry) =>
    proven.has(groupOf(entry)) ||
    (entry.counterparty !== null &&
      entries.some((other) => other !== entry && other.rowNo === entry.rowNo && isWage(other)));
}

function dueInJanuary(entries: readonly ImportedEntry[]): ImportedEntry[] {
  const due = entries.filter(isDueInJanuary);
  const isOwn = due.length ? areOfOwnWages(entries) : () => false;
  return due.filter((entry) => !isOwn(entry));
}

const sumOfAll = (entries: readonly ListedEntry[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

/** What the state pays of the premiums for the least wages, as a part of these. */
const MOST_SUPPORTED = 0.05;

/** Whoever gets the same uneven sum as in December may be a worker, if the premiums are those of such wages: "ALİ KAYA HAVALE". */
function wagesByPremium(
  entries: readonly ImportedEntry[],
  before: readonly ListedEntry[],
  due: readonly ImportedEntry[],
): ImportedEntry[] {
  const keyOf = (entry: ListedEntry) => `${nameKey(entry.description)} ${entry.amountMinor}`;
  const lately = new Set(before.filter((entry) => isIn('12', entry)).map(keyOf));
  const paid = entries.filter(
    (entry) =>
      isIn('01', entry) &&
      isOpenCost(entry) &&
      !due.includes(entry) &&
      !isCommonSum(entry.amountMinor) &&
      monthOfWages(entry) < monthOf(entry.entryDate) &&
      lately.has(keyOf(entry)),
  );
  const share = sumOfAll(due.filter((entry) => premiumIn(entry) !== null)) / sumOfAll(paid);
  return share >= LEAST_OF_NET - MOST_SUPPORTED && share <= MOST_OF_NET ? paid : [];
}

/** The wages that January pays in its first half, unless December has paid its own. */
function decembersWages(
  entries: readonly ImportedEntry[],
  before: readonly ListedEntry[],
  due: readonly ImportedEntry[],
): ImportedEntry[] {
  const isPaidAtItsEnd = before.some(
    (entry) => isIn('12', entry) && isWage(entry) && monthOfWages(entry) === monthOf(entry.entryDate),
  );
  if (isPaidAtItsEnd) return [];
  const wages = entries.filter(
    (entry) => isIn('01', entry) && isWage(entry) && monthOfWages(entry) < monthOf(entry.entryDate),
  );
  return wages.length ? wages : wagesByPremium(entries, before, due);
}

/**
 * What January pays for December's workers where no text says so: their premiums, tax and wages. A year before that has twelve months of
 * such payments begins as it ends.
 */
function ofDecembersStaff(
  entries: readonly ImportedEntry[],
  readYearBefore: () => readonly ListedEntry[],
): ImportedEntry[] {
  const due = dueInJanuary(entries);
  if (!due.length) return [];
  const before = readYearBefore();
  const wages = decembersWages(entries, before, due);
  const hasStaff =
    wages.length > 0 || [...entries, ...before.filter((entry) => isIn('12', entry))].some(isWage);
  if (!hasStaff || before.some((entry) => isIn('01', entry) && isOfPayroll(entry))) return [];
  return [...due, ...wages];
}

/**
 * What belongs to the year before by its text, and what without a word of it: whoever has some of
 * what December's staff cost moved has all of it moved.
 */
export function ofYearBefore(
  entries: readonly ImportedEntry[],
  readYearBefore: () => readonly ListedEntry[],
): { told: ReadonlySet<ImportedEntry>; due: ReadonlySet<ImportedEntry> } {
  const told = new Set(entries.filter(isOfYearBefore));
  const hasWages = [...told].some((entry) => categoryOf(entry) === 'personel' || isOfPayroll(entry));
  const others = entries.filter((entry) => !told.has(entry));
  if (!hasWages) return { told, due: new Set(ofDecembersStaff(others, readYearBefore)) };
  const due = dueInJanuary(others);
  // Who names the month of a wage does so with each that is December's.
  const wages = [...told].some(isWage) ? [] : decembersWages(others, readYearBefore(), [...told, ...due]);
  return { told, due: new Set([...due, ...wages]) };
}

export function yearBeforeDoubt(...[entries, readYearBefore]: Parameters<typeof ofYearBefore>): Doubt[] {
  const { told, due } = ofYearBefore(entries, readYearBefore);
  return whetherToTake(
    entries.filter((entry) => told.has(entry) || due.has(entry)),
    (former) => {
      const isDue = former.some((entry) => due.has(entry));
      const isTold = former.some((entry) => told.has(entry));
      const why = isTold
        ? `kaydın açıklaması önceki yılın ayını söylüyor${isDue ? ' ya da kayıt o ayın ücreti, primi ya da vergisi' : ''}`
        : 'kayıt önceki yılın Aralık ayına ait görünüyor: ücretler, primleri ve desteği ya da kesilen vergi';
      return `${formatInteger(former.length)} ${why} (toplam ${sumOf(former)}): ${namesOf(former)}. Parası sonra alınan gelir ve sonra ödenen gider doğduğu yılındır (GVK md. 39); önceki yılın defterinde yoksa oraya ekleyin.`;
    },
  );
}
