/*
 * Puts typed trial balances through the operations as a signed-in owner and checks what the
 * preview, the list and the errors then tell. The tests start from loaded(), which stores the SHOP
 * rows as a draft of 2025, so one draft is already there before a test adds its own. Amounts are
 * typed in Turkish notation and come back in minor units: '1.300,50' is 130_050. Many expected
 * sums include the 690 line, which is added and renewed without being typed.
 */
import { expect, test } from 'vitest';
import { DRAFT_PAGE_SIZE, type yuklemeTaslak } from '#shared/contracts/belge/analiz-yukleme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';

type Row = OperationInput<'analizYukleme.elleGiris'>['rows'][number];

const row = (accountCode: string, debit: string, credit = ''): Row => ({ accountCode, debit, credit });

/** The statements of a shop that sold for 1.000 what cost 600: the profit stands in both. */
const SHOP = [
  row('100', '900'),
  row('500', '', '500'),
  row('590', '', '400'),
  row('600', '', '1.000'),
  row('620', '600'),
];

async function loaded() {
  const core = await testCore();
  const books = testBooks(core.database);
  const period = books.period(books.company('ADA').id, 2025);
  const owner = await core.signedIn('sahip');
  const place = { companyId: period.companyId, periodId: period.id };
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', { ...place, rows: SHOP });
  const view = () => owner.call('analizYukleme.taslak', { trialBalanceId });
  // Reads the preview anew at each call, so that a change or removal sends the line's present id
  // and version.
  const line = async (accountCode: string) => {
    const found = (await view()).lines.find((candidate) => candidate.accountCode === accountCode);
    if (!found) throw new Error(`${accountCode} yok.`);
    return found;
  };
  // The typed sides come after the spread and replace both balances; a credit left out is sent as
  // empty.
  const type = async (accountCode: string, debit: string, credit = '') =>
    owner.call('analizYukleme.satirKaydet', { trialBalanceId, ...(await line(accountCode)), debit, credit });
  return { books, owner, place, trialBalanceId, view, line, type };
}

test('typed balances become a draft whose result closes by itself until the user changes that line', async () => {
  const { owner, trialBalanceId, view, line, type } = await loaded();
  const first = await view();
  // The five rows hold 1.500 in debit and 1.900 in credit. Sales of 1.000 less costs of 600 put
  // 400 on the debit side of 690, which is the sixth row and brings both sides to 1.900.
  expect(first).toMatchObject({
    trialBalance: { sourceLabel: 'Elle giriş · 5 satır', rowCount: 6, totalDebitMinor: 190_000 },
    balancing: { present: true, side: 'borc', amountMinor: 40_000 },
    totals: { debitMinor: 190_000, differenceMinor: 0 },
    editable: true,
  });
  expect(first.lines[0]).toMatchObject({ groupCode: '10', groupName: 'Hazır Değerler', section: 'DONEN' });

  // Costs now exceed sales: 1.000 − 1.300,50 = −300,50, so the 690 line changes sides instead of
  // going negative.
  await type('620', '1.300,50');
  expect(await view()).toMatchObject({
    balancing: { side: 'alacak', amountMinor: 30_050 },
    trialBalance: { totalDebitMinor: 220_050, totalCreditMinor: 220_050 },
  });

  const remove = async (accountCode: string) =>
    owner.call('analizYukleme.satirKaldir', {
      trialBalanceId,
      ...(await line(accountCode)),
      reason: 'Yanlış yazıldı',
    });
  await remove('620');
  await remove('600');
  // With both income accounts gone the 690 line stays at zero and still counts, beside 100, 500
  // and 590.
  expect(await view()).toMatchObject({
    balancing: { present: true, amountMinor: 0 },
    trialBalance: { rowCount: 4 },
  });
  await expect(remove('690')).rejects.toThrow('690 dengeleme kaydı kaldırılamaz');

  // Typing over 690 makes it the user's own line. Were it still renewed, the new 600 row would
  // turn its 400 into 750.
  await type('690', '400');
  await owner.call('analizYukleme.satirKaydet', { trialBalanceId, accountCode: '600', credit: '750' });
  expect(await line('690')).toMatchObject({ origin: 'duzenlendi', debitBalanceMinor: 40_000 });
});

test('an error put right in the preview leaves a typed trial balance without a closing line', async () => {
  const { owner, place } = await loaded();
  // Debits come to 330.000 and credits to 600.000, because 120 lacks a zero. No row holds the
  // result, so the gap must not bring in a 690 line.
  const rows = [
    row('100', '10.000'),
    row('120', '30.000'),
    row('621', '290.000'),
    row('500', '', '100.000'),
    row('600', '', '500.000'),
  ];
  const draftOf = async (typed: Row[]) => {
    const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', { ...place, rows: typed });
    const view = () => owner.call('analizYukleme.taslak', { trialBalanceId });
    const type = async (accountCode: string, debit: string, credit = '') => {
      // For an account that isn't there yet this is undefined; its spread adds no id, and the call
      // adds a line instead of changing one.
      const line = (await view()).lines.find((one) => one.accountCode === accountCode);
      await owner.call('analizYukleme.satirKaydet', { trialBalanceId, accountCode, ...line, debit, credit });
      const { totals, balancing } = await view();
      return [totals.differenceMinor, balancing.amountMinor ?? 0];
    };
    return type;
  };
  expect(await (await draftOf(rows))('120', '300.000')).toEqual([0, 0]);
  // The slice takes 621 and 500 and leaves out 600, which is typed next.
  const forgotten = await draftOf([row('100', '10.000'), row('120', '300.000'), ...rows.slice(2, 4)]);
  expect(await forgotten('600', '', '500.000')).toEqual([0, 0]);
  // With the result on 590 the line comes as soon as it is needed.
  const shop = await draftOf(SHOP.filter(({ accountCode }) => accountCode !== '590'));
  // Without 590 both sides stand at 1.500. Typing it puts the credit 400 ahead, and 690 takes the
  // 1.000 − 600 in debit.
  expect(await shop('590', '', '400')).toEqual([0, 40_000]);
});

