import { defined } from '../money/defined.ts';

export const OZELGE_ARSIV = defined(
  { alintiUzunlugu: 260 },
  'Program yöntemi: bir özelge paragrafının konusu ilk iki üç satırından anlaşılır.',
  '2026-01-01',
);
