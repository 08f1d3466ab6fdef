// How an instalment divides into principal, interest and the rest.
import { Decimal, ZERO } from '../../money/decimal.ts';

export const PAYMENT_CATEGORIES = ['principal', 'interest', 'commission', 'other', 'unallocated'] as const;
export type PaymentCategory = (typeof PAYMENT_CATEGORIES)[number];

export const PAYMENT_LABELS: Readonly<Record<PaymentCategory, string>> = {
  principal: 'Anapara',
  interest: 'Faiz',
  commission: 'Komisyon',
  other: 'Diğer',
  unallocated: 'Ayrıştırılmamış',
};

/**
 * An amount that is null or absent was not entered; an entered 0 counts as entered.
 */
type Parts = Partial<Record<Exclude<PaymentCategory, 'unallocated'>, Decimal | null>>;

export interface Breakdown extends Record<PaymentCategory | 'total', Decimal> {
  /** Then nothing counts as split. */
  invalid: boolean;
  entered: boolean;
  reasons: string[];
}

/**
 * The four parts and the unallocated rest add up to the total. Of 100 with principal 60 and
 * interest 30, 10 is left unallocated. With principal 80 and interest 30 the sum of 110 is too
 * much, so the parts come back as 0 and the whole 100 is unallocated.
 */
export function breakdownOf({ total, ...given }: Parts & { total: Decimal }): Breakdown {
  const parts = [given.principal, given.interest, given.commission, given.other].flatMap(
    (part) => part ?? [],
  );
  // ZERO gives the sum a first term when no part was entered.
  const sum = Decimal.sum(ZERO, ...parts);
  const reasons: string[] = [];
  if (parts.some((part) => part.lessThan(0)))
    reasons.push('Anapara, faiz, komisyon veya diğer tutarı negatif olamaz.');
  // With nothing entered there is no sum to blame, so even a negative total gets no reason here.
  if (parts.length && sum.greaterThan(total))
    reasons.push('Anapara + faiz + komisyon + diğer toplamı taksit tutarını aşıyor.');
  const invalid = reasons.length > 0;
  const counted: Parts = invalid ? {} : given;
  return {
    total,
    principal: counted.principal ?? ZERO,
    interest: counted.interest ?? ZERO,
    commission: counted.commission ?? ZERO,
    other: counted.other ?? ZERO,
    unallocated: invalid ? total : total.minus(sum),
    invalid,
    entered: parts.length > 0,
    reasons,
  };
}
