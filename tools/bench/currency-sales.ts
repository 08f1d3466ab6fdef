// Opening a currency sale file of a large exporter: half of its sales realised, each with its papers and payment.
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { ddDocuments, ddPayments, ddTransactions } from '#main/db/schema/index.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/**
 * Builds one currency sale file in a test database and measures how long opening it keeps the main
 * thread busy at a stretch. The first sale goes through the app's own calls up to its realised
 * state, and the frozen text stored with it is then copied into the sales that are written
 * directly. Those are inserted in one transaction, which must be committed before the measured
 * calls start. The shortest of the rounds is divided by IMMEDIATE_MS, so 50 ms gives a ratio of
 * 0.5.
 */
const IMMEDIATE_MS = 100;
const SALES = 2000;
const ROUNDS = 8;

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  const file = await owner.call('dovizDonusum.dosyaKaydet', {
    companyId,
    label: 'Ocak',
    formDate: '2026-01-05',
  });
  const sale = { companyId, fileId: file.id, kind: 'ihracat', currency: 'USD', rate: '42.35' } as const;
  const { id, version } = await owner.call('dovizDonusum.islemKaydet', {
    ...sale,
    saleDate: '2026-01-08',
    amountMinor: 5_000_00,
  });
  const realised = { id, version, target: 'gerceklesti', reason: 'Dekont geldi', reference: 'D-0' } as const;
  // The sale has to be realised before its row is read below, since the directly written sales
  // reuse the frozen_json found there.
  await owner.call('dovizDonusum.islemDurum', { companyId, ...realised, confirmWithoutLimit: true });
  const { db, sqlite } = core.database;
  const repo = systemContext(db, TEST_TIME);
  const frozen = db.statements
    .prepare('SELECT frozen_json AS text FROM dd_transactions WHERE id = ?')
    .get(id)?.text;
  // One transaction around the thousands of inserts spares a commit for each statement.
  sqlite.exec('BEGIN');
  // Counting starts at 1 because the sale made above is number 0, with the reference D-0. The loop
  // adds 1,999 more.
  for (let number = 1; number < SALES; number++) {
    // Odd numbers are realised: 1,000 in the loop, and with the first sale 1,001 of 2,000. For an
    // even number the spread value is 0, which adds no fields. The used amounts follow from the
    // first sale: 5,000.00 at 42.35 is 211,750.00, and 4,235.00 is two per cent of that.
    const transaction = saveWithHistory(
      ddTransactions,
      {
        ...sale,
        saleDate: '2026-01-08',
        amountMinor: 5_000_00 + number,
        reference: `D-${number}`,
        ...(number % 2 && {
          state: 'gerceklesti' as const,
          realizedAt: TEST_TIME,
          frozenJson: String(frozen),
          usedSalesMinor: 211_750_00,
          usedSupportMinor: 4_235_00,
        }),
      },
      repo,
    );
    const of = { companyId, transactionId: transaction.id };
    saveWithHistory(ddDocuments, { ...of, code: 'pozisyon_formu', docState: 'kayitli' }, repo);
    saveWithHistory(
      ddPayments,
      { ...of, kind: 'odendi', amountMinor: 4_235_00, paymentDate: '2026-01-09' },
      repo,
    );
  }
  sqlite.exec('COMMIT');
  const stretches: number[] = [];
  for (let round = 0; round < ROUNDS; round++)
    stretches.push(await longestStretch(() => owner.call('dovizDonusum.durum', { companyId })));
  return [
    {
      name: '2.000 satışlı döviz dosyası açılırken en uzun duraklama, fark edilene göre',
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}