test('of a long draft a page is shown; the totals, the checks and the search know all of it', async () => {
  const { owner, place } = await loaded();
  // The page holds 2.000 rows of 1, spread evenly over 1200 to 1209. The 102 row balances them and
  // is the first one past the page.
  const rows = Array.from({ length: DRAFT_PAGE_SIZE }, (_, index) => row(`${1200 + (index % 10)}`, '1'));
  rows.push({ ...row('102', '', '2.000'), accountName: 'İŞ BANKASI KREDİLİ' });
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', { ...place, rows });
  const view = (page: Partial<InputOf<typeof yuklemeTaslak>>) =>
    owner.call('analizYukleme.taslak', { trialBalanceId, ...page });
  const first = await view({});
  expect(first.lines).toHaveLength(DRAFT_PAGE_SIZE);
  expect(first).toMatchObject({
    lineCount: DRAFT_PAGE_SIZE + 1,
    totals: { debitMinor: 200_000, differenceMinor: 0 },
    groups: [
      { groupCode: '10', creditMinor: 200_000, lineCount: 1 },
      { groupCode: '12', debitMinor: 200_000, lineCount: DRAFT_PAGE_SIZE },
    ],
  });
  expect(first.checks.map(({ message }) => message)).toContainEqual(
    expect.stringContaining('102 İŞ BANKASI KREDİLİ (2.000,00'),
  );
  const [last] = (await view({ offset: DRAFT_PAGE_SIZE })).lines;
  expect(last?.accountCode).toBe('102');
  // The small dotted i has to find the capital İ of the stored name.
  expect(await view({ ara: 'iş bank' })).toMatchObject({ lines: [last], lineCount: 1 });
  const byCredit = { by: 'alacak', descending: true } as const;
  // Only 102 has a credit; the other rows tie at zero and keep their order.
  expect((await view({ sira: byCredit })).lines.slice(0, 2)).toEqual([last, first.lines[0]]);
  expect((await view({ sira: byCredit, ara: '1203' })).lines).toHaveLength(200);
  // The offset counts within the 200 matches, so 199 leaves a single line.
  expect(await view({ ara: '1203', offset: 199 })).toMatchObject({ lines: [{}], lineCount: 200 });
});

test('amounts that nobody can have meant are refused at their fields, and nothing is stored', async () => {
  const { owner, place } = await loaded();
  const typed = (rows: Row[], scale: '1' | '1000000' = '1') =>
    owner.call('analizYukleme.elleGiris', { ...place, rows, scale });
  // Both wrong fields are reported at once, under the message of the first.
  await expect(typed([row('100', '-5', '12a')])).rejects.toMatchObject({
    message: 'Tutar negatif olamaz; ters yöndeki sütuna yazın.',
    details: { issues: [{ path: 'rows.0.debit' }, { path: 'rows.0.credit' }] },
  });
  await expect(typed([row('KASA', '5')])).rejects.toThrow('Satır 1: Hesap kodu');
  // 90 billion times a million is 9·10^16, past the largest safe integer of about 9·10^15 even
  // before it is turned into minor units.
  await expect(typed([row('100', '90.000.000.000')], '1000000')).rejects.toMatchObject({
    details: { issues: [{ path: 'scale' }] },
  });
  // The one draft listed is that of loaded().
  expect(await owner.call('analizYukleme.liste', place)).toHaveLength(1);
});

test('in a wizard typed books may move to another period; those of a further year stand beside them', async () => {
  const { books, owner, place } = await loaded();
  // A typed 1 at this scale is 1.000, stored as 100_000.
  const typed = (amount: string, periodId = place.periodId) =>
    owner.call('analizYukleme.elleGiris', {
      ...place,
      periodId,
      wizardId: 'w',
      scale: '1000',
      rows: [row('100', amount), row('500', '', amount)],
    });
  await typed('1');
  const last = books.period(place.companyId, 2024).id;
  await typed('1', last);
  await typed('2');
  const listed = await owner.call('analizYukleme.liste', { companyId: place.companyId });
  // The draft of loaded() has no wizardId and stays open although it shares the 2025 period. Of
  // the three wizard drafts one is rejected.
  expect(listed.map(({ status, totalDebitMinor }) => [status, totalDebitMinor])).toEqual([
    ['taslak', 200_000],
    ['taslak', 100_000],
    ['reddedildi', 100_000],
    ['taslak', 190_000],
  ]);
});
