import { expect, test } from 'vitest';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { atOnce } from '#shared/data/steps.ts';
import { VARSAYILAN_KUR_SECENEKLERI } from '#shared/kapanis/revaluation.ts';
import { kurDegerlemesi } from './revaluation.ts';

const EURO = {
  id: 'kur',
  currency: 'EUR',
  unit: 1,
  rateDate: '2025-12-31',
  source: 'TCMB',
  sources: {},
  forexBuying: '50',
  forexSelling: null,
  banknoteBuying: null,
};

test('an account that stands on two lines is valued once, and the entry writes its code as the books do', () => {
  const valuationDate = '2025-12-31';
  const { lines, journal } = atOnce(
    kurDegerlemesi({
      valuationDate,
      lines: [...trialBalance({ '120-01 E': 300 }), ...trialBalance({ '120-01 E': 500 })],
      entries: [{ accountCode: '120-01 E', currency: 'EUR', foreignAmount: '20.00' }],
      rates: [EURO],
      options: VARSAYILAN_KUR_SECENEKLERI,
    }),
  );
  expect(lines.map(({ difference }) => Number(difference.value))).toEqual([200]);
  expect(journal[0]?.lines).toMatchObject([
    { account: '120-01 E', debit: 20_000 },
    { account: '646', credit: 20_000 },
  ]);
});
