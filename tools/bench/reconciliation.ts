// A year's invoice list against a large ledger: the window must not notice, and the work grows with the list.
import { sql } from 'drizzle-orm';
import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory } from '#main/db/history/save.ts';
import { ledgerEntries, reconciliationFiles } from '#main/db/schema/index.ts';
import { listRowWriter } from '#main/db/stores/beyanname/reconciliation-files.ts';
import { testCore } from '#main/testing/test-core.ts';
import { testInvoices } from '#main/testing/test-invoices.ts';
import type { FaturaSatiri } from '#shared/beyanname/mutabakat/invoice-list.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/**
 * Ten times the invoices: steady growth gives a ratio near 10, which the goal of 12 lets through,
 * while quadratic growth would come near 100.
 */
const [FEW, MANY] = [10_000, 100_000];
/** Ledger lines for each invoice: its own, its payment and those of other accounts. */
const LINES_EACH = 20;
const CUSTOMERS = 3000;
const ROUNDS = 3;
const LONGEST_STRETCH_MS = 100;
const YEAR = { baslangic: '2025-01-01', bitis: '2025-12-31' };

/**
 * The ledger's SQL repeats these formulas for date, customer, number and amount, so the two must
 * change together or the invoices no longer match. Invoice 3010 falls 130 days after 1 January, on
 * 11 May, belongs to customer 10 and has 15,050 + 3,010 = 18,060 as its total.
 */
const invoiceOf = (n: number): FaturaSatiri => ({
  rowNo: n,
  belgeNo: `ABC2025${String(n).padStart(9, '0')}`,
  ettn: null,
  tarih: addDays(YEAR.baslangic, n % 360),
  karsiVkn: String(1e9 + (n % CUSTOMERS)),
  karsiUnvan: `Müşteri ${n % CUSTOMERS} A.Ş.`,
  matrahMinor: n * 5,
  kdvMinor: n,
  toplamMinor: n * 6,
  iade: false,
});

/** Every tenth invoice stands in the ledger under its voucher's number, and is found by its counterparty. */
const linesSql = (batchId: string, invoices: number) =>
  sql`
  WITH RECURSIVE numbers(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM numbers WHERE i + 1 < ${invoices * LINES_EACH})
  INSERT INTO ${ledgerEntries}
  SELECT NULL, ${batchId}, i, date('2025-01-01', (n % 360) || ' days'), iif(part < 2, '120.', (600 + part) || '.') || (n % ${CUSTOMERS}),
    'Müşteri ' || (n % ${CUSTOMERS}), NULL, NULL, 'Satış', iif(n % 10, printf('ABC2025%09d', n), n), iif(part, 0, n * 6), iif(part, n, 0)
  FROM (SELECT i, CAST(i / ${LINES_EACH} AS INTEGER) + 1 AS n, i % ${LINES_EACH} AS part FROM numbers)`.inlineParams();

async function match(invoices: number) {
  const core = await testCore({ onDisk: true });
  const { books, owner, companyId, ledger } = await testInvoices(core);
  const muavinBatchId = ledger(YEAR.baslangic, YEAR.bitis, []);
  books.db.run(linesSql(muavinBatchId, invoices));
  const list = {
    companyId,
    kind: 'efatura_satis',
    fileName: 'liste.csv',
    sha256: '',
    format: 'csv',
    rowsJson: '',
  } as const;
  const { id: dosyaId } = saveWithHistory(reconciliationFiles, list, books.repo);
  // One transaction holds the whole list, as a commit for each of up to 100,000 rows would make
  // the preparation very slow.
  withTransaction(core.database, () => {
    const write = listRowWriter(books.db, dosyaId);
    for (let n = 1; n <= invoices; n++) write(invoiceOf(n));
  });
  const request = { companyId, dosyaId, muavinBatchId, hesapOneki: '120', ...YEAR };
  const stretches: number[] = [];
  // Zero means not yet measured: the assignment at the end of the loop takes effect in the first
  // round only, so later and warmer rounds don't replace it.
  let ms = 0;
  for (let round = 0; round < ROUNDS; round++) {
    const started = performance.now();
    const stretch = await longestStretch(async () => {
      const { ozet } = await owner.call('mutabakat.eslestir', request);
      // Checked in every round, since a run that leaves invoices unmatched has done less work and
      // its time would mean nothing.
      if (Number(ozet.tamSayisi.value) !== invoices) throw new Error('Bütün faturalar eşleşmedi.');
    });
    stretches.push(stretch);
    // Users see the first.
    ms ||= performance.now() - started;
  }
  return { stretch: Math.min(...stretches), ms };
}

export default async function measure(): Promise<Measurement[]> {
  // One after the other, each with a core and database of its own: run together they would share
  // the main thread and spoil both figures.
  const [few, many] = [await match(FEW), await match(MANY)];
  return [
    { name: 'on kat uzun listenin mutabakatı', ratio: many.ms / few.ms, goal: 12 },
    { name: 'mutabakat sürerken ana iş parçacığı', ratio: many.stretch / LONGEST_STRETCH_MS, goal: 1 },
  ];
}
