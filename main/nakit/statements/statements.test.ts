/*
 * Runs statement imports end to end, through the same calls that a user's screen makes, and checks
 * what they do to matching, balances, the cash plan and alerts. Nearly every test gets its world
 * from withAccount, writes a few rows as a semicolon-separated file, imports them and then
 * applies, matches or settles records by hand. Amounts passed to calls are in minor units, while
 * the rows hold Turkish-formatted text and the plan returns plain numbers as strings. Many tests
 * move the clock, because a record noted days after the bank's movement must not be counted a
 * second time. Steps within a test depend on each other through record versions, so their order
 * matters.
 */
import { expect, test } from 'vitest';
import { EKSTRE_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import {
  bankAccounts,
  collectionPromises,
  companies,
  ledgerBatches,
  products,
} from '../../db/schema/index.ts';
import { insertLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { ekleVadeTakvimiSatiri } from '../../db/stores/takvim/tax-calendar.ts';
import { testCash } from '../../testing/test-cash.ts';
import { pickLines } from '../../testing/test-picked-file.ts';
import { reportText } from '../../testing/test-reports.ts';

const reason = 'Yanlış girildi';

/**
 * Adds one lira account, "Vadesiz", to the cash fixture and returns the fixture together with
 * helpers bound to that account. Tests that need a second account create it themselves and pass
 * its id to load.
 */
async function withAccount() {
  const cash = await testCash();
  const { core, owner, repo, companyId, bankId } = cash;
  const bankAccountId = saveWithHistory(
    bankAccounts,
    { companyId, bankId, label: 'Vadesiz', currency: 'TRY' },
    repo,
  ).id;
  // Puts the usual heading above the rows, so each row is date, text, amount and balance; an empty
  // last field means that the row states no balance. A pick that doesn't succeed throws at once
  // instead of failing later on a missing token. The user can be changed, because a token is of no
  // use to anybody but the one who picked the file.
  async function pick(rows: readonly string[], user = owner) {
    pickLines(core, ['Tarih;Açıklama;Tutar;Bakiye', ...rows]);
    const picked = await user.call('statementImport.open', {});
    if (picked.status !== 'ok') throw new Error('Dosya seçilmedi.');
    return picked;
  }
  // Picks and applies in one go, without naming a reading, so the rows must be clear enough to be
  // read in one way. What it returns are functions that ask the service again on each call, not a
  // snapshot from the time of the import.
  async function load(rows: readonly string[], account = bankAccountId) {
    const { token } = await pick(rows);
    const { statementId: id } = await owner.call('statementImport.apply', {
      companyId,
      bankAccountId: account,
      token,
    });
    const read = () => owner.call('bankStatements.get', { id });
    // Reads the statement anew so that the version is the current one after a match or an
    // application. An index outside the list gives an empty id and version 0, which lets the call
    // under test fail rather than the helper.
    const line = async (index: number) => {
      const found = (await read()).lines[index];
      return { companyId, lineId: found?.id ?? '', version: found?.version ?? 0 };
    };
    // Fetches the version right before the change for the same reason as line does; a kept one
    // would be stale after the first switch of status.
    const setStatus = async (status: 'aktif' | 'arsiv') =>
      owner.call('bankStatements.setStatus', {
        companyId,
        id,
        version: (await read()).statement.version,
        status,
        reason,
      });
    // Gives "class source" per line in the order of the statement, so one comparison checks both
    // the class and where it came from.
    const classes = async () =>
      (await owner.call('statementLines.flowClasses', { statementId: id })).lines.map(
        ({ flowClass, source }) => `${flowClass} ${source}`,
      );
    return { id, read, line, setStatus, classes };
  }
  return { ...cash, bankAccountId, pick, load };
}

// Two customers promised 1000 dollars for the same day, so only the name in the transfer can tell
// whose promise was kept. At a rate of 43 the promise is worth 43000 lira and 43100 came. The
// first row is a sale of dollars for exactly 43000, which is nearer in amount but must not be
// taken for the promise.
test('a promise in dollars that its customer paid in lira brings no dollars, and is named until it is collected', async () => {
  const { owner, companyId, balance, rate, load } = await withAccount();
  rate('USD', '43');
  await balance(9_000_00, { currency: 'USD', balanceDate: '2026-01-12' });
  const promise = { companyId, para: 'USD', tarih: '2026-01-14', tutarMinor: 1_000_00 };
  await owner.call('tahsilatSozu.ekle', { ...promise, unvan: 'Ege Cam Ltd.' });
  const { id } = await owner.call('tahsilatSozu.ekle', { ...promise, unvan: 'Demir Gıda A.Ş.' });
  const rows = [
    '13.01.2026;Döviz satış USD;43.000;143.000',
    '14.01.2026;Gelen EFT DEMİR GIDA;43.100;186.100',
  ];
  const statement = await load(rows);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const told = async () =>
    (await owner.call('attention.issues', { companyId })).flatMap(({ code, message }) =>
      code === 'ekstre_uygulanmadi' ? message : [],
    );
  expect(await told()).toEqual([
    expect.stringContaining('gelen 43.100,00 ₺, 1.000,00 $ tutarındaki tahsilat sözü'),
  ]);
  // Collecting the promise must not raise the dollar balance to 10000. The money arrived in lira
  // and is already in the lira account's balance, so the dollars stay at 9000 and the reminder
  // disappears.
  const collected = { islem: 'tahsil_edildi', tarih: '2026-01-14', tutarMinor: 1_000_00 } as const;
  await owner.call('tahsilatSozu.durumIsle', { id, version: 1, ...collected });
  const { byCurrency } = (await owner.call('dailyFinance.get', { companyId })).forecast;
  expect(byCurrency.find(({ currency }) => currency === 'USD')?.balance.value).toBe('9000');
  expect(await told()).toEqual([]);
});

// Each item has a promise attached, so every movement could settle either of the two. The second
// promise is for 28 January although its money came on the 14th, which checks that the item is
// preferred on a later promise day, too. Once both lines are applied the plan must be empty; a
// promise left behind would count the money again.
test('money for an item and the promise of it on one day settles the item, and counts once until then', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const party = { counterparty: 'Demir Gıda A.Ş.' };
  // Creates the item and a promise that refers to it by kalemId, and returns the item's id,
  // because that is what the lines are expected to match.
  const promised = async (dueDate: string, tarih: string, tutarMinor: number) => {
    const { id: kalemId } = await item('tahsilat', dueDate, tutarMinor, party);
    const promise = { companyId, kalemId, tarih, tutarMinor, alacakTuru: 'acik_kalem' } as const;
    await owner.call('tahsilatSozu.ekle', { ...promise, unvan: party.counterparty });
    return kalemId;
  };
  const sameDay = await promised('2026-01-14', '2026-01-14', 48_480_00);
  const paidEarly = await promised('2026-01-14', '2026-01-28', 30_000_00);
  const { id, read, line } = await load([
    '14.01.2026;EFT DEMİR GIDA;48.480;148.480',
    '14.01.2026;EFT DEMİR GIDA;30.000;178.480',
  ]);
  expect((await read()).lines.map(({ matched }) => matched?.id)).toEqual([sameDay, paidEarly]);
  await owner.call('statementLines.apply', await line(0));
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const told = async () =>
    (await owner.call('attention.issues', { companyId }))
      .map(({ code }) => code)
      .filter((code) => code === 'ekstre_uygulanmadi');
  // The balance of 178480 holds both transfers while only the first line has been applied, so one
  // reminder is left for the second.
  expect(await told()).toHaveLength(1);
  await owner.call('statementLines.apply', await line(1));
  expect(await told()).toEqual([]);
  expect((await owner.call('cashPlan.get', { companyId })).lines).toEqual([]);
});

// The 9000 came on 9 January and is part of the applied balance of 109000. The line is matched
// with the item but not applied, and the promise is then noted as collected on the 15th, after the
// balance's day. Adding it by its date would give 118000.
test('a promise whose item is matched already brings no second money when it is noted days later', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const party = { counterparty: 'Demir Gıda A.Ş.' };
  const { id: kalemId } = await item('tahsilat', '2026-01-09', 9_000_00, party);
  const promise = {
    companyId,
    unvan: party.counterparty,
    kalemId,
    tarih: '2026-01-20',
    tutarMinor: 9_000_00,
  };
  const { id } = await owner.call('tahsilatSozu.ekle', promise);
  const statement = await load(['09.01.2026;Gelen EFT DEMİR GIDA;9.000;109.000']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const collected = { islem: 'tahsil_edildi', tarih: '2026-01-15', tutarMinor: 9_000_00 } as const;
  await owner.call('tahsilatSozu.durumIsle', { id, version: 1, ...collected });
  const { byCurrency } = (await owner.call('dailyFinance.get', { companyId })).forecast;
  expect(byCurrency[0]?.balance.value).toBe('109000');
});

// The deposit's 700000 were last confirmed on 15 January and the clock stands at 2 February. The
// bank's other account closes with 102000, so the opening is 802000 as long as nothing there looks
// like the deposit coming back. In the second case the 5000 are described as the end of a term
// deposit; the old balance can then no longer be relied on and the opening is left out.
test.each([
  ['stands while its bank’s other account shows that nothing came back', 'Gelen EFT DEMİR GIDA', '802000'],
  ['is asked for once it may have come back', 'Vadeli hesap kapanışı', undefined],
])('a term deposit’s balance of last month %s', async (_, text, opening) => {
  const { core, owner, companyId, bankId, balance, load } = await withAccount();
  const account = { companyId, bankId, label: 'Vadeli TL', currency: 'TRY', accountType: 'vadeli' } as const;
  const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
  await balance(700_000_00, { bankAccountId, balanceDate: '2026-01-15' });
  core.setNow('2026-02-02T09:00:00.000Z');
  // The balances run on across both weeks, 98000 plus 5000 making 103000, so the deposit's
  // movement is the only thing that differs between the cases.
  const weeks = [
    ['16.01.2026;Fatura;-1.000;99.000', '22.01.2026;Fatura;-1.000;98.000'],
    [`26.01.2026;${text};5.000;103.000`, '30.01.2026;Fatura;-1.000;102.000'],
  ];
  for (const week of weeks) {
    const { id } = await load(week);
    await owner.call('bankStatements.applyBalance', { companyId, id });
  }
  const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value ?? undefined).toBe(opening);
  const told = issues.map(({ message }) => message).join();
  // The opening and the request are two sides of one decision: the account is named exactly when
  // no opening could be given.
  expect(told.includes('Hesap: Ziraat · Vadeli TL.')).toBe(!opening);
});

// The planned payments are 30000 and 15000, so 45000 pays both when they are taxes, or invoices of
// one supplier. For two suppliers the second stays open. 44000 is less than two taxes together and
// settles only the chosen one. 46000 is 1000 more, which passes for late premiums, first due on
// the 12th and paid on the 14th, but not when both are due on the day of payment. That last row is
// the only one to give a day; the others use the default of 12.
test.each([
  ['two taxes', 'KDV ödemesi', 'Ocak muhtasar', null, null, 45_000, ['gerceklesti', 'gerceklesti']],
  ['two invoices', 'Fatura 1', 'Fatura 2', 'Ege Cam', 'Ege Cam', 45_000, ['gerceklesti', 'gerceklesti']],
  ['two suppliers', 'Fatura 1', 'Fatura 2', 'Ege Cam', 'Demir Gıda', 45_000, ['gerceklesti', 'bekliyor']],
  ['a tax with a fine', 'KDV ödemesi', 'Ocak muhtasar', null, null, 44_000, ['gerceklesti', 'bekliyor']],
  ['late premiums', 'Kasım SGK primi', 'Aralık SGK', null, null, 46_000, ['gerceklesti', 'gerceklesti']],
  ['premiums on their day', 'SGK', 'SGK stajyer', null, null, 46_000, ['gerceklesti', 'bekliyor'], '14'],
])(
  'of one movement for %s all that it makes are paid',
  async (_, first, second, a, b, taken, statuses, day = '12') => {
    const { owner, companyId, item, load } = await withAccount();
    const { id } = await item('odeme', `2026-01-${day}`, 30_000_00, { title: first, counterparty: a });
    await item('odeme', '2026-01-14', 15_000_00, { title: second, counterparty: b });
    const statement = await load([`14.01.2026;Ödeme;-${taken};100.000`]);
    await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
    // Only the larger record is matched by hand. Whether the smaller one is paid along with it is
    // left to the application of the line.
    const candidateKey = `cashflow_items:${id}`;
    await owner.call('statementLines.match', { ...(await statement.line(0)), candidateKey });
    await owner.call('statementLines.apply', await statement.line(0));
    const items = await owner.call('cashflowItems.list', { companyId });
    // The expected statuses are listed with the 30000 first, whatever order the service returns.
    const largestFirst = items.toSorted((one, other) => other.amountMinor - one.amountMinor);
    expect(largestFirst.map(({ status }) => status)).toEqual(statuses);
    const { currencies } = await owner.call('cashPlan.get', { companyId });
    // The bank's balance of 100000 already lacks the whole movement, so the opening must not
    // depend on how many records were settled by it.
    expect(currencies[0]?.opening.value).toBe('100000');
  },
);

// 30000 for wages and 1500.35 for the severance add up to the 31500.35 of the single order. The
// line is applied to the wages alone, and the severance is marked as paid by hand afterwards.
// Taking it off again would leave 98499.65 in place of 100000.
test('a severance that one order paid with the wages, and that is noted days later, leaves the opening once', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id } = await item('odeme', '2026-01-12', 30_000_00, { title: 'Maaşlar' });
  const leaver = await item('odeme', '2026-01-12', 1_500_35, { title: 'Kıdem tazminatı' });
  const { id: statementId, line } = await load(['12.01.2026;TOPLU MAAŞ;-31.500,35;100.000']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statementId });
  await owner.call('statementLines.match', { ...(await line(0)), candidateKey: `cashflow_items:${id}` });
  await owner.call('statementLines.apply', await line(0));
  await owner.call('cashflowItems.setStatus', {
    companyId,
    id: leaver.id,
    version: 1,
    status: 'gerceklesti',
  });
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value).toBe('100000');
});

// The movement of 31500.35 is the sum of both taxes. Applying it to the larger one must not write
// the whole sum into that record, even though a tax may otherwise take over the amount that was
// really paid. A set is compared because the order of the two doesn't matter.
test('an estimated tax that was paid with a small one keeps its own amount', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id } = await item('odeme', '2026-01-12', 30_000_00, { title: 'Muhtasar' });
  await item('odeme', '2026-01-12', 1_500_35, { title: 'KDV' });
  const { line } = await load(['14.01.2026;Ödeme;-31.500,35;100.000']);
  await owner.call('statementLines.match', { ...(await line(0)), candidateKey: `cashflow_items:${id}` });
  await owner.call('statementLines.apply', await line(0));
  const items = await owner.call('cashflowItems.list', { companyId, status: 'gerceklesti' });
  expect(new Set(items.map(({ amountMinor }) => amountMinor))).toEqual(new Set([30_000_00, 1_500_35]));
});

// The note and the expected item are both 9000, due on the same day and both settled by hand, with
// no statement to compare them with. Starting from 100000 they are one sum where the title names
// the customer or the note, giving 109000. In the last case "S-7" is the number of a warehouse
// whose rent came in, so both count and the result is 118000.
test.each([
  ['Demir Gıda senedi', '109000'],
  ['Senet tahsilatı S-7', '109000'],
  ['S-7 deposunun kira geliri', '118000'],
])('a customer’s note S-7 and what was expected as “%s” bring their money once', async (title, opening) => {
  const { owner, companyId, bankAccountId, balance, item } = await withAccount();
  await balance(100_000_00, { bankAccountId, balanceDate: '2026-01-14' });
  const expected = await item('tahsilat', '2026-01-15', 9_000_00, { title });
  const about = { noteNo: 'S-7', counterparty: 'Demir Gıda A.Ş.', issueDate: '2025-10-20' };
  const money = { dueDate: '2026-01-15', amountMinor: 9_000_00, currency: 'TRY' };
  const note = await owner.call('senet.create', { companyId, direction: 'alacak', ...about, ...money });
  const today = { companyId, version: 1, reason };
  const collected = { status: 'tahsil_edildi', statusDate: '2026-01-15' } as const;
  await owner.call('senet.setStatus', { ...today, id: note.id, ...collected });
  await owner.call('cashflowItems.setStatus', { ...today, id: expected.id, status: 'gerceklesti' });
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value).toBe(opening);
});

// The bank took 62910 for an instalment of 62451 that was a week late, 459 more, and 69600 for a
// loan that ran three months, 7149 more. Both surpluses are accepted as costs of the debt. 124902
// is exactly twice the instalment, which can't be explained that way, so the suggestion is
// refused.
test.each([
  ['an instalment that was paid late', { dueDate: '2026-01-05' }, '62.910', null],
  ['a loan of three months', { usedDate: '2025-10-14', maturityDate: '2026-01-12' }, '69.600', null],
  ['two instalments in one sum', { dueDate: '2026-01-12' }, '124.902', 'aşıyor'],
])('%s is paid off with what the bank took beside it', async (_, due, taken, refused) => {
  const { owner, companyId, installment, product, load } = await withAccount();
  // Rows with a dueDate describe an instalment and the other one describes a product; the keys of
  // the object decide which record is created.
  if ('dueDate' in due) installment(due.dueDate, 62_451_00);
  else product({ ...due, usedAmountMinor: 62_451_00 });
  const statement = await load([`12.01.2026;Kredi tahsilatı;-${taken};100.000`]);
  const line = await statement.line(0);
  const { candidates } = await owner.call('statementLines.candidates', line);
  const chosen = { ...line, candidateKey: candidates[0]?.key ?? '' };
  // Matching raises the line's version, so the returned one has to be used for the application
  // that follows.
  const { version, suggestion } = await owner.call('statementLines.match', chosen);
  // The refused case ends here, since there is nothing to apply and the debt remains due.
  if (refused) return expect(suggestion?.disabledReason).toContain(refused);
  await owner.call('statementLines.apply', { ...line, version });
  expect((await owner.call('dailyFinance.get', { companyId })).due).toEqual([]);
});

// One debt of 9000 is recorded twice, as a note and as an expected collection. The bank's movement
// settles one of them and the other is marked by hand, either on 15 January or two weeks later. In
// each of the four combinations the opening must stay at the bank's 109000 and not rise to 118000.
test.each([
  ['cashflow_items', '2026-01-15'],
  ['promissory_notes', '2026-01-15'],
  ['cashflow_items', '2026-01-28'],
  ['promissory_notes', '2026-01-28'],
])(
  "a customer's note and the collection that was expected of it bring their money once, when the bank's movement settles one in %s and the other is noted on %s",
  async (settledByBank, notedOn) => {
    const { core, owner, companyId, bankAccountId, balance, item, load } = await withAccount();
    const party = { counterparty: 'Demir Gıda A.Ş.', dueDate: '2026-01-12', amountMinor: 9_000_00 };
    const { id: itemId } = await item('tahsilat', party.dueDate, party.amountMinor, party);
    const note = { ...party, companyId, direction: 'alacak', noteNo: '7', issueDate: '2025-10-20' } as const;
    const { id: noteId } = await owner.call('senet.create', { ...note, currency: 'TRY' });
    const statement = await load(['12.01.2026;Senet tahsilatı DEMİR GIDA;9.000;109.000']);
    await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
    const line = await statement.line(0);
    const { candidates } = await owner.call('statementLines.candidates', line);
    // Both records fit the movement, so the candidate is chosen by its table and not by its place
    // in the list.
    const candidateKey = candidates.find(({ table }) => table === settledByBank)?.key ?? '';
    const matched = await owner.call('statementLines.match', { ...line, candidateKey });
    await owner.call('statementLines.apply', { ...line, version: matched.version });
    const today = { companyId, version: 1, reason };
    core.setNow(`${notedOn}T09:00:00.000Z`);
    // In the later cases a newer balance is entered for the 27th. The record noted on the 28th
    // then lies after that balance as well, where its date alone would have it added.
    if (notedOn > '2026-01-15') await balance(109_000_00, { bankAccountId, balanceDate: '2026-01-27' });
    if (settledByBank === 'cashflow_items') {
      const collected = { status: 'tahsil_edildi', statusDate: notedOn } as const;
      await owner.call('senet.setStatus', { ...today, id: noteId, ...collected });
    } else await owner.call('cashflowItems.setStatus', { ...today, id: itemId, status: 'gerceklesti' });
    const { currencies } = await owner.call('cashPlan.get', { companyId });
    expect(currencies[0]?.opening.value).toBe('109000');
  },
);

