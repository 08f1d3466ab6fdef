// Premiums that a year's payrolls have in their cost and that were paid only after its end: they lower the profit of the year in
// which they are paid (5510 sayılı Kanun md. 88).
import { payDayOf } from '../../../../dates/due-day.ts';
import { addMonths, monthEnd, monthOf, monthRange } from '../../../../dates/months.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR, formatMonth } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import type { BookEntryKind } from '../../entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { payrollIn } from '../book/paid-payrolls.ts';
import { monthTold } from '../days/month-told.ts';
import { spansUntil } from '../days/months-at-once.ts';
import { costNamed } from '../headings/cells.ts';

/** A payment of the staff's premiums. */
export interface PremiumPaid {
  /** Whose wages it is for; null where no word of it tells. */
  month: string | null;
  paidOn: string;
  paidMinor: number;
  /** With a surcharge for being late. */
  isOverdue?: boolean;
  /** "MUHSGK" may as well name the withheld taxes: only its sum tells. */
  mayBeTax?: boolean;
}

export interface LatePremium extends PremiumPaid {
  month: string;
}

interface Payment {
  entryDate: string;
  kind: BookEntryKind;
  description: string;
  amountMinor: number;
}

/** A bank's "2026/11" */
const YEAR_FIRST = /\b(20\d\d) (0?[1-9]|1[0-2])\b/;

/** The staff's premium that an entry pays; the owner's own counts when it is paid, and an employer's part alone is a payroll's. */
export function premiumIn({ entryDate, kind, description, amountMinor }: Payment): PremiumPaid | null {
  const text = normalizeImportText(description);
  const isOther = /\bbag ?kur|^(?!.*\bisci\b).*\bisveren\b/.test(text);
  if (kind !== 'gider' || isOther || costNamed(description) !== 'sgk') return null;
  const [, year, number = ''] = YEAR_FIRST.exec(text) ?? [];
  return {
    month: year ? `${year}-${number.padStart(2, '0')}` : monthTold({ entryDate, description }),
    paidOn: entryDate,
    paidMinor: amountMinor,
    ...(/\bgecik/.test(text) && { isOverdue: true }),
    ...(taxesNamedIn(description).has('muhtasar') && !/\bprim/.test(text) && { mayBeTax: true }),
  };
}

/** Its last day is that of the next month, or the working day after it: who pays by then has paid in time. */
const isInTime = (month: string, paidOn: string): boolean =>
  paidOn <= payDayOf(monthEnd(addMonths(month, 1)));

const isLate = (paid: PremiumPaid): paid is LatePremium =>
  paid.month !== null &&
  paid.month.slice(0, 4) < paid.paidOn.slice(0, 4) &&
  !isInTime(paid.month, paid.paidOn);

/** What names a month whose premium was due before the year of its payment began. */
export function latePremiumIn(payment: Payment): LatePremium | null {
  const paid = premiumIn(payment);
  return paid && isLate(paid) ? paid : null;
}

const MONTHS_LATE = 3;
const OCTOBER = 10;
/** Of the months around a year's end, which payments tell whose premium was paid late. */
function isAroundTurn({ paidOn }: PremiumPaid): boolean {
  const month = Number(paidOn.slice(5, 7));
  return month >= OCTOBER || month <= MONTHS_LATE;
}

/** What the premiums of a month's wages may come to, in kuruş; none where the book has no payroll of it. */
export type DuesOf = (month: string, payroll: readonly ListedEntry[]) => readonly number[];

export const ROUNDED = 100;
/** For each month 1 to 6 % are added, and about as much interest (5510 sayılı Kanun md. 89). */
const SURCHARGE = [0.01, 0.12] as const;

/** Whether a list that shows premiums tells a month. */
export type IsShown = (month: string) => boolean;

const monthsBetween = (from: string, to: string): number => monthRange(from, to).length - 1;

/** Months without a payment behind two that have one each, and before others. */
function monthsSkipped(payments: readonly PremiumPaid[]): string[] {
  const months = Map.groupBy(payments, ({ paidOn }) => monthOf(paidOn));
  const [first, ...others] = [...months.keys()].sort();
  const isOnce = (month: string) => months.get(month)?.length === 1;
  return monthRange(first ?? '', others.at(-1) ?? first ?? '').filter(
    (month) => !months.has(month) && isOnce(addMonths(month, -1)) && isOnce(addMonths(month, -2)),
  );
}

