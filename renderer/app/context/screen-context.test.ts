/*
 * Checks which run a screen shows for a requested id and a period, and which periods the reason
 * names when there is none.
 */
import { expect, test } from 'vitest';
import { baglamdakiCalistirma } from './screen-context.ts';

const periods = [{ id: 'p06', label: '2025/06' }];
/**
 * r2 still says '2025/03' while its period is now '2025/06'; the expected text holds only the
 * present name, and '2025/12' once despite two runs.
 */
const runs = [
  { id: 'r3', periodId: 'p12', periodLabel: '2025/12' },
  { id: 'r2', periodId: 'p06', periodLabel: '2025/03' },
  { id: 'r1', periodId: 'p12', periodLabel: '2025/12' },
  { id: 'r0', periodId: 'p24', periodLabel: '2024/12' },
];

test.each([
  ['the requested one', 'p12', 'r1', 'r1'],
  ["the period's newest when the requested one is gone", 'p06', 'yok', 'r2'],
  ['the newest of all without a period', undefined, undefined, 'r3'],
  ['none for a period without runs', 'p03', undefined, undefined],
])('a screen shows %s', (_, periodId, requested, chosen) => {
  const { run, neden } = baglamdakiCalistirma(runs, { periodId, runId: requested, periods });
  expect(run?.id).toBe(chosen);
  if (!chosen) expect(neden).toContain('2024/12, 2025/06 ve 2025/12 dönemlerinde var');
});
