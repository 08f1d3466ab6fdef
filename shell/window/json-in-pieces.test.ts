import { expect, test } from 'vitest';
import { jsonInPieces } from './json-in-pieces.ts';

test('a long answer reads as if it had been written at once', async () => {
  const row = { id: 1, none: undefined, when: new Date(0), sources: [undefined, 'ğ"\\'] };
  const rows = Array.from({ length: 1201 }, () => row);
  for (const answer of [{ ok: true, data: { rows, '"a"': [], missing: undefined } }, rows, null, undefined])
    expect(await jsonInPieces(answer)).toBe(JSON.stringify(answer));
});
