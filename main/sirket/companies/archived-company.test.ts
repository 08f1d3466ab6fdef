/*
 * Checks what archiving does to a company's data. The first test follows figures and lists that
 * span all companies through archiving and restoring; the second tries to add records to an
 * archived period and then to an archived company.
 */
import { expect, test } from 'vitest';
import { testCash } from '../../testing/test-cash.ts';
import { testCore } from '../../testing/test-core.ts';

test('an archived company is silent where all companies are meant, until it comes back', async () => {
  const { core, owner, companyId, product, cheque } = await testCash();
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  // Both companies get the same records, so each one accounts for exactly half of what is counted
  // below.
  for (const id of [companyId, other.id]) {
    product({ companyId: id, currentRiskMinor: 400_000_00, maturityDate: '2026-03-10' });
    await cheque({ companyId: id });
    await owner.call('tasks.create', { companyId: id, title: 'Ara', dueDate: '2026-01-20' });
    await owner.call('renewals.create', { companyId: id, title: 'Limit', renewalDate: '2026-01-12' });
  }
  // Scans for alerts before reading, since the notifications counted last come from that scan and
  // not from the calls that created the renewals.
  const seen = async () => {
    await core.yonetim.alerts.scan();
    const [lira] = (await owner.call('bankRisk.monthly', {})).currencies;
    return [
      lira?.native.totals.at(-1)?.months['2026-03']?.value,
      (await owner.call('cheques.list', {})).length,
      (await owner.call('gorev.liste', {})).items.length,
      (await owner.call('bildirim.list', {})).items.filter(({ title }) => title.startsWith('Limit')).length,
    ];
  };
  // Each company owes 400_000_00 in minor units, which is 400000 in lira; two of them make 800000
  // in the month of maturity.
  expect(await seen()).toEqual(['800000', 2, 2, 2]);
  const change = { id: other.id, reason: 'Müşteri ayrıldı' };
  await owner.call('companies.archive', { ...change, version: 1 });
  expect(await seen()).toEqual(['400000', 1, 1, 1]);
  // Naming the archived company still shows its cheque: only the view over all companies leaves it
  // out.
  expect(await owner.call('cheques.list', { companyId: other.id })).toHaveLength(1);
  // Archiving raised the version from 1 to 2, so restoring must name 2.
  await owner.call('companies.restore', { ...change, version: 2 });
  expect(await seen()).toEqual(['800000', 2, 2, 2]);
});

test('an archived company takes no book entry and no source, an archived period no entry', async () => {
  const core = await testCore();
  const { call } = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await call('companies.create', card);
  const { id: periodId } = await call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const reason = 'Müşteri ayrıldı';
  const entry = {
    entryDate: '2025-03-05',
    kind: 'gelir',
    documentType: 'fatura',
    description: 'Satış',
    amountMinor: 1000_00,
    vatRate: '0.2',
    vatMinor: 200_00,
    withholdingMinor: 0,
    collected: true,
  } as const;
  const connection = { host: 'localhost', database: 'MUHASEBE', auth: 'windows' } as const;
  const addEntry = () => call('defter.kayitEkle', { companyId, periodId, rows: [entry] });
  // The period goes first, while the company is still active, so the refusals that follow can come
  // only from the period.
  await call('periods.bulkArchive', { items: [{ id: periodId, version: 1 }], reason });
  for (const adding of [
    addEntry(),
    call('nitel.kaydet', { companyId, periodId, answers: {} }),
    call('karsilastirma.calistir', { companyId, periodId }),
  ])
    await expect(adding).rejects.toThrow('2025 dönemi arşivde.');
  await call('companies.archive', { id: companyId, version: 1, reason });
  // The period is still archived here, yet the entry is now refused with the company's message:
  // the company is checked before the period. A source is tied to no period, so only the company
  // can stop it.
  for (const adding of [
    addEntry(),
    call('kaynak.olustur', { companyId, name: 'Zirve', program: 'zirve', connection }),
  ])
    await expect(adding).rejects.toThrow('Arşivdeki şirkete kayıt eklenemez.');
});
