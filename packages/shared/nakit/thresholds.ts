import { defined } from '../money/defined.ts';

const VALID_FROM = '2026-01-01';

export const DAILY_CARD_WINDOWS = defined<readonly number[]>(
  [1, 7, 30],
  'Finans biriminin günlük, haftalık ve aylık ödeme ufku.',
  VALID_FROM,
);

export const FORECAST_HORIZON_DAYS = defined(
  30,
  'Günlük finans tahmini bugünle birlikte bir ayı kapsar.',
  VALID_FROM,
);

export const BALANCE_MAX_AGE_DAYS = defined(
  7,
  'Haftada bir girilen bakiye güncel sayılır; daha eskisiyle yapılan tahmin yanıltır.',
  VALID_FROM,
);

/** The alert says that no forecast is made, so it comes at the very age at which that is so. */
export const BALANCE_ALERT_DAYS = BALANCE_MAX_AGE_DAYS;
