/*
 * Drives the import of lists into a book from end to end, through the same calls that a client
 * makes. A list is written into a test folder, queued as the next pick of the file dialog, opened
 * by defter.dosyaSec, previewed by defter.onizle and stored by defter.iceAktar. What opening
 * suggests is spread into the input of the later calls, and a test overrides its kind, mapping or
 * consent where it needs to. An import uses up the token of its list, so a list that comes again
 * is picked anew. The tests mostly import a first list, change or cancel something, and then check
 * what the preview of a second list warns of, asks about or leaves out.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { pdfFile, type SampleRows, workbookFile } from '#workers/parse/testing/sample-files.ts';
import { knowingLists } from '../../../testing/test-book-lists.ts';
import { testCore, testFolder } from '../../../testing/test-core.ts';

/**
 * The title takes the first row, so the headings stand at index 1 and the data begin in the
 * sheet's third row. One amount is the text “1.000,00” and the others are numbers, so both ways of
 * writing one are read. The last row lies in 2024, outside the period of 2025 that the scene
 * opens, and has to be skipped.
 */
const LIST: SampleRows = [
  ['Gelir listesi'],
  ['Tarih', 'Belge No', 'Kayıt Türü', 'Tutar', 'KDV Oranı (%)'],
  ['05.01.2025', 'A1', 'Satış', '1.000,00', 20],
  ['06.01.2025', 'A2', 'Gider', 50, 1],
  ['06.01.2024', 'A3', 'Gider', 50, 1],
];

/**
 * Builds a core with one signed-in owner, one company and its period of 2025, and hands out the
 * two helpers that the tests work with. Nothing is shared between two scenes, so a test that needs
 * the same lists in another order calls this again instead of emptying a book.
 */
async function scene(
  bookType: 'isletme' | 'serbest_meslek' = 'isletme',
  companyType: 'SAHIS' | 'DERNEK' | 'APARTMAN' = 'SAHIS',
) {
  const core = await testCore();
  // Through this wrapped client the tests read the doubts of a preview as plain texts, as in
  // doubts.join(). A client taken straight from core.signedIn gives them as objects with a text
  // and the rows they are about. Tests that need those rows, or the questions about how a list is
  // read, sign the same user in a second time for it.
  const owner = knowingLists(await core.signedIn('sahip'));
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    companyType,
    bookType,
  });
  // The result carries the company beside the period, so that it can be spread into the input of
  // another call as it is or be given to pick as the place to import into.
  const periodOf = async (year: number) => {
    const { id } = await owner.call('periods.create', { companyId, year, interimMonths: 12 });
    return { companyId, periodId: id };
  };
  const place = await periodOf(2025);
  const folder = testFolder();
  // Opens a file as a user would and returns the input for the preview and the import. Without a
  // third argument, or with undefined for it, the list goes into the book of 2025. Content may be
  // bytes, so a workbook or a file of the wrong type can be picked, too.
  async function pick(name: string, content: Uint8Array | string, into = place) {
    const path = join(folder, name);
    writeFileSync(path, content);
    // The opening call gets no path: it takes the next one queued in the shell, so the push has to
    // come before it. A file of the same name overwrites the earlier one in the folder, which is
    // how a test gives a newer edition of a list under its old name.
    core.shell.picks.push([path]);
    const picked = await owner.call('defter.dosyaSec', into);
    // A list that doesn't open ends the test here with its status, and one without a heading row
    // ends it two lines on, rather than later with an input that lacks its sheet and mapping.
    if (picked.status !== 'ok') throw new Error(picked.status);
    const { token, suggestion } = picked;
    if (!suggestion) throw new Error('Başlık satırı bulunamadı.');
    // The suggestion is spread last and brings the sheet, the heading row and the mapping, and in
    // some months a kind as well. A test that writes its own defaultKind after this input
    // overrides the suggested one, and one that writes it before lets the suggestion win.
    return { picked, input: { ...into, token, ...suggestion } };
  }
  return { core, owner, place, periodOf, pick };
}

test('a list is recognised, previewed and imported once; repeated document numbers need consent', async () => {
  const { owner, place, pick } = await scene();
  const { picked, input } = await pick('liste.xlsx', workbookFile({ Boş: [], Liste: LIST }));
  // The empty first sheet is passed over, so the list is found on sheet 1. Sheets, heading row and
  // columns count from 0 here, while rowNo in a preview counts as the spreadsheet does: the row of
  // 2024 has index 4 and is reported as row 5.
  expect(picked.suggestion).toEqual({
    sheetIndex: 1,
    headerRow: 1,
    mapping: { date: 0, documentNo: 1, kind: 2, amount: 3, vatRate: 4 },
  });
  // Worked out from the rates: 1% of 50.00 is 0.50 and 20% of 1,000.00 is 200.00. The kind comes
  // from the list's own column, so no defaultKind is given. The skipped row adds to neither total
  // and is told with its reason.
  expect(await owner.call('defter.onizle', input)).toMatchObject({
    mappingErrors: [],
    entryCount: 2,
    totals: [
      { kind: 'gider', count: 1, amount: '50.00', vat: '0.50' },
      { kind: 'emtia_satis', count: 1, amount: '1000.00', vat: '200.00' },
    ],
    skipped: [{ rowNo: 5, reason: 'Tarih mali dönemin dışında.' }],
  });
  expect(await owner.call('defter.iceAktar', input)).toEqual({ created: 2, skipped: 1 });
  // Amounts in the book are in hundredths, and the tests set the last two digits apart to keep
  // them readable: 200_00 is 200.00, while the plain 50 of the second entry is 0.50. The source
  // names the file and the row as a person would count it.
  expect(await owner.call('defter.kayitlar', place)).toMatchObject([
    { kind: 'emtia_satis', vatMinor: 200_00, source: 'dbs_excel', sourceRef: 'liste.xlsx, satır 3' },
    { kind: 'gider', vatRate: '0.010000', vatMinor: 50 },
  ]);
  // The first import has used up this token, so sending the same input again finds no list. The
  // later tests therefore pick a file anew for each import, and a preview alone doesn't use the
  // token up.
  await expect(owner.call('defter.iceAktar', input)).rejects.toMatchObject({ code: 'BULUNAMADI' });

  // Both rows bear the number that the book already has, once in small letters, so upper and lower
  // case make no difference here. The import is refused until consent is given. With
  // acceptDuplicates the two rows come in whole, which is why 2 are created and none is skipped.
  const again = await pick(
    'liste.csv',
    'Tarih;Belge No;Kayıt Türü;Tutar\n07.01.2025;a1;Satış;5\n07.01.2025;A1;Satış;5',
  );
  await expect(owner.call('defter.iceAktar', again.input)).rejects.toMatchObject({
    details: { requiresConfirmation: true },
  });
  const accepted = { ...again.input, acceptDuplicates: true };
  expect(await owner.call('defter.iceAktar', accepted)).toEqual({ created: 2, skipped: 0 });
});

test('card receipts that the till has told are left out of a bank’s list, which is read with them', async () => {
  const { core, owner, place, pick } = await scene();
  // The same person, but without the wrapper: this test needs the row numbers of a doubt and the
  // wording of the questions about columns. The owner's client still loads the till's lists and
  // reads the book at the end.
  const user = await core.signedIn('sahip');
  const bank = (month: string) =>
    `Tarih;Açıklama;Tutar;Bakiye
05.${month}.2025;POS SATIŞ 1234;900;5900
06.${month}.2025;GİDEN EFT UN;-400;5500
07.${month}.2025;POS SATIŞ 1234;800;6300
08.${month}.2025;GELEN FAST OYA KİRA;300;6600`;
  const months = [];
  // In each month the till tells 1,000 with 100 of VAT and 900 with 90, so 1,100 and 990 with
  // their VAT. The bank got 900 and 800 by card on the same days, 1,700 together. Counting both
  // lists would count these sales twice, so only the 300 that came otherwise remains as income
  // beside the 400 that went out.
  for (const month of ['01', '02']) {
    const till = `Tarih;Z No;Satış;KDV\n05.${month}.2025;1${month};1000;100\n07.${month}.2025;2${month};900;90`;
    const sold = (await pick('kasa.csv', till)).input;
    await owner.call('defter.iceAktar', { ...sold, defaultKind: 'emtia_satis' });
    const { input } = await pick('banka.csv', bank(month));
    const { doubts } = await user.call('defter.onizle', input);
    // In January the question names rows 2 and 4, the two card receipts, as the heading is row 1.
    // In February the question doesn't come, so this falls back to an empty list. The preview
    // below still leaves out the same 1,700, since the answer of January is applied by itself.
    const leftOut = doubts.find(({ text }) => text.includes('ödemesi olabilir'))?.rows ?? [];
    const rest = await user.call('defter.onizle', { ...input, leftOut });
    months.push({ asked: doubts.map(({ text }) => text.slice(0, 20)), leftOut });
    expect(rest).toMatchObject({
      uncounted: 'almadığınız 2 gelir 1.700,00 ₺',
      totals: [
        { kind: 'gelir', amount: '300.00' },
        { kind: 'gider', amount: '400.00' },
      ],
    });
    expect(rest.doubts.map(({ text }) => text).join()).not.toContain('POS SATIŞ');
    await user.call('defter.iceAktar', { ...input, leftOut, acceptDoubts: true });
  }
  // The till tells them again: what was answered once isn't asked anew.
  expect(months).toMatchObject([{ leftOut: ['2', '4'] }, { leftOut: [] }]);
  // How the list is read was confirmed, also of what was left out.
  expect(months[1]?.asked.filter((text) => /^Bu (?:sütun|liste)/.test(text))).toEqual([]);
  // Each month leaves four entries: two days of the till, the payment that went out and the one
  // receipt that wasn't by card. Two months make eight. Ten or more would mean that card receipts
  // had been counted beside the sales.
  expect(await owner.call('defter.kayitlar', place)).toHaveLength(8);
});

test('a month’s totals that come again with other amounts are those of the book', async () => {
  const { owner, pick } = await scene();
  const first = await pick('aylar.csv', 'Ay;Satış;Kira\nOcak;900;200');
  expect(await owner.call('defter.iceAktar', first.input)).toEqual({ created: 2, skipped: 0 });
  // January comes again with a sale of 1,200 in place of 900, a rent of 250 in place of 200 and a
  // new column. The two changed amounts are matched with the book's entries and told in a single
  // warning. What is new is January's electricity and February's sale and rent, so 3 are created
  // and 2 skipped.
  const { input } = await pick('aylar.csv', 'Ay;Satış;Kira;Elektrik\nOcak;1.200;250;50\nŞubat;800;200;');
  const { warnings } = await owner.call('defter.onizle', input);
  expect(warnings).toEqual([expect.stringContaining('defterde 900,00 ₺, dosyada 1.200,00 ₺')]);
  expect(await owner.call('defter.iceAktar', { ...input, onlyNew: true })).toEqual({
    created: 3,
    skipped: 2,
  });
});

test('the only old order of a marketplace’s list is asked about when its price has changed since', async () => {
  const { owner, pick } = await scene();
  const listOf = (...orders: string[]) =>
    [
      'Sipariş No;Sipariş Tarihi;Ürün Adı;Satış Tutarı;İndirim Tutarı;KDV Oranı;Komisyon Tutarı',
      ...orders,
    ].join('\n');
  const first = await pick('ocak.csv', listOf('801;09.01.2025;Kupa;600;0;20;90'));
  await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
  // The list of February holds one old order beside a new one. The old order's price falls from
  // 600 to 540 by its discount, and its commission from 90 to 81. Under its own number 801 it is
  // asked about as a correction. Under 802, with the same day and figures, it is another order.
  const doubtsOf = async (...orders: string[]) => {
    const { input } = await pick('subat.csv', listOf(...orders, '901;09.02.2025;Kupa;600;0;20;90'));
    return (await owner.call('defter.onizle', input)).doubts.join();
  };
  expect(await doubtsOf('801;09.01.2025;Kupa;600;60;20;81')).toContain('düzeltilmişi görünüyor');
  expect(await doubtsOf('802;09.01.2025;Kupa;600;60;20;81')).not.toContain('düzeltilmişi görünüyor');
});

test.each([
  ['120', 0],
  ['130', 1],
])(
  'beside a sale of 100 with its VAT of 20 in the book, a list’s %s warns %i times',
  async (amount, times) => {
    const { owner, place, pick } = await scene();
    const sale = {
      entryDate: '2025-01-28',
      documentNo: 'B1',
      documentType: 'fatura',
      kind: 'gelir',
    } as const;
    // The entry in the book parts 120 into 100 and a VAT of 20. A list that tells 120 in one sum,
    // without VAT, agrees with it: changedAmounts compares the list's 120 with 100 + 20 − 0 and
    // takes it for parted. 130 fits neither 100 nor 120, so it is warned of once.
    const amounts = { amountMinor: 100_00, vatRate: '0.2', vatMinor: 20_00, withholdingMinor: 0 };
    const rows = [{ ...sale, ...amounts, description: 'Hasılat', collected: true }];
    await owner.call('defter.kayitEkle', { ...place, rows });
    const { input } = await pick(
      'liste.csv',
      `Tarih;Belge No;Kayıt Türü;Tutar\n28.01.2025;B1;Gelir;${amount}`,
    );
    const { warnings } = await owner.call('defter.onizle', input);
    expect(warnings.filter((warning) => warning.includes('defterdekinden farklı'))).toHaveLength(times);
  },
);

// The net amount stays 1,000 and the day stays the same in the three cases, so the comparison of
// amounts and of months in changedAmounts finds nothing and the taxes decide. The differences of
// 200, 100 and 200 lie well above the rounding of 1.00 that it lets pass. The book has these
// entries from a list, so withheld tax and VAT are both compared.
test.each([
  ['Tutar', '1000', 'Tutar;KDV', '1000;200', 'KDV’si defterde 0,00 ₺, dosyada 200,00 ₺'],
  ['Tutar;KDV', '1000;100', 'Tutar;KDV', '1000;200', 'KDV’si defterde 100,00 ₺, dosyada 200,00 ₺'],
  ['Brüt;Stopaj', '1000;', 'Brüt;Stopaj', '1000;200', 'stopajı defterde 0,00 ₺, dosyada 200,00 ₺'],
])(
  'a list without numbers tells that only its tax is new: “%s” %s, then “%s” %s',
  async (before, stored, since, corrected, told) => {
    const { owner, pick } = await scene();
    const listOf = (headings: string, row: string) =>
      `Tarih;Açıklama;${headings}\n05.01.2025;Danışmanlık;${row}`;
    const first = (await pick('gider.csv', listOf(before, stored))).input;
    await owner.call('defter.iceAktar', { ...first, defaultKind: 'gider', acceptDoubts: true });
    const { input } = await pick('gider.csv', listOf(since, corrected));
    const { warnings } = await owner.call('defter.onizle', { ...input, defaultKind: 'gider' });
    expect(warnings).toEqual([expect.stringContaining(told)]);
  },
);

// The book has a cancelled entry of 100 and an active one of 110. A list that still says 100 tells
// what was cancelled, so the book counts as the newer and nothing is warned. With 105 the number
// B1 still ties the row to the entry of 110 and it is warned of. Without a number nothing ties
// them, so the row is new and only A1 is skipped.
test.each([
  ['B1', '100', { skipped: 2, warned: false }],
  ['', '100', { skipped: 2, warned: false }],
  ['B1', '105', { skipped: 2, warned: true }],
  ['', '105', { skipped: 1, warned: false }],
])(
  'a cost “%s” of 100 that was cancelled and written as 110 comes again with %s',
  async (documentNo, amount, expected) => {
    const { owner, place, pick } = await scene();
    const listOf = (told: string) =>
      `Tarih;Belge No;Kayıt Türü;Açıklama;Tutar\n05.01.2025;A1;Gider;Elektrik;50\n28.01.2025;${documentNo};Gider;Personel maaşı;${told}`;
    const first = await pick('liste.csv', listOf('100'));
    await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
    const entry = (await owner.call('defter.kayitlar', place)).find(
      ({ amountMinor }) => amountMinor === 100_00,
    );
    // An entry that nobody has changed since its import is of version 1, and the call names the
    // version that it means to cancel. The lookup above goes by the amount, because in half of the
    // cases the entry has no document number.
    await owner.call('defter.kayitIptal', { id: entry?.id ?? '', version: 1, reason: 'Tutar yanlış' });
    const amounts = { amountMinor: 110_00, vatRate: '0', vatMinor: 0, withholdingMinor: 0 };
    const written = { entryDate: '2025-01-28', documentNo: documentNo || null, kind: 'gider' } as const;
    const rows = [
      {
        ...written,
        ...amounts,
        documentType: 'diger',
        description: 'Personel maaşı',
        collected: true,
      } as const,
    ];
    await owner.call('defter.kayitEkle', { ...place, rows });
    // The second list has one further row, A2, so that there is something to import with onlyNew.
    // Of its three rows, A1 is skipped in each case, A2 is created, and the middle row is what the
    // expected count depends on.
    const { input } = await pick('liste.csv', `${listOf(amount)}\n05.02.2025;A2;Gider;Elektrik;60`);
    const { warnings } = await owner.call('defter.onizle', input);
    const { skipped } = await owner.call('defter.iceAktar', { ...input, onlyNew: true, acceptDoubts: true });
    expect({ skipped, warned: warnings.join().includes('defterdekinden farklı') }).toEqual(expected);
  },
);

test('a net rent that was written anew with its withheld tax doesn’t come back with its list', async () => {
  const { owner, place, pick } = await scene();
  const list = 'Tarih;Açıklama;Gelir;Gider\n05.01.2025;Dükkan kirası (net);40.000;';
  const first = await pick('liste.csv', list);
  await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
  const [entry] = await owner.call('defter.kayitlar', place);
  await owner.call('defter.kayitIptal', { id: entry?.id ?? '', version: 1, reason: 'Brüt yazılacak' });
  const rent = { entryDate: '2025-01-05', kind: 'gelir', description: 'Dükkan kirası Ocak' } as const;
  // The gross rent is 50,000 with 10,000 withheld, which leaves the 40,000 that the list tells.
  // The list's January row is thereby known as the entry written by hand, although amount and
  // description differ. Row 3, the rent of February, has the same sum and still isn't among the
  // duplicates.
  const amounts = { amountMinor: 50_000_00, vatRate: '0', vatMinor: 0, withholdingMinor: 10_000_00 };
  const rows = [{ ...rent, ...amounts, documentType: 'diger', collected: true } as const];
  await owner.call('defter.kayitEkle', { ...place, rows });
  const { input } = await pick('liste.csv', `${list}\n05.02.2025;Dükkan kirası (net);40.000;`);
  expect(await owner.call('defter.onizle', input)).toMatchObject({
    doubts: [],
    duplicates: [{ rowNos: [2], existing: true }],
  });
});

test('a wage that was typed is no other once its list has it, and a rent may be none', async () => {
  const { owner, place, pick } = await scene();
  const cost = { kind: 'gider', documentType: 'diger', vatRate: '0', vatMinor: 0 } as const;
  const typed = (entryDate: string, description: string, amountMinor: number) => ({
    ...cost,
    entryDate,
    description,
    amountMinor,
    withholdingMinor: 0,
    collected: true,
  });
  // 28_075_50 is 28,075.50. The wage agrees with the list's in its amount to the last digit and
  // lies one day apart, so it is taken for the same entry. The rent is a round 200, two days apart
  // and in other words, which is enough for a question but not for leaving it out.
  const rows = [typed('2025-02-27', 'Şubat maaşı', 28_075_50), typed('2025-02-03', 'Şubat kirası', 200_00)];
  await owner.call('defter.kayitEkle', { ...place, rows });
  const list =
    'Tarih;Kayıt Türü;Açıklama;Tutar\n01.02.2025;Gider;Dükkan kirası;200\n28.02.2025;Gider;Personel maaşı;28.075,50';
  const { input } = await pick('liste.csv', list);
  const { doubts, duplicates } = await owner.call('defter.onizle', input);
  expect(doubts).toEqual([expect.stringContaining('(defterde 03.02.2025 Şubat kirası 200,00 ₺, dosyada')]);
  expect(duplicates).toMatchObject([{ rowNos: [3], existing: true }]);
  // With onlyNew the wage, a known duplicate, is skipped, while the rent comes in because the
  // question about it was accepted. Consent to doubts and the choice of what is new are separate,
  // so both are given.
  const taken = { ...input, onlyNew: true, acceptDoubts: true };
  expect(await owner.call('defter.iceAktar', taken)).toEqual({ created: 1, skipped: 1 });
});

test('parcels that were typed in one sum are named together, a depot’s rent beside the shop’s isn’t', async () => {
  const { owner, place, pick } = await scene();
  const cost = { kind: 'gider', documentType: 'diger', vatRate: '0', vatMinor: 0, collected: true } as const;
  // The sum typed at the end of the month is 1,380, which the list has in two parcels of 420 and
  // 960, so the question names both of them against one entry. The two rents of 12,000 also agree
  // in amount and day, but one is of a depot and the other of a shop, so they stay apart.
  const rows = [
    {
      ...cost,
      entryDate: '2025-01-31',
      description: 'Ocak kargoları',
      amountMinor: 1380_00,
      withholdingMinor: 0,
    },
    {
      ...cost,
      entryDate: '2025-01-01',
      description: 'Depo kirası',
      amountMinor: 12_000_00,
      withholdingMinor: 0,
    },
  ];
  await owner.call('defter.kayitEkle', { ...place, rows });
  const list =
    'Tarih;Kayıt Türü;Açıklama;Tutar\n01.01.2025;Gider;Dükkan kirası;12.000\n06.01.2025;Gider;Kargo;420\n15.01.2025;Gider;Kargo;960';
  const { doubts } = await owner.call('defter.onizle', (await pick('liste.csv', list)).input);
  expect(doubts).toEqual([
    expect.stringMatching(/^1 kayıt.* dosyada 06\.01\.2025 Kargo 420,00 ₺ \+ 15\.01\.2025 Kargo 960,00 ₺\)/),
  ]);
});

test('a rent that the book has from a list is asked about when it is typed in other words', async () => {
  const { owner, place, pick } = await scene();
  const list = 'Tarih;Kayıt Türü;Açıklama;Tutar\n01.02.2025;Gider;Dükkan kirası;19.000';
  await owner.call('defter.iceAktar', (await pick('liste.csv', list)).input);
  // The check works the other way round, too: the list came first and the entry is typed after it.
  // Amount and month agree, while day, words and document number differ, so adding it is refused
  // until it is confirmed. The message names the entry of the book that it may repeat.
  const rent = {
    entryDate: '2025-02-03',
    kind: 'gider',
    documentNo: 'D7',
    documentType: 'banka_dekontu',
    description: 'Şubat kirası',
    amountMinor: 19_000_00,
    vatRate: '0',
    vatMinor: 0,
    withholdingMinor: 0,
    collected: true,
  } as const;
  await expect(owner.call('defter.kayitEkle', { ...place, rows: [rent] })).rejects.toMatchObject({
    message: expect.stringMatching(
      /^Bu kayıtlar defterde var görünüyor .*\(defterde 01\.02\.2025 Dükkan kirası\)/,
    ),
    details: { requiresConfirmation: true },
  });
  // The same rent a month later is the next one and goes in without a question. Without this case
  // a check that went by the amount alone would pass unnoticed.
  const next = { ...rent, entryDate: '2025-03-03', description: 'Mart kirası' };
  expect((await owner.call('defter.kayitEkle', { ...place, rows: [next] })).created).toHaveLength(1);
});

