/*
 * These tests drive the bank list imports through `owner.call`, the way a client would. A list is
 * written as semicolon-separated lines, `pick` opens it as the chosen file, and the token, sheet
 * and suggested mapping that come back are the input of a preview or apply call. A successful
 * apply uses the token up, so loading a list again takes a new `pick`, while previews and refused
 * applies leave it usable. Outcomes are read from the preview's lines and warnings, from the
 * counts that apply returns, and from the stored limits and products listed afterwards.
 */
import { expect, test } from 'vitest';
import type { ImportKind } from '#shared/banka/liste/vocabulary.ts';
import { testCash } from '../../testing/test-cash.ts';
import { pickLines } from '../../testing/test-picked-file.ts';

/**
 * Also the current day of the test clock until a test moves it: a list dated 2026-01-16 is refused
 * below as being after today.
 */
const asOf = '2026-01-15';

/**
 * Gives a test its own data along with `pick`, so records left by one test can't turn another's
 * new rows into repeated ones.
 */
async function importing() {
  const cash = await testCash();
  const { core, owner, companyId } = cash;
  // Returns the input that the preview and apply calls share; tests spread it and override what
  // they need. The mapping is the one suggested for the first sheet, so every test that goes
  // through it also relies on the headings being recognised.
  async function pick(kind: ImportKind, lines: readonly string[]) {
    // The lines have to be in place before the open call, which reads them as the picked file.
    pickLines(core, lines);
    const session = await owner.call('bankImport.open', { kind });
    if (session.status !== 'ok') throw new Error('Dosya seçilmedi.');
    return {
      companyId,
      token: session.token,
      sheet: session.suggestedSheet,
      mapping: session.sheets[0]?.mapping ?? {},
      asOf,
    };
  }
  return { ...cash, pick };
}

test('a limit list under two rows of headings creates a record, and a later one changes only what it names', async () => {
  const { owner, companyId, pick } = await importing();
  // One line of 20,000 semicolons makes 20,001 empty cells. The file is refused at opening, before
  // there is a token.
  await expect(pick('limit', [';'.repeat(20_000)])).rejects.toThrow('okunamayacak kadar büyük');
  // The upper heading spans two columns: the empty cell after “Nakdi” belongs to it, so the
  // columns are cash limit, cash risk, non-cash limit and non-cash risk. Amounts are Turkish, so
  // 1.000 is one thousand and 250,5 is 250.50. Both spellings of Ziraat mean the same bank.
  const rows = [
    'Banka;Nakdi;;Gayri Nakdi;',
    ';Limit;Risk;Limit;Risk',
    'ZİRAAT BANKASI A.Ş.;1.000;250,5;300;40',
    'Ziraat;1;;;',
    'Toplam;1.001;;;',
  ];
  // The list has no currency column, hence the default. Its day lies two days back, which leaves
  // room for the later reports below.
  const first = { ...(await pick('limit', rows)), defaultCurrency: 'TRY', asOf: '2026-01-13' };
  // The conflict is reported on the second line and points to sheet row 3; the first line of the
  // pair stays without that problem.
  expect((await owner.call('bankImport.limitPreview', first)).lines[1]?.problems).toEqual([
    expect.stringContaining('3. satırda da var'),
  ]);
  // This refusal doesn't use up the token: the next call succeeds with the same one.
  await expect(owner.call('bankImport.limitApply', first)).rejects.toThrow('Hatalı satırlar');
  // A line's key is its sheet name and sheet row, so this takes out the second Ziraat line in row
  // 4.
  await owner.call('bankImport.limitApply', { ...first, excluded: ['Sayfa1:4'] });
  // The successful apply has closed the session, and its token is now reported as expired.
  await expect(owner.call('bankImport.limitPreview', first)).rejects.toThrow('süresi doldu');

  // The limit equals the recorded one. With the record's own day there is nothing to write, and a
  // day after today is refused.
  const same = await pick('limit', ['Banka;Döviz;Nakit Limit', 'Ziraat;TL;1000']);
  await expect(owner.call('bankImport.limitApply', { ...same, asOf: first.asOf })).rejects.toThrow(
    'zaten güncel',
  );
  await expect(owner.call('bankImport.limitApply', { ...same, asOf: '2026-01-16' })).rejects.toThrow(
    'bugünden sonra',
  );
  // The same amount from a later report still counts as an update, because the record's report day
  // moves from the 13th to the 14th.
  expect(await owner.call('bankImport.limitApply', { ...same, asOf: '2026-01-14' })).toMatchObject({
    updated: 1,
  });
  // The cash limit cell is empty here and the non-cash columns are absent.
  await owner.call(
    'bankImport.limitApply',
    await pick('limit', ['Banka;Döviz;Nakit Limit;Nakit Risk', 'Ziraat;TL;;7']),
  );
  // The old cash limit of 1.000 is gone and the cash risk is now 7, while the non-cash pair keeps
  // the 300 and 40 of the first list.
  expect(await owner.call('bankLimits.list', { companyId })).toMatchObject([
    {
      cashLimitMinor: null,
      cashRiskMinor: 7_00,
      noncashLimitMinor: 300_00,
      noncashRiskMinor: 40_00,
      source: 'excel',
    },
  ]);

  // The record now carries the report day 2026-01-15, so a list of 31 December is older and its
  // line is marked with the newer day.
  const older = { ...(await pick('limit', ['Banka;Döviz;Nakit Risk', 'Ziraat;TL;5'])), asOf: '2025-12-31' };
  expect((await owner.call('bankImport.limitPreview', older)).lines).toMatchObject([
    { action: 'older', newerReport: asOf },
  ]);
  // Older lines aren't applied by default, which leaves nothing to do. Naming the line's key in
  // `takenOlder` turns it into an update.
  await expect(owner.call('bankImport.limitApply', older)).rejects.toThrow('zaten güncel');
  expect(await owner.call('bankImport.limitApply', { ...older, takenOlder: ['Sayfa1:2'] })).toMatchObject({
    updated: 1,
  });
});

