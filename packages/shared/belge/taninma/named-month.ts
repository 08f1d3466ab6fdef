// The month for which a user has named his file: "Eylül 2026 mizan.csv", "mizan 30.09.2026.xlsx", "mizan ekim.csv".
import { monthEnd, monthKey, monthOf } from '../../dates/months.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';
import { foldChars } from '../../text/folding.ts';
import { readTitleDates } from './title-dates.ts';

const YEAR = /(?<!\d)20\d\d(?!\d)/;

/** "2026-09" and "2026_09", but no day. */
const YEAR_AND_MONTH = /(?<!\d)(20\d\d)[- ](\d\d)(?![-. ]?\d)/;

const wordsOf = (text: string): string[] => foldChars(text).split(/[^a-z0-9]+/);

/** Without a year it is the latest that has begun. */
function endOfMonthNamed(month: number, year: string | undefined, today: string): string {
  const thisYear = Number(today.slice(0, 4));
  const hasBegun = monthKey(thisYear, month) <= monthOf(today);
  return monthEnd(monthKey(year ? Number(year) : thisYear - (hasBegun ? 0 : 1), month));
}

/** Its last day. "Ekim Gıda" isn't named for October. */
export function namedMonthEnd(fileName: string, companyName: string, today: string): string | null {
  const name = foldChars(fileName.replace(/\.\w+$/, '')).replaceAll('_', ' ');
  const ofCompany = wordsOf(companyName);
  const month = wordsOf(name).findLast(
    (word) => FOLDED_MONTH_NAMES.includes(word) && !ofCompany.includes(word),
  );
  return month
    ? endOfMonthNamed(FOLDED_MONTH_NAMES.indexOf(month) + 1, YEAR.exec(name)?.[0], today)
    : (readTitleDates([[`${name.replace(YEAR_AND_MONTH, '$1.$2')} mizan`]])?.to ?? null);
}
