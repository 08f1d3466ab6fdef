/*
 * Checks to whom outsideBusiness gives an income or expense, judged by account names, and what
 * unnamedResults then reports as still open. Small trial balances are built with debits above zero
 * and credits below, and single accounts are renamed to try out the wording. The result of the
 * first function is handed to the second, as the notes depend on which owners got nothing.
 */
import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { lenderFinder } from './current-accounts.ts';
import { outsideBusiness, unnamedResults } from './outside-business.ts';

// An undefined owner means that the amount stays with the business.
test.each([
  ['679', 'Araç satış kârı', 'fixedAssets'],
  ['679', 'Aktif satış karı', 'fixedAssets'],
  ['679', 'MDV sat. karı', 'fixedAssets'],
  ['679', 'Oto satış karı', 'fixedAssets'],
  ['679', 'Araç satış primi', undefined],
  ['679', 'Araç yıkama satış geliri', undefined],
  ['679', 'Ada Nakliyat tasfiye kârı', 'securities'],
  ['679', 'Bağlı ortaklık pay devir kârı', 'securities'],
  ['679', 'Arsa payı devri', undefined],
  ['780', 'Kredi kurfarkı', 'debts'],
  ['780', 'Kredi faizi', undefined],
])('the money of %s “%s” is that of %s', (code, accountName, owner) => {
  // The loan on 300 is needed: without any loan account, exchange differences are not given to
  // debts.
  const lines = trialBalance({ 300: -1000, [code]: code === '780' ? 100 : -100 }).map((line) =>
    line.accountCode === code ? { ...line, accountName } : line,
  );
  const owned = Object.entries(outsideBusiness(lines, null, () => undefined));
  expect(owned.find(([, { value }]) => !value.isZero())?.[0]).toBe(owner);
});

test.each([
  ['Ada Lojistik faiz geliri', 'lent', 0],
  ['Ada Lojistik A.Ş.', 'lent', 0],
  ['Grup faiz gelirleri', 'lent', 0],
  ['Ada Enerji faiz geliri', undefined, 1],
  ['Faiz gelirleri', undefined, 1],
  ['Ada Bank mevduat faizi', undefined, 0],
])('interest that was added to a sister company’s account is known by “%s”', (accountName, owner, notes) => {
  const names: Record<string, string> = { 13301: 'Ada Lojistik A.Ş. ödünç', 64201: accountName };
  // The 150 on 13301 leave room for the interest of 100; were they less than 100, it would count
  // as paid and have no owner.
  const lines = trialBalance({ 102: 50, 13301: 150, 500: -100, 64201: -100 }).map((line) => ({
    ...line,
    accountName: names[line.accountCode] ?? line.accountName,
  }));
  const lenderOf = lenderFinder([lines]);
  const outside = outsideBusiness(lines, null, lenderOf);
  expect(Object.entries(outside).find(([, { value }]) => !value.isZero())?.[0]).toBe(owner);
  // Nothing was given to cash here, so its zero amount serves as an empty renewal fund.
  const noFund = { put: outside.cash, used: outside.cash };
  expect(unnamedResults(lines, outside, noFund, lenderOf)).toHaveLength(notes);
});

test.each([false, true])('a ledger is asked for only where none was read (%s)', (areVouchersRead) => {
  // Both the bank and the customer account are in euros, so the gain on 646 has no single owner
  // and stays unnamed.
  const lines = trialBalance({ 102: 100, 120: 50, 500: -100, 646: -50 }).map((line) =>
    /^1/.test(line.accountCode) ? { ...line, accountName: 'EUR hesabı' } : line,
  );
  const outside = outsideBusiness(lines, null, () => undefined);
  const noFund = { put: outside.debts, used: outside.debts };
  const [note] = unnamedResults(lines, outside, noFund, undefined, areVouchersRead);
  expect(note).toContain('“Banka kur farkı”');
  expect(note?.includes('muavin yüklenip')).toBe(!areVouchersRead);
});