test('a limit list tells which recorded limits it doesn’t hold any more', async () => {
  const { owner, pick } = await importing();
  // These two join the Ziraat bank that the test data already holds; a name without a bank would
  // count as unrecognised.
  for (const name of ['Akbank', 'Denizbank']) await owner.call('banks.create', { name, shortName: name });
  const list = (...lines: string[]) => pick('limit', ['Banka;Döviz;Limit;Risk', ...lines]);
  await owner.call(
    'bankImport.limitApply',
    await list('Ziraat;TL;900;1', 'Akbank;TL;5.000;0', 'Denizbank;TL;10;0'),
  );
  const warningsOf = async (...lines: string[]) =>
    (await owner.call('bankImport.limitPreview', await list(...lines))).warnings;
  // Akbank is missing from a list that covers two banks, so its 5.000 limit is named.
  expect(await warningsOf('Ziraat;TL;900;1', 'Denizbank;TL;10;0')).toEqual([
    expect.stringMatching(/olmayan 1 limit kaydı .*Akbank 5\.000,00/),
  ]);
  // With one bank in it, the list may be that bank's own, so the missing Akbank and Denizbank
  // aren't mentioned.
  expect(await warningsOf('Ziraat;TL;900;1')).toEqual([]);
});

test('a DBS line is imported once wherever it stands, its twin too, and no bank is guessed', async () => {
  const { owner, companyId, bankId, pick } = await importing();
  // Two identical lines in one file stand for two invoices, since nothing in these columns tells
  // them apart.
  const [header, twin] = [
    'Banka Adı;Firma Adı;Vade Tarihi;Tutar;Para Birimi',
    'Ziraat;Yıldız;05.02.2026;1.250,50;TL',
  ];
  // “Zrt” resembles the known bank but has to be left unmatched for the user to decide.
  const first = {
    ...(await pick('dbs', [header, twin, twin, 'Zrt;Ay;06.02.2026;10;USD', 'Toplam;;;2.501;'])),
    productType: 'DBS' as const,
  };
  // Both twins are new, and the second is also counted as repeated. The total is 2 × 1.250,50 =
  // 2.501,00; the unmatched USD line is an error and stays out of it, and the “Toplam” row is
  // skipped.
  expect(await owner.call('bankImport.dbsPreview', first)).toMatchObject({
    unmatchedBanks: ['Zrt'],
    totalsSkipped: 1,
    totals: [{ currency: 'TRY', amountMinor: 2501_00 }],
    summary: { newCount: 2, repeatedCount: 1, errorCount: 1 },
  });
  // A token is bound to the kind of list it was opened for. Another kind gets the same message as
  // an expired one, and the DBS session survives the attempt.
  await expect(owner.call('bankImport.lcPreview', first)).rejects.toThrow('süresi doldu');
  await owner.call('bankImport.dbsApply', { ...first, bankAssignments: { Zrt: bankId } });
  // A title row pushes the lines down, so rows can't be recognised by their position. Three twins
  // against two stored ones leave one to add.
  const second = await pick('dbs', ['Şubat', header, twin, twin, twin]);
  expect(await owner.call('bankImport.dbsApply', { ...second, productType: 'DBS' })).toMatchObject({
    added: 1,
    skippedDuplicates: 2,
  });
  // The risk day is the list's day, and not the invoice's due date.
  expect((await owner.call('products.list', { companyId }))[0]).toMatchObject({
    counterparty: 'Yıldız',
    currentRiskMinor: 1250_50,
    riskDate: asOf,
    maturityDate: '2026-02-05',
  });
});