test('who loads a payroll’s further column, as he was asked to, isn’t told to cancel the wages', async () => {
  const { owner, pick } = await scene();
  const list =
    'Tarih;Adı Soyadı;Brüt Ücret;SGK İşçi Payı;Net Ücret;SGK İşveren Payı;Teşvik\n31.10.2025;Ali Kaya;30.000;4.500;25.500;5.000;750';
  // The suggestion takes column 2, the gross wage. The employer's share in column 5 belongs to the
  // cost as well but stands in a column of its own, so the user loads the same file a second time
  // with that column as the amount.
  const wages = {
    ...(await pick('bordro.csv', list)).input,
    defaultKind: 'gider',
    acceptDoubts: true,
  } as const;
  expect(wages.mapping.amount).toBe(2);
  await owner.call('defter.iceAktar', wages);
  const { input } = await pick('bordro.csv', list);
  // The fresh input is spread after the first one, so its token and sheet replace those that the
  // first import has used up, while kind and consent stay. The mapping is set last to move the
  // amount from column 2 to column 5.
  const shares = { ...wages, ...input, mapping: { ...input.mapping, amount: 5 } };
  // The second load has the same worker and day as the wages in the book but another amount.
  // Compared as one document, it would look like a correction of 30,000 to 5,000 and ask the user
  // to cancel the wages. The column tells them apart, so it neither warns nor counts as a
  // duplicate.
  expect(await owner.call('defter.onizle', shares)).toMatchObject({ warnings: [], duplicates: [] });
  expect(await owner.call('defter.iceAktar', shares)).toEqual({ created: 1, skipped: 0 });
  const again = { ...shares, token: (await pick('bordro.csv', list)).input.token };
  // Loading that second column once more is a repetition, and the import is refused. The first two
  // loads of the file differ by their column, the last two by nothing but the token.
  await expect(owner.call('defter.iceAktar', again)).rejects.toThrow('defterde var');
});

test('who loads a payroll again for its severance has the wages’ tax but once', async () => {
  const { owner, place, pick } = await scene();
  const list =
    'Ekim 2025 Bordro\nAdı Soyadı;Brüt Ücret;Gelir Vergisi;Damga Vergisi;Net Ücret;Kıdem Tazminatı\nAli Er;50.000;4.500;150;37.850;90.000';
  const { input } = await pick('bordro.csv', list);
  // Column 5 is the severance of 90,000. The income tax of 4,500 and the stamp tax of 150 in the
  // same row were withheld from the wage in column 1, which isn't loaded here.
  const chosen = {
    ...input,
    defaultKind: 'gider',
    acceptDoubts: true,
    mapping: { ...input.mapping, amount: 5 },
  } as const;
  const { entries } = await owner.call('defter.onizle', chosen);
  expect(entries).toMatchObject([{ description: 'Kıdem Tazminatı', amountMinor: 90_000_00 }]);
  await owner.call('defter.iceAktar', chosen);
  const { summary } = await owner.call('defter.ozet', place);
  // The entry of the severance must not carry the taxes of the wage beside it. Otherwise they
  // would be counted here and once more when the wages are loaded, so the year's withheld tax on
  // expenses has to be zero at this point.
  expect(summary?.withholding.onExpenses.value).toBe('0');
});

