/*
 * Constants of the law that the other modules share, each kept with its legal basis and a date.
 */
import { defined } from '#shared/money/defined.ts';

/** The year before it closes with the first adjusted balance sheet. */
export const INFLATION_ADJUSTMENT_FIRST_YEAR = defined<number>(
  2024,
  'VUK mükerrer md. 298/A ve geçici md. 33; 555 Sıra No.lu VUK Genel Tebliği.',
  '2023-12-30',
);

/**
 * A fallback: suspendedYearsOf uses it only when the parameter set yields no usable year.
 */
export const INFLATION_ADJUSTMENT_SUSPENDED_YEARS = defined<readonly number[]>(
  [2025, 2026, 2027],
  'VUK geçici md. 37: 2025, 2026 ve 2027 hesap dönemlerinde mali tablolar enflasyon düzeltmesine tabi tutulmaz.',
  '2025-01-01',
);

export const INFLATION_PARAMETER_CODES = defined(
  { suspendedYears: 'ENFLASYON_DUZELTMESI_ASKI_YILLARI', yiUfe: 'YI_UFE' },
  'VUK mükerrer md. 298/A: düzeltmede TÜİK Yurt İçi Üretici Fiyat Endeksi kullanılır; her ayın endeksi o ayda başlayan bir sürümdür.',
  '2023-12-30',
);

/**
 * Shown in place of an adjusted ratio when there is no factor to compute it with.
 */
export const INFLATION_NO_SERIES_MESSAGE =
  'Dönem başının ve sonunun Yİ-ÜFE endeksi yasal parametre defterinde olmadığı için düzeltilmiş değer hesaplanamadı.';