// The moved sum differs from the paper in both cases: 9200 left for a note of 9000, with 200 of
// costs, and 8600 came for a cheque of 9000 that falls due two months later. The reminder names
// the 9000 of the record, not the amount on the statement, and goes away once the paper's status
// is changed by hand.
test.each([
  [
    'a note of the company paid late with its costs',
    'borc',
    '2025-12-29',
    '12.01.2026;PROTESTOLU SENET DEMİR GIDA;-9.200;90.800',
  ],
  [
    'a cheque that the bank bought before its day',
    'alinan',
    '2026-03-10',
    '12.01.2026;ÇEK İSKONTO;8.600;108.600',
  ],
])('%s is named until it is recorded', async (_, kind, dueDate, row) => {
  const { owner, companyId, cheque, load } = await withAccount();
  const party = { counterparty: 'Demir Gıda A.Ş.', issueDate: '2025-10-20', dueDate, amountMinor: 9_000_00 };
  const note = { ...party, companyId, direction: 'borc', noteNo: '7', currency: 'TRY' } as const;
  // Only one of the two records exists per case. The label "alinan" merely sends the case to the
  // cheque; it isn't passed on.
  const { id } = kind === 'borc' ? await owner.call('senet.create', note) : await cheque(party);
  const statement = await load([row]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.filter(
      ({ code }) => code === 'ekstre_uygulanmadi',
    );
  expect(await told()).toMatchObject([{ message: expect.stringContaining('9.000,00 ₺ tutarındaki') }]);
  const change = { companyId, id, version: 1, reason };
  if (kind === 'borc')
    await owner.call('senet.setStatus', { ...change, status: 'odendi', statusDate: '2026-01-12' });
  else await owner.call('cheques.setStatus', { ...change, status: 'tahsil_edildi', settledOn: '2026-01-12' });
  expect(await told()).toEqual([]);
});

// A bounced cheque or a protested note is no longer open in the usual sense, yet its money may
// still come weeks later by transfer. The paper must therefore stay among the candidates, and
// applying the line must move it on from the bounced state to collected.
test.each(['cheques', 'promissory_notes'])(
  'what a customer pays for a paper that had bounced can be matched with it: %s',
  async (table) => {
    const { owner, companyId, cheque, load } = await withAccount();
    const party = { counterparty: 'Demir Gıda A.Ş.', issueDate: '2025-10-20', dueDate: '2025-12-22' };
    const amountMinor = 9_000_00;
    const change = { companyId, version: 1, reason };
    if (table === 'cheques') {
      const { id } = await cheque({ ...party, amountMinor });
      await owner.call('cheques.setStatus', {
        ...change,
        id,
        status: 'karsiliksiz',
        settledOn: '2025-12-22',
      });
    } else {
      const note = { ...party, amountMinor, companyId, noteNo: '7', currency: 'TRY' };
      const { id } = await owner.call('senet.create', { ...note, direction: 'alacak' });
      await owner.call('senet.setStatus', { ...change, id, status: 'protesto', statusDate: '2025-12-23' });
    }
    const line = await (await load(['12.01.2026;HAVALE DEMİR GIDA;9.000;109.000'])).line(0);
    const { candidates } = await owner.call('statementLines.candidates', line);
    // Picks the paper by table, so a further candidate in the list would not disturb the test. If
    // the paper were missing, the empty key would make the match fail.
    const candidateKey = candidates.find((one) => one.table === table)?.key ?? '';
    const { version } = await owner.call('statementLines.match', { ...line, candidateKey });
    await owner.call('statementLines.apply', { ...line, version });
    const [paper] =
      table === 'cheques'
        ? await owner.call('cheques.list', { companyId })
        : await owner.call('senet.list', { companyId });
    expect(paper?.status).toBe('tahsil_edildi');
  },
);

// The note of 9000 left the bank as 9200 on 14 January. That statement's balance is never applied;
// instead 90800 is entered by hand for 6 February, and the note is marked as paid on the 9th.
// Going by the dates alone the plan would take off 9000 more and show 81800. The empty list of
// issues shows that the user isn't asked about it either.
test('a note that was paid late is off the balance once when it is noted weeks later', async () => {
  const { core, owner, companyId, balance, bankAccountId, load } = await withAccount();
  const note = { direction: 'borc', noteNo: '7', counterparty: 'Demir Gıda A.Ş.', currency: 'TRY' } as const;
  const days = { issueDate: '2025-10-20', dueDate: '2026-01-12' };
  const { id } = await owner.call('senet.create', { ...note, ...days, companyId, amountMinor: 9_000_00 });
  await load(['14.01.2026;PROTESTOLU SENET DEMİR GIDA;-9.200;90.800']);
  core.setNow('2026-02-09T09:00:00.000Z');
  await balance(90_800_00, { bankAccountId, balanceDate: '2026-02-06' });
  const paid = { companyId, id, version: 1, status: 'odendi', reason } as const;
  await owner.call('senet.setStatus', { ...paid, statusDate: '2026-02-09' });
  const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
  expect([currencies[0]?.opening.value, issues]).toEqual(['90800', []]);
});

// 30000 of principal and 3542 of interest left in one movement of 33542, and the statement closes
// with 66458. The payment is entered for the 15th, three days after that balance, with the
// principal only. It still has to be recognised in the movement, or the opening would fall to
// 36458.
test('a spot loan that was repaid with its interest and is noted days later leaves the opening once', async () => {
  const { owner, companyId, product, load } = await withAccount();
  const due = { currentRiskMinor: 30_000_00, maturityDate: '2026-01-12', usedDate: '2025-10-12' };
  const { id: productId, version } = product(due);
  const statement = await load(['12.01.2026;Spot kredi kapama anapara+faiz;-33.542;66.458']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const line = await statement.line(0);
  const { candidates } = await owner.call('statementLines.candidates', line);
  await owner.call('statementLines.match', { ...line, candidateKey: candidates[0]?.key ?? '' });
  const payment = { companyId, productId, sourceVersion: version, amountMinor: 30_000_00 };
  await owner.call('payments.pay', { ...payment, paidDate: '2026-01-15' });
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value).toBe('66458');
});

// After the first instalment two of 9000 are left. The bank closed them on the next day for 17600,
// which is 400 less than their sum and equals no single instalment. The reminder stays until the
// product itself is closed; applying the first line doesn't end it.
test('a loan that its bank closed before its last instalments is named until it is closed here too', async () => {
  const { owner, companyId, loan, load } = await withAccount();
  const [due] = loan({ '2026-01-12': 9_000_00, '2026-02-12': 9_000_00, '2026-03-12': 9_000_00 });
  const rows = ['12.01.2026;Kredi taksit tahsilatı;-9.000;91.000', '13.01.2026;Kredi kapama;-17.600;73.400'];
  const statement = await load(rows);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  await owner.call('statementLines.apply', await statement.line(0));
  const told = async () => (await owner.call('cashPlan.get', { companyId })).issues;
  expect(await told()).toMatchObject([{ message: expect.stringContaining('17.600,00 ₺') }]);
  const closed = { companyId, id: due?.productId ?? '', version: 1, status: 'kapali', reason } as const;
  await owner.call('products.setStatus', closed);
  expect(await told()).toEqual([]);
});

// The two incoming transfers carry nothing but a number in their text, so the class has to come
// from the matched record. The plain support ends up as DIGER, neither a customer's money nor the
// sale of a machine although its element is "Makine", while the repayable part counts as loan
// principal.
test('a planned payment of KOSGEB is no customer’s and sells no machine, whatever the bank writes beside it', async () => {
  const { owner, companyId, load } = await withAccount();
  const file = { title: 'Pres', subprogram: 'kobigel', stage: 'izleme', decisionRef: 'K-1' } as const;
  const { id: fileId } = await owner.call('kos.dosyaKaydet', { companyId, ...file });
  const support = { element: 'Makine', officialAmountMinor: 9_000_00, dueOn: '2026-01-13' };
  await owner.call('kos.destekSatiriKaydet', { companyId, fileId, ...support });
  const repaid = { ...support, supportKind: 'geri_odemeli', officialAmountMinor: 3_000_00 } as const;
  await owner.call('kos.destekSatiriKaydet', { companyId, fileId, ...repaid });
  await owner.call('kos.nakitPlaninaAktar', { companyId, fileId });
  const statement = await load([
    '13.01.2026;Gelen EFT 3250012;9.000;109.000',
    '13.01.2026;Gelen EFT 3250013;3.000;112.000',
  ]);
  // Both amounts differ, 9000 and 3000, so the first candidate offered for each line is the
  // intended one.
  for (const index of [0, 1]) {
    const line = await statement.line(index);
    const { candidates } = await owner.call('statementLines.candidates', line);
    await owner.call('statementLines.match', { ...line, candidateKey: candidates[0]?.key ?? '' });
  }
  expect(await statement.classes()).toEqual(['DIGER eslesme', 'KREDI_ANAPARA eslesme']);
});

// The loan of 1000 dollars is worth 43000 at the rate, and 43500 lira left the account for it.
// Paying it must leave the dollar balance at 9000. The next loan of 2000 dollars has no lira
// movement to explain it, so it does come out of the dollars and leaves 7000.
test('a loan in dollars that a lira account paid leaves the dollars where they are', async () => {
  const { owner, companyId, product, balance, rate, load } = await withAccount();
  rate('USD', '43');
  await balance(9_000_00, { currency: 'USD', balanceDate: '2026-01-12' });
  // Creates a loan, pays it in full and returns the dollar balance afterwards. Each call builds on
  // those before it, so the expected values are cumulative.
  const paid = async (amountMinor: number) => {
    const { id, version } = product({ currency: 'USD', currentRiskMinor: amountMinor });
    const payment = { companyId, productId: id, sourceVersion: version, paidDate: '2026-01-13' };
    await owner.call('payments.pay', { ...payment, amountMinor });
    const { byCurrency } = (await owner.call('dailyFinance.get', { companyId })).forecast;
    return byCurrency.find(({ currency }) => currency === 'USD')?.balance.value;
  };
  const { id } = await load(['13.01.2026;Kredi kapama;-43.500;56.500', '13.01.2026;Kira;-20.000;36.500']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  product({ currency: 'USD', currentRiskMinor: 1_000_00, maturityDate: '2026-01-12' });
  const told = async () =>
    (await owner.call('attention.issues', { companyId })).filter(({ code }) => code === 'ekstre_uygulanmadi');
  expect(await told()).toMatchObject([{ message: expect.stringContaining('1.000,00 $ tutarındaki Spot') }]);
  expect([await paid(1_000_00), await paid(2_000_00)]).toEqual(['9000', '7000']);
  expect(await told()).toEqual([]);
  // The month's statement holds the movement once more, but the bank took it once.
  await load(['12.01.2026;Masraf;-1;99.999', '13.01.2026;Kredi kapama;-43.500;56.499']);
  // The repeated movement must not serve a second time. If the new statement's row counted as
  // another payment in lira, the dollars would stay at 7000 and not go down to 6000.
  expect(await paid(1_000_00)).toBe('6000');
});

// 43100 lira left for a cheque of 1000 dollars. The reminder has to give the cheque's own amount
// and currency, since that is what the user finds among the records, and it ends once the cheque
// is marked as paid.
test('a written cheque in dollars that the bank paid in lira is named until it is recorded', async () => {
  const { owner, companyId, cheque, rate, load } = await withAccount();
  rate('USD', '43');
  const written = { direction: 'yazilan', currency: 'USD', dueDate: '2026-01-13' } as const;
  const { id } = await cheque({ ...written, amountMinor: 1_000_00 });
  const statement = await load(['13.01.2026;ÇEK ÖDEMESİ 1.000 USD;-43.100;56.900']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.filter(
      ({ code }) => code === 'ekstre_uygulanmadi',
    );
  expect(await told()).toMatchObject([
    { message: expect.stringContaining('1.000,00 $ tutarındaki yazılan çek') },
  ]);
  await owner.call('cheques.setStatus', {
    companyId,
    id,
    version: 1,
    status: 'odendi',
    settledOn: '2026-01-13',
  });
  expect(await told()).toEqual([]);
});

// An exchange brings money into one account and takes it from another whose last balance, of 12
// January, is a day older than the movement. Until that balance is renewed the same value would be
// counted in both currencies. The last row is an incoming SWIFT payment that merely mentions an
// exchange in its text and names a sender, so nothing was given for it.
test.each([
  ['TRY', 'DÖVİZ SATIŞ 1.000 USD', 'USD', 'USD hesabının daha eski'],
  ['USD', 'DÖVİZ ALIŞ', 'TRY', 'TL hesabının daha eski'],
  ['USD', 'ARBİTRAJ', 'EUR', 'EUR hesabının daha eski'],
  ['USD', 'Gelen SWIFT Ege Cam döviz alış', 'TRY', null],
])(
  'money in %s that came as “%s” tells of the %s that was given for it while an older balance holds that, too',
  async (currency, text, given, expected) => {
    const { owner, repo, companyId, bankId, balance, load } = await withAccount();
    const accountIn = (one: string) =>
      saveWithHistory(bankAccounts, { companyId, bankId, label: one, currency: one }, repo).id;
    // The receiving account is created first and gets the statement; the giving one gets the old
    // balance and is the one that the message should name.
    const [receiving, giving] = [accountIn(currency), accountIn(given)];
    const held = (balanceDate: string) =>
      balance(9_000_00, { bankAccountId: giving, currency: given, balanceDate });
    await held('2026-01-12');
    const { id } = await load([`13.01.2026;${text};43.000;43.000`], receiving);
    await owner.call('bankStatements.applyBalance', { companyId, id });
    const told = async () =>
      (await owner.call('attention.issues', { companyId })).filter(({ code }) => code === 'para_yolda');
    expect(await told()).toMatchObject(expected ? [{ message: expect.stringContaining(expected) }] : []);
    // A balance of the 14th already lacks what was given on the 13th, so the notice must go.
    await held('2026-01-14');
    expect(await told()).toEqual([]);
  },
);

// Walks through the life of a match: refused for the wrong direction, made, refused to a second
// line, applied, undone and released. The instalment is 1000 and the line pays 600 of it, so it
// stays open with 400, while the cheque and the planned payment are closed by their lines.
test('matches are applied to their records, and hold their lines until they are undone', async () => {
  const { owner, repo, companyId, installment, cheque, item, load } = await withAccount();
  const { installmentId } = installment('2026-01-12', 1000_00);
  await cheque({ dueDate: '2026-01-09', amountMinor: 250_75 });
  const { id, read, line } = await load([
    '12.01.2026;Kredi;-600;',
    '12.01.2026;Çek;250,75;',
    '13.01.2026;Aidat;-80;',
  ]);
  // The first attempt joins an incoming 250.75 to an instalment that the company owes, which is
  // refused. The second shows that an open record held by one line can't be given to another.
  const candidateKey = `installments:${installmentId}`;
  await expect(owner.call('statementLines.match', { ...(await line(1)), candidateKey })).rejects.toThrow(
    'hesaba giriş',
  );
  await owner.call('statementLines.match', { ...(await line(0)), candidateKey });
  await expect(owner.call('statementLines.match', { ...(await line(2)), candidateKey })).rejects.toThrow(
    'başka bir ekstre satırına',
  );
  // The planned payment is added after the import, so its line is still without a match. The new
  // run finds just this one, and nothing remains, since the cheque's line was matched when the
  // file was loaded.
  await item('odeme', '2026-01-14', 80_00);
  expect(await owner.call('bankStatements.rematch', { companyId, id })).toEqual({ matched: 1, remaining: 0 });

  for (const index of [0, 1, 2]) await owner.call('statementLines.apply', await line(index));
  const { lines } = await read();
  expect(lines).toMatchObject([
    { matched: { state: 'acik', amountMinor: 400_00 }, applied: { effective: true }, suggestion: null },
    { matched: { state: 'kapali' }, applied: { action: 'cek_tahsil_edildi', effective: true } },
    { matched: { state: 'kapali' }, applied: { action: 'odeme_gerceklesti', effective: true } },
  ]);
  // An applied line has changed another record. Applying it twice or letting go of it is therefore
  // refused, and both messages tell the user to undo the application first.
  await expect(owner.call('statementLines.apply', await line(0))).rejects.toThrow('geri alın');
  await expect(owner.call('statementLines.unmatch', { ...(await line(0)), reason })).rejects.toThrow(
    'geri alın',
  );

  // The reversal goes to the payment that the application created, whose id the line keeps as
  // refId. Only then may the match be dissolved, after which the line is back to unmatched with
  // nothing applied.
  await owner.call('payments.reverse', { companyId, id: lines[0]?.applied?.refId ?? '', version: 1, reason });
  expect(await owner.call('statementLines.unmatch', { ...(await line(0)), reason })).toMatchObject({
    matchStatus: 'eslesmedi',
    applied: null,
  });
  // With the company archived, matching a single line and matching the whole statement must both
  // be refused.
  saveWithHistory(companies, { id: companyId, version: 1, status: 'arsiv' }, repo);
  await expect(owner.call('statementLines.match', { ...(await line(0)), candidateKey })).rejects.toThrow(
    'Arşivdeki şirkete',
  );
  await expect(owner.call('bankStatements.rematch', { companyId, id })).rejects.toThrow('Arşivdeki şirkete');
});

// The movement's text mentions the other client in both calls, as an ordinary payee would appear.
// Only the holder named above the table differs, so only the head of the file may cause the
// warning. The second holder is no client of the office and is accepted without a word.
test("a statement whose head names another of the office's clients is taken only with a warning", async () => {
  const { core, owner, companyId, bankAccountId } = await withAccount();
  await owner.call('companies.create', { code: 'KUZEY', name: 'Kuzey Mobilya' });
  const warned = async (holder: string) => {
    pickLines(core, [
      `Müşteri: ${holder}`,
      'Tarih;Açıklama;Tutar;Bakiye',
      '05.01.2026;EFT Kuzey Mobilya;-50;150',
    ]);
    const picked = await owner.call('statementImport.open', {});
    if (picked.status !== 'ok') throw new Error('Dosya seçilmedi.');
    const input = { companyId, bankAccountId, token: picked.token };
    return (await owner.call('statementImport.preview', input)).warnings;
  };
  expect(await warned('KUZEY MOBİLYA SAN. TİC. LTD. ŞTİ.')).toEqual([
    expect.stringContaining('bu Kuzey Mobilya'),
  ]);
  expect(await warned('CAN ER')).toEqual([]);
});

// The file is MT940 with control characters around its blocks, which must not keep it from being
// recognised. Field 25 ends in 5667. An opening of 100 and a credit of 50 agree with the closing
// of 150, so the account with that ending gets no warning at all, and the other one gets a single
// warning that shows both endings.
test('a statement that names another account is taken only with a warning, between its message marks too', async () => {
  const { core, owner, repo, companyId, bankId } = await withAccount();
  const account = (label: string, ibanLast4: string) =>
    saveWithHistory(bankAccounts, { companyId, bankId, label, ibanLast4, currency: 'TRY' }, repo).id;
  const [own, another] = [account('Maaş', '5667'), account('Vadeli', '7080')];
  pickLines(core, [
    '\u0001{1:F01}{4:',
    ':20:A',
    ':25:TR330006100519786457845667',
    ':60F:C260104TRY100,',
    ':61:2601050105C50,NTRF',
    ':62F:C260105TRY150,',
    '-\u0003',
  ]);
  const picked = await owner.call('statementImport.open', {});
  if (picked.status !== 'ok') throw new Error('Dosya seçilmedi.');
  expect(picked).toMatchObject({ format: 'mt940', accountEnd: '5667', closingMinor: 150_00 });
  // The same token is used for both previews and for the import after them, so a preview must not
  // use it up.
  const warnings = async (bankAccountId: string) =>
    (await owner.call('statementImport.preview', { companyId, bankAccountId, token: picked.token })).warnings;
  expect([await warnings(own), await warnings(another)]).toEqual([[], [expect.stringMatching(/5667.*7080/)]]);
  await owner.call('statementImport.apply', { companyId, bankAccountId: own, token: picked.token });
});

// The heading repeated in the middle splits the file into two tables with balances of their own,
// and the reading chooses between them. The same file can thus be imported once for each, even
// into the same account, while the second table is refused when it comes again.
test('each account of a file is loaded once', async () => {
  const { owner, companyId, bankAccountId, pick } = await withAccount();
  const first = ['05.01.2026;a;50;150', '06.01.2026;b;-30;120'];
  const second = ['05.01.2026;c;7;9', '06.01.2026;d;1;10'];
  const load = async (reading: number) => {
    const { token } = await pick([...first, 'Tarih;Açıklama;Tutar;Bakiye', ...second]);
    return owner.call('statementImport.apply', { companyId, bankAccountId, token, reading });
  };
  expect([await load(0), await load(1)]).toMatchObject([{ lineCount: 2 }, { lineCount: 2 }]);
  await expect(load(1)).rejects.toThrow('zaten yüklenmiş');
});

// Goes through the ways in which one movement could get in twice: the same file again, an archived
// statement made active beside its copy, and one made active beside a wider statement that
// contains its row.
test('a movement never stands twice, and a stranger learns nothing of the earlier import', async () => {
  const { core, owner, second, companyId, bankAccountId, installment, pick, load } = await withAccount();
  installment('2026-01-12', 600_00);
  const rows = ['12.01.2026;Kredi;-600;'];
  const first = await load(rows);
  await expect(load(rows)).rejects.toThrow('zaten yüklenmiş (Vadesiz');
  // Somebody without access to the company learns that the statement exists, but neither the
  // account's label nor the file's name. The negative lookahead of the pattern fails if one of
  // them appears anywhere in the answer.
  const stranger = await core.signedIn('yonetici', { allCompanies: false });
  expect(JSON.stringify((await pick(rows, stranger)).duplicate)).toMatch(
    /^(?!.*(Vadesiz|liste\.csv)).*erişiminiz/,
  );
  // A token handed to another user is answered as an expired one. The same token is tried again by
  // its owner at the end, a day later, when it really has run out.
  const preview = { companyId, bankAccountId, token: (await pick(rows)).token };
  await expect(second.call('statementImport.preview', preview)).rejects.toThrow('süresi doldu');

  // Archiving frees the content for another import. The first statement can then not come back
  // while its copy is active, nor later, when the copy is archived but a longer statement holds
  // the same movement. The two refusals have different wording.
  await first.setStatus('arsiv');
  const again = await load(rows);
  await expect(first.setStatus('aktif')).rejects.toThrow('zaten yüklenmiş');
  await again.setStatus('arsiv');
  await load([...rows, '13.01.2026;Masraf;-5;']);
  await expect(first.setStatus('aktif')).rejects.toThrow('başka bir ekstrenin');

  core.setNow('2026-01-16T09:00:00Z');
  await expect(owner.call('statementImport.preview', preview)).rejects.toThrow('süresi doldu');
});

// The first import settles the payment of the 12th. A second statement repeats that row and must
// leave the payment of the 13th alone, although its 33 would fit. The third holds the row twice:
// one is the repeated movement, the other is new and takes the remaining record.
test('a movement that two statements hold settles no second record, another of that day does', async () => {
  const { owner, companyId, item, load } = await withAccount();
  await item('odeme', '2026-01-12', 33_00);
  const other = await item('odeme', '2026-01-13', 33_00);
  const week = await load(['12.01.2026;Kira;-33;']);
  await owner.call('statementLines.apply', await week.line(0));
  const month = await load(['12.01.2026;Kira;-33;', '14.01.2026;Masraf;-5;']);
  expect(await owner.call('bankStatements.rematch', { companyId, id: month.id })).toMatchObject({
    matched: 0,
  });
  const year = await load(['12.01.2026;Kira;-33;', '12.01.2026;Kira;-33;']);
  expect((await year.read()).lines.map(({ matched }) => matched?.id ?? null)).toEqual([null, other.id]);
});

// Eleven rows with amounts from 1 to 11 are enough for an alert. Once each is marked as having no
// record, a longer statement that repeats them must not bring the alert back. It counts eleven
// lines as dealt with elsewhere and a single one as open.
test('movements that another statement has dealt with are no open work in the next one', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  // A payment recorded for those days is needed for the alert to appear at all; without it the
  // first expectation would fail.
  await item('odeme', '2026-01-12', 500_00);
  const rows = Array.from({ length: 11 }, (_, index) => `12.01.2026;Masraf;-${index + 1};`);
  const alerts = async () => {
    await core.yonetim.alerts.scan();
    const { items } = await owner.call('bildirim.list', {});
    return items.filter(({ title }) => title.includes('eşleşmemiş satır'));
  };
  const week = await load(rows);
  expect(await alerts()).toHaveLength(1);
  for (const index of rows.keys())
    await owner.call('statementLines.markNoMatch', { ...(await week.line(index)), reason });
  await load([...rows, '13.01.2026;Masraf;-5;']);
  expect(await alerts()).toEqual([]);
  expect(await owner.call('bankStatements.list', { companyId })).toMatchObject([
    { counts: { unmatched: 1, elsewhere: 11 } },
    { counts: { unmatched: 0, elsewhere: 0, noMatch: 11 } },
  ]);
});

// Eleven unmatched rows are told, ten are not, and the tax row that each file also holds doesn't
// make up the eleventh. The alert further depends on a planned payment that is no tax and falls
// within the days of the statements. Nothing recorded, a later due day, a collection or a tax
// alone all give no alert.
test.each<
  [
    string,
    rows: number,
    record: [kind: 'odeme' | 'tahsilat', dueDate: string, title?: string] | null,
    alerts: number,
  ]
>([
  ['where nothing else is recorded', 11, null, 0],
  ['beside a payment of those days', 11, ['odeme', '2026-01-05'], 1],
  ['beside a payment that falls due later', 11, ['odeme', '2026-01-20'], 0],
  ['beside a collection, which no outgoing money brings', 11, ['tahsilat', '2026-01-05'], 0],
  ['beside a planned tax', 11, ['odeme', '2026-01-05', 'KDV Kasım'], 0],
  ['of which one pays a tax', 10, ['odeme', '2026-01-05'], 0],
])(
  'unmatched movements %s are told once for the account, with its company',
  async (_, count, record, told) => {
    const { core, owner, item, load } = await withAccount();
    if (record) {
      // The title falls back to "Kira", an ordinary payment; just one case overrides it with a
      // tax.
      const [kind, dueDate, title = 'Kira'] = record;
      await item(kind, dueDate, 500_00, { title });
    }
    // Builds one statement for a day: count transfers with rising amounts, then the tax payment.
    // The two statements share no day, so none of their rows is a repetition.
    const rows = (day: string) => [
      ...Array.from({ length: count }, (_, index) => `${day};EFT TOPTANCI ${index};-${index + 1};`),
      `${day};VERGİ TAHSİLATI KDV 12/2025;-900;`,
    ];
    await load(rows('07.01.2026'));
    await load(rows('12.01.2026'));
    await core.yonetim.alerts.scan();
    const { items } = await owner.call('bildirim.list', {});
    // The title must say 11, not 12 with the tax row and not 22 with both statements. For cases
    // without an alert the expected array has length 0.
    expect(items.flatMap(({ title }) => (title.includes('eşleşmemiş') ? title : []))).toEqual(
      Array.from({ length: told }, () => expect.stringMatching(/^\S.* · Vadesiz: ekstrede 11 eşleşmemiş/)),
    );
  },
);

// Two instalments are due on the same day. The movement of 600 equals one of them and removes its
// alert on import, without being applied. The 250 are less than the other's 700, so that alert
// remains even after the line has been matched with it by hand.
test('an instalment that a loaded statement shows as paid is no longer called due', async () => {
  const { core, owner, installment, load } = await withAccount();
  installment('2026-01-15', 600_00);
  const { installmentId } = installment('2026-01-15', 700_00);
  const told = async () => {
    await core.yonetim.alerts.scan();
    return (await owner.call('bildirim.list', {})).items.filter(({ title }) => title.includes('vadeli'))
      .length;
  };
  expect(await told()).toBe(2);
  const { line } = await load(['15.01.2026;Kredi;-600;', '15.01.2026;Kredi;-250;']);
  expect(await told()).toBe(1);
  // A part leaves the rest due.
  const candidateKey = `installments:${installmentId}`;
  await owner.call('statementLines.match', { ...(await line(1)), candidateKey });
  expect(await told()).toBe(1);
});

// The balance of 12 January is 14 days old on the 26th. As long as a tax is the only thing
// planned, its age isn't reported. The rent makes a current balance matter, and both notices that
// mention the age appear.
test('a statement’s old balance is told where something is planned, not of who loads statements to see his taxes', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  const { id } = await load(['12.01.2026;Kira;-33;967']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  core.setNow('2026-01-26T09:00:00.000Z');
  const told = async () => {
    await core.yonetim.alerts.scan();
    const { items } = await owner.call('bildirim.list', {});
    return items.filter(({ title }) => title.includes('bakiyesi 14 günlük')).length;
  };
  await item('odeme', '2026-02-20', 500_00, { title: 'KDV Ocak' });
  expect(await told()).toBe(0);
  await item('odeme', '2026-02-20', 500_00, { title: 'Kira' });
  expect(await told()).toBe(2);
});

// The payment of 300 is booked through the first statement, which is then archived. Importing the
// same rows again must find that payment instead of taking another 300 off the instalment.
test('a movement whose payment is recorded already is matched with it, and never booked again', async () => {
  const { owner, companyId, installment, product, cheque, load } = await withAccount();
  const due = installment('2026-01-12', 1000_00);
  const rows = ['12.01.2026;Kredi;-300;'];
  const first = await load(rows);
  const candidateKey = `installments:${due.installmentId}`;
  await owner.call('statementLines.match', { ...(await first.line(0)), candidateKey });
  await owner.call('statementLines.apply', await first.line(0));
  await first.setStatus('arsiv');

  const again = await load(rows);
  // Points to the payment and no longer to the instalment. There is nothing left to suggest,
  // because the record already exists.
  expect((await again.read()).lines).toMatchObject([
    { matchStatus: 'otomatik', matched: { table: 'payments', recorded: true }, suggestion: null },
  ]);
  // A user may still force the line onto the instalment, but applying it is refused with the day
  // and amount of the payment that is already there.
  await owner.call('statementLines.match', { ...(await again.line(0)), candidateKey });
  await expect(owner.call('statementLines.apply', await again.line(0))).rejects.toThrow(
    /12\.01\.2026 tarihli 300,00 ₺ ödemesi zaten kayıtlı/,
  );
  // The first candidate offered is the recorded payment. Matched with it, the line leaves the
  // instalment at 300 paid and not 600, and still gets its class from the loan behind the payment.
  const { candidates } = await owner.call('statementLines.candidates', await again.line(0));
  const [recorded] = candidates;
  await owner.call('statementLines.match', {
    ...(await again.line(0)),
    candidateKey: recorded?.key ?? '',
  });
  const { installments } = await owner.call('installments.list', due);
  expect(installments).toMatchObject([{ paidMinor: 300_00 }]);
  expect(await again.classes()).toEqual(['KREDI_ANAPARA eslesme']);

  // What was settled by hand before its statement came: a payment in full and a cheque.
  const spot = product({ currentRiskMinor: 50_00, riskDate: '2026-01-13', maturityDate: '2026-01-14' });
  const payment = { companyId, productId: spot.id, amountMinor: 50_00, sourceVersion: 1 };
  await owner.call('payments.pay', { ...payment, paidDate: '2026-01-14' });
  const { id, version } = await cheque({ dueDate: '2026-01-09', amountMinor: 250_75 });
  await owner.call('cheques.setStatus', { companyId, id, version, status: 'tahsil_edildi' });
  // The spot loan's single payment was entered by hand, but the statement has two equal rows of
  // 50. The first takes the payment and the second must stay empty, not share the record with it.
  const later = await load(['14.01.2026;Spot;-50;', '12.01.2026;Çek;250,75;', '14.01.2026;Spot;-50;']);
  expect((await later.read()).lines.map(({ matched }) => matched?.table ?? null)).toEqual([
    'payments',
    'cheques',
    null,
  ]);

  // As much is left as was paid by hand the day before the bank's line.
  const half = product({ currentRiskMinor: 90_00, maturityDate: '2026-01-15' });
  const paidHalf = { companyId, productId: half.id, amountMinor: 45_00, sourceVersion: 1 };
  await owner.call('payments.pay', { ...paidHalf, paidDate: '2026-01-14' });
  // The product had 90 open and 45 were paid by hand, so the payment made and the rest still due
  // are the same amount. Of the two rows the first belongs to the payment and the second to what
  // is left of the product.
  const halves = await load(['15.01.2026;Spot;-45;', '15.01.2026;Spot;-45;']);
  expect((await halves.read()).lines.map(({ matched }) => matched?.table ?? null)).toEqual([
    'payments',
    'products',
  ]);
  await halves.setStatus('arsiv');
  // With one row of 45 instead of two, the payment of the day before explains it completely.
  // Matching it with the product by hand therefore ends in a refusal.
  const single = await load(['15.01.2026;Yarısı;-45;']);
  await owner.call('statementLines.match', {
    ...(await single.line(0)),
    candidateKey: `products:${half.id}`,
  });
  await expect(owner.call('statementLines.apply', await single.line(0))).rejects.toThrow('zaten kayıtlı');

  // An entered risk holds what was paid before its date.
  product({ currentRiskMinor: 70_00, riskDate: '2026-01-13', maturityDate: '2026-01-12' });
  // The risk of 70 was entered for the 13th and already takes account of what was paid by then. A
  // movement of the 12th may be matched with the product, but lowering the risk by it is disabled,
  // with the entry's date as the reason.
  const early = await load(['12.01.2026;Spot;-70;']);
  expect((await early.read()).lines).toMatchObject([
    { matched: { table: 'products' }, suggestion: { disabledReason: expect.stringContaining('13.01.2026') } },
  ]);
});

// The December movement of 70 was never applied, and the card has since received a new amount of
// 90 and a new due day. The old line must not be held against the new debt, so the plan reports
// nothing. January's movement is then matched with the same card.
test('a card that was paid by hand last month waits for this month’s movement, and no longer for the old one to be applied', async () => {
  const { owner, repo, companyId, balance, bankAccountId, product, load } = await withAccount();
  const { id, version } = product({
    currentRiskMinor: 70_00,
    riskDate: '2025-12-05',
    maturityDate: '2025-12-15',
  });
  await load(['15.12.2025;Kart;-70;930']);
  const next = { currentRiskMinor: 90_00, riskDate: '2026-01-05', maturityDate: '2026-01-14' };
  // Writes the new month's figures straight to the store, as if the user had entered the next card
  // statement.
  saveWithHistory(products, { id, version, ...next }, repo);
  await balance(930_00, { bankAccountId, balanceDate: '2026-01-12' });
  expect((await owner.call('cashPlan.get', { companyId })).issues).toEqual([]);
  const { lines } = await (await load(['14.01.2026;Kart;-90;840'])).read();
  expect(lines[0]?.matched?.id).toBe(id);
});

// A record can be paid more than once: an instalment of 100 by 60 and then 40, a card by 70 and,
// after its new figures, by 90. Each later movement has to find the record again, although an
// applied line already refers to it.
test('a record takes a line for each of its payments, and is found on the day on which its money moved', async () => {
  const { owner, repo, companyId, installment, product, cheque, item, load } = await withAccount();
  const due = installment('2026-01-12', 100_00);
  const card = product({ currentRiskMinor: 70_00, riskDate: '2026-01-05', maturityDate: '2026-01-12' });
  const transfers = await load(['12.01.2026;Taksit;-60;', '12.01.2026;Kart;-70;']);
  const candidateKey = `installments:${due.installmentId}`;
  await owner.call('statementLines.match', { ...(await transfers.line(0)), candidateKey });
  for (const index of [0, 1]) await owner.call('statementLines.apply', await transfers.line(index));
  const { id, version } = card;
  saveWithHistory(products, { id, version, currentRiskMinor: 90_00, riskDate: '2026-01-13' }, repo);
  const further = await load(['13.01.2026;Taksit;-40;', '13.01.2026;Kart;-90;']);
  expect((await further.read()).lines.map(({ matched }) => matched?.table)).toEqual([
    'installments',
    'products',
  ]);

  // Paid a week late, and marked by hand.
  const settled = { companyId, version: 1, settledOn: '2026-01-12' };
  // Two rents of 33 exist. The one settled by hand on 12 January must win over the open one of
  // February, because the day its money moved is the day of the row, even though it was due a week
  // before.
  const rent = await item('odeme', '2026-01-05', 33_00);
  await item('odeme', '2026-02-05', 33_00);
  await owner.call('cashflowItems.setStatus', { ...settled, id: rent.id, status: 'gerceklesti' });
  const late = await cheque({ dueDate: '2026-01-02', amountMinor: 44_00 });
  await owner.call('cheques.setStatus', { ...settled, id: late.id, status: 'tahsil_edildi' });
  // This cheque was settled on the 3rd, nine days before its row. That is too far for an automatic
  // match, yet it must still be offered when the user looks for a record himself.
  const older = await cheque({ chequeNo: '2', dueDate: '2026-01-02', amountMinor: 55_00 });
  await owner.call('cheques.setStatus', {
    ...settled,
    id: older.id,
    status: 'tahsil_edildi',
    settledOn: '2026-01-03',
  });
  // Of this one a part came with a promise.
  const invoice = await item('tahsilat', '2026-01-12', 120_00);
  saveWithHistory(
    collectionPromises,
    {
      companyId,
      counterpartyName: 'Ege',
      linkedCashflowItemId: invoice.id,
      promisedDate: '2026-01-12',
      originalPromisedDate: '2026-01-12',
      amountMinor: 70_00,
      stage: 'tahsil_edildi',
      collectedMinor: 70_00,
      collectedDate: '2026-01-12',
    },
    repo,
  );
  const note = await owner.call('senet.create', {
    companyId,
    direction: 'borc',
    noteNo: '7',
    counterparty: 'Ege',
    issueDate: '2026-01-05',
    dueDate: '2026-01-12',
    amountMinor: 66_00,
    currency: 'TRY',
  });
  const rows = ['Kira;-33;', 'Çek;44;', 'Fatura;50;', 'Senet;-66;', 'Çek;55;'];
  // Five rows of one day, each with a different amount, so that every expected id below can be
  // traced to one rule. The null at the end belongs to the cheque of 55.
  const last = await load(rows.map((row) => `12.01.2026;${row}`));
  expect((await last.read()).lines.map(({ matched }) => matched?.id ?? null)).toEqual([
    rent.id,
    late.id,
    invoice.id,
    note.id,
    null,
  ]);
  const { candidates } = await owner.call('statementLines.candidates', await last.line(4));
  expect(candidates.map(({ id: found }) => found)).toContain(older.id);
  expect(await owner.call('statementLines.apply', await last.line(3))).toMatchObject({
    applied: { action: 'senet_odendi', effective: true },
  });
});

// The bank paid 271.50 for a paper of 300 that falls due in April. Together with the 5 of the
// other account the opening is 376.5 before the statement's balance is applied, as 100 + 5 +
// 271.50, and after it, as 371.50 + 5. Counting the paper at its face value would add 300 instead.
// Passing it on to a factoring company has the status ciro_edildi and must come to the same
// result.
test.each([
  ['senet', false],
  ['senet', true],
  ['cek', true],
  ['faktoring', false],
])(
  'a customer’s paper (%s) that the bank discounted counts with the money that came, matched: %s',
  async (kind, isMatched) => {
    const { owner, companyId, bankAccountId, balance, cheque, load } = await withAccount();
    await balance(100_00, { bankAccountId, balanceDate: '2026-01-12' });
    // With another account, whose balance is older, the note's money might be there.
    await balance(5_00, { balanceDate: '2026-01-12' });
    const paper = { companyId, dueDate: '2026-04-20', amountMinor: 300_00, currency: 'TRY' };
    const note = { ...paper, noteNo: '7', counterparty: 'Ege', issueDate: '2026-01-05' };
    const { id } = await (kind !== 'senet'
      ? cheque(paper)
      : owner.call('senet.create', { ...note, direction: 'alacak' }));
    const { id: statementId, line, classes } = await load(['13.01.2026;SENET İSKONTO;271,50;371,50']);
    // In the unmatched cases the link between the row and the paper has to be found from the text
    // and the amounts alone.
    if (isMatched) {
      const { candidates } = await owner.call('statementLines.candidates', await line(0));
      expect(candidates.map((found) => found.id)).toEqual([id]);
      const candidateKey = candidates[0]?.key ?? '';
      await owner.call('statementLines.match', { ...(await line(0)), candidateKey });
    }
    const status = kind === 'faktoring' ? 'ciro_edildi' : 'tahsil_edildi';
    const collected = { companyId, id, version: 1, status } as const;
    await (kind !== 'senet'
      ? owner.call('cheques.setStatus', { ...collected, settledOn: '2026-01-13' })
      : owner.call('senet.setStatus', { ...collected, statusDate: '2026-01-13', reason: 'İskonto' }));
    // Asked twice, around the application of the balance, because the two ways of arriving at the
    // money must agree.
    const opening = async () =>
      (await owner.call('dailyFinance.get', { companyId })).forecast.byCurrency[0]?.balance.value;
    expect(await opening()).toBe('376.5');
    await owner.call('bankStatements.applyBalance', { companyId, id: statementId });
    expect(await opening()).toBe('376.5');
    expect(await classes()).toEqual([expect.stringContaining('MUSTERI_TAHSILAT')]);
  },
);

// Cheques of 300 and 200 were bought for 480 in one sum, so 100 becomes 580. In the second case a
// cheque of 90 brought 81 from a factoring company on the same day, giving 661. In the third the
// user matched the movement with the first cheque only, and the second must still be seen as paid
// by it rather than adding its 200.
test.each([
  ['all of them', [300_00, 200_00], ['SENET İSKONTO;480,00;580,00'], null, '580'],
  [
    'those that it was paid for, whatever else came that day',
    [300_00, 200_00, 90_00],
    ['SENET İSKONTO;480,00;580,00', 'EGE FAKTORİNG A.Ş. GELEN EFT;81,00;661,00'],
    null,
    '661',
  ],
  [
    'also those that the user couldn’t match with it',
    [300_00, 200_00],
    ['SENET İSKONTO;480,00;580,00'],
    0,
    '580',
  ],
])(
  'what a bank paid in one sum for several discounted cheques counts for %s',
  async (_, amounts, rows, matched, sum) => {
    const { owner, companyId, bankAccountId, balance, cheque, load } = await withAccount();
    await balance(100_00, { bankAccountId, balanceDate: '2026-01-12' });
    const ids: string[] = [];
    for (const amountMinor of amounts)
      ids.push(
        (
          await cheque({
            companyId,
            chequeNo: `${amountMinor}`,
            dueDate: '2026-02-10',
            amountMinor,
            currency: 'TRY',
          })
        ).id,
      );
    const { line } = await load(rows.map((row) => `13.01.2026;${row}`));
    if (matched !== null)
      await owner.call('statementLines.match', {
        ...(await line(0)),
        candidateKey: `cheques:${ids[matched]}`,
      });
    // One of them was written a day later.
    for (const id of ids)
      await owner.call('cheques.setStatus', {
        companyId,
        id,
        version: 1,
        settledOn: id === ids[1] ? '2026-01-14' : '2026-01-13',
        status: 'tahsil_edildi',
      });
    const { forecast } = await owner.call('dailyFinance.get', { companyId });
    expect(forecast.byCurrency[0]?.balance.value).toBe(sum);
  },
);

// A commission of 1.5 percent on 10000 is 150, so 9850 arrive and 1000 becomes 10850. Balance and
// projection must be equal: the missing 150 are the bank's and no longer expected from anyone. The
// third case has no word for card sales in its text, so only the agreed rate can explain the
// difference.
test.each([
  ['matched and applied', 'POS SATIŞ', {}],
  ['marked by hand the day before', 'POS SATIŞ', { settledOn: '2026-01-13' }],
  ['by the agreed rate alone', 'VALÖR 14.01', {}],
])('a card payment leaves nothing to be collected but what the bank kept: %s', async (_, text, byHand) => {
  const { owner, companyId, bankId, bankAccountId, balance, item, load } = await withAccount();
  await balance(1000_00, { bankAccountId, balanceDate: '2026-01-12' });
  await owner.call('merchants.create', {
    companyId,
    bankId,
    merchantNo: '77',
    commissionPct: '0.015',
    valueDays: 1,
  });
  const { id, version } = await item('tahsilat', '2026-01-14', 10_000_00);
  // The settledOn key marks the case that was settled by hand. That one isn't matched or applied
  // below, since its record is closed before the statement comes.
  if ('settledOn' in byHand)
    await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti', ...byHand });
  const { line } = await load([`14.01.2026;${text};9850;10850`]);
  if (!('settledOn' in byHand)) {
    await owner.call('statementLines.match', { ...(await line(0)), candidateKey: `cashflow_items:${id}` });
    await owner.call('statementLines.apply', await line(0));
  }
  const [forecast] = (await owner.call('dailyFinance.get', { companyId })).forecast.byCurrency;
  expect([forecast?.balance.value, forecast?.projected.value]).toEqual(['10850', '10850']);
  // Still one item: no second one was split off for the 150 that didn't arrive.
  expect(await owner.call('cashflowItems.list', { companyId })).toHaveLength(1);
});

// Rows of one day can be listed in either direction. The first case reads downwards as 1500, 1000,
// 1500 and upwards as 1000, 1500, 1000. Both are consistent in themselves, and only the 1000 known
// from the day before shows that the upper row is the last. In the second case the same balance
// confirms the order of the file, and in the third it confirms that amounts without signs are
// receipts.
test.each([
  ['the newest first', ['GİDEN VİRMAN;-500;1000', 'GELEN EFT;500;1500'], '1000'],
  ['the oldest first', ['GİDEN VİRMAN;-500;500', 'GELEN EFT;500;1000'], '1000'],
  ['without signs', ['ÜYE İŞYERİ ÖDEMESİ;1200;2200', 'POS;300;2500'], '2500'],
])('the account’s last balance tells how a day’s movements run: %s', async (_, rows, closing) => {
  const { owner, companyId, bankAccountId, balance, load } = await withAccount();
  await balance(1000_00, { bankAccountId, balanceDate: '2026-01-13' });
  const { id } = await load(rows.map((row) => `14.01.2026;${row}`));
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const { totals } = await owner.call('accountBalances.overview', { companyId });
  expect(totals[0]?.total.value).toBe(closing);
});

// One row without a sign doesn't tell whether money came or went. From the 100000 known before, a
// balance of 109000 makes it a receipt and 91000 a payment. With the side settled, the warning
// about amounts that are all positive must not appear.
test.each([
  ['9.000;109.000', 9_000_00],
  ['9.000;91.000', -9_000_00],
])('the account’s last balance tells the side of a week’s only movement: %s', async (row, amountMinor) => {
  const { owner, companyId, bankAccountId, balance, pick } = await withAccount();
  await balance(100_000_00, { bankAccountId, balanceDate: '2026-01-08' });
  const { token } = await pick([`13.01.2026;DEMİR GIDA;${row}`]);
  const preview = await owner.call('statementImport.preview', { companyId, bankAccountId, token });
  expect([preview.lines[0]?.amountMinor, preview.warnings]).toEqual([amountMinor, []]);
});

// 98 of card sales arrived on 6 January. A collection of 100 due on the 7th may be explained by
// them, less the bank's share, so nothing is added to the 1000. One due on the 14th can't have
// been paid a week ahead and brings its 100.
test.each([
  ['2026-01-14', '1100'],
  ['2026-01-07', '1000'],
])('card sales of the week before paid only what was due by then: %s', async (dueDate, sum) => {
  const { owner, companyId, bankAccountId, balance, item, load } = await withAccount();
  await load(['06.01.2026;POS SATIŞ;98;1000']);
  await balance(1000_00, { bankAccountId, balanceDate: '2026-01-13' });
  const { id, version } = await item('tahsilat', dueDate, 100_00, { counterparty: 'Demir Gıda' });
  const settled = { status: 'gerceklesti', settledOn: '2026-01-14' } as const;
  await owner.call('cashflowItems.setStatus', { companyId, id, version, ...settled });
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.balance.value).toBe(sum);
});

// Both a card payment of 98 and a transfer of 100 could stand for the collection of 100. The exact
// amount must win, so the 1000 of the 12th grows to 1100 and not to 1098 with a commission of 2.
test('what came whole is no card payment, though one of nearly the same amount came too', async () => {
  const { owner, companyId, bankAccountId, balance, item, load } = await withAccount();
  await balance(1000_00, { bankAccountId, balanceDate: '2026-01-12' });
  const { id, version } = await item('tahsilat', '2026-01-14', 100_00);
  await load(['14.01.2026;POS SATIŞ;98;1098', '14.01.2026;Gelen EFT;100;1198']);
  const settled = { status: 'gerceklesti', settledOn: '2026-01-14' } as const;
  await owner.call('cashflowItems.setStatus', { companyId, id, version, ...settled });
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.balance.value).toBe('1100');
});

