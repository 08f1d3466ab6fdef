// How the reported risk compares with the company's own records, and how much of it sits with few banks.
import { combineDiff, combineSum } from '../../money/combine.ts';
import { moneyEquals } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { compareText } from '../../text/folding.ts';
import { CONCENTRATION_TOP_N, type CrossCheckStatus } from './thresholds.ts';

export const ONE_KURUS = '0.01';

export interface CrossCheck extends Record<'findeksRisk' | 'productRisk' | 'difference', Figure> {
  status: CrossCheckStatus;
}

/** `incomparable` says why the report and the products can't tell of the same debts. */
export function crossCheckOf(
  findeksRisk: Figure,
  productRisk: Figure,
  incomparable: string | null = null,
): CrossCheck {
  const without = (note: string): CrossCheck => ({
    findeksRisk,
    productRisk,
    difference: missing(note, [], [], 'para'),
    status: 'karsilastirilamadi',
  });
  if (incomparable) return without(incomparable);
  if (!findeksRisk.value || !productRisk.value || productRisk.status === 'kismi')
    return without('Findeks ve ürün riski birlikte bilinmediği için fark hesaplanmadı.');
  return {
    findeksRisk,
    productRisk,
    difference: combineDiff(findeksRisk, productRisk, 'para', 'Findeks − ürün riski farkı'),
    status: moneyEquals(findeksRisk.value, productRisk.value, ONE_KURUS) ? 'uyumlu' : 'farkli',
  };
}

interface BankAmount {
  bankId: string;
  name: string;
  value: Figure;
}

export interface Concentration {
  top: (BankAmount & { share: Figure })[];
  total: Figure;
  topShare: Figure;
}

/** A partial total still gives shares, of the known amounts only; they are then partial too. */
export function concentration(
  items: readonly BankAmount[],
  count: number = CONCENTRATION_TOP_N.value,
): Concentration {
  const total = combineSum(
    items.map((item) => item.value),
    'para',
    'Toplam',
  );
  const shareOf = ({ value, sources }: Figure, what: string) =>
    value && total.value?.greaterThan(0)
      ? figure(value.dividedBy(total.value), sources, { ...total, unit: 'yuzde' })
      : missing(`Toplam sıfır veya bilinmediği için ${what} hesaplanmadı.`, sources, [], 'yuzde');
  const top = items
    .flatMap((item) => (item.value.value ? [{ item, amount: item.value.value }] : []))
    .sort((a, b) => b.amount.comparedTo(a.amount) || compareText(a.item.name, b.item.name))
    .slice(0, count)
    .map(({ item }) => ({ ...item, share: shareOf(item.value, 'pay') }));
  return { top, total, topShare: shareOf(combineSum(top.map((bank) => bank.value)), 'ilk bankaların payı') };
}
