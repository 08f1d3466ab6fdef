/*
 * Exercises saved calculations through the router calls that the windows use: saving, listing,
 * comparing, printing, recomputing and the access of another company's user. Other tests pin down
 * worked figures such as balloon amounts, exchange rates and suggested journal entries. The tests
 * build a fresh office and share only the loan input and a few small helpers. Amounts are written
 * in kuruş.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { selectJournalEntries } from '#shared/vergi/yevmiye/choices.ts';
import type { JournalEntryProposal } from '#shared/vergi/yevmiye/proposal.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testCash } from '../../testing/test-cash.ts';
import { testFolder } from '../../testing/test-core.ts';

const reason = 'Oran güncellendi';
/**
 * A loan of 100.000,00 at 2% a month over 12 equal instalments, with a fee of 1.500,00 and a 5%
 * tax on interest. The journal figures further down are worked out from these values, so a change
 * here moves them too.
 */
const LOAN = {
  principalMinor: 100_000_00,
  rate: '0.02',
  rateUnit: 'aylik',
  termMonths: 12,
  type: 'esit_taksit',
  feesMinor: 1500_00,
  tax: { customerType: 'ticari', mode: 'elle', bsmvRate: '0.05', kkdfRate: '0' },
};

async function office() {
  const setting = await testAnalyses({ seeded: true });
  const { owner, companyId } = setting;
  // Takes overrides, so that a test names just the field it is about, such as the currency or a
  // term of 0.
  const saveLoan = (input: object = {}) =>
    owner.call('hesap.kaydet', {
      companyId,
      title: 'Kredi',
      request: { kind: 'kredi', input: { ...LOAN, ...input } },
    });
  return { ...setting, saveLoan };
}

/**
 * Writes a debit as a positive and a credit as a negative number, so the lines of a balanced entry
 * add up to zero.
 */
const linesOf = ({ journal }: { journal?: JournalEntryProposal[] }) =>
  selectJournalEntries(journal).map(({ lines }) =>
    lines.map(({ account, debit, credit }) => `${account} ${debit ?? -(credit ?? 0)}`),
  );

test('saved calculations are compared in the order asked, each in its own currency, and stay with their company', async () => {
  const { core, owner, books, saveLoan } = await office();
  await expect(saveLoan({ termMonths: 0 })).rejects.toThrow('Vade 1 ile 360 arasında');
  const lira = await saveLoan();
  const dollars = await saveLoan({ currency: 'USD' });
  // The dollar loan was saved second but is asked for first; records and currencies must follow
  // the request, not the order of saving.
  const { records, rows } = await owner.call('hesap.karsilastir', { ids: [dollars.id, lira.id] });
  expect(records.map(({ id }) => id)).toEqual([dollars.id, lira.id]);
  expect(rows[0]).toMatchObject({ key: 'toplamOdeme', currencies: ['USD', 'TRY'] });

  // Pinning moves the row to version 2, which the archiving call below has to pass. It also puts
  // the older lira loan ahead of the newer dollar one. The words sought go beyond the title
  // 'Kredi', so they match only with the other fields that the search joins to it.
  await owner.call('hesap.sabitle', { id: lira.id, version: 1, pinned: true });
  expect(await owner.call('hesap.liste', { search: 'kredi hesaplama' })).toMatchObject([
    { id: lira.id },
    { id: dollars.id },
  ]);
  await owner.call('hesap.arsivle', { id: lira.id, version: 2, status: 'arsiv', reason });
  // Without includeArchived the archived loan drops out and the dollar loan remains.
  expect(await owner.call('hesap.liste', {})).toHaveLength(1);

  const path = join(testFolder(), 'kredi.pdf');
  // The path is queued before the call, because the output step takes it while the call runs. The
  // loan printed here is already archived, which does not stop it from printing.
  core.shell.picks.push([path]);
  expect(await owner.call('hesap.pdf', { id: lira.id })).toMatchObject({ status: 'ok' });
  expect(readFileSync(path, 'latin1')).toMatch(/^%PDF/);

  const other = books.company('BORA').id;
  const stranger = await core.signedIn('yonetici', { allCompanies: false, companyIds: [other] });
  // A list leaves out what the user may not see, whereas asking for a calculation by its id is
  // refused with an error.
  expect(await stranger.call('hesap.liste', {})).toEqual([]);
  await expect(
    stranger.call('uyum.hesapAnlikGoruntuler', { calculationId: dollars.id }),
  ).rejects.toMatchObject({ code: 'YETKI_YOK' });
});

