// What the general support record of a file holds.
import type { Decimal } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { bigIntToMinor, decimalToMinor, minorToDecimal, sumMinor } from '../../money/minor.ts';
import type { PaymentFacts } from '../dosya/payments.ts';
import type { RecordedSupport } from '../kosgeb/support-amount.ts';
import { isContracted, TKD_ENDED_STAGES, type TkdStage } from './codes.ts';

interface FileMoney {
  stage: TkdStage;
  /** What the whole project may bring, and what the decision letters have granted so far. */
  expected: Figure;
  entitled: Figure | undefined;
  payments: readonly PaymentFacts[];
  /** Of the advance, what still has to go back without a refund for it. */
  owedAdvanceMinor: number;
}

const largestOf = (amounts: readonly (Decimal | null | undefined)[]): Decimal | null =>
  amounts.reduce<Decimal | null>(
    (largest, amount) => (amount && !largest?.greaterThan(amount) ? amount : largest),
    null,
  );

/** What the institution pays to the tax office in the company's place is support as much as what it pays to the company. */
export const brings = ({ direction, kind }: Pick<PaymentFacts, 'direction' | 'kind'>): boolean =>
  direction === 'giris' || kind === 'borc_mahsubu';

/** What is granted or expected while money is still to come, then what was paid; less what goes back. */
export function supportOfFile(money: FileMoney): RecordedSupport {
  const { stage, expected, entitled, payments, owedAdvanceMinor } = money;
  const total = (some: readonly PaymentFacts[]) =>
    bigIntToMinor(sumMinor(some.map(({ amountMinor }) => amountMinor)));
  const incoming = payments.filter(brings);
  const received = incoming.filter(({ state }) => state === 'gerceklesti');
  const returned =
    total(payments.filter(({ kind, state }) => kind === 'iade' && state !== 'iptal')) + owedAdvanceMinor;
  if (stage === 'reddedildi') return { decision: stage, amountState: 'bilinmiyor', amountMinor: null };
  const isOver =
    stage === 'sonlandirildi' ||
    (TKD_ENDED_STAGES.includes(stage) &&
      received.length > 0 &&
      !incoming.some(({ state }) => state === 'beklenen'));
  if (isOver) {
    const left = Math.max(0, total(received) - returned);
    return left
      ? { decision: 'onaylandi', amountState: 'kesin', amountMinor: left }
      : { decision: 'geri_alindi', amountState: 'bilinmiyor', amountMinor: null };
  }
  const decision = isContracted({ stage }) ? 'onaylandi' : 'basvuru';
  const isFinal = stage === 'tamamlandi' && entitled?.status === 'kesin';
  // The project brings no less than it has been granted or paid already, whatever its budget lets expect.
  const known = [expected.value, entitled?.value, received.length ? minorToDecimal(total(received)) : null];
  const value = isFinal ? entitled.value : largestOf(known);
  if (!value) return { decision, amountState: 'bilinmiyor', amountMinor: null };
  return {
    decision,
    amountState: isFinal ? 'kesin' : 'on_hesap',
    amountMinor: Math.max(0, decimalToMinor(value) - returned),
  };
}