// The main account's balance of the 14th includes the 400 and the 600 that came before it, and the
// deposit's 300 is older. Collecting 700 adds nothing, since a term deposit isn't where a
// customer's money would arrive: 900 + 300 = 1200.
test('a collection that came in parts, or while a deposit’s balance is older, isn’t added to balances that hold it', async () => {
  const { owner, repo, companyId, bankId, bankAccountId, balance, item, load } = await withAccount();
  const collected = async (amountMinor: number, counterparty?: string) => {
    const { id, version } = await item('tahsilat', '2026-01-14', amountMinor, { counterparty });
    const settled = { status: 'gerceklesti', settledOn: '2026-01-14' } as const;
    await owner.call('cashflowItems.setStatus', { companyId, id, version, ...settled });
    return (await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value;
  };
  const account = (label: string, accountType: string) =>
    saveWithHistory(bankAccounts, { companyId, bankId, label, currency: 'TRY', accountType }, repo).id;
  await balance(300_00, { bankAccountId: account('Vadeli', 'vadeli'), balanceDate: '2026-01-12' });
  await balance(900_00, { bankAccountId, balanceDate: '2026-01-12' });
  await load(['13.01.2026;Gelen EFT DEMİR GIDA;400;1.300', '14.01.2026;Gelen EFT DEMİR GIDA;600;1.900']);
  await balance(900_00, { bankAccountId, balanceDate: '2026-01-14' });
  expect(await collected(700_00)).toBe('1200');
  // With an ordinary account whose balance is also old, the 700 may have arrived there and is now
  // added: 900 + 300 + 50 + 700 = 1950. The further 1000 is the sum of the two transfers of that
  // customer, so it is already held and adds nothing.
  await balance(50_00, { bankAccountId: account('Öteki', 'vadesiz'), balanceDate: '2026-01-12' });
  expect(await collected(1_000_00, 'Demir Gıda A.Ş.')).toBe('1950');
});

// The statement ends on the 12th with 1400, and 1000 are collected on the 14th. The earlier 400 of
// the same customer don't reduce that sum, which gives 2400, but the user is asked whether they
// were a part of it.
test('a collection after the last statement is whole, though its customer paid a smaller sum some days before', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id: statement, line } = await load(['12.01.2026;Gelen EFT DEMİR GIDA;400;1.400']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement });
  const { id, version } = await item('tahsilat', '2026-01-14', 1_000_00, { counterparty: 'Demir Gıda A.Ş.' });
  const settled = { status: 'gerceklesti', settledOn: '2026-01-14' } as const;
  const { version: again } = await owner.call('cashflowItems.setStatus', {
    companyId,
    id,
    version,
    ...settled,
  });
  const plan = async () => {
    const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
    return [currencies[0]?.opening.value, issues.map(({ message }) => message)];
  };
  expect(await plan()).toEqual(['2400', [expect.stringContaining('onu da içeriyorsa')]]);
  // It was a part of it.
  await owner.call('cashflowItems.setStatus', { companyId, id, version: again, status: 'bekliyor' });
  // The user answers by reopening the item and applying the 400 to it. The 600 left are then
  // settled on their own, so the opening is 1400 + 600 = 2000 and there is nothing more to ask.
  await owner.call('statementLines.match', { ...(await line(0)), candidateKey: `cashflow_items:${id}` });
  await owner.call('statementLines.apply', await line(0));
  // The version is read again because the application changed the item; the rest stays open under
  // the item's own id.
  const [rest] = await owner.call('cashflowItems.list', { companyId, status: 'bekliyor' });
  const restOf = { companyId, id, version: rest?.version ?? 0 };
  await owner.call('cashflowItems.setStatus', { ...restOf, ...settled });
  expect(await plan()).toEqual(['2000', []]);
});