test('a paper that is typed on one side of the year’s turn and listed on the other is asked about', async () => {
  const { core, owner, place, periodOf, pick } = await scene();
  core.setNow('2026-02-05');
  const next = await periodOf(2026);
  const type = (entryDate: string, description: string, amountMinor: number, documentNo?: string) => {
    const cost = { kind: 'gider', documentType: 'diger', vatRate: '0', vatMinor: 0 } as const;
    const row = { ...cost, entryDate, description, amountMinor, documentNo };
    // ISO dates sort as text, so the comparison with “2026” sends a day such as 2025-12-31 into
    // the old book and 2026-01-03 into the new one. The test types its entries by their day and
    // doesn't have to name the year's book.
    const into = entryDate < '2026' ? place : next;
    return owner.call('defter.kayitEkle', {
      ...into,
      rows: [{ ...row, withholdingMinor: 0, collected: true }],
    });
  };
  const heading = 'Tarih;Belge No;Kayıt Türü;Açıklama;Tutar';
  const old = `${heading}\n28.12.2025;;Gider;Elektrik;3.120,40\n05.12.2025;ABC2025000000041;Gider;Vitrin;4.000`;
  await owner.call('defter.iceAktar', (await pick('2025.csv', old)).input);
  // Two ways in which an entry of January can repeat one of December: the same odd amount of
  // 3,120.40 with a text that names December's electricity, and the same invoice number with
  // another day and description. In both cases the refusal names the day in the old year's book.
  await expect(type('2026-01-03', 'Aralık elektriği', 3120_40)).rejects.toThrow('defterde 28.12.2025');
  await expect(type('2026-01-25', 'Cam', 4000_00, 'ABC2025000000041')).rejects.toThrow('defterde 05.12.2025');
  await type('2025-12-31', 'Ocak kirası', 24_000_00);
  // One in each month: January's is the next.
  for (const day of ['2025-11-30', '2025-12-31']) await type(day, 'Depo kirası', 9000_00);
  // Two rents on the first of January. The 24,000 meet an entry of the day before whose text says
  // that it is January's, so they are asked about. The 9,000 of the depot were paid at the end of
  // November and of December, so January's is the next in the row and only one question remains.
  const list = `${heading}\n01.01.2026;;Gider;Dükkan kirası;24.000\n01.01.2026;;Gider;Depo kirası;9.000`;
  const { doubts } = await owner.call('defter.onizle', (await pick('2026.csv', list, next)).input);
  expect(doubts).toEqual([
    expect.stringMatching(/^1 kayıt, .*\(önceki yılın defterinde 31\.12\.2025 Ocak kirası/),
  ]);
});

/**
 * The receipt of 3,850 on 30 December is the total of the invoice J1 below: 3,500 and its VAT of
 * 350, dated 2 January. Money and paper thus fall on two sides of the year's turn.
 */
const BANK_OF_DECEMBER =
  'Tarih;Açıklama;Tutar;Bakiye\n29.12.2025;MARKET;-70;930\n30.12.2025;OYA AK;3850;4780';
const PAPERS_OF_JANUARY =
  'Belge No;Tarih;Müşteri;Tutar;KDV;Toplam\nJ1;02.01.2026;Oya Ak;3500;350;3850\nJ2;09.01.2026;Can Su;2600;260;2860';
/**
 * Here J1 itself is listed under December, with the same number and sums but another day than in
 * the list of January. Each of the two lists also has an invoice that the other lacks, so neither
 * is a mere copy.
 */
const PAPERS_OF_DECEMBER =
  'Belge No;Tarih;Müşteri;Tutar;KDV;Toplam\nJ1;30.12.2025;Oya Ak;3500;350;3850\nD2;09.12.2025;Can Su;2500;250;2750';

test.each([
  ['a trader', 'isletme', BANK_OF_DECEMBER, 'önceki yılınkiler için', 'önceki yılın kaydını'],
  ['a doctor', 'serbest_meslek', BANK_OF_DECEMBER, 'GVK md. 67', 'GVK md. 67'],
  ['one invoice in two lists', 'isletme', PAPERS_OF_DECEMBER, 'yılın defterinde', 'Aynı numaralı belge'],
] as const)(
  'what both sides of the year’s turn count is told to %s, whichever list comes first',
  async (_, bookType, december, asked, noted) => {
    // Both orders are played, each in a scene of its own, because the second list has to find what
    // the first has put into the other year's book. Afterwards the summaries of both years are
    // read, so the note has to stand on either side.
    for (const isNextFirst of [false, true]) {
      const { core, owner, place, periodOf, pick } = await scene(bookType);
      core.setNow('2026-02-05');
      const next = await periodOf(2026);
      const open = async (isNext: boolean) => {
        const list = isNext ? pick('ocak.csv', PAPERS_OF_JANUARY, next) : pick('aralık.csv', december);
        return { ...(await list).input, defaultKind: 'gelir', acceptDoubts: true } as const;
      };
      await owner.call('defter.iceAktar', await open(isNextFirst));
      const second = await open(!isNextFirst);
      const { doubts, skipped } = await owner.call('defter.onizle', second);
      // What a trader's invoice tells already is left out by itself.
      const isLeftOut = skipped.some(({ reason }) => reason.startsWith('OYA AK'));
      expect(isLeftOut || doubts.join().includes(asked)).toBe(true);
      await owner.call('defter.iceAktar', second);
      for (const year of [place, next]) {
        const { summary } = await owner.call('defter.ozet', year);
        expect(summary?.warnings.some((text) => text.includes(noted))).toBe(!isLeftOut);
      }
    }
  },
);

test('what was typed beside a list is named once: its rows may have it in a sum', async () => {
  const { core, owner, place, pick } = await scene();
  core.setNow('2026-02-01');
  // Both typed incomes are 4,120, so they differ only in their day, text and customer. The list's
  // one row of 9,000 is larger than either and may have such a sum in it. The warning is expected
  // for the entry without a customer; the one that names a customer of its own isn't among them.
  const typed = (day: string, description: string, counterparty: string | null = null) => ({
    entryDate: `2025-01-${day}`,
    kind: 'gelir' as const,
    documentType: 'diger' as const,
    counterparty,
    description,
    amountMinor: 4120_00,
    vatRate: '0',
    vatMinor: 0,
    withholdingMinor: 0,
    collected: true,
  });
  const add = (row: ReturnType<typeof typed>) => owner.call('defter.kayitEkle', { ...place, rows: [row] });
  await add(typed('10', 'Haftalık hasılat'));
  await add(typed('12', 'Düğün pastası', 'Veli Er'));
  const list = 'Tarih;Kayıt Türü;Cari;Açıklama;Tutar\n31.01.2025;Gelir;Ali Kaya;Z raporu;9.000';
  // The clock moves on between typing and importing, so that the entries have an order in time.
  // The first preview names the older entry. Once that import is done, the longer list says
  // nothing of it again. What is typed after the import, a day later, is new and is named by the
  // summary.
  core.setNow('2026-02-02');
  const first = await pick('liste.csv', list);
  // Builds the expected text from its start: one entry typed by hand, a sum of 4,120.00, then the
  // day and description. The dots and brackets are escaped twice, as the pattern is put together
  // from a string.
  const named = (what: string) =>
    expect.stringMatching(new RegExp(`^Elle girilen 1 kayıt .*\\(toplam 4\\.120,00 ₺\\): ${what}`));
  expect((await owner.call('defter.onizle', first.input)).warnings).toEqual([named('10.01.2025 Haftalık')]);
  await owner.call('defter.iceAktar', first.input);
  const again = await pick('liste.csv', `${list}\n03.02.2025;Gelir;Ali Kaya;Z raporu;8.000`);
  expect((await owner.call('defter.onizle', again.input)).warnings).toEqual([]);
  core.setNow('2026-02-03');
  await add(typed('24', 'POS'));
  const { summary } = await owner.call('defter.ozet', place);
  expect(summary?.warnings).toContainEqual(named('24.01.2025 POS'));
});

test('what came by card is in the till’s report, the old cardboard that a shop sold isn’t', async () => {
  const { owner, place, pick } = await scene();
  const { input } = await pick(
    'z.csv',
    'Tarih;Kayıt Türü;Cari;Açıklama;Tutar;KDV\n31.01.2025;Gelir;Müşteriler;Z raporu;9.000;1.800',
  );
  await owner.call('defter.iceAktar', input);
  // The two descriptions share their first letters, and the amounts of 700 and 701 keep them from
  // being taken for the same sale. Both are smaller than the till's 9,000, so what decides between
  // them is the word alone.
  const rows = ['Kartla ödenen', 'Karton satışı'].map((description, index) => ({
    entryDate: '2025-01-24',
    kind: 'gelir' as const,
    documentType: 'diger' as const,
    counterparty: null,
    description,
    amountMinor: (700 + index) * 100,
    vatRate: '0',
    vatMinor: 0,
    withholdingMinor: 0,
    collected: true,
  }));
  await owner.call('defter.kayitEkle', { ...place, rows });
  const { summary } = await owner.call('defter.ozet', place);
  const told = summary?.warnings.filter((text) => text.includes('yeniden gelir'));
  // The pattern asks for the card payment and forbids the cardboard in the same text. One expected
  // warning isn't enough by itself, as a single warning could name both entries.
  expect(told).toEqual([expect.stringMatching(/^(?!.*Karton).*Kartla/)]);
});

test('a cost that its user cancelled is asked about when its list comes again, until he leaves it out', async () => {
  const { owner, place, pick } = await scene();
  const list =
    'Tarih;Belge No;Kayıt Türü;Cari;Açıklama;Tutar\n05.01.2025;1;Gider;Ege;Elektrik;50\n28.01.2025;17;Gider;Can;Dükkan tamiri;70';
  const first = await pick('liste.csv', list);
  await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
  // The entry of 70 is found by its amount and cancelled as a private expense. When the list comes
  // again, that row is not in the active book any more and would come in as new, so the user is
  // asked.
  const entry = (await owner.call('defter.kayitlar', place)).find(({ amountMinor }) => amountMinor === 70_00);
  await owner.call('defter.kayitIptal', { id: entry?.id ?? '', version: 1, reason: 'Şahsi harcama' });
  // The further row bears the number 17 as the cancelled one does, but of another seller.
  // cancelledBefore joins number and seller into one key, so this row isn't taken for the
  // corrected edition of the cancelled invoice, and the question about the 70 stays.
  const { input } = await pick('liste.csv', `${list}\n05.02.2025;17;Gider;Ege;Elektrik;60`);
  const { doubts } = await owner.call('defter.onizle', input);
  expect(doubts).toEqual([
    expect.stringMatching(/iptal etmiştiniz \(toplam 70,00 ₺\): .*Dükkan tamiri.*almayın\.$/),
  ]);
  // Row 3 is the cancelled cost. Leaving it out is remembered beyond this import: the next edition
  // of the list asks nothing and reports it as one row that was left out again.
  await owner.call('defter.iceAktar', { ...input, leftOut: ['3'], acceptDoubts: true, onlyNew: true });
  const next = await pick('liste.csv', `${list}\n06.02.2025;18;Gider;Ege;Elektrik;90`);
  expect(await owner.call('defter.onizle', next.input)).toMatchObject({ doubts: [], leftOutAgain: 1 });
});

test.each([
  ['SGK prim ödemesi;8.776,86', { description: 'SGK işveren payı', amountMinor: 4_876_03 }],
  ['Kira;16.000', { description: 'Kira', amountMinor: 20_000_00, withholdingMinor: 4_000_00 }],
])('“%s” that its user cancelled and wrote anew is not asked about', async (told, anew) => {
  const { owner, place, pick } = await scene();
  const list = `Tarih;Kayıt Türü;Cari;Açıklama;Tutar\n28.01.2025;Gider;Ali Er;${told}`;
  await owner.call('defter.iceAktar', (await pick('liste.csv', list)).input);
  // The default in the pattern gives an empty id if the book has no entry, so the cancelling below
  // fails there instead of on an undefined value. The list had one row, so the first entry is the
  // one meant.
  const [{ id = '' } = {}] = await owner.call('defter.kayitlar', place);
  await owner.call('defter.kayitIptal', { id, version: 1, reason: 'Yeniden yazılacak' });
  const day = { entryDate: '2025-01-28', kind: 'gider', documentType: 'diger', collected: true } as const;
  const rows = [{ ...day, counterparty: 'Ali Er', vatRate: '0', vatMinor: 0, withholdingMinor: 0, ...anew }];
  await owner.call('defter.kayitEkle', { ...place, rows });
  const { input } = await pick('liste.csv', `${list}\n05.02.2025;Gider;Enerji;Elektrik;60`);
  expect(await owner.call('defter.onizle', input)).toMatchObject({
    doubts: [],
    warnings: [],
    duplicates: [{}],
  });
});

test('what was cancelled so that its list can bring it anew is not asked about', async () => {
  const { owner, place, pick } = await scene();
  // Invoice F1 has two rows with different rates, tea for 100 and cleaning for 40 or 60, so it
  // makes two entries under one number. A correction may therefore change one row while the other
  // stays as it was cancelled.
  const listOf = (cleaning: number) =>
    `Tarih;Belge No;Kayıt Türü;Açıklama;Tutar;KDV Oranı (%)\n05.01.2025;A1;Gider;Elektrik;50;20\n28.01.2025;F1;Gider;Çay;100;1\n28.01.2025;F1;Gider;Temizlik;${cleaning};20`;
  const first = await pick('liste.csv', listOf(40));
  await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
  const entries = await owner.call('defter.kayitlar', place);
  // First the invoice that was corrected, then all that was read wrongly.
  for (const [documentNo, cleaning] of [
    ['F1', 60],
    ['A1', 40],
  ] as const) {
    // The lists are previewed here and not imported again, so cancelled entries stay gone from one
    // round to the next. In the first, F1 is cancelled and its cleaning reads 60 in place of 40.
    // In the second, A1 is cancelled as well, which leaves nothing of the list active in the book.
    // Neither preview may warn.
    for (const { id } of entries.filter((entry) => entry.documentNo === documentNo))
      await owner.call('defter.kayitIptal', { id, version: 1, reason: 'Yeniden yüklenecek' });
    const { input } = await pick('liste.csv', listOf(cleaning));
    expect((await owner.call('defter.onizle', input)).warnings).toEqual([]);
  }
});

test('who cancels the bank’s card money for his sales, and keeps its rest, is asked about the next month’s in the new year, too', async () => {
  const { core, owner, place, periodOf, pick } = await scene();
  const user = await core.signedIn('sahip');
  // The months are keyed by text such as “01.2026”, which keeps the order in which they are
  // written here. The third lies in the book of the next year, so what was learnt from the first
  // two months has to carry over the turn of the year.
  const places = { '11.2025': place, '12.2025': place, '01.2026': await periodOf(2026) };
  const asked = [];
  for (const [at, [month, into]] of Object.entries(places).entries()) {
    // The position in the row makes the amounts differ by month: the card receipts are 5,400 and
    // 6,100, then 5,410 and 6,110, then 5,420 and 6,120. The fee and the customer's transfer
    // change as well, so no month repeats an earlier one by its sums.
    const bank = `Tarih;Açıklama;İşlem Tutarı;Bakiye\n02.${month};HESAP İŞLETİM ÜCRETİ;-8${at},50;54000\n04.${month};POS ALACAK;54${at}0;60000\n09.${month};POS ALACAK;61${at}0;66000\n27.${month};HAVALE ALİ KAYA SATIŞ;20${at}0;68000`;
    await owner.call('defter.iceAktar', {
      ...(await pick(`banka${month}.csv`, bank, into)).input,
      acceptDoubts: true,
    });
    const sales = `Tarih;Günlük Satış;Mal Alımı\n03.${month};75${at}3;2101\n08.${month};82${at}7;2197`;
    const input = {
      ...(await pick(`satis${month}.csv`, sales, into)).input,
      defaultKind: 'emtia_satis' as const,
    };
    const { doubts } = await user.call('defter.onizle', input);
    asked.push(doubts.some(({ text }) => text.startsWith('Aynı ayların parası')));
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
    // The cancelling comes after the sales were imported, as a user does once he sees both. Fee
    // and transfer stay active. The status is checked so that an entry that is cancelled already
    // isn't cancelled a second time. The question is expected again in the next month although the
    // earlier one was settled by hand.
    for (const { id, description, status } of await owner.call('defter.kayitlar', into))
      if (description === 'POS ALACAK' && status === 'aktif')
        await owner.call('defter.kayitIptal', { id, version: 1, reason: 'Satış listesinde' });
  }
  expect(asked).toEqual([true, true, true]);
});

test('a sheet that grows by a month pays none of its own turnover once a payroll has its wages', async () => {
  const { owner, place, pick } = await scene();
  const head = 'Ay;Ciro;Mal Alımı;Kira;Elektrik;Eleman Maaşı;SGK';
  // The wage of 28,075.50 and the premium of 12,138.53 add up to 40,214.03, which is the
  // employer's cost in the payroll that is loaded next. The book then has September's staff twice,
  // and the test cancels the two entries of the sheet.
  const september = 'Eylül 2025;290.150,00;190.400,00;14.000,00;3.200,00;28.075,50;12.138,53';
  const october = 'Ekim 2025;297.150,00;193.400,00;14.000,00;3.211,00;28.075,50;12.138,53';
  const first = await pick('büfe 2025.csv', [head, september].join('\n'));
  await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
  const payroll =
    'Eylül 2025 Personel Maliyet Listesi;;;;;\nS.No;Personel;Gün;Brüt;Net;İşveren Maliyeti\n1;Cihan Köşe;30;33.030,00;28.075,50;40.214,03';
  const { input } = await pick('bordro.csv', payroll);
  await owner.call('defter.iceAktar', { ...input, defaultKind: 'gider', acceptDoubts: true });
  for (const { id, description } of await owner.call('defter.kayitlar', place))
    if (['Eleman Maaşı', 'SGK'].includes(description))
      await owner.call('defter.kayitIptal', { id, version: 1, reason: 'Bordroda' });
  // The grown sheet repeats September and adds October. The two cancelled columns of September are
  // rightly asked about as cancelled. The turnover of 290,150 stands in the same list and book and
  // must not be taken for money that pays something.
  const grown = await pick('büfe 2025.csv', [head, september, october].join('\n'));
  const { doubts } = await owner.call('defter.onizle', grown.input);
  expect(doubts.join()).toContain('“Eleman Maaşı” (30.09.2025');
  expect(doubts.join()).not.toContain('290.150');
});

test('an order that came back after the book got it as sold is named', async () => {
  const { owner, pick } = await scene();
  const orders = (state: string) =>
    `Sipariş No;Tarih;Durum;Tutar\n7;03.01.2025;Teslim Edildi;900\n8;04.01.2025;${state};500`;
  const first = await pick('ocak.csv', orders('Teslim Edildi'));
  await owner.call('defter.iceAktar', { ...first.input, defaultKind: 'emtia_satis' });
  // Order 8 was delivered in the first list and came back by the second. The row itself adds
  // nothing now, but the book still counts its 500. stillCounted names it, as its number isn't
  // among the orders that are still valid. Order 7 is unchanged and isn't mentioned.
  const { input } = await pick('subat.csv', orders('İade'));
  const { warnings } = await owner.call('defter.onizle', { ...input, defaultKind: 'emtia_satis' });
  expect(warnings).toEqual([expect.stringContaining('iade edilmiş, defterde duruyor (04.01.2025')]);
});

test('an order of the year before that came back is named in the new year’s list', async () => {
  const { owner, periodOf, pick } = await scene();
  const head = 'Sipariş No;Tarih;Durum;Tutar';
  const first = await pick('aralik.csv', `${head}\n8;20.12.2025;Teslim Edildi;500`);
  await owner.call('defter.iceAktar', { ...first.input, defaultKind: 'emtia_satis' });
  // Two orders of December stand in January's list: number 8, which the old book has as sold, and
  // number 6, which was cancelled and never got into a book. Only the first can still be counted
  // somewhere, so the warning speaks of one document. changedSince looks into the earlier year
  // because these rows lie before the period.
  const rows = ['7;03.01.2026;Teslim Edildi;900', '8;20.12.2025;İade Edildi;500', '6;19.12.2025;İptal;70'];
  const { input } = await pick('ocak.csv', [head, ...rows].join('\n'), await periodOf(2026));
  const { warnings, doubts } = await owner.call('defter.onizle', { ...input, defaultKind: 'emtia_satis' });
  expect(warnings).toEqual([
    expect.stringContaining(
      '1 belge dosyada iptal ya da iade edilmiş, önceki yılın defterinde duruyor (20.12.2025',
    ),
  ]);
  expect(doubts).toEqual([]);
});

test('an order that came back is named beside its commission, too', async () => {
  const { owner, pick } = await scene();
  // With a commission beside the price, order 8 makes an income and a cost in the book. The return
  // is still told once, as one document and not as two.
  const orders = (state: string) =>
    `Sipariş No;Tarih;Ürün;Durum;Satış Tutarı;Komisyon\n7;03.01.2025;Mum;Teslim Edildi;900;90\n8;04.01.2025;Vazo;${state};500;60`;
  const first = await pick('ocak.csv', orders('Teslim Edildi'));
  await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
  const { input } = await pick('subat.csv', orders('İade'));
  const { warnings } = await owner.call('defter.onizle', input);
  expect(warnings).toEqual([expect.stringContaining('iade edilmiş, defterde duruyor (04.01.2025')]);
});

test('whose goods came back is told by what the book has of who got the return', async () => {
  const { owner, pick } = await scene();
  // In January one party bought goods for 900 and another sold goods to the shop for 500. The
  // returns of February say only who got them, not in which direction the goods went.
  const before =
    'Tarih;Fatura No;Cari;Tür;Matrah;KDV\n03.01.2025;1;Ayşe Kara;Satış;900;180\n04.01.2025;2;Oyun Toptan;Alış;500;100';
  const known = await pick('ocak.csv', before);
  await owner.call('defter.iceAktar', { ...known.input, acceptDoubts: true });
  const returns =
    'Fatura No;Tarih;Alıcı;Fatura Tipi;Matrah;KDV\n7;03.02.2025;Ayşe Kara;IADE;400;80\n8;04.02.2025;Oyun Toptan;IADE;50;10';
  const { input } = await pick('subat.csv', returns);
  const { totals, doubts } = await owner.call('defter.onizle', { ...input, defaultKind: 'emtia_satis' });
  // The known customer's return of 400 lowers the sales, and the known supplier's of 50 lowers the
  // purchases, although defaultKind says that the list holds sales. As the book answers it for the
  // supplier, the question whether it was rightly taken off the purchases isn't asked.
  expect(totals.map(({ kind, amount }) => [kind, Number(amount)])).toEqual([
    ['emtia_alis', -50],
    ['emtia_satis', -400],
  ]);
  expect(doubts.join()).not.toContain('alıştan düşüldü');
});

test('what a marketplace kept of the sales is asked about beside its invoice, whichever comes first', async () => {
  const orders = 'Sipariş No;Tarih;Satış Tutarı;Komisyon;Hakediş\n7;03.01.2025;900;90;810';
  const invoices = (text: string, seller = 'Pazar A.Ş.') =>
    `Tarih;Fatura No;Satıcı;Açıklama;Tutar;KDV\n31.01.2025;D7;${seller};${text}`;
  // Loads the given lists one after the other into a fresh book and collects the doubts of each
  // preview, so the order of the arguments is the order in which the lists come. Kept are the
  // doubts about 90.00 that was taken off the sales.
  const doubtsOf = async (...lists: string[]) => {
    const { owner, pick } = await scene();
    const doubts: string[] = [];
    for (const [at, list] of lists.entries()) {
      const { input } = await pick(`${at}.csv`, list);
      const asked = { ...input, defaultKind: 'gider' } as const;
      doubts.push(...(await owner.call('defter.onizle', asked)).doubts);
      await owner.call('defter.iceAktar', { ...asked, acceptDoubts: true });
    }
    return doubts.filter((doubt) => doubt.startsWith('Satıştan kesilen giderler (toplam 90,00 ₺)'));
  };
  // An invoice is taken for the commission by its word, even with 60 in place of 90, or by its
  // sum, as 75 and a VAT of 15 make the same 90. A service of 60 has neither. In the fourth case
  // the word stands in the seller's name and not in what was bought, and in the fifth the 90 are
  // for freight beside an invoice for paint.
  expect(await doubtsOf(orders, invoices('Komisyon;50;10'))).toHaveLength(1);
  expect(await doubtsOf(invoices('Hizmet;75;15'), orders)).toHaveLength(1);
  expect(await doubtsOf(orders, invoices('Hizmet;50;10'))).toEqual([]);
  expect(await doubtsOf(orders, invoices('Domates;50;10', 'Sebze Komisyon Ltd.'))).toEqual([]);
  expect(await doubtsOf('Tarih;Satış;Kargo\n03.01.2025;900;90', invoices('Boya;75;15'))).toEqual([]);
  // A bank keeps less.
  const days = 'Tarih;Nakit;Kart;Ciro;Komisyon\n03.01.2025;1.000;3.000;4.000;90';
  // The marketplace kept 90 of 900, a tenth. Here 90 are kept of a turnover of 4,000, of which
  // 3,000 came by card, so 3% of the card payments. Such a share isn't matched with the commission
  // invoice.
  expect(await doubtsOf(days, invoices('Komisyon;50;10'))).toEqual([]);
});

test('orders of a second marketplace are no corrections of the first one’s, though one has its day and price', async () => {
  const { owner, pick } = await scene();
  const inputOf = async (name: string, ...orders: string[]) =>
    (await pick(name, ['Sipariş No;Sipariş Tarihi;Satış Tutarı;Komisyon;Net', ...orders].join('\n'))).input;
  // The first orders of both lists agree in day and price, 249.90 on 3 March, and differ in
  // number, commission and net sum. The number has another form as well, so the order is a sale on
  // a second platform and not the first one's with a new commission.
  const first = await inputOf(
    'a.csv',
    '911;03.03.2025;249,90;53,73;196,17',
    '912;09.03.2025;399,90;85,98;313,92',
  );
  await owner.call('defter.iceAktar', { ...first, acceptDoubts: true });
  const second = await inputOf(
    'b.csv',
    'H1;03.03.2025;249,90;44,98;204,92',
    'H2;09.03.2025;189,50;34,11;155,39',
  );
  expect((await owner.call('defter.onizle', second)).doubts.join()).not.toContain('düzeltilmişi');
});

test('a column whose money counted as a cost last month is no question again', async () => {
  const { owner, pick } = await scene();
  // Loads one day with a sale, a rent and a third column whose heading doesn't say for certain
  // what it is. Each call imports what it has previewed, so the next month finds the accepted
  // column in the book.
  const doubtsOf = async (day: string, amount = 150) => {
    const { input } = await pick('gun.csv', `Tarih;Satış;Kira;Yıkama\n${day}.2025;900;200;${amount}`);
    const { doubts } = await owner.call('defter.onizle', input);
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
    return doubts;
  };
  const asked = [expect.stringContaining(': Yıkama.')];
  expect(await doubtsOf('05.03')).toEqual(asked);
  expect(await doubtsOf('05.04')).toEqual([]);
  // An amount ten times as high as before doesn't bring the question back: what was confirmed is
  // the meaning of the column and not the size of its sums.
  expect(await doubtsOf('05.05', 1500)).toEqual([]);
});

test('sales that were written with their VAT in them are no others once a list parts it', async () => {
  const { owner, pick } = await scene();
  const doubtsOf = async (list: string) => {
    const { input } = await pick('kasa.csv', `Tarih;Açıklama;${list}`);
    const { doubts } = await owner.call('defter.onizle', input);
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
    return doubts;
  };
  expect(await doubtsOf('Gelir;Gider\n05.03.2025;Hasılat;1.200;\n06.03.2025;Mazot;;600')).toEqual([]);
  const parted = 'Gelir (KDV dahil);Gider (KDV dahil);KDV Oranı\n';
  // The same totals now come with a rate of 20%: 1,200 becomes 1,000 and 200, and 600 becomes 500
  // and 100. The book has the undivided sums, so the net amounts differ from its entries. Both
  // rows are still recognised by their totals and asked about as possible corrections.
  expect(await doubtsOf(`${parted}05.03.2025;Hasılat;1.200;;20\n06.03.2025;Mazot;;600;20`)).toEqual([
    expect.stringContaining('2 kayıt, defterdeki bir kaydın kendisi ya da düzeltilmişi'),
  ]);
  expect(await doubtsOf(`${parted}07.03.2025;Hasılat;1.200;;20\n08.03.2025;Mazot;;600;20`)).toEqual([]);
  // Another cost of that day is no correction.
  expect(await doubtsOf(`${parted}06.03.2025;Kırtasiye;;600;20`)).toEqual([]);
});

test('a workbook that keeps each year on a sheet gives a book the months of its own', async () => {
  const { owner, pick } = await scene();
  // Both sheets have the same shape and the same rent of 9, and differ in the sales. Names of
  // sheets stand for years here. For the book of 2025 the expected sums are twice 300 and twice 9,
  // so a single row of the other sheet would show in the totals.
  const months = (sales: number) => [
    ['Ay', 'Satış', 'Kira'],
    ['Ocak', sales, 9],
    ['Şubat', sales, 9],
  ];
  const { input } = await pick('yillar.xlsx', workbookFile({ '2024': months(100), '2025': months(300) }));
  const { totals } = await owner.call('defter.onizle', input);
  expect(totals.map(({ kind, amount }) => [kind, amount])).toEqual([
    ['gider', '18.00'],
    ['emtia_satis', '600.00'],
  ]);
});

/**
 * These small sheets are put together into several workbooks below. Two members pay 900 each, the
 * sheet of a single flat has 900 on the same day as the first of them, and the shared costs come
 * to 1,300.
 */
const DUES = [
  ['Tarih', 'Ad Soyad', 'Tutar'],
  ['03.11.2025', 'Ali Ak', 900],
  ['04.11.2025', 'Can Er', 900],
];
const ONE_FLAT = [
  ['Tarih', 'Tutar'],
  ['03.11.2025', 900],
];
const SHARED = [
  ['Gider Türü', 'Tarih', 'Tutar'],
  ['Elektrik', '05.11.2025', 1300],
];

// In the third workbook two flats pay the same sum on the same day, one sheet each, and both have
// to count: 900 and 900 make 1,800. In the fourth the second sheet also comes to 1,800, but as
// payments of the first. It isn't added and is asked about by its name, so the user learns that it
// was not read.
test.each<[string, SampleRows[], string[], string[]]>([
  ['Aidat, Gider', [DUES, SHARED], ['gider 1300.00', 'gelir 1800.00'], []],
  ['Ortak Masraflar, Makbuzlar', [SHARED, DUES], ['gider 1300.00', 'gelir 1800.00'], []],
  ['Daire 1, Daire 2, Gider', [ONE_FLAT, ONE_FLAT, SHARED], ['gider 1300.00', 'gelir 1800.00'], []],
  // What pays the sales of another sheet isn't added to them.
  ['Satış, Tahsilat', [DUES, [...ONE_FLAT, ['20.11.2025', 900]]], ['gelir 1800.00'], ['“Tahsilat” sayfası']],
])('of a workbook with the sheets %s no money gets lost in silence', async (names, sheets, sums, asked) => {
  const { owner, pick } = await scene('isletme', 'APARTMAN');
  const rows = names.split(', ').map((name, at) => [name, sheets[at] ?? []]);
  const { input } = await pick('apartman.xlsx', workbookFile(Object.fromEntries(rows)));
  // The default kind says income for the list as a whole. The sheet of shared costs is still
  // expected as an expense, in whichever place it stands. The totals are sorted on both sides, as
  // their order isn't what matters here.
  const { totals, doubts } = await owner.call('defter.onizle', { ...input, defaultKind: 'gelir' });
  expect(totals.map(({ kind, amount }) => `${kind} ${amount}`).sort()).toEqual(sums.sort());
  expect(doubts).toEqual(asked.map((text) => expect.stringContaining(text)));
});

test('each month asks about further sheets of its kind and those that were loaded before, and rests what was left out', async () => {
  const { owner, pick } = await scene();
  // The number of the till's report is built from month and sales, so that the two shops have
  // different ones: 1900 and 1701 in January. The sales differ as well, so neither sheet can pass
  // for a copy of the other.
  const till = (month: number, sales: number) => [
    ['Tarih', 'Z No', 'Satış', 'KDV'],
    [`05.0${month}.2025`, 1000 * month + sales, sales, sales / 10],
  ];
  const staff = [
    ['Ad Soyad', 'Brüt Ücret', 'Toplam Maliyet'],
    ['Ayşe Er', 33030, 40874.63],
  ];
  const open = async (month: number) => {
    const sheets = { Merkez: till(month, 900), Şube: till(month, 700 + month), Personel: staff };
    const { input } = await pick('satış.xlsx', workbookFile(sheets));
    const list = { ...input, defaultKind: 'emtia_satis' as const };
    const { doubts, entries } = await owner.call('defter.onizle', list);
    const days = entries.map(({ entryDate }) => entryDate);
    return { list, days, asked: doubts.join().match(/“\S+” sayfası/g) ?? [] };
  };
  const first = await open(1);
  expect(first.asked).toEqual(['“Şube” sayfası', '“Personel” sayfası']);
  await owner.call('defter.iceAktar', { ...first.list, acceptDoubts: true });
  // The same workbook again. Its first sheet is in the book by now, so the suggestion moves on to
  // the branch, and after that to the staff. The staff's sheet has no day; its entry gets the last
  // day of January, the month that the other sheets tell. It is looked at but not imported.
  const next = await open(1);
  expect(next.list.sheetIndex).toBe(1);
  await owner.call('defter.iceAktar', { ...next.list, acceptDoubts: true });
  // The month of the others is that of a sheet without days.
  expect(await open(1)).toMatchObject({ list: { sheetIndex: 2 }, days: ['2025-01-31'] });
  // In February and March the question is about the branch alone. The staff's sheet was asked
  // about in January and wasn't taken, so it rests. The branch was loaded once and is therefore
  // missed each month until it comes.
  for (const month of [2, 3]) {
    const { list, asked } = await open(month);
    expect(asked).toEqual(['“Şube” sayfası']);
    await owner.call('defter.iceAktar', { ...list, acceptDoubts: true });
  }
  const wages = await open(3);
  expect(wages).toMatchObject({ list: { sheetIndex: 1 } });
  await owner.call('defter.iceAktar', { ...wages.list, acceptDoubts: true });
  await owner.call('defter.iceAktar', { ...(await open(3)).list, acceptDoubts: true });
  // In March the workbook was loaded until its staff's sheet had come, too. Having been loaded
  // once, it is expected again, and April's question names both further sheets.
  expect((await open(4)).asked).toEqual(['“Şube” sayfası', '“Personel” sayfası']);
});

test('another shop’s workers are asked about and come next, though they earn the same', async () => {
  const { owner, pick } = await scene();
  // One of them keeps his list otherwise, and calls his worker by one name.
  const sheets = {
    Merkez: [
      ['Adı Soyadı', 'Net Maaş', 'SGK Primi'],
      ['Ayşe Er', 28075.5, 12799.13],
    ],
    Şube: [
      ['Personel', 'Toplam Maliyet'],
      ['Can', 40874.63],
    ],
  };
  const load = async (month: string) => {
    const { input } = await pick(`bordro ${month} 2025.xlsx`, workbookFile(sheets));
    // The default stands before the input here, so that a kind in the suggestion wins over it. In
    // January the first suggestion has none and the default counts. In February both sheets come
    // with the kind that was used a month earlier.
    const whole = { defaultKind: 'gider' as const, ...input };
    const { doubts } = await owner.call('defter.onizle', whole);
    await owner.call('defter.iceAktar', { ...whole, acceptDoubts: true });
    return {
      sheet: input.sheetIndex,
      kind: input.defaultKind,
      isAsked: doubts.join().includes('“Şube” sayfası'),
    };
  };
  expect(await load('Ocak')).toEqual({ sheet: 0, kind: undefined, isAsked: true });
  expect(await load('Ocak')).toMatchObject({ sheet: 1, isAsked: false });
  expect(await load('Şubat')).toEqual({ sheet: 0, kind: 'gider', isAsked: true });
  expect(await load('Şubat')).toEqual({ sheet: 1, kind: 'gider', isAsked: false });
});

/**
 * Builds a payroll from gross wages. The employer's two shares are 21.75% and 2% of the wage, so
 * the total is 1.2375 times it: 40,000 gives 8,700, 800 and 49,500. Numbers are written with a
 * decimal comma. There are names for two workers, so at most two wages make sense.
 */
const payroll = (wages: readonly number[], title = 'Kasım 2025 Ücret Bordrosu') =>
  [
    title,
    'Adı Soyadı;Gün;Brüt Ücret;SGK İşveren;İşsizlik İşveren;Toplam Maliyet',
    ...wages.map((wage, at) =>
      [['Ali Kaya', 'Ebru Tunç'][at], 30, wage, wage * 0.2175, wage * 0.02, wage * 1.2375]
        .map((cell) => (typeof cell === 'number' ? cell.toFixed(2).replace('.', ',') : cell))
        .join(';'),
    ),
  ].join('\n');
/**
 * Each row bears the same name, so a name can't tell the workers apart, and the bonus of a tenth
 * makes a second amount for each. Two wages thus give four entries.
 */
const unnamed = (wages: readonly number[]) =>
  ['Personel;Maaş;Prim', ...wages.map((wage) => `Ali;${wage};${wage / 10}`)].join('\n');
/**
 * A list of one week's pay: five days at a fifth of the sum. It names its workers but no week, so
 * another week looks much like a corrected edition of this one.
 */
const byName = (wages: readonly number[]) =>
  [
    'Adı Soyadı;Gün;Yevmiye;Tutar',
    ...wages.map((wage, at) => `${['Ali', 'Can'][at]};5;${wage / 5};${wage}`),
  ].join('\n');

test.each([
  ['with its number', 'Fatura No;Müşteri;Tutar;KDV', ';Ece Ar;4315;863', 'F1;Ece Ar;4315;863', 1],
  ['in other words', 'Açıklama;Tutar;KDV', 'Emtia satışı;4310;431', 'Satış;4310;431', 1],
  ['of somebody else', 'Fatura No;Müşteri;Tutar;KDV', ';Ece Ar;4315;863', 'F1;Can Su;4315;863', 0],
] as const)(
  'the only sale of a list that comes again %s is asked about',
  async (_, headings, before, since, asked) => {
    const { owner, pick } = await scene();
    const load = async (...rows: string[]) => ({
      ...(await pick('satis.csv', [`Tarih;${headings}`, ...rows].join('\n'))).input,
      defaultKind: 'gelir' as const,
    });
    await owner.call('defter.iceAktar', { ...(await load(`03.11.2025;${before}`)), acceptDoubts: true });
    // The newer list repeats the sale and adds a second one six days later, so that it is more
    // than the old list with one change. Where the rows have a number the second gets F2. The sale
    // without a number is known again by day and sum, unless another customer stands beside it.
    const newer = await load(`03.11.2025;${since}`, `09.11.2025;${since.replace(/^F1/, 'F2')}`);
    const { doubts } = await owner.call('defter.onizle', newer);
    expect(doubts.filter((text) => text.includes('kendisi ya da düzeltilmişi'))).toHaveLength(asked);
  },
);

// A raise changes the sum of two workers and is asked about for both, also from a file with
// another name. The list without names asks about four entries, as wage and bonus count apart. A
// bonus, a late raise and a second week are paid on top of what the book has. Their title, or the
// week in the file's name, says so, and nothing is asked.
test.each([
  ['everybody’s raise', 'bordro Kasım 2025.csv', payroll([42000, 42000]), 'bordro Kasım 2025.csv', 2],
  [
    'a raise in a file of its own',
    'bordro Kasım 2025 düzeltilmiş.csv',
    payroll([42000, 42000]),
    'bordro Kasım 2025.csv',
    2,
  ],
  [
    'a bonus',
    'ikramiye Kasım 2025.csv',
    payroll([9000, 8000], 'Kasım 2025 İkramiye'),
    'bordro Kasım 2025.csv',
    0,
  ],
  [
    'a raise that was decided late',
    'Kasım 2025.csv',
    payroll([3000], 'Kasım 2025 Ücret Farkı Bordrosu'),
    'bordro Kasım 2025.csv',
    0,
  ],
  ['wages without names', 'personel Kasım 2025.csv', unnamed([30000, 35000]), 'personel Kasım 2025.csv', 4],
  ['the next week', '2. hafta Kasım 2025.csv', byName([8000, 9500]), '1. hafta Kasım 2025.csv', 0],
] as const)(
  'wages that a month has already are asked about, a further payment isn’t: %s',
  async (_, name, list, before, asked) => {
    const { owner, pick } = await scene();
    // The first list has to be of the same make as the one under test. The builders differ in how
    // their text begins, so its first word picks the matching one, and a payroll, which begins
    // with its title, is the remaining case.
    const first = list.startsWith('Personel')
      ? unnamed([28000, 28100])
      : list.startsWith('Adı')
        ? byName([7000, 9000])
        : payroll([33030, 33030]);
    const load = async (file: string, content: string) => ({
      ...(await pick(file, content)).input,
      defaultKind: 'gider' as const,
    });
    await owner.call('defter.iceAktar', { ...(await load(before, first)), acceptDoubts: true });
    const { doubts, duplicates } = await owner.call('defter.onizle', await load(name, list));
    // The sums differ from those in the book in each case, so none of them is a plain duplicate
    // that would be left out. They can only be asked about, which the next expectation counts.
    expect(duplicates).toEqual([]);
    expect(doubts).toEqual(
      asked
        ? [expect.stringContaining(`${asked} kayıt, defterdeki bir kaydın kendisi ya da düzeltilmişi`)]
        : [],
    );
  },
);

// In the first slip the total is 84,000 + 2,175 + 200 = 86,375, with severance and leave in the
// gross sum. In the other two it is 20,000 + 4,350 + 400 = 24,750. The worker already has a wage
// for the same month in the book, so each slip could be mistaken for its correction.
test.each([
  [
    'severance and leave',
    'İşten Çıkış Tarihi;Kıdem Tazminatı;Yıllık İzin Ücreti;Toplam Brüt;SGK İşveren Payı;İşsizlik İşveren Payı;Toplam Maliyet\nAli Kaya;30.11.2025;74000;10000;84000;2175;200;86375',
    '86375.00',
  ],
  [
    'leave by its title',
    'Gün;Brüt Ücret;SGK İşveren Payı;İşsizlik İşveren Payı;Toplam Maliyet\nAli Kaya;20;20000;4350;400;24750',
    '24750.00',
  ],
  [
    'leave by its column',
    'Yıllık İzin Ücreti;Toplam Brüt;SGK İşveren Payı;İşsizlik İşveren Payı;Toplam Maliyet\nAli Kaya;20000;20000;4350;400;24750',
    '24750.00',
  ],
])('a leaver’s last slip counts beside his wage: %s', async (what, list, amount) => {
  const { owner, pick } = await scene();
  const { input } = await pick('bordro Kasım 2025.csv', payroll([33030]));
  await owner.call('defter.iceAktar', { ...input, defaultKind: 'gider', acceptDoubts: true });
  // The name of the case takes part in the input: only the case with “title” in it gets a title
  // row above the headings. Renaming the cases can therefore change what is tested.
  const title = what.includes('title') ? 'Kasım 2025 Yıllık İzin Ücreti Bordrosu\n' : '';
  const slip = (await pick('Ali Kaya Kasım 2025.csv', `${title}Adı Soyadı;${list}`)).input;
  const { duplicates, totals, warnings } = await owner.call('defter.onizle', {
    ...slip,
    defaultKind: 'gider',
  });
  expect([duplicates, warnings, totals[0]?.amount]).toEqual([[], [], amount]);
});

test('the employer’s share counts beside gross wages; of a whole premium it is told, and nothing leaves that out by itself', async () => {
  const { owner, pick } = await scene();
  const asked = [];
  for (const [month, name] of [
    ['10', 'Ekim'],
    ['11', 'Kasım'],
  ]) {
    // The worker's shares are 5,600 and 400, which leaves 34,000 net of the 40,000. The employer's
    // share isn't in this payroll at all, so the cost of the month is incomplete until another
    // list brings it.
    const wages = `${name} 2025 Ücret Bordrosu\nAdı Soyadı;Gün;Brüt Ücret;SGK İşçi;İşsizlik İşçi;Net Ücret\nAli Kaya;30;40.000;5.600;400;34.000`;
    const { input } = await pick(`bordro ${name}.csv`, wages);
    await owner.call('defter.iceAktar', { ...input, defaultKind: 'gider', acceptDoubts: true });
    // 9,500 is the employer's share alone and adds to the gross wage without a question. 15,500 is
    // the whole premium: the same 9,500 and the worker's 6,000, which the gross wage already has
    // in it. That row can't be counted as it is, so the user is told of the share that no other
    // list has.
    for (const paid of ['SGK işveren payı;9.500', 'SGK primi;15.500']) {
      const list = `Tarih;Açıklama;Tutar\n04.${month}.2025;Elektrik;2.300\n28.${month}.2025;${paid}`;
      const costs = { ...(await pick(`gider ${name}.csv`, list)).input, defaultKind: 'gider' as const };
      const { doubts } = await owner.call('defter.onizle', costs);
      asked.push(doubts.join());
      // The list with the share is only previewed. If it were imported, the book would have the
      // share and the next preview would have nothing to miss. The other list goes in without row
      // 3, the premium, so November meets the same gap as October did.
      if (paid.includes('primi'))
        await owner.call('defter.iceAktar', { ...costs, leftOut: ['3'], acceptDoubts: true });
    }
  }
  const share = expect.stringContaining('işveren payı (yaklaşık 9.500,00 ₺) başka hiçbir listede yok');
  expect(asked).toEqual(['', share, '', share]);
});

// Either way the book has a cost of 49,500 for October: 40,000 of wages with a share of 9,500, or
// both in one entry. The three payments of November come to the same: 32,660 + 1,340 + 15,500 =
// 49,500.
test.each([
  ['Ekim 2025 brüt ücretler', 'SGK işveren payı', 40_000],
  ['Ekim personel gideri', null, 49_500],
])('the payments of wages typed as “%s” and “%s” are asked about', async (wages, share, lira) => {
  const { owner, place, pick } = await scene();
  const typed = (description: string, amountMinor: number) => ({
    entryDate: '2025-10-31',
    documentType: 'diger' as const,
    kind: 'gider' as const,
    expenseCategory: 'personel' as const,
    description,
    amountMinor,
    vatRate: '0',
    vatMinor: 0,
    withholdingMinor: 0,
    collected: true,
  });
  const rows = [typed(wages, lira * 100), ...(share ? [typed(share, 9_500_00)] : [])];
  await owner.call('defter.kayitEkle', { ...place, rows });
  const paid =
    'Tarih;Açıklama;Tutar\n04.11.2025;Elektrik;90\n05.11.2025;MAAŞ ÖDEMESİ;32.660\n26.11.2025;MUHSGK ÖDEMESİ;1.340\n28.11.2025;SGK PRİM ÖDEMESİ;15.500';
  const { input } = await pick('banka.csv', paid);
  const { doubts } = await owner.call('defter.onizle', { ...input, defaultKind: 'gider' });
  // The question covers three rows, so the electricity bill of 90 isn't drawn in. Nor may the
  // employer's share be reported as missing, since the typed entries have it, apart or within the
  // whole.
  expect(doubts.join()).toContain('3 kayıt, faturası');
  expect(doubts.join()).not.toContain('başka hiçbir listede yok');
});

test('an apprentice in a list of the staff is no payment of the last month’s', async () => {
  const { owner, pick } = await scene();
  const asked = [];
  for (const month of ['Ekim', 'Kasım']) {
    // The remainder is the wage less the advance, 20,104.67 and 6,000, and the second worker has a
    // premium of 0. November repeats the sums of October exactly. They must neither be taken for
    // the payment of October's wages nor for a repetition of its list.
    const wages = `${month} 2025\nUsta;Maaş;Avans;Kalan;SGK\nAli Kaya;22104,67;2000;20104,67;9557,02\nEfe Er;6700;700;6000;0`;
    const input = { ...(await pick(`${month}.csv`, wages)).input, defaultKind: 'gider' as const };
    asked.push((await owner.call('defter.onizle', input)).doubts);
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
  }
  expect(asked).toEqual([[], []]);
});

test('what an employer pays of gross wages is missed each month until the book has it', async () => {
  const { owner, place, pick } = await scene();
  // Loads one month's gross payroll and gives two answers: whether the preview misses the
  // employer's share of about 7,500, and whether the year's summary does after the import. Both
  // have to go on saying so in the second month.
  const missed = async (month: string) => {
    const wages = `${month} 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;SGK İşçi;Net Ücret\nAli Kaya;40.000;5.600;34.400`;
    const input = { ...(await pick(`bordro ${month}.csv`, wages)).input, defaultKind: 'gider' as const };
    const { doubts } = await owner.call('defter.onizle', input);
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
    const { summary } = await owner.call('defter.ozet', place);
    return [doubts, summary?.warnings].map((texts) => texts?.join().includes('yaklaşık 7.500,00 ₺'));
  };
  expect([await missed('Ekim'), await missed('Kasım')]).toEqual([
    [true, true],
    [true, true],
  ]);
  // The payment of a premium tells its own share, though its user has left it out.
  const paid = await pick(
    'banka.csv',
    'Tarih;Açıklama;Tutar\n04.11.2025;Elektrik;90\n28.11.2025;SGK PRİM;13.100',
  );
  // Row 3, the premium of 13,100, is left out and so isn't a cost of the book. It still tells
  // something: October's missing share changes from about 7,500 to about 7,100, while November,
  // whose premium isn't paid yet, keeps its estimate.
  const statement = { ...paid.input, defaultKind: 'gider' as const, leftOut: ['3'], acceptDoubts: true };
  await owner.call('defter.iceAktar', statement);
  expect((await owner.call('defter.ozet', place)).summary?.warnings.join()).toContain(
    'Ekim 2025 yaklaşık 7.100,00 ₺, Kasım 2025 yaklaşık 7.500,00 ₺',
  );
  const list = 'Tarih;Açıklama;Tutar\n31.10.2025;SGK işveren payı;7.100\n30.11.2025;SGK işveren payı;7.500';
  const { input } = await pick('gider.csv', list);
  // Once the two shares stand in the book under the last days of their months, the summary has
  // nothing left to miss. The amounts are those that it had named itself.
  await owner.call('defter.iceAktar', { ...input, defaultKind: 'gider', acceptDoubts: true });
  const { summary } = await owner.call('defter.ozet', place);
  expect(summary?.warnings.join()).not.toContain('işveren payı');
});

test('what a payroll’s summary brings each month pays none of its own last month', async () => {
  const { owner, pick } = await scene();
  // The summary of a payroll names no workers: gross wages of 111,060.00 and a share of 24,155.56
  // make the total of 135,215.56. November brings the same sums as October did, a month later, as
  // a payment of October's would. No question may come of it.
  for (const month of ['Ekim', 'Kasım']) {
    const list = `${month} 2025 Bordro İcmali\nAçıklama;Tutar\nBrüt Ücretler;111.060,00\nSGK İşveren Payı;24.155,56\nToplam;135.215,56`;
    const input = { ...(await pick(`icmal ${month}.csv`, list)).input, defaultKind: 'gider' as const };
    expect((await owner.call('defter.onizle', input)).doubts).toEqual([]);
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
  }
});

// Month, wages and total cost are the same as in the first payroll. In the first case the people
// are the same and the title says bonus, with a tax withheld. In the second the title names a
// branch and the people are others. Either difference has to be enough to keep both payrolls.
test.each([
  ['a whole wage as a bonus', 'Ekim 2025 İkramiye Bordrosu', ['Ali Er', 'Ece Su'], '5.615,10'],
  ['another branch', 'Ekim 2025 Moda Şubesi Ücret Bordrosu', ['Can Ok', 'Naz Ay'], '0,00'],
])(
  '%s corrects no payroll of the same month, though it pays the same wages',
  async (_, title, people, tax) => {
    const { owner, pick } = await scene();
    const payroll = (heading: string, names: readonly string[], withheld: string) => {
      const rows = names.map((name) => `${name};33.030,00;${withheld};40.214,03`);
      return [heading, 'Ad Soyad;Brüt Ücret;Gelir Vergisi;Toplam Maliyet', ...rows].join('\n');
    };
    const first = (await pick('1.csv', payroll('Ekim 2025 Ücret Bordrosu', ['Ali Er', 'Ece Su'], '0,00')))
      .input;
    await owner.call('defter.iceAktar', { ...first, defaultKind: 'gider', acceptDoubts: true });
    const { input } = await pick('2.csv', payroll(title, people, tax));
    const shown = await owner.call('defter.onizle', { ...input, defaultKind: 'gider' });
    expect(shown).toMatchObject({ entryCount: 2, doubts: [], warnings: [], duplicates: [] });
  },
);

test('a payroll beside a sheet of advances has its workbook’s month', async () => {
  const { owner, pick } = await scene();
  // The payroll has no day, and the only days in the workbook belong to advances. The entry is
  // expected on the last day of October, the month in the file's name, and not on the 12th. Its
  // amount is the total cost, 40,000 + 8,700 = 48,700, and the advance isn't added.
  const sheets = {
    Bordro: [
      ['Adı Soyadı', 'Gün', 'Brüt Ücret', 'SGK İşveren', 'Toplam Maliyet'],
      ['Ali Kaya', 30, 40000, 8700, 48700],
    ],
    Avanslar: [
      ['Tarih', 'Personel', 'Avans'],
      ['12.10.2025', 'Ali Kaya', 5000],
    ],
  };
  const { input } = await pick('personel Ekim 2025.xlsx', workbookFile(sheets));
  const { entries } = await owner.call('defter.onizle', { ...input, defaultKind: 'gider' });
  expect(entries).toMatchObject([{ entryDate: '2025-10-31', amountMinor: 48_700_00 }]);
});

test('a fee that a public office paid less the stamp tax is no bonus of its staff', async () => {
  const { owner, pick } = await scene('serbest_meslek');
  // The net sum is 100,000 − 20,000 − 948 = 79,052. A name, a withheld tax and a stamp tax beside
  // each other look like a row of a payroll, yet this is the income of a freelancer, so the whole
  // fee has to count as income.
  const fee =
    'Tarih;Adı Soyadı;Danışmanlık;Stopaj;Damga Vergisi;Net Tutar\n05.11.2025;Ali Kaya;100.000;20.000;948;79.052';
  const { input } = await pick('danışmanlık 2025.csv', fee);
  const { totals } = await owner.call('defter.onizle', { ...input, defaultKind: 'gelir' });
  expect(totals).toMatchObject([{ kind: 'gelir', amount: '100000.00' }]);
});

test('a payroll that the book has makes way for the sales, though its workers have a job beside their names', async () => {
  const { owner, pick } = await scene();
  const sheets = {
    Kayıtlar: [
      ['Tarih', 'Kursiyer', 'Tutar'],
      ['05.10.2025', 'Ada Er', 18000],
    ],
    Bordro: [
      ['Adı', 'Soyadı', 'Görevi', 'Gün', 'Brüt Ücret', 'SGK İşveren', 'Toplam Maliyet'],
      ['Ali', 'Kaya', 'Direksiyon eğitmeni', 30, 40000, 8700, 48700],
    ],
  };
  // Each call picks the file anew, as the import uses the token up. The workbook opens on the
  // payroll first, and once that is in the book it opens on the sheet with the sales.
  const opened = async () => (await pick('kurs Ekim 2025.xlsx', workbookFile(sheets))).input;
  const wages = await opened();
  expect(wages.sheetIndex).toBe(1);
  await owner.call('defter.iceAktar', { ...wages, defaultKind: 'gider', acceptDoubts: true });
  expect((await opened()).sheetIndex).toBe(0);
});

test('wages by month are the same once another month stands beside them', async () => {
  const { owner, pick } = await scene();
  const load = async (list: string) => {
    const input = { ...(await pick('personel 2025.csv', list)).input, defaultKind: 'gider' as const };
    const { doubts, duplicates } = await owner.call('defter.onizle', input);
    // onlyNew is set just when the preview has found duplicates, as a user would choose then. The
    // questions about what a description is for are filtered out before counting, since names of
    // workers without any other word may bring them.
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true, onlyNew: duplicates.length > 0 });
    return [doubts.filter((text) => !text.includes('Açıklaması ne için')).length, duplicates.length];
  };
  expect(await load('Personel Maliyeti;Ekim\nNalan Gür;44.550\nOsman Er;40.874,63')).toEqual([0, 0]);
  const both = 'Personel Maliyeti;Ekim;Kasım\nNalan Gür;44.550;44.550\nOsman Er;40.874,63;40.874,63';
  // October's two wages are recognised although the table has another column now, and November's
  // equal sums are no duplicates. So exactly two of the four are known.
  expect(await load(both)).toEqual([0, 2]);
});

