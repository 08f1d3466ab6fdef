// The books are kept in lira: an amount in another currency is a missing one, with its reason.
import type { DecimalInput } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { eksikTutar, type JournalAmount, tutarDeger, tutarOf } from '../../vergi/yevmiye/amounts.ts';

const inLira = (currency: string, amount: JournalAmount): JournalAmount =>
  currency === 'TRY' || amount.value?.isZero()
    ? amount
    : eksikTutar(
        amount.label,
        `tutar ${currency} cinsindendir; işlem günündeki kurla Türk lirasına çevirerek kaydedin`,
      );

export const paraTutari = (
  currency: string,
  label: string,
  value: DecimalInput | null | undefined,
  reason?: string,
): JournalAmount => inLira(currency, tutarDeger(value, label, reason));

export const paraFigure = (
  currency: string,
  figure: Figure | null | undefined,
  label: string,
): JournalAmount => inLira(currency, tutarOf(figure, label));