test('the defaults of a letter-of-credit list fill empty cells, not unreadable ones', async () => {
  const { owner, companyId, bankId, pick } = await importing();
  // The first row has two heading words as well, but the real headings are in the second row and
  // the mapping must come from there.
  const rows = [
    'Vade;Tutar',
    'Referans;Banka;Vade;Tutar;Döviz',
    'LC1;;2026-03-01;900;',
    'LC2;Başka;haftaya;0;Altın',
    'Genel Toplam;;;900;',
  ];
  const input = { ...(await pick('akreditif', rows)), defaultBankId: bankId, defaultCurrency: 'EUR' };
  // LC1 has empty bank and currency cells, which take the defaults. LC2 has text in them that
  // can't be matched, and the defaults must not hide that; its due date and its zero amount are
  // problems too.
  expect((await owner.call('bankImport.lcPreview', input)).lines.map(({ problems }) => problems)).toEqual([
    [],
    ['Banka seçin.', 'Vade geçersiz.', 'Tutarı kontrol edin.', 'Döviz seçin.'],
  ]);
  // Row 4 is LC2, so only LC1 remains to be stored.
  await owner.call('bankImport.lcApply', { ...input, excluded: ['Sayfa1:4'] });
  expect(await owner.call('products.list', { companyId })).toMatchObject([
    { productType: 'Akreditif', contractNo: 'LC1', currency: 'EUR', bankId },
  ]);
});

test('a row that is a currency or a bank alone tells those of the letters below it', async () => {
  const { owner, pick } = await importing();
  // There is no currency column. “USD Akreditifler” sets the currency for LC1, which names its
  // bank itself; the lone “EUR” and “Ziraat” rows then give LC2 both. The USD total between them
  // must become neither a letter nor a group heading.
  const rows = [
    'Referans;Banka;Tutar;Vade',
    'USD Akreditifler;;;',
    'LC1;Ziraat;900;01.03.2026',
    'Toplam USD;;900;',
    'EUR;;;',
    'Ziraat;;;',
    'LC2;;500;01.04.2026',
  ];
  const { lines } = await owner.call('bankImport.lcPreview', await pick('akreditif', rows));
  expect(lines.map(({ currency, amountMinor, problems }) => [currency, amountMinor, problems])).toEqual([
    ['USD', 900_00, []],
    ['EUR', 500_00, []],
  ]);
});

