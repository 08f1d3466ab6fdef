/*
 * Sets the bounds and languages of OCR runs. Each entry holds its value with the reason for it and
 * a date, and callers take the bare value from .value.
 */
import { defined } from '#shared/money/defined.ts';

export const OCR_MAX_PAGES = defined(
  20,
  'Teknik sınır: 20 sayfanın okunması birkaç dakika sürer; beyanname ekleri ve bilançolar bunun altındadır.',
  '2026-01-01',
);
export const OCR_MIN_IMAGE_SIDE = defined(
  600,
  'Teknik eşik: A4 sayfa 75 noktada bile 620 × 877 noktadır; daha küçük görüntüler logo, kaşe ve imzadır.',
  '2026-01-01',
);
/** Turkish first: the engine prefers the words of the first language. */
export const OCR_LANGUAGES = defined(
  ['tur', 'eng'],
  'Belgeler Türkçedir; yabancı ortaklı şirketlerin tablolarında İngilizce başlıklar da bulunur.',
  '2026-01-01',
);