test('a table of dues that grows by a month asks nothing anew', async () => {
  const { owner, pick } = await scene();
  const load = async (months: string[]) => {
    // The flats pay 1,250, 1,300 and 1,350, the same in each month, so only the month tells one
    // payment from the next. Each new month adds three entries, and the rows skipped grow by three
    // as well: 3, then 6.
    const rows = [1, 2, 3].map((flat) => [flat, ...months.map(() => 1200 + flat * 50)].join(';'));
    const list = [['Daire', ...months].join(';'), ...rows].join('\n');
    const input = { ...(await pick('aidat.csv', list)).input, defaultKind: 'gelir' as const };
    const { doubts } = await owner.call('defter.onizle', input);
    return [doubts, await owner.call('defter.iceAktar', { ...input, acceptDoubts: true, onlyNew: true })];
  };
  await load(['Eylül 2025']);
  expect(await load(['Eylül 2025', 'Ekim 2025'])).toEqual([[], { created: 3, skipped: 3 }]);
  expect(await load(['Eylül 2025', 'Ekim 2025', 'Kasım 2025'])).toEqual([[], { created: 3, skipped: 6 }]);
});

// Both lists come to a gross sum of 141,000. In the first it is one column, and the stamp tax of
// 1,070.19 leaves 139,929.81. In the second it is 100,000 and 41,000 in two columns, which have to
// be added, and two taxes leave 133,929.81.
test.each([
  [
    'Adı Soyadı;İşe Giriş Tarihi;İşten Çıkış Tarihi;Hizmet Süresi;Brüt Kıdem Tazminatı;Damga Vergisi;Net Kıdem Tazminatı',
    'Ali Kaya;20.12.2022;20.12.2025;3 yıl;141.000,00;1.070,19;139.929,81',
  ],
  [
    'Personel;Kıdem Tazminatı;İhbar Tazminatı;Gelir Vergisi;Damga Vergisi;Net Ödenecek',
    'Ali Kaya;100.000,00;41.000,00;6.000,00;1.070,19;133.929,81',
  ],
])('a list of severance pay is read: %s', async (headings, row) => {
  const { owner, pick } = await scene();
  const { input } = await pick('kıdem tazminatı Aralık 2025.csv', `${headings}\n${row}`);
  const { totals } = await owner.call('defter.onizle', { ...input, defaultKind: 'gider' });
  expect(totals).toMatchObject([{ kind: 'gider', amount: '141000.00' }]);
});

test('severance that only the bank shows pays no payroll, and lacks the stamp duty that was withheld', async () => {
  const { owner, pick } = await scene();
  const { input } = await pick('bordro Kasım 2025.csv', payroll([33030]));
  await owner.call('defter.iceAktar', { ...input, defaultKind: 'gider', acceptDoubts: true });
  // The bank's list is only previewed, so it can be read twice against a book that has changed in
  // between. What is kept of each doubt is the part that matters: the stamp duty that is missing,
  // or the word that the row may be a payment.
  const asked = async () => {
    const bank =
      'Tarih;Açıklama;Tutar;Bakiye\n02.12.2025;KIDEM TAZMİNATI ALİ KAYA;-99.241,00;5.000,00\n03.12.2025;KIRTASİYE;-500,00;4.500,00';
    const { doubts } = await owner.call('defter.onizle', (await pick('banka.csv', bank)).input);
    return doubts
      .map((text) => /damga vergisi \(759,00 ₺\)|ödemesi olabilir/.exec(text)?.[0])
      .filter(Boolean);
  };
  // The bank shows 99,241. With the stamp duty of 759 the severance was 100,000, so as long as no
  // slip is in the book the cost lacks those 759. After the slip has brought the 100,000, the same
  // row is its payment and the question changes.
  expect(await asked()).toEqual(['damga vergisi (759,00 ₺)']);
  const slip =
    'Adı Soyadı;Brüt Kıdem Tazminatı;Damga Vergisi;Net Kıdem Tazminatı\nAli Kaya;100.000,00;759,00;99.241,00';
  const ofLeaver = (await pick('kıdem Kasım 2025.csv', slip)).input;
  await owner.call('defter.iceAktar', { ...ofLeaver, defaultKind: 'gider', acceptDoubts: true });
  expect(await asked()).toEqual(['ödemesi olabilir']);
});

test('a month’s workbook that comes again opens on the sheet that is new or corrected', async () => {
  const { owner, pick } = await scene();
  const listed = (no: string, base: number) => [
    ['Tarih', 'Fatura No', 'Firma', 'Matrah', 'KDV', 'Toplam'],
    ['05.01.2025', no, 'Ece Ar', base, base / 5, base * 1.2],
  ];
  // Without a wage the staff's sheet is missing from the workbook, as spreading undefined adds
  // nothing. The costs are 1.2375 times the gross wage: 45,000 gives 55,687.50 and the corrected
  // 48,000 gives 59,400. The wage of 59,400 also switches the import to onlyNew.
  const load = async (wage?: number) => {
    const staff = [
      ['Adı Soyadı', 'Brüt Ücret', 'Toplam Maliyet'],
      ['Ayşe Er', 33030, 40874.63],
      ['Fatma Su', wage === 59400 ? 48000 : 45000, wage ?? 0],
    ];
    const sheets = { Satış: listed('S1', 5000), Alış: listed('A1', 3000), ...(wage && { Personel: staff }) };
    const picked = await pick('Ocak 2025.xlsx', workbookFile(sheets));
    const input = { ...picked.input, ...(wage && { defaultKind: 'gider' as const }) };
    const { entries } = await owner.call('defter.onizle', input);
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true, onlyNew: wage === 59400 });
    return entries.map(({ entryDate, amountMinor }) => `${entryDate} ${amountMinor / 100}`);
  };
  // First the two sheets of invoices are read together. Then the workbook opens on the staff's
  // sheet, as the invoices are in the book. The third time nothing is new but one worker's cost,
  // and it opens there again. The preview shows both workers, also the one whose wage is
  // unchanged.
  expect(await load()).toEqual(['2025-01-05 5000', '2025-01-05 3000']);
  expect(await load(55687.5)).toEqual(['2025-01-31 40874.63', '2025-01-31 55687.5']);
  expect(await load(59400)).toEqual(['2025-01-31 40874.63', '2025-01-31 59400']);
});

test('wages of an unread sheet that were typed by hand are asked about again the next month', async () => {
  const { owner, place, pick } = await scene();
  const asked = [];
  for (const month of [1, 2]) {
    // The number and the sum of the till's report change with the month, so February's sale isn't
    // taken for January's.
    const sold = [
      ['Tarih', 'Z No', 'Satış', 'KDV'],
      [`05.0${month}.2025`, month, 900 + month, 90],
    ];
    const sheets = {
      Satış: sold,
      Personel: [
        ['Ad Soyad', 'Maaş'],
        ['Ayşe Er', 28075.5],
      ],
    };
    const list = {
      ...(await pick('ay.xlsx', workbookFile(sheets))).input,
      defaultKind: 'emtia_satis',
    } as const;
    asked.push(
      (await owner.call('defter.onizle', list)).doubts.filter((text) => text.includes('Personel')).length,
    );
    await owner.call('defter.iceAktar', { ...list, acceptDoubts: true });
    // The wage is typed after the month's list was imported, in place of reading the staff's
    // sheet. It settles that month alone: in February the same sheet with the same sum stands for
    // a wage that the book doesn't have yet.
    const wage = { entryDate: `2025-0${month}-28`, kind: 'gider', description: 'Maaş Ayşe' } as const;
    const amounts = { amountMinor: 28_075_50, vatRate: '0', vatMinor: 0, withholdingMinor: 0 };
    const rows = [{ ...wage, ...amounts, documentType: 'diger', collected: true } as const];
    await owner.call('defter.kayitEkle', { ...place, rows });
  }
  expect(asked).toEqual([1, 1]);
});

// In the payroll the net wage proves 4,500 withheld from the worker, while no total proves that
// 5,000 and 750 are a cost. In the till's list 240 came back on one day. The answer to either
// depends on the month's figures, so accepting it in January must not silence February.
test.each([
  [
    'premiums that a payroll’s figures don’t prove',
    'gider',
    (month: string) =>
      `Dönem: ${month}/2025 Bordro\nAdı Soyadı;Brüt Ücret;Net Ücret;SGK İşveren;Teşvik\nCan Al;30.000;25.500;5.000;750`,
    'SGK İşveren, Teşvik',
  ],
  [
    'goods that came back to a till',
    'emtia_satis',
    (month: string) =>
      `Tarih;Z No;Ciro;KDV;İade\n03.${month}.2025;${month}1;3.600;600;\n08.${month}.2025;${month}2;2.400;400;240`,
    'emtia alışı olarak ekleyin',
  ],
] as const)('%s are asked about each month', async (_, defaultKind, listOf, asked) => {
  const { owner, pick } = await scene();
  for (const month of ['01', '02']) {
    const chosen = { ...(await pick('liste.csv', listOf(month))).input, defaultKind };
    const { doubts } = await owner.call('defter.onizle', chosen);
    expect(doubts).toEqual([expect.stringContaining(asked)]);
    await owner.call('defter.iceAktar', { ...chosen, acceptDoubts: true });
  }
});

test('last year’s months that are read into the new year ask first: they haven’t come yet', async () => {
  const { core, owner, pick } = await scene();
  core.setNow('2025-02-10T09:00:00.000Z');
  // The months have no year, so they are read into 2025, the year of the book. With the clock at
  // February 2025 they would lie ahead, from 30 November on. The sum in the message is that of the
  // four amounts: 800 + 200 + 900 + 200 = 2,100.
  const { input } = await pick('aylar.csv', 'Ay;Satış;Kira\nKasım;800;200\nAralık;900;200');
  await expect(owner.call('defter.iceAktar', input)).rejects.toThrow('ilki 30.11.2025, toplam 2.100,00 ₺');
});