test('a later list corrects the letters of credit that it names, and names those that it lacks', async () => {
  const { core, owner, companyId, pick } = await importing();
  const list = (...lines: string[]) => pick('akreditif', ['Referans;Banka;Vade;Tutar;Döviz', ...lines]);
  // Puts number, due date and amount in one string per letter, so a whole set of records can be
  // compared. The amount is divided by 100 to show major units.
  const stored = async () =>
    (await owner.call('products.list', { companyId }))
      .map(({ contractNo, maturityDate, currentRiskMinor = 0 }) =>
        [contractNo, maturityDate, Number(currentRiskMinor) / 100].join(' '),
      )
      .sort();
  // Two letters share the number LC-17 and differ in due date and amount, so the number alone
  // doesn't identify a letter.
  const [first, other, gone] = [
    'LC-17;Ziraat;01.03.2026;100.000;EUR',
    'LC-17;Ziraat;01.05.2026;7.000;EUR',
    'LC-9;Ziraat;01.02.2026;20.000;EUR',
  ];
  const opening = await list(first, other, gone);
  // Both lines with the shared number are named with their due dates, so the user can tell which
  // is which.
  expect((await owner.call('bankImport.lcPreview', opening)).warnings).toEqual([
    expect.stringMatching(/başka satırı da olan 2 .*LC-17 01\.03\.2026.*LC-17 01\.05\.2026/),
  ]);
  await owner.call('bankImport.lcApply', opening);
  // The clock has to move first, because a list dated after today is refused.
  core.setNow('2026-02-10T09:00:00.000Z');
  // The line due 1 May matches its record exactly. That leaves the 1 March record for the other
  // LC-17, which is corrected to 1 April and 60.000 despite the lower-case number.
  const february = { ...(await list('lc-17;Ziraat;01.04.2026;60.000;EUR', other)), asOf: '2026-02-10' };
  const preview = await owner.call('bankImport.lcPreview', february);
  // `recorded` carries the old due date and amount for comparison. LC-9 isn't in the list and gets
  // a warning.
  expect(preview).toMatchObject({
    lines: [
      { status: 'duzeltilecek', recorded: { due: '2026-03-01', amountMinor: 100_000_00 } },
      { status: 'daha_once_yuklenmis' },
    ],
    warnings: [expect.stringMatching(/Listede açık görünmeyen 1 .*LC-9\./)],
  });
  expect(await owner.call('bankImport.lcApply', february)).toMatchObject({ added: 0, updated: 1 });
  // LC-9 stays as it was: a letter's absence is reported, not acted on.
  const kept = ['LC-17 2026-04-01 60000', 'LC-17 2026-05-01 7000', 'LC-9 2026-02-01 20000'];
  expect(await stored()).toEqual(kept);
  // The older list, once more.
  await expect(owner.call('bankImport.lcApply', await list(first, other, gone))).rejects.toThrow(
    'yeni satır yok',
  );
  // The January list would have put LC-17 back to 1 March and 100.000; its day is older than the
  // February correction, so nothing changes.
  expect(await stored()).toEqual(kept);
});

test('a list tells of letters that are closed here and open at the bank, and misses none that was paid', async () => {
  const { core, owner, companyId, pick } = await importing();
  const list = (...lines: string[]) => pick('akreditif', ['Referans;Banka;Vade;Tutar;Döviz', ...lines]);
  // Both letters leave the open ones, in different ways: LC1 is closed by hand as cancelled, LC2
  // is paid in full.
  const [closed, paid] = ['LC1;Ziraat;01.03.2026;100;EUR', 'LC2;Ziraat;01.03.2026;50;EUR'];
  await owner.call('bankImport.lcApply', await list(closed, paid));
  // The record's current id and version go with either call, so they are read from the list just
  // before.
  for (const { id, version, contractNo } of await owner.call('products.list', { companyId }))
    await (contractNo === 'LC1'
      ? owner.call('products.setStatus', { companyId, id, version, status: 'kapali', reason: 'İptal edildi' })
      : owner.call('payments.pay', {
          companyId,
          productId: id,
          sourceVersion: version,
          amountMinor: 50_00,
          paidDate: asOf,
        }));
  core.setNow('2026-02-10T09:00:00.000Z');
  const february = { ...(await list(closed)), asOf: '2026-02-10' };
  // This is an exact match on one warning. The bank still shows LC1 open, which contradicts the
  // record here; LC2 is missing from the list because it was paid, and that needs no mention.
  expect((await owner.call('bankImport.lcPreview', february)).warnings).toEqual([
    expect.stringMatching(/açık görünen 1 kayıt programda kapalı: LC1\./),
  ]);
});

