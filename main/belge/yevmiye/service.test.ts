/*
 * Calls the journal's three endpoints as a signed-in owner against a small set of books and
 * compares whole answers. The fixture stores six lines, a matching trial balance and an import
 * row, and returns helpers that change or read that row between calls. Expected balances, ratios
 * and negative days all follow from those six lines, so a change to them shifts numbers in several
 * tests.
 */
import { expect, test } from 'vitest';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { companyProfile, journalImports, trialBalances } from '../../db/schema/index.ts';
import { insertJournalLines } from '../../db/stores/belge/journal-lines.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { KASA_MOTOR_SURUMU } from './checks.ts';

type Line = readonly [date: string, account: string, amountMinor: number, voucherNo: string];

/**
 * Debits are positive and each voucher sums to zero. Cash goes from 100 to -50 on 31 January and
 * to 30 on 3 February; the amounts are in hundredths, so 100_00 is 100.
 */
const LINES: readonly Line[] = [
  ['2025-01-01', '100.01', 100_00, '1'],
  ['2025-01-01', '500', -100_00, '1'],
  ['2025-01-31', '131.01', 150_00, '2'],
  ['2025-01-31', '100.01', -150_00, '2'],
  ['2025-02-03', '100.01', 80_00, '3'],
  ['2025-02-03', '600', -80_00, '3'],
];

/** A journal of six lines and the trial balance that was derived from it. */
async function journal(rule: object = {}, options: Parameters<typeof testCore>[0] = {}) {
  const core = await testCore(options);
  const owner = await core.signedIn('sahip');
  const books = testBooks(core.database);
  const period = books.period(books.company('ADA').id, 2025);
  const mizan = books.mizan(period);
  // The row for 100 repeats its sub-account 100.01, so only main accounts may be added up: debits
  // 180 + 150 and credits 150 + 100 + 80 both give 330. Account 131.01 has no row of its own, on
  // which the test of names relies.
  const balances = [
    ['100', 180_00, 150_00],
    ['100.01', 180_00, 150_00],
    ['131', 150_00, 0],
    ['500', 0, 100_00],
    ['600', 0, 80_00],
  ] as const;
  // The balance is passed signed, debit less credit: 30 for account 100, -80 for 600.
  for (const [code, debitTotalMinor, creditTotalMinor] of balances)
    books.lines(mizan.id, [[code, debitTotalMinor - creditTotalMinor]], {
      debitTotalMinor,
      creditTotalMinor,
    });
  // The count of 1234 is independent of the six lines stored below. It shows which answers come
  // from the import row, like the message, and which from summing the lines.
  const { id } = books.journalImport(period, 1, {
    trialBalanceId: mizan.id,
    lineCount: 1234,
    voucherCount: 3,
    ruleJson: JSON.stringify(rule),
  });
  // The sign decides the side: -150_00 becomes a debit of 0 and a credit of 150_00.
  const lines = LINES.map(([txDate, accountCode, amount, voucherNo], index) => ({
    rowNo: index + 1,
    txDate,
    voucherNo,
    accountCode,
    mainCode: accountCode.slice(0, 3),
    debitMinor: Math.max(amount, 0),
    creditMinor: Math.max(-amount, 0),
    lineClass: 'normal' as const,
    inTrialBalance: true,
  }));
  insertJournalLines(books.db, id, lines);
  // Looks up the row's current version at each call, so that a test can save several times in a
  // row without carrying the version along.
  const keep = (values: Partial<typeof journalImports.$inferInsert>) => {
    const version = findById(books, journalImports, id)?.version ?? 0;
    saveWithHistory(journalImports, { id, version, ...values }, books.repo);
  };
  // Read afresh at each call, since the sums are stored only once an endpoint has needed them.
  const kept = () => findById(books, journalImports, id)?.sumsJson;
  return { books, owner, place: { companyId: period.companyId, periodId: period.id }, keep, kept };
}

