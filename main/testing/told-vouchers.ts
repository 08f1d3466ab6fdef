import { findings } from '../db/schema/index.ts';
import { testCore } from './test-core.ts';
import { type TestEntry, testInvoices } from './test-invoices.ts';

type Amount = readonly [account: string, lira: number];

/** One voucher; what its accounts are credited with is negative. */
export const voucher = (
  day: string,
  text: string | null,
  no: string | null,
  ...amounts: readonly Amount[]
): TestEntry[] =>
  amounts.map(([account, lira]) => [
    day,
    account,
    Math.max(lira, 0),
    Math.max(-lira, 0),
    no,
    text ?? undefined,
  ]);

/** The titles of what a ledger of 2025 with these entries is told by itself. */
export async function toldVouchers(entries: readonly TestEntry[]): Promise<string[]> {
  const { books, owner, companyId, ledger } = await testInvoices(await testCore());
  const periodId = books.period(companyId, 2025).id;
  ledger('2025-01-01', '2025-12-31', entries, periodId);
  await owner.call('karsilastirma.calistir', { companyId, periodId, tur: 'beyan_muavin' });
  return books.db
    .select()
    .from(findings)
    .all()
    .flatMap(({ status, title }) => (status === 'acik' ? title : []));
}