test('a list that is loaded again takes no payment back', async () => {
  const { owner, companyId, pick } = await importing();
  const list = (...more: string[]) =>
    pick('akreditif', ['Referans;Banka;Vade;Tutar;Döviz', 'LC1;Ziraat;01.03.2026;100;EUR', ...more]);
  await owner.call('bankImport.lcApply', await list());
  const [letter] = await owner.call('products.list', { companyId });
  // Version 1 is the letter as the import first saved it.
  const payment = { companyId, productId: letter?.id ?? '', sourceVersion: 1, paidDate: asOf };
  await owner.call('payments.pay', { ...payment, amountMinor: 30_00 });
  // The second list repeats LC1 at 100 and adds LC2, so there is something to apply.
  await owner.call('bankImport.lcApply', await list('LC2;Ziraat;01.03.2026;5;EUR'));
  const left = (await owner.call('products.list', { companyId })).map(({ risk }) => risk.value);
  // LC1 stands at 100 − 30 = 70 and isn't reset to 100. The values are strings, so they sort as
  // text.
  expect(left.sort()).toEqual(['5', '70']);
});

test('a later list that still states the whole letter takes back nothing that was paid of it', async () => {
  const { core, owner, companyId, pick } = await importing();
  // Moves the clock to the list's day, then previews before applying, because apply uses up the
  // token. Returns what is left of the letter, its due date and how many warnings the preview
  // gave.
  const load = async (day: string, line: string) => {
    core.setNow(`${day}T09:00:00.000Z`);
    // The heading “Akreditif Tutarı” names the amount of the whole letter, not of what is still
    // open, so payments made here still have to come off it.
    const list = await pick('akreditif', ['Referans;Banka;Vade;Akreditif Tutarı;Döviz', line]);
    const { warnings } = await owner.call('bankImport.lcPreview', { ...list, asOf: day });
    await owner.call('bankImport.lcApply', { ...list, asOf: day });
    const [letter] = await owner.call('products.list', { companyId });
    return [letter?.risk.value, letter?.maturityDate, warnings.length];
  };
  await load(asOf, 'LC1;Ziraat;01.05.2026;100;EUR');
  const [letter] = await owner.call('products.list', { companyId });
  const payment = { companyId, productId: letter?.id ?? '', sourceVersion: 1, paidDate: asOf };
  const { payment: paid } = await owner.call('payments.pay', { ...payment, amountMinor: 40_00 });
  // 100 stated less 40 paid leaves 60, and the new due date is taken over.
  expect(await load('2026-02-16', 'LC1;Ziraat;01.06.2026;100;EUR')).toEqual(['60', '2026-06-01', 1]);
  // The letter was raised to 120, so 120 − 40 = 80 is left.
  expect(await load('2026-03-16', 'LC1;Ziraat;01.06.2026;120;EUR')).toEqual(['80', '2026-06-01', 1]);
  // Once the payment is reversed, the whole 120 is open again; the stated amount was kept apart
  // from the payment.
  await owner.call('payments.reverse', { companyId, id: paid.id, version: 1, reason: 'Başka akreditifindi' });
  expect((await owner.call('products.list', { companyId }))[0]?.risk.value).toBe('120');
});

// Three ways in which a list shows 135.830 as already paid: the amount falls from 452.766 to
// 316.936 between two lists, a paid column states it, or it is the difference between the invoice
// and remaining columns. The last case needs no earlier list, hence null.
test.each([
  ['Tutar', '452.766', '316.936'],
  ['Fatura Tutarı;Ödenen', '452.766;', '452.766;135.830'],
  ['Fatura Tutarı;Kalan', null, '452.766;316.936'],
])(
  'a payment that a DBS list of its day has taken off (%s) is not taken off again',
  async (columns, before, now) => {
    const { owner, companyId, pick } = await importing();
    const load = async (cells: string, day: string) =>
      owner.call('bankImport.dbsApply', {
        ...(await pick('dbs', [
          `Banka;Ana Firma;Fatura No;Vade;${columns};Döviz`,
          `Ziraat;Ay;F1;22.02.2026;${cells};TL`,
        ])),
        productType: 'DBS',
        asOf: day,
      });
    if (before) await load(before, '2026-01-05');
    await load(now, asOf);
    // Reads the invoice anew for every payment, so that the version sent is the current one.
    const pay = async (amountMinor: number) => {
      const [invoice] = await owner.call('products.list', { companyId });
      if (!invoice) throw new Error('Fatura yok.');
      const { id: productId, version: sourceVersion } = invoice;
      await owner.call('payments.pay', { companyId, productId, sourceVersion, paidDate: asOf, amountMinor });
    };
    // The payment has the same day and amount as the reduction in the list, so it would lower the
    // debt a second time.
    await expect(pay(135_830_00)).rejects.toThrow('15.01.2026 tarihli listesi bu tutarı borçtan düşmüştü');
    // Another amount on that day is accepted as a separate payment: 316.936 − 16.936 = 300.000.
    await pay(16_936_00);
    expect((await owner.call('products.list', { companyId }))[0]?.risk.value).toBe('300000');
  },
);

