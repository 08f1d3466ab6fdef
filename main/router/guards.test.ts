/*
 * Runs requireActiveBank against a test database with an active bank, with the same bank once
 * archived, and with an id that has no row.
 */
import { expect, test } from 'vitest';
import { saveWithHistory } from '../db/history/save.ts';
import { banks } from '../db/schema/index.ts';
import { testBooks } from '../testing/test-books.ts';
import { requireActiveBank } from './guards.ts';

test('a bank takes new records while it is active; a refusal marks the row that chose it', () => {
  const { db, at } = testBooks();
  const bank = saveWithHistory(banks, { name: 'Kıyı Bankası', shortName: 'Kıyı' }, at(0));
  expect(requireActiveBank({ db }, bank.id)).toEqual(bank);
  // The update names the version that the insert returned; from here on the same id is refused, as
  // the guard looks the bank up at each call.
  saveWithHistory(banks, { id: bank.id, version: bank.version, status: 'arsiv' }, at(1));
  const refusal = (path: string, message: string) =>
    expect.objectContaining({
      code: 'DOGRULAMA',
      details: { issues: [{ path, message: expect.stringContaining(message) }] },
    });
  expect(() => requireActiveBank({ db }, bank.id, 'items.2.bankId')).toThrow(
    refusal('items.2.bankId', 'kapalı veya arşivde'),
  );
  // Without a path argument the issue lands on the default field, bankId.
  expect(() => requireActiveBank({ db }, 'yok')).toThrow(
    refusal('bankId', 'Seçilen banka bulunamadı. Listeden geçerli bir kayıt seçin.'),
  );
});
