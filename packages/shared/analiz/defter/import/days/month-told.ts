// A rent or dues that come late name their month: "ARALIK KİRASI" among January's payments.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';

const MONTHS = 12;
const HALF_A_YEAR = 6;

/** "Aralık", "Aralık 2026", "12. ay" and "12 2026" of a folded text */
const TOLD = new RegExp(
  `\\b(?:(${FOLDED_MONTH_NAMES.join('|')})\\b(?: (20\\d\\d))?|(0?[1-9]|1[0-2]) (?:ay\\b|(20\\d\\d)\\b))`,
  'g',
);

interface Paid {
  entryDate: string;
  description: string;
  counterparty?: string | null;
}

/** A bank's "2026/11", "202611" and "202611-202611", but not its "2026/10-2026/12" of a quarter */
const YEAR_FIRST = /(?<!\d)(20\d\d) ?(0[1-9]|1[0-2])(?:(?: ?\1 ?\2)?(?!\d)(?! ?20\d\d))/;

/** For which month a premium or a tax is paid, also where banks write the year first. */
export function monthPaidFor(payment: Paid): string | null {
  const [, year, month] = YEAR_FIRST.exec(normalizeImportText(payment.description)) ?? [];
  return year ? `${year}-${month}` : monthTold(payment);
}

/** For which month a payment is where its words name one alone; without a year the nearest. */
export function monthTold({ entryDate, description, counterparty = null }: Paid): string | null {
  const party = normalizeImportText(counterparty).split(' ');
  const [told, ...more] = [...normalizeImportText(description).matchAll(TOLD)].filter(
    // "Kasım Ak" is a tenant.
    ([, name = '']) => !name || description === counterparty || !party.includes(name),
  );
  if (!told || more.length) return null;
  const [, name = '', namedYear, number, year = namedYear] = told;
  const month = number ? Number(number) : FOLDED_MONTH_NAMES.indexOf(name) + 1;
  const own = monthOf(entryDate);
  if (year) return `${year}-${String(month).padStart(2, '0')}`;
  const ahead = ((month - Number(own.slice(5)) + HALF_A_YEAR + MONTHS) % MONTHS) - HALF_A_YEAR;
  return addMonths(own, ahead);
}
