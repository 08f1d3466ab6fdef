/*
 * Checks what the corporate tax form tells about accounts that the tax sees otherwise than the
 * books, and when it stays silent. The cases are short lists of accounts, which offeredBy turns
 * into a balanced trial balance, analyses and, where a case has them, backs with ledger entries.
 * The reason that comes back joins the notices of several checks, so a told case looks for a
 * fragment of it, while a silent one needs accounts that set off none of them.
 */
import { and, eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { insertRows } from '../../db/record-table.ts';
import { companies, ledgerEntries, trialBalanceLines } from '../../db/schema/index.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';

/** Account, balance (a credit below zero) and, where more moved than that, the turnovers. */
type Account = readonly [account: string, balance: number, debit?: number, credit?: number];

const WITHHELD: Account = ['193 HAKEDİŞ STOPAJI', 60];
const OPEN_WORK: Account = ['350 OKUL HAKEDİŞİ', -900];
const GENERAL: Account = ['770 BÜRO GİDERLERİ', 70];
const SALES: Account = ['600 SATIŞLAR', -500];

// Premiums of 120 over a year are 10 a month, so 50 still owed is five months' worth and 10 a
// single month's. The 30 debited to 472 counts in full as used, since no credit on 372 shows that
// it only moved there.
test.each<[what: string, accounts: Account[], told: string | null]>([
  ['what works that ended were withheld', [SALES, WITHHELD], 'kesilen 60,00 ₺ vergi'],
  ['what works that ended left on 295', [SALES, ['295 OKUL', 60]], 'kesilen 60,00 ₺ vergi'],
  ['nothing of works that go on', [SALES, WITHHELD, OPEN_WORK], null],
  ['general costs beside works', [SALES, GENERAL, OPEN_WORK], 'giderlerinin (70,00 ₺)'],
  ['no share of them in flats that are built for sale', [SALES, GENERAL, ['170 KONUT', 900]], null],
  [
    'general costs that works have shared',
    [SALES, ['632 BÜRO', 20], ['770 BÜRO', 0, 70, 70], ['771 YANSITMA', 0, 70, 70], OPEN_WORK],
    null,
  ],
  ['five months of premiums', [SALES, ['361 SGK', -50, 70, 120]], 'SGK prim borcu (50,00 ₺)'],
  ['the last month’s premium', [SALES, ['361 SGK', -10, 110, 120]], null],
  ['severance that was paid', [SALES, ['472 KIDEM TAZMİNATI KARŞILIĞI', -40, 30, 70]], 'alınan 30,00 ₺'],
  ['donations', [SALES, ['770 BAĞIŞ VE YARDIMLAR', 10]], 'yardımlar (10,00 ₺)'],
  ['aid to the staff', [SALES, ['770 PERSONEL YARDIMLARI', 10]], null],
  ['money that a partner drew', [SALES, ['131 AHMET YILMAZ', 1000]], 'günlük bakiyelerden hesaplayıp'],
])('a year’s tax form tells of %s', async (_, accounts, told) => {
  const { reason } = await offeredBy(accounts);
  if (told) expect(reason).toContain(told);
  else expect(reason).toBeNull();
});

test('the ledger tells which premiums were due and never paid', async () => {
  const months = Array.from({ length: 12 }, (_, index) => String(index + 1).padStart(2, '0'));
  // The entries add up to the turnovers on 361: credits of 11 × 10 + 20 = 130, and seven payments
  // of 10 from February to August.
  const { reason } = await offeredBy(
    [SALES, ['361 SGK', -60, 70, 130]],
    months.flatMap((month, index) => [
      // Raised in December
      { txDate: `2025-${month}-28`, accountCode: '361', creditMinor: index === 11 ? 20_00 : 10_00 },
      ...(index > 0 && index < 8
        ? [{ txDate: `2025-${month}-26`, accountCode: '361', debitMinor: 10_00 }]
        : []),
    ]),
  );
  // Of the 60 still owed, December's 20 isn't overdue yet; the other 40 is what January to
  // November raised, 110, less the 70 paid.
  expect(reason).toContain('Vadesi geçmiş 40,00 ₺ SGK primi');
});

const ABROAD: Account = ['601 YURT DIŞI SATIŞLAR', -200];

// It takes both a fitting activity and sales abroad, which may show by the account's name alone,
// as on 600.
test.each<[activity: string, accounts: Account[], isTold: boolean]>([
  ['62.10.01', [SALES, ABROAD], true],
  ['71.12.01', [['600 YURT DIŞI HİZMET SATIŞLARI', -200]], true],
  ['62.10.01', [SALES], false],
  ['46.49.01', [SALES, ABROAD], false],
])('a firm of %s with the sales %o hears of services used abroad: %o', async (naceCode, accounts, isTold) => {
  const { reason } = await offeredBy(accounts, [], naceCode);
  if (isTold) expect(reason).toContain('%80 oranında kazançtan düşülür (KVK md. 10/1-ğ');
  else expect(reason).toBeNull();
});

async function offeredBy(
  accounts: readonly Account[],
  entries: readonly Partial<typeof ledgerEntries.$inferInsert>[] = [],
  naceCode: string | null = null,
) {
  const { core, owner, companyId, books } = await testAnalyses({ seeded: true });
  core.database.db.update(companies).set({ naceCode }).where(eq(companies.id, companyId)).run();
  const sum = accounts.reduce((total, [, balance]) => total + balance, 0);
  // The bank takes up the difference so that the balances add up to zero: sales of -500 and 60
  // withheld sum to -440, so 102 gets 1440 against the capital of -1000.
  const all: Account[] = [...accounts, ['102 BANKA', 1000 - sum], ['500 SERMAYE', -1000]];
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', {
    companyId,
    periodId: books.period(companyId, 2025).id,
    rows: all.map(([account, balance]) => {
      const [accountCode = '', ...name] = account.split(' ');
      const [debit, credit] = [Math.max(balance, 0), Math.max(-balance, 0)].map(String);
      return { accountCode, accountName: name.join(' '), debit, credit };
    }),
  });
  // The rows entered above carry balances only, so turnovers are written straight to the stored
  // lines, in minor units (70 becomes 7000), before the analysis starts. Lines are found by code,
  // so a code may stand only once in a case.
  for (const [account, , debit, credit] of accounts)
    if (debit !== undefined && credit !== undefined)
      core.database.db
        .update(trialBalanceLines)
        .set({ debitTotalMinor: debit * 100, creditTotalMinor: credit * 100 })
        .where(
          and(
            eq(trialBalanceLines.trialBalanceId, trialBalanceId),
            eq(trialBalanceLines.accountCode, account.split(' ')[0] ?? ''),
          ),
        )
        .run();
  const accepted = { acceptWarnings: true, warningReason: 'Deneme verisi' };
  await owner.call('analiz.baslat', { trialBalanceId, jobId: 'analiz', ...accepted });
  if (entries.length) {
    const days = { periodStart: '2025-01-01', periodEnd: '2025-12-31' };
    const { id: batchId } = books.ledger(companyId, 0, days);
    const blank = { accountCode: '', txDate: '', debitMinor: 0, creditMinor: 0 };
    // The batch and row number come last in the spread, so an entry can't override them.
    const rows = entries.map((entry, index) => ({ ...blank, ...entry, batchId, rowNo: index + 1 }));
    insertRows(core.database.db, ledgerEntries, rows);
  }
  return owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
}
