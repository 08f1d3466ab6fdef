/*
 * Caps on the size, number, lifetime and preview length of uploads, each given to defined with its
 * reason and a date; users read the number from value.
 */
import { defined } from '#shared/money/defined.ts';

const BYTES_PER_MB = 1024 * 1024;

/**
 * 20 * 1024 * 1024 = 20,971,520 bytes, and a file of exactly that size still passes. The refusal
 * in readPicked spells out 20 MB, so both change together.
 */
export const UPLOAD_MAX_FILE_BYTES = defined(
  20 * BYTES_PER_MB,
  'Teknik sınır: yüz binlerce satırlık bir mizan da bunun altında kalır.',
  '2026-01-01',
);
export const UPLOAD_SESSIONS_PER_USER = defined(
  5,
  'Teknik sınır: açık yüklemelerin dosyaları bellekte tutulur.',
  '2026-01-01',
);
export const UPLOAD_SESSION_TTL_MINUTES = defined(
  60,
  'Teknik sınır: yarım bırakılan yükleme bir saat sonra bellekten silinir.',
  '2026-01-01',
);
export const UPLOAD_PREVIEW_LINES = defined(50, 'Önizlemede bir ekranı dolduran satır sayısı.', '2026-01-01');
