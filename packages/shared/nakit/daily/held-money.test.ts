import { expect, test } from 'vitest';
import { src } from '../../money/source-ref.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import { unheldMoney } from './held-money.ts';

const balance = (balanceDate: string, totalMinor: bigint): EngineBalance => ({
  id: balanceDate,
  companyId: 'c',
  bankId: 'b',
  bankAccountId: 'a',
  balanceDate,
  currency: 'USD',
  totalMinor,
  blockedMinor: 0n,
  source: 'manuel',
  version: 1,
  closedFrom: null,
  updatedAt: `${balanceDate}T06:00:00.000Z`,
});

test.each([
  ['hasn’t changed since the week before', [balance('2025-12-22', 900n), balance('2025-12-29', 900n)], 1],
  ['fell by as much', [balance('2025-12-22', 1100n), balance('2025-12-29', 900n)], 0],
  ['is the account’s only one', [balance('2025-12-29', 900n)], 0],
])(
  'what a later statement tells of a day lacks in the balance of that day if it %s',
  (_, history, lacking) => {
    const money = {
      companyId: 'c',
      bankId: 'b',
      bankAccountId: 'a',
      currency: 'USD',
      date: '2025-12-29',
      writtenAt: '2026-01-05T06:00:00.000Z',
      amountMinor: -200n,
      withPapers: false,
      source: src('kayit', 'p', 'Ödeme'),
    };
    const [row = balance('2025-12-29', 0n)] = history.slice(-1);
    const { later, unseen } = unheldMoney([money], [{ bankId: 'b', history, row }]);
    expect(later.length + unseen.length).toBe(lacking);
  },
);
