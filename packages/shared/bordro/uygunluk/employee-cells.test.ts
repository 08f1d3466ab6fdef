/*
 * Runs raw list cells through both readers: a percentage means disabled from 40 up, so %30 is a
 * no, while a bare 2 is a degree. Words of having left are refused only where no exit date stands
 * beside them.
 */
import { expect, test } from 'vitest';
import { disabledOf, leftOnUnknownDay } from './employee-cells.ts';

test.each([
  [true, ['Evet', '✓', 'Yes', '2', 'II', '1. derece', '%45', '60 %']],
  [false, ['Hayır', '0', '%0', '%30']],
  [null, ['', 'raporlu']],
])('disabled: %s', (disabled, cells) => {
  expect(cells.map(disabledOf)).toEqual(cells.map(() => disabled));
});

test.each([
  ['Ayrıldı', null, true],
  ['Terminated', null, true],
  ['Çalışmıyor', null, true],
  ['İşten ayrılmıştır (31.05.2025)', null, true],
  ['Ayrıldı', '2025-06-05', false],
  ['Aktif', null, false],
  [undefined, null, false],
])('who is "%s" since %s is refused without a day: %s', (status, exitDate, isRefused) => {
  expect(leftOnUnknownDay(status, exitDate) !== undefined).toBe(isRefused);
});
