// A plan of equal instalments, as the bank's letter states it: the first date, how many, how often, how much.
import { isIsoDate } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import { type Decimal, toMoney } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import { type DisplayValue, readDecimal } from '../../text/display.ts';
import { MAX_INSTALLMENT_COUNT, MAX_INTERVAL_MONTHS } from '../kredi/terms.ts';

const INTERVAL_ERROR = 'Ödeme aralığı en az 1 ay olan bir tam sayı olmalıdır.';
export const LAST_DATE_ERROR = 'Son taksit tarihi desteklenen tarih aralığını aşıyor.';

export const isWholeUpTo = (number: number, most: number): boolean =>
  Number.isInteger(number) && number >= 1 && number <= most;

/**
 * The custom interval counts for any frequency other than the two named ones. Null means that no
 * usable interval was given.
 */
export function frequencyMonths(frequency: string, customMonths?: number | null): number | null {
  if (frequency === 'aylik') return 1;
  if (frequency === 'uc_aylik') return 3;
  return customMonths && isWholeUpTo(customMonths, MAX_INTERVAL_MONTHS) ? customMonths : null;
}

/** Each date is counted from the first, so a plan that begins on the 31st returns to it after February. */
export function installmentDates(
  firstDueDate: string,
  count: number,
  intervalMonths: number,
): { dates: string[]; errors: string[] } {
  const errors: string[] = [];
  if (!isIsoDate(firstDueDate)) errors.push('Geçerli bir ilk taksit vadesi girin.');
  if (!isWholeUpTo(count, MAX_INSTALLMENT_COUNT.value))
    errors.push(`Taksit sayısı 1–${MAX_INSTALLMENT_COUNT.value} arasında olmalıdır.`);
  // No upper limit is set here; an interval that runs too far is caught by the check of the dates
  // below.
  if (!isWholeUpTo(intervalMonths, Number.POSITIVE_INFINITY)) errors.push(INTERVAL_ERROR);
  if (errors.length) return { dates: [], errors };
  // Index 0 gives the first due date itself, unlike the plan of amortizationPlan, whose first
  // payment comes after its start date.
  const dates = Array.from({ length: count }, (_, index) =>
    addMonthsClamped(firstDueDate, index * intervalMonths),
  );
  // One date out of range empties the whole list, so a caller doesn't get a shortened plan.
  return dates.every(isIsoDate) ? { dates, errors } : { dates: [], errors: [LAST_DATE_ERROR] };
}

export interface FixedPlanRequest {
  firstDueDate: string;
  count: number;
  frequency: string;
  customIntervalMonths?: number | null | undefined;
  installmentAmount: DisplayValue;
}

export interface FixedPlan {
  /** Nothing tells how an instalment divides into principal and interest, so none is split. */
  installments: { seqNo: number; dueDate: string; total: Decimal }[];
  errors: string[];
  total: Figure;
  finalMaturity: string | null;
}

/**
 * Gathers the mistakes of the request before giving up, so several can be shown together. Three
 * instalments of 150.25 make a total of 450.75.
 */
export function generateFixedPlan(request: FixedPlanRequest): FixedPlan {
  const interval = frequencyMonths(request.frequency, request.customIntervalMonths);
  const typed = readDecimal(request.installmentAmount);
  // Rounded before it is tested, so the check against 0, the instalments and the total use the
  // same amount.
  const amount = typed && toMoney(typed);
  // A missing interval is passed as 0, which makes installmentDates fail but still report a bad
  // date or count.
  const { dates, errors: dateErrors } = installmentDates(request.firstDueDate, request.count, interval ?? 0);

  const errors: string[] = [];
  if (!interval) errors.push('Aylık, 3 ayda bir veya geçerli bir özel aralık seçin.');
  // A typed 0 is a Decimal and so truthy: it gets past this test to the message about being
  // greater than zero.
  if (!amount) errors.push('Taksit tutarı geçerli bir sayı olmalıdır.');
  else if (!amount.greaterThan(0)) errors.push('Taksit tutarı sıfırdan büyük olmalıdır.');
  // A bad interval already has its message above, so the second one about it is dropped.
  errors.push(...dateErrors.filter((error) => error !== INTERVAL_ERROR));
  if (errors.length || !amount)
    return {
      installments: [],
      errors,
      total: missing(errors.join(' '), [], [], 'para'),
      finalMaturity: null,
    };

  return {
    installments: dates.map((dueDate, index) => ({ seqNo: index + 1, dueDate, total: amount })),
    errors,
    total: figure(amount.times(dates.length), [src('girdi', 'taksit-plani', 'Eşit tutarlı taksit planı')], {
      unit: 'para',
    }),
    finalMaturity: dates.at(-1) ?? null,
  };
}
