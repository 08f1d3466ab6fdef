/*
 * Compares a typed rate with the code's latest version that isn't "pasif", and returns a question
 * in Turkish if it looks like a percentage, or null if it is plausible or no number.
 */
import { formatParameterValue } from './format-value.ts';
import type { ParameterRecord } from './parameter-record.ts';
import { parameterDecimal } from './versions.ts';

const MANY_TIMES = 10;

type Version = Pick<ParameterRecord, 'code' | 'value' | 'validFrom' | 'status'>;

/** What to ask before a rate is saved that looks like a typed percentage. Nothing is wrong with it for sure. */
export function unusualRateQuestion(
  { code, value }: { code: string; value: string },
  versions: readonly Version[],
): string | null {
  const typed = parameterDecimal({ value });
  // The latest start wins, even one still in the future.
  const [last] = versions
    .filter((version) => version.code === code && version.status !== 'pasif')
    .sort((a, b) => b.validFrom.localeCompare(a.validFrom));
  const before = parameterDecimal(last);
  // After 0.25 the limit is 2.5, itself already asked about; without a positive last value, 1
  // still passes.
  const usual = before?.greaterThan(0)
    ? typed?.lessThan(before.times(MANY_TIMES))
    : typed?.lessThanOrEqualTo(1);
  if (!typed || usual) return null;
  const known = last ? ` Bu kodun son değeri: ${formatParameterValue('oran', last.value)}.` : '';
  return `Yazdığınız oran: ${formatParameterValue('oran', value.trim().replace(',', '.'))}.${known} Yüzde 25 için 0,25 yazılır.`;
}
