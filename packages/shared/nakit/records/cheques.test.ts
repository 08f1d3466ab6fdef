/*
 * Checks whether a cheque was open on a past day, worked out from today's status and its dates.
 */
import { expect, test } from 'vitest';
import { type ChequeStatus, wasOpenCheque } from './cheques.ts';

// Settled on 2026-02-10, the first was open at the end of 2025; the third has no such day, so its
// due date decides.
test.each<[ChequeStatus, issued: string | null, due: string, settled: string | null, open: boolean]>([
  ['tahsil_edildi', '2025-11-01', '2026-01-31', '2026-02-10', true],
  ['tahsil_edildi', '2025-11-01', '2026-01-31', '2025-12-31', false],
  ['ciro_edildi', null, '2026-01-31', null, true],
  ['portfoy', '2026-02-03', '2026-05-31', null, false],
  ['iptal', '2025-11-01', '2026-01-31', '2026-02-10', false],
])(
  'at the end of 2025 a cheque that is "%s" today, of %s, due %s, settled %s',
  (status, issueDate, dueDate, settledOn, open) =>
    expect(wasOpenCheque({ status, issueDate, dueDate, settledOn }, '2025-12-31')).toBe(open),
);