test('what January pays for December is asked about in a merchant’s cash book alone', async () => {
  const rents =
    'Tarih;Açıklama;Gelir;Gider\n05.01.2025;Aralık 2024 kirası;900;\n06.01.2025;Daire kirası;800;';
  // Only the first row is December's wage. Two other rows have the name of a month as part of a
  // person's name, and the last one pays January's own wage. The expected question therefore names
  // 900 and one description.
  const wages =
    'Tarih;Açıklama;Gelir;Gider\n05.01.2025;Maaş Aralık;;900\n06.01.2025;Satış;3.000;\n07.01.2025;Kasım Usta tamirat;;70\n08.01.2025;Eylül Demir maaş;;800\n31.01.2025;Maaş Ocak;;800';
  // Gives the doubts about costs of the year before for one cash book in a fresh scene. Without
  // arguments it is a merchant's book with the wages above; undefined for the type keeps the
  // scene's default while another list is given.
  const doubtsOf = async (bookType?: 'serbest_meslek', list = wages) => {
    const { owner, pick } = await scene(bookType);
    const { doubts } = await owner.call('defter.onizle', (await pick('kasa.csv', list)).input);
    return doubts.filter((text) => /önceki yılın (?:ayını|Aralık)/.test(text));
  };
  expect(await doubtsOf()).toEqual([expect.stringContaining('(toplam 900,00 ₺): “Maaş Aralık”.')]);
  expect(await doubtsOf('serbest_meslek')).toEqual([]);
  expect(await doubtsOf(undefined, rents)).toEqual([]);
  const rent = 'Tarih;Açıklama;Gelir;Gider\n05.01.2025;FAST SELİN DEMİR KİRA ARALIK;900;';
  expect(await doubtsOf(undefined, rent)).toEqual([]);
  // November's premium was due in December: it is a cost of the year that pays it.
  const inFigures =
    'Tarih;Açıklama;Gelir;Gider\n05.01.2025;ALİ ER 12/2024 MAAŞ;;900\n09.01.2025;SGK PRİM 11/2024;;7\n26.01.2025;MUHTASAR ÖDEMESİ;;50\n28.01.2025;SGK PRİM 2024/12;;400\n29.01.2025;KIRTASİYE 28/12/2024;;3';
  expect(await doubtsOf(undefined, inFigures)).toEqual([expect.stringContaining('(toplam 1.350,00 ₺)')]);
  // No word of the month: of the wages those of its first half, and no owner's premium alone.
  const untold = (wages: string) =>
    `Tarih;Açıklama;Gelir;Gider\n26.01.2025;MUHTASAR ÖDEMESİ;;50\n28.01.2025;SGK PRİM ÖDEMESİ;;400${wages}`;
  // Here no text names December. The wage of 5 January counts as the old month's and that of the
  // 30th doesn't, so the sum is again 900 + 50 + 400 = 1,350. The freelancer's book asks nothing,
  // and without any wage beside them the two payments ask nothing either.
  const paid = untold('\n05.01.2025;ALİ ER MAAŞ;;900\n30.01.2025;ECE SU MAAŞ;;800');
  expect(await doubtsOf(undefined, paid)).toEqual([expect.stringContaining('(toplam 1.350,00 ₺)')]);
  expect(await doubtsOf('serbest_meslek', paid)).toEqual([]);
  expect(await doubtsOf(undefined, untold(''))).toEqual([]);
});

// A rent counts as the next year's when its text names January without a past year, or when the
// months that it pays for reach over the turn. Six months from 1 November end in April, six from 1
// July in December. In “Daire 5 aylık” the 5 is the flat's number, and the same text with a month
// in it in two months running belongs to a name.
test.each([
  ['31.12.2025;Ocak kirası;900', 1],
  ['20.12.2025;Daire kirası Ocak 2026;900', 1],
  ['31.12.2025;Aralık kirası;900', 0],
  ['15.12.2025;15 Aralık - 15 Ocak kirası;900', 0],
  ['20.12.2025;Ocak 2025 kirası;900', 0],
  ['05.11.2025;Ali Ocak daire kirası;900\n05.12.2025;Ali Ocak daire kirası;900', 0],
  ['01.09.2025;Yıllık kira peşin (Eylül 2025 - Ağustos 2026);900', 1],
  ['01.11.2025;6 aylık kira peşin;900', 1],
  ['01.07.2025;6 aylık kira peşin;900', 0],
  ['01.12.2025;Daire 5 aylık kira;900', 0],
])('of a landlord’s “%s” %i is asked about as the next year’s', async (rents, asked) => {
  const { core, owner, pick } = await scene();
  core.setNow('2026-01-10T09:00:00.000Z');
  // One ordinary rent of October stands before the rows of the case, so that the list has a
  // payment about which nothing is to be asked.
  const list = `Tarih;Açıklama;Gelir\n05.10.2025;Daire kirası;800\n${rents}`;
  const { input } = await pick('kira.csv', list);
  const { doubts } = await owner.call('defter.onizle', { ...input, defaultKind: 'gelir' });
  expect(doubts.filter((text) => text.includes('GVK md. 72'))).toHaveLength(asked);
});

test.each([
  ['Kiracı;Ait Olduğu Ay', 'Ocak 2026', 1],
  ['Ad Soyad;Kira Dönemi', '01/2026', 1],
  ['Kiracı;Ay', 'Aralık', 0],
])('which month a rent is for may stand under “%s”: %s', async (headings, month, asked) => {
  const { core, owner, pick } = await scene();
  core.setNow('2026-01-10T09:00:00.000Z');
  // The rows before the last tell their month in the same manner as the case does, in figures or
  // in words, so that the column is uniform. They are December's own rents. Only the last row,
  // paid on 31 December, bears the month under test, and with “Aralık” it is December's, too.
  const own = month.includes('/') ? '12/2025' : 'Aralık 2025';
  const list = `Dükkan;${headings};Brüt;Stopaj;Net;Ödeme Tarihi\n1;Ada Ltd.;${own};25.000;5.000;20.000;03.12.2025\n2;Berber Suat;${own};18.750;3.750;15.000;05.12.2025\n1;Ada Ltd.;${month};25.000;5.000;20.000;31.12.2025`;
  const { input } = await pick('kira.csv', list);
  const { doubts } = await owner.call('defter.onizle', { ...input, defaultKind: 'gelir' });
  expect(doubts.filter((text) => text.includes('GVK md. 72'))).toHaveLength(asked);
});

test.each([
  ['Daire kirası', 0],
  ['Tamir', 1],
])('beside “%s”, an advance may be for unfinished work %i times', async (description, asked) => {
  const { owner, pick } = await scene();
  // The advance of 900 for a summer house is the same in both cases. Beside the rent of a flat it
  // is not questioned, while beside a repair it may be for work that isn't finished. So what the
  // rest of the list is about decides.
  const list = `Tarih;Açıklama;Gelir;Gider\n05.04.2025;${description};800;\n12.04.2025;Yazlık kaporası;900;\n13.04.2025;Su;;90`;
  const { input } = await pick('gelir.csv', list);
  const { doubts } = await owner.call('defter.onizle', input);
  expect(doubts.filter((text) => text.includes('kapora'))).toHaveLength(asked);
});

test.each([
  ['Daire kirası', 0],
  ['Dükkan kirası', 1],
])('beside “%s” the rent of his own home is asked about %i times', async (description, asked) => {
  const { owner, pick } = await scene();
  // The second row is a cost of 90 for the user's own home and stays the same. Beside the income
  // from a flat it passes, beside that from a shop it is asked about. The count is of all doubts,
  // so nothing else in these short lists may be questioned.
  const list = `Tarih;Açıklama;Gelir;Gider\n05.04.2025;${description};800;\n12.04.2025;Oturduğum evin kirası;;90`;
  const { doubts } = await owner.call('defter.onizle', (await pick('kira.csv', list)).input);
  expect(doubts).toHaveLength(asked);
});

test('names that the book has are asked about only where something else may bear them', async () => {
  const { owner, pick } = await scene();
  // The text ends in the middle of the first day, so each call begins its rows with the month:
  // “1.2025;…” becomes 05.01.2025. The later rows bring their whole dates.
  const heading = 'Tarih;Açıklama;Giriş;Çıkış\n05.0';
  const openOf = async (rows: string) => {
    const { input } = await pick('kasa.csv', heading + rows);
    const { doubts } = await owner.call('defter.onizle', input);
    const open = doubts.filter((text) => text.startsWith('Açıklaması'));
    return { input, open: [...open.join().matchAll(/“(.+?)”/g)].map(([, name]) => name) };
  };
  const first = await openOf(
    '1.2025;Balata (Ocak);;900\n06.01.2025;Oje;;50\n06.01.2025;Mal alımı Ege;;80\n07.01.2025;Satış;3.000;',
  );
  // Two descriptions say nothing certain of what was paid and are asked about, while a purchase of
  // goods and a sale explain themselves. Without consent the import is refused and names the open
  // ones, so the book stays as it was until the next call accepts them.
  expect(first.open).toEqual(['Balata (Ocak)', 'Oje']);
  await expect(owner.call('defter.iceAktar', first.input)).rejects.toThrow('Balata');
  await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
  // The first name is known although its case and its addition have changed, and its 1,100 is near
  // the earlier 900. The second is known by its word, but 9,000 against 50 is a different order of
  // size, so it is asked again. The third is new.
  const next = await openOf('2.2025;BALATA 2;;1.100\n06.02.2025;Oje;;9.000\n07.02.2025;Mont;;700');
  expect(next.open).toEqual(['Oje', 'Mont']);
});

const CASH_BOOK =
  'Tarih;Açıklama;Gelir;Gider\n05.01.2025;Satış;1.000;\n06.01.2025;Kira;;300\n07.01.2025;Elektrik;;120\n12.01.2025;Satış;900;';
// The variants are made from the same text by replacing parts of it. In the fourth the totals
// agree: 1,000 + 900 = 1,900 of income and 300 + 120 = 420 of costs. In the last a 7 goes before
// the closing digits of the data rows, 300 becoming 7,300, so that the days agree but no amount
// does. This is another shop's month and nothing is asked.
test.each([
  ['with another amount', CASH_BOOK.replace('300', '350'), 'dosyada 06.01.2025 Kira 350,00 ₺'],
  ['on another day', CASH_BOOK.replace('06.01', '08.01'), 'dosyada 08.01.2025 Kira 300,00 ₺'],
  ['in other words', CASH_BOOK.replaceAll('Satış', 'Ciro').replace('Kira', 'Dükkan kirası'), '3 kayıt'],
  [
    'with its totals alone',
    'Ay;Gelir;Gider\nOcak;1.900;420',
    'gelirleri ve giderleri aynı toplamla var (Ocak 2025)',
  ],
  ['with the next week’s entries', `${CASH_BOOK}\n19.01.2025;Satış;900;`, null],
  ['for another shop', CASH_BOOK.replace(/\d+;*(?=\n|$)/g, (amount) => `7${amount}`), null],
])('a month that comes again %s asks before it counts twice', async (_, again, said) => {
  const { owner, pick } = await scene();
  await owner.call('defter.iceAktar', (await pick('ocak.csv', CASH_BOOK)).input);
  const { doubts } = await owner.call('defter.onizle', (await pick('ocak-2.csv', again)).input);
  expect(doubts).toEqual(said ? [expect.stringContaining(said)] : []);
});

test.each([
  'Tarih;Açıklama;Gelir;Gider\n03.01.2025;Daire 1 Ali Kaya aidat;900;\n04.01.2025;Daire 2 aidatı;900;\n07.01.2025;Elektrik;;80',
  'Tarih;Açıklama;Gelir;Gider\n03.01.2025;Daire 1 Ali Kaya aidat;900;\n07.01.2025;Elektrik;;80',
  'Tarih;Açıklama;Gelir;Gider\n03.01.2025;Toplanan aidatlar;2.700;\n07.01.2025;Elektrik;;80\n08.01.2025;Su;;70',
])('dues of a building’s chart are asked about in its cash book: %s', async (book) => {
  const { owner, pick } = await scene();
  // The chart has three flats at 900 for January, 2,700 together, and February is still empty. The
  // cash books tell the same money as two payments, as a single one, or as one sum of 2,700. In
  // each form it has to be recognised, though names and texts hardly agree.
  const chart = 'Daire No;Ad Soyad;Ocak;Şubat\n1;Ali Kaya;900;\n2;Ece Su;900;\n3;Can Ak;900;';
  await owner.call('defter.iceAktar', { ...(await pick('aidat.csv', chart)).input, defaultKind: 'gelir' });
  const { doubts } = await owner.call('defter.onizle', (await pick('kasa.csv', book)).input);
  expect(doubts.join()).toContain('iki kez sayılır. Öyleyse bu kayıtları almayın.');
});

/**
 * With their VAT these bills are 500 + 100 = 600 and 1,000 + 200 = 1,200, which are the sums that
 * a bank or a cash book shows for them.
 */
const BILLS = `Fatura No;Fatura Tarihi;Gönderici Unvan;Vergiler Hariç Tutar;KDV Tutarı
F1;03.10.2025;Türk Telekomünikasyon A.Ş.;500;100
F2;05.10.2025;İgdaş;1.000;200`;
/**
 * The cost of 49,500 leaves the house in three payments: 32,700 to the worker, 15,500 of premium,
 * which is his 6,000 and the employer's 9,500, and 1,300 of tax.
 */
const PAYROLL = `Adı Soyadı;Brüt Ücret;SGK İşçi;Gelir Vergisi;Net Ücret;SGK İşveren;Toplam Maliyet;Tarih
Hasan Usta;40.000;6.000;1.300;32.700;9.500;49.500;31.10.2025`;
/**
 * The flat's rent arrives whole, while of the shop's 30,000 a tax of 6,000 is withheld and 24,000
 * arrive. A receipt may therefore differ from the amount that the list of rents counts.
 */
const RENTS = `Kiracı;Taşınmaz;Tarih;Brüt Kira;Stopaj;Net Kira
Ali Ak;Daire 3;01.11.2025;15.000;0;15.000
Mavi Optik Ltd. Şti.;Dükkân;03.11.2025;30.000;6.000;24.000`;
/**
 * One report of a till with two rates in a single row. The next constant tells the same day and
 * sums in two rows, with the number split into a series and a sequence, so the two can't be
 * matched by their numbers.
 */
const TILL_REPORTS = 'Z No;Tarih;%1 Matrah;%1 KDV;%10 Matrah;%10 KDV\n301;01.11.2025;5.010;50,10;2.000;200';
const DECLARED = `Tarih;Seri No;Sıra No;Unvan;Tutar (KDV Hariç);KDV Oranı (%);KDV Tutarı
01.11.2025;Z;301;Muhtelif;5.010;1;50,10\n01.11.2025;Z;301;Muhtelif;2.000;10;200`;

// The last figure of a case is the money that has to be asked about. Bills: 600 + 1,200. Payroll:
// 32,700 + 15,500 + 1,300. Without a total: 29,430 + 11,812 + 320 = 41,562, the wage of 35,000
// with the share of 6,562. Rents: 15,000 + 24,000, while the other flat's 15,000 stays out. The
// petty costs meet one bill by its sum alone, so nothing is asked.
test.each([
  [
    'bills',
    BILLS,
    'gider',
    'Gider\n16.10.2025;Telefon;600\n17.10.2025;Isınma;1.200\n18.10.2025;Çay;300',
    1800,
  ],
  [
    'a payroll',
    PAYROLL,
    'gider',
    'Gider\n05.11.2025;Maaşlar;32.700\n26.11.2025;SGK;15.500\n26.11.2025;Muhtasar;1.300\n27.11.2025;Çay;700',
    49_500,
  ],
  [
    'a payroll without a total',
    'Adı Soyadı;Brüt Ücret;SGK İşçi Payı;Net Ücret;SGK İşveren Payı;Tarih\nPelin Ak;35.000;5.250;29.430;6.562;31.10.2025',
    'gider',
    'Gider\n02.11.2025;Kira;12.000\n05.11.2025;MAAŞ PELİN AK;29.430\n26.11.2025;SGK PRİM ÖDEMESİ;11.812\n26.11.2025;GELİR VERGİSİ STOPAJ;320',
    41_562,
  ],
  [
    'rents',
    RENTS,
    'gelir',
    'Gelir\n02.11.2025;FAST ALİ AK KİRA;15.000\n04.11.2025;Dükkân kirası;24.000\n05.11.2025;Daire 4 kirası;15.000',
    39_000,
  ],
  [
    'petty costs beside bills',
    BILLS,
    'gider',
    'Gider\n16.10.2025;Yemek;600\n17.10.2025;Benzin;900\n18.10.2025;Çay;300\n19.10.2025;Kargo;250',
    0,
  ],
] as const)(
  'what two lists tell is asked about whole, whichever comes first: %s',
  async (_, papers, kind, paid, lira) => {
    // Papers first or payments first, the questions must cover the same money. The doubts of both
    // previews are gathered, as the first list meets an empty book and the question can only come
    // with the second.
    for (const isPaidLast of [true, false]) {
      const { owner, pick } = await scene();
      const lists = [papers, `Tarih;Açıklama;${paid}`];
      const doubts: string[] = [];
      for (const [at, list] of (isPaidLast ? lists : lists.toReversed()).entries()) {
        const input = { ...(await pick(`${at}.csv`, list)).input, defaultKind: kind };
        doubts.push(...(await owner.call('defter.onizle', input)).doubts);
        await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
      }
      // Reads the sums out of the texts of two kinds of questions, payments of what is known and
      // things that the book already has. The numbers are in the Turkish manner, so the dot for
      // thousands is taken out before adding: “49.500” becomes 49500.
      const asked = doubts.flatMap((doubt) =>
        /ödemesi olabilir|zaten duruyor/.test(doubt) ? (/toplam ([\d.]+),00/.exec(doubt)?.[1] ?? '') : [],
      );
      expect(asked.reduce((sum, one) => sum + Number(one.replace('.', '')), 0)).toBe(lira);
    }
  },
);

test('dues that a bank’s statement has beside their receipts are left out, but not those of other members', async () => {
  const { owner, pick } = await scene('isletme', 'DERNEK');
  // Two members pay 200 on the same day and a third 500 a week later. The bank shows the first and
  // the third by name, and a payment of 200 by somebody who has no receipt.
  const receipts =
    'Tarih;Makbuz No;Üye Adı;Tutar\n05.01.2025;1;Ali Kaya;200\n05.01.2025;2;Ece Su;200\n12.01.2025;3;Murat Demir;500';
  const bank =
    'Tarih;Açıklama;Tutar;Bakiye\n05.01.2025;GELEN FAST ALİ KAYA AİDAT;200;1.200\n06.01.2025;GELEN FAST HASAN TAN AİDAT;200;1.400\n12.01.2025;GELEN HAVALE MURAT DEMİR AİDATI;500;1.900';
  const listed = { defaultKind: 'gelir' } as const;
  await owner.call('defter.iceAktar', { ...(await pick('makbuz.csv', receipts)).input, ...listed });
  const shown = await owner.call('defter.onizle', {
    ...(await pick('banka.csv', bank)).input,
    ...listed,
  });
  // The two that match by name and sum are left out without a question. The 200 of the other
  // member stays as income, although the second receipt of 200 would fit by its amount. Going by
  // sums alone would lose his payment.
  expect(shown).toMatchObject({ doubts: [], skippedCount: 2, totals: [{ amount: '200.00' }] });
});

// Everybody pays 1,200 and the days are the same in both lists, so who paid is the only thing that
// can tell them apart. Flats 5, 6 and 8 against 5, 6 and 7 agree in two. Another block, other
// names or other plates agree in none. Where the bank names no flat there is nothing that speaks
// against it, and the three are counted.
test.each([
  [
    'APARTMAN',
    'Makbuz No;Daire',
    ['1;1', '2;2', '3;3'],
    ['VELİ CAN DAİRE 5', 'OYA AK DAİRE 6', 'ALİ ER DAİRE 7'],
    0,
  ],
  [
    'APARTMAN',
    'Makbuz No;Daire',
    ['1;5', '2;6', '3;7'],
    ['VELİ CAN DAİRE 5', 'OYA AK DAİRE 6', 'ALİ ER DAİRE 8'],
    2,
  ],
  [
    'APARTMAN',
    'Blok;Daire',
    ['A;5', 'A;6', 'A;7'],
    ['CAN B BLOK D:5', 'OYA B BLOK D:6', 'ALİ B BLOK D:7'],
    0,
  ],
  ['APARTMAN', 'Makbuz No;Daire', ['1;5', '2;6', '3;7'], ['VELİ CAN', 'OYA AK', 'ALİ ER'], 3],
  [
    'DERNEK',
    'Üye No;Ad Soyad',
    ['101;Can Ok', '102;Ela Öz', '103;Ali Ak'],
    ['VELİ CAN', 'OYA AK', 'ALİ ER'],
    0,
  ],
  [
    'DERNEK',
    'Üye No;Ad Soyad',
    ['101;Veli Can', '102;Oya Ak', '103;Ela Öz'],
    ['VELİ CAN 45', 'OYA AK 46', 'ALİ ER 47'],
    2,
  ],
  ['SAHIS', 'Öğrenci', ['Can Ok', 'Ela Öz', 'Ali Ak'], ['VELİ CAN', 'OYA AK', 'ALİ ER'], 0],
  [
    'SAHIS',
    'Plaka',
    ['34 ABC 101', '34 ABC 102', '34 ABC 103'],
    ['34 ABC 201', '34 ABC 202', '34 ABC 203'],
    0,
  ],
] as const)(
  'those who pay alike in two lists of a %s by “%s” %j and %j are left out or asked about once: %i',
  async (...given) => {
    const [companyType, heading, receipts, senders, told] = given;
    const { owner, pick } = await scene('isletme', companyType);
    // The rows get the days from the 5th on by their position, so the first receipt and the first
    // bank row fall on one day. The same builder makes both lists, which keeps them alike in
    // everything but heading and payer.
    const listOf = (headings: string, rows: readonly string[]) =>
      [`Tarih;${headings};Tutar`, ...rows.map((row, at) => `0${at + 5}.01.2025;${row};1.200`)].join('\n');
    const kind = { defaultKind: 'gelir' } as const;
    const cash = await pick('makbuz.csv', listOf(heading, receipts));
    await owner.call('defter.iceAktar', { ...cash.input, ...kind });
    const bank = listOf(
      'Açıklama',
      senders.map((sender) => `GELEN FAST ${sender} AİDAT`),
    );
    const { doubts, skippedCount } = await owner.call('defter.onizle', {
      ...(await pick('banka.csv', bank)).input,
      ...kind,
    });
    // A doubt that doesn't begin with a number of entries gives NaN here and makes the sum fail,
    // so an unexpected kind of question can't pass unseen. Rows that were left out and rows that
    // are asked about are added, as either way is right so long as no row is told twice.
    const counts = doubts.map((doubt) => Number(/^(\d+) kayıt, /.exec(doubt)?.[1]));
    expect(counts.reduce((sum, count) => sum + count, skippedCount)).toBe(told);
  },
);

/**
 * The numbers 1 to 3 begin anew each month, and the sums are the same as well. Only the dates
 * differ, so neither the number nor the amount may decide that an entry is known.
 */
const CLUB = (month: string) => `Tarih;Belge No;Açıklama;Gelir;Gider
03.${month}.2025;1;Aidatlar;18.000;
05.${month}.2025;2;Salon kirası;;12.000
09.${month}.2025;3;Temizlik ücreti;;9.000`;
/**
 * Four days of takings that grow by 1 each: with 8011 they are 8,011 to 8,014, with 8001 they are
 * 8,001 to 8,004. Cash is a steady 3,000 and the rest is by card. The two months come so close
 * that a tolerance in comparing sums would mix them up.
 */
