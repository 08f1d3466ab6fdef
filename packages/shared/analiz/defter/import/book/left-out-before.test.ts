import { expect, test } from 'vitest';
import { cancelledLately } from './left-out-before.ts';

test.each([
  ['all of a month’s', 3, 0, 1],
  ['a single one', 1, 0, 0],
  ['some of a month’s', 3, 1, 0],
])('costs of a name that was cancelled are asked about when they come again: %s', (_, gone, kept, asked) => {
  const cost = (entryDate: string) => ({
    kind: 'gider' as const,
    entryDate,
    description: 'Komisyon Tutarı',
    amountMinor: 1,
  });
  const ofJanuary = (count: number) => Array.from({ length: count }, () => cost('2026-01-05'));
  expect(cancelledLately([cost('2026-02-05')], ofJanuary(kept), ofJanuary(gone))).toHaveLength(asked);
});
