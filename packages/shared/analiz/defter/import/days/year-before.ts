// What a cash book's January pays for the year before: it has the days of the money, a merchant's profit what was earned and owed in
// its year (GVK md. 39).
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { formatInteger } from '../../../../text/display.ts';
import type { ExpenseCategory } from '../../entries.ts';
import { categoryOf } from '../again/typed-entries.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { latePremiumIn, premiumIn } from '../payroll/late-premiums.ts';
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

const isOfPayroll = (entry: ImportedEntry): boolean =>
  premiumIn(entry) !== null || taxesNamedIn(entry.description).has('muhtasar');

/** A month's premiums and withheld tax are due in the next one, whether their text says so or not. */
const isDueInJanuary = (entry: ImportedEntry): boolean =>
  entry.entryDate.slice(5, 7) === '01' && monthPaidFor(entry) === null && isOfPayroll(entry);

/** Who has December's wages moved is told of their premiums and tax, too; a year that has none of them moved begins as it ends. */
export function yearBeforeDoubt(entries: readonly ImportedEntry[]): Doubt[] {
  const told = new Set(entries.filter(isOfYearBefore));
  const hasWages = [...told].some((entry) => categoryOf(entry) === 'personel' || isOfPayroll(entry));
  const due = new Set(hasWages ? entries.filter((entry) => !told.has(entry) && isDueInJanuary(entry)) : []);
  return whetherToTake(
    entries.filter((entry) => told.has(entry) || due.has(entry)),
    (former) =>
      `${formatInteger(former.length)} kaydın açıklaması önceki yılın ayını söylüyor${former.some((entry) => due.has(entry)) ? ' ya da kayıt o ayın ücretlerinin primi ya da vergisi' : ''} (toplam ${sumOf(former)}): ${namesOf(former)}. Parası sonra alınan gelir ve sonra ödenen gider doğduğu yılındır (GVK md. 39); önceki yılın defterinde yoksa oraya ekleyin.`,
  );
}