const TAKINGS = (month: string, first: number) =>
  `Tarih;Nakit;Kart;Toplam\n${[0, 1, 2, 3].map((day) => `0${day + 3}.${month}.2025;3000;${first + day - 3000};${first + day}`).join('\n')}`;
/**
 * Two tenants with receipts 1 and 2, the same in each month. The second month has the same
 * numbers, names and rents and differs in its dates alone.
 */
const RENTED = (month: string) =>
  `Belge No;Tarih;Kiracı;Tutar\n1;03.${month}.2025;Ali Ak;18.000\n2;05.${month}.2025;Ece Su;16.500`;
/** Some bills have their number one month, and none the next. */
const BUILDING = (month: string, ...numbers: string[]) => `Tarih;Belge No;Açıklama;Gelir;Gider
03.${month}.2025;;Aidatlar;18.000;
05.${month}.2025;${numbers[0]};Asansör bakımı;;1.850
09.${month}.2025;${numbers[1]};Temizlik ücreti;;9.100`;

test.each([
  ['whose numbers begin anew', ['10', '11', '12'].map(CLUB), null],
  ['whose tenants pay the same', ['11', '12'].map(RENTED), 'gelir' as const],
  ['of takings that hardly differ', [TAKINGS('11', 8011), TAKINGS('12', 8001)], 'emtia_satis' as const],
  ['with a bill whose number is missing', [BUILDING('10', 'A211', ''), BUILDING('11', '', 'K33')], null],
])('no month of a list %s repeats or pays an earlier one', async (_, files, defaultKind) => {
  const { core, owner, pick } = await scene();
  for (const [at, file] of files.entries()) {
    // A minute passes between the imports, so that they are told apart by when they came. The
    // clock stands after the months in the lists, whose entries all lie in the past.
    core.setNow(`2026-01-15T09:0${at}:00.000Z`);
    const { input } = await pick('defter.csv', file);
    const asked = { ...input, ...(defaultKind && { defaultKind }) };
    expect((await owner.call('defter.onizle', asked)).doubts).toEqual([]);
    // No consent and no onlyNew is given here. The import goes through only if nothing is doubtful
    // and nothing is a duplicate, and no row may be skipped.
    expect(await owner.call('defter.iceAktar', asked)).toMatchObject({ skipped: 0 });
  }
});

test('workers who earn alike are paid in cash or by bank without a question', async () => {
  const { owner, pick } = await scene();
  const listOf = (...names: string[]) =>
    ['Tarih;Açıklama;Tutar', ...names.map((name) => `28.03.2025;${name};22.104`)].join('\n');
  const kind = { defaultKind: 'gider', acceptDoubts: true } as const;
  // Three workers are paid in one list and three others in the next, all with 22,104 on the same
  // day. The names are the only difference. The second list must not pass for the bank's side of
  // the first, so that six wages count.
  await owner.call('defter.iceAktar', {
    ...(await pick('k.csv', listOf('Ali Er maaş', 'Can Ok maaş', 'Ela Öz maaş'))).input,
    ...kind,
  });
  const bank = await pick('b.csv', listOf('VELİ TAŞ MAAŞ', 'OYA AK MAAŞ', 'ECE TAN MAAŞ'));
  const { doubts } = await owner.call('defter.onizle', { ...bank.input, defaultKind: 'gider' });
  expect(doubts.filter((doubt) => !doubt.startsWith('Açıklaması'))).toEqual([]);
});

test('a chart of months and the bank that paid it are asked about once', async () => {
  const { owner, pick } = await scene('isletme', 'APARTMAN');
  const kind = { defaultKind: 'gelir' } as const;
  // The chart has four dues of 1,200, two flats in two months. The bank's two payments of January
  // meet January's alone, so the question is about 2,400 and comes once, not again for February.
  const chart = 'Daire;Ad Soyad;Ocak;Şubat\n1;Can Ok;1.200;1.200\n2;Ela Öz;1.200;1.200';
  await owner.call('defter.iceAktar', { ...(await pick('aidat.csv', chart)).input, ...kind });
  const bank =
    'Tarih;Açıklama;Tutar\n05.01.2025;CAN OK DAİRE 1 AİDAT;1.200\n06.01.2025;ELA ÖZ DAİRE 2 AİDAT;1.200';
  const { doubts } = await owner.call('defter.onizle', { ...(await pick('banka.csv', bank)).input, ...kind });
  expect(doubts).toEqual([expect.stringContaining('toplam 2.400,00 ₺')]);
});

// The cash book sends 10,000 to the bank. If the bank shows the same 10,000 as paid in, it is
// moved money and the income stays at the donation of 700. With 9,000 the sums don't agree, so it
// counts, 9,700 in all, and is asked about. A transfer from a member is income even with the
// matching sum: 10,700.
test.each([
  ['KASADAN YATAN', 10_000, 700, 0],
  ['ATM PARA YATIRMA 0123', 10_000, 700, 0],
  ['ATM PARA YATIRMA 0123', 9000, 9700, 1],
  ['GELEN FAST ALİ ER AİDAT', 10_000, 10_700, 0],
])(
  'of a club’s own cash “%s” of %i in its bank leaves %i of income and is asked about %i times',
  async (...given) => {
    const [paidIn, lira, income, asked] = given;
    const { owner, pick } = await scene('isletme', 'DERNEK');
    const cash =
      'Tarih;Açıklama;Giriş;Çıkış\n02.03.2025;Üye aidatları;12.000;\n06.03.2025;Bankaya yatırılan;;10.000';
    // The balance is carried along with the amount under test: 1,700 and the sum paid in, then 90
    // less. The statement thus stays consistent in each case.
    const bank = `Tarih;Açıklama;Tutar;Bakiye\n03.03.2025;GELEN FAST OYA AK BAĞIŞ;700;1.700\n06.03.2025;${paidIn};${lira};${1700 + lira}\n07.03.2025;Elektrik faturası;-90;${1610 + lira}`;
    await owner.call('defter.iceAktar', (await pick('kasa.csv', cash)).input);
    const { input } = await pick('banka.csv', bank);
    const { doubts, totals } = await owner.call('defter.onizle', input);
    expect([totals.find(({ kind }) => kind === 'gelir')?.amount, doubts.length]).toEqual([
      `${income}.00`,
      asked,
    ]);
    // The other way round the book has it already.
    const other = await scene('isletme', 'DERNEK');
    await other.owner.call('defter.iceAktar', {
      ...(await other.pick('banka.csv', bank)).input,
      acceptDoubts: true,
    });
    const later = await other.owner.call('defter.onizle', (await other.pick('kasa.csv', cash)).input);
    expect(later.doubts).toHaveLength(Number(!paidIn.includes('FAST') && lira === 10_000));
  },
);

test('what a customer abroad has paid of an invoice, less the charges of banks, is no further income', async () => {
  const { owner, pick } = await scene();
  const sold = 'Fatura No;Tarih;Alıcı;Açıklama;Matrah;KDV\nA1;03.03.2025;ACME GMBH;Yazılım;10.000;0';
  const invoices = await pick('fatura.csv', sold);
  await owner.call('defter.iceAktar', { ...invoices.input, defaultKind: 'emtia_satis', acceptDoubts: true });
  // Of the invoice of 10,000 the bank received 9,985, so 15 stayed with the banks on the way. The
  // sum alone wouldn't match, but the sender's name does, and the receipt is left out. The income
  // that remains is the 700 of another sender.
  const came = '12.03.2025;GELEN SWIFT ACME GMBH;9.985;9.985\n13.03.2025;GELEN EFT CAN TAN;700;10.685';
  const bank = `Tarih;Açıklama;Tutar;Bakiye\n${came}\n14.03.2025;Kırtasiye;-90;10.595`;
  const { totals } = await owner.call('defter.onizle', (await pick('banka.csv', bank)).input);
  expect(totals.find(({ kind }) => kind === 'gelir')?.amount).toBe('700.00');
});

test('a shop’s cash in its bank is asked about once, and is moved money where the book has the month’s taxed sales', async () => {
  const { owner, pick } = await scene();
  const previewOf = async (month: string) => {
    // The cash paid in grows with the month, 903, 904 and 905, so no month repeats another. The
    // balances are computed from it.
    const cash = 900 + Number(month);
    const rows = `04.${month}.2025;STAJ DEVLET KATKISI;600;1.600\n05.${month}.2025;NAKİT YATIRMA;${cash};${1600 + cash}\n06.${month}.2025;Kırtasiye;-90;${1510 + cash}`;
    const { input } = await pick(`${month}.csv`, `Tarih;Açıklama;Tutar;Bakiye\n${rows}`);
    const { doubts, totals } = await owner.call('defter.onizle', input);
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
    return [doubts.length, totals.find(({ kind }) => kind === 'gelir')?.amount];
  };
  // In March the cash counts as income and is asked about: 600 + 903 = 1,503. In April the
  // accepted answer holds and 1,504 counts without a question. In May the till's report has
  // brought the month's taxed sales, so the 905 are their money on its way to the bank and only
  // the 600 remain.
  expect(await previewOf('03')).toEqual([1, '1503.00']);
  expect(await previewOf('04')).toEqual([0, '1504.00']);
  const till = await pick('z.csv', 'Tarih;Z No;Satış;KDV\n03.05.2025;7;2000;200');
  await owner.call('defter.iceAktar', { ...till.input, defaultKind: 'emtia_satis', acceptDoubts: true });
  expect((await previewOf('05'))[1]).toBe('600.00');
});

test('a bank’s minus pays the invoice that the book has of its sender', async () => {
  const { owner, pick } = await scene();
  const invoices = 'Fatura No;Tarih;Gönderici Unvan;Matrah;KDV\nK1;02.11.2025;Kaya Toptan A.Ş.;10.000;100';
  // The invoice is 10,000 and a VAT of 100, so 10,100 are due, and that is what went to the same
  // seller. The bank writes the name shorter and in capitals. The payment is left out, and the
  // stationery remains as the one cost.
  const bank =
    'Tarih;Açıklama;Tutar;Bakiye\n05.11.2025;EFT KAYA TOPTAN;-10.100;9.900\n06.11.2025;Kırtasiye;-400;9.500';
  await owner.call('defter.iceAktar', {
    ...(await pick('gelen.csv', invoices)).input,
    defaultKind: 'emtia_alis',
  });
  const { input } = await pick('banka.csv', bank);
  const { entries } = await owner.call('defter.onizle', { ...input, defaultKind: 'gider' });
  expect(entries).toMatchObject([{ description: 'Kırtasiye', amountMinor: 400_00 }]);
});

// Both orders are tried, since the numbers are compared from either side: in one list the report
// is 301, in the other a series and a sequence of their own. Day and sums, 5,010 with 50.10 and
// 2,000 with 200, have to be enough to find a single repeated document.
test.each([
  [TILL_REPORTS, DECLARED],
  [DECLARED, TILL_REPORTS],
])(
  'a till’s report is known by its day and sums where a list numbers it otherwise',
  async (first, second) => {
    const { owner, pick } = await scene();
    const sold = { defaultKind: 'emtia_satis' } as const;
    await owner.call('defter.iceAktar', { ...(await pick('a.csv', first)).input, ...sold });
    const { duplicates } = await owner.call('defter.onizle', {
      ...(await pick('b.csv', second)).input,
      ...sold,
    });
    expect(duplicates).toMatchObject([{ existing: true }]);
  },
);

test('a fee of this year whose document is last year’s is asked for until that year’s book has its day', async () => {
  const { owner, place, periodOf, pick } = await scene('serbest_meslek');
  const before = await periodOf(2024);
  // Receipt 3 was written in December 2024 and paid on 15 January 2025. A freelancer's fee counts
  // in the year that it was received, so it belongs into this year's profit, but the document has
  // its place in the book of 2024.
  const list =
    'Makbuz No;Tarih;Müvekkil;Brüt;Stopaj;KDV;Tahsilat Tarihi\n3;28.12.2024;Ak;30.000;6.000;6.000;15.01.2025\n5;12.01.2025;Ece;4.000;0;800;12.01.2025';
  const asked = async () => {
    const { input } = await pick('makbuz.csv', list);
    return owner.call('defter.onizle', { ...input, defaultKind: 'gelir' });
  };
  const { doubts, entryCount } = await asked();
  // The list alone can't bring that fee in: one entry is ready, receipt 5, and for the other the
  // user is asked. The sum in the question is the fee before taxes, 30,000.
  expect([entryCount, doubts]).toEqual([1, [expect.stringMatching(/toplam 30\.000,00 ₺\): 3 · Ak/)]]);
  const fee = { documentNo: '3', counterparty: 'Ak', description: 'Dava', amountMinor: 30_000_00 };
  await owner.call('defter.kayitEkle', {
    ...before,
    rows: [
      {
        ...fee,
        entryDate: '2024-12-28',
        documentType: 'smm',
        kind: 'gelir',
        vatRate: '0.2',
        vatMinor: 6_000_00,
        withholdingMinor: 6_000_00,
        collected: true,
        collectedOn: '2025-01-15',
      },
    ],
  });
  expect((await asked()).doubts).toEqual([]);
  // The entry in the old year's book bears the day of payment in 2025, and so this year's summary
  // counts its 30,000. Receipt 5 was only previewed in this test, which is why its 4,000 aren't in
  // the profit.
  expect((await owner.call('defter.ozet', place)).summary?.profit.value).toBe('30000');
});

test('what a list has of another year is told until that year’s book has it', async () => {
  const { core, owner, place, periodOf, pick } = await scene();
  core.setNow('2026-01-12T09:00:00.000Z');
  const next = await periodOf(2026);
  // Previews and then imports with onlyNew, so each call leaves its own new rows in the book it is
  // given. The steps below build on one another, and their order matters.
  const doubtsOf = async (list: string, into = place) => {
    const { input } = await pick('liste.csv', `Tarih;Belge No;Kayıt Türü;Tutar\n${list}`, into);
    const { doubts } = await owner.call('defter.onizle', input);
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true, onlyNew: true });
    return doubts;
  };
  const january = '30.12.2025;A3;Alış;40.000\n08.01.2026;A4;Alış;7.000';
  // Whoever came with the new year has no book of the old one.
  expect(await doubtsOf(january, next)).toEqual([]);
  const december = '03.12.2025;A1;Alış;900\n07.01.2026;G1;Gelir;17.000';
  // G1 of January 2026 stands in a list for 2025, and the new year's book has A4 by now but not
  // G1, so its 17,000 are told as missing there.
  expect(await doubtsOf(december)).toEqual([expect.stringMatching(/^1 kayıt 2026 yılının.*17\.000,00/)]);
  expect(await doubtsOf(`${january}\n09.01.2026;A5;Alış;80`, next)).toEqual([
    expect.stringMatching(/^1 kayıt 2025 yılının.*40\.000,00/),
  ]);
  // This load brings A3 into the book of 2025, and A4 is known in that of 2026, so nothing is
  // missing on either side. From here on the list of January is quiet in the new book, too.
  expect(await doubtsOf(january)).toEqual([]);
  expect(await doubtsOf(`${january}\n10.01.2026;A6;Alış;90`, next)).toEqual([]);
  // Both rows of the list lead nowhere: A1 is in this book already and G1 belongs to 2026, whose
  // book still lacks it. The import has nothing new to add and is refused, and the message names
  // the 17,000 that would otherwise be lost.
  await expect(doubtsOf(december)).rejects.toThrow(/yeni kaydı yok.*17\.000,00/);
});

test('a day typed with the old year is asked about as such in both years’ books, until one has it', async () => {
  const { owner, place, periodOf, pick } = await scene();
  const before = await periodOf(2024);
  // The middle receipt, number 32, lies between the 4th and the 12th of January by its place and
  // number, and yet its year is 2024. The rows around it make it likely that the old year was
  // typed by habit.
  const list =
    'Tarih;No;Kayıt Türü;Tutar\n04.01.2025;31;Satış;43\n08.01.2024;32;Satış;52\n12.01.2025;33;Satış;47';
  const doubtsIn = async (into: typeof place) => {
    const { input } = await pick('Ocak.csv', list, into);
    const { doubts } = await owner.call('defter.onizle', input);
    return doubts.filter((text) => `${text}`.includes('yılı yanlış'));
  };
  // The same row is judged from two sides. For the book of 2025 it lies outside the period and
  // isn't added, so the user is told which day may be meant. In the book of 2024 it would come in,
  // so there he is advised not to take it.
  expect([await doubtsIn(place), await doubtsIn(before)]).toEqual([
    [expect.stringMatching(/52,00 ₺ \(08.01.2024 yerine 08.01.2025\).*Bu döneme eklenmez/)],
    [expect.stringMatching(/Öyleyse bu kayıtları almayın/)],
  ]);
  // After the list with the right day was loaded into 2025, that book has the receipt. The wrong
  // row then raises no question in either year.
  const { input } = await pick('Ocak.csv', list.replace('08.01.2024', '08.01.2025'));
  await owner.call('defter.iceAktar', input);
  expect([await doubtsIn(place), await doubtsIn(before)]).toEqual([[], []]);
});

test('a whole list typed with the old year is asked about in both years’ books, until one has it', async () => {
  const { core, owner, place, periodOf, pick } = await scene();
  core.setNow('2026-02-03T09:00:00.000Z');
  const now = await periodOf(2026);
  const list = (month: string) =>
    `Tarih;Kayıt Türü;Açıklama;Tutar\n05.${month};Satış;Günlük satış;43\n12.${month};Satış;Günlük satış;52`;
  const load = async (text: string, into: typeof place) =>
    owner.call('defter.iceAktar', { ...(await pick('satış.csv', text, into)).input, acceptDoubts: true });
  const doubtsIn = async (into: typeof place) => {
    const { doubts } = await owner.call(
      'defter.onizle',
      (await pick('satış 01.csv', list('01.2025'), into)).input,
    );
    return doubts.filter((text) => `${text}`.includes('alışkanlıkla'));
  };
  // December is loaded first, so that the book of 2025 is in use and has a list of this kind. Its
  // amounts are replaced by 61, lest they agree with those of the list under test.
  await load(list('12.2025').replaceAll(/43|52/g, '61'), place);
  // Here no row stands out, as both bear the old year. What speaks against it is that the clock is
  // at the start of 2026 and that the list would fit January of that year. Once the same rows are
  // in the book of 2026, neither book asks any more.
  expect([await doubtsIn(now), await doubtsIn(place)]).toEqual([
    [expect.stringMatching(/hepsi Ocak 2025 .*Ocak 2026 listesiyse.*Bu döneme eklenmez/)],
    [expect.stringMatching(/Öyleyse bu kayıtları almayın/)],
  ]);
  await load(list('01.2026'), now);
  expect([await doubtsIn(now), await doubtsIn(place)]).toEqual([[], []]);
});

test('money that came or went for invoices of the book asks before it counts again', async () => {
  const { owner, pick } = await scene();
  // With VAT these come to 10,800 for the sales, 612.36 for electricity, 505 for goods and 240 for
  // the bank. The lists that follow are only previewed, so each of them meets this same book.
  const invoices =
    'Tarih;Belge No;Tür;Firma;Matrah;KDV\n31.03.2025;Z1;Satış;;9.000;1.800\n05.03.2025;E1;Alış;Enerjisa;510,30;102,06\n06.03.2025;M1;Alış;Metro;500;5\n07.03.2025;B1;Alış;Ege Bankası;200;40';
  await owner.call('defter.iceAktar', (await pick('faturalar.csv', invoices)).input);
  const asked = async (list: string) => {
    const { input } = await pick('liste.csv', list);
    return owner.call('defter.onizle', { ...input, defaultKind: 'gelir' });
  };
  const card = await asked('Tarih;Kart;Tutar\n07.03.2025;Bonus;4.000');
  // The sales have no customer, and the 4,000 by card are less than their total. So it can't be
  // matched with one invoice and is asked about against the 10,800 as a whole.
  expect(card.doubts).toEqual([expect.stringContaining('KDV dahil 10.800,00 ₺')]);
  const cash = await asked(
    'Tarih;Açıklama;Giren;Çıkan\n12.03.2025;Elektrik;;612,36\n13.03.2025;Metro ödemesi;;505\n13.03.2025;Elektrik ödemesi;;612,36\n13.03.2025;SGK ödemesi;;612,36\n14.03.2025;Yevmiye;;800',
  );
  // Rows 3 and 4 call themselves payments, name what the invoices are for and have their sums, 505
  // and 612.36, so they are left out. Row 2 has the sum of the electricity bill without saying
  // that it pays it, and is asked about. Premium and day's wage are of their own kind, even with
  // the same 612.36.
  expect(cash.skipped.map(({ rowNo }) => rowNo)).toEqual([3, 4]);
  // One bill is paid once.
  expect(cash.doubts).toEqual([expect.stringContaining('(toplam 612,36 ₺): “Elektrik”')]);
  const bank = await asked(
    'Tarih;Tür;Firma;Açıklama;Tutar\n13.03.2025;Gider;Ege Bankası;Elektrik ödemesi;612,36\n13.03.2025;Gider;Ege Bankası;EFT masrafı;612,36',
  );
  // The bank stands as the party in both rows and has an invoice of its own in the book. The first
  // row still pays the electricity bill, by its description and sum. The second is a charge of the
  // bank with the same sum, and stays.
  expect(bank.skipped.map(({ rowNo }) => rowNo)).toEqual([2]);
});

test('invoices of what the book has as mere money ask before it counts again', async () => {
  const { owner, pick } = await scene();
  const cash = 'Tarih;Açıklama;Giriş;Çıkış\n03.11.2025;Güven Okul servis;54.000;';
  await owner.call('defter.iceAktar', { ...(await pick('kasa.csv', cash)).input, acceptDoubts: true });
  // The invoice is 45,000 and a VAT of 9,000, together the 54,000 that the cash book had entered
  // as plain income. Day and customer agree as well. The invoice is the better paper, so the
  // question names the entry that is in the book.
  const invoices =
    'Tarih;Fatura No;Müşteri;Açıklama;Matrah;KDV\n03.11.2025;Y1;Güven Okul;Servis;45.000;9.000';
  const { input } = await pick('faturalar.csv', invoices);
  const { doubts } = await owner.call('defter.onizle', { ...input, defaultKind: 'gelir' });
  expect(doubts).toEqual([expect.stringContaining('“Güven Okul servis”')]);
});