test('a saved calculation is found by its name behind newer ones', async () => {
  const { owner } = await office();
  for (const title of ['Depo', 'Araç'])
    await owner.call('hesap.kaydet', { title, request: { kind: 'kredi', input: LOAN } });
  // 'Depo' is the older of the two. If the limit of 1 were applied before the search, only 'Araç'
  // would be fetched and nothing would be found.
  expect(await owner.call('hesap.liste', { search: 'depo', limit: 1 })).toMatchObject([{ title: 'Depo' }]);
});

test('compared loan comparisons keep each bank to its own row', async () => {
  const { owner } = await office();
  const save = async (...labels: string[]) => {
    const offers = labels.map((label) => ({ ...LOAN, label }));
    const request = { kind: 'kredi_karsilastirma', input: { offers } } as const;
    return (await owner.call('hesap.kaydet', { title: 'Teklifler', request })).id;
  };
  // The second calculation names Bora twice. Its first Bora shares a row with the Bora of the
  // first calculation, and its second one needs a row of its own.
  const ids = [await save('Ada', 'Bora'), await save('Bora', 'Bora')];
  const { rows, inputRows } = await owner.call('hesap.karsilastir', { ids });
  const filled = (values: readonly unknown[]) => values.map((value) => value !== null);
  // Each line reads as a label followed by whether the first and the second calculation have a
  // value there.
  expect(inputRows.map(({ label, values }) => [label, ...filled(values)])).toEqual([
    ['Ada', true, false],
    ['Bora', true, true],
    ['Bora', false, true],
  ]);
  expect(
    rows.flatMap(({ label, values }) => (label.endsWith('ödeme') ? [[label, ...filled(values)]] : [])),
  ).toEqual([
    ['Ada: toplam ödeme', true, false],
    ['Bora: toplam ödeme', true, true],
    ['Bora: toplam ödeme', false, true],
  ]);
});

// 250.000,50 × 0,25 is 62.500,125, and the half kuruş rounds up to 62.500,13. 123.456,78 × 0,3333
// is about 41.148,145 with the third decimal just under the half, so it rounds down to 41.148,14.
test.each([
  [250_000_50, '0.25', '62.500,13 ₺'],
  [123_456_78, '0.3333', '41.148,14 ₺'],
])(
  'a loan of %i kuruş with a balloon of %s shows it to the kuruş',
  async (principalMinor, balloonShare, balloon) => {
    const { owner } = await office();
    const { steps } = await owner.call('hesap.kredi', {
      ...LOAN,
      type: 'balon',
      principalMinor,
      balloonShare,
    });
    // The balloon is looked for in the text of the steps, where it is subtracted before the
    // division.
    expect(steps.join()).toContain(`− ${balloon} ÷`);
  },
);

test('a day to come has no exchange rate yet', async () => {
  const { owner, rate } = await testCash();
  rate('USD', '40');
  const lira = async (date: string) => {
    const conversion = { amountMinor: 100_00, from: 'USD', to: 'TRY', date };
    return (await owner.call('hesap.kur', conversion)).figures[0]?.figure.value;
  };
  // 100 dollars at 40 give 4000 lira. For the following day the figure has no value, rather than
  // carrying the last known rate forward.
  expect([await lira('2026-01-15'), await lira('2026-01-16')]).toEqual(['4000', null]);
});

