import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { outsideBusiness } from './outside-business.ts';

test.each([
  ['679', 'Araç satış kârı', 'fixedAssets'],
  ['679', 'Aktif satış karı', 'fixedAssets'],
  ['679', 'MDV sat. karı', 'fixedAssets'],
  ['679', 'Oto satış karı', 'fixedAssets'],
  ['679', 'Araç satış primi', undefined],
  ['679', 'Araç yıkama satış geliri', undefined],
  ['780', 'Kredi kurfarkı', 'debts'],
  ['780', 'Kredi faizi', undefined],
])('the money of %s “%s” is that of %s', (code, accountName, owner) => {
  const lines = trialBalance({ 300: -1000, [code]: code === '780' ? 100 : -100 }).map((line) =>
    line.accountCode === code ? { ...line, accountName } : line,
  );
  const owned = Object.entries(outsideBusiness(lines, null, () => undefined));
  expect(owned.find(([, { value }]) => !value.isZero())?.[0]).toBe(owner);
});
