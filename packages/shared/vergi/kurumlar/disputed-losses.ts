import { D, type Decimal } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import { tlMetni } from '../hesap/texts.ts';

/** The corporate tax of a calculation if past losses don't lower the minimum tax, which is disputed. */
export function zararDusulmezseKv({ bilgiler }: VergiSonuc): Decimal | null {
  const tax = bilgiler.zararDusulmezseKv;
  return typeof tax === 'string' ? D(tax) : null;
}

/** An amount that rests on the disputed losses is an estimate, and says what it would be without them. */
export function zararSuphesiyle(amount: Figure, zararDusulmezse: Decimal | null): Figure {
  if (!amount.value || !zararDusulmezse || zararDusulmezse.equals(amount.value)) return amount;
  const doubt = `Geçmiş yıl zararları asgari vergi matrahından düşülmezse ${tlMetni(zararDusulmezse)} olur.`;
  return {
    ...amount,
    status: amount.status === 'kesin' ? 'tahmini' : amount.status,
    note: [amount.note, doubt].filter(Boolean).join(' '),
  };
}