test.each([
  ['serbest_meslek', '20.10.2025', ['06.01.2026'], ['06.01.2026']],
  ['isletme', '20.12.2025', ['06.01.2026'], ['06.01.2026']],
  ['serbest_meslek', '29.12.2025', ['30.12.2025', '30.01.2026'], ['30.12.2025']],
] as const)(
  'money that came for a document before its list did is asked about in either year: %s, %s',
  async (...given) => {
    const [bookType, day, paid, asked] = given;
    const { owner, pick, periodOf } = await scene(bookType);
    const later = await periodOf(2026);
    const kind = { defaultKind: 'gelir', acceptDoubts: true } as const;
    for (const paidOn of paid) {
      const bank = `Tarih;Açıklama;Tutar\n${paidOn};GELEN EFT BOZ TEKSTİL A.Ş.;36.000`;
      // A payment of January 2026 goes into the next year's book; undefined for the others falls
      // back to the period of 2025. So the list of documents has to look for its money in a book
      // other than its own.
      const { input } = await pick(`${paidOn}.csv`, bank, paidOn.endsWith('2026') ? later : undefined);
      await owner.call('defter.iceAktar', { ...input, ...kind });
    }
    const list = `Tarih;Belge No;Müşteri;Matrah;KDV\n${day};102;Boz Tekstil A.Ş.;30.000;6.000`;
    const { doubts } = await owner.call('defter.onizle', {
      ...(await pick('belge.csv', list)).input,
      ...kind,
    });
    const days = doubts.flatMap((text) =>
      [...text.matchAll(/\((\d\d\.\d\d\.\d{4}), 36\.000/g)].map(([, one]) => one),
    );
    // The document comes to 30,000 + 6,000 = 36,000, the sum that the bank got. In the third case
    // two receipts have this sum, and only the one that came a day after the document is named. A
    // single document is paid once, and the receipt of a month later is left in peace.
    expect(days).toEqual(asked);
  },
);

test('a car’s tax that the book has is no longer told when its list comes again', async () => {
  const { owner, pick } = await scene();
  const list = 'Tarih;Tür;Açıklama;Tutar\n28.01.2025;Gider;MTV 1. taksit;4.320\n29.01.2025;Gider;Elektrik;90';
  const toldOf = async (input: Awaited<ReturnType<typeof pick>>['input']) =>
    (await owner.call('defter.onizle', input)).assumptions.join();
  const { input } = await pick('ocak.csv', list);
  // The preview says that the car's tax was counted as a cost. This is a note about a new row:
  // when the list comes again and the entry is in the book, the row adds nothing, and the note
  // would be noise.
  expect(await toldOf(input)).toContain('MTV gider sayıldı');
  await owner.call('defter.iceAktar', input);
  expect(await toldOf((await pick('subat.csv', list)).input)).not.toContain('MTV gider sayıldı');
});

test('a rent that a list has without withheld tax is told with what it may come to, but not a firm’s', async () => {
  const { owner, pick } = await scene();
  const assumed = async (landlord: string, vat: string) => {
    const { input } = await pick(
      'liste.csv',
      `Tarih;Tür;Firma;Açıklama;Tutar;KDV\n05.01.2025;Gider;${landlord};Dükkân kirası;16.000;${vat}\n06.01.2025;Gider;Ova;Elektrik;1.000;200`,
    );
    const { assumptions } = await owner.call('defter.onizle', input);
    return assumptions.filter((text) => /stopaj/i.test(text));
  };
  // A rent of 16,000 paid net is 80% of the gross: 16,000 / 0.8 = 20,000, of which 4,000 are
  // withheld. The note is expected for a person as the landlord. A company that charges VAT and a
  // municipality get none.
  expect(await assumed('Veli Tok', '')).toEqual([expect.stringMatching(/brütü 20\.000,.* 4\.000,/)]);
  expect(await assumed('Ada Yapı A.Ş.', '3.200')).toEqual([]);
  expect(await assumed('Çankaya Belediyesi', '')).toEqual([]);
});

test('the withheld tax that typed rents lack is told once for each rent, and never where it was typed, too', async () => {
  const { owner, place, pick } = await scene();
  const type = (entryDate: string, description: string, lira: number) => {
    const amounts = { amountMinor: lira * 100, vatRate: '0', vatMinor: 0, withholdingMinor: 0 };
    const row = { entryDate, documentNo: null, documentType: 'diger', kind: 'gider', description } as const;
    return owner.call('defter.kayitEkle', { ...place, rows: [{ ...row, ...amounts, collected: true }] });
  };
  // The months run one after the other in the same book. January's rent is told, February's equal
  // one isn't told again, and March has a new sum and is told. In April the withheld tax was typed
  // as well: 18,000 net is 22,500 gross, and 4,500 is what it lacks, so nothing is to be told.
  const told: number[] = [];
  for (const [month, description, rent] of [
    ['01', 'Dükkân kirası', 16_000],
    ['02', 'Dükkân kirası', 16_000],
    ['03', 'Kira', 17_000],
    ['04', 'Kira', 18_000],
  ] as const) {
    await type(`2025-${month}-05`, description, rent);
    if (month === '04') await type('2025-04-26', 'Kira stopajı', 4500);
    // The electricity costs 1,001, 1,002 and so on by the month, which keeps its rows apart. The
    // rent stands in the list with the sum that was just typed, so only new rows are imported at
    // the end of each round.
    const { input } = await pick(
      'liste.csv',
      `Tarih;Tür;Firma;Açıklama;Tutar;KDV\n05.${month}.2025;Gider;Veli Tok;Dükkân kirası;${rent};\n06.${month}.2025;Gider;Ova;Elektrik;1.0${month};200`,
    );
    const { assumptions } = await owner.call('defter.onizle', input);
    told.push(assumptions.filter((text) => /stopaj/i.test(text)).length);
    await owner.call('defter.iceAktar', { ...input, onlyNew: true });
  }
  expect(told).toEqual([1, 0, 1, 0]);
});

test('a payment that may be no cost is asked about once, not with each later list nor where it was typed', async () => {
  const { owner, place, pick } = await scene();
  const typed = {
    entryDate: '2025-02-08',
    documentNo: null,
    documentType: 'diger',
    kind: 'gider',
    description: 'Babama borç verdim',
    amountMinor: 912_37,
    vatRate: '0',
    vatMinor: 0,
    withholdingMinor: 0,
    collected: true,
  } as const;
  await owner.call('defter.kayitEkle', { ...place, rows: [typed] });
  const list = 'Tarih;Tür;Açıklama;Tutar\n05.01.2025;Gider;Babama borç;500';
  await owner.call('defter.iceAktar', { ...(await pick('ocak.csv', list)).input, acceptDoubts: true });
  // The longer list has three loans. The 500 of January were accepted with the first list, and the
  // 912.37 were typed by the user himself in slightly other words. Only the 700 are new to him, so
  // the question is about one entry with that sum.
  const { input } = await pick(
    'subat.csv',
    `${list}\n05.02.2025;Gider;Babama borç;700\n08.02.2025;Gider;Babama verilen borç;912,37`,
  );
  expect((await owner.call('defter.onizle', input)).doubts).toEqual([
    expect.stringContaining('1 kayıt gelir ya da gider olmayabilir (toplam 700,00 ₺)'),
  ]);
});

test('what a gross rent has in it asks before it counts again, also a month later', async () => {
  const { owner, pick } = await scene();
  const head = 'Tarih;Tür;Firma;Açıklama;Tutar;Stopaj\n';
  // The gross rent of 31,000 has a tax of 6,200 in it, so 24,800 go to the landlord. Both parts
  // would count a second time if they came as costs of their own.
  const january = `${head}05.01.2025;Gider;Sevda Uçar;Dükkân kirası;31.000;6.200`;
  await owner.call('defter.iceAktar', (await pick('ocak.csv', january)).input);
  // The second depot's rent is 24,800, too, but of another landlord, so it is a cost of its own
  // and isn't asked about. A fifth of it is 4,960, and the tax of that sum is. The staff's tax has
  // the same 6,200 as the shop's and is kept apart by its word.
  const { input } = await pick(
    'subat.csv',
    `${head}05.02.2025;Gider;Sevda Uçar;Dükkân kirası;31.000;6.200
06.02.2025;Gider;Anadolu Bankası;Kira ödemesi;24.800;
06.02.2025;Gider;Ali Er;Depo kirası;24.800;
26.02.2025;Gider;Vergi Dairesi;Kira stopajı;6.200;
26.02.2025;Gider;Vergi Dairesi;Depo kirası stopajı;4.960;
26.02.2025;Gider;Vergi Dairesi;Personel stopajı;6.200;`,
  );
  expect((await owner.call('defter.onizle', input)).doubts).toEqual([
    expect.stringMatching(/^3 kayıt, brüt.*: “Kira ödemesi”, “Kira stopajı”, “Depo kirası stopajı”\./),
  ]);
  // This comes in a file of its own and without the word for rent. Its sum still agrees with the
  // 6,200 withheld from January's rent in the book, which is enough for one question.
  const paid = await pick('odeme.csv', `${head}26.02.2025;Gider;Vergi Dairesi;Stopaj ödemesi;6.200;`);
  expect((await owner.call('defter.onizle', paid.input)).doubts).toHaveLength(1);
});

test.each(['2025-01-06', '2025-01-31'])(
  'the rent after one that was written gross on %s in place of its payment is the next one',
  async (entryDate) => {
    const { owner, place, pick } = await scene();
    const bank = (month: string) =>
      pick(`${month}.csv`, `Tarih;Açıklama;Gelir;Gider\n06.${month}.2025;KİRA ÖDEMESİ ALİ ER;;12000`);
    await owner.call('defter.iceAktar', { ...(await bank('01')).input, acceptDoubts: true });
    const items = (await owner.call('defter.kayitlar', place)).map(({ id, version }) => ({ id, version }));
    await owner.call('defter.kayitlariIptal', { items, reason: 'Brüt yazılacak' });
    // The bank paid 12,000, and the user replaces that by a gross 15,000 with 3,000 withheld,
    // which leaves the same 12,000. On the second of the two days the entry lies six days before
    // February's payment, so nearness in time could make it look like the same rent.
    const paid = { kind: 'gider', expenseCategory: 'kira', documentType: 'diger', vatRate: '0' } as const;
    const amounts = { amountMinor: 15_000_00, vatMinor: 0, withholdingMinor: 3_000_00, collected: true };
    const rows = [{ ...paid, ...amounts, entryDate, description: 'Ocak kirası Ali Er' }];
    await owner.call('defter.kayitEkle', { ...place, rows });
    expect((await owner.call('defter.onizle', (await bank('02')).input)).doubts).toEqual([]);
  },
);

test('a list whose title names another company is previewed with a warning', async () => {
  const { owner, pick } = await scene();
  await owner.call('companies.create', { code: 'CAN', name: 'Can Demir', companyType: 'SAHIS' });
  // The title names a company that exists beside the one whose book is open, which makes a mix-up
  // likely. It is a warning and no refusal, and it is expected as the first of them.
  const { input } = await pick('liste.xlsx', workbookFile({ Liste: [['CAN DEMİR'], ...LIST] }));
  const { warnings } = await owner.call('defter.onizle', input);
  expect(warnings[0]).toContain('bu Can Demir şirketi');
});

test('a list saved as a web page under the name of a workbook is read; a wrong total asks first', async () => {
  const { owner, pick } = await scene();
  const cells = (...row: string[]) => `<tr>${row.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
  // The file is a table of a web page with the ending of a workbook, and it is read by its
  // content. The total row says 9.00 while its one entry has 5.00, so a row may be missing. The
  // import is refused until the user accepts it, and then brings in the one entry.
  const rows = [
    cells('Tarih', 'Belge No', 'Kayıt Türü', 'Tutar'),
    cells('07.01.2025', 'A1', 'Satış', '5,00'),
    cells('Toplam', '', '', '9,00'),
  ];
  const { input } = await pick('liste.xls', `<table>${rows.join('')}</table>`);
  await expect(owner.call('defter.iceAktar', input)).rejects.toThrow(
    'Dosyadaki tutar toplamı 9,00 ₺, okunan 5,00 ₺.',
  );
  expect(await owner.call('defter.iceAktar', { ...input, acceptDoubts: true })).toMatchObject({ created: 1 });
});

test('a long list is read on a thread of its own like a short one', async () => {
  const { owner, pick } = await scene();
  // The days run through March's first 28 again and again. The sales are 0 to 399, together
  // 79,800. The row with 0 makes no entry, hence 399 sales beside 400 rents of 10, which come to
  // 4,000.
  const days = Array.from(
    { length: 400 },
    (_, at) => `${String((at % 28) + 1).padStart(2, '0')}.03.2025;${at};10`,
  );
  const { input } = await pick('liste.csv', ['Tarih;Satış;Kira', ...days].join('\n'));
  expect((await owner.call('defter.onizle', input)).totals).toEqual([
    { kind: 'gider', count: 400, amount: '4000.00', vat: '0.00', names: 'Kira 4.000,00 ₺' },
    { kind: 'emtia_satis', count: 399, amount: '79800.00', vat: '0.00', names: 'Satış 79.800,00 ₺' },
  ]);
});

test('an opened list serves its own user, company and period only', async () => {
  const { core, owner, periodOf, pick } = await scene();
  const { input } = await pick('liste.xlsx', workbookFile({ Liste: LIST }));
  const next = await periodOf(2026);
  // The token stays valid but is tied to the place where it was opened: with another period the
  // call is refused, and so is a sheet that the file doesn't have. For another user the list isn't
  // there at all, with the same code as a token that was used up, even if he may see all
  // companies.
  await expect(owner.call('defter.onizle', { ...input, ...next })).rejects.toThrow('başka bir şirket');
  await expect(owner.call('defter.onizle', { ...input, sheetIndex: 1 })).rejects.toThrow('sayfa');
  const manager = await core.signedIn('yonetici', { allCompanies: true });
  await expect(manager.call('defter.onizle', input)).rejects.toMatchObject({ code: 'BULUNAMADI' });
});

// Two names promise a type that the content doesn't have, one has a type that isn't read, and one
// is a single byte larger than ten times 1,048,576. Each of them has to fail already at opening,
// before any preview.
test.each([
  ['liste.xlsx', 'Tarih;Tutar', 'içeriği uzantısıyla uyuşmuyor'],
  ['liste.csv', pdfFile(), 'içeriği uzantısıyla uyuşmuyor'],
  ['liste.docx', 'Tarih;Tutar', 'Excel (xlsx, xls) veya CSV / TXT dosyası seçin.'],
  ['liste.csv', 'a'.repeat(10 * 1_048_576 + 1), '10 MB sınırını aşıyor'],
])('%s is refused when it isn’t a list', async (name, content, message) => {
  const { pick } = await scene();
  await expect(pick(name, content)).rejects.toThrow(message);
});

test('of a longer list without numbers only what is new comes in; equal rows and an invoice’s rates ask nothing', async () => {
  const { owner, place, pick } = await scene();
  const january =
    'Tarih;Açıklama;Gelir;Gider\n05.01.2025;Aidat;500;\n05.01.2025;Aidat;500;\n31.01.2025;Maaş;;900';
  const load = async (content: string, choice = {}) => {
    const { input } = await pick('liste.csv', content);
    return owner.call('defter.iceAktar', { ...input, ...choice });
  };
  // The two dues of 500 on one day are equal in everything, and both count, as two people may pay
  // alike. When they come again, both are matched with the book: of four rows three are known and
  // one is new.
  expect(await load(january)).toEqual({ created: 3, skipped: 0 });
  const both = `${january}\n05.02.2025;Aidat;500;`;
  await expect(load(both)).rejects.toMatchObject({ details: { requiresConfirmation: true } });
  expect(await load(both, { onlyNew: true })).toEqual({ created: 1, skipped: 3 });
  // One invoice with two rates makes two entries under one number, and this is no repetition
  // within the list. Loaded again, it is refused as one document, named once.
  const invoice =
    'Tarih;Belge No;Kayıt Türü;Satıcı;KDV Oranı;Tutar\n07.01.2025;F1;Alış;Toptan;1;100\n07.01.2025;F1;Alış;Toptan;20;50';
  expect(await load(invoice)).toEqual({ created: 2, skipped: 0 });
  await expect(load(invoice)).rejects.toThrow('(F1)');
  // Or a column.
  const wide = 'Tarih;Belge No;Kayıt Türü;Satıcı;Matrah %1;Matrah %20\n07.01.2025;F2;Alış;Toptan;100;50';
  expect(await load(wide)).toEqual({ created: 2, skipped: 0 });
  await expect(load(wide)).rejects.toThrow('(F2)');
  // Another seller's invoice may have that number, too.
  const more = `${invoice}\n08.01.2025;F1;Alış;Manav;20;30`;
  expect(await load(more, { onlyNew: true })).toEqual({ created: 1, skipped: 2 });
  expect(await owner.call('defter.kayitlar', place)).toHaveLength(9);
});

test('a newer list that tells of a fee’s payment says which entry doesn’t know of it', async () => {
  const { owner, pick } = await scene('serbest_meslek');
  // The days given decide the rows: the first is receipt 7 of 20 December, the next 8 of the 21st,
  // then 9 of the 22nd. An empty text means that no day of payment is told.
  const list = async (...paidOn: string[]) => {
    const rows = paidOn.map((day, at) => `2${at}.12.2025;${7 + at};100;${day}`);
    const { input } = await pick('liste.csv', ['Tarih;Makbuz No;Tutar;Tahsil Tarihi', ...rows].join('\n'));
    return { ...input, defaultKind: 'gelir' as const };
  };
  const warningsOf = async (...paidOn: string[]) =>
    (await owner.call('defter.onizle', await list(...paidOn))).warnings;
  // With a single receipt the column of payment is empty throughout, so nothing can be read from
  // it, and the fee counts as received. This sets up the next step, where the same empty cell
  // stands beside a filled one and then means unpaid.
  const unmarked = await list('');
  expect((await owner.call('defter.onizle', unmarked)).warnings).toEqual([
    expect.stringMatching(/^Tahsil sütunu boş; 1 gelir tahsil edilmiş sayılır/),
  ]);
  await owner.call('defter.iceAktar', unmarked);
  const second = await list('', '21.12.2025', '');
  // In the book receipt 7 is received with 100 and untouched, while the list now has 0 received
  // and the fee open. changedCollections puts it with those to be taken back. Receipts 8 and 9 are
  // new and aren't compared.
  expect((await owner.call('defter.onizle', second)).warnings).toEqual([
    expect.stringMatching(/^1 gelir defterde tahsil edilmiş, dosyada tahsil edilmemiş.*\(7\)/),
  ]);
  await owner.call('defter.iceAktar', { ...second, onlyNew: true });
  // Receipt 9 went in as unpaid and the list has its 100 as received, so it is told as paid since.
  // Receipt 7 has the same 100 on both sides, but the days differ, which brings the second text.
  // Receipt 8 is unchanged.
  expect(await warningsOf('03.01.2026', '21.12.2025', '05.01.2026')).toEqual([
    expect.stringMatching(/^1 gelir defterde tahsil edilmemiş.*\(9\)/),
    expect.stringMatching(/^1 gelirin tahsil günü dosyada defterdekinden farklı \(7\)/),
  ]);
});

test('a fee that was partly paid counts with that part, and its two entries are one document', async () => {
  const { owner, place, pick } = await scene('serbest_meslek');
  const read = async (paid: number) => {
    // The fee of 1,000 less 200 withheld and with 200 of VAT is 1,000 to be received. So the 400
    // that came are 40% of it and make an entry of 400, with a second of 600 for the rest. Receipt
    // 8 was paid whole and has one entry.
    const list = `Tarih;Makbuz No;Brüt;Stopaj;KDV;Tahsil Edilen\n20.12.2025;7;1000;200;200;${paid}`;
    const { input } = await pick('liste.csv', `${list}\n21.12.2025;8;1000;200;200;1000`);
    return { ...input, defaultKind: 'gelir' as const };
  };
  const load = async () => owner.call('defter.iceAktar', await read(400));
  expect(await load()).toEqual({ created: 3, skipped: 0 });
  const entries = await owner.call('defter.kayitlar', place);
  expect(entries.map(({ amountMinor, collected }) => [amountMinor, collected])).toEqual(
    expect.arrayContaining([
      [400_00, true],
      [600_00, false],
      [1000_00, true],
    ]),
  );
  // The refusal names 7 and 8, two documents, although three entries repeat.
  await expect(load()).rejects.toThrow('(7, 8)');
  const toldOf = async (paid: number) =>
    (await owner.call('defter.onizle', await read(paid))).warnings.join();
  // With the same 400 nothing has changed. With 1,000 the list has no open part left, so the fee
  // was paid in full. With 700 there is 700 − 400 = 300 more than the book has, and a rest is
  // still open. The user is told to write two entries, since a day on the open one would count its
  // whole 600.
  expect(await toldOf(400)).not.toContain('defterde tahsil edilmemiş');
  expect(await toldOf(1000)).toContain('defterde tahsil edilmemiş, dosyada tahsil edilmiş görünüyor (7)');
  // With the day of its open entry all of it would count.
  expect(await toldOf(700)).toContain('bir kısmı daha tahsil edilmiş görünüyor (7: KDV’siz 300,00 ₺)');
});

test('more of a fee that has no number is no correction of the part that was paid before', async () => {
  const { owner, pick } = await scene('serbest_meslek');
  // Two patients have the same treatment, day and price, and no number. The fee is therefore known
  // by its patient as well, or the parts of the one would be added to those of the other.
  const read = async (ayse: string, ece: string) => {
    const rows = `05.12.2025;Ayşe Ak;Paket;900;${ayse}\n05.12.2025;Ece Su;Paket;900;${ece}`;
    const { input } = await pick('liste.csv', `Tarih;Hasta;İşlem;Ücret;Ödenen;Kalan\n${rows}`);
    return { ...input, defaultKind: 'gelir' as const };
  };
  await owner.call('defter.iceAktar', await read('300;600', '300;600'));
  const { doubts, warnings } = await owner.call('defter.onizle', await read('900;0', '400;500'));
  expect(doubts).toEqual([]);
  // The first patient's fee went from 300 to all of its 900 and is told as paid. The second's went
  // from 300 to 400, so 100 are named as a further part. Neither may appear as a corrected entry
  // among the doubts.
  expect(warnings).toEqual(
    expect.arrayContaining([
      expect.stringMatching(/^1 gelir defterde tahsil edilmemiş.*Ayşe Ak/),
      expect.stringMatching(/^1 gelirin bir kısmı daha.*Ece Su\): KDV’siz 100,00/),
    ]),
  );
});

test('a fee that was paid since is told of whichever column says so', async () => {
  const { owner, pick } = await scene('serbest_meslek');
  // This list has a column for the state and none for the day of payment. It is enough that either
  // of the two is read for the payments to be compared with the book.
  const list = async (state: string) => {
    const rows = [
      'Tarih;Makbuz No;Tutar;KDV;Durum',
      '20.12.2025;7;100;20;Ödendi',
      `21.12.2025;8;100;20;${state}`,
    ];
    return { ...(await pick('liste.csv', rows.join('\n'))).input, defaultKind: 'gelir' as const };
  };
  await owner.call('defter.iceAktar', await list('Ödenmedi'));
  expect((await owner.call('defter.onizle', await list('Ödendi'))).warnings).toEqual([
    expect.stringMatching(/^1 gelir defterde tahsil edilmemiş.*\(8\)/),
  ]);
});

test('a receipt of the old year that the new one’s list has as paid is told of without a day, too', async () => {
  const { owner, periodOf, pick } = await scene('serbest_meslek');
  const rows = 'Tarih;Makbuz No;Tutar;KDV;Ödendi mi\n21.12.2025;8;100;20;';
  const defaultKind = 'gelir';
  await owner.call('defter.iceAktar', { ...(await pick('liste.csv', `${rows}Hayır`)).input, defaultKind });
  // Receipt 8 lies before the new period, so its row isn't imported there. It is looked up among
  // the old year's fees that are still open. As the list says paid without a day, the user is told
  // to enter the day himself in the old book.
  const { input } = await pick('liste.csv', `${rows}Evet\n05.01.2026;9;100;20;Evet`, await periodOf(2026));
  expect((await owner.call('defter.onizle', { ...input, defaultKind })).warnings).toEqual([
    expect.stringMatching(/^1 gelir önceki yılın defterinde tahsil edilmemiş.*\(8\)/),
  ]);
});

test('dues that were paid late are missed in the old year’s book though other flats pay as much', async () => {
  const { owner, periodOf, pick } = await scene('isletme', 'APARTMAN');
  // Flats 1 and 2 paid 1,500 for December, and the third flat's cell is empty at first. January's
  // column is filled only when the list comes for the new year.
  const list = async (paidLate: string, january: string, place?: Awaited<ReturnType<typeof periodOf>>) => {
    const rows = [
      'Daire;Aralık 2025;Ocak 2026',
      `1;1.500;${january}`,
      `2;1.500;${january}`,
      `3;${paidLate};`,
    ];
    return { ...(await pick('aidat.csv', rows.join('\n'), place)).input, defaultKind: 'gelir' as const };
  };
  await owner.call('defter.iceAktar', await list('', ''));
  const newYear = await periodOf(2026);
  const asked = async (paidLate: string) =>
    (await owner.call('defter.onizle', await list(paidLate, '1.600', newYear))).doubts.join();
  // The old book has two payments of 1,500, both of other flats. The third flat's 1,500 must not
  // be taken for one of them, so one entry is told as missing there. Without the late payment
  // nothing of 2025 is mentioned.
  expect(await asked('1.500')).toContain('1 kayıt 2025 yılının, ama o yılın defterinde yok (toplam 1.500,00');
  expect(await asked('')).not.toContain('2025 yılının');
});

test('what a bank has kept of card payments is told by the cards’ part of the day’s sales', async () => {
  const { owner, pick } = await scene();
  const sales = await pick(
    'satis.csv',
    'Tarih;Toplam;Nakit;Kredi Kartı\n01.12.2025;10.375,50;3.560;6.815,50\n02.12.2025;10.787;3.675;7.112\n03.12.2025;15.145,50;4.665;10.480,50',
  );
  await owner.call('defter.iceAktar', { ...sales.input, defaultKind: 'emtia_satis' });
  const bank = await pick(
    'banka.csv',
    'Tarih;Açıklama;Tutar;Bakiye\n02.12.2025;POS;6.679,19;6.679,19\n03.12.2025;POS;6.969,76;13.648,95\n04.12.2025;POS;10.270,89;23.919,84',
  );
  const { warnings } = await owner.call('defter.onizle', { ...bank.input, defaultKind: 'gelir' });
  expect(warnings.join()).toContain('satışlarından 488,16 ₺ eksik');
});

// The headings have two columns for descriptions, one for what came in and one for what went out.
// The words for the costs bear the month's number and one of them is new in November, so the words
// alone would bring questions each month.
test('a cash book whose words were all let through is asked about again only where a sum stands out', async () => {
  const { owner, pick } = await scene();
  const list = async (month: number, ...sums: string[]) => {
    const names = ['eldiven', 'krem', 'ağda', 'tarak'];
    const rows = sums.map(
      (sum, at) => `0${at + 2}.${month}.2025;Kesim;1.100,50;${names[at]} ${month};${sum}`,
    );
    return (await pick('kasa.csv', ['Tarih;Açıklama;Giren;Açıklama;Çıkan', ...rows].join('\n'))).input;
  };
  await owner.call('defter.iceAktar', {
    ...(await list(10, '150,25', '217,25', '254,25')),
    acceptDoubts: true,
  });
  const asked = async (...sums: string[]) =>
    (await owner.call('defter.onizle', await list(11, ...sums))).doubts.filter((text) =>
      text.includes('gider sayıldı'),
    );
  // October's costs lay between 150.25 and 254.25 and were accepted as a whole. Sums up to 281.25
  // are of the same size and pass, even with a new word. The 9,000 stand out and bring a question
  // about that one entry.
  expect(await asked('170,25', '207,25', '244,25', '281,25')).toEqual([]);
  expect(await asked('170,25', '207,25', '244,25', '9.000')).toEqual([expect.stringContaining('1 kayıt')]);
});

test('a lone fee that got a word since is asked about, and another treatment of that day isn’t', async () => {
  const { owner, pick } = await scene('serbest_meslek');
  const list = async (what: string) =>
    (await pick('liste.csv', `Tarih;Hasta;Açıklama;Gelir\n05.12.2025;Ayşe Ak;${what};900`)).input;
  await owner.call('defter.iceAktar', await list('Muayene'));
  const asked = async (what: string) => (await owner.call('defter.onizle', await list(what))).doubts.join();
  // The same patient, day and sum of 900 stand in both lists. A word added to the same treatment
  // makes it probably the same fee, so it is asked about. Another treatment at the same price is a
  // second fee and passes.
  expect(await asked('Muayene ücreti')).toContain('defterde 05.12.2025 Muayene (Ayşe Ak) 900,00');
  expect(await asked('Dolgu')).toBe('');
});

test('a fee that was paid since is told of whatever its patient is called', async () => {
  const { owner, pick } = await scene('serbest_meslek');
  const list = async (patient: string, state: string) => {
    // Three unpaid fees of 900 go in, two of them on the same day. The last patient keeps his name
    // and stays unpaid in both lists, while the first one's name grows and her two fees are paid.
    const rows = [`04.12.2025;${patient}`, `05.12.2025;${patient}`, '05.12.2025;Ali Can'].map(
      (row) => `${row};Muayene;900;${row.includes('Can') ? 'Ödenmedi' : state}`,
    );
    return (await pick('liste.csv', `Tarih;Hasta;Açıklama;Gelir;Tahsil Durumu\n${rows.join('\n')}`)).input;
  };
  await owner.call('defter.iceAktar', await list('Ayşe Ak', 'Ödenmedi'));
  // The longer name isn't in the book, so feeInBook looks among the entries of the same document
  // for one that may be hers. On the 5th there are two, and the one of the other patient is ruled
  // out since the list names him exactly as the book does. Both of her fees are found, and his
  // isn't told.
  expect((await owner.call('defter.onizle', await list('Ayşe Ak Yılmaz', 'Ödendi'))).warnings).toEqual([
    expect.stringMatching(/^2 gelir defterde tahsil edilmemiş/),
  ]);
});

test('a longer list adds what a seller billed since, also where its documents have half a number or none', async () => {
  const { owner, place, pick } = await scene();
  const headings = 'Belge Tarihi;Gider Kayıt Türü;Belge Seri No;Belge Sıra No;Unvan;Tutar';
  // The first row has a word in place of a number and no series, the second a series and a
  // sequence. In November the word comes again with the same sum, so it can't be taken for a
  // number that makes the row known.
  const october = [
    headings,
    '01.10.2025;Gider;;Dekont;Ev sahibi;900',
    '05.10.2025;Mal Alışı;TP;1;Toptancı;500',
  ];
  const november = ['01.11.2025;Gider;;Dekont;Ev sahibi;900', '05.11.2025;Mal Alışı;TP;2;Toptancı;500'];
  const first = await pick('ekim.csv', october.join('\n'));
  await owner.call('defter.iceAktar', first.input);
  const { input } = await pick('kasim.csv', [...october, ...november].join('\n'));
  expect(await owner.call('defter.iceAktar', { ...input, onlyNew: true })).toEqual({
    created: 2,
    skipped: 2,
  });
  const numbers = (await owner.call('defter.kayitlar', place)).map(({ documentNo }) => documentNo);
  // Series and sequence are joined into one number, TP1 and TP2, and the bare word is kept as it
  // stands. The two payments that bear it are both in the book, one for each month.
  expect(numbers).toEqual(['Dekont', 'TP1', 'Dekont', 'TP2']);
});

test('a newer list says which documents were corrected or cancelled since, and a till’s number of another day is new', async () => {
  const { owner, pick } = await scene();
  const list = (...rows: string[]) =>
    pick('liste.csv', ['Tarih;Belge No;Kayıt Türü;Unvan;Tutar;İptal', ...rows].join('\n'));
  const petrol = '05.10.2025;45;Gider;Petrol;100;';
  const first = await list('03.10.2025;F1;Satış;Ada;1000;', '04.10.2025;F2;Satış;Ada;2000;', petrol);
  await owner.call('defter.iceAktar', first.input);
  // Of the four rows F1 has a new sum, F2 is marked as cancelled and the petrol of October is
  // unchanged, so three are skipped. The last has the number 45 again but lies a month later with
  // another sum. Tills begin their numbers anew, so it is created.
  const { input } = await list(
    '03.10.2025;F1;Satış;Ada;1200;',
    '04.10.2025;F2;Satış;Ada;2000;İptal',
    petrol,
    '07.11.2025;45;Gider;Petrol;130;',
  );
  expect((await owner.call('defter.onizle', input)).warnings).toEqual([
    expect.stringContaining('(F1: defterde 1.000,00 ₺, dosyada 1.200,00 ₺)'),
    expect.stringMatching(/^1 belge dosyada iptal ya da iade edilmiş, defterde duruyor \(F2\)/),
  ]);
  expect(await owner.call('defter.iceAktar', { ...input, onlyNew: true })).toEqual({
    created: 1,
    skipped: 3,
  });
});

test('what a newer edition of a list no longer has, or withholds otherwise, is named; a list of one series says nothing of others or of costs', async () => {
  const { owner, pick } = await scene('serbest_meslek');
  // The receipts 11 to 16, with a gap at 15, are one series of incomes. Between them stand a cost,
  // F5, and an income of another series, E5. Receipt 11 has a withheld tax of 20 and the others
  // none.
  const rows = [
    '05.01.2025;11;Gelir;Dava;100;20',
    '06.01.2025;12;Gelir;Dava;200;0',
    '07.01.2025;13;Gelir;Dava;300;0',
    '08.01.2025;14;Gelir;Dava;400;0',
    '09.01.2025;F5;Gider;Elektrik;50;0',
    '09.01.2025;E5;Gelir;Dava;500;0',
    '10.01.2025;16;Gelir;Dava;600;0',
  ];
  const warningsOf = async (...lines: string[]) => {
    const { input } = await pick(
      'liste.csv',
      ['Tarih;Belge No;Kayıt Türü;Açıklama;Tutar;Stopaj', ...lines].join('\n'),
    );
    const { warnings } = await owner.call('defter.onizle', input);
    return { input, warnings };
  };
  const { input } = await warningsOf(...rows);
  await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
  // Picks the rows whose number is 1 and one more digit, so F5 and E5 drop out. A list of these
  // alone doesn't claim to have the costs or the other series, and their absence isn't told.
  const sales = rows.filter((row) => /;1\d;/.test(row));
  expect((await warningsOf(...sales)).warnings).toEqual([]);
  // A receipt missing at the start or at the end of the series is named, too, so its gap needn't
  // lie between two others of the list. With E6 in the next step the list has a row of the other
  // series, and then the absence of E5 is told as well.
  for (const [gone, left] of [
    ['05.01.2025 · 11', sales.slice(1)],
    ['10.01.2025 · 16', sales.slice(0, -1)],
  ] as const)
    expect((await warningsOf(...left)).warnings).toEqual([expect.stringContaining(gone)]);
  expect((await warningsOf(...sales, '10.02.2025;E6;Gelir;Dava;700;0')).warnings).toEqual([
    expect.stringContaining('1 kayıt bu dosyada artık yok, ama defterde sayılıyor (09.01.2025 · E5'),
  ]);
  // Receipt 13 is taken out and 12 gets a withheld tax of 40. Its amount of 200 is unchanged, so
  // the tax is what changedAmounts reports. The total row at the end has no day and no number and
  // isn't an entry.
  const corrected = sales.filter((row) => !row.includes(';13;')).map((row) => row.replace('200;0', '200;40'));
  expect((await warningsOf(...corrected, ';;;TOPLAM;1300;')).warnings).toEqual([
    expect.stringContaining('(12: stopajı defterde 0,00 ₺, dosyada 40,00 ₺)'),
    expect.stringContaining('1 kayıt bu dosyada artık yok, ama defterde sayılıyor (07.01.2025 · 13'),
  ]);
});

test('a worker who is gone from a corrected payroll is named, though its total row is a payroll’s, too', async () => {
  const { owner, pick } = await scene('isletme');
  const payroll = async (...workers: readonly string[]) => {
    // Each worker costs 33,030 + 7,184.03 + 660.60 = 40,874.63, and the total row is computed from
    // their number. When one worker goes, the total changes with it, so the shorter list is
    // consistent in itself. Equal wages leave the name as the only way to tell who is missing.
    const sum = workers.length * 40_874.63;
    const rows = workers.map((name) => `${name};33030;7184,03;660,60;40874,63`);
    const total = `TOPLAM;${workers.length * 33_030};;;${sum.toFixed(2).replace('.', ',')}`;
    const heads = 'Adı Soyadı;Brüt Ücret;SGK İşveren Payı;İşsizlik İşveren Payı;Toplam Maliyet';
    const text = ['Ocak 2025 Ücret Bordrosu', heads, ...rows, total].join('\n');
    return { ...(await pick('bordro Ocak.csv', text)).input, defaultKind: 'gider' as const };
  };
  const first = await payroll('Oya Ak', 'Can Boz', 'Leyla Gür');
  await owner.call('defter.iceAktar', { ...first, acceptDoubts: true });
  const { warnings } = await owner.call('defter.onizle', await payroll('Oya Ak', 'Can Boz'));
  expect(warnings).toContainEqual(expect.stringContaining('1 kayıt bu dosyada artık yok'));
});

test('a bank’s statement is no newer edition of the costs that its owner lists', async () => {
  const { owner, pick } = await scene('isletme', 'APARTMAN');
  const costs = ['08.01.2025;Asansör bakımı', '15.01.2025;Ortak elektrik', '17.01.2025;Su'];
  const list = [
    'Tarih;Açıklama;Tutar',
    ...costs.map((cost, at) => `${cost};${2601 + at}`),
    '16.01.2025;Temizlik malzemesi;612',
  ];
  const { input } = await pick('gider Ocak.csv', list.join('\n'));
  await owner.call('defter.iceAktar', { ...input, defaultKind: 'gider', acceptDoubts: true });
  // The bank's list has three of the four costs on the same days with the same sums of 2,601 to
  // 2,603, in capitals after the Turkish rules. The balances fall from 10,000. The cleaning goods
  // of 612 aren't in it, but a statement isn't the owner's list and doesn't say that the cost is
  // gone.
  const bank = [
    'Tarih;Açıklama;Tutar;Bakiye',
    ...costs.map((cost, at) => `${cost.toLocaleUpperCase('tr')};-${2601 + at};${[7399, 4797, 2194][at]}`),
  ];
  const shown = await pick('hesap hareketleri.csv', bank.join('\n'));
  expect((await owner.call('defter.onizle', shown.input)).warnings).toEqual([]);
});

// Receipt 102 is named as gone when January's list comes without it, whether there is a further
// receipt beside it or not. A list with a row of February alone tells nothing of January, so there
// nothing is missing.
test.each([
  ['a further receipt', '05.01.2025;101;Ak;300\n22.01.2025;104;Can;100', '12.01.2025 · 102'],
  ['nothing new', '05.01.2025;101;Ak;300', '12.01.2025 · 102'],
  ['the next month’s', '03.02.2025;103;Ak;300', null],
])(
  'of two receipts the one that its month’s list no longer has is named beside %s',
  async (_, rows, gone) => {
    const { owner, pick } = await scene('serbest_meslek');
    const list = async (text: string) => ({
      ...(await pick('makbuz.csv', `Tarih;Makbuz No;Müvekkil;Ücret\n${text}`)).input,
      defaultKind: 'gelir' as const,
    });
    await owner.call('defter.iceAktar', await list('05.01.2025;101;Ak;300\n12.01.2025;102;Boz;200'));
    const { warnings } = await owner.call('defter.onizle', await list(rows));
    expect(warnings).toEqual(gone ? [expect.stringContaining(gone)] : []);
  },
);

test.each([
  ['F1', 'HP bilgisayar'],
  [null, 'Kasadaki'],
  [null, 'Bilgisayar'],
])(
  'what its user has written as a fixed asset since, with %s as “%s”, doesn’t come back with its list',
  async (documentNo, description) => {
    const { owner, place, pick } = await scene();
    const list = 'Tarih;Belge No;Kayıt Türü;Açıklama;Tutar\n05.01.2025;F1;Gider;Bilgisayar;58000';
    const first = await pick('liste.csv', list);
    await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
    const [entry] = await owner.call('defter.kayitlar', place);
    await owner.call('defter.kayitIptal', { id: entry?.id ?? '', version: 1, reason: 'Demirbaş' });
    const asset = {
      entryDate: '2025-01-05',
      documentNo,
      description,
      amountMinor: 58_000_00,
    };
    // The asset is written in the three cases with the same day and sum of 58,000 as the cancelled
    // cost. Once it has the invoice's number, and twice it has none. In one of these the
    // description shares no word with the list, so day and sum have to carry it.
    const terms = {
      documentType: 'fatura',
      vatRate: '0',
      vatMinor: 0,
      withholdingMinor: 0,
      collected: true,
    } as const;
    await owner.call('defter.kayitEkle', { ...place, rows: [{ ...asset, ...terms, kind: 'demirbas' }] });
    const read = async (rows: string) =>
      owner.call('defter.onizle', (await pick('liste.csv', list + rows)).input);
    // The list's first row is known as the asset and neither comes back nor warns. A second
    // computer of 61,000 a month later is another purchase, and the warning about a possible asset
    // is about that one alone.
    expect(await read('\n05.02.2025;F2;Gider;Elektrik;60')).toMatchObject({
      warnings: [],
      duplicates: [{ rowNos: [2], existing: true }],
    });
    expect((await read('\n05.02.2025;F3;Gider;Bilgisayar;61000')).warnings).toEqual([
      expect.stringMatching(/^1 kayıt demirbaş alımı olabilir \(toplam 61/),
    ]);
  },
);

// The cases are another number for the same goods, a changed VAT, a day in another month, a day
// within the month, and a plain further rent. In the second the VAT falls from 1,600 to 0. The
// file tells of VAT in other rows, so the zero is a statement and not a missing column. In the
// last nothing has changed, and the pattern allows no text at all.
test.each([
  [
    '14.01.2025;T7;Alış;Defter;8012;20;Can Ltd.',
    '14.01.2025;KRT7;Alış;Defter;8012;20;Can Ltd.',
    /Defter \(Can Ltd.\) 8.012,00 ₺ \(T7\)/,
  ],
  [
    '14.01.2025;T7;Alış;Kitap;8000;20;Can Ltd.',
    '14.01.2025;T7;Alış;Kitap;8000;0;Can Ltd.',
    /KDV’si defterde 1.600,00 ₺/,
  ],
  [
    '31.01.2025;T7;Alış;Defter;8012;20;Can Ltd.',
    '02.02.2025;T7;Alış;Defter;8012;20;Can Ltd.',
    /dosyada 02.02.2025/,
  ],
  [
    '01.01.2025;;Gider;Kira;30000;0;Ali Kor',
    '31.01.2025;;Gider;Kira;30000;0;Ali Kor',
    /defterde 01.01.2025 Kira/,
  ],
  [
    '01.01.2025;;Gider;Kira;30000;0;Ali Kor',
    '01.01.2025;;Gider;Kira;30000;0;Ali Kor\n01.02.2025;;Gider;Kira;30000;0;Ali Kor',
    /^$/,
  ],
])('“%s” that comes again as “%s” is told', async (before, after, told) => {
  const { owner, pick } = await scene();
  // Two rows are the same in both lists, a purchase and a sale, so that the newer list is clearly
  // an edition of the older one. The row of the case comes last and may hold two lines.
  const listOf = (row: string) =>
    `Tarih;Belge No;Kayıt Türü;Açıklama;Tutar;KDV Oranı;Unvan\n09.01.2025;A1;Alış;Mal;61300;20;Ak Ltd.\n27.01.2025;Z1;Satış;Satış;90000;20;Muhtelif\n${row}`;
  const first = await pick('ocak.csv', listOf(before));
  await owner.call('defter.iceAktar', { ...first.input, acceptDoubts: true });
  const { input } = await pick('subat.csv', listOf(after));
  const { doubts, warnings } = await owner.call('defter.onizle', input);
  // Questions and warnings are taken together, as the cases end up in different ones of them. What
  // matters is that the change is told with the figures or days of the book or of the file.
  expect([...doubts, ...warnings].join()).toMatch(told);
});

test('what was paid of a price stays a part of it after a month that lacked some of it', async () => {
  const { owner, pick } = await scene();
  const sold = [];
  // In the first month the deposit and what was taken on delivery add up to the price, 2,000 +
  // 10,000 = 12,000 and 2,000 + 7,000 = 9,000. In the second the deposit is the whole price and
  // the other columns are empty, so the month can't show how the columns belong together.
  for (const jobs of [
    '03.01.2025;Ece;12000;2000;10000;800\n09.01.2025;Ali;9000;2000;7000;',
    '03.02.2025;Can;10000;10000;;',
    '03.03.2025;Can;10000;1000;9000;500\n05.03.2025;Nil;5000;;5000;',
  ]) {
    const list = `Tarih;Müşteri;Paket fiyatı;Kapora;Teslimde alınan;Albüm masrafı\n${jobs}`;
    const input = { ...(await pick('liste.csv', list)).input, defaultKind: 'emtia_satis' as const };
    const { totals } = await owner.call('defter.onizle', input);
    sold.push(totals.map(({ kind, amount }) => `${kind} ${amount}`).join());
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
  }
  // The sales are the prices alone: 21,000, then 10,000, then 10,000 + 5,000 = 15,000. If the weak
  // second month had unlearnt that the two columns are parts, March would count its 1,000 and
  // 9,000 or the 5,000 again.
  expect(sold).toEqual([
    'gider 800.00,emtia_satis 21000.00',
    'emtia_satis 10000.00',
    'gider 500.00,emtia_satis 15000.00',
  ]);
});

test.each([
  ['gunler.csv', '05.11.2025;2.400;300\n06.11.2025;2.100;200\n07.11.2025;3.000;400'],
  ['Kasım.csv', 'KASIM\n5;2.400;300\n6;2.100;200\n7;3.000;400'],
])('a list without headings keeps its first day: %s', async (name, list) => {
  const { owner, pick } = await scene();
  const { input } = await pick(name, list);
  const { columns } = await owner.call('defter.onizle', input);
  // Without headings the columns are called by their letters. The sums prove that the first day
  // wasn't taken for a heading row: 2,400 + 2,100 + 3,000 = 7,500 and 300 + 200 + 400 = 900. A
  // lost first row would leave 5,100 and 600.
  expect(columns.map(({ heading, amountMinor }) => [heading, amountMinor])).toEqual([
    ['B sütunu', 750_000],
    ['C sütunu', 90_000],
  ]);
  // Says of the first money column that it is income and of the second that it is a cost, by their
  // position in the preview. The column's index comes from the preview and isn't counted here.
  const said = columns.map(({ column }, at) => ({
    column,
    side: at ? ('gider' as const) : ('gelir' as const),
  }));
  const { suggestion, ...again } = await owner.call('defter.sutunSec', {
    ...input,
    columns: said,
  } as never);
  // The answer of the column choice is spread over the old input, first what it returns beside the
  // suggestion and then the suggestion, so that the newer values win. Sending the old input alone
  // would read the list as before the choice.
  const { totals, entries } = await owner.call('defter.onizle', {
    ...input,
    ...again,
    ...suggestion,
  } as never);
  expect(totals.map(({ amount }) => amount)).toEqual(['7500.00', '900.00']);
  // In the second file the rows have only the number of the day and the month stands in a line
  // above them. The entry still gets its whole date, with the year of the period.
  expect(entries[0]?.entryDate).toBe('2025-11-05');
});