test('entries are suggested in lira only', async () => {
  const { owner } = await office();
  // The payout is 10.000.000 less the fee of 150.000, which leaves 9.850.000. The first instalment
  // holds 2% interest, 200.000, the 5% tax on it, 10.000, and 741.413 of principal, together
  // 951.413.
  expect(linesOf(await owner.call('hesap.kredi', LOAN))).toEqual([
    ['102 9850000', '780 150000', '300 -10000000'],
    ['780 200000', '780 10000', '300 741413', '102 -951413'],
  ]);
  // In another currency the two entries are still there but have no lines.
  expect(linesOf(await owner.call('hesap.kredi', { ...LOAN, currency: 'USD' }))).toEqual([[], []]);
  const purchase = {
    mode: 'fiyat',
    cashPriceMinor: 1000,
    downPaymentMinor: 300,
    count: 2,
    installmentPriceMinor: 1200,
  };
  // The instalment price of 1200 exceeds the cash price of 1000 by 200, which is booked as
  // expense. After the down payment of 300 there remain 900 to pay.
  expect(linesOf(await owner.call('hesap.taksit', purchase))).toEqual([
    ['153 1000', '780 200', '102 -300', '320 -900'],
  ]);
  const gold = {
    type: 'altin',
    grams: '2',
    buyPriceMinor: 500,
    sellPriceMinor: 400,
    days: 9,
    costsMinor: 30,
  };
  // Two grams cost 1000 and sell for 800, a loss of 200. Costs of 30 leave 770 received, and 770 +
  // 30 + 200 closes the 1000 of the asset.
  expect(linesOf(await owner.call('hesap.varlikGetiri', { assets: [gold] }))).toEqual([
    ['102 770', '653 30', '118 -1000', '655 200'],
  ]);
});

test('a recomputation tells what a changed legal rate did, and leaves the saved result alone', async () => {
  const { core, owner } = await office();
  const input = {
    principalMinor: 100_000_00,
    rate: '0.4',
    rateUnit: 'yillik',
    term: '1',
    termUnit: 'yil',
    stopaj: { mode: 'defter', bucket: 'tl_6ay' },
  };
  const { id, result } = await owner.call('hesap.kaydet', {
    title: 'Mevduat',
    asOf: '2026-03-02',
    request: { kind: 'basit_faiz', input },
  });
  expect(result?.warnings).toEqual([expect.stringContaining('dilimi “TL, 1 yıla kadar”')]);
  expect(result?.notes[0]).toContain('02.03.2026 gününün oranına bakıldı');
  const recompute = () => owner.call('uyum.hesapYenidenHesapla', { calculationId: id, reason });
  // Saving already made revision 1, so the first recomputation is revision 2 even though nothing
  // differs.
  expect(await recompute()).toMatchObject({ snapshot: { revision: 2 }, diff: { identical: true } });

  // The clock is set before the parameter changes, because a saved result is worked out again for
  // comparison only where a parameter's updatedAt is later than the row's createdAt.
  core.setNow('2026-01-15T09:10:00.000Z');
  await owner.call('uyum.parametrePasifeAl', {
    id: result?.parameters[0]?.parameterId ?? '',
    version: 1,
    reason,
  });
  const { diff } = await recompute();
  const money = { format: 'money', currency: 'TRY' };
  expect(diff.figures).toMatchObject(['stopaj', 'netFaiz', 'vadeSonu'].map((key) => ({ key, ...money })));
  // Another version of the parameter takes over, which the diff reports as one added and one
  // removed, not as one changed.
  expect(diff.parameters.map(({ kind }) => kind)).toEqual(['eklendi', 'kalkti']);
  // It keeps its amounts, and says that they are others today.
  const kept = (await owner.call('hesap.getir', { id })).result;
  const valuesOf = (one: typeof result) => one?.figures.map(({ figure }) => figure.value);
  // The amounts stay as saved; just a warning is put in front of the ones the result already had.
  expect(valuesOf(kept)).toEqual(valuesOf(result));
  expect(kept?.warnings).toEqual([expect.stringContaining('idi, bugün'), ...(result?.warnings ?? [])]);
});
