import { expect, test } from 'vitest';
import { disabledOf } from './employee-cells.ts';

test.each([
  [true, ['Evet', '2', 'II', '1. derece', '%45', '60 %']],
  [false, ['Hayır', '0', '%0', '%30']],
  [null, ['', 'raporlu']],
])('disabled: %s', (disabled, cells) => {
  expect(cells.map(disabledOf)).toEqual(cells.map(() => disabled));
});
