// An office of 200 companies with 100.000 instalments and ten years of rates must not freeze over its cash.

import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { newId } from '#main/db/ids.ts';
import { insertRows } from '#main/db/record-table.ts';
import {
  accountBalances,
  banks,
  companies,
  installments,
  payments,
  products,
} from '#main/db/schema/index.ts';
import { upsertFxRates } from '#main/db/stores/kur/fx-rates.ts';
import { TEST_TIME, type TestCore, testCore } from '#main/testing/test-core.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const LONGEST_ACCEPTED_MS = 100;
const COMPANIES = 200;
const LOANS_EACH = 10;
const PLAN_SIZE = 50;
/** So many of each plan lie in the past and are paid. */
const PAID = 25;
const RATE_DAYS = 3650;
/**
 * The day of the fixed test time, not of the computer's clock, so past and future instalments are
 * divided alike on any day.
 */
const TODAY = TEST_TIME.slice(0, 10);

function fillOffice({ database }: TestCore): string[] {
  const repo = systemContext(database.db, TEST_TIME);
  // The instalments and payments go in through `insertRows` as complete rows, so they bring their
  // version, times and id with them.
  const stamp = { version: 1, createdAt: TEST_TIME, updatedAt: TEST_TIME };
  const bankId = saveWithHistory(banks, { name: 'Banka', shortName: 'Banka' }, repo).id;
  const quotes = {
    unit: 1,
    source: 'TCMB',
    buying: null,
    selling: null,
    forexBuying: null,
    forexSelling: '40',
  } as const;
  // One rate for each day from today backwards: 3 × 3.650 = 10.950 rows.
  for (const currency of ['USD', 'EUR', 'GBP'])
    upsertFxRates(
      repo.db,
      Array.from({ length: RATE_DAYS }, (_, back) => ({
        ...quotes,
        currency,
        rateDate: addDays(TODAY, -back),
      })),
      TEST_TIME,
    );
  // 200 companies × 10 loans × 50 instalments make 100.000, and the paid half adds 50.000
  // payments.
  return Array.from({ length: COMPANIES }, (_, number) => {
    const companyId = saveWithHistory(companies, { code: `S${number}`, name: `Şirket ${number}` }, repo).id;
    saveWithHistory(
      accountBalances,
      { companyId, balanceDate: TODAY, currency: 'TRY', totalMinor: 250_000_00 },
      repo,
    );
    for (let loan = 0; loan < LOANS_EACH; loan++) {
      // Loan 0 is the one in dollars, so each company needs the exchange rates while nine of its
      // ten loans do without.
      const currency = loan ? 'TRY' : 'USD';
      const productId = saveWithHistory(
        products,
        { companyId, bankId, currency, productType: 'Taksitli kredi', installmentFrequency: 'aylik' },
        repo,
      ).id;
      // `before` counts the instalments ahead of this one. Index 0 falls 25 months back, 24 one
      // month back, 25 in the current round and 49 two years ahead. The loans are set 3 days
      // apart, at most 27, which is less than a month, so even the last paid instalment of loan 9
      // is past.
      const plan = Array.from({ length: PLAN_SIZE }, (_, before) => ({
        ...stamp,
        id: newId(),
        productId,
        seqNo: before + 1,
        totalMinor: 12_345_67,
        dueDate: addMonthsClamped(addDays(TODAY, loan * 3), before - PAID),
        ...(before < PAID
          ? ({ paidMinor: 12_345_67, status: 'odendi' } as const)
          : ({ paidMinor: 0, status: 'bekliyor' } as const)),
      }));
      // The plan goes in before the payments, since each of those names the id of its instalment.
      insertRows(repo.db, installments, plan);
      // Each paid instalment gets one payment on its due date, with the same currency and amount,
      // so that plan and payments agree.
      insertRows(
        repo.db,
        payments,
        plan.slice(0, PAID).map(({ id, dueDate, paidMinor }) => ({
          ...stamp,
          id: newId(),
          companyId,
          bankId,
          productId,
          currency,
          installmentId: id,
          paidDate: dueDate,
          amountMinor: paidMinor,
          status: 'gecerli' as const,
        })),
      );
    }
    return companyId;
  });
}

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  // Only the first company's id is kept, for the road that asks about a single company; the others
  // leave it out and cover all 200.
  const [companyId] = withTransaction(core.database, () => fillOffice(core));
  const roads: [name: string, goal: number, work: () => Promise<unknown>][] = [
    ['bir şirketin nakit planı', 1, () => owner.call('cashPlan.get', { companyId })],
    ['saatlik nakit taraması', 1, () => core.yonetim.alerts.scan()],
    ['bütün şirketlerin günlük finansı', 1, () => owner.call('dailyFinance.get', {})],
    ['bütün şirketlerin bugünü', 1, () => owner.call('attention.get', {})],
    ['bütün şirketlerin planı', 1, () => owner.call('cashPlan.get', {})],
  ];
  const measured: Measurement[] = [];
  for (const [road, goal, work] of roads) {
    // The first scan writes every alert, and the first call of each is compiled.
    await work();
    // After a write nothing that is kept answers the second.
    saveWithHistory(banks, { name: road, shortName: road }, systemContext(core.database.db, TEST_TIME));
    // Only this second pass is measured, and by its longest stretch rather than its whole length:
    // work of 400 ms in pieces of at most 50 gives 0.5.
    measured.push({
      name: `${road}: en uzun duraklama, kabul edilene göre`,
      ratio: (await longestStretch(work)) / LONGEST_ACCEPTED_MS,
      goal,
    });
  }
  return measured;
}