// The other year has a period but no import. The page asked for is echoed even though there is
// nothing on it.
test('a period without a journal is told so and has no lines', async () => {
  const { books, owner, place } = await journal();
  const other = { ...place, periodId: books.period(place.companyId, 2024).id };
  expect(await owner.call('yevmiye.ozet', other)).toMatchObject({ durum: 'yok', kayit: null, kasa: null });
  expect(await owner.call('yevmiye.hesaplar', other)).toEqual({ hesaplar: [] });
  expect(await owner.call('yevmiye.satirlar', { ...other, sayfa: 3, boyut: 50 })).toEqual({
    toplam: 0,
    sayfa: 3,
    boyut: 50,
    borcMinor: 0,
    alacakMinor: 0,
    satirlar: [],
  });
});

test('the cash account is walked day by day and the journal compared with the trial balance', async () => {
  // A file's journal is summed by a thread, and only once.
  const { owner, place, kept } = await journal({}, { onDisk: true });
  const { mesaj, kayit, tutarlilik, kasa } = await owner.call('yevmiye.ozet', place);
  expect(mesaj).toBe('1.234 yevmiye satırı saklı (3 fiş).');
  expect(kayit?.kaynakAdi).toBe('Zirve');
  expect(tutarlilik).toMatchObject({ durum: 'tutarli', borcFarki: { value: '0' }, uyarilar: [] });
  // The balance of -50 is carried over days without lines, so 31 January and 1 and 2 February make
  // three negative days, two of them in February. The year ends at 30, which equals 180 less 150
  // in the trial balance. The ratio is 30 of assets of 180, that is cash 30 and partners 150.
  expect(kasa).toMatchObject({
    uygulanabilir: true,
    kasaSatirSayisi: { value: '3' },
    enDusukBakiye: { value: '-50' },
    enDusukBakiyeTarihi: '2025-01-31',
    enYuksekBakiyeTarihi: '2025-01-01',
    yilSonuBakiyesi: { value: '30' },
    yevmiyeMizanFarki: { value: '0' },
    aktifOrani: { value: '0.166667' },
    kasaIleOrtakFisTutari: { value: '150' },
    eksiBakiyeGunSayisi: { value: '3' },
    eksiGunler: [{ tarih: '2025-01-31', bakiye: '-50' }, { tarih: '2025-02-01' }, { tarih: '2025-02-02' }],
    aylar: [
      { ay: '2025-01', borc: '100', alacak: '150', aySonuBakiye: '-50', enDusukBakiye: '-50' },
      { ay: '2025-02', aySonuBakiye: '30', eksiGunSayisi: 2 },
    ],
  });
  expect(kasa?.bulgular.map(({ kod }) => kod)).toEqual([
    'KASA_EKSI_BAKIYE',
    'KASA_YUKSEK_BAKIYE',
    'KASA_ORTAK_ODEMESI',
  ]);
  // The call has left its sums on the import row. They count the six stored lines, not the 1234
  // that the row states.
  expect(JSON.parse(kept() ?? '')).toMatchObject({ totals: { lines: 6 }, cashToPartners: { lines: 1 } });
});

// The rule leaves out the openings, counts 12 unreadable rows and says that reading was cut short.
// Exactly two warnings are expected, so the missing source count adds none.
test('without opening lines no cash balance is told; what was not read is', async () => {
  const { owner, place, keep } = await journal({ openingRule: 'haric', gecersizSatir: 12, kesildi: true });
  const { tutarlilik, kasa } = await owner.call('yevmiye.ozet', place);
  expect(tutarlilik?.uyarilar).toEqual([
    expect.stringMatching(/^12 fiş satırının/),
    expect.stringMatching(/yarıda kesildi/),
  ]);
  // Balances are withheld and carry the reason as their note, while the count of cash lines
  // remains.
  expect(kasa).toMatchObject({
    uygulanabilir: false,
    kasaSatirSayisi: { value: '3' },
    enDusukBakiye: { value: null, status: 'eksik', note: kasa?.neden },
  });

  // With no trial balance to set against the journal, the difference is null and not zero, and the
  // status says that nothing could be checked.
  keep({ trialBalanceId: null });
  expect((await owner.call('yevmiye.ozet', place)).tutarlilik).toMatchObject({
    durum: 'denetlenemedi',
    borcFarki: { value: null },
  });
});