test('a DBS invoice that was put off stays one; what the list lacks is named', async () => {
  const { owner, companyId, pick } = await importing();
  const list = async (...lines: string[]) => ({
    ...(await pick('dbs', ['Banka Adı;Firma Adı;Vade Tarihi;Tutar;Para Birimi', ...lines])),
    productType: 'DBS' as const,
  });
  // The last invoice fell due on 14 January, a day before the list's own day, and is new all the
  // same; the preview points it out.
  const first = await list(
    'Ziraat;Yıldız;05.02.2026;900;TL',
    'Ziraat;Ay;06.02.2026;70;TL',
    'Ziraat;Ay;14.01.2026;30;TL',
  );
  expect((await owner.call('bankImport.dbsPreview', first)).warnings).toEqual([
    expect.stringMatching(/^1 yeni .*Ay 14\.01\.2026 30,00/),
  ]);
  await owner.call('bankImport.dbsApply', first);
  // Yıldız has the same amount a month later, so its record moves even though the name is now in
  // capitals. Ay's 71 doesn't equal the recorded 70 and comes in as another invoice.
  const next = await list('Ziraat;YILDIZ;05.03.2026;900;TL', 'Ziraat;Ay;01.03.2026;71;TL');
  // The missing invoices get separate warnings: one that isn't due yet, and one whose due date has
  // passed.
  expect((await owner.call('bankImport.dbsPreview', next)).warnings).toEqual([
    expect.stringMatching(/açık görünmeyen 1 .*Ay 06\.02\.2026 70,00/),
    expect.stringMatching(/geçen 1 fatura listede yok.*Ay 14\.01\.2026 30,00/),
  ]);
  expect(await owner.call('bankImport.dbsApply', next)).toMatchObject({ added: 1, updated: 1 });
  const dues = (await owner.call('products.list', { companyId })).map(({ maturityDate }) => maturityDate);
  // Four records remain, as the two missing invoices aren't closed and Yıldız wasn't doubled.
  expect(dues).toEqual(['2026-01-14', '2026-02-06', '2026-03-01', '2026-03-05']);
});

test('what another bank still has open is named when the list doesn’t hold that bank', async () => {
  const { owner, pick } = await importing();
  await owner.call('banks.create', { name: 'Akbank', shortName: 'Akbank' });
  // The currency comes from “(TL)” in the title, since the columns don't give one.
  const list = async (line: string) => ({
    ...(await pick('dbs', ['DBS Listesi (TL)', 'Banka;Ana Firma;Vade;Tutar', line])),
    productType: 'DBS' as const,
  });
  await owner.call('bankImport.dbsApply', await list('Ziraat;Ay;06.02.2026;10.000'));
  const next = await list('Akbank;Deniz;07.02.2026;500');
  // A limit list with one bank says nothing of the others, whereas a DBS list does name their open
  // invoices, in a warning of its own.
  expect((await owner.call('bankImport.dbsPreview', next)).warnings).toEqual([
    expect.stringMatching(/hiç geçmeyen bankaların 1 .*Ay 06\.02\.2026 10\.000,00/),
  ]);
});

