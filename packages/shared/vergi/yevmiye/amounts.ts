/*
 * Carries amounts from a calculation to a journal line without losing track of what is unknown. An
 * amount is either a rounded value without a reason, or no value with a reason; the helpers keep
 * these two apart through sums, differences and signs. A figure enters through `tutarOf` and a
 * plain number through `tutarDeger`. The two tests at the end decide whether a line or an entry
 * has something to show.
 */
import { D, type Decimal, type DecimalInput, toMoney, ZERO } from '../../money/decimal.ts';
import { type Figure, type FigureStatus, STATUS_RANK } from '../../money/figure.ts';

/** What a builder puts on a line. A missing amount never becomes zero: it keeps its name and says why. */
export interface JournalAmount {
  /** Rounded to kuruş. */
  value: Decimal | null;
  label: string;
  reason: string | null;
  status: FigureStatus;
}

const NO_REASON = 'bilgi eksik';

const known = (label: string, value: Decimal, status: FigureStatus): JournalAmount => ({
  value: toMoney(value),
  label,
  reason: null,
  status,
});

export const eksikTutar = (label: string, reason: string): JournalAmount => ({
  value: null,
  label,
  reason,
  status: 'eksik',
});

/**
 * Only null and undefined are missing; zero is a known amount.
 */
export const tutarDeger = (
  value: DecimalInput | null | undefined,
  label: string,
  reason = NO_REASON,
): JournalAmount =>
  value === null || value === undefined ? eksikTutar(label, reason) : known(label, D(value), 'kesin');

/** A partial total is never booked. */
export function tutarOf(figure: Figure | null | undefined, label: string, absent?: string): JournalAmount {
  if (!figure) return eksikTutar(label, absent ?? 'hesap sonucunda bu tutar bulunmuyor');
  const { value, status, note } = figure;
  // The figure's own note explains best, then the caller's text, then the general one.
  if (!value || status === 'eksik') return eksikTutar(label, note ?? absent ?? NO_REASON);
  // The value is dropped but the status stays partial, so this case can still be told from a
  // wholly missing amount.
  if (status === 'kismi')
    return { ...eksikTutar(label, note ?? 'tutar kısmi toplamdır; bazı kaynaklar eksik'), status };
  return known(label, value, status);
}

/** "Stopaj: oran defterde yok." */
export const missingAmountText = ({ label, reason }: JournalAmount): string =>
  `${label}: ${(reason ?? NO_REASON).replace(/\.$/, '')}.`;

/**
 * The first part without a value makes the total missing and is named in its reason. Otherwise the
 * total takes the weakest status among its parts. Without parts it is a certain zero.
 */
export function toplamTutar(label: string, ...parts: readonly JournalAmount[]): JournalAmount {
  let total = ZERO;
  let weakest: FigureStatus = 'kesin';
  for (const part of parts) {
    if (!part.value) return eksikTutar(label, missingAmountText(part));
    total = total.plus(part.value);
    if (STATUS_RANK[part.status] > STATUS_RANK[weakest]) weakest = part.status;
  }
  // Rounded after adding.
  return known(label, total, weakest);
}

export const negated = (amount: JournalAmount): JournalAmount => ({
  ...amount,
  value: amount.value?.negated() ?? null,
});

/**
 * Negating keeps the label and reason of `b`, so when it is missing the reason still names it. 100
 * and 30 give 100 + (−30) = 70.
 */
export const farkTutar = (label: string, a: JournalAmount, b: JournalAmount): JournalAmount =>
  toplamTutar(label, a, negated(b));

/**
 * False for a missing amount as well as for zero and less.
 */
export const pozitif = ({ value }: JournalAmount): boolean => value?.greaterThan(0) ?? false;

/** An entry stays while its amount is missing, so that the proposal can say so. */
export const missingOrPositive = (amount: JournalAmount): boolean => !amount.value || pozitif(amount);
