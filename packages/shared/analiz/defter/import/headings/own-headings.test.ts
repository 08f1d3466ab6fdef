/*
 * Prepares small lists as an import would and checks that their first five headings come back as
 * typed, with the sums appended behind them naming the columns they add up.
 */
import { expect, test } from 'vitest';
import { prepareBookSheets } from '../prepare.ts';
import { shownRows } from './own-headings.ts';

// Paid 950 is 1.000 less 50, so each sum names one column; of 900 split into 500 and 400 only the
// 400 is named, and a sum without columns stays bare.
test.each([
  [
    'Tarih;Misafir;Ödenen;Brüt Kazanç;Hizmet Bedeli\n05.03.2025;Anna;950;1.000;50',
    'Gelir tutarı: Brüt Kazanç|Gider tutarı: Hizmet Bedeli',
  ],
  [
    'Tarih;Kiracı;Kira;Eşimin Payı;Benim Payım\n05.03.2025;Can;900;500;400',
    'Gelir tutarı: Benim Payım|Gider tutarı',
  ],
])('the window offers a list’s columns by their own headings: %s', (list, sums) => {
  const rows = list.split('\n').map((line) => line.split(';'));
  const period = { startDate: '2025-01-01', endDate: '2025-12-31', today: '2026-02-12', livesOfDues: false };
  const [sheet] = prepareBookSheets([{ name: '', rows }], period);
  const [headings = []] = shownRows(sheet?.rows ?? [], rows, 1);
  expect(headings.slice(0, 5)).toEqual(rows[0]);
  expect(headings.slice(5).join('|').replaceAll('\u00a0', ' ')).toBe(sums);
});
