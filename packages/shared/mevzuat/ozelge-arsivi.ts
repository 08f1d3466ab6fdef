/*
 * Passes three limits for rulings to `defined`, together with the reasoning behind them and a
 * date.
 */
import { defined } from '../money/defined.ts';

export const OZELGE_ARSIV = defined(
  { alintiUzunlugu: 260, satirMaddeSiniri: 4, maddeTaramaSiniri: 2000 },
  'Program yöntemi: bir özelge paragrafının konusu ilk iki üç satırından anlaşılır; madde atıfları metinden, en yeni özelgelerden başlanarak okunur.',
  '2026-01-01',
);
