// The fractions by which the exemption divides amounts: distribution keys and the qualified expense ratio.
import { D, type Decimal, ONE, toRatio } from '../../money/decimal.ts';
import type { TgbKeyKind } from './records.ts';

/**
 * Counted on the trimmed text, and also put into the refusal message, so the rule and its wording
 * change together.
 */
export const TGB_MIN_RATIONALE_LENGTH = 10;

/** As a record keeps it: none of the four unless the cost is shared. */
export interface KeyFields {
  keyKind: TgbKeyKind | null;
  /**
   * Numerator and denominator stay text until validateKey has checked them; they then become
   * Decimals without passing through a floating-point number.
   */
  keyNumerator: string | null;
  keyDenominator: string | null;
  keyRationale: string | null;
}

/**
 * A caller has to test ok before the type lets it read either the value or the message.
 */
type Checked<Value> = ({ ok: true } & Value) | { ok: false; message: string };

const failure = (message: string) => ({ ok: false, message }) as const;

/**
 * Plain digits with an optional dot and decimals: "12.5" passes, while "12,5", "-1", ".5" and
 * "1e3" do not. Signs are excluded here, so later checks need no lower bound.
 */
const PLAIN_NUMBER = /^\d+(\.\d+)?$/;

/**
 * Checks run from missing fields to format to size, and the first one that fails gives the
 * message. Text is tested before it reaches D, so only well-formed numbers are compared and
 * divided.
 */
export function validateKey(key: Omit<KeyFields, 'keyKind'> | null): Checked<{ share: Decimal }> {
  const numerator = key?.keyNumerator?.trim();
  const denominator = key?.keyDenominator?.trim();
  if (!key?.keyRationale || !numerator || !denominator) return failure('Dağıtım anahtarı girilmemiş.');
  if (key.keyRationale.trim().length < TGB_MIN_RATIONALE_LENGTH)
    return failure(
      `Dağıtım anahtarının gerekçesi zorunludur (en az ${TGB_MIN_RATIONALE_LENGTH} karakter): paylaştırmanın neden bu ölçüyle yapıldığını yazın.`,
    );
  if (!PLAIN_NUMBER.test(numerator) || !PLAIN_NUMBER.test(denominator))
    return failure('Dağıtım anahtarının payı ve paydası sıfır ya da pozitif sayı olmalıdır.');
  const whole = D(denominator);
  // "0" and "0.00" both match the number pattern, so zero has to be caught before the division
  // below.
  if (whole.isZero()) return failure('Dağıtım anahtarının paydası sıfırdan büyük olmalıdır.');
  // Equality is allowed, which keeps the share between 0 and 1 inclusive: 5 of 5 gives 1, and 0 of
  // 5 gives 0.
  if (whole.lessThan(numerator)) return failure('Dağıtım anahtarının payı paydasını aşamaz.');
  return { ok: true, share: D(numerator).div(whole) };
}

/** The parts always add up to the amount: what rounding leaves over is taxable. */
export function splitByKey(amountMinor: number, key: Omit<KeyFields, 'keyKind'> | null) {
  const checked = validateKey(key);
  // The reason is dropped here; a caller that wants to show it calls validateKey itself.
  if (!checked.ok) return null;
  // Only the exempt part is rounded, and the taxable part is found by subtraction. With a key of 1
  // to 3, 1000 gives 333 exempt and 667 taxable; rounding both parts separately could lose or add
  // a unit.
  const exemptMinor = checked.share.times(amountMinor).round().toNumber();
  return { exemptMinor, taxableMinor: amountMinor - exemptMinor, share: checked.share };
}

export interface QualifiedExpense {
  ratioText: string | null;
  qualifiedExpenseMinor: number | null;
  totalExpenseMinor: number | null;
}

/**
 * message is null exactly when ratio is set, so either field tells the two cases apart.
 */
export type QualifiedRatio =
  | { ratio: Decimal; source: 'girilen' | 'hesaplanan'; message: null }
  | { ratio: null; source: null; message: string };

/**
 * Allows at most six decimals. "1.5" still matches, which is why the value is compared with ONE
 * afterwards.
 */
const WRITTEN_RATIO = /^[01](\.\d{1,6})?$/;

/** The part of an intellectual property right's income that can be exempt. */
export function qualifiedRatio({
  ratioText,
  qualifiedExpenseMinor: qualified,
  totalExpenseMinor: total,
}: QualifiedExpense): QualifiedRatio {
  const unknown = (message: string): QualifiedRatio => ({ ratio: null, source: null, message });
  const written = ratioText?.trim();
  // A written ratio wins over the amounts, and an invalid one is reported instead of falling back
  // to them. Blank text counts as not written.
  if (written) {
    if (!WRITTEN_RATIO.test(written))
      return unknown('Nitelikli harcama oranı 0 ile 1 arasında bir ondalık sayı olmalıdır.');
    const ratio = D(written);
    return ratio.greaterThan(ONE)
      ? unknown("Nitelikli harcama oranı 1'i aşamaz.")
      : { ratio, source: 'girilen', message: null };
  }
  // Compared with null, not by truthiness, because a qualified expense of 0 is a real answer and
  // gives a ratio of 0.
  if (qualified === null || total === null)
    return unknown(
      'Nitelikli harcama oranı için belgedeki oran ya da nitelikli ve toplam harcama tutarları girilmelidir.',
    );
  if (total <= 0) return unknown('Toplam harcama sıfırdan büyük olmalıdır; oran hesaplanamadı.');
  if (qualified < 0 || qualified > total)
    return unknown('Nitelikli harcama, sıfır ile toplam harcama arasında olmalıdır.');
  // The checks above keep the quotient within 0 and 1: 300 of 400 gives 0.75.
  return { ratio: toRatio(D(qualified).div(total)), source: 'hesaplanan', message: null };
}
