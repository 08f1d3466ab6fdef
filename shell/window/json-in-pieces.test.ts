/*
 * Holds the joined pieces against what JSON.stringify gives for the same value.
 */
import { expect, test } from 'vitest';
import { jsonInPieces } from './json-in-pieces.ts';

test('a long answer reads as if it had been written at once', async () => {
  const row = { id: 1, none: undefined, when: new Date(0), sources: [undefined, 'ğ"\\'] };
  const rows = Array.from({ length: 1201 }, () => row);
  // Four code units a round: the cut at 200,000 falls between rounds, but inside the emoji once
  // `odd` shifts it by one.
  const text = '"ş😀'.repeat(100_001);
  for (const answer of [
    { ok: true, data: { rows, text, odd: ` ${text}`, '"a"': [], none: {}, missing: undefined } },
    rows,
    text,
    null,
  ])
    expect((await jsonInPieces(answer)).join('')).toBe(JSON.stringify(answer));
  expect(await jsonInPieces(undefined)).toEqual([]);
});
