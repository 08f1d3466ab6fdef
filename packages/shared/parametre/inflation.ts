import type { Decimal } from '../money/decimal.ts';
import { defined } from '../money/defined.ts';
import type { ParameterSet } from './versions.ts';
import { warningLimit } from './warning-limit.ts';

export const INFLATION_PARAMETER_CODE = defined<string>(
  'TUFE_YILLIK',
  'TÜİK Tüketici Fiyat Endeksi, bir önceki yılın aynı ayına göre değişim.',
  '2026-10-17',
);

/** A year's consumer-price inflation on the date, as a fraction. Until it is recorded, the last known one judges a return as well. */
export const inflationOn = (parameters: ParameterSet, asOf: string): Decimal | null =>
  warningLimit(parameters, INFLATION_PARAMETER_CODE.value, asOf)?.value ?? null;
