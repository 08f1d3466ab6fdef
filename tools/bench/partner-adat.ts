// Adat from a very long ledger against the same from a short one: only the partner's own lines may cost.
import { sql } from 'drizzle-orm';
import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { nowIso } from '#main/db/ids.ts';
import { initializeDatabase } from '#main/db/initialize.ts';
import { companies, ledgerBatches, ledgerEntries } from '#main/db/schema/index.ts';
import { runTool } from '#main/vergi/araclar/adapters.ts';
import { adatInputSchema } from '#shared/vergi/adat/input.ts';
import type { Measurement } from './run.ts';

/**
 * Times the adat calculation for one partner account in a ledger of two million lines and in one
 * of 20,000. Both ledgers hold the same number of partner lines and equally long opening and
 * closing vouchers, so what differs is the bulk of other lines. Each length gets its own in-memory
 * database, and the input is parsed before the timing begins.
 */
const [SHORT, LONG] = [20_000, 2_000_000];
const PARTNER_LINES = 2000;
/** Of the opening voucher, and of the closing one. */
const CARRIED_LINES = 5000;
/**
 * Each ledger is calculated this many times, and the shortest time counts.
 */
const ROUNDS = 10;

/** Milliseconds. */
function adatTime(lines: number): number {
  const { handle } = initializeDatabase(':memory:');
  const { db } = handle;
  const { id: batchId, companyId } = withTransaction(handle, () => {
    const repo = systemContext(db, nowIso());
    const company = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repo);
    const batch = saveWithHistory(ledgerBatches, { companyId: company.id, kind: 'muavin' }, repo);
    // Account 131 falls on every 10th line of the short ledger and every 1,000th of the long one,
    // 2,000 lines in both; the length must therefore be a multiple of PARTNER_LINES. The first and
    // last 5,000 lines are the carried vouchers, dated on the first and last day of the year. In
    // the long ledger the lines between them end on 29 December, so none shares the closing date.
    db.run(sql`
      WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${lines})
      INSERT INTO ${ledgerEntries} (batch_id, row_no, tx_date, account_code, description, debit_minor, credit_minor)
      SELECT ${batch.id}, n,
        iif(n <= ${CARRIED_LINES}, '2025-01-01', iif(n > ${lines - CARRIED_LINES}, '2025-12-31', date('2025-01-02', (n * 362 / ${lines}) || ' days'))),
        iif(n % ${lines / PARTNER_LINES} = 0, 131, 200 + n % 500) || '.01',
        iif(n <= ${CARRIED_LINES}, 'AÇILIŞ FİŞİ', iif(n > ${lines - CARRIED_LINES}, 'Kapanış fişi', 'Ödeme')), n, 0 FROM numbers`);
    return batch;
  });
  const girdi = adatInputSchema.parse({
    kaynak: 'muavin',
    yon: 'ortaklardanAlacak',
    muavin: { batchId, yil: 2025, hesapGrubu: '131' },
    emsalKaynagi: 'elle',
    yillikFaizOrani: '0.5',
  });
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    const scope = { companyId, periodId: null };
    // The access check is an empty function, so the tool runs without a session or a user.
    const { tablolar } = runTool({ db, assertCompanyAccess() {} }, scope, { arac: 'adat', girdi });
    // An empty table would mean that no partner line was found, and its time would say nothing.
    if (!tablolar[0]?.rows.length) throw new Error('Adat dökümü boş geldi.');
    return performance.now() - start;
  });
  return Math.min(...times);
}

export default async function measure(): Promise<Measurement[]> {
  return [{ name: 'uzun muavinden ortak adatı', ratio: adatTime(LONG) / adatTime(SHORT), goal: 2 }];
}
