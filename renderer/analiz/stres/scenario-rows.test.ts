/*
 * Checks submissionOf with drafts that are laid over the presets and empty currency fields, so
 * each case names only what it changes.
 */
import { expect, test } from 'vitest';
import { PRESET_ROWS, type ScenarioRow, type StressDraft, submissionOf } from './scenario-rows.ts';

/**
 * The spaces around the name show that it is sent trimmed.
 */
const own = (cells: ScenarioRow['cells']) => [{ code: 'X', name: ' Deneme ', cells }];

// Covers a typographic minus, comma decimals and dots between thousands: 1.250,5 basis points
// divided by 10,000 give 0.12505. The blank fxShock is left out, and 'Not ' fails because only
// three characters remain after trimming.
test.each<[Partial<StressDraft>, unknown]>([
  [{ rows: PRESET_ROWS.map((row) => ({ ...row, name: ` ${row.name}` })), fxSource: 'Dipnot' }, {}],
  [
    { rows: own({ salesChange: '−2,5', interestRateAdd: '1.250,5', collectionDays: '30', fxShock: ' ' }) },
    {
      scenarios: [
        {
          code: 'X',
          name: 'Deneme',
          shock: { salesChange: '-0.025', interestRateAdd: '0.12505', collectionDays: '30' },
        },
      ],
    },
  ],
  [{ rows: own({ salesChange: '1,2,3' }) }, expect.stringContaining('sayı olmalıdır')],
  [{ fxAmount: '-500.000', fxSource: 'Dipnot' }, { fxPosition: { amount: '-500000', source: 'Dipnot' } }],
  [{ fxAmount: '-500.000', fxSource: 'Not ' }, expect.stringContaining('en az 5')],
])('draft %# is sent or refused', (draft, expected) => {
  expect(submissionOf({ rows: PRESET_ROWS, fxAmount: '', fxSource: '', ...draft })).toEqual(expected);
});