test('books without an opening tell no cash balance, unless the company began with them', async () => {
  const { books, owner, place } = await journal();
  const sourceInfoJson = JSON.stringify({ held: { opening: null } });
  // There is no where clause; the fixture makes a single trial balance, so this one is meant.
  books.db.update(trialBalances).set({ sourceInfoJson }).run();
  const kasa = async () => (await owner.call('yevmiye.ozet', place)).kasa;
  expect(await kasa()).toMatchObject({
    uygulanabilir: false,
    kasaSatirSayisi: { value: '3' },
    enDusukBakiye: { value: null },
    bulgular: [],
  });
  // Only the founding date changes between the two calls. That the answer turns proves that the
  // missing opening is judged at each reading and not kept with the analysis.
  saveWithHistory(companyProfile, { companyId: place.companyId, foundedOn: '2025-01-01' }, books.repo);
  expect((await kasa())?.uygulanabilir).toBe(true);
});

test('kept results are shown as long as both can be read', async () => {
  const { owner, place, keep } = await journal();
  const { tutarlilik, kasa } = await owner.call('yevmiye.ozet', place);
  // The computed warnings are empty, so this marker tells a kept record from one computed anew.
  const checkJson = JSON.stringify({ ...tutarlilik, uyarilar: ['saklı'] });
  const warnings = async () => (await owner.call('yevmiye.ozet', place)).tutarlilik?.uyarilar;
  keep({ checkJson, kasaJson: JSON.stringify({ ...kasa, motorSurumu: KASA_MOTOR_SURUMU }) });
  expect(await warnings()).toEqual(['saklı']);
  // The consistency record is still readable, yet its marker disappears: a cash record of another
  // version discards both. Unreadable JSON below does the same.
  keep({ kasaJson: JSON.stringify({ ...kasa, motorSurumu: '0' }) });
  expect(await warnings()).toEqual([]);
  keep({ kasaJson: '{' });
  expect(await warnings()).toEqual([]);
});

test('lines carry their running balance and the name of their account or its main account', async () => {
  const { owner, place } = await journal();
  // Page 2 of size 2 skips two of the three cash lines and leaves row 5. Its running balance
  // counts the skipped ones, 100 - 150 + 80 = 30, and the totals cover all three lines.
  const ask = { ...place, hesap: '100', sayfa: 2, boyut: 2 };
  const page = await owner.call('yevmiye.satirlar', ask);
  expect(page).toMatchObject({ toplam: 3, borcMinor: 180_00, alacakMinor: 150_00 });
  expect(page.satirlar).toMatchObject([{ sira: 5, hesapAdi: 'Hesap 100.01', bakiyeMinor: 30_00 }]);
  expect(await owner.call('yevmiye.satirlar', { ...ask, sayfa: 9 })).toMatchObject({
    toplam: 3,
    satirlar: [],
  });
  // The first three spellings are stored as 131.01, the last as 131, and all find the same line.
  // It is named after 131 because the sub-account has no name in the trial balance.
  for (const hesap of ['131.01', '131 01', '131-01', '131.']) {
    const partner = await owner.call('yevmiye.satirlar', { ...ask, hesap, sayfa: 1 });
    expect(partner.satirlar).toMatchObject([{ hesapAdi: 'Hesap 131' }]);
  }
  // An underscore is no separator and must match only itself. As a wildcard of SQL's LIKE it would
  // find 131.01.
  expect((await owner.call('yevmiye.satirlar', { ...ask, hesap: '131_01' })).toplam).toBe(0);
  expect((await owner.call('yevmiye.hesaplar', place)).hesaplar[0]).toEqual({
    kod: '100',
    ad: 'Hesap 100',
    satir: 3,
    borcMinor: 180_00,
    alacakMinor: 150_00,
  });
});
