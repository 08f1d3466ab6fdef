// Premiums that a year's payrolls have in their cost and that were paid only after its end: they lower the profit of the year in
// which they are paid (5510 sayılı Kanun md. 88).
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR, formatMonth } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import type { BookEntryKind } from '../../entries.ts';
import { type ListedEntry, payrollIn } from '../book/two-lists.ts';
import { monthTold } from '../days/month-told.ts';
import { costNamed } from '../headings/cells.ts';

export interface LatePremium {
  /** Whose wages it is for. */
  month: string;
  paidOn: string;
  paidMinor: number;
}

interface Payment {
  entryDate: string;
  kind: BookEntryKind;
  description: string;
  amountMinor: number;
}

/** A bank's "2026/11" */
const YEAR_FIRST = /\b(20\d\d) (0?[1-9]|1[0-2])\b/;

/** What names a month whose premium was due before the year of its payment began; the owner's own counts when it is paid. */
export function latePremiumIn(payment: Payment): LatePremium | null {
  const { entryDate, kind, description, amountMinor } = payment;
  const text = normalizeImportText(description);
  if (kind !== 'gider' || /\bbag ?kur/.test(text) || costNamed(description) !== 'sgk') return null;
  const [, year, number = ''] = YEAR_FIRST.exec(text) ?? [];
  const month = year ? `${year}-${number.padStart(2, '0')}` : monthTold(payment);
  return month && addMonths(month, 1).slice(0, 4) < entryDate.slice(0, 4)
    ? { month, paidOn: entryDate, paidMinor: amountMinor }
    : null;
}

const tell = (late: readonly LatePremium[]): string =>
  late
    .map(
      ({ month, paidOn, paidMinor }) =>
        `${formatMonth(month)} primi ${formatDateTR(paidOn)} günü ödenmiş (${formatMoneyMinor(paidMinor)})`,
    )
    .join(', ');

const LAW = 'Fiilen ödenmeyen prim gider yazılamaz, ödendiği yılın gideridir (5510 sayılı Kanun md. 88).';

/** What to do in the year whose payrolls have them. */
export const owedAtYearsEnd = (late: readonly LatePremium[]): string[] =>
  late.length
    ? [
        `Yıl sonuna kadar ödenmeyen SGK primi ücretlerle kazançtan düşülmüş görünüyor: ${tell(late)}. ${LAW} O ayın ücret kaydını iptal edip gecikme zammı dışındaki prim kadarını kanunen kabul edilmeyen gider türüyle ayrı ekleyin.`,
      ]
    : [];

/** What to do in the year that has paid them. */
export const paidAfterYearsEnd = (late: readonly LatePremium[]): string[] =>
  late.length
    ? [
        `Önceki yılın SGK primi bu yıl ödenmiş: ${tell(late)}. ${LAW} Gecikme zammı dışındaki kısmını bu yılın defterine gider olarak, önceki yılın defterine ücretten ayırıp kanunen kabul edilmeyen gider olarak yazın.`,
      ]
    : [];

/** Whether a year's book has deducted a month's wages with their premiums, and nothing of it stands apart yet. */
function deductsPremiumOf({ month }: LatePremium, inBook: readonly ListedEntry[]): boolean {
  const isApart = ({ kind, description }: ListedEntry) =>
    kind === 'kkeg' &&
    /^(?!.*\b(?:gecikme|ceza|zam)).*\b(?:s[gs]k|prim\w*)\b/.test(normalizeImportText(description));
  const ofMonth = inBook.filter(({ entryDate }) => monthOf(entryDate) === month);
  return payrollIn(ofMonth).size > 0 && !inBook.some(isApart);
}

interface BooksOfYears<Entry> {
  before: () => readonly Entry[];
  own: readonly Entry[];
  after: readonly Entry[];
}

/** The premiums of a year's wages that were paid after its end, and those of the year before that it has paid and not written. */
export function latePremiumsOf<Entry extends ListedEntry & { expenseCategory: string | null }>(
  leftOut: readonly LatePremium[],
  { before, own, after }: BooksOfYears<Entry>,
  { startDate, endDate }: { startDate: string; endDate: string },
): Record<'owed' | 'paid', LatePremium[]> {
  const written = [...own, ...after].flatMap((entry) =>
    entry.expenseCategory === 'sgk' ? (latePremiumIn(entry) ?? []) : [],
  );
  const isOwn = (day: string) => day >= startDate && day <= endDate;
  const isWritten = ({ month }: LatePremium) => written.some((one) => one.month === month);
  return {
    owed: [...written, ...leftOut.filter((one) => !isWritten(one))].filter(
      (one) => isOwn(`${one.month}-01`) && deductsPremiumOf(one, own),
    ),
    paid: leftOut.filter((one) => isOwn(one.paidOn) && !isWritten(one) && deductsPremiumOf(one, before())),
  };
}

/** What to say of a list's payments, whether its user takes them or not, where the year before has deducted them. */
export const latePremiumsWarning = (
  payments: readonly Payment[],
  before: () => readonly ListedEntry[],
): string[] =>
  paidAfterYearsEnd(
    payments.flatMap((payment) => {
      const late = latePremiumIn(payment);
      return late && deductsPremiumOf(late, before()) ? late : [];
    }),
  );