// The customer sent 400 on the 8th and 1000 on the 9th, and the item of 1000 is due on the 14th.
// The equal amount must be recognised although it came five days early. If the 400 were taken as a
// part of the item instead, the plan would add the other 600 to 2399.
test('a collection that is noted days later is its own movement, not a smaller one that its customer paid before', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id: statement } = await load([
    '08.01.2026;Gelen EFT DEMİR GIDA;400;1.400',
    '09.01.2026;Gelen EFT DEMİR GIDA;1.000;2.400',
    '14.01.2026;Masraf;-1;2.399',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement });
  const { id, version } = await item('tahsilat', '2026-01-14', 1_000_00, { counterparty: 'Demir Gıda A.Ş.' });
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe('2399');
});

// 400 and 600 paid the invoice of 1000 over the turn of the year, and both are in the closing of
// 3999. Marking it as paid must not take off anything more. Nor may the two transfers be reported
// as parts of the supplier's next invoice of 3000, which is why the issues have to be empty.
test('an invoice that was paid in two parts and noted weeks after the first leaves the opening once, and pays no part of the next', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const supplier = { counterparty: 'Demir Gıda A.Ş.' };
  const { id, version } = await item('odeme', '2025-12-29', 1_000_00, supplier);
  await item('odeme', '2026-01-19', 3_000_00, supplier);
  const statement = await load([
    '29.12.2025;EFT DEMİR GIDA;-400;4.600',
    '09.01.2026;EFT DEMİR GIDA;-600;4.000',
    '14.01.2026;Masraf;-1;3.999',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
  expect([currencies[0]?.opening.value, issues]).toEqual(['3999', []]);
});

// The item names no counterparty and was due eight days before the movement, so the equal amount
// of 400 is the only link between them. Without it the settled item would be added to a balance
// that holds it, giving 1800.
test('a late collection that is noted some days after its balance isn’t added to it', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id, version } = await item('tahsilat', '2026-01-05', 400_00, { title: 'Hurda satışı' });
  const statement = await load(['13.01.2026;Gelen EFT MEHMET KAYA;400;1.400']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe('1400');
});

// The planned wages are one sum of 700, while the bank shows a payment of 300 and one of 400 to
// two employees. Their total has to be recognised in the closing of 900. Taken off again, the
// wages would leave 200.
test('wages that left the bank by person aren’t taken off again when they are noted days later', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const wages = { title: 'Aralık maaşları', counterparty: 'Personel' };
  const { id, version } = await item('odeme', '2026-01-09', 700_00, wages);
  const { id: statement } = await load([
    '09.01.2026;MAAŞ ÖDEMESİ ALİ KARA;-300;1.300',
    '09.01.2026;MAAŞ ÖDEMESİ AYŞE ÖZ;-400;900',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement });
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe('900');
});

// December's wages of 380 were paid as an advance of 60 and a remainder of 320. The 430 of 30
// January are for the next month and must not be mixed up with them. All three are in the closing
// of 190, so noting the 380 by hand changes nothing.
test('wages with an advance are off the balance once when the month’s statement shows them and the next ones', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  const { id, version } = await item('odeme', '2026-01-05', 380_00, { title: 'Aralık maaşları' });
  await item('odeme', '2026-02-05', 430_00, { title: 'Ocak maaşları' });
  core.setNow('2026-01-31T09:00:00.000Z');
  const { id: statement } = await load([
    '22.12.2025;MAAŞ AVANSI;-60;940',
    '05.01.2026;TOPLU MAAŞ;-320;620',
    '30.01.2026;TOPLU MAAŞ;-430;190',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement });
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe('190');
});

// The collection of 123.45 and the loan of 500 moved on the 13th and 14th and are noted on the
// 20th. Both are part of the closing of 623.45. The flag changes the loan's due day: on 14 January
// its line finds the loan, a month later it doesn't, and the opening must be the same either way.
test.each([true, false])(
  'what is noted by hand a week after the bank moved it isn’t counted again: in a matched statement %s',
  async (isMatched) => {
    const { core, owner, companyId, item, product, load } = await withAccount();
    const loan = product({ usedAmountMinor: 500_00, maturityDate: isMatched ? '2026-01-14' : '2026-02-14' });
    const { id, version } = await item('tahsilat', '2026-01-05', 123_45);
    const statement = await load([
      '13.01.2026;Gelen FAST 65;123,45;1.123,45',
      '14.01.2026;KREDİ KAPAMA;-500;623,45',
    ]);
    await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
    core.setNow('2026-01-20T09:00:00.000Z');
    await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
    const paid = { companyId, productId: loan.id, sourceVersion: loan.version, paidDate: '2026-01-20' };
    await owner.call('payments.pay', { ...paid, amountMinor: 500_00 });
    expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe('623.45');
  },
);

// The statement shows 90 on the day of the collections but no 70. So the 70 is assumed to have
// reached the other account, whose balance of 500 is from the 12th: 1390 + 500 + 70 = 1960. The
// transfer of 300 is larger than either item and explains neither.
test('money that an account’s statement doesn’t show came to another one, whose balance is older', async () => {
  const { owner, companyId, bankId, bankAccountId, balance, item, load } = await withAccount();
  await balance(1000_00, { bankAccountId, balanceDate: '2026-01-12' });
  const other = { companyId, bankId, label: 'Diğer', currency: 'TRY' };
  const { id: otherId } = await owner.call('bankAccounts.create', other);
  await balance(500_00, { bankAccountId: otherId, balanceDate: '2026-01-12' });
  for (const amountMinor of [70_00, 90_00]) {
    const { id, version } = await item('tahsilat', '2026-01-14', amountMinor);
    await owner.call('cashflowItems.setStatus', {
      companyId,
      id,
      version,
      status: 'gerceklesti',
      settledOn: '2026-01-14',
    });
  }
  const rows = ['13.01.2026;Virman;300;1300', '14.01.2026;Ege;90;1390'];
  const { id } = await load(rows);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.balance.value).toBe('1960');
});

// Nothing is applied, so the forecast starts from the 1000 of the 12th and works from the
// movements. The payment of 300 is replaced by the 310.33 that the bank took with interest, and
// the one of 200 fits its row exactly: 1000 - 310.33 - 200 = 489.67.
test('what a bank took for a loan and its interest counts in place of what was paid back of it', async () => {
  const { owner, companyId, bankAccountId, balance, product, load } = await withAccount();
  await balance(1000_00, { bankAccountId, balanceDate: '2026-01-12' });
  // Creates a loan of the given size due on the 14th and repays all of it on that day, so each
  // payment has a product of its own.
  const pay = (amountMinor: number) =>
    owner.call('payments.pay', {
      companyId,
      productId: product({ usedAmountMinor: amountMinor, maturityDate: '2026-01-14' }).id,
      sourceVersion: 1,
      amountMinor,
      paidDate: '2026-01-14',
    });
  await load(['14.01.2026;KREDİ KAPAMA;-310,33;689,67', '14.01.2026;KREDİ KAPAMA;-200;489,67']);
  await pay(300_00);
  await pay(200_00);
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.balance.value).toBe('489.67');
});

// Of an expected 1000 only 400 came, and 400 is what counts, not the item or the promise of 300
// that hangs on it. The opening is 100 + 20 + 400 = 520. The payment of 33 is left out because its
// row is of the 12th, the day of the balance, although it was marked as paid later.
test('a forecast starts from what the bank moved, not from what was expected', async () => {
  const { owner, companyId, bankAccountId, balance, item, load } = await withAccount();
  await balance(100_00, { bankAccountId, balanceDate: '2026-01-12' });
  // Another account's balance is newer, but knows nothing of this one's money.
  await balance(20_00);
  const expected = await item('tahsilat', '2026-01-14', 1000_00);
  const promise = { companyId, unvan: 'Ege', tarih: '2026-01-14', tutarMinor: 300_00 };
  await owner.call('tahsilatSozu.ekle', { ...promise, kalemId: expected.id });
  // Paid before the balance's day, and marked by hand today.
  const { id, version } = await item('odeme', '2026-01-12', 33_00);
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  const { line } = await load(['14.01.2026;Kısmen;400;', '12.01.2026;Kira;-33;']);
  const candidateKey = `cashflow_items:${expected.id}`;
  await owner.call('statementLines.match', { ...(await line(0)), candidateKey });
  await owner.call('statementLines.apply', await line(0));
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.balance).toMatchObject({
    value: '520',
    note: 'Bakiye gününden sonra tahsil edilen 400,00 ₺ eklendi.',
  });
});

// The wages are planned for 30 January and the advance left on the 13th, so the reminder can't
// wait for the due day. It gives the 120 that moved and the title of the planned payment, not its
// 500.
test('an advance is named from the day on which it was paid, weeks before the wages', async () => {
  const { owner, companyId, item, load } = await withAccount();
  await item('odeme', '2026-01-30', 500_00, { title: 'Ocak maaşları' });
  const { id } = await load(['13.01.2026;MAAŞ AVANSI;-120;880']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  expect((await owner.call('cashPlan.get', { companyId })).issues).toMatchObject([
    { message: expect.stringContaining('120,00 ₺ (1 hareket), “Ocak maaşları”') },
  ]);
});

// December's wages were noted on 5 February, the very day on which January's were paid. The rows
// of 5 January add up to its 380, so the 205 and 225 of February must be reported for the 430 of
// the next month and not be put down to the record settled that day.
test('wages paid on the day when the month before was noted by hand are named, too', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  const { id, version } = await item('odeme', '2026-01-05', 380_00, { title: 'Aralık maaşları' });
  await item('odeme', '2026-02-05', 430_00, { title: 'Ocak maaşları' });
  core.setNow('2026-02-05T09:00:00.000Z');
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  core.setNow('2026-02-09T09:00:00.000Z');
  const { id: statement } = await load([
    '05.01.2026;MAAŞ ÖDEMESİ AYŞE AK;-180;820',
    '05.01.2026;MAAŞ ÖDEMESİ CEM OY;-200;620',
    '05.02.2026;MAAŞ ÖDEMESİ AYŞE AK;-205;415',
    '05.02.2026;MAAŞ ÖDEMESİ CEM OY;-225;190',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement });
  expect((await owner.call('cashPlan.get', { companyId })).issues).toMatchObject([
    { message: expect.stringContaining('430,00 ₺ (2 hareket), “Ocak maaşları”') },
  ]);
});

