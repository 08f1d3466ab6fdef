/*
 * Puts a customer ledger into a core the way a user would: a CSV file is offered to the file
 * dialog, uploaded, and imported with the columns that the upload suggests. `testCustomers`
 * prepares the company, period and customer on top of `testCash`, and its `core` and `companyId`
 * are what `importLedger` takes.
 */
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testCash } from './test-cash.ts';
import type { TestCore } from './test-core.ts';
import { pickLines } from './test-picked-file.ts';

/**
 * By the end of 2025 C1 owes 1.000,00 + 2.500,50 + 700,25 − 1.400,00 = 2.800,75, C11 is 300,00 in
 * credit and O1 comes to zero. The row of 33,00 falls in 2026, outside that year.
 */
export const TEST_LEDGER = [
  'Tarih;Evrak No;Hesap Kodu;Cari Kodu;Cari Unvanı;Borç;Alacak;Borç Bakiye',
  '01.01.2025;;120.01;C1;Çelik Yapı;1.000,00;;',
  '10.09.2025;F-1;120.01;C1;Çelik Yapı;2.500,50;;',
  '20.12.2025;F-2;120.01;C1;Çelik Yapı;700,25;;',
  '25.12.2025;T-1;120.01;C1;Çelik Yapı;;1.400,00;',
  '05.01.2026;F-4;120.01;C1;Çelik Yapı;33,00;;',
  '05.03.2025;T-2;120.01;C11;Demir Gıda;;900,00;',
  '01.06.2025;F-3;120.01;C11;Demir Gıda;600,00;;',
  '01.01.2025;;131.01;O1;Ortak;1.000,00;;',
  '01.07.2025;;131.01;O1;Ortak;;1.000,00;',
];

/** Takes the lines through the upload as the signed-in user, with the layout that it suggests. */
export async function importLedger(
  core: TestCore,
  companyId: string,
  lines: readonly string[],
  fields: Partial<OperationInput<'musteri.ledgerImport'>> = {},
) {
  pickLines(core, lines, 'muavin.csv');
  // `request` uses the session as it stands, so a user must be signed in already.
  const upload = await core.request('musteri.ledgerUpload', {
    companyId,
    kind: 'muavin',
    currency: fields.currency,
  });
  if (upload.status !== 'ok' || !upload.suggestion) throw new Error('Muavinin başlıkları tanınmadı.');
  // The order of the spreads matters: the suggestion may replace the defaults, and the caller's
  // `fields` replace both.
  return core.request('musteri.ledgerImport', {
    companyId,
    kind: 'muavin',
    fileId: upload.fileId,
    currency: 'TRY',
    ...upload.suggestion,
    ...fields,
  });
}

/** A company with the year 2025 and one customer; today is 15 January 2026. */
export async function testCustomers() {
  const cash = await testCash();
  const { owner, companyId } = cash;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const customer = await owner.call('musteri.customerCreate', {
    companyId,
    title: 'Çelik Yapı A.Ş.',
    taxNo: '1234567890',
  });
  return { ...cash, periodId, customer, customerId: customer.id };
}
