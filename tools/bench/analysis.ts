// Analysing a very long trial balance, from the call to the stored run: the window must not stand still meanwhile.
import { testBooks } from '#main/testing/test-books.ts';
import { testCore } from '#main/testing/test-core.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/** An answer within a tenth of a second feels immediate, whatever the user does meanwhile. */
const IMMEDIATE_MS = 100;
const ACCOUNTS = 20_000;
const MAIN_ACCOUNTS = 690;
const ROUNDS = 8;

type Books = ReturnType<typeof testBooks>;

/** Every other account has a debit balance, the next one the same amount in credit. */
function longTrialBalance(books: Books): string {
  const mizan = books.mizan(books.period(books.company('ADA').id, 2025));
  const codes = Array.from(
    { length: ACCOUNTS / 2 },
    (_, n) => `${100 + Math.floor((n * MAIN_ACCOUNTS) / (ACCOUNTS / 2))}.${n}`,
  );
  const amount = 10_000;
  books.lines(
    mizan.id,
    codes.map((code) => [code, amount]),
    { debitTotalMinor: amount },
  );
  books.lines(
    mizan.id,
    codes.map((code) => [`${code}.1`, 0]),
    { creditTotalMinor: amount, creditBalanceMinor: amount },
  );
  return mizan.id;
}

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  const trialBalanceId = longTrialBalance(testBooks(core.database));
  const start = { trialBalanceId, jobId: 'olcum', acceptWarnings: true, warningReason: 'Ölçüm' };
  const stretches: number[] = [];
  for (let round = 0; round < ROUNDS; round++)
    stretches.push(await longestStretch(() => owner.call('analiz.baslat', start)));
  const ratio = Math.min(...stretches) / IMMEDIATE_MS;
  return [{ name: '20.000 hesap analiz edilirken en uzun duraklama, fark edilene göre', ratio, goal: 1 }];
}
