/*
 * Fills a test database with customers of three companies and one bank, then compares which
 * contacts are proposed under different scopes and company filters.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { banks, customers } from '../../schema/index.ts';
import { listEmailContacts, listPhoneContacts } from './contacts.ts';

test('phones of customers are proposed only to those who may reach their company', () => {
  const { db, repo, company } = testBooks();
  const [ada, bor] = [company('ADA').id, company('BOR').id];
  const customer = (companyId: string, title: string, phone: string, status?: 'kapali') =>
    saveWithHistory(customers, { companyId, title, phone, status, contactName: 'Ayşe' }, repo);
  customer(ada, 'Demir', '1');
  // A phone of blanks counts as none, so Çelik turns up in no expected list.
  customer(ada, 'Çelik', ' ');
  customer(ada, 'Eski', '2', 'kapali');
  customer(bor, 'Kaya', '3');
  // '5' is missing even from the unfiltered list, because its company is archived.
  customer(company('CAN', 'arsiv').id, 'Uzun', '5');
  const bank = {
    name: 'Ziraat Bankası',
    shortName: 'Ziraat',
    contactPhone: '4',
    contactEmail: 'a@ziraat.example',
  };
  saveWithHistory(banks, bank, repo);
  // The archived twin has the same phone, yet '4' is expected just once.
  saveWithHistory(banks, { ...bank, status: 'arsiv' }, repo);

  const phones = (filter: Parameters<typeof listPhoneContacts>[1]) =>
    listPhoneContacts(db, filter).map(({ value }) => value);
  expect([phones({}), phones({ scope: [ada] }), phones({ scope: [] })]).toEqual([
    ['1', '3', '4'],
    ['1', '4'],
    [],
  ]);
  // BOR lies outside the scope, so '3' drops out although its company is asked for; the bank's
  // phone depends on neither.
  expect(phones({ companyId: bor, scope: [ada] })).toEqual(['4']);
  expect(listPhoneContacts(db)[0]).toEqual({ value: '1', label: 'Ayşe (Demir)', source: 'musteri' });
  const email = { value: 'a@ziraat.example', label: 'Ziraat Bankası', source: 'banka' };
  expect(listEmailContacts(db)).toEqual([email]);
});
