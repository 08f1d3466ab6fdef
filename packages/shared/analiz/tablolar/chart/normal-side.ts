export type BalanceSide = 'borc' | 'alacak';

/** The mark with which the chart shows a contra account or a deducted item. */
export const MINUS_MARK = /\(-\)/;

export const isDeduction = (label: string): boolean => MINUS_MARK.test(label);

export const INCOME_GROUP_SIDE: Readonly<Record<string, BalanceSide>> = {
  60: 'alacak',
  61: 'borc',
  62: 'borc',
  63: 'borc',
  64: 'alacak',
  65: 'borc',
  66: 'borc',
  67: 'alacak',
  68: 'borc',
  69: 'borc',
};

/** The side on which an account normally carries its balance. */
export function normalSideOf(accountCode: string, label: string): BalanceSide {
  const deduction = isDeduction(label);
  if (/^[12]/.test(accountCode)) return deduction ? 'alacak' : 'borc';
  if (/^[345]/.test(accountCode)) return deduction ? 'borc' : 'alacak';
  return INCOME_GROUP_SIDE[accountCode.slice(0, 2)] ?? 'borc';
}
