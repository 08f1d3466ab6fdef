/*
 * Hands unpaidPremiumsOf payments and a few months of wages and checks which months it reports and
 * with what sum. Stubs give the legal premiums and say which months' lists are shown, so the
 * payments, the workers and today's date decide the result. The table stays within one year, while
 * the last test takes its proof from the year before.
 */
import { expect, test } from 'vitest';
import { costEntry } from './testing/wage-costs.ts';
import { unpaidPremiumsOf } from './unpaid-premiums.ts';

const wage = (month: string, worker: string) => ({
  ...costEntry(`2026-${month}-28`, 'Brüt ücret ve işveren payı', 1000_00),
  counterparty: worker,
  expenseCategory: 'personel',
});

test.each([
  ['2026-11-28 300; 2026-12-28 300; 2027-01-28 300', '2027-03-10', 'Ali', ''],
  ['2026-11-28 300; 2027-01-28 600', '2027-03-10', 'Ali', ''],
  ['2026-11-28 300', '2027-03-10', 'Ali', '11 300,12 300'],
  ['2027-01-28 300', '2027-03-10', 'Ali', '10 300,11 300'],
  ['2026-11-28 300; 2026-12-28 150; 2027-01-28 300', '2027-03-10', 'Ali', '11 150'],
  // "MUHSGK" may be the withheld taxes.
  ['2026-11-26 30 ?; 2026-11-28 300; 2026-12-26 30 ?', '2027-03-10', 'Ali', '11 300,12 300'],
  // An apprentice who came in November has none.
  ['2026-11-28 300; 2026-12-28 280; 2027-01-28 280', '2027-03-10', 'Efe', ''],
  // December's may still be paid.
  ['2026-11-28 300; 2026-12-28 300', '2027-01-31', 'Ali', ''],
  // Nobody knows how they are paid.
  ['', '2027-03-10', 'Ali', ''],
])('of the premiums since October “%s” leaves some unpaid on %s', (paid, today, worker, unpaid) => {
  // The empty case splits into one blank piece without a sum and so gives no payment at all.
  const payments = paid.split('; ').flatMap((one) => {
    const [paidOn = '', sum, mayBeTax] = one.split(' ');
    return sum
      ? [{ month: null, paidOn, paidMinor: Number(sum) * 100, ...(mayBeTax && { mayBeTax: true }) }]
      : [];
  });
  // A premium paid in one month counts for the month before: 150 in December leaves 150 of
  // November's 300 open.
  const own = [wage('10', 'Ali'), wage('11', worker), wage('12', worker)];
  const found = unpaidPremiumsOf(
    payments,
    { before: () => [], own, after: [] },
    today,
    (_, payroll) => (payroll.length ? [300_00] : []),
    (month) => month < '2027-02',
  );
  expect(found.map(({ month, unpaidMinor }) => `${month.slice(5)} ${unpaidMinor / 100}`).join()).toBe(unpaid);
});

// Both wages are 1000, so by size alone January's 300 would be nearest. December's 300 was the
// second of its two possible sums, though, so January's second, 350, is due.
test('December’s premium proves how much January’s is that nobody has paid', () => {
  const december = { ...wage('12', 'Ali'), entryDate: '2025-12-28' };
  const found = unpaidPremiumsOf(
    [{ month: null, paidOn: '2026-01-28', paidMinor: 300_00 }],
    { before: () => [december], own: [wage('01', 'Ali')], after: [] },
    '2026-04-10',
    (month, payroll) => (payroll.length ? (month < '2026' ? [260_00, 300_00] : [300_00, 350_00]) : []),
    () => true,
  );
  expect(found).toEqual([{ month: '2026-01', unpaidMinor: 350_00 }]);
});