/** What was paid for several months at once, as a payment for each; none where it is no more than one month's with its surcharge. */
function partsOf(
  payment: PremiumPaid,
  isOpen: (month: string) => boolean,
  duesIn: (month: string) => readonly number[],
): LatePremium[] {
  const mostIn = (months: readonly string[]) =>
    months.reduce((sum, month) => sum + Math.max(...duesIn(month)), 0);
  const isWithin = (months: readonly string[], monthsLate: number) =>
    payment.paidMinor <= mostIn(months) * (1 + SURCHARGE[1] * monthsLate);
  const [last = [], ...spans] = spansUntil(addMonths(monthOf(payment.paidOn), -1), isOpen);
  const months = isWithin(last, MONTHS_LATE)
    ? []
    : (spans.find((span) => isWithin(span, span.length - 1)) ?? []);
  return months.map((month) => {
    const share = (payment.paidMinor * mostIn([month])) / mostIn(months);
    const due = duesIn(month).reduce((best, one) =>
      Math.abs(one - share) < Math.abs(best - share) ? one : best,
    );
    return { ...payment, month, paidMinor: due };
  });
}

/** Whether a payment comes to some month's premium, with its surcharge where it is late. */
const isOfSomeMonth = (
  { paidOn, paidMinor }: PremiumPaid,
  duesIn: (month: string) => readonly number[],
): boolean =>
  Array.from({ length: MONTHS_LATE + 1 }, (_, late) => late).some((late) =>
    duesIn(addMonths(monthOf(paidOn), -1 - late)).some(
      (due) => paidMinor >= due - ROUNDED && paidMinor <= due * (1 + SURCHARGE[1] * late) + ROUNDED,
    ),
  );

/**
 * The payments with the months that their sums prove: what fits the month before has paid that, each month once. What is left of them
 * has paid an earlier one.
 */
export function withMonths(
  given: readonly PremiumPaid[],
  duesIn: (month: string) => readonly number[],
  isShown: IsShown,
): PremiumPaid[] {
  const payments = given.filter((one) => !one.mayBeTax || isOfSomeMonth(one, duesIn));
  const paid = new Set(payments.flatMap(({ month }) => month ?? []));
  const found = new Map<PremiumPaid, string>();
  const open = payments
    .filter(({ month }) => month === null)
    .toSorted((a, b) => b.paidOn.localeCompare(a.paidOn));
  const claim = (payment: PremiumPaid, before: number, isFor: (due: number) => boolean) => {
    const month = addMonths(monthOf(payment.paidOn), -before);
    if (found.has(payment) || paid.has(month) || !duesIn(month).some(isFor)) return;
    found.set(payment, month);
    paid.add(month);
  };
  const isSumOf = (payment: PremiumPaid) => (due: number) => Math.abs(due - payment.paidMinor) <= ROUNDED;
  // Who has paid each month until one in which his bank shows nothing pays that debt first.
  for (const skipped of monthsSkipped(payments).filter(isShown)) {
    const since = open.filter(({ paidOn }) => monthOf(paidOn) > skipped).toReversed();
    for (const [at, payment] of since.entries()) {
      const owed = addMonths(skipped, at - 1);
      const before = monthsBetween(owed, monthOf(payment.paidOn));
      if (before < 2) break;
      claim(payment, before, isSumOf(payment));
      if (found.get(payment) !== owed) break;
    }
  }
  for (const payment of open) if (!payment.isOverdue) claim(payment, 1, isSumOf(payment));
  for (let before = 2; before <= MONTHS_LATE + 1; before += 1)
    for (const payment of open) {
      const next = addMonths(monthOf(payment.paidOn), -1);
      const isNextPaid = paid.has(next) || payment.isOverdue === true;
      // Without its payroll nobody knows whether the payment is the next month's own.
      if (!isNextPaid && !duesIn(next).length) continue;
      const isRaised = (due: number) =>
        payment.paidMinor >= due * (1 + SURCHARGE[0]) &&
        payment.paidMinor <= due * (1 + SURCHARGE[1] * (before - 1));
      claim(payment, before, isSumOf(payment));
      if (isNextPaid) claim(payment, before, isRaised);
    }
  return payments.flatMap((payment) => {
    const month = found.get(payment) ?? payment.month;
    const isOpen = (one: string) => duesIn(one).some(Boolean) && (one === payment.month || !paid.has(one));
    const parts = found.has(payment) ? [] : partsOf(payment, isOpen, duesIn);
    return parts.length ? parts : { ...payment, month };
  });
}

/** Those of the payments that came after the end of the year whose wages they are for. */
function lateAmong(
  payments: readonly PremiumPaid[],
  inBooks: () => readonly ListedEntry[],
  duesOf: DuesOf,
  isShown: IsShown,
): LatePremium[] {
  const near = payments.filter((one) => one.month !== null || isAroundTurn(one));
  const each = [...new Map(near.map((one) => [`${one.paidOn} ${one.paidMinor}`, one])).values()];
  const wages = Map.groupBy(payrollIn(inBooks()), ({ entryDate }) => monthOf(entryDate));
  const dues = new Map<string, readonly number[]>();
  const duesIn = (month: string) => {
    const known = dues.get(month) ?? duesOf(month, wages.get(month) ?? []);
    dues.set(month, known);
    return known;
  };
  return withMonths(each, duesIn, isShown).filter(isLate);
}

