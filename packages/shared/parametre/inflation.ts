import type { Decimal } from '../money/decimal.ts';
import { defined } from '../money/defined.ts';
import type { SourceRef } from '../money/source-ref.ts';
import { formatFraction } from '../text/numbers.ts';
import {
  approvalWord,
  type ParameterSet,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from './versions.ts';

export const INFLATION_PARAMETER_CODE = defined<string>(
  'TUFE_YILLIK',
  'TÜİK Tüketici Fiyat Endeksi, bir önceki yılın aynı ayına göre değişim.',
  '2026-10-17',
);

export interface Inflation {
  /** As a fraction: 0.452 for 45.2 %. */
  value: Decimal;
  sources: SourceRef[];
  label: string;
}

/** A year's consumer-price inflation on the date; none without a readable parameter. */
export function inflationFromParameters(parameters: ParameterSet | null, asOf: string): Inflation | null {
  const code = INFLATION_PARAMETER_CODE.value;
  const version = resolveParameter(parameters, code, asOf);
  const value = parameterDecimal(version);
  if (!version || !value) return null;
  const month = version.validFrom.slice(0, 7);
  const verified = approvalWord(version);
  const sourceLabel = `Yıllık TÜFE ${formatFraction(value)} (${month}, ${verified} parametre)`;
  return {
    value,
    sources: [parameterSource(version, sourceLabel)],
    label: `${code} — ${month} TÜİK (${verified})`,
  };
}