// 160 and 145 make 305, a little more than the 300 planned, and both count toward the wages. The
// severance of 90 is due on the day of the second payment but names a person whom no row mentions,
// so it isn't reported. Settling the wages ends the reminder.
test('wages that were paid in parts are named while their planned payment still counts, and a leaver’s pay to come isn’t', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const wages = await item('odeme', '2026-01-09', 300_00, { title: 'Aralık net ücretler' });
  await item('odeme', '2026-01-14', 90_00, { title: 'Bora Er kıdem tazminatı' });
  const { id } = await load([
    '09.01.2026;MAAŞ ÖDEMESİ AYŞE AK;-160;840',
    '14.01.2026;MAAŞ ÖDEMESİ CEM OY;-145;695',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const told = async () =>
    (await owner.call('attention.issues', { companyId })).flatMap(({ code, message }) =>
      code === 'ekstre_uygulanmadi' ? message : [],
    );
  expect(await told()).toEqual([expect.stringContaining('305,00 ₺ (2 hareket), “Aralık net ücretler”')]);
  const settled = {
    id: wages.id,
    version: wages.version,
    status: 'gerceklesti',
    settledOn: '2026-01-14',
  } as const;
  await owner.call('cashflowItems.setStatus', { companyId, ...settled });
  expect(await told()).toEqual([]);
});

// The week's sales of 1000 were settled by hand, and the 970 that came on its day belong to them.
// The payments of 200 and 210 after it go to the next week's 1000. The message must begin with the
// 19th and add up to 410, leaving the 970 out.
test('what a bank pays of a week’s card sales day by day is named until it is applied, and what was settled by hand isn’t', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  const week = (dueDate: string) => item('tahsilat', dueDate, 1000_00, { title: 'POS tahsilatı' });
  const { id, version } = await week('2026-01-16');
  await week('2026-01-23');
  core.setNow('2026-01-20T09:00:00.000Z');
  const settled = { id, version, status: 'gerceklesti', settledOn: '2026-01-16' } as const;
  await owner.call('cashflowItems.setStatus', { companyId, ...settled });
  const statement = await load([
    '16.01.2026;POS SATIŞ BEDELİ;970;1970',
    '19.01.2026;POS SATIŞ BEDELİ;200;2170',
    '20.01.2026;ÜYE İŞYERİ ÖDEMESİ;210;2380',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.flatMap(({ code, message }) => (code === 'ekstre_uygulanmadi' ? message : []))).toEqual([
    expect.stringContaining('19.01.2026 gününden başlayarak gelen 410,00 ₺ (2 hareket), 1.000,00 ₺'),
  ]);
});

// Each week's sales of 1000 arrived as two payments that come to 970. The first week is settled on
// the 26th, when the second week's money is in the balance, too. Nothing may be added to 2940,
// neither the full 1000 nor the 30 that the bank kept.
test('a week of card sales that is settled by hand after the next week’s due day isn’t counted again', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  const week = (dueDate: string) => item('tahsilat', dueDate, 1000_00, { title: 'POS tahsilatı' });
  const { id, version } = await week('2026-01-16');
  await week('2026-01-23');
  core.setNow('2026-01-26T09:00:00.000Z');
  const statement = await load([
    '15.01.2026;POS SATIŞ;570;1570',
    '16.01.2026;POS SATIŞ;400;1970',
    '20.01.2026;POS SATIŞ;450;2420',
    '23.01.2026;POS SATIŞ;520;2940',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.balance.value).toBe('2940');
});

// 700 of the week's 1000 are in the balance of the 16th. The week is settled on the 19th at the
// full amount, so the other 300 must have come since: 1700 + 300 = 2000.
test('a week of card sales that is settled by hand brings only what no balance holds yet', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  const { id, version } = await item('tahsilat', '2026-01-16', 1000_00, { title: 'POS tahsilatı' });
  core.setNow('2026-01-16T18:00:00.000Z');
  const statement = await load(['15.01.2026;POS SATIŞ;300;1300', '16.01.2026;POS SATIŞ;400;1700']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  core.setNow('2026-01-19T09:00:00.000Z');
  const settled = { id, version, status: 'gerceklesti', settledOn: '2026-01-19' } as const;
  await owner.call('cashflowItems.setStatus', { companyId, ...settled });
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.byCurrency[0]?.balance.value).toBe('2000');
});

// Card money is paid out seven days after the sale. The statement books 700 but all of it is
// blocked, so the opening is 1000 and the plan reaches 1700 later. The rows aren't reported as
// unapplied payments while the money isn't free. On the 21st the item is settled, and the opening
// becomes 1700, not 2400.
test('card money that the bank still blocks isn’t said to have come, and is added on the day on which it is free', async () => {
  const { core, owner, companyId, bankId, item, load } = await withAccount();
  await owner.call('merchants.create', {
    companyId,
    bankId,
    merchantNo: '7',
    commissionPct: '0.02',
    valueDays: 7,
  });
  const { id, version } = await item('tahsilat', '2026-01-20', 700_00, { title: 'Kart satışları' });
  const statement = await load(['14.01.2026;POS SATIŞ;300;1300', '15.01.2026;POS SATIŞ;400;1700']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id, blockedMinor: 700_00 });
  // Returns the opening, the closing of the thirteenth week and the number of issues, so that one
  // comparison covers today and the end of the plan.
  const plan = async () => {
    const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
    return [currencies[0]?.opening.value, currencies[0]?.weeks[12]?.closing.value, issues.length];
  };
  expect(await plan()).toEqual(['1000', '1700', 0]);
  core.setNow('2026-01-21T09:00:00.000Z');
  const settled = { id, version, status: 'gerceklesti', settledOn: '2026-01-21' } as const;
  await owner.call('cashflowItems.setStatus', { companyId, ...settled });
  expect(await plan()).toEqual(['1700', '1700', 0]);
});

// 300 and 450 arrived against a planned 1000. The missing 250 must not be put into the second
// account just because its balance is two days older: the result is 1750 + 500 = 2250. The cases
// cover cash paid in, card sales and shop takings, which differ in the words of both the item and
// the bank.
test.each([
  ['Şubelerin haftalık nakit satışı', 'NAKİT YATAN KADIKÖY'],
  ['Haftalık kart satışları', 'POS SATIŞ'],
  ['Mağaza hasılatı', 'PARA YATIRMA'],
])(
  '%s that is settled by hand at what was planned brings nothing to an account without news',
  async (title, text) => {
    const { core, owner, companyId, bankId, item, load } = await withAccount();
    const account = { companyId, bankId, label: 'Vergi hesabı', currency: 'TRY' } as const;
    const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
    const quiet = { companyId, bankId, bankAccountId, currency: 'TRY', balanceDate: '2026-01-14' };
    await owner.call('accountBalances.create', { ...quiet, totalMinor: 500_00 });
    const { id, version } = await item('tahsilat', '2026-01-16', 1000_00, { title });
    core.setNow('2026-01-19T09:00:00.000Z');
    const statement = await load([`15.01.2026;${text};300;1300`, `16.01.2026;${text};450;1750`]);
    await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
    const settled = { id, version, status: 'gerceklesti', settledOn: '2026-01-16' } as const;
    await owner.call('cashflowItems.setStatus', { companyId, ...settled });
    const { forecast } = await owner.call('dailyFinance.get', { companyId });
    expect(forecast.byCurrency[0]?.balance.value).toBe('2250');
  },
);

// Rents of 900 were planned and 400 and 510 left the main account, so no row equals the plan. The
// quiet account's last movement is of 5 January. If its statement begins on the same day as the
// main one, both are taken to cover the same days, and the opening is 1090 + 300 = 1390. If it
// begins in December, that can't be assumed and no opening is given.
test.each([
  ['02.01.2026', '1390'],
  ['30.12.2025', null],
])(
  'a sum that left in parts isn’t taken from a quiet account whose statement of the same days came along (%s)',
  async (quietDay, opening) => {
    const { core, owner, companyId, bankId, item, load, pick } = await withAccount();
    const account = { companyId, bankId, label: 'Vergi hesabı', currency: 'TRY' } as const;
    const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
    const { id, version } = await item('odeme', '2026-01-16', 900_00, { title: 'Şube kiraları' });
    core.setNow('2026-01-19T09:00:00.000Z');
    const main = await load([
      '02.01.2026;GELEN EFT CAN ER;100;2000',
      '15.01.2026;GİDEN EFT MEHMET KAYA;-400;1600',
      '16.01.2026;GİDEN EFT AYŞE DEMİR;-510;1090',
    ]);
    await owner.call('bankStatements.applyBalance', { companyId, id: main.id });
    // Picked and applied separately because the test goes on to use this statement's id for the
    // second account's balance.
    const { token } = await pick([`${quietDay};SGK PRİMİ;-100;500`, '05.01.2026;KDV;-200;300']);
    const quiet = await owner.call('statementImport.apply', { companyId, bankAccountId, token });
    await owner.call('bankStatements.applyBalance', { companyId, id: quiet.statementId });
    const settled = { id, version, status: 'gerceklesti', settledOn: '2026-01-16' } as const;
    await owner.call('cashflowItems.setStatus', { companyId, ...settled });
    const { forecast } = await owner.call('dailyFinance.get', { companyId });
    expect(forecast.byCurrency[0]?.balance.value).toBe(opening);
    const { accounts } = await owner.call('accountBalances.overview', { companyId });
    expect(accounts.map(({ stale }) => stale)).toContain(false);
  },
);

// The machine is planned for 20 March and the supplier received 100 and then 400 seven weeks
// before. The reminder counts only the movement that equals the planned 400. After the user marks
// that row as having no record it must not fall back on the 100.
test('an advance that was paid long before its planned day is named until it is applied', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  await item('odeme', '2026-03-20', 400_00, { title: 'Makine', counterparty: 'Ak Boya Ltd.' });
  core.setNow('2026-02-02T09:00:00.000Z');
  const rows = ['30.01.2026;GİDEN EFT AK BOYA;-100;900', '02.02.2026;GİDEN EFT AK BOYA;-400;500'];
  const { id, line } = await load(rows);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.flatMap(({ code, message }) =>
      code === 'ekstre_uygulanmadi' ? message : [],
    );
  expect(await told()).toEqual([expect.stringContaining('400,00 ₺ (1 hareket)')]);
  await owner.call('statementLines.markNoMatch', { ...(await line(1)), reason });
  expect(await told()).toEqual([]);
});

// While invoice 8 of 400 is the customer's only open one, his 100 are reported as a part of it.
// Invoice 7 was due earlier, on 12 January, and once it exists the money is no longer connected
// with the later one.
test('what a customer pays of a late invoice is no part of his next one', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const codes = async () => (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  const customer = { counterparty: 'Ege Mağazacılık A.Ş.' };
  await item('tahsilat', '2026-01-20', 400_00, { title: 'Fatura 8', ...customer });
  const { id } = await load(['13.01.2026;GELEN EFT EGE MAĞAZACILIK;100;500']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  expect(await codes()).toContain('ekstre_uygulanmadi');
  await item('tahsilat', '2026-01-12', 300_00, { title: 'Fatura 7', ...customer });
  expect(await codes()).not.toContain('ekstre_uygulanmadi');
});

// Five debts are paid in part by six rows. The supplier's two transfers of 125 go to the older of
// his two invoices, making 250 of 300. The revolving loan, the instalment loan, the tax and the
// old invoice get one row each.
test('an invoice, an instalment and a tax that were paid in parts are named until the movements are applied', async () => {
  const { owner, companyId, bankId, bankAccountId, item, loan, product, load } = await withAccount();
  const supplier = { counterparty: 'Öz Demir Çelik A.Ş.' };
  const first = await item('odeme', '2026-01-12', 300_00, { title: 'Fatura 7', ...supplier });
  await item('odeme', '2026-01-19', 300_00, { title: 'Fatura 8', ...supplier });
  await item('odeme', '2025-12-08', 80_00, { title: 'Fatura 1', counterparty: 'Ak Boya Ltd.' });
  await item('odeme', '2026-01-26', 90_00, { title: 'KDV 2025-12', source: 'vergi' });
  loan({ '2026-01-12': 500_00 });
  const revolving = { productType: 'Rotatif kredi', usedDate: '2025-12-01', maturityDate: '2026-03-31' };
  product({ ...revolving, usedAmountMinor: 900_00 });
  const { line } = await load([
    '08.12.2025;GİDEN EFT AK BOYA;-30;1000',
    '12.01.2026;GİDEN EFT ÖZ DEMİR ÇELİK;-125;875',
    '13.01.2026;GİDEN FAST ÖZ DEMİR ÇELİK;-125;750',
    '13.01.2026;KREDİ TAKSİT TAHSİLATI;-400;350',
    '14.01.2026;VERGİ TAHSİLATI KDV;-50;300',
    '14.01.2026;ROTATİF KREDİ ANAPARA;-200;100',
  ]);
  const balance = { companyId, bankId, bankAccountId, currency: 'TRY', balanceDate: '2026-01-14' };
  await owner.call('accountBalances.create', { ...balance, totalMinor: 100_00 });
  // Reduces each message to amount, number of movements and title. Sorting makes the comparison
  // independent of the order in which the plan reports them.
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues
      .flatMap(({ code, message }) => (code === 'ekstre_uygulanmadi' ? message : []))
      .map((message) => /(\S+) ₺ \((\d) hareket.*“(.*?)” ödemesinden/.exec(message)?.slice(1).join(' '))
      .sort();
  const ofLoans = ['200,00 1 Rotatif kredi', '400,00 1 Taksitli kredi'];
  const ofOthers = ['30,00 1 Fatura 1', '50,00 1 KDV 2025-12'];
  expect(await told()).toEqual([...ofLoans, '250,00 2 Fatura 7', ...ofOthers].sort());
  const candidateKey = `cashflow_items:${first.id}`;
  // Applying one of the two transfers halves what is reported for invoice 7. Applying the second
  // removes it, and marking rows 0 and 4 removes the old invoice and the tax, so the loans are all
  // that is left.
  await owner.call('statementLines.match', { ...(await line(1)), candidateKey });
  await owner.call('statementLines.apply', await line(1));
  expect(await told()).toEqual([...ofLoans, '125,00 1 Fatura 7', ...ofOthers].sort());
  await owner.call('statementLines.match', { ...(await line(2)), candidateKey });
  await owner.call('statementLines.apply', await line(2));
  for (const place of [0, 4])
    await owner.call('statementLines.markNoMatch', { ...(await line(place)), reason });
  expect(await told()).toEqual(ofLoans);
});

/**
 * The calendar entry for the VAT of December, due on 28 January. Both tests below file a return
 * for this period, and the period label is what the entry and the return have in common.
 */
const DECEMBERS_VAT = {
  dueDate: '2026-01-28',
  taxType: 'KDV',
  title: 'KDV Beyannamesi ve ödemesi',
  periodLabel: '2025-12',
  basis: null,
  note: null,
  fetchedAt: null,
};

// The plan holds an estimate of 9000 or 12000, while the return filed later asks for 10000.
// Applying the bank's movement must settle the tax at 10000, whether the estimate was too low or
// too high. In the third case 5000 of another tax were taken in the same sum of 15000, and each
// keeps its own amount.
test.each([
  [9_000_00, 0],
  [12_000_00, 0],
  [9_000_00, 5_000_00],
])('a tax that was planned with %i is paid with what its return asks for, beside %i', async (...row) => {
  const [amountMinor, besideMinor] = row;
  const { core, owner, repo, companyId, item, load } = await withAccount();
  ekleVadeTakvimiSatiri(repo.db, DECEMBERS_VAT);
  const { items } = await owner.call('uyum.takvim', { companyId });
  const planned = { calendarId: items[0]?.id ?? '', dueDate: '2026-01-28', currency: 'TRY', amountMinor };
  const { id } = await owner.call('uyum.takvimPlanaEkle', { companyId, ...planned });
  if (besideMinor) await item('odeme', '2026-01-26', besideMinor, { title: 'Muhtasar ödemesi' });
  core.setNow('2026-02-02T09:00:00.000Z');
  const filed = { kind: 'kdv1', periodLabel: '2025-12', status: 'verildi', filedAt: '2026-01-26' } as const;
  await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 10_000_00 } });
  const { line } = await load([`28.01.2026;GİB TAHSİLAT;-${(10_000_00 + besideMinor) / 100};500`]);
  // The combined sum equals neither record, so it is matched by hand. When the VAT was paid alone
  // the match has to come about during the import, or the application would fail.
  if (besideMinor)
    await owner.call('statementLines.match', { ...(await line(0)), candidateKey: `cashflow_items:${id}` });
  await owner.call('statementLines.apply', await line(0));
  const paid = await owner.call('cashflowItems.list', { companyId, status: 'gerceklesti' });
  // filter(Boolean) removes the 0 of the first two cases, where no second tax was planned.
  expect(paid.map((one) => one.amountMinor)).toEqual([besideMinor, 10_000_00].filter(Boolean));
});

// No payment was entered in the plan; the 10000 are expected because of the filed return alone. A
// movement of that amount clears it two weeks before the last day, even when the text doesn't say
// which tax it was. After 4000 the plan must go on expecting 6000.
test.each([
  ['GİB TAHSİLAT KDV', 10_000, []],
  ['GİB TAHSİLAT', 10_000, []],
  ['GİB TAHSİLAT KDV', 4_000, [6_000_00]],
])(
  'of a VAT of 10.000 the plan expects beside “%s” of %i, before its last day: %j',
  async (text, paid, rest) => {
    const { owner, repo, companyId, load } = await withAccount();
    ekleVadeTakvimiSatiri(repo.db, DECEMBERS_VAT);
    const filed = { kind: 'kdv1', periodLabel: '2025-12', status: 'verildi', filedAt: '2026-01-13' } as const;
    await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 10_000_00 } });
    const { id } = await load([`14.01.2026;${text};-${paid};500`]);
    await owner.call('bankStatements.applyBalance', { companyId, id });
    const { issues, lines } = await owner.call('cashPlan.get', { companyId });
    expect(lines.map(({ amountMinor }) => amountMinor)).toEqual(rest);
    expect(issues.map(({ code }) => code)).not.toContain('ekstre_uygulanmadi');
  },
);

