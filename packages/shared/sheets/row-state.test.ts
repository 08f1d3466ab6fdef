/*
 * Pins how rowState tells paid from unpaid wordings.
 */
import { expect, test } from 'vitest';
import { rowState } from './row-state.ts';

// “Ödeme yapılamadı” loses “odeme ” and then the “a” before “madi”, leaving “yapilmadi”, which is
// waiting.
test.each([
  ['Gecikmeli ödendi', 'done'],
  ['Ödeme yapıldı', 'done'],
  ['Ödeme yapılmadı', 'waiting'],
  ['Tahsil edilmedi', 'waiting'],
  ['Tahsil edilemedi', 'waiting'],
  ['Ödeme yapılamadı', 'waiting'],
  ['Ödenmedi (gecikmiş)', 'waiting'],
  ['Kısmen ödendi', 'unknown'],
  ['Para geldi', 'done'],
  ['Hesaba geçti', 'done'],
  ['Henüz gelmedi', 'waiting'],
  ['Yatmadı', 'waiting'],
])('a list’s "%s" is %s', (cell, state) => expect(rowState(cell)).toBe(state));