test('a DBS invoice is known by its number: what was paid of it leaves the rest, and another one stays beside it', async () => {
  const { owner, companyId, pick } = await importing();
  const load = async (...lines: string[]) =>
    owner.call('bankImport.dbsApply', {
      ...(await pick('dbs', ['Banka;Ana Firma;Fatura No;Vade;Fatura Tutarı;Kalan;Döviz', ...lines])),
      productType: 'DBS',
    });
  // The invoice amount stays at 50.000 in both loads; the remaining column is what must become the
  // debt.
  await load('Ziraat;Ay;F1;22.02.2026;50.000;30.000;TL', 'Ziraat;Ay;F2;22.02.2026;900;900;TL');
  // F3 has the bank, firm and amount of F2 and a later due date. Without the number it would look
  // like F2 put off by a month.
  await load('Ziraat;Ay;F1;22.02.2026;50.000;15.000;TL', 'Ziraat;Ay;F3;22.03.2026;900;900;TL');
  const left = (await owner.call('products.list', { companyId })).map(
    ({ contractNo, risk }) => `${contractNo} ${risk.value}`,
  );
  expect(left.sort()).toEqual(['F1 15000', 'F2 900', 'F3 900']);
});

test('a DBS invoice without a number stays one when a part of it was paid', async () => {
  const { owner, companyId, pick } = await importing();
  const load = async (...lines: string[]) =>
    owner.call('bankImport.dbsApply', {
      ...(await pick('dbs', ['Banka;Ana Firma;Vade;Kalan Tutar;Döviz', ...lines])),
      productType: 'DBS',
    });
  // Bank, firm and due date are the same for both invoices, so the amount alone separates them.
  await load('Ziraat;Ay;22.02.2026;50.000;TL', 'Ziraat;Ay;22.02.2026;900;TL');
  // The 900 line finds its exact record first in effect, and the 35.000 is then the rest of the
  // 50.000 rather than a third invoice.
  await load('Ziraat;Ay;22.02.2026;35.000;TL', 'Ziraat;Ay;22.02.2026;900;TL');
  const left = (await owner.call('products.list', { companyId })).map(({ risk }) => risk.value);
  expect(left.sort()).toEqual(['35000', '900']);
});

test('a list in thousands of lira is read in whole lira', async () => {
  const { owner, pick } = await importing();
  // The note speaks of thousands of TL, so 70 becomes 70.000 lira while the 70 dollars stay as
  // written.
  const rows = [
    'Tutarlar bin TL’dir',
    'Banka Adı;Firma Adı;Vade Tarihi;Tutar;Para Birimi',
    'Ziraat;Ay;06.02.2026;70;TL',
    'Ziraat;Ay;06.02.2026;70;USD',
  ];
  const { totals } = await owner.call('bankImport.dbsPreview', await pick('dbs', rows));
  expect(totals.map(({ amountMinor }) => amountMinor)).toEqual([70_000_00, 70_00]);
});

test('a letter of credit for an export, or one that the list calls paid or cancelled, is no debt', async () => {
  const { owner, companyId, pick } = await importing();
  // “Ödenmedi” means unpaid and must not be taken for “Ödendi”, which here also carries a date. Of
  // the four letters, LC1 alone is still owed.
  const input = await pick('akreditif', [
    'Akreditif No;Akreditif Türü;Banka;Vade;Tutar;Döviz;Durum',
    'LC1;İthalat;Ziraat;02.03.2026;40.000;EUR;Ödenmedi',
    'LC2;İHRACAT;Ziraat;10.02.2026;125.000;EUR;Açık',
    'LC3;İthalat;Ziraat;10.02.2026;9.000;EUR;İptal edildi',
    'LC4;İthalat;Ziraat;10.02.2026;8.000;EUR;Ödendi (12.01.2026)',
  ]);
  expect((await owner.call('bankImport.lcPreview', input)).warnings).toEqual([
    expect.stringMatching(/ihracat akreditifi yüklenmedi: LC2/),
    expect.stringMatching(/2 satır yüklenmedi.*: LC3, LC4/),
  ]);
  await owner.call('bankImport.lcApply', input);
  expect(await owner.call('products.list', { companyId })).toMatchObject([{ contractNo: 'LC1' }]);
});

