// A loan with a plan is repaid before its time, or its bank puts a new one in its place: no instalment has that amount.
import { bearsInterest, isInstallmentProduct } from '../../banka/kredi/product.ts';
import type { EngineProduct } from '../../banka/kredi/records.ts';
import { decimalToMinor } from '../../money/minor.ts';
import { foldText } from '../../text/folding.ts';
import { MOST_LATE_INTEREST } from '../ekstre/limits.ts';
import { paysProduct } from './debt-names.ts';
import type { DuePayment } from './due-payments.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';

const namesLoan = (text: string, { contractNo }: EngineProduct): boolean =>
  contractNo !== null && ` ${foldText(text)} `.includes(` ${foldText(contractNo)} `);

/** Any other large sum may be an instalment of a loan that nobody has recorded. */
const ENDS_LOAN = /\b(kapa(ma|tma|nis|ndi)|yapilandir|erken ode)/;

/**
 * The movements that took more than one instalment of a loan whose plan still stands: its number tells whose they were, or
 * that the bank had lent nothing else.
 */
export function repaidEarly(
  products: readonly EngineProduct[],
  dues: readonly DuePayment[],
  movements: readonly UnexplainedMovement[],
): { loan: EngineProduct; movement: UnexplainedMovement }[] {
  const largest = new Map<string, number>();
  for (const { productId, installmentId, planned } of dues)
    if (installmentId) largest.set(productId, Math.max(largest.get(productId) ?? 0, decimalToMinor(planned)));
  return movements.flatMap((movement) => {
    const { companyId, bankId, currency, txDate, amountMinor, text, standsAlone } = movement;
    if (standsAlone || amountMinor >= 0 || !paysProduct(text, '')) return [];
    const lent = products.filter(
      (product) =>
        product.companyId === companyId &&
        product.bankId === bankId &&
        product.currency === currency &&
        product.status !== 'arsiv' &&
        bearsInterest(product) &&
        // A new loan pays back none of itself on its first day.
        (product.usedDate ?? '') < txDate &&
        (product.closedFrom === null || product.closedFrom >= txDate),
    );
    const named = lent.filter((product) => namesLoan(text, product));
    const [loan, another] = named.length || !ENDS_LOAN.test(foldText(text)) ? named : lent;
    const most = loan && isInstallmentProduct(loan) && largest.get(loan.id);
    return most && !another && -amountMinor > most * (1 + MOST_LATE_INTEREST.value) ? { loan, movement } : [];
  });
}
