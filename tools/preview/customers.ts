/*
 * Creates one customer and hangs an opinion, a ledger link, a note and a payment promise on its
 * id, so the customer has to come first.
 */
import type { TestCore } from '#main/testing/test-core.ts';
import { importLedger, TEST_LEDGER } from '#main/testing/test-customers.ts';

/** A customer with a ledger, a note and a promise. */
export async function addCustomerRecords(core: TestCore, companyId: string): Promise<void> {
  const { request } = core;
  // The title is taken from the answer, so the note's counterparty reads exactly as the customer
  // was stored.
  const { id: customerId, title } = await request('musteri.customerCreate', {
    companyId,
    title: 'Çelik Yapı Malzemeleri A.Ş.',
    taxNo: '1234567890',
    city: 'Bursa',
    establishedYear: 2009,
    chequeScore: 842,
    kkbLimitMinor: 48_000_000_00,
    kkbRiskMinor: 21_350_400_00,
  });
  await request('musteri.opinionSave', {
    customerId,
    department: 'finans',
    decision: 'sartli_olumlu',
    score: 4,
    at: '2026-01-08',
  });
  // The ledger goes in before the link, which ties the customer to a counterparty by its code.
  await importLedger(core, companyId, TEST_LEDGER);
  await request('musteri.ledgerLinkSave', { customerId, counterpartyCode: 'C1' });
  await request('senet.create', {
    companyId,
    customerId,
    direction: 'alacak',
    noteNo: 'S-2041',
    counterparty: title,
    issueDate: '2026-01-05',
    dueDate: '2026-01-20',
    amountMinor: 1_285_000_00,
    currency: 'TRY',
  });
  await request('tahsilatSozu.ekle', {
    companyId,
    musteriId: customerId,
    tarih: '2026-01-23',
    tutarMinor: 412_750_00,
  });
}