// Before the balance is applied the plan's opening doesn't contain the 70 yet, so the open payment
// is right and nothing is said. After that, the payment would be taken off a balance that already
// lacks it, and the reminder lasts until the row is applied.
test('a payment that the applied balance holds already is named until its movement is applied, too', async () => {
  const { owner, companyId, item, load } = await withAccount();
  await item('odeme', '2026-01-14', 70_00);
  const { id, line } = await load(['14.01.2026;Kira;-70;430']);
  const codes = async () => (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  expect(await codes()).not.toContain('ekstre_uygulanmadi');
  await owner.call('bankStatements.applyBalance', { companyId, id });
  expect(await codes()).toContain('ekstre_uygulanmadi');
  await owner.call('statementLines.apply', await line(0));
  expect(await codes()).not.toContain('ekstre_uygulanmadi');
});

// The movement of 1045 is a loan of 1000 and 45 of interest. Matching alone doesn't end the
// reminder, because the loan still counts as open. Entering the payment by hand does, without the
// line ever being applied.
test('a loan that was repaid with its interest in one movement is no longer named once its payment is entered', async () => {
  const { owner, companyId, product, load } = await withAccount();
  const { id: productId } = product({ currentRiskMinor: 1_000_00, maturityDate: '2026-01-14' });
  const { id, line } = await load(['14.01.2026;KREDİ KAPAMA;-1.045;430']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  await owner.call('statementLines.match', { ...(await line(0)), candidateKey: `products:${productId}` });
  const codes = async () => (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  expect(await codes()).toContain('ekstre_uygulanmadi');
  const paid = { companyId, productId, sourceVersion: 1, amountMinor: 1_000_00, paidDate: '2026-01-14' };
  await owner.call('payments.pay', paid);
  expect(await codes()).not.toContain('ekstre_uygulanmadi');
});

// The loan is 1000 in each case. It must be reported when taken back with interest on its day or
// two months early, for the exact amount, and for a part of 400 four months early. In all of them
// the applied balance already lacks money that the plan would take off again.
test.each([
  ['on its day', '14.01.2026', '2026-01-14', -1_045],
  ['weeks before it', '14.01.2026', '2026-03-20', -1_045],
  ['weeks before it, without interest', '14.01.2026', '2026-03-20', -1_000],
  ['in part, months before it', '14.01.2026', '2026-05-20', -400],
])(
  'a loan that the bank took back %s is named while the plan still counts it',
  async (_, day, maturityDate, paid) => {
    const { owner, companyId, product, load } = await withAccount();
    product({ currentRiskMinor: 1_000_00, riskDate: '2025-12-15', maturityDate });
    const { id } = await load([`${day};KREDİ KAPAMA;${paid};430`]);
    await owner.call('bankStatements.applyBalance', { companyId, id });
    const { issues } = await owner.call('cashPlan.get', { companyId });
    expect(issues.map(({ code }) => code)).toContain('ekstre_uygulanmadi');
  },
);

// 1045 repaid the loan of 1000, which was then closed by its status and not by a payment. The
// movement now has no open record. It must not be reported as a part of the 4000 that the company
// still owes on a loan of the same kind.
test('what took back a loan that was closed since is no part of another loan of the bank', async () => {
  const { owner, companyId, bankId, load } = await withAccount();
  const loan = (usedAmountMinor: number, maturityDate: string) =>
    owner.call('products.create', {
      companyId,
      bankId,
      productType: 'Spot kredi',
      currency: 'TRY',
      usedAmountMinor,
      usedDate: '2025-12-10',
      maturityDate,
    });
  const { id, version } = await loan(1_000_00, '2026-02-10');
  await loan(4_000_00, '2026-05-20');
  const statement = await load(['14.01.2026;SPOT KREDİ KAPAMA;-1.045;430']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  await owner.call('products.setStatus', { companyId, id, version, status: 'kapali', reason });
  expect((await owner.call('cashPlan.get', { companyId })).issues).toEqual([]);
});

// A payment of 100 on a DBS limit stands beside a loan instalment of 105. The amounts are close,
// but the text speaks of another kind of debt, so the 100 is taken off: 895 - 100 = 795. The
// card's 100 appears as 40 and 60, both in the closing of 899, and nothing more is taken off.
test.each([
  [
    'DBS',
    '795',
    'a loan of nearly the same amount explains nothing of it',
    ['12.01.2026;KREDİ TAKSİT TAHSİLATI;-105;895'],
  ],
  [
    'Şirket kredi kartı',
    '899',
    'it was paid in two sums',
    [
      '12.01.2026;KREDİ KARTI ÖDEMESİ;-40;960',
      '13.01.2026;KREDİ KARTI ÖDEMESİ;-60;900',
      '14.01.2026;Masraf;-1;899',
    ],
  ],
])(
  'a payment on %s that is noted today leaves an opening of %s: %s',
  async (productType, opening, _, rows) => {
    const { core, owner, companyId, product, load } = await withAccount();
    // A DBS limit is a non-cash product and a card a cash one; the fixture has to say so for each
    // case.
    const cashNoncash = productType === 'DBS' ? 'gayrinakdi' : 'nakit';
    const { id: productId } = product({ productType, cashNoncash, currentRiskMinor: 100_00 });
    const { id } = await load(rows);
    await owner.call('bankStatements.applyBalance', { companyId, id });
    core.setNow('2026-01-16T09:00:00.000Z');
    const paid = { companyId, productId, sourceVersion: 1, amountMinor: 100_00, paidDate: '2026-01-16' };
    await owner.call('payments.pay', paid);
    expect((await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value).toBe(opening);
  },
);

// Both loans are 1000. The movement of 1045 paid the one due on 14 January, which is settled. On
// 20 February the other one draws near, and the old row must not be offered as its repayment
// merely because the amount would fit.
test('a loan isn’t said to be paid by what another one took with its interest weeks before', async () => {
  const { core, owner, companyId, product, load } = await withAccount();
  const used = { currentRiskMinor: 1_000_00, riskDate: '2026-01-05' };
  const { id: productId } = product({ ...used, maturityDate: '2026-01-14' });
  product({ ...used, maturityDate: '2026-02-26' });
  const { id } = await load(['14.01.2026;KREDİ KAPAMA;-1.045;430']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const paid = { companyId, productId, sourceVersion: 1, amountMinor: 1_000_00, paidDate: '2026-01-14' };
  await owner.call('payments.pay', paid);
  core.setNow('2026-02-20T09:00:00.000Z');
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.map(({ code }) => code)).not.toContain('ekstre_uygulanmadi');
});

// 500 paid two invoices of 300 and 200, and 100 paid two DBS debts of 40 and 60. No row equals one
// record, so the reminder has to speak of the sum of two. When all four are noted on the 15th, the
// opening stays at the bank's 900.
test('several invoices that were paid in one sum are named until they are noted, and then leave the opening as it is', async () => {
  const { core, owner, companyId, item, product, load } = await withAccount();
  const supplier = { counterparty: 'Öz Demir Çelik A.Ş.' };
  for (const [title, amountMinor] of [['Fatura 7', 300_00] as const, ['Fatura 8', 200_00] as const])
    await item('odeme', '2026-01-13', amountMinor, { title, ...supplier });
  for (const currentRiskMinor of [40_00, 60_00])
    product({ productType: 'DBS', currentRiskMinor, maturityDate: '2026-01-14' });
  const { id } = await load([
    '13.01.2026;GİDEN EFT ÖZ DEMİR ÇELİK;-500;1000',
    '14.01.2026;DBS TAHSİLAT;-100;900',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  // Keeps the opening and the part of each message that gives the sum and the number of records. A
  // message of another kind would vanish here, so the last comparison shows only that no such sum
  // is reported any more.
  const plan = async () => {
    const { issues, currencies } = await owner.call('cashPlan.get', { companyId });
    const told = issues.flatMap(({ message }) => /çıkan \S+ ₺, \d kaydın toplamı/.exec(message) ?? []);
    return [currencies[0]?.opening.value, ...told];
  };
  expect(await plan()).toEqual([
    '900',
    'çıkan 500,00 ₺, 2 kaydın toplamı',
    'çıkan 100,00 ₺, 2 kaydın toplamı',
  ]);
  core.setNow('2026-01-15T12:00:00.000Z');
  // Each listed item is passed back with its own id and version, so the call can check that it is
  // current.
  for (const one of await owner.call('cashflowItems.list', { companyId }))
    await owner.call('cashflowItems.setStatus', { ...one, status: 'gerceklesti', reason });
  for (const { id: productId, version: sourceVersion, currentRiskMinor } of await owner.call(
    'products.list',
    {
      companyId,
    },
  ))
    await owner.call('payments.pay', {
      companyId,
      productId,
      sourceVersion,
      amountMinor: currentRiskMinor ?? 0,
      paidDate: '2026-01-15',
    });
  expect(await plan()).toEqual(['900']);
});

// 600 of an expected 1000 splits the item: 400 stay open and 600 are settled, and the line points
// to the settled part. A cheque can't be split that way, so 126 against a cheque of 500 is refused
// when it is applied, though the match itself was allowed.
test('what a movement leaves of an expected amount stays in the plan, and a cheque is never cashed in part', async () => {
  const { owner, companyId, item, cheque, load } = await withAccount();
  const expected = await item('tahsilat', '2026-01-20', 1000_00);
  const paper = await cheque({ dueDate: '2026-01-14', amountMinor: 500_00 });
  const { read, line } = await load(['14.01.2026;Kısmen;600;', '14.01.2026;Çek;126;']);
  const match = async (index: number, candidateKey: string) =>
    owner.call('statementLines.match', { ...(await line(index)), candidateKey });
  await match(0, `cashflow_items:${expected.id}`);
  await match(1, `cheques:${paper.id}`);
  await owner.call('statementLines.apply', await line(0));
  await expect(owner.call('statementLines.apply', await line(1))).rejects.toThrow('tutarından az');
  const items = await owner.call('cashflowItems.list', { companyId });
  expect(items.map(({ status, amountMinor }) => [status, amountMinor])).toEqual([
    ['bekliyor', 400_00],
    ['gerceklesti', 600_00],
  ]);
  expect((await read()).lines[0]).toMatchObject({
    matched: { amountMinor: 600_00 },
    applied: { effective: true },
  });
});

// Decides what stays planned when less was paid than expected. 37162.99 for an estimated 40000 is
// taken as the tax's real amount and leaves nothing, while a round 37000 is a part and leaves
// 3000. Wages of 527912.64 are covered by 407912.64 and an advance of 120000; without the advance
// that sum stays open. A bonus isn't reduced by an advance on wages, so 100 - 60 leaves 40.
test.each([
  ['a tax that was estimated', 'Muhtasar', 40_000_00, ['14.01.2026;MUHSGK;-37.162,99;'], []],
  ['a part of a tax', 'Muhtasar', 40_000_00, ['14.01.2026;MUHSGK;-37.000;'], [3_000_00]],
  [
    'wages after an advance',
    'Maaşlar',
    527_912_64,
    ['14.01.2026;MAAŞ;-407.912,64;', '05.01.2026;MAAŞ AVANSI;-120.000;'],
    [],
  ],
  ['wages without one', 'Maaşlar', 527_912_64, ['14.01.2026;MAAŞ;-407.912,64;'], [120_000_00]],
  ['a bonus', 'İkramiye', 100_00, ['14.01.2026;İKRAMİYE;-60;', '05.01.2026;MAAŞ AVANSI;-40;'], [40_00]],
])('what a payment leaves of %s', async (_, title, planned, rows, left) => {
  const { owner, companyId, item, load } = await withAccount();
  const { id } = await item('odeme', '2026-01-14', planned, { title });
  const { line } = await load(rows);
  await owner.call('statementLines.match', { ...(await line(0)), candidateKey: `cashflow_items:${id}` });
  await owner.call('statementLines.apply', await line(0));
  const open = await owner.call('cashflowItems.list', { companyId, status: 'bekliyor' });
  expect(open.map(({ amountMinor }) => amountMinor)).toEqual(left);
});

// The first payment leaves 500 - 200 - 90 = 210, with the advance taken into account. The second
// one takes 110 off that, which makes 100. Deducting the advance again would leave just 10.
test('an advance lowers only the first part of the wages that it left', async () => {
  const { owner, companyId, item, load } = await withAccount();
  await item('odeme', '2026-01-05', 500_00, { title: 'Maaşlar' });
  const { line } = await load([
    '05.01.2026;MAAŞ;-200;',
    '09.01.2026;MAAŞ;-110;',
    '20.12.2025;MAAŞ AVANSI;-90;',
  ]);
  const open = () => owner.call('cashflowItems.list', { companyId, status: 'bekliyor' });
  for (const index of [0, 1]) {
    // Asks for the open item in each round, because the first payment changes what is left to
    // match.
    const [wages] = await open();
    const candidateKey = `cashflow_items:${wages?.id}`;
    await owner.call('statementLines.match', { ...(await line(index)), candidateKey });
    await owner.call('statementLines.apply', await line(index));
  }
  expect((await open()).map(({ amountMinor }) => amountMinor)).toEqual([100_00]);
});

// The first employee's 300 is paid in full, and the second gets 410 after an advance of 90 on his
// 500. The colleague's line is applied first, so the advance must not be used up there. Its text
// names the second employee, and his wages have to be closed completely.
test('an advance lowers the wages of whom it was paid, though a colleague’s were paid before', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const wages = { title: 'Maaş', dueDate: '2026-01-05' };
  const colleague = await item('odeme', wages.dueDate, 300_00, { ...wages, counterparty: 'Ayşe Ak' });
  const own = await item('odeme', wages.dueDate, 500_00, { ...wages, counterparty: 'Cem Oy' });
  const { line } = await load([
    '05.01.2026;MAAŞ AYŞE AK;-300;',
    '05.01.2026;MAAŞ CEM OY;-410;',
    '20.12.2025;MAAŞ AVANSI CEM OY;-90;',
  ]);
  for (const [index, { id }] of [colleague, own].entries()) {
    await owner.call('statementLines.match', {
      ...(await line(index)),
      candidateKey: `cashflow_items:${id}`,
    });
    await owner.call('statementLines.apply', await line(index));
  }
  expect(await owner.call('cashflowItems.list', { companyId, status: 'bekliyor' })).toEqual([]);
});

// The rent went out and came back the next day, while its record still says paid. The notice about
// the return lasts until the user reopens the item. The line that paid it stays applied, but must
// not keep the record from being matched with the second attempt on the 14th.
test('a payment that the bank sent back is named while it counts as paid, and can be matched with the next one', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id } = await item('odeme', '2026-01-12', 60_000_00, { title: 'Kira' });
  const rows = [
    '12.01.2026;Giden EFT KİRA;-60.000;140.000',
    '13.01.2026;İADE EFT hatalı IBAN;60.000;200.000',
  ];
  const { line } = await load(rows);
  await owner.call('statementLines.apply', await line(0));
  const told = async () =>
    (await owner.call('attention.issues', { companyId })).filter(({ message }) => message.includes('iadesi'));
  expect(await told()).toHaveLength(1);
  // Version 2, because applying the line has already changed the item once.
  const reopened = { companyId, id, version: 2, status: 'bekliyor' } as const;
  await owner.call('cashflowItems.setStatus', { ...reopened, reason: 'Para geri geldi' });
  expect(await told()).toEqual([]);
  const next = await load(['14.01.2026;Giden EFT;-60.000;140.000']);
  const { companyId: _, version: __, ...named } = await next.line(0);
  const { candidates } = await owner.call('statementLines.candidates', { companyId, ...named });
  expect(candidates.map(({ title }) => title)).toEqual(['Kira']);
  expect((await next.read()).lines[0]?.matched?.title).toBe('Kira');
});

// Reopening by hand leaves an applied line whose record is open again, while the balance of 140000
// still lacks the 60000. The same line must then be applicable once more, which settles the item
// and ends the reminder.
test('what was settled from a statement and opened again by mistake is named until it is settled anew', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id } = await item('odeme', '2026-01-12', 60_000_00, { title: 'Kira' });
  const statement = await load(['12.01.2026;Giden EFT KİRA;-60.000;140.000']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const told = async () => (await owner.call('cashPlan.get', { companyId })).issues.length;
  await owner.call('statementLines.apply', await statement.line(0));
  expect(await told()).toBe(0);
  await owner.call('cashflowItems.setStatus', { companyId, id, version: 2, status: 'bekliyor', reason });
  expect(await told()).toBe(1);
  await owner.call('statementLines.apply', await statement.line(0));
  expect(await told()).toBe(0);
});

// The opening is 90000 in each case; what changes is how certain it is. The cheque's own number in
// the row confirms that it is the one paid. Another number of the same length points to a
// different cheque and makes the opening an estimate. The long number has fourteen digits and
// isn't held against the cheque.
test.each([
  ['0012345', 'kesin'],
  ['0099999', 'tahmini'],
  ['20260112998877', 'kesin'],
])(
  'where the bank prints %s, the opening with an own cheque that was noted later is "%s"',
  async (printed, status) => {
    const { owner, companyId, cheque, load } = await withAccount();
    const { id } = await cheque({ direction: 'yazilan', chequeNo: '0012345', dueDate: '2026-01-12' });
    // The cheque was created without an amount, so the one that the fixture chose is read back and
    // written into the row.
    const { amountMinor } = (await owner.call('cheques.list', { companyId }))[0] ?? { amountMinor: 0 };
    const statement = await load([`12.01.2026;TAKAS ÇEK ÖDEMESİ ${printed};-${amountMinor / 100};90.000`]);
    await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
    await owner.call('cheques.setStatus', { companyId, id, version: 1, status: 'odendi' });
    const { currencies } = await owner.call('cashPlan.get', { companyId });
    expect(currencies[0]?.opening).toMatchObject({ value: '90000', status });
  },
);

// 30000 of a cheque of 80000 and 20000 of a note of 50000 were paid, and a fee of 150 mentions the
// same cheque. Each reminder has the sum that left and the full amount of the paper; the fee must
// not show up as a further part payment.
test('an own note or cheque that was paid in part is named while all of it is expected, and then only its rest is', async () => {
  const { owner, companyId, cheque, load } = await withAccount();
  const party = { counterparty: 'Anadolu Boya A.Ş.', amountMinor: 50_000_00 };
  await cheque({ direction: 'yazilan', dueDate: '2026-01-12', amountMinor: 80_000_00 });
  const note = { ...party, companyId, direction: 'borc', noteNo: '7', issueDate: '2025-10-20' } as const;
  await owner.call('senet.create', {
    ...note,
    currency: 'TRY',
    dueDate: '2026-01-13',
    amountMinor: 50_000_00,
  });
  const { id, line } = await load([
    '12.01.2026;Çek 1 kısmi ödeme;-30.000;170.000',
    '13.01.2026;Giden EFT ANADOLU BOYA;-20.000;150.000',
    '13.01.2026;Çek 1 masrafı;-150;149.850',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  // Gives two entries per message, the money that left and the paper's amount, in the order of the
  // issues.
  const told = async () =>
    (await owner.call('attention.issues', { companyId })).flatMap(({ code, message }) =>
      code === 'ekstre_uygulanmadi'
        ? (/çıkan (\S+ ₺).*, (\S+ ₺) tutarındaki/.exec(message)?.slice(1) ?? '')
        : [],
    );
  expect(await told()).toEqual(['30.000,00 ₺', '80.000,00 ₺', '20.000,00 ₺', '50.000,00 ₺']);
  // The candidates are found by the start of their title, since the paper's amount doesn't equal
  // the movement.
  for (const [index, title] of [
    [0, 'Yazılan çek 1'],
    [1, 'Borç senedi 7'],
  ] as const) {
    const { companyId: _, version: __, ...named } = await line(index);
    const { candidates } = await owner.call('statementLines.candidates', { companyId, ...named });
    const candidateKey = candidates.find((one) => one.title.startsWith(title))?.key ?? '';
    await owner.call('statementLines.match', { ...(await line(index)), candidateKey });
    await owner.call('statementLines.apply', await line(index));
  }
  expect(await told()).toEqual([]);
  const { currencies, lines } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value).toBe('149850');
  // What remains planned is 80000 - 30000 for the cheque and 50000 - 20000 for the note. The
  // opening is the bank's 149850, from which neither part is taken again.
  expect(lines.map(({ amountMinor }) => amountMinor)).toEqual([50_000_00, 30_000_00]);
});

// The statement covers 12 to 14 January. An instalment of last July may have been paid on a day
// that no statement shows, so the user is asked. One due on the 13th would be visible in the rows
// if it had been paid then, and one due on the 15th comes after the balance; neither raises the
// question.
test.each([
  ['before the days that the statement shows', '2025-07-14', true],
  ['on a day that it shows', '2026-01-13', false],
  ['after them', '2026-01-15', false],
])(
  'whether an instalment that was due %s and is noted as paid today may be in a statement’s balance is said',
  async (_, due, isSaid) => {
    const { core, owner, companyId, installment, load } = await withAccount();
    const { id } = await load(['12.01.2026;Masraf;-5;895', '14.01.2026;Masraf;-5;890']);
    await owner.call('bankStatements.applyBalance', { companyId, id });
    core.setNow('2026-01-15T12:00:00.000Z');
    const paid = {
      ...installment(due, 100_00),
      sourceVersion: 1,
      amountMinor: 100_00,
      paidDate: '2026-01-15',
    };
    await owner.call('payments.pay', paid);
    const { issues } = await owner.call('cashPlan.get', { companyId });
    expect(issues.some(({ code }) => code === 'hareket_gunu_belirsiz')).toBe(isSaid);
  },
);

// The earlier balance has 70 blocked, and the closing of 895 takes that block over when none is
// given. A block of 896 is more than the whole balance and is refused. Archiving the statement
// removes its balance, so the 900 entered by hand becomes the latest again.
test('the closing balance keeps the earlier block, needs its month open and goes with its statement', async () => {
  const { owner, companyId, bankId, bankAccountId, balance, closeMonth, load } = await withAccount();
  await balance(900_00, { bankAccountId, balanceDate: '2026-01-02', blockedMinor: 70_00 });
  const { id, read, setStatus } = await load(['12.01.2026;Masraf;-5;895']);
  expect((await read()).balance.warning).toBeNull();
  // This balance names the bank but no account. The bank's money could then be counted twice, and
  // the statement's page warns about it before the closing is applied.
  await balance(300_00, { bankId, balanceDate: '2026-01-01' });
  expect((await owner.call('accountBalances.overview', { companyId })).issues).toMatchObject([
    { code: 'bakiye_eski' },
    { code: 'bakiye_iki_kez' },
    { code: 'bakiye_eski' },
  ]);
  expect((await read()).balance.warning).toContain('300,00 ₺ bakiyesi 01.01.2026 tarihinde hesap seçilmeden');
  await expect(
    owner.call('bankStatements.applyBalance', { companyId, id, blockedMinor: 896_00 }),
  ).rejects.toThrow('Bloke');
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const latest = async () => (await owner.call('accountBalances.overview', { companyId })).records[0];
  expect(await latest()).toMatchObject({ totalMinor: 895_00, blockedMinor: 70_00, source: 'ekstre' });
  expect((await read()).balance.disabledReason).toContain('zaten Bakiye ve Bloke');
  await setStatus('arsiv');
  expect(await latest()).toMatchObject({ totalMinor: 900_00 });

  // The import into December happens while the month is open. Closing the month then blocks the
  // balance that would be written into it.
  const december = await load(['30.12.2025;Masraf;-5;900']);
  await closeMonth('2025-12');
  await expect(
    owner.call('bankStatements.applyBalance', { companyId, id: december.id }),
  ).rejects.toMatchObject({
    code: 'AY_KAPALI',
  });
});

// The afternoon's file repeats the morning's row and adds one, so its closing of 120 replaces the
// 150 of the same day. The third file also ends on the 14th but lacks the row of -30. It holds
// less of that day than the balance in place, so the user has to archive the other statement
// first.
test('the balance of a day that comes again with more in it replaces the earlier one', async () => {
  const { owner, companyId, load } = await withAccount();
  const morning = ['14.01.2026;a;50;150'];
  const total = async (rows: readonly string[]) => {
    const { id } = await load(rows);
    await owner.call('bankStatements.applyBalance', { companyId, id });
    return (await owner.call('accountBalances.overview', { companyId })).accounts.map(
      (one) => one.total.value,
    );
  };
  expect(await total(morning)).toEqual(['150']);
  expect(await total([...morning, '14.01.2026;b;-30;120'])).toEqual(['120']);
  await expect(total([...morning, '13.01.2026;c;1;100'])).rejects.toThrow('o ekstreyi arşive');
});

// The file claims to cover 1 to 14 January but has a single movement on the 5th. On the 15th the
// whole range is over, and the balance of 72 holds for the 14th. On the 14th that day isn't
// finished and the 13th is used. On the 10th the range lies partly in the future, so the balance
// is dated by the movement itself.
test.each([
  ['2026-01-15T09:00:00.000Z', '2026-01-14'],
  // The range's last day isn't over yet.
  ['2026-01-14T09:00:00.000Z', '2026-01-13'],
  ['2026-01-10T09:00:00.000Z', '2026-01-05'],
])('on %s a quiet account has its closing balance of %s', async (now, closingDate) => {
  const { core, owner, companyId, bankAccountId } = await withAccount();
  core.setNow(now);
  pickLines(core, [
    'Tarih Aralığı: 01.01.2026 - 14.01.2026',
    'Tarih;Açıklama;Tutar;Bakiye',
    '05.01.2026;Gelen;5;72',
  ]);
  const picked = await owner.call('statementImport.open', {});
  const token = picked.status === 'ok' ? picked.token : '';
  const { statementId: id } = await owner.call('statementImport.apply', { companyId, bankAccountId, token });
  expect((await owner.call('bankStatements.get', { id })).balance).toMatchObject({
    closingDate,
    enabled: true,
  });
});

// The rows are arranged so that each source competes with a weaker one. The 10 has three ledger
// entries and takes the class of 335.01, not of the bank account 102.01 of the same day or of
// 320.01, which is a day farther away. The 20 equals an instalment, a strong match that beats the
// word "Kira". The 30 has a planned payment and that word, and the word wins.
test('a class comes from the ledger, a strong match, a keyword, then a weak match', async () => {
  const { repo, companyId, installment, product, item, load } = await withAccount();
  const span = { periodStart: '2026-01-01', periodEnd: '2026-01-31' };
  const batch = saveWithHistory(ledgerBatches, { companyId, kind: 'muavin', ...span }, repo);
  const debits = [
    ['335.01', '15', 10_00],
    ['102.01', '12', 10_00],
    ['320.01', '16', 10_00],
    ['335.01', '12', 60_00],
    ['770.01', '12', 60_00],
  ] as const;
  insertLedgerEntries(
    repo.db,
    batch.id,
    debits.map(([accountCode, day, debitMinor], rowNo) => ({
      rowNo,
      accountCode,
      debitMinor,
      creditMinor: 0,
      txDate: `2026-01-${day}`,
    })),
  );
  // The 40 has only its planned payment and takes the class from that weak match. The 60 stands on
  // two ledger accounts on one day, so neither decides. The incoming 10 finds no debit of its own,
  // and the 50 takes the class of a DBS product, which pays a supplier.
  installment('2026-01-12', 20_00);
  for (const amount of [30_00, 40_00]) await item('odeme', '2026-01-12', amount);
  const due = { currentRiskMinor: 50_00, maturityDate: '2026-01-12' };
  product({ ...due, productType: 'DBS', cashNoncash: 'gayrinakdi' });
  const rows = ['Kira;-10', 'Kira;-20', 'Kira;-30', 'Abc;-40', 'Abc;-60', 'Abc;10', 'Kredi;-50'];
  const { classes } = await load(rows.map((row) => `12.01.2026;${row};`));
  expect(await classes()).toEqual([
    'PERSONEL muavin',
    'KREDI_ANAPARA eslesme',
    'KIRA anahtar',
    'TEDARIKCI_ODEME eslesme',
    'DIGER varsayilan',
    'DIGER varsayilan',
    'TEDARIKCI_ODEME eslesme',
  ]);
});

// The mark on account 136.01 has to reach the line through the ledger entry of the same day and
// amount. The source "muavin" shows that the class came that way and not from the name in the
// text.
test('money on an account that a user marked as a partner’s is his', async () => {
  const { owner, repo, companyId, load } = await withAccount();
  const mark = { companyId, accountCode: '136.01', label: 'Ali Er', relation: 'ortak' } as const;
  await owner.call('uyum.iliskiliTarafEkle', { ...mark, expenseEffect: 'yok' });
  const span = { periodStart: '2026-01-01', periodEnd: '2026-01-31' };
  const batch = saveWithHistory(ledgerBatches, { companyId, kind: 'muavin', ...span }, repo);
  const entry = { rowNo: 1, accountCode: '136.01', debitMinor: 10_00, creditMinor: 0, txDate: '2026-01-12' };
  insertLedgerEntries(repo.db, batch.id, [entry]);
  const { classes } = await load(['12.01.2026;Giden EFT Ali Er;-10;']);
  expect(await classes()).toEqual(['ORTAK muavin']);
});

// Words like "Makine" point to an investment in a planned payment's title but not in a supplier's
// name or beside an invoice. So 60 for a vehicle becomes YATIRIM, while 70 and 80 stay supplier
// payments. Paying the company's card isn't repaying a loan, and "taksit" in the title of a
// collection doesn't turn 90 from a customer into one.
test('a company’s card is paid for what it bought, and a transfer for what was planned', async () => {
  const { product, item, load } = await withAccount();
  product({ productType: 'Şirket kredi kartı', currentRiskMinor: 50_00, maturityDate: '2026-01-12' });
  await item('odeme', '2026-01-12', 60_00, { title: 'Araç alımı' });
  await item('odeme', '2026-01-12', 70_00, { title: 'Demir Makine fatura 12' });
  await item('odeme', '2026-01-12', 80_00, { title: 'Öz Makine ödemesi', counterparty: 'Öz Makine' });
  await item('tahsilat', '2026-01-12', 90_00, { title: 'Daire 5, 3. taksit' });
  const { classes } = await load(
    ['KREDİ KARTI ÖDEME;-50', 'GİDEN EFT;-60', 'GİDEN EFT;-70', 'GİDEN EFT;-80', 'GELEN EFT;90'].map(
      (row) => `12.01.2026;${row};`,
    ),
  );
  expect(await classes()).toEqual([
    'TEDARIKCI_ODEME eslesme',
    'YATIRIM eslesme',
    'TEDARIKCI_ODEME anahtar',
    'TEDARIKCI_ODEME anahtar',
    'MUSTERI_TAHSILAT anahtar',
  ]);
});

// The 500 left the second account on the 9th and reached this one on the 12th. It must not settle
// the expected 500, although amount and day would fit. The 70 also has an outgoing counterpart,
// but the text names another company. The 40 has the company's name but no counterpart, so it
// remains a collection.
test('what a company sends to its own account is no payment, and no collection', async () => {
  const { owner, repo, companyId, bankId, item, installment, pick, load } = await withAccount();
  await item('tahsilat', '2026-01-13', 500_00, { counterparty: 'Ege' });
  installment('2026-01-14', 60_00);
  await item('odeme', '2026-01-14', 80_00);
  const other = saveWithHistory(
    bankAccounts,
    { companyId, bankId, label: 'İkinci', currency: 'TRY' },
    repo,
  ).id;
  const { token } = await pick(['09.01.2026;Giden EFT Ada;-500;', '09.01.2026;Giden EFT Ova Ltd;-70;']);
  await owner.call('statementImport.apply', { companyId, bankAccountId: other, token });
  const { read, classes } = await load([
    '12.01.2026;Gelen EFT Ada, Ziraat Bankası;500;',
    '12.01.2026;Gelen EFT Ova Ltd;70;',
    '13.01.2026;Gelen EFT Ada;40;',
    '14.01.2026;Virman Ada;-60;',
    '14.01.2026;HESAPLAR ARASI VİRMAN;-80;',
  ]);
  expect((await classes()).slice(0, 3)).toEqual([
    'DIGER anahtar',
    'MUSTERI_TAHSILAT anahtar',
    'MUSTERI_TAHSILAT anahtar',
  ]);
  // The outgoing transfers of 60 and 80 equal the instalment and the planned payment, yet nothing
  // may be matched, because their texts say that the money went to an own account. The set has one
  // member only if every line is unmatched.
  expect(new Set((await read()).lines.map(({ matchStatus }) => matchStatus))).toEqual(new Set(['eslesmedi']));
});

// The rows state their sums: 20 at 43.10 are 862, 10 at 50 are 500 and 1.40 at 50 are 70. The
// first two equal a planned sale and a planned payment and would match by amount and day. Only the
// third has a plan that is itself a purchase of currency.
test('currency that was sold or bought settles nothing but what was planned as such', async () => {
  const { item, load } = await withAccount();
  await item('tahsilat', '2026-01-13', 862_00, { title: 'Yurt içi satış', counterparty: 'Ege' });
  await item('odeme', '2026-01-13', 500_00);
  await item('odeme', '2026-01-13', 70_00, { title: 'Döviz alımı' });
  const { read } = await load([
    '13.01.2026;DÖVİZ SATIŞ 20,00 USD KUR 43,10;862;',
    '13.01.2026;DÖVİZ ALIŞ 10,00 EUR KUR 50,00;-500;',
    '13.01.2026;DÖVİZ ALIŞ 1,40 EUR KUR 50,00;-70;',
  ]);
  expect((await read()).lines.map(({ matchStatus }) => matchStatus)).toEqual([
    'eslesmedi',
    'eslesmedi',
    'otomatik',
  ]);
});

// 500 left on the 14th for the second account, whose balance of 100 is a day older. In between,
// the sum is in neither balance. The balance of 600 on the 16th contains it and ends the notice.
test('money that left one account and isn’t in the other’s balance yet is named', async () => {
  const { core, owner, repo, companyId, bankId, balance, load } = await withAccount();
  const other = saveWithHistory(
    bankAccounts,
    { companyId, bankId, label: 'İkinci', currency: 'TRY' },
    repo,
  ).id;
  await balance(100_00, { bankAccountId: other, balanceDate: '2026-01-13' });
  const { id } = await load(['14.01.2026;Giden EFT Ada;-500;300']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const codes = async () => (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  expect(await codes()).toEqual(['para_yolda']);
  core.setNow('2026-01-16T09:00:00.000Z');
  await balance(600_00, { bankAccountId: other, balanceDate: '2026-01-16' });
  expect(await codes()).toEqual([]);
});

// A balance carries a day, but the hour when it was typed decides whether it can hold the day's
// transfer. 100 typed at nine in the morning lacks the 500 and 600 typed in the evening has it. In
// the third case the same 100 was typed again two days later, which looks like an old figure
// repeated, so the notice stays. 130 shows that the account was really looked at.
test.each([
  ['typed that morning', [['2026-01-14', 100_00, 9]], 1],
  ['typed that evening, with it', [['2026-01-14', 600_00, 18]], 0],
  [
    'as before the weekend',
    [
      ['2026-01-13', 100_00, 9],
      ['2026-01-15', 100_00, 9],
    ],
    1,
  ],
  [
    'from which it went on',
    [
      ['2026-01-13', 100_00, 9],
      ['2026-01-15', 130_00, 9],
    ],
    0,
  ],
] as const)('money sent to an own account is named beside its balance %s: %o', async (_, typed, count) => {
  const { core, owner, repo, companyId, bankId, balance, load } = await withAccount();
  const account = { companyId, bankId, label: 'İkinci', currency: 'TRY' };
  const bankAccountId = saveWithHistory(bankAccounts, account, repo).id;
  for (const [balanceDate, minor, hour] of typed) {
    // Built from local time without a zone, since the hour is meant as the user's own; toISOString
    // then turns it into the instant that the clock expects.
    core.setNow(new Date(`${balanceDate}T${String(hour).padStart(2, '0')}:00`).toISOString());
    await balance(minor, { bankAccountId, balanceDate });
  }
  core.setNow(new Date('2026-01-15T12:00').toISOString());
  const { id } = await load(['14.01.2026;Giden EFT Ada;-500;300']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.filter(({ code }) => code === 'para_yolda')).toHaveLength(count);
});

// The cheque of 500 is cashed on the day of the last statement, which doesn't show it. It is
// therefore added: 1600 + 500 = 2100. In the second case another account with 1000 exists and the
// statement shows 600 paid in as cash; that isn't the cheque, and the result is 1600 + 1000 + 500
// = 3100.
test.each([
  // A statement that was loaded at nine lacks what came that afternoon, whatever else its account got before.
  ['2026-01-15', ['15.01.2026;Gelen EFT Ege Cam;600;1.600'], '2100'],
  // Nor is a cheque's money in the cash that another account was brought.
  ['2026-01-13', ['13.01.2026;Nakit yatırma;600;1.600'], '3100'],
])(
  'a cheque cashed on %s is in no balance before its account’s next statement',
  async (day, rows, opening) => {
    const { core, owner, repo, companyId, bankId, balance, cheque, load } = await withAccount();
    if (day < '2026-01-15') {
      const account = { companyId, bankId, label: 'İkinci', currency: 'TRY' };
      const bankAccountId = saveWithHistory(bankAccounts, account, repo).id;
      await balance(1_000_00, { bankAccountId, balanceDate: '2026-01-12' });
    }
    const { id } = await cheque({ chequeNo: '4410027', dueDate: day, amountMinor: 500_00 });
    const before = await load(['09.01.2026;Gelen EFT Mavi;50;1.000']);
    await owner.call('bankStatements.applyBalance', { companyId, id: before.id });
    const last = await load(rows);
    await owner.call('bankStatements.applyBalance', { companyId, id: last.id });
    core.setNow('2026-01-16T09:00:00.000Z');
    const collected = { status: 'tahsil_edildi', settledOn: day } as const;
    await owner.call('cheques.setStatus', { companyId, id, version: 1, ...collected });
    const { currencies } = await owner.call('cashPlan.get', { companyId });
    expect(currencies[0]?.opening.value).toBe(opening);
  },
);

// The earlier statement ends on 8 January with 2000. A later one that opens with 1900 leaves 100
// unexplained and is warned about, one that opens with 2000 isn't. Starting on the 8th it overlaps
// the earlier one, and that has its own warning. In February the statement of January still lies
// within the months that are looked back on.
test.each([
  ['12.01.2026', 1.9, 1],
  ['12.01.2026', 2, 0],
  ['08.01.2026', 1.9, 0],
  // January's other days were never loaded.
  ['16.02.2026', 1.9, 1],
])(
  'a statement from %s that begins with %s thousand tells of days that none shows: %i',
  async (day, opening, count) => {
    const { owner, companyId, bankAccountId, pick, load } = await withAccount();
    await load(['07.01.2026;Gelen EFT Mavi;50;1.900', '08.01.2026;Gelen EFT Mavi;100;2.000']);
    // Works out the row balances from the opening, given in thousands: 1.9 and 60 make 1960. The
    // file itself never states the opening, so it has to be derived from these rows.
    const after = (minor: number) => opening * 1000 + minor;
    const { token } = await pick([
      `${day};Gelen EFT Mavi;60;${after(60)}`,
      `${day};Gelen EFT Mavi;40;${after(100)}`,
    ]);
    const { warnings } = await owner.call('statementImport.preview', { companyId, bankAccountId, token });
    expect(warnings.filter((warning) => warning.includes('hiçbir ekstrede yok'))).toHaveLength(count);
  },
);

// 400 of the 1000 came by transfer and 600 as a cheque that falls due in March. Where the
// statement shows the transfer, the balance of 1400 is complete. Where it ends on the 9th with
// 1000, only the 400 may be added. Both give 1400, and the cheque's 600 must not count as money
// yet.
test.each([
  '12.01.2026;GELEN EFT DEMİR İNŞAAT A.Ş.;400;1.400',
  // No statement shows it yet.
  '09.01.2026;Gelen EFT Mavi;50;1.000',
])(
  'what a customer paid partly by transfer and partly with a cheque brings that transfer alone, noted days later: %s',
  async (row) => {
    const { core, owner, companyId, item, cheque, load } = await withAccount();
    const due = { title: '3 no.lu hakediş', counterparty: 'Demir İnşaat A.Ş.' };
    const { id } = await item('tahsilat', '2026-01-12', 1_000_00, due);
    const given = { issueDate: '2026-01-12', dueDate: '2026-03-12', amountMinor: 600_00 };
    await cheque({ counterparty: due.counterparty, ...given });
    const { id: statement } = await load([row]);
    await owner.call('bankStatements.applyBalance', { companyId, id: statement });
    core.setNow('2026-01-16T09:00:00.000Z');
    const settled = { status: 'gerceklesti', settledOn: '2026-01-16' } as const;
    await owner.call('cashflowItems.setStatus', { companyId, id, version: 1, ...settled });
    const { currencies, issues } = await owner.call('cashPlan.get', { companyId });
    expect([currencies[0]?.opening.value, issues.length]).toEqual(['1400', 0]);
  },
);

// Card sales of 970 come within 3 percent of the customer's 1000, so they might be this collection
// or something else. The opening is still given, but with the status of an estimate rather than a
// certain one.
test('a collection noted after a shop’s card sales that come near to it leaves the opening an estimate', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id } = await item('tahsilat', '2026-01-14', 1_000_00, { counterparty: 'Ege Cam' });
  const { id: statement } = await load(['14.01.2026;POS HASILAT;970;1.970']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement });
  const settled = { status: 'gerceklesti', settledOn: '2026-01-15' } as const;
  await owner.call('cashflowItems.setStatus', { companyId, id, version: 1, ...settled });
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.status).toBe('tahmini');
});

// The statements cover 7 to 8 January and the 13th. The second opens with 1300 after the first
// closed with 2000, so something moved in between. The payment was due on the 9th, within those
// days, but is noted for the 15th. Whether the balance already lacks it can't be told from the
// rows, so the user is asked.
test('what moved on days that no statement shows is asked about when it is noted later', async () => {
  const { owner, companyId, item, load } = await withAccount();
  const { id } = await item('odeme', '2026-01-09', 500_00, { counterparty: 'Ege Cam' });
  for (const rows of [
    ['07.01.2026;Gelen EFT Mavi;50;1.900', '08.01.2026;Gelen EFT Mavi;100;2.000'],
    ['13.01.2026;Gelen EFT Mavi;60;1.360', '13.01.2026;Gelen EFT Mavi;40;1.400'],
  ]) {
    const statement = await load(rows);
    await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  }
  const settled = { status: 'gerceklesti', settledOn: '2026-01-15' } as const;
  await owner.call('cashflowItems.setStatus', { companyId, id, version: 1, ...settled });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.map(({ code }) => code)).toEqual(['hareket_gunu_belirsiz']);
});

// The second account holds 900 of the 13th. Of the four receipts only the transfer of 500 can have
// come from it: the first is a customer's, the SWIFT row names just its receiver, and 1000 is more
// than the account had.
test('money that came from another account is named while that one’s older balance holds it, too', async () => {
  const { owner, repo, companyId, bankId, balance, load } = await withAccount();
  const account = { companyId, bankId, label: 'İkinci', currency: 'TRY' };
  const bankAccountId = saveWithHistory(bankAccounts, account, repo).id;
  await balance(900_00, { bankAccountId, balanceDate: '2026-01-13' });
  const { id } = await load([
    '13.01.2026;Gelen EFT Ege Cam;50;250',
    // Its receiver is named, and what no other account held came from none.
    '14.01.2026;GELEN SWIFT ALICI ADA;70;320',
    '14.01.2026;Hesaplar arası virman;1.000;1.320',
    '14.01.2026;Hesaplar arası virman;500;1.820',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const told = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.map(({ message }) => message);
  expect(await told()).toEqual([expect.stringContaining('kendi hesabınızdan gelen 500,00 ₺')]);
  // The bank took its fee with it.
  const sent = await load(['14.01.2026;Hesaplar arası virman;-505;395'], bankAccountId);
  await owner.call('bankStatements.applyBalance', { companyId, id: sent.id });
  expect(await told()).toEqual([]);
});

// A deposit of 2000 that is closed with 2070 and opened again with 2000 on the same day was
// renewed, so its old balance is still right. Two days later 2070 comes back with no new opening,
// and then the 2000 would be counted twice. The interest of 5 on its own isn't a return of the
// deposit.
test('a term deposit that came back is named while its older balance counts it, and none that was renewed', async () => {
  const { owner, repo, companyId, bankId, balance, load } = await withAccount();
  const account = { companyId, bankId, label: 'Vadeli', currency: 'TRY', accountType: 'vadeli' };
  const bankAccountId = saveWithHistory(bankAccounts, account, repo).id;
  await balance(2_000_00, { bankAccountId, balanceDate: '2026-01-12' });
  const told = async (rows: readonly string[]) => {
    const { id } = await load(rows);
    await owner.call('bankStatements.applyBalance', { companyId, id });
    return (await owner.call('cashPlan.get', { companyId })).issues.map(({ code }) => code);
  };
  const renewed = ['13.01.2026;Vadeli hesap kapama;2.070;2.170', '13.01.2026;Vadeli hesap açılış;-2.000;170'];
  expect(await told([...renewed, '14.01.2026;Vadeli hesap faiz ödemesi;5;175'])).toEqual([]);
  expect(await told(['15.01.2026;VADELİ HESAP KAPAMA VİRMAN;2.070;2.245'])).toEqual(['para_yolda']);
});

// Buying or selling fund units moves money between the account and the fund, whose balance of 2000
// is two days older. The other rows merely contain similar words: a commission, a levy with "Fonu"
// in its name, and two companies called after a fund or a repo. None of those may cause a notice.
test.each([
  ['14.01.2026;PPF FON SATIŞ;2.020;2.120', ['para_yolda']],
  ['14.01.2026;YATIRIM FONU ALIM;-500;1.500', ['para_yolda']],
  ['14.01.2026;Fon satış komisyonu;-5;95', []],
  ['14.01.2026;Kaynak Kullanım Destekleme Fonu araç alım;-500;1.500', []],
  ['14.01.2026;Fon Gayrimenkul A.Ş. satış;500;600', []],
  ['14.01.2026;Gelen EFT Repo Mobilya satış bedeli;500;600', []],
])('what a fund’s older balance doesn’t know is named: %s', async (row, codes) => {
  const { owner, companyId, bankId, balance, load } = await withAccount();
  const account = { companyId, bankId, label: 'Fon', currency: 'TRY', accountType: 'yatirim' } as const;
  const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
  await balance(2_000_00, { bankAccountId, balanceDate: '2026-01-12' });
  const { id } = await load([row]);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.map(({ code }) => code)).toEqual(codes);
});

// 6000 and 3000 on two days make up the note of 9000, and the closing of 109000 holds both. The
// note is marked as collected on the 15th, after that balance. The transfers have to be added up
// to recognise it, or the opening would be 118000.
test('a customer’s note that he paid with two transfers and that is noted days later brings its money once', async () => {
  const { owner, companyId, load } = await withAccount();
  const note = {
    noteNo: '7',
    counterparty: 'Demir Gıda A.Ş.',
    issueDate: '2025-10-20',
    dueDate: '2026-01-12',
  };
  const money = { direction: 'alacak', amountMinor: 9_000_00, currency: 'TRY' } as const;
  const { id } = await owner.call('senet.create', { companyId, ...note, ...money });
  const statement = await load([
    '12.01.2026;Gelen EFT DEMİR GIDA;6.000;106.000',
    '13.01.2026;Gelen EFT DEMİR GIDA;3.000;109.000',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const collected = { status: 'tahsil_edildi', statusDate: '2026-01-15', reason } as const;
  await owner.call('senet.setStatus', { companyId, id, version: 1, ...collected });
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies[0]?.opening.value).toBe('109000');
});

// 43100 lira paid a note of 1000 dollars at a rate of 43. The lira account already shows the money
// gone, and the dollar balance of 9000 was never touched. Taking the note off in its own currency
// would leave 8000 dollars.
test('a note in dollars that was paid in lira takes no dollars off the opening', async () => {
  const { owner, companyId, balance, rate, load } = await withAccount();
  rate('USD', '43');
  await balance(9_000_00, { currency: 'USD', balanceDate: '2026-01-12' });
  const note = {
    noteNo: '7',
    counterparty: 'Demir Gıda A.Ş.',
    issueDate: '2025-10-20',
    dueDate: '2026-01-13',
  };
  const money = { direction: 'borc', amountMinor: 1_000_00, currency: 'USD' } as const;
  const { id } = await owner.call('senet.create', { companyId, ...note, ...money });
  const statement = await load(['13.01.2026;Senet ödemesi DEMİR GIDA;-43.100;56.900']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const paid = { status: 'odendi', statusDate: '2026-01-14', reason } as const;
  await owner.call('senet.setStatus', { companyId, id, version: 1, ...paid });
  const { currencies } = await owner.call('cashPlan.get', { companyId });
  expect(currencies.map(({ opening }) => opening.value)).toEqual(['56900', '9000']);
});

// The bank paid 187450 for a cheque of 200000 that falls due in two months. The amounts are 12550
// apart and the record has no day of issue, so the cheque number in the text is what links them.
// As long as the cheque is open, the plan would expect its 200000 in March on top.
test('a cheque without a day of issue that the bank bought is named while the plan still expects it', async () => {
  const { owner, companyId, cheque, load } = await withAccount();
  await cheque({ chequeNo: '4410027', dueDate: '2026-03-20', amountMinor: 200_000_00 });
  const { id } = await load(['13.01.2026;Çek iskonto 4410027;187.450;287.450']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const issues = await owner.call('attention.issues', { companyId });
  expect(issues.map(({ code }) => code)).toEqual(['ekstre_uygulanmadi']);
});

// The plan is asked for all companies together. The sister's 1000 are of the 12th; since then she
// received 300 and sent 450, as the other's statement shows, which makes 850. Together with 1150
// that is 2000. The figure must not change when she notes her payment of 450, nor when her new
// balance of 850 is entered.
test('money between sister companies that one’s statement shows counts once, however old the other’s balance is', async () => {
  const { owner, companyId, balance, item, load } = await withAccount();
  const { id: sister } = await owner.call('companies.create', { code: 'OVA', name: 'Ova Ltd. Şti.' });
  await balance(1_000_00, { companyId: sister, balanceDate: '2026-01-12' });
  const { id } = await load([
    '13.01.2026;Giden EFT Ova Ltd;-300;700',
    '14.01.2026;Gelen EFT Ova Ltd;450;1150',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const opening = async () => (await owner.call('cashPlan.get', {})).currencies[0]?.opening.value;
  expect(await opening()).toBe('2000');
  const paid = await item('odeme', '2026-01-14', 450_00, { companyId: sister, counterparty: 'Ada' });
  const settled = { status: 'gerceklesti', settledOn: '2026-01-14' } as const;
  await owner.call('cashflowItems.setStatus', { companyId: sister, id: paid.id, version: 1, ...settled });
  expect(await opening()).toBe('2000');
  await balance(850_00, { companyId: sister });
  expect(await opening()).toBe('2000');
});

// 430 lira left for 10 dollars, while the dollar account's balance of 0 is from the day before.
// Until a newer balance arrives the bought dollars are in no figure at all, so they are reported.
// The 10 dollars of the 16th settle it.
test('what was bought with money of another account is named until a balance holds it', async () => {
  const { core, owner, repo, companyId, bankId, balance, load } = await withAccount();
  const bankAccountId = saveWithHistory(
    bankAccounts,
    { companyId, bankId, label: 'Dolar', currency: 'USD' },
    repo,
  ).id;
  const dollars = (totalMinor: number, balanceDate: string) =>
    balance(totalMinor, { bankAccountId, balanceDate, currency: 'USD' });
  await dollars(0, '2026-01-13');
  const { id } = await load(['14.01.2026;DÖVİZ ALIŞ 10,00 USD KUR 43,00;-430;300']);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const underway = async () =>
    (await owner.call('cashPlan.get', { companyId })).issues.filter(({ code }) => code === 'para_yolda')
      .length;
  expect(await underway()).toBe(1);
  core.setNow('2026-01-16T09:00:00.000Z');
  await dollars(10_00, '2026-01-16');
  expect(await underway()).toBe(0);
});

// Of three rows with "Plaza" the new rule gets only the first. The second is already taken by the
// rule "B blok", and the third was corrected by the user. The first lies in December, which is
// closed, so the preview also has to say that a class in a closed month would change.
test('a rule takes what no earlier rule and no correction holds, and tells of closed months', async () => {
  const { owner, companyId, closeMonth, load } = await withAccount();
  const { line, classes } = await load([
    '30.12.2025;Plaza A;-1;',
    '12.01.2026;Plaza B;-2;',
    '12.01.2026;Plaza C;-3;',
  ]);
  await closeMonth('2025-12');
  await owner.call('statementLines.setFlowClass', { ...(await line(2)), flowClass: 'ORTAK', reason });
  const rule = {
    companyId,
    name: 'Kira',
    priority: 100,
    matchType: 'icerir',
    pattern: 'plaza',
    direction: 'her',
    flowClass: 'KIRA',
  } as const;
  await owner.call('statementRules.save', {
    ...rule,
    name: 'B blok',
    pattern: 'plaza b',
    flowClass: 'YATIRIM',
  });
  expect(await owner.call('statementRules.preview', rule)).toMatchObject({
    affected: 1,
    shadowed: 1,
    skippedManual: 1,
    classChanges: 1,
    closedMonthChanges: 1,
  });
  // It is weighed against all statements, but holds up no other call.
  const answered: string[] = [];
  // The rule is saved without waiting, and another call is sent right after it. The order of the
  // answers proves that the long calculation lets other requests through.
  const saving = owner.call('statementRules.save', rule).finally(() => answered.push('kural'));
  await owner.call('companies.list', {}).finally(() => answered.push('şirketler'));
  const { id } = await saving;
  expect(answered).toEqual(['şirketler', 'kural']);
  expect(await classes()).toEqual(['KIRA kural', 'YATIRIM kural', 'ORTAK kullanici']);
  // With priority 10 the rule now comes before "B blok", so applying it anew covers two lines: the
  // one of December and the one that the other rule held.
  await owner.call('statementRules.save', { ...rule, id, version: 1, priority: 10 });
  // Narrowed, it would lose its line of the closed month.
  expect(await owner.call('statementRules.preview', { ...rule, id, pattern: 'plaza b' })).toMatchObject({
    closedMonthChanges: 1,
  });
  expect(await owner.call('statementRules.reapply', { companyId })).toMatchObject({
    byRule: [{ name: 'Kira', count: 2 }],
  });

  // The rule was saved twice, so version 1 is outdated and refused. Made passive, it gives up its
  // lines: the first falls back to the default, the second returns to "B blok", and the user's
  // correction stays. Its name remains taken even so, regardless of upper and lower case.
  const passive = { companyId, id, status: 'pasif', reason } as const;
  await expect(owner.call('statementRules.setStatus', { ...passive, version: 1 })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  await owner.call('statementRules.setStatus', { ...passive, version: 2 });
  await expect(owner.call('statementRules.save', { ...rule, name: 'KİRA' })).rejects.toThrow('zaten var');
  expect(await classes()).toEqual(['DIGER varsayilan', 'YATIRIM kural', 'ORTAK kullanici']);
});

// Without a statement in the parameters the report takes the company's active one. The payment of
// 80 is due on the 14th and matched with the row of the 13th, while the incoming 5 has no record,
// hence 1 of 2. Asking for the same statement under another company must look as if it didn't
// exist.
test("the report shows a statement of its own company only, with each line's record", async () => {
  const { owner, companyId, item, load } = await withAccount();
  await item('odeme', '2026-01-14', 80_00);
  const { id } = await load(['13.01.2026;Aidat;-80;', '13.01.2026;Havale;5;']);
  expect(await reportText(owner, EKSTRE_REPORT_CODE, { sirket: companyId })).toMatch(
    /Aidat −80,00 ₺ .*2 hareketin 1 tanesi eşleşti/,
  );
  const other = await owner.call('companies.create', { code: 'BASKA', name: 'Başka' });
  await expect(reportText(owner, EKSTRE_REPORT_CODE, { sirket: other.id, ekstre: id })).rejects.toMatchObject(
    { code: 'BULUNAMADI' },
  );
});

// The table has two amount columns, one in lira and one headed "Döviz" without a currency. For a
// euro account the second one is meant, so the lines must be 100 and -2, not 4900 and -98. No
// reading is passed, so the account's currency alone has to decide.
test('beside lira the amounts in "Döviz" are those of an account in euros', async () => {
  const { core, owner, repo, companyId, bankId } = await withAccount();
  const euros = { companyId, bankId, label: 'Döviz', currency: 'EUR' };
  const { id: bankAccountId } = saveWithHistory(bankAccounts, euros, repo);
  pickLines(core, [
    'Tarih;Açıklama;TL Tutarı;Döviz Tutarı',
    '05.01.2026;Havale;4900,00;100,00',
    '06.01.2026;Masraf;-98,00;-2,00',
  ]);
  const picked = await owner.call('statementImport.open', {});
  if (picked.status !== 'ok') throw new Error('Dosya seçilmedi.');
  const { statementId } = await owner.call('statementImport.apply', {
    companyId,
    bankAccountId,
    token: picked.token,
  });
  const { lines } = await owner.call('bankStatements.get', { id: statementId });
  expect(lines.map(({ amountMinor }) => amountMinor)).toEqual([100_00, -2_00]);
});

// The open promise of 120000 and the collected one of 50000 belong to the same customer. Each row
// finds its own by amount, and the second is marked as recorded already. The collected promise
// also lowers its invoice from 90000 to 40000, which is all that the plan still expects at the
// end.
test('the line of a promise is matched, and collects it with the line’s day and amount', async () => {
  const { core, owner, repo, companyId, item, load } = await withAccount();
  // Writes a promise straight to the store, so that one can be created as already collected
  // without going through the service; fields overrides the defaults.
  const promise = (fields: Partial<Parameters<typeof saveWithHistory<typeof collectionPromises>>[1]>) =>
    saveWithHistory(
      collectionPromises,
      {
        companyId,
        counterpartyName: 'Ege Yapı',
        promisedDate: '2026-01-13',
        originalPromisedDate: '2026-01-13',
        amountMinor: 120_000_00,
        ...fields,
      },
      repo,
    );
  const open = promise({});
  const invoice = await item('tahsilat', '2026-01-29', 90_000_00);
  promise({
    linkedCashflowItemId: invoice.id,
    amountMinor: 50_000_00,
    stage: 'tahsil_edildi',
    collectedMinor: 50_000_00,
    collectedDate: '2026-01-12',
  });
  const { id, read, line } = await load(['12.01.2026;EFT;120000;', '12.01.2026;Havale;50000;']);
  expect((await read()).lines.map(({ matched }) => [matched?.title, matched?.recorded])).toEqual([
    ['Tahsilat sözü · Ege Yapı', false],
    ['Tahsilat sözü · Ege Yapı', true],
  ]);
  // This user has no module for promises. He may see that a line belongs to one, but the
  // customer's name has to be left out of the whole answer. He can still apply the line.
  const cashier = await core.signedIn('finans', {
    modules: ['nakit', 'banka', 'analiz'],
    companyIds: [companyId],
  });
  const seen = JSON.stringify((await cashier.call('bankStatements.get', { id })).lines);
  expect([seen.includes('Tahsilat sözü'), seen.includes('Ege')]).toEqual([true, false]);

  await cashier.call('statementLines.apply', await line(0));
  const [first] = (await read()).lines;
  expect(first).toMatchObject({ applied: { action: 'soz_tahsil_edildi', effective: true } });
  const stored = core.database.db.select().from(collectionPromises).all();
  expect(stored.find((row) => row.id === open.id)).toMatchObject({
    stage: 'tahsil_edildi',
    collectedDate: '2026-01-12',
    collectedMinor: 120_000_00,
  });
  const { lines } = await owner.call('cashPlan.get', { companyId });
  expect(lines.map(({ amountMinor }) => amountMinor)).toEqual([40_000_00]);

  // Archiving the promise undoes the effect of the application, so the line can be released
  // without a separate reversal.
  await owner.call('tahsilatSozu.arsivle', { id: open.id, version: 2, status: 'arsiv', reason });
  expect(await owner.call('statementLines.unmatch', { ...(await line(0)), reason })).toMatchObject({
    applied: null,
  });
});

// The currency can be stated in a line of its own, after the account number, in a column or in the
// headings. All of these have to lead to the same refusal for a lira account. "Döviz" alone tells
// that it isn't lira but not which currency it is, so the sentence names none. Gold counts as a
// currency, too, written as XAU or in words.
test('a table that states another currency than the account’s is not taken in', async () => {
  const { core, owner, companyId, bankAccountId } = await withAccount();
  // Adds the usual heading unless the last title is a table heading itself. Each row ends with EUR
  // in a fifth field, which means something only under a heading for the currency; the last
  // expectation shows that it is ignored otherwise.
  const blockers = async (...titles: string[]) => {
    const headings = titles.at(-1)?.startsWith('Tarih') ? [] : ['Tarih;Açıklama;Tutar;Bakiye'];
    pickLines(core, [...titles, ...headings, '12.01.2026;Havale;100;100;EUR']);
    const picked = await owner.call('statementImport.open', {});
    if (picked.status !== 'ok') throw new Error('Dosya seçilmedi.');
    const { token } = picked;
    return (await owner.call('statementImport.preview', { companyId, bankAccountId, token })).blockers;
  };
  for (const title of [
    'Para Birimi;EUR',
    'Hesap No: 1234-5678 / EUR',
    'Hesap;1234567 EUR',
    'Tarih;Açıklama;Tutar;Bakiye;Para Birimi',
    'Tarih;Açıklama;Tutar (EUR);Bakiye (EUR)',
  ])
    expect(await blockers(title)).toEqual([
      'Ekstre EUR cinsinden, seçilen hesap TRY cinsinden. Para birimi aynı olan hesabı seçin.',
    ]);
  expect(await blockers('Tarih;Açıklama;Döviz Tutarı;Bakiye')).toEqual([
    expect.stringContaining('Ekstre döviz cinsinden'),
  ]);
  for (const title of [
    'Hesap No: 12345 XAU',
    'Hesap No: 12345 Vadesiz Altın',
    'Para Birimi;Gram Altın (XAU)',
    'Hesap Türü;Altın Depo Hesabı',
  ])
    expect(await blockers(title)).toEqual([expect.stringContaining('Ekstre XAU cinsinden')]);
  expect(await blockers('Hesap No;123', 'Para Birimi: TL')).toEqual([]);
});

// 76350 were taken for an instalment of 75000, so 1350 are late interest. The message sends the
// user to the daily finance screen, where a payment of exactly 75000 can be recorded. Once that
// exists, the surplus in the movement is no reason to ask again.
test('an instalment that the bank took with late interest is to be paid where its own amount can be entered', async () => {
  const { owner, companyId, installment, load } = await withAccount();
  const due = installment('2026-01-08', 75_000_00);
  const statement = await load(['13.01.2026;TAKSİT TAHSİLATI GECİKMELİ;-76.350;23.650']);
  await owner.call('bankStatements.applyBalance', { companyId, id: statement.id });
  const told = async () =>
    (await owner.call('attention.issues', { companyId })).flatMap(({ code, message }) =>
      code === 'ekstre_uygulanmadi' ? message : [],
    );
  expect(await told()).toEqual([expect.stringContaining('ödemeyi Günlük Finans ekranında kaydedin')]);
  await owner.call('payments.pay', {
    ...due,
    sourceVersion: 1,
    amountMinor: 75_000_00,
    paidDate: '2026-01-13',
  });
  expect(await told()).toEqual([]);
});

// The premiums of 144789.35 were paid on 30 January and are in the first statement. Five days
// later a supplier got 144764.40, only 24.95 less. When the wages of March are noted, that near
// amount must not raise a question about the premiums, whose own movement is already known.
test('what was paid and matched before wages were advanced is not asked about again when these are noted', async () => {
  const { core, owner, companyId, item, load } = await withAccount();
  const paid = async (title: string, dueDate: string, amountMinor: number, settledOn: string) => {
    const { id, version } = await item('odeme', dueDate, amountMinor, { title });
    // Moves the clock to the day of settlement before noting the payment, so the statements and
    // payments below have to stay in the order of time.
    core.setNow(`${settledOn}T09:00:00.000Z`);
    await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti', settledOn });
  };
  await paid('SGK primleri', '2026-02-02', 144_789_35, '2026-01-30');
  await load(['30.01.2026;SGK PRİM TAHSİLATI;-144.789,35;500.000']);
  await paid('Şubat maaşları', '2026-03-06', 300_000_00, '2026-03-09');
  const { id } = await load([
    '04.02.2026;EFT TEMİZ ET MANDIRA;-144.764,40;355.235,60',
    '06.03.2026;POS;1.000;356.235,60',
  ]);
  await owner.call('bankStatements.applyBalance', { companyId, id });
  const { issues } = await owner.call('cashPlan.get', { companyId });
  expect(issues.map(({ message }) => message)).toEqual([]);
});