/** What the books have of such payments; a payroll has its own premiums. */
function premiumsPaidIn(inBook: readonly ListedEntry[]): PremiumPaid[] {
  const payroll = payrollIn(inBook);
  return inBook.flatMap((entry) => {
    const paid = payroll.has(entry) ? null : premiumIn(entry);
    return paid && isAroundTurn(paid) ? paid : [];
  });
}

const tell = (late: readonly LatePremium[]): string =>
  late
    .map(
      ({ month, paidOn, paidMinor }) =>
        `${formatMonth(month)} primi ${formatDateTR(paidOn)} günü ödenmiş (${formatMoneyMinor(paidMinor)})`,
    )
    .join(', ');

export const LAW =
  'Fiilen ödenmeyen prim gider yazılamaz, ödendiği yılın gideridir (5510 sayılı Kanun md. 88).';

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
        `Önceki yılın SGK primi bu yıl ödenmiş: ${tell(late)}. ${LAW} Ödemenin kendisi yerine gecikme zammı dışındaki kısmını bu yılın defterine gider olarak, önceki yılın defterine ücretten ayırıp kanunen kabul edilmeyen gider olarak yazın.`,
      ]
    : [];

/** Whether a year's book has deducted a month's wages with their premiums, and nothing of it stands apart yet. */
export function deductsPremiumOf(
  { month }: Pick<LatePremium, 'month'>,
  inBook: readonly ListedEntry[],
): boolean {
  const isApart = ({ kind, description }: ListedEntry) =>
    kind === 'kkeg' &&
    /^(?!.*\b(?:gecikme|ceza|zam)).*\b(?:s[gs]k|prim\w*)\b/.test(normalizeImportText(description));
  const ofMonth = inBook.filter(({ entryDate }) => monthOf(entryDate) === month);
  return payrollIn(ofMonth).size > 0 && !inBook.some(isApart);
}

export interface BooksOfYears<Entry> {
  before: () => readonly Entry[];
  own: readonly Entry[];
  after: readonly Entry[];
}

/** The premiums of a year's wages that were paid after its end, and those of the year before that it has paid and not written. */
export function latePremiumsOf<Entry extends ListedEntry>(
  leftOut: readonly PremiumPaid[],
  { before, own, after }: BooksOfYears<Entry>,
  { startDate, endDate }: { startDate: string; endDate: string },
  duesOf: DuesOf,
  isShown: IsShown = () => false,
): Record<'owed' | 'paid', LatePremium[]> {
  const isOwn = (day: string) => day >= startDate && day <= endDate;
  const isBefore = (day: string) => day < startDate;
  const lateIn = (
    written: readonly PremiumPaid[],
    inBooks: () => readonly ListedEntry[],
    isOf: typeof isOwn,
  ) => {
    const others = leftOut.filter(({ paidOn }) => isOf(paidOn));
    const isWritten = ({ month }: LatePremium) =>
      written.some((one) => one.month === month) ||
      late.some((one) => one.month === month && written.some(({ paidOn }) => paidOn === one.paidOn));
    const late = lateAmong([...others, ...written], inBooks, duesOf, isShown);
    return { late, isWritten };
  };
  const sinceEnd = lateIn(
    premiumsPaidIn([...own, ...after]),
    () => [...own, ...after],
    (day) => !isBefore(day),
  );
  const ofStart = leftOut.some(({ paidOn }) => isOwn(paidOn))
    ? lateIn(
        premiumsPaidIn([...before(), ...own]),
        () => [...before(), ...own],
        (day) => isBefore(day) || isOwn(day),
      )
    : null;
  return {
    owed: sinceEnd.late.filter((one) => isOwn(`${one.month}-01`) && deductsPremiumOf(one, own)),
    paid:
      ofStart?.late.filter(
        (one) => isOwn(one.paidOn) && !ofStart.isWritten(one) && deductsPremiumOf(one, before()),
      ) ?? [],
  };
}

/** What to say of a list's payments, whether its user takes them or not, where the year before has deducted them. */
export function latePremiumsWarning(
  payments: readonly Payment[],
  leftOut: () => readonly PremiumPaid[],
  { before, own }: Pick<BooksOfYears<ListedEntry>, 'before' | 'own'>,
  duesOf: DuesOf,
  isShown: IsShown,
): string[] {
  const listed = payments.flatMap((payment) => premiumIn(payment) ?? []).filter(isAroundTurn);
  if (!listed.length) return [];
  const inBooks = [...before(), ...own];
  const isListed = ({ paidOn }: PremiumPaid) => listed.some((one) => one.paidOn === paidOn);
  return paidAfterYearsEnd(
    lateAmong([...leftOut(), ...premiumsPaidIn(inBooks), ...listed], () => inBooks, duesOf, isShown).filter(
      (late) => isListed(late) && deductsPremiumOf(late, before()),
    ),
  );
}