test('a plan file replaces the plan once its unreadable instalment is left out', async () => {
  const { owner, installment, pick } = await importing();
  // The count and currency stand in cells above the headings. The instalments are out of order,
  // row 5 has no readable date, and 90 + 20 isn't the stated 110,25, which brings neither a note
  // nor an error.
  const file = await pick('plan', [
    'Taksit Sayısı: 3;;Para Birimi;;Euro',
    'Taksit No;Vade Tarihi;Anapara;Faiz Tutarı;Taksit Tutarı;Durum',
    '2;15.03.2026;90;20;110,25;',
    '1;15.02.2026;80;40;120;Ödendi',
    '3;belirsiz;1;1;2;',
    'Toplam;;171;61;232,25;',
  ]);
  const input = { ...file, productId: installment('2026-02-01', 5_00).productId, productVersion: 1 };
  // Three instalments are announced and two can be read. The euro stated above the table gives a
  // note but doesn't block the plan.
  expect((await owner.call('bankImport.planPreview', input)).notes).toEqual([
    expect.stringContaining('3 yazıyor; okunan geçerli satır sayısı 2'),
    'Dosyadaki para birimi EUR; ürünün para birimi TRY.',
  ]);
  await expect(owner.call('bankImport.planApply', input)).rejects.toThrow('5. satır: vade okunamadı.');
  // Without row 5 the plan is stored by due date: instalment 1 is paid in full because of
  // “Ödendi”, and the product's maturity becomes the last due date.
  expect(await owner.call('bankImport.planApply', { ...input, excludedRows: [5] })).toMatchObject({
    product: { maturityDate: '2026-03-15' },
    installments: [
      { totalMinor: 120_00, paidMinor: 120_00 },
      { totalMinor: 110_25, paidMinor: 0 },
    ],
  });
});

test('a plan or limit list of another client of the office says whose it is', async () => {
  const { owner, installment, pick } = await importing();
  await owner.call('companies.create', { code: 'CIN', name: 'Çınar Mobilya Ltd. Şti.' });
  const { productId } = installment('2026-02-01', 5_00);
  // The title is in Turkish capitals, so matching it with the stored name has to handle İ and ı.
  const title = 'Müşteri: ÇINAR MOBİLYA LTD. ŞTİ.';
  const plan = await pick('plan', [title, 'Taksit No;Vade Tarihi;Taksit Tutarı', '1;15.02.2026;120']);
  const limits = await pick('limit', [title, 'Banka;Döviz;Nakit Limit', 'Ziraat;TL;1000']);
  const told = expect.stringContaining('bu Çınar Mobilya Ltd. Şti. şirketi');
  expect((await owner.call('bankImport.planPreview', { ...plan, productId })).notes).toEqual([told]);
  expect((await owner.call('bankImport.limitPreview', limits)).warnings).toEqual([told]);
});

test('a plan in euros is refused for a loan in lira', async () => {
  const { owner, installment, pick } = await importing();
  // The currency is in the heading of the amount column itself, which blocks the plan, unlike a
  // currency stated elsewhere in the sheet.
  const file = await pick('plan', ['Taksit No;Vade Tarihi;Taksit Tutarı (EUR)', '1;15.02.2026;120']);
  const input = { ...file, productId: installment('2026-02-01', 5_00).productId, productVersion: 1 };
  await expect(owner.call('bankImport.planApply', input)).rejects.toThrow('ürünün para birimi TRY');
});

test.each([
  ['a column', ['Banka;Rapor tarihi;Nakit Limit', 'Ziraat;20.11.2025;1.000']],
  ['a title', ['RAPOR TARİHİ: 20.11.2025', 'Banka;Nakit Limit', 'Ziraat;1.000']],
])('%s tells that a limit list is of another day than it is saved for', async (_, list) => {
  const { owner, pick } = await importing();
  const input = { ...(await pick('limit', list)), defaultCurrency: 'TRY' };
  // Previews the same token for different days, which works because a preview doesn't use it up.
  const warningsOn = async (day: string) =>
    (await owner.call('bankImport.limitPreview', { ...input, asOf: day })).warnings;
  expect(await warningsOn(asOf)).toEqual([expect.stringContaining('Ziraat (20.11.2025)')]);
  expect(await warningsOn('2025-11-20')).toEqual([]);
});
