/*
 * Registers a company as a client and builds its office records by passing ids along: the client's
 * id goes into the obligations, the document and the contract, the contract's into the fee, and
 * the fee's into the payment.
 */
import type { TestCore } from '#main/testing/test-core.ts';

/** The sample company as a client: overdue and coming work, an awaited document and a half-paid fee. */
export async function addSampleOffice(
  { request: call, sessions }: TestCore,
  companyId: string,
): Promise<void> {
  const client = await call('ofis.mukellefKaydet', {
    companyId,
    responsibleUserId: sessions.current()?.id,
    startedOn: '2025-01-01',
  });
  const of = { companyId, clientId: client.id };
  for (const taxType of ['KDV', 'Muhtasar']) await call('ofis.yukumlulukKaydet', { ...of, taxType });
  // The range runs across the turn of the year, and the candidates it yields go unchanged into the
  // next call, which turns them into work.
  const { candidates } = await call('ofis.donemIsleri', { from: '2025-12-27', to: '2026-01-31' });
  await call('ofis.takvimdenIsOlustur', { items: candidates });
  await call('ofis.belgeKaydet', {
    ...of,
    title: 'Banka ekstreleri',
    periodLabel: '2025-12',
    neededBy: '2026-01-10',
  });
  const contract = await call('ofis.sozlesmeKaydet', {
    ...of,
    title: 'Defter tutma ve beyan',
    startsOn: '2025-01-01',
    feeMinor: 1_850_000,
  });
  const fee = await call('ofis.ucretKaydet', {
    companyId,
    contractId: contract.id,
    label: 'Aralık ücreti',
    amountMinor: 1_850_000,
    dueOn: '2026-01-05',
  });
  // Pays 10,000.00 of the 18,500.00 due, which leaves 8,500.00 open.
  await call('ofis.tahsilatKaydet', {
    companyId,
    feeId: fee.id,
    amountMinor: 1_000_000,
    paidOn: '2026-01-08',
  });
}
