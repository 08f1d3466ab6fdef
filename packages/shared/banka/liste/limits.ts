/*
 * Caps for importing lists, each wrapped by `defined` with its reason and a date; code that
 * applies one reads the number from `.value`, as `headRows` does with the header scan.
 */
import { defined } from '../../money/defined.ts';

const inMemory = (value: number) =>
  defined(value, 'Seçilen dosya yüklenene kadar bellekte tutulur.', '2026-01-01');
const reviewed = (value: number) => defined(value, 'Her satır önizlemede gözden geçirilir.', '2026-01-01');

export const IMPORT_MAX_FILE_BYTES = inMemory(20 * 1_048_576);
export const IMPORT_MAX_SHEETS = inMemory(20);
export const IMPORT_MAX_ROWS = inMemory(10_000);
export const IMPORT_MAX_COLUMNS = inMemory(60);
export const IMPORT_SESSIONS_PER_USER = inMemory(3);
export const IMPORT_SESSION_TTL_MINUTES = inMemory(60);

export const LIMIT_IMPORT_MAX_LINES = reviewed(500);
export const DBS_IMPORT_MAX_LINES = reviewed(2000);
export const LC_IMPORT_MAX_LINES = reviewed(2000);

export const IMPORT_HEADER_SCAN_ROWS = defined(
  30,
  'Bankalar başlığın üstüne müşteri bilgilerini yazar.',
  '2026-01-01',
);
/**
 * Taken in whole lira, 1e13 is 1e15 kuruş, which still lies below 2^53, about 9.007e15, up to
 * which a number holds every integer exactly.
 */
export const IMPORT_MAX_AMOUNT = defined(
  1e13,
  'Daha büyük tutar kuruşuyla birlikte tam saklanamaz.',
  '2026-01-01',
);
export const IMPORT_MAX_SERIAL_DATE = defined(109_574, '31 Aralık 2199’un gün sayısı.', '2026-01-01');
