/*
 * Drives the import of book lists from picking a file to the written records, and checks what is
 * asked, assumed and counted in later months after earlier ones were answered. `office` signs an
 * owner in to a core, `client` gives him a company with a period, and the `load` that comes back
 * writes a list, picks it, previews it and imports it with its doubts accepted. What a load
 * returns was read before its own import, so it shows only what earlier loads have taught. The
 * order of loads within a test is therefore part of what is tested, and none can be moved or
 * dropped alone. Tests that need the bare suggestion of a picked file, or an import without
 * accepted doubts, make the calls themselves.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { BookEntryKind } from '#shared/analiz/defter/entries.ts';
import type { SaidSide } from '#shared/analiz/defter/import/headings/said-columns.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { workbookFile } from '#workers/parse/testing/sample-files.ts';
import { knowingLists } from '../../../testing/test-book-lists.ts';
import { TEST_TIME, testCore, testFolder } from '../../../testing/test-core.ts';

const CARDS = 'Tarih;Müşteri Adı;Tutar;Komisyon;Net';
/**
 * In each row the amount less the commission is the net: 1000 − 20 = 980 and 500 − 10 = 490. The
 * commissions come to 30, the sum that the doubt on this list must name.
 */
const JANUARY = `${CARDS}\n05.01.2025;Ayşe;1000;20;980\n06.01.2025;Ece;500;10;490`;
/**
 * The same headings with commissions of 22 + 12 = 34, so that a test can tell whether a sum was
 * worked out for this month or carried over from January.
 */
const FEBRUARY = `${CARDS}\n05.02.2025;Can;1100;22;1078\n06.02.2025;Ece;600;12;588`;
/**
 * Breaks off before the sum, so that each test adds the sum it expects for its month. The bracket
 * is closed there, too.
 */
const IS_SHARE = 'Satışın payı görünen sütun var (toplam';

/** Who knows his lists isn't told how they are read. */
async function office(knowsLists = true) {
  // All clients of one office share this core, and with it the clock and the picked files. A test
  // that must start without anything learned calls `office` again.
  const core = await testCore();
  // The flag is turned round on its way: `office()` hands `false` to `knowingLists` and
  // `office(false)` hands it `true`. Tests that expect the "ilk kez" doubt on a list's columns use
  // `office(false)`; elsewhere that doubt would stand among the ones they count.
  const owner = knowingLists(await core.signedIn('sahip'), !knowsLists);
  const folder = testFolder();
  // Counted for the office and not for a client, so that loads of two companies don't fall on the
  // same moment either.
  let loaded = 0;
  const client = async (code: string, more = {}) => {
    // `more` is spread last, so a test can replace the type of company, the kind of book or the
    // name, which otherwise is the code. The name matters where a worker may be the owner's
    // relative.
    const { id: companyId } = await owner.call('companies.create', {
      code,
      name: code,
      companyType: 'SAHIS',
      bookType: 'isletme',
      ...more,
    });
    // There is one period for each client, and it takes every list of the test. A "next month"
    // below is nothing but later dates in the list, not another period.
    const period = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    const place = { companyId, periodId: period.id };
    // Without a summary this is an empty text, so a `not.toContain` on it passes for an empty book
    // as well. Several warnings run together with commas, which is why tests look for a part of
    // the text.
    const warnings = async () => (await owner.call('defter.ozet', place)).summary?.warnings.join() ?? '';
    /** The open file with what its user says of some columns. */
    const reread = async (opened: OperationInput<'defter.onizle'>, said: Record<string, SaidSide>) => {
      // The preview is asked for first because the answer has to give a side for each column.
      // Those that the test doesn't name go back with the side that the preview gave them, so
      // `said` changes just what it mentions.
      const { columns } = await owner.call('defter.onizle', opened);
      // Sides are sent by the column's place, while `said` has them by heading. Two columns with
      // the same heading would thus get the same side.
      const { token, suggestion } = await owner.call('defter.sutunSec', {
        ...place,
        token: opened.token,
        sheetIndex: opened.sheetIndex,
        columns: columns.map(({ column, heading, side }) => ({ column, side: said[heading] ?? side })),
      });
      // The answer brings a token of its own and a new reading. Both are spread over the opened
      // input by the caller, so the preview and the import that follow use these and not the first
      // suggestion.
      return { token, ...suggestion };
    };
    /** What is asked of a list; then it is imported with every doubt accepted. */
    const load = async (
      list: string | Uint8Array,
      chosen: Record<string, number> = {},
      {
        onlyNew = false,
        fileName = 'liste.csv',
        said = {},
        ...more
      }: {
        /**
         * Keyed by the heading as the file writes it, with its capitals and Turkish letters. A
         * heading that isn't found changes nothing and raises no error.
         */
        said?: Record<string, SaidSide>;
        fileName?: string;
        leftOut?: string[];
        /**
         * Stays in `more` and so reaches the preview as well as the import. What would be left out
         * again by itself is then put as a doubt, and since the load accepts doubts, it is taken
         * unless `leftOut` names it.
         */
        asksAgain?: boolean;
        /**
         * Taken out of `more`, so the import alone gets it. `counted` comes from the preview and
         * still has the sums of the whole file, while `created` has just what was added; a list
         * that grows by a month shows both.
         */
        onlyNew?: boolean;
        defaultKind?: BookEntryKind | null;
      } = {},
    ) => {
      // The folder is one for the office, so a list with the default name overwrites the one
      // before. What a later load knows of earlier ones comes from the core, not from files left
      // on disk.
      const path = join(folder, fileName);
      writeFileSync(path, list);
      // Nobody loads two lists at once.
      loaded += 1;
      // Each load is a second later than the last, the first one a second after `TEST_TIME`.
      // Records of two loads thus differ in when they were written, and which answer is the latest
      // stays clear.
      core.setNow(new Date(Date.parse(TEST_TIME) + loaded * 1000).toISOString());
      // The path has to be waiting before the call that picks a file, since no dialog is there to
      // ask for one.
      core.shell.picks.push([path]);
      const picked = await owner.call('defter.dosyaSec', place);
      // A file without a suggested reading stops the test here, with its name, and not later with
      // an error about a missing mapping. A test that expects no suggestion can't use this helper.
      if (picked.status !== 'ok' || !picked.suggestion) throw new Error(fileName);
      const { mapping, ...layout } = picked.suggestion;
      // A list with a column of costs tells the two sides apart by itself and gets `null`. One
      // with a single amount needs a kind for all its rows, and income is taken unless the test
      // says otherwise.
      const defaultKind = mapping.expenseAmount === undefined ? ('gelir' as const) : null;
      // The order of the spreads decides. `chosen` replaces single columns of the suggested
      // mapping, the worked-out `defaultKind` replaces one that the suggestion may bring along,
      // and `more` comes last so that the test's own `defaultKind`, `leftOut` and `asksAgain` win.
      const opened = {
        ...place,
        token: picked.token,
        ...layout,
        mapping: { ...mapping, ...chosen },
        defaultKind,
        ...more,
      };
      // Rereading is skipped when nothing is said of the columns, so those loads test what the
      // program made of the list alone.
      const input = Object.keys(said).length ? { ...opened, ...(await reread(opened, said)) } : opened;
      // Must come before the import: afterwards the list's own records would be in the book, and
      // its doubts would be about itself.
      const { totals, ...shown } = await owner.call('defter.onizle', input);
      const { doubts, assumptions, warnings, newSellers } = shown;
      // Accepting doubts is what counts as the user's answer, so a test for "asked once" needs no
      // other step between two months. Duplicates are accepted, too, so that a repeated list
      // doesn't stop the test.
      const { created } = await owner.call('defter.iceAktar', {
        ...input,
        acceptDoubts: true,
        acceptDuplicates: true,
        onlyNew,
      });
      // One text for each kind, such as "gelir 11450.50". The order is that of the totals, and the
      // tests compare it with `toEqual`, so it counts.
      const counted = totals.map(({ kind, amount }) => `${kind} ${amount}`);
      // Judged by the mapping first suggested, before `chosen` or `said` changed it, just as the
      // default kind is.
      const needsKind = mapping.expenseAmount === undefined;
      // The VAT is that of the first kind alone, and undefined where nothing counts. Only tests of
      // lists with a single kind should rely on it.
      return { doubts, assumptions, warnings, newSellers, created, counted, needsKind, vat: totals[0]?.vat };
    };
    // Cancels whatever the period lists, from all loads so far and not just the last. Each record
    // goes with the version that was just read, so nothing may change the book between the two
    // calls.
    const takeBack = async () => {
      const items = (await owner.call('defter.kayitlar', place)).map(({ id, version }) => ({ id, version }));
      await owner.call('defter.kayitlariIptal', { items, reason: 'Yanlış okundu' });
    };
    // The result is `load` itself with two more functions hung on it. A test can write both
    // `load(...)` and `load.warnings()` for the same company.
    return Object.assign(load, { warnings, takeBack });
  };
  return client;
}

test('what a list’s columns are is asked once for a company and its headings, and told with its sums since', async () => {
  const client = await office();
  const hairdresser = await client('A');
  const share = expect.stringContaining(`${IS_SHARE} 30,00 ₺): Komisyon.`);
  expect((await hairdresser(JANUARY)).doubts).toEqual([share]);
  // The question is gone but the column is still told of, with February's own 22 + 12 = 34. A sum
  // remembered from January would read 30,00 here.
  expect(await hairdresser(FEBRUARY)).toMatchObject({
    doubts: [],
    assumptions: expect.arrayContaining([`${IS_SHARE} 34,00 ₺): Komisyon. Bunu daha önce onayladınız.`]),
  });
  // The rows move to March and one heading loses a word. That is enough for another list, so the
  // answer given for the first headings doesn't cover it.
  const other = FEBRUARY.replaceAll('.02.', '.03.').replace('Müşteri Adı', 'Müşteri');
  expect((await hairdresser(other)).doubts).toHaveLength(1);
  // Company B belongs to the same office and loads the very list that A was asked about. An answer
  // kept for the owner rather than for the company would make this fail.
  expect((await (await client('B'))(JANUARY)).doubts).toEqual([share]);
});

test('what its user says of a list’s columns counts at once and in the next months, until he says otherwise', async () => {
  const load = await (await office(false))('A');
  // Each month has the same money: 6000 + 5450,5 = 11450,50 in the till and 2400 + 2180,2 =
  // 4580,20 for the worker. The last column is what remains, 3600 and 3270,3, and would count the
  // same money twice.
  const month = (of: string) =>
    `Tarih;Kasa;Usta payı;Dükkana kalan\n05.${of}.2025;6000;2400;3600\n06.${of}.2025;5450,5;2180,2;3270,3`;
  const asSaid = (text: string) => expect.arrayContaining([expect.stringContaining(text)]);
  const barber = { Kasa: 'gelir', 'Usta payı': 'gider', 'Dükkana kalan': 'sayilmaz' } as const;
  expect((await load(month('01'), {}, { said: barber })).counted).toEqual([
    'gelir 11450.50',
    'gider 4580.20',
  ]);
  expect(await load(month('02'))).toMatchObject({
    doubts: [],
    counted: ['gelir 11450.50', 'gider 4580.20'],
    assumptions: asSaid('gelir “Kasa”; gider “Usta payı”; sayılmayan “Dükkana kalan”.'),
  });
  // Just one column is said anew here; the other two go back as the preview had them. April then
  // has to follow March and not January, which shows that the latest word on a column holds.
  const unpaid = await load(month('03'), {}, { said: { 'Usta payı': 'sayilmaz' } });
  expect(unpaid).toMatchObject({ doubts: [], counted: ['gelir 11450.50'] });
  expect((await load(month('04'))).counted).toEqual(['gelir 11450.50']);
});

test('a cost beside invoiced sales is chosen once, and what these are with their VAT never counts', async () => {
  const load = await (await office(false))('A');
  // The invoice's sum is 4500 + 900 = 5400 and 6000 + 1200 = 7200, so that column is the sales
  // once more with their VAT. Income must stay 4500 + 6000 = 10500, and the fuel is a cost of 3500
  // from the first row alone.
  const month = (of: string) =>
    `Tarih;Fatura No;Firma;Tutar;KDV;Fatura tutarı;Mazot\n05.${of}.2025;A${of}1;Kaya;4500;900;5400;3500\n06.${of}.2025;A${of}2;Veli;6000;1200;7200;`;
  const counted = ['gelir 10500.00', 'gider 3500.00'];
  expect((await load(month('01'), {}, { said: { Mazot: 'gider' } })).counted).toEqual(counted);
  expect(await load(month('02'))).toMatchObject({ doubts: [], counted });
});

test('a list’s columns are confirmed once and count so, whatever the next month’s figures suggest', async () => {
  const load = await (await office(false))('A');
  // The rows get the days 05, 06 and so on by their place, so each one passed is another day of
  // the month.
  const month = (of: string, ...days: string[]) =>
    ['Tarih;Kasa;Usta;Kalan', ...days.map((day, at) => `0${at + 5}.${of}.2025;${day}`)].join('\n');
  const first = await load(month('01', '6000;2400;3600', '5450,5;2180,2;3270,3'));
  expect(first.doubts).toEqual([expect.stringMatching(/ilk kez.*\nGelir: “Kasa” 11\.450,50 ₺/)]);
  // Here the last column is 6000 + 2400 = 8400, no longer a difference. By these figures the
  // worker's share would look like a part of the takings, yet the sums must be January's: 11450,50
  // in and 4580,20 out.
  expect(await load(month('02', '6000;2400;8400', '5450,5;2180,2;7630,7'))).toMatchObject({
    doubts: [],
    counted: first.counted,
    assumptions: expect.arrayContaining([expect.stringContaining('önceki aylarda onayladığınız gibi')]),
  });
  // On one day alone a rest looks like money that came.
  expect((await load(month('03', '6000;2400;3600'))).counted).toEqual(['gelir 6000.00', 'gider 2400.00']);
  // The first day is in the book already from the load before. The two new records are the income
  // and the cost of the second day.
  const whole = await load(month('03', '6000;2400;3600', '5450,5;2180,2;3270,3'), {}, { onlyNew: true });
  expect(whole).toMatchObject({ doubts: [], created: 2 });
  // All records are cancelled, and with them goes what was confirmed: April is told as a first
  // time again. A confirmation thus holds only as long as something in the book bears it out.
  await load.takeBack();
  expect((await load(month('04', '6000;2400;3600'))).doubts).toEqual([expect.stringContaining('ilk kez')]);
});

test('one day of a known list opens, or a month without costs, though its figures alone tell no column', async () => {
  const load = await (await office(false))('A');
  // The first day comes to 5681,46 + 5440,22 = 11121,68 in and 554,21 paid. No column is the sum
  // or difference of the others, so one day gives no hint which is which.
  const [first, second] = ['5681,46;5440,22;554,21', '3205,76;1334,98;88,09'];
  const month = (of: string, ...days: string[]) =>
    ['Tarih;Kasa 1;Sahil Şubesi;Ödenen', ...days.map((day, at) => `0${at + 5}.${of}.2025;${day}`)].join('\n');
  await load(month('01', first, second));
  expect(await load(month('02', first))).toMatchObject({
    doubts: [],
    counted: ['gelir 11121.68', 'gider 554.21'],
  });
  await load('Tarih;Ali;Can;Gider\n05.01.2025;1000;500;200\n06.01.2025;900;400;100');
  // The cost column is there but empty. Income is 1000 + 500 + 900 + 400 = 2800, and `needsKind`
  // must stay false: the column is still known as costs, so nobody has to choose a kind for the
  // list.
  const withoutCosts = await load('Tarih;Ali;Can;Gider\n05.02.2025;1000;500;\n06.02.2025;900;400;');
  expect(withoutCosts).toMatchObject({ doubts: [], counted: ['gelir 2800.00'], needsKind: false });
});

test('a column that is new in a list is asked about alone, and counts beside the others as they were confirmed', async () => {
  const load = await (await office(false))('A');
  const month = (of: string, headings: string, ...days: string[]) =>
    [`Tarih;${headings}`, ...days.map((day, at) => `0${at + 5}.${of}.2025;${day}`)].join('\n');
  const said = { Kasa: 'gelir', Usta: 'sayilmaz', Kalan: 'sayilmaz' } as const;
  await load(month('01', 'Kasa;Usta;Kalan', '6000;2400;3600', '5450,5;2180,2;3270,3'), {}, { said });
  // The new column fits between the old ones: 6000 − 2400 − 100 = 3500 and 5450,5 − 2180,2 − 70,3
  // = 3200. It counts as a cost of 170,30, while the worker's share stays out as it was said in
  // January.
  const days = ['6000;2400;100;3500', '5450,5;2180,2;70,3;3200'];
  const grown = await load(month('02', 'Kasa;Usta;Kurye;Kalan', ...days));
  // The pattern allows no line break before the new heading and wants it alone in the quotes, so a
  // question that also named the columns already confirmed would fail.
  expect(grown).toMatchObject({
    doubts: [expect.stringMatching(/^[^\n]*: “Kurye” ilk kez gider sayıldı\.\n/)],
    counted: ['gelir 11450.50', 'gider 170.30'],
  });
  expect(await load(month('03', 'Kasa;Usta;Kurye;Kalan', ...days))).toMatchObject({
    doubts: [],
    counted: grown.counted,
  });
});

// Each row has the headings, two days and the sum they must give. A discount lowers 6000 to 5000,
// which with 7500 makes 12500; a tip raises it to 6100, which makes 13600. In the last row VAT of
// 1000 and 1500 stands within the final totals of 6000 and 9000, and 5000 + 7500 = 12500 counts
// without it.
test.each([
  ['Tutar;İndirim;Net', ['6000;1000;5000', '7500;;7500'], 'gelir 12500.00'],
  ['Satış;İptal;Toplam', ['6000;1000;5000', '7500;;7500'], 'gelir 12500.00'],
  ['Tutar;Bahşiş;Toplam', ['6000;100;6100', '7500;;7500'], 'gelir 13600.00'],
  ['Ara Toplam;İskonto;KDV;Genel Toplam', ['6000;1000;1000;6000', '7500;;1500;9000'], 'gelir 12500.00'],
] as const)(
  'a column that a list’s first month left empty counts once it holds money: %s',
  async (headings, days, sum) => {
    const load = await (await office(false))('A');
    const month = (of: string, own: readonly string[]) =>
      [`Tarih;${headings}`, ...own.map((day, at) => `0${at + 5}.${of}.2025;${day}`)].join('\n');
    // A month in which the column in question is empty. With or without VAT it comes to 5000 +
    // 7000 = 12000, so one expectation serves all four lists.
    const empty = headings.includes('KDV')
      ? ['5000;;1000;6000', '7000;;1400;8400']
      : ['5000;;5000', '7000;;7000'];
    await load(month('01', empty));
    // Just the sum is checked the first time the column holds money. That nothing is asked is
    // expected in April, when such a month has been accepted once.
    expect((await load(month('02', days))).counted).toEqual([sum]);
    expect((await load(month('03', empty))).counted).toEqual(['gelir 12000.00']);
    // March had the column empty again in between. It must not undo what February settled.
    expect(await load(month('04', days))).toMatchObject({ doubts: [], counted: [sum] });
  },
);

test('a new column beside confirmed ones that only their user could tell counts and is asked about', async () => {
  const load = await (await office(false))('A');
  const january = 'Tarih;Kasa;Usta payı;Bahşiş\n05.01.2025;6000;2400;90\n06.01.2025;5450,5;2180,2;91,5';
  const said = { Kasa: 'gelir', 'Usta payı': 'gider', Bahşiş: 'sayilmaz' } as const;
  await load(january, {}, { said, defaultKind: null });
  const february =
    'Tarih;Kasa;Usta payı;Bahşiş;Kurye\n05.02.2025;6000;2400;90;340\n06.02.2025;5450,5;2180,2;91,5;415,5';
  const { doubts, counted } = await load(february, {}, { defaultKind: null });
  // Costs are 2400 + 2180,2 for the worker and 340 + 415,5 for the new column, 5335,70 in all. The
  // tips of 90 and 91,5 were said not to count and stay out, which the figures alone couldn't
  // tell.
  expect(counted).toEqual(['gelir 11450.50', 'gider 5335.70']);
  expect(doubts.join()).toContain('“Kurye” ilk kez gider sayıldı');
});

test.each(['Toplam Hasılat', 'Toplam'])(
  'a part of a confirmed “%s” that has money only in a later month doesn’t count beside it',
  async (total) => {
    const load = await (await office(false))('A');
    const month = (of: string, ...days: string[]) =>
      [`Tarih;Ekmek;Gazete;Market;${total}`, ...days.map((day, at) => `0${at + 5}.${of}.2025;${day}`)].join(
        '\n',
      );
    await load(month('01', '1000;;2000;3000', '1100;;2500;3600', '900;;2100;3000'));
    // The middle column now has 200 and 100, both within the totals: 3200 + 3600 + 3100 = 9900.
    // Counted beside its total it would make 10200.
    const february = await load(month('02', '1000;200;2000;3200', '1100;;2500;3600', '900;100;2100;3100'));
    expect(february).toMatchObject({ doubts: [], counted: ['gelir 9900.00'] });
  },
);

test('the parts of a total that is no longer written count in its place, and are asked about once', async () => {
  const load = await (await office(false))('A');
  const month = (of: string, ...days: string[]) =>
    ['Tarih;Nakit;Kart;Toplam;Gider', ...days.map((day, at) => `0${at + 5}.${of}.2025;${day}`)].join('\n');
  // The same two days with and without their total: 1500 + 1300 is as much as the four parts,
  // 2800. A month that counted both would show 5600.
  const [whole, parts] = [
    ['1000;500;1500;200', '900;400;1300;100'],
    ['1000;500;;200', '900;400;;100'],
  ];
  const counted = ['gelir 2800.00', 'gider 300.00'];
  expect(await load(month('01', ...whole))).toMatchObject({ counted });
  expect(await load(month('02', ...parts))).toMatchObject({
    doubts: expect.arrayContaining([expect.stringContaining('“Nakit” ilk kez gelir sayıldı')]),
    counted,
  });
  expect(await load(month('03', ...parts))).toMatchObject({ doubts: [], counted });
  // The total is back after two months in which its parts stood for it. They must step aside again
  // without a question.
  expect(await load(month('04', ...whole))).toMatchObject({ doubts: [], counted });
});

test('what is said of the columns of a workbook’s months holds for all of them', async () => {
  const load = await (await office())('A');
  const month = (of: string) => [
    ['Tarih', 'Kasa', 'Bahşiş havuzu', 'Usta payı'],
    [`05.${of}.2025`, 6000, 300.5, 2400],
    [`06.${of}.2025`, 5450.5, 250, 2180.2],
  ];
  const said = { 'Bahşiş havuzu': 'sayilmaz', 'Usta payı': 'gider' } as const;
  // Two sheets with the same money, so the sums are twice those of one: 2 × 11450,50 and 2 ×
  // 4580,20. The columns were said for the opened sheet alone; had they held just there, the other
  // month would count the tips or miss the costs.
  const year = workbookFile({ Ocak: month('01'), Şubat: month('02') });
  const { counted } = await load(year, {}, { said, fileName: 'yıl.xlsx' });
  expect(counted).toEqual(['gelir 22901.00', 'gider 9160.40']);
});

test('a workbook of months goes on as its list did, and is told by its own headings', async () => {
  const load = await (await office(false))('A');
  const month = (of: string) => [
    ['Tarih', 'Gündüz', 'Gece', 'Şoför'],
    [`05.${of}.2025`, 1500, 1100.5, 800],
    [`06.${of}.2025`, 1450.5, 1250, 780.2],
  ];
  const january = month('01').map((row) => row.join(';'));
  // January comes as plain text with one sheet's headings. The rest of the year then comes as a
  // workbook under another file name, and has to be known by its headings.
  expect((await load(january.join('\n'))).doubts).toHaveLength(2);
  const rest = workbookFile({ Şubat: month('02'), Mart: month('03') });
  expect((await load(rest, {}, { fileName: 'liste.xlsx' })).doubts).toEqual([]);
});

test('a column that was answered not to count is asked about again once its user has loaded it by itself', async () => {
  const load = await (await office())('A');
  const month = (of: string) =>
    `Tarih;Açıklama;Tutar;Ek Hizmet\n05.${of}.2025;Saç;1000;120\n06.${of}.2025;Boya;500;130`;
  const isOpen = expect.stringContaining('(toplam 250,00 ₺): Ek Hizmet.');
  expect((await load(month('01'))).doubts).toEqual([isOpen]);
  expect((await load(month('02'))).doubts).toEqual([]);
  // Column 3, counted from 0, is the extra service. Loading the same month for it alone
  // contradicts the answer that it doesn't count, so March must ask again with 120 + 130 = 250.
  expect((await load(month('02'), { amount: 3 })).doubts).toEqual([]);
  expect((await load(month('03'))).doubts).toEqual([isOpen]);
});

test('what is left out of a statement for its words is left out of the next months by itself, and told, until it is taken', async () => {
  const load = await (await office())('A');
  // `card` is the sum of the card payment and runs through all balances, so the list stays whole
  // when a test makes that payment larger.
  const month = (of: string, card = 700) =>
    [
      'Tarih;Açıklama;Tutar;Bakiye',
      `03.${of}.2025;KREDİ KARTI ÖDEMESİ;-${card};${5000 - card}`,
      `04.${of}.2025;EŞE HAVALE;-500;${4500 - card}`,
      `05.${of}.2025;ELEKTRİK;-100;${4400 - card}`,
      `06.${of}.2025;GİDEN HAVALE;-50;${4350 - card}`,
    ].join('\n');
  const again = (names: string) => [expect.stringContaining(`yine alınmadı: ${names}.`)];
  const [card, home] = ['“KREDİ KARTI ÖDEMESİ” 700,00 ₺', '“EŞE HAVALE” 500,00 ₺'];
  // Rows 2, 3 and 5 are left out: the card, the transfer to the wife and the outgoing transfer.
  // The first two have words to know them by next month; the electricity in row 4 is taken.
  expect((await load(month('01'), {}, { leftOut: ['2', '3', '5'] })).doubts).toEqual([]);
  const february = await load(month('02'));
  expect(february.assumptions).toEqual(expect.arrayContaining(again(`${card}, ${home}`)));
  // It tells nothing of what it was for.
  expect(february.doubts).toEqual([expect.stringContaining('“GİDEN HAVALE”')]);
  // Much more may be something else.
  expect((await load(month('03', 2500))).doubts).toEqual([expect.stringContaining('KREDİ KARTI ÖDEMESİ')]);
  // With `asksAgain` two questions come in place of leaving things out silently. Nothing is named
  // in `leftOut`, so the load takes them all, and in May the transfer to the wife is no longer
  // left out.
  expect((await load(month('04'), {}, { asksAgain: true })).doubts).toHaveLength(2);
  expect((await load(month('05'))).assumptions).not.toEqual(expect.arrayContaining(again(home)));
});

test('the interest in a loan’s payments is a cost: whoever leaves them out is told so each time, and once in the year’s summary', async () => {
  const load = await (await office())('A');
  const month = (of: string) =>
    `Tarih;Açıklama;Tutar;Bakiye\n12.${of}.2025;TİCARİ KREDİ TAKSİT ÖDEMESİ;-12400;900\n13.${of}.2025;HAVALE ÜCRETİ;-60;840`;
  const toldIn = (texts: readonly string[]) =>
    texts.filter((text) => text.includes('faiz ve vergiler giderdir'));
  // Taken before the first load, so that the warning found later can only have come from the
  // payments.
  expect(await load.warnings()).not.toContain('taksit');
  await load(month('01'), {}, { leftOut: ['2'] });
  // February leaves the payment out by itself and still tells, with its 12.400,00, that part of it
  // is a cost. The months in the summary then grow from one load to the next, in one warning.
  expect(toldIn((await load(month('02'))).assumptions)).toEqual([expect.stringContaining('12.400,00 ₺')]);
  expect(await load.warnings()).toContain('ÖDEMESİ” (Ocak 2025, Şubat 2025). ');
  // Asking again and accepting takes March's payment into the book as a whole. The summary below
  // must go on naming January and February alone.
  expect(toldIn((await load(month('03'), {}, { asksAgain: true })).doubts)).toHaveLength(1);
  // That of March counts whole.
  expect(await load.warnings()).toContain('ÖDEMESİ” (Ocak 2025, Şubat 2025). ');
});

test('what is left out of a statement since another list has it is asked about each month, until it is taken', async () => {
  const load = await (await office())('A');
  const bank = (month: string) =>
    `Tarih;Açıklama;Tutar;Bakiye\n05.${month}.2025;VERGİ TAHSİLATI MUHTASAR;-3008;900\n06.${month}.2025;HAVALE ÜCRETİ;-60;840`;
  // Gives the number of doubts about what was left out in earlier months. Each call also imports,
  // and with an empty `leftOut` it takes the payment, which is the answer that silences March.
  const asked = async (month: string, leftOut: string[]) => {
    const { doubts } = await load(bank(month), {}, { leftOut });
    return doubts.filter((text) => `${text}`.includes('Önceki aylarda almadığınız 1 kayıt')).length;
  };
  expect(await asked('01', ['2'])).toBe(0);
  expect(await asked('02', [])).toBe(1);
  expect(await asked('03', [])).toBe(0);
});

test('a payroll’s taxes are left out again by their sum, whatever the bank calls them, and the return’s duty in them counts', async () => {
  const load = await (await office())('A');
  // The tax is the part that changes: 1000 in January and 1100 in February. Each is paid in the
  // next month with a duty of 526 on top, which gives the payments of 1526 and 1626 below.
  const payroll = (month: string, tax: number) =>
    `${month} 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;Gelir Vergisi;SGK İşveren\nAli Er;26005,5;${tax};5000`;
  // Both payments have the same words, so only the sum can tell the payroll's tax from the other
  // 9000. The figure goes into the list as whole lira.
  const paid = async (month: string, minor: number, leftOut: string[]) => {
    const rows = `12.${month}.2025;POS HESABA GEÇEN;161004\n26.${month}.2025;GİB TAHSİLAT;-${minor}\n27.${month}.2025;GİB TAHSİLAT;-9000`;
    const { counted } = await load(`Tarih;Açıklama;Tutar\n${rows}`, {}, { leftOut, fileName: 'banka.csv' });
    return counted;
  };
  await load(payroll('Ocak', 1000), {}, { defaultKind: 'gider', fileName: 'bordro.csv' });
  await load(payroll('Şubat', 1100), {}, { defaultKind: 'gider', fileName: 'bordro.csv' });
  // The costs are 9000 + 526: the tax is counted with the payroll, the duty isn't. March has to
  // reach the same without being told what to leave out, although its payment is 100 higher.
  const withDuty = ['gelir 161004.00', 'gider 9526.00'];
  expect(await paid('02', 1526, ['3'])).toEqual(withDuty);
  expect(await paid('03', 1626, [])).toEqual(withDuty);
});

// The last item of each row is what went to the staff and nothing else. In the month's summary
// wages and premiums go together, 22104,67 + 7776,96 = 29881,63; in the first list the 100 and 900
// of other costs stay out of it.
test.each([
  [
    'a column beside another cost',
    'Tarih;Ciro;Malzeme;Personel;Diğer\n05.01.2025;15000;;22104,67;100\n06.01.2025;15100;900;;',
    '22.104,67',
  ],
  ['a month’s summary', 'Ay;Ciro;Kira;Personel;SGK\nOcak 2025;200000;15000;22104,67;7776,96', '29.881,63'],
  [
    'the owner’s own words',
    'Tarih;Gider;Gider Tutarı\n31.01.2025;Usta parası;22000\n31.01.2025;Mazot;4200',
    '22.000,00',
  ],
  [
    'the till’s advance by first name',
    'Tarih;Satış;Gider;Açıklama\n12.01.2025;9000;2500;Ali avans\n13.01.2025;9100;400;süt\n14.01.2025;9200;;',
    '2.500,00',
  ],
])('what the staff got by %s is asked about by its sum beside the payroll', async (_, list, sum) => {
  const load = await (await office())('A');
  const payroll =
    'Ocak 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;Net Ücret;Toplam Maliyet\nAli Kaya;26005,5;22104,67;30881,53';
  await load(payroll, {}, { defaultKind: 'gider' });
  const { doubts } = await load(list);
  // Exactly one doubt may come. The lists have other costs and sales, too, and none of these may
  // be asked about.
  expect(doubts).toEqual([expect.stringContaining(`(toplam ${sum} ₺)`)]);
});

// Neither layout names a worker. Both have the same sums, with a net of 57005,5 − 8550,83 − 849,06
// − 37,91 = 47567,70 and a cost of 57005,5 + 10688,53 = 67694,03.
test.each([
  [
    'in a line',
    'Dönem;Kişi;Brüt Ücret;SGK İşçi;SGK İşveren;Gelir Vergisi;Damga Vergisi;Net Ücret;Toplam Maliyet\n01/2025;2;57005,5;8550,83;10688,53;849,06;37,91;47567,70;67694,03',
  ],
  [
    'below each other',
    'BORDRO İCMALİ;Ocak 2025\nBrüt ücret;57005,5\nSGK işçi payı;8550,83\nGelir vergisi;849,06\nDamga vergisi;37,91\nNet ödenen;47567,70\nSGK işveren payı;10688,53\nToplam maliyet;67694,03',
  ],
])('a payroll whose sums stand %s knows what each of its workers was paid', async (_, payroll) => {
  const load = await (await office())('A');
  await load(payroll, {}, { defaultKind: 'gider' });
  // The two payments make 22104,67 + 25463,03 = 47567,70, the net sum of the payroll. That sum is
  // all that ties them to it. The text starts in the middle of a row because the list below puts
  // the first date before it.
  const paid = 'ALİ KAYA MAAŞ;-22104,67\n05.02.2025;BERNA ÇELİK MAAŞ;-25463,03';
  const { doubts } = await load(`Tarih;Açıklama;Tutar\n04.02.2025;GELEN;4000\n05.02.2025;${paid}`);
  expect(doubts).toContainEqual(expect.stringMatching(/bordrosu ayrıca sayılmış.*toplam 47\.567,70 ₺/));
});

// What a heading covers decides which payments are in it already. A cost and a gross wage both
// include what is paid in premiums, a net wage doesn't, so its list leaves the premium payment
// alone. Just the gross wage has to tell that the employer's share is still missing.
test.each([
  ['Maliyet', '30881,53', ['ALİ KAYA MAAŞ', 'SGK PRİMİ'], false],
  ['Kazanç', '26005,5', ['ALİ KAYA MAAŞ', 'SGK PRİMİ'], true],
  ['Net Ücret', '22104,67', ['ALİ KAYA MAAŞ'], false],
])(
  'what a staff’s list called “%s” has of the payments for it is asked about',
  async (heading, sum, asked, isGross) => {
    const load = await (await office())('A');
    const staff = `Şubat 2025\nAdı Soyadı;${heading}\nAli Kaya;${sum}`;
    await load(staff, {}, { defaultKind: 'gider', fileName: 'personel.csv' });
    const paid = '05.03.2025;ALİ KAYA MAAŞ;-22104,67\n31.03.2025;SGK PRİMİ;-7776,96';
    const { doubts } = await load(`Tarih;Açıklama;Tutar\n04.03.2025;GELEN;4000\n${paid}`);
    const ofPayroll = doubts.filter((doubt) => doubt.includes('bordrosu ayrıca sayılmış')).join();
    // Filtered from a fixed list of names, so the result is in that order whatever order the doubt
    // has them in.
    expect(['ALİ KAYA MAAŞ', 'SGK PRİMİ'].filter((name) => ofPayroll.includes(name))).toEqual(asked);
    expect(ofPayroll.includes('işveren payı (yaklaşık')).toBe(isGross);
  },
);

test.each([
  ['with', 1000],
  ['without', 0],
])('a payroll %s tax that comes after its payment tells what else this had in it', async (_, tax) => {
  const load = await (await office())('A');
  const payroll = (month: string) =>
    `${month} 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;Gelir Vergisi;SGK İşveren\nAli Er;26005,5;${tax};5000`;
  const chosen = { defaultKind: 'gider' as const, fileName: 'bordro.csv' };
  const isTold = async (month: string) =>
    (await load(payroll(month), {}, chosen)).warnings
      .join()
      .includes('beyannamenin damga vergisi (526,00 ₺)');
  // The payment is the payroll's tax and a duty of 526: 1526 with a tax, 526 without one. It is
  // left out before any payroll is there, so the payrolls have to find it afterwards.
  const paid = `12.03.2025;POS HESABA GEÇEN;161004\n26.03.2025;MUHSGK;-${tax + 526}`;
  await load(`Tarih;Açıklama;Tutar\n${paid}`, {}, { leftOut: ['3'], fileName: 'banka.csv' });
  // The two loads run one after the other, March first. A payment on 26 March is for February, so
  // March's payroll says nothing of the duty and February's does, though both have the same
  // figures.
  expect([await isTold('Mart'), await isTold('Şubat')]).toEqual([false, true]);
});

test('a payment of VAT is no cost by whatever name, and the duty within it is told with the first one', async () => {
  const load = await (await office())('A');
  // Returns the sums with a flag at the end for whether the duty was told. One `toEqual` can then
  // check both.
  const month = async (of: string, title: string) => {
    const rows = `12.${of}.2025;POS HESABA GEÇEN;161004\n28.${of}.2025;${title};-12791,55`;
    const { counted, assumptions } = await load(`Tarih;Açıklama;Tutar\n${rows}`);
    return [...counted, assumptions.join().includes('içindeki beyanname damga vergisi (443,70 ₺)')];
  };
  expect((await month('01', 'ELEKTRİK FATURASI')).at(-1)).toBe(false);
  // Income alone is counted although nothing was left out: the payment is known as VAT by its
  // words. The duty is told here, and no more in March, where the payment has other words.
  expect(await month('02', 'KONAK V.D. KDV')).toEqual(['gelir 161004.00', true]);
  expect(await month('03', 'VERGİ TAHSİLATI 0015 KDV 202502')).toEqual(['gelir 161004.00', false]);
  // Where its bank names no tax its user leaves it out as his own.
  const isTold = async (title: string) => {
    const rows = `12.02.2025;POS HESABA GEÇEN;161004\n28.02.2025;${title};-12791,55`;
    // A new office for each title, so that the second can't profit from what the first has told.
    // The payment is left out by hand since its words don't name the tax clearly enough.
    const another = await (await office())('B');
    const { assumptions } = await another(`Tarih;Açıklama;Tutar\n${rows}`, {}, { leftOut: ['3'] });
    return assumptions.join().includes('içindeki beyanname damga vergisi (443,70 ₺)');
  };
  expect([await isTold('VERGİ TAHSİLATI 0003'), await isTold('VERGİ TAHSİLATI')]).toEqual([false, true]);
});

test('card money that was left out beside sales without VAT is left out again, whatever its bank calls it', async () => {
  const load = await (await office())('A');
  const month = async (of: string, leftOut: string[]) => {
    // Cash and card make up the total of each day: 4001 + 9001 = 13002 and 4100 + 9300 = 13400.
    // Cards alone come to 18301, a little more than the 18220,4 that the bank pays in.
    const days = `Gün;Nakit;Kart;Toplam\n01.${of}.2025;4001;9001;13002\n08.${of}.2025;4100;9300;13400`;
    await load(days, {}, { defaultKind: 'emtia_satis', fileName: 'satis.csv' });
    // The number in the text changes with the month, so the same words can't be what the money is
    // known by. The fee of 125,5 is the one thing in the statement that may count.
    const bank = `Tarih;Açıklama;Tutar\n09.${of}.2025;PEŞİN SATIŞ BEDELİ 00${of}7;18220,4\n28.${of}.2025;HESAP İŞLETİM ÜCRETİ;-125,5`;
    return (await load(bank, {}, { leftOut, fileName: 'banka.csv' })).counted;
  };
  expect(await month('01', ['2'])).toEqual(['gider 125.50']);
  expect(await month('02', [])).toEqual(['gider 125.50']);
});

test('a relative’s money that was left out once counts in no later month, and a friend’s first is asked about', async () => {
  const load = await (await office())('A');
  const month = (of: string, ...more: string[]) =>
    [
      'Tarih;Açıklama;Tutar;Bakiye',
      `04.${of}.2025;ALİ TAN MASA;42000;142000`,
      `18.${of}.2025;MEHMET YILMAZ;10500;152500`,
      `21.${of}.2025;OYA ER DOLAP;12300;164800`,
      `22.${of}.2025;CAN AK SEHPA;9000;173800`,
      // What he had back says nothing of what he lends.
      `27.${of}.2025;MEHMET YILMAZ;-9500;164300`,
      ...more,
    ].join('\n');
  // Row 3 is what came from the relative and row 6 what went back to him. Both are left out, one
  // on each side.
  await load(month('01'), {}, { leftOut: ['3', '6'] });
  // 42000 + 12300 + 9000 = 63300 is the customers' money. No cost is listed either, so the money
  // sent back is left out as well.
  expect(await load(month('02'))).toMatchObject({ doubts: [], counted: ['gelir 63300.00'] });
  // A new name comes in March without words for what was bought, unlike the customers, whose rows
  // name a table or a cupboard. It is asked about, and the relative isn't.
  const march = await load(month('03', '28.03.2025;SELİM KOÇ;15000;179300'));
  expect(march.doubts).toEqual([expect.stringMatching(/sayıldı: “SELİM KOÇ” 15\.000,00 ₺\./)]);
});

test('who lends money and buys as well is asked about each month, on either side', async () => {
  const load = await (await office())('A');
  const month = (of: string) =>
    [
      'Tarih;Açıklama;Tutar;Bakiye',
      `04.${of}.2025;ALİ TAN MASA;42000;142000`,
      `18.${of}.2025;MEHMET YILMAZ;10500;152500`,
      `21.${of}.2025;MEHMET YILMAZ;8000;160500`,
      `27.${of}.2025;CEM OK;-8500;152000`,
      `28.${of}.2025;CEM OK;-3000;149000`,
    ].join('\n');
  // All four rows are named, 10500 + 8000 + 8500 + 3000 = 30000, and not just the two left out
  // before.
  const asked = [expect.stringMatching(/almadığınız 4 kayıt bu dosyada yine var \(toplam 30\.000,00 ₺\)/)];
  // One of the two rows is left out for each of the two people, 10500 on the one side and 8500 on
  // the other. Their names thus stand for both answers, and nothing can be decided by them.
  const leftOut = ['3', '5'];
  await load(month('01'), {}, { leftOut });
  await load(month('02'), {}, { leftOut });
  await load(month('03'), {}, { leftOut });
  expect((await load(month('04'))).doubts).toEqual(asked);
});

test('a car that was sold without an invoice may be its owner’s, and can be left out by itself', async () => {
  const load = await (await office())('A');
  await load('Tarih;Açıklama;Tutar;Bakiye\n04.01.2025;ALİ TAN MASA;42000;142000\n05.01.2025;SU;-90;141910');
  const sold =
    'Tarih;Açıklama;Tutar;Bakiye\n09.02.2025;ARAÇ SATIŞ BEDELİ;450000;591910\n10.02.2025;SU;-90;591820';
  // Only the 90 for water remains. A month later the sale is still asked about though one was left
  // out before, and the text has to end with the advice on when not to take it.
  expect((await load(sold, {}, { leftOut: ['2'] })).counted).toEqual(['gider 90.00']);
  expect((await load(sold.replaceAll('.02.', '.03.'))).doubts).toEqual([
    expect.stringMatching(/Kayıtlı değilse.* gelir değildir\. Öyleyse bu kayıtları almayın\.$/),
  ]);
});

test('of invoices that tell nothing but the seller, a car and the owner’s own shopping are asked about once', async () => {
  const client = await office();
  // No column says what was bought; seller, number, day and sums are all there is. The tax is a
  // fifth of the amount and the sum to pay 1.2 times it.
  const list = (of: string, ...bought: [string, number][]) =>
    [
      'Unvanı/Adı Soyadı;Fatura No;Düzenlenme Tarihi;Toplam Tutar;Ödenecek Tutar;Vergiler Tutarı',
      ...bought.map(
        ([seller, lira], at) =>
          `${seller};F${of}${at};0${at + 1}.${of}.2025;${lira};${lira * 1.2};${lira * 0.2}`,
      ),
    ].join('\n');
  const usual: [string, number][] = [
    ['PİMAŞ BORU BAYİ', 4000],
    ['OPET A.Ş.', 1000],
  ];
  const january = list(
    '01',
    ...usual,
    ['LC WAIKIKI MAĞAZACILIK A.Ş.', 1500],
    ['TOFAŞ OTO TİCARET A.Ş.', 900_000],
  );
  // The clothes are now dearer and the car dealer's bill is just 3000. The dealer's name must not
  // be enough for a question about a car, nor for leaving the bill out.
  const february = list(
    '02',
    ...usual,
    ['LC WAIKIKI MAĞAZACILIK A.Ş.', 6000],
    ['TOFAŞ OTO TİCARET A.Ş.', 3000],
  );
  const bought = { defaultKind: 'gider' as const };
  const card = { naceCode: '43.22.01' };

  const kept = await client('A', card);
  expect((await kept(january, {}, bought)).doubts).toEqual([
    expect.stringMatching(/demirbaş olabilir.*: “TOFAŞ/),
    expect.stringMatching(/ailesi için olabilir.*: “LC WAIKIKI/),
  ]);
  expect((await kept(february, {}, bought)).doubts).toEqual([]);

  const leftOut = await client('B', card);
  // Rows 4 and 5 are the clothes and the car. Reloading the same list with one bill more must
  // create that bill alone: the two left out don't come back as new.
  await leftOut(january, {}, { ...bought, leftOut: ['4', '5'] });
  // The car is still none, and its seller's next bill is one.
  expect(
    await leftOut(`${january}\nARAS KARGO A.Ş.;F9;09.01.2025;100;120;20`, {}, { ...bought, onlyNew: true }),
  ).toMatchObject({ doubts: [], created: 1 });
  // Three of the four are created: the two usual sellers and the car dealer's small bill. The
  // clothes are left out again by the seller's name although the sum is four times January's.
  expect(await leftOut(february, {}, bought)).toMatchObject({
    doubts: [],
    created: 3,
    assumptions: expect.arrayContaining([expect.stringContaining('yine alınmadı: “LC WAIKIKI')]),
  });

  // A partnership is asked about the car, which may be an asset for it, too, but not about things
  // bought for an owner's family.
  const partners = await client('C', { ...card, companyType: 'ADI_ORTAKLIK' });
  expect((await partners(january, {}, bought)).doubts).toEqual([
    expect.stringContaining('demirbaş olabilir'),
  ]);
});

test('the sellers whom a client’s book doesn’t have yet are named until he has taken or left them out', async () => {
  const client = await office();
  const load = await client('A', { naceCode: '47.22.01' });
  const bought = async (month: string, sellers: Record<string, number>, more = {}) => {
    const rows = Object.entries(sellers).map(
      ([seller, lira], at) => `${seller};F${month}${at};05.${month}.2025;${lira};${lira / 5};${lira * 1.2}`,
    );
    const list = ['Satıcı;Fatura No;Fatura Tarihi;Matrah;KDV;Toplam', ...rows].join('\n');
    const { newSellers, doubts, assumptions } = await load(list, {}, { defaultKind: 'emtia_alis', ...more });
    // Sums come in hundredths and are turned into lira for reading, so 600000 shows as "TAN GIDA
    // 6000".
    return {
      named: newSellers.map(({ name, amountMinor }) => `${name} ${amountMinor / 100}`),
      doubts,
      again: assumptions.filter((text) => text.includes('yine alınmadı')),
    };
  };
  const usual = { 'TAN GIDA': 6000, METRO: 1000 };
  expect((await bought('01', usual)).named).toEqual(['TAN GIDA 6000', 'METRO 1000']);
  const february = { ...usual, 'PEGASUS HAVA YOLLARI': 900, 'ÇELİK ET LTD. ŞTİ.': 4000 };
  // The larger sum is named first although it stands later in the list. Row 4, the flight, is left
  // out; the other new seller is taken, and both count as answered in March.
  expect(await bought('02', february, { leftOut: ['4'] })).toEqual({
    named: ['ÇELİK ET LTD. ŞTİ. 4000', 'PEGASUS HAVA YOLLARI 900'],
    doubts: [],
    again: [],
  });
  expect(await bought('03', february)).toEqual({
    named: [],
    doubts: [],
    again: [expect.stringContaining('“PEGASUS HAVA YOLLARI” 900,00 ₺')],
  });
});

/**
 * Rows without their date, words first and then the amount. They are named because the table uses
 * them both as what moved and as what must be asked about.
 */
const [SHOP, HOME, HOMES_BILL] = ['KİRA HASAN YILMAZ;-11000', 'KİRA AYŞE DEMİR;-19000', 'SU FATURASI;-300,5'];

// Each row has what it shows, the trade's code, the rows on the account, those that are asked
// about and, for the partnership, its own card. The same insurance is a question for a barber and
// none for a taxi, so the code decides as much as the words.
test.each<[string, string, string[], string[], Record<string, string>?]>([
  ['a barber’s two rents', '96.02.01', [SHOP, HOME], [SHOP, HOME]],
  ['the rent beside the shop’s', '96.02.01', ['DÜKKAN KİRASI;-11000', 'KİRA;-19000'], ['KİRA;-19000']],
  ['the home of who needs no shop', '43.22.01', [HOME, HOMES_BILL], [HOME, HOMES_BILL]],
  ['a barber’s only rent and bill', '96.02.01', [SHOP, HOMES_BILL], []],
  ['two shops', '47.11.01', ['DÜKKAN KİRASI;-21000', 'DEPO KİRASI;-8000'], []],
  ['a flat that is let', '49.32.01', ['AHMET ÖZ KİRA;15000'], ['AHMET ÖZ KİRA;15000']],
  ['tables that are hired out', '82.30.02', ['MASA KİRASI;900'], []],
  ['a barber’s car', '96.02.01', ['KASKO;-18400', 'BENZİN;-2100'], ['KASKO;-18400', 'BENZİN;-2100']],
  ['a taxi', '49.32.01', ['KASKO;-18400', 'HGS YÜKLEME;-500'], []],
  ['savings', '96.02.01', ['MEVDUAT FAİZİ;4200'], ['MEVDUAT FAİZİ;4200']],
  ['the insurance of a home', '96.02.01', ['İŞYERİ SİGORTASI;-900', 'DASK;-1240,5'], ['DASK;-1240,5']],
  [
    'money fetched each week',
    '96.02.01',
    ['ENPARA HESABIMDAN;2000', 'ENPARA HESABIMDAN;1500', 'ENPARA HESABIMDAN;1000'],
    ['ENPARA HESABIMDAN;2000', 'ENPARA HESABIMDAN;1500', 'ENPARA HESABIMDAN;1000'],
  ],
  ['a partnership', '96.02.01', [SHOP, HOME, 'KASKO;-18400'], [], { companyType: 'ADI_ORTAKLIK' }],
])(
  'of an owner’s account %s: what may be his own is asked about once, and settled by the answer',
  async (_what, naceCode, moved, asked, more = {}) => {
    const nameOf = (row = '') => row.split(';')[0];
    // Compared by name and not by row, so the three transfers with the same words are all "last"
    // and are left out together. Where nothing is asked about, there is no last row, which the
    // default of `nameOf` provides for.
    const isLast = (row: string) => nameOf(row) === nameOf(asked.at(-1));
    const client = await office();
    const months = async (code: string, leavesOut: boolean) => {
      const load = await client(code, { naceCode, ...more });
      const read = async (month: string, leftOut: string[] = []) => {
        // Three card payments stand before the rows in question in each month, so the account has
        // the trade's income, too.
        const rows = ['POS;8420,15', 'POS;9110,8', 'POS;8005,25', ...moved];
        const list = rows.map((row, at) => `0${at + 1}.${month}.2025;${row};`);
        const { doubts } = await load(
          ['Tarih;Açıklama;İşlem Tutarı;Bakiye', ...list].join('\n'),
          {},
          { leftOut },
        );
        // Gives back the rows whose words are quoted in a doubt, in their own order. Rows with the
        // same words are found together, so the result can be compared with `asked`.
        return moved.filter((row) => doubts.some((text) => text.includes(`“${row.split(';')[0]}”`)));
      };
      const places = moved.flatMap((row, at) => (leavesOut && isLast(row) ? `${at + 5}` : []));
      // Who leaves something out isn't asked about it any more.
      const first = await read('01', places);
      return [first, await read('02'), await read('03')];
    };
    expect(await months('A', false)).toEqual([asked, [], []]);
    // Here the last one was left out in January and the rest was taken. Neither answer may lead to
    // a question in the two months after it.
    expect(await months('B', true)).toEqual([asked.filter((row) => !isLast(row)), [], []]);
  },
);

test('where a bank’s column tells the landlord, the home’s rent stays left out and the shop’s counts', async () => {
  const load = await (await office())('A', { naceCode: '96.02.01' });
  const read = (month: string, leftOut: string[] = []) =>
    load(
      `Tarih;Açıklama;Karşı Hesap Adı;Borç;Alacak;Bakiye\n01.${month}.2025;KİRA;HASAN YILMAZ;11000;;39000\n03.${month}.2025;KİRA;AYŞE DEMİR;19000;;20000`,
      {},
      { leftOut },
    );
  // The words on both rents are the same, and the landlord is in a column of his own. The doubt
  // joins the two, which is what tells the shop's rent from the home's, and only the rent that
  // wasn't left out is asked about.
  expect((await read('01', ['3'])).doubts).toEqual([
    expect.stringContaining('“KİRA HASAN YILMAZ” 11.000,00 ₺'),
  ]);
  const { doubts, counted } = await read('02');
  // February names nothing to leave out, yet just 11000 counts. The 19000 must have been known by
  // the other landlord.
  expect([doubts, counted]).toEqual([[], ['gider 11000.00']]);
});

test('who has let his customers’ and suppliers’ names through is still asked about a tax office and a hospital; other new names he sees', async () => {
  const load = await (await office())('A', { naceCode: '43.22.01' });
  // Names alone, without a word for what was sold or bought. Loading them in January and accepting
  // the doubts is what lets other bare names through in February.
  const names = [
    'NOVA;9000',
    'KUZEY;10500',
    'HAKAN TUNÇ;12000',
    'KAYA BORU;-1840,35',
    'ÖZ KARO;-2551,45',
    'TAN;-973,65',
  ];
  const read = (month: string, ...more: string[]) =>
    load(
      [
        'Tarih;Açıklama;İşlem Tutarı;Bakiye',
        ...[...names, ...more].map((row) => `05.${month}.2025;${row};`),
      ].join('\n'),
    );
  await read('01');
  // Four new rows, two of each sort. The tax office and the hospital give a doubt each, one on the
  // side of income and one of costs, while the two other new payees are merely handed over as new
  // sellers.
  const { doubts, newSellers } = await read(
    '02',
    'VERGİ DAİRESİ İADE;11000',
    'ÖZEL HASTANE;-2400,5',
    'DEMİR;-1450,3',
    'GETİR;-900,3',
  );
  expect(doubts).toEqual([
    expect.stringContaining('1 kayıt gelir sayıldı: “VERGİ DAİRESİ İADE”'),
    expect.stringContaining('1 kayıt gider sayıldı: “ÖZEL HASTANE”'),
  ]);
  expect(newSellers.map(({ name }) => name)).toEqual(['DEMİR', 'GETİR']);
});

test('a list of nothing but sellers is asked about for what the owner may have bought for himself, without a paper, too', async () => {
  const load = await (await office())('A', { naceCode: '43.22.01' });
  const list = 'Tarih;Firma;Tutar\n05.01.2025;Lc Waikiki;900\n06.01.2025;Ege Boru;2000';
  const { doubts, newSellers } = await load(list, {}, { defaultKind: 'gider' });
  expect(doubts).toEqual([expect.stringContaining('ailesi için olabilir (toplam 900,00 ₺): “Lc Waikiki”')]);
  // The clothes shop is in the doubt and so isn't repeated among the new sellers. A name is shown
  // in one place or the other.
  expect(newSellers.map(({ name }) => name)).toEqual(['Ege Boru']);
});

test('new customers who pay by transfer are asked about in the first month alone, unless their sum stands out', async () => {
  const load = await (await office())('A', { naceCode: '43.22.01' });
  const read = async (month: string, ...names: string[]) => {
    // Sums go by place in the list, and a fifth name has none and gets 45000. That is how March
    // has one sum far above the others.
    const sums = [1500, 12_000, 800, 12_000];
    const rows = names.map((name, at) => `05.${month}.2025;${name};${sums[at] ?? 45_000};`);
    return (
      await load(['Tarih;Açıklama;İşlem Tutarı;Bakiye', ...rows, `06.${month}.2025;ELEKTRİK;-90;`].join('\n'))
    ).doubts;
  };
  await read('01', 'GELEN FAST ALİ ER', 'GELEN EFT ECE SU', 'GELEN HAVALE CAN AK', 'GELEN FAST OYA TAN');
  expect(await read('02', 'GELEN FAST VELİ ÖZ', 'GELEN EFT NUR AY', 'GELEN HAVALE TUNA UZ')).toEqual([]);
  // Of five new rows two are asked about: the one with 45000, for its sum, and the one that names
  // no payer at all, though it is just 1500. The ordinary new names pass as in February.
  expect(
    await read('03', 'GELEN FAST', 'GELEN EFT EDA ŞEN', 'HAVALE MERT', 'GELEN FAST CEM', 'FAST ARDA'),
  ).toEqual([
    expect.stringMatching(/2 kayıt gelir sayıldı: “FAST ARDA” 45\.000,00 ₺, “GELEN FAST” 1\.500,00 ₺/),
  ]);
});

test('what a trade sells is asked about no more once it has counted: a garage’s damages are no insured’s money', async () => {
  const load = await (await office())('A', { naceCode: '95.31.01' });
  const read = (month: string, ...names: string[]) => {
    // Each sum is 650 above the one before, starting at 4000.5, so no two incomes of a month are
    // the same and none stands out much.
    const moved = [...names.map((name, at) => `${name};${4000.5 + at * 650}`), 'KAYA BORU;-1840,35'];
    return load(
      ['Tarih;Açıklama;İşlem Tutarı;Bakiye', ...moved.map((row) => `05.${month}.2025;${row};`)].join('\n'),
    );
  };
  await read('01', 'NOVA HASAR', 'ECE ÖZ', 'CEM ÖZ', 'DERYA ÖZ');
  const { doubts } = await read('02', 'EGE HASAR DOSYASI', 'MERT BURSA', 'EGE BURSU');
  // The damages were accepted in January and pass with other words around them. The grant is new
  // for this trade and is asked about, and the city whose name is almost the same word isn't taken
  // for one.
  expect(doubts).toEqual([expect.stringContaining('1 kayıt gelir sayıldı: “EGE BURSU”')]);
});

test('wages that an owner may pay his wife are asked about once; left out, the employer’s premiums for them still count', async () => {
  const client = await office();
  // The first worker has the owner's surname, and the last one shares only his first name. Costs
  // are 40874,63 + 44550 + 44550 = 129974,63, of which the first wage is 33030.
  const payroll = (month: string) =>
    `${month} 2025 Ücret Bordrosu\nAdı Soyadı;Görevi;Brüt Ücret;Toplam Maliyet\nAyşe Kayabaşı;Kasa;33030;40874,63\nDeniz Ulu;Satış;36000;44550\nHasan Er;Satış;36000;44550`;
  const costs = { defaultKind: 'gider' as const };
  for (const isLeftOut of [false, true]) {
    const load = await client(isLeftOut ? 'A' : 'B', { name: 'Hasan Kayabaşı' });
    const leftOut = isLeftOut ? ['3'] : [];
    const first = await load(payroll('Ocak'), {}, { ...costs, leftOut });
    const asked = [expect.stringMatching(/“Ayşe Kayabaşı” 40\.874,63.*GVK md\. 41/)];
    expect(first.doubts).toEqual(isLeftOut ? [] : asked);
    const next = await load(payroll('Şubat'), {}, costs);
    // Left out, the wage of 33030 moves to the costs that can't be deducted. The rest of her cost,
    // 40874,63 − 33030 = 7844,63, stays with the 89100 of the others and makes 96944,63.
    expect([next.doubts, next.counted]).toEqual([
      [],
      isLeftOut ? ['gider 96944.63', 'kkeg 33030.00'] : ['gider 129974.63'],
    ]);
  }
});

test('a card’s statement that was left out once may have paid an invoice, and is left out again all the same', async () => {
  const load = await (await office())('A');
  const bought = (of: string) =>
    `Tarih;Belge No;Açıklama;Gelir;Gider;KDV\n03.${of}.2025;H${of};Sebze;;8000;80`;
  // The card payment of 5500 is less than the invoice of 8080 with its VAT, so no sum ties the two
  // together. It has to be left out in February because of January's answer.
  const month = (of: string) =>
    `Tarih;Açıklama;Tutar;Bakiye\n16.${of}.2025;DÜKKAN KİRASI;-9000;26800\n20.${of}.2025;KREDİ KARTI EKSTRE ÖDEMESİ;-5500;21300`;
  await load(bought('01'));
  await load(month('01'), {}, { leftOut: ['3'] });
  await load(bought('02'));
  expect((await load(month('02'))).doubts).toEqual([]);
});

test('the payment of a counted invoice that was left out once is left out again, but not where no invoice is as much', async () => {
  const load = await (await office())('A');
  // VAT is a fifth on top: 20000 becomes the 24000 that the bank shows, and 21000 becomes 25200.
  // The payer's name is the same in all months, so the sum has to decide.
  const sold = (of: string, lira: number) =>
    `Tarih;Fatura No;Müşteri;Açıklama;Tutar;KDV\n05.${of}.2025;A${of};Batı A.Ş.;Taşıma;${lira};${lira / 5}`;
  const month = (of: string, ...came: number[]) =>
    [
      'Tarih;Açıklama;Tutar;Bakiye',
      `03.${of}.2025;ELEKTRİK;-100;900`,
      ...came.map(
        (lira, at) =>
          `15.${of}.2025;GELEN EFT BATI A.Ş. NAKLİYE;${lira};${900 + came.slice(0, at + 1).reduce((sum, one) => sum + one)}`,
      ),
    ].join('\n');
  const isAsked = [expect.stringContaining('GELEN EFT BATI')];
  await load(sold('01', 20_000));
  expect((await load(month('01', 24_000), {}, { leftOut: ['3'] })).created).toBe(1);
  await load(sold('02', 21_000));
  const february = await load(month('02', 25_200));
  expect([february.doubts, february.created]).toEqual([[], 1]);
  expect(february.assumptions).toEqual(
    expect.arrayContaining([expect.stringMatching(/yine alınmadı: “GELEN EFT BATI.*25\.200,00 ₺/)]),
  );
  await load(sold('03', 22_000));
  // One of them is no payment of that invoice.
  expect((await load(month('03', 26_400, 26_400), {}, { leftOut: ['3'] })).doubts).toEqual(isAsked);
  // No invoice was loaded for the months since March, and 24000 was January's, which has its
  // payment. The name alone isn't enough to leave this out.
  expect((await load(month('06', 24_000))).doubts).toEqual(isAsked);
});

test.each([
  [['3', '4'], 0],
  [['3'], 1],
])(
  'customers’ transfers for another list’s sales are asked about once, unless some were taken: %s',
  async (leftOut, asked) => {
    const load = await (await office())('A');
    // The sales are loaded first, under a file name of their own, and the bank's list a day later
    // for each sum. The places in `out` are the bank's: row 2 is the office rent, rows 3 and 4 are
    // the transfers.
    const month = async (of: string, names: readonly string[], sums: readonly number[], out: string[]) => {
      const sold = names.map((name, at) => `1${at}.${of}.2025;${name};${sums[at]}`);
      await load(`Tarih;Taşınmaz;Komisyon geliri\n${sold.join('\n')}`, {}, { fileName: 'işler.csv' });
      const came = names.map((name, at) => `1${at + 1}.${of}.2025;GELEN HAVALE ${name};;${sums[at]}`);
      const bank = ['Tarih;Açıklama;Borç;Alacak', `02.${of}.2025;OFİS KİRASI;900;`, ...came].join('\n');
      return load(bank, {}, { fileName: 'banka.csv', leftOut: out });
    };
    // Leaving out both transfers settles it for February, leaving out one and taking the other
    // doesn't. February has new names and new sums, so nothing but the earlier answer can help.
    await month('01', ['Liman 12', 'Yayla 7'], [136_850, 67_240], leftOut);
    const { doubts } = await month('02', ['Sahil 3', 'Bahçe 9'], [112_870, 74_430], []);
    expect(doubts).toHaveLength(asked);
  },
);

test.each(['03', '05', '28'])(
  'a month’s invoice that is paid on the %s is known as paid once such was left out',
  async (day) => {
    const load = await (await office())('A');
    const chosen = { defaultKind: 'gider' as const };
    const paid = (of: string) =>
      `Tarih;Açıklama;Tutar;Bakiye\n02.${of}.2025;ELEKTRİK;-100;60000\n${day}.${of}.2025;BİNA YÖNETİM A.Ş. KİRA;-54000;6000`;
    // The invoice is from the 23rd and comes to 45000 + 9000 = 54000. Paid on the 28th it is this
    // month's, paid on the 3rd or 5th it can only be the one of the month before.
    const month = async (of: string, leftOut: string[]) => {
      const bill = `Tarih;Belge No;Tedarikçi;Matrah;KDV\n23.${of}.2025;E${of}3;Bina Yönetim A.Ş.;45000;9000`;
      await load(bill, {}, { ...chosen, fileName: 'fatura.csv' });
      return (await load(paid(of), {}, { leftOut, fileName: 'banka.csv' })).doubts;
    };
    await month('01', ['3']);
    await month('02', ['3']);
    // Nothing is left out by hand in these two months, and nothing may be asked. They also use up
    // the invoices up to April or March, on which the check for May depends, as no invoice is
    // loaded for that month.
    expect([await month('03', []), await month('04', [])]).toEqual([[], []]);
    // Last month's was paid then.
    expect((await load(paid('05'), {}, { fileName: 'banka.csv' })).doubts).toEqual(
      day === '28' ? [expect.stringContaining('BİNA YÖNETİM')] : [],
    );
  },
);

test('money that came without a receipt is no second payment of last month’s, though it is as much', async () => {
  const load = await (await office())('A', { bookType: 'serbest_meslek' });
  const receipts = (of: string, ...names: string[]) =>
    [
      'Tarih;Makbuz No;Danışan;Ücret;KDV',
      ...names.map((name, at) => `0${at + 3}.${of}.2025;${of}${at};${name};2000;200`),
    ].join('\n');
  // Both clients pay 2200 each month, that is 2000 with 200 of VAT. In February only one of them
  // has a receipt, while the other's sum is the same as on his receipt of January.
  const came = (of: string) =>
    `Tarih;Açıklama;Tutar;Bakiye\n03.${of}.2025;ECE AR;2200;2200\n06.${of}.2025;CAN SU;2200;4400\n25.${of}.2025;ELEKTRİK;-100;4300`;
  const isAsked = [expect.stringMatching(/“CAN SU”.*yazılmadıysa önce onu ekleyin/)];
  await load(receipts('01', 'Ece Ar', 'Can Su'));
  expect((await load(came('01'))).doubts).toEqual([]);
  await load(receipts('02', 'Ece Ar'));
  // January's receipt already has its payment in the book, so it can't account for this one. The
  // question has to advise writing the missing receipt first.
  expect((await load(came('02'))).doubts).toEqual(isAsked);
  // The same statement pays the same receipts.
  expect((await load(came('01'))).doubts).toEqual([]);
});

test('a month’s wage that last month’s payroll might have covered is asked about where its own payroll is missing', async () => {
  const load = await (await office())('A');
  const payroll = (of: string) =>
    `${of} 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;Gelir Vergisi;Net Ücret;Toplam Maliyet\nOrhan Baysal;44000;1500;34000;54450`;
  const paid = (of: string) =>
    `Tarih;Açıklama;Tutar;Bakiye\n28.${of}.2025;ORHAN BAYSAL MAAŞ ÖDEMESİ;-34000;6000\n28.${of}.2025;EFT MASRAFI;-90;5910`;
  const costs = { defaultKind: 'gider' as const };
  await load(payroll('Ocak'), {}, costs);
  // The wage in row 2 is left out because the payroll has it as a cost, and the bank's fee is the
  // one record made.
  expect((await load(paid('01'), {}, { ...costs, leftOut: ['2'] })).created).toBe(1);
  await load(payroll('Şubat'), {}, costs);
  expect((await load(paid('02'), {}, costs)).doubts).toEqual([]);
  const isAsked = expect.stringMatching(/ORHAN BAYSAL.*o ayın bordrosu defterde yok/);
  // March has no payroll, and February's has exactly the 34000 that was paid. It was paid on 28
  // February already, so the wage is asked about rather than left out.
  expect((await load(paid('03'), {}, costs)).doubts).toEqual([isAsked]);
});

test('wages in a column of the day’s book are left out beside their payroll, also where this came between its halves', async () => {
  const load = await (await office())('A');
  // Wages make 3 × 7000 + 7075,5 = 28075,5, which is the net wage on the payroll. No single day
  // has that sum, so they match only as a month.
  const days = [
    ['03', 4200, 7000],
    ['10', 3900, 7000],
    ['17', 4400, 7000],
    ['24', 4100, 7075.5],
  ] as const;
  const book = (of: string, some: typeof days | (typeof days)[number][]) =>
    [
      'Tarih;Günlük Satış;Un;İşçi Ödemesi',
      ...some.map(
        ([day, flour, wage]) => `${day}.${of}.2025;15000;${flour};${String(wage).replace('.', ',')}`,
      ),
    ].join('\n');
  const payroll = (month: string) =>
    load(
      `${month} 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;Net Ücret;Toplam Maliyet\nAli Kaya;33030;28075,5;40214,03`,
      {},
      { defaultKind: 'gider' },
    );
  // The order matters: the first half is taken with its wages before there is a payroll. Those 2 ×
  // 7000 = 14000 are what the doubt on the second half must name as still in the book.
  await load(book('01', days.slice(0, 2)));
  await payroll('Ocak');
  // Places such as "2.2.2" name the second cost of a row, the wage, so that the flour in the same
  // row still counts.
  const { doubts } = await load(book('01', days.slice(2)), {}, { leftOut: ['2.2.2', '3.2.2'] });
  expect(doubts).toEqual([expect.stringMatching(/defterde duruyor \(toplam 14\.000,00 ₺\): “İşçi Ödemesi”/)]);
  await payroll('Şubat');
  // A whole month without anything left out by hand: flour makes 4200 + 3900 + 4400 + 4100 =
  // 16600, and no wage is in it.
  expect(await load(book('02', days))).toMatchObject({
    doubts: [],
    counted: ['gider 16600.00', 'emtia_satis 60000.00'],
  });
});

test.each([
  ['other costs', 'Ay;Ciro;Personel;SGK;Kira', ';15000', ['2.2.1', '2.2.2']],
  ['nothing but income', 'Ay;Ciro;Personel;SGK', '', ['2.2.1', '2.2.2']],
])(
  'a summary that grows by a month has its staff left out of all months beside %s',
  async (_, head, others, places) => {
    const load = await (await office())('A');
    const month = async (of: string, name: string, leftOut: string[] = []) => {
      const payroll = `${name} 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;Net Ücret;Toplam Maliyet\nAli Kaya;33030;28075,5;40214,03`;
      await load(payroll, {}, { defaultKind: 'gider', fileName: 'bordro.csv' });
      // Each month's list has all months so far, as a summary that is carried on does. Months
      // already loaded come again, which is why it is imported with `onlyNew`.
      const rows = ['01', '02', '03'].filter((one) => one <= of);
      const list = [head, ...rows.map((one) => `${one}.2025;9${one}00;28075,5;12138,53${others}`)].join('\n');
      return load(list, {}, { leftOut, onlyNew: true, fileName: 'ozet.csv' });
    };
    await month('01', 'Ocak', places);
    // Both months are loaded before the first check. The costs are the rent of the whole list, 2 ×
    // 15000 = 30000 and then 3 × 15000 = 45000; beside nothing but income there must be no costs
    // left at all.
    for (const next of [await month('02', 'Şubat'), await month('03', 'Mart')])
      expect([next.doubts, next.counted.filter((sum) => sum.startsWith('gider'))]).toEqual([
        [],
        others ? [expect.stringMatching(/^gider [34][05]000/)] : [],
      ]);
  },
);

test.each([
  [
    'a bank’s statement',
    '28.MM.2025;ALİ KAYA MAAŞ;-22104,67\n28.MM.2025;EFT MASRAFI;-90',
    'Tarih;Açıklama;Tutar',
    '2',
  ],
  ['a month’s summary', 'MM.2025;90000;22104,67;15000', 'Ay;Ciro;Personel;Kira', '2.2.1'],
])('%s that always comes before its payroll is asked about once', async (_, rows, headings, place) => {
  const load = await (await office())('A');
  const costs = { defaultKind: 'gider' as const };
  // The list is read before its month's payroll, so the payroll is missing each time it is asked
  // about. It is loaded right after, and so the next month finds that it did come.
  const month = async (of: string, name: string, leftOut: string[]) => {
    const list = `${headings}\n${rows.replaceAll('MM', of)}`;
    const { doubts } = await load(list, {}, { ...costs, leftOut, fileName: 'liste.csv' });
    const payroll = `${name} 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;Net Ücret;Toplam Maliyet\nAli Kaya;26005,5;22104,67;30881,53`;
    await load(payroll, {}, { ...costs, fileName: 'bordro.csv' });
    return doubts.some((doubt) => doubt.includes('o ayın bordrosu defterde yok'));
  };
  await month('02', 'Şubat', [place]);
  await month('03', 'Mart', [place]);
  // Nothing is left out here and the payroll for April isn't there yet. Two months in which it
  // came afterwards are enough not to ask for it.
  expect(await month('04', 'Nisan', [])).toBe(false);
});

test.each([
  ['at its end', 0, '28'],
  ['in the next one', 1, '05'],
])('two workers’ wages of one sum, paid %s, are left out again beside their list', async (_, later, day) => {
  const load = await (await office())('A');
  const costs = { defaultKind: 'gider' as const };
  const wages = (on: string) =>
    `Tarih;Adı Soyadı;Net Maaş\n${on}.2025;Hasan Çetin;28075,50\n${on}.2025;Ramazan Koç;28075,50`;
  // `later` moves the payment to the next month: the wages of January are paid on 28.01 or on
  // 05.02. Both payments have the same day and sum, so only the names differ.
  const paid = (month: number) => {
    const on = `${day}.0${month + later}.2025`;
    return `Tarih;Açıklama;Tutar;Bakiye\n${on};FAST HASAN ÇETİN MAAŞ;-28075,50;40000\n${on};FAST RAMAZAN KOÇ MAAŞ;-28075,50;11924,50\n${on};EFT MASRAFI;-90;11834,50`;
  };
  await load(wages('31.01'), {}, costs);
  const ofBank = { ...costs, fileName: 'banka.csv' };
  expect((await load(paid(1), {}, { ...ofBank, leftOut: ['2', '3'] })).created).toBe(1);
  await load(wages('28.02'), {}, costs);
  // The one record is the bank's fee. Two equal sums must each find their own wage, and neither
  // may be dropped as a repeat of the other.
  expect(await load(paid(2), {}, ofBank)).toMatchObject({ doubts: [], created: 1 });
});

test('card payments that were left out once beside the sales are left out again, unless they are more than these', async () => {
  const load = await (await office())('A');
  const month = (of: string, ...came: number[]) =>
    [
      'Tarih;Açıklama;Tutar;Bakiye',
      `03.${of}.2025;ELEKTRİK;-100;900`,
      ...came.map(
        (lira, at) =>
          `1${at}.${of}.2025;POS HESABA GEÇİŞ;${lira};${900 + came.slice(0, at + 1).reduce((a, b) => a + b)}`,
      ),
    ].join('\n');
  // Sales of all three months are there first, each 10000 + 2000 = 12000 with VAT. The card money
  // of a month is measured against that.
  for (const sold of ['01', '02', '03'])
    await load(
      `Tarih;Fatura No;Müşteri;Açıklama;Tutar;KDV\n05.${sold}.2025;A${sold};Muhtelif;Kesim;10000;2000`,
    );
  expect((await load(month('01', 5100, 5200), {}, { leftOut: ['3', '4'] })).created).toBe(1);
  // 5300 + 5300 = 10600 is within the 12000 sold and is left out without a question. In March 9100
  // + 9200 = 18300 is more than was sold, so it can't all be the money of these sales.
  const february = await load(month('02', 5300, 5300));
  expect([february.doubts, february.created]).toEqual([[], 1]);
  expect((await load(month('03', 9100, 9200))).doubts).not.toEqual([]);
});

test('a month whose sales come to less than what was left out as their money is told in the summary', async () => {
  const load = await (await office())('A');
  const bank = (of: string, lira: number) =>
    `Tarih;Açıklama;Tutar;Bakiye\n03.${of}.2025;ELEKTRİK;-100;900\n12.${of}.2025;POS HAKEDİŞ;${lira};${900 + lira}`;
  // The VAT is a tenth on top, so 40000 is 44000 with it, well above the 28600 left out for
  // January. No warning may come for that month.
  const till = (of: string, lira: number) =>
    `Tarih;Z No;Açıklama;Tutar;KDV\n28.${of}.2025;7${of};Günlük satış;${lira};${lira / 10}`;
  await load(till('01', 40_000));
  await load(bank('01', 28_600), {}, { leftOut: ['3'] });
  expect(await load.warnings()).not.toContain('Kartla');
  // February's card money comes before its sales. It is left out because of January, and the later
  // payment of 19700 is, too, which the 0 records below show.
  await load(bank('02', 9_000));
  // The rest of the month brings nothing else.
  expect(
    (await load(`${bank('02', 9_000)}\n20.02.2025;POS HAKEDİŞ;19700;29600`, {}, { onlyNew: true })).created,
  ).toBe(0);
  await load(till('02', 10_000));
  // 9000 + 19700 = 28700 was left out against sales of 10000 + 1000 = 11000. This can be seen only
  // once the sales are there, so the summary tells it and not the import.
  expect(await load.warnings()).toContain('Şubat 2025 (gelen 28.700,00 ₺, KDV’siyle satış 11.000,00 ₺)');
  // Neither month has sales that it may be the money of, but earlier ones have.
  expect((await load(bank('04', 28_800))).doubts).not.toEqual([]);
});

test('a list whose sales are left out each month is the same list each month', async () => {
  const load = await (await office(false))('A');
  const month = (of: string) =>
    `İşlem Tarihi;Brüt Tutar;Komisyon Tutarı;Net Tutar\n05.${of}.2025;1000;20;980\n06.${of}.2025;700;14;686`;
  // The places name the income of rows 2 and 3, so the commissions are still taken. The list thus
  // leaves records of its own behind without any sale among them.
  const leftOut = ['2.1', '3.1'];
  expect((await load(month('01'), {}, { leftOut })).doubts).toHaveLength(1);
  expect((await load(month('02'), {}, { leftOut })).doubts).toEqual([]);
  // Nothing is left out in March, and yet nothing is asked: the columns were confirmed with the
  // first month, whether its sales were taken or not.
  expect((await load(month('03'))).doubts).toEqual([]);
});

test.each([
  [
    { companyType: 'APARTMAN' },
    'Daire;Malik;Aidat;Ödeme Tarihi\n1;Ali Kaya;1000;05.01.2025\n2;Veli Taş;1000;06.01.2025',
    ['FAST ALİ KAYA AİDAT', 'FAST VELİ TAŞ AİDAT', 1000],
  ],
  [
    { bookType: 'serbest_meslek' },
    'Tarih;Makbuz No;Mükellef;Brüt;KDV;Toplam\n05.01.2025;107;Kaya Market;3000;600;3600\n06.01.2025;108;Berk Elektrik;3000;600;3600',
    ['KAYA MARKET OCAK MUHASEBE ÜCRETİ', 'BERK ELEKTRİK OCAK MUHASEBE ÜCRETİ', 3600],
  ],
] as const)(
  'what a bank tells of money that a list has with its day, sum and payer isn’t asked about: %o',
  async (card, list, [first, second, sum]) => {
    const load = await (await office())('A', card);
    await load(list);
    // Day, sum and payer are those of the list, though the bank writes them in capitals and with
    // words around them. For the receipts the sum is the one with VAT, 3000 + 600 = 3600.
    const statement = `Tarih;Açıklama;Tutar;Bakiye\n05.01.2025;${first};${sum};${sum}\n06.01.2025;${second};${sum};${2 * sum}`;
    // Nothing is left to add, and the import is none the worse for it.
    expect((await load(statement)).doubts).toEqual([]);
    // The same payer and sum two days later match no entry of the list. Exactly this one record is
    // made, which shows that name and sum without the day aren't enough.
    const another = `\n07.01.2025;${first};${sum};${3 * sum}`;
    expect((await load(statement + another)).created).toBe(1);
  },
);

test('the rate of its VAT, or that it is within, is written into a list once and holds for the next months', async () => {
  const load = await (await office(false))('A', { bookType: 'serbest_meslek' });
  const told = (how: string) => [expect.stringContaining(`tutarlarının içinde ${how} KDV var sayıldı`)];
  // The rate's column is added row by row: the heading takes the first item, and the rows below
  // take the second, as `slice(0, 1 + at).slice(-1)` stops at the last one there is. An empty
  // `rate` adds no column.
  const fees = (of: string, rate: string[], heading = 'Ücret (KDV Dahil)') =>
    [`Tarih;Hasta;${heading}`, `04.${of}.2025;Can Er;1650`, `15.${of}.2025;Gül Ata;2200`]
      .map((row, at) => [row, ...rate.slice(0, 1 + at).slice(-1)].join(';'))
      .join('\n');
  expect((await load(fees('01', ['KDV Oranı', '10']))).doubts).toHaveLength(1);
  const february = await load(fees('02', []));
  expect(february).toMatchObject({ doubts: [], assumptions: expect.arrayContaining(told('%10')) });
  // The fees make 1650 + 2200 = 3850, and with 10 percent within them 3850 × 10 / 110 = 350. The
  // rate isn't in February's file and must come from January's.
  expect(february.vat).toBe('350.00');
  const march = await load(fees('03', ['KDV Oranı', '20'], 'Ücret'));
  expect(march).toMatchObject({ doubts: [], assumptions: expect.arrayContaining(told('yazılı oranla')) });
  // With 20 percent within, 3850 × 20 / 120 = 641,67. That the VAT is within is no longer in the
  // heading here, so that part is remembered while the rate is read from the file.
  expect(march.vat).toBe('641.67');
  // Any list may have such headings.
  expect((await load(fees('04', [], 'Ücret'))).vat).toBe('0.00');
});

// `hiresThingsOut` draws the same line. A bride, a model or a customer is a heading that not any
// list has, so things are hired out; a name column is found in any list, and a tenant speaks of
// premises, so the rents of these two may be real estate.
test.each([
  ['Gelin;Model;Kira Bedeli', 'Ezgi;A12', 0],
  ['Müşteri;Kira', 'Ezgi Er', 0],
  ['Ad Soyad;Kira', 'Ezgi Er', 1],
  ['Kiracı;Kira', 'Ezgi Er', 1],
])('rents of “%s” (%s) are told %i times to be those of real estate', async (headings, whose, told) => {
  const load = await (await office())('A');
  await load(`Tarih;${headings}\n02.01.2025;${whose};12000\n09.01.2025;${whose};18500`);
  expect((await load.warnings()).includes('taşınmaz kirası görünüyor')).toBe(told > 0);
});

test('a landlord who never fills the column of payment days is asked about it once', async () => {
  const load = await (await office())('A');
  // The column for the day of payment is there and left empty. The rent counts as received all the
  // same, which is what has to be asked about the first time.
  const month = (of: string) => `Tarih;Kiracı;Kira;Ödeme Günü\n05.${of}.2025;Ali Kaya;15000;`;
  const isEmpty = expect.stringContaining('kiralar alınmış sayıldı (toplam 15.000,00 ₺)');
  expect((await load(month('01'))).doubts).toEqual([isEmpty]);
  expect((await load(month('02'))).doubts).toEqual([]);
});

test('a list’s first month is told with all that its amounts were read as, the next one only where it is read otherwise', async () => {
  const load = await (await office(false))('A');
  // Only the first semicolon of a row is replaced, so "05;Satış" becomes "05.01.2025;Satış" and
  // the other columns stay as they are.
  const month = (of: string, ...rows: string[]) =>
    ['Tarih;Açıklama;Gelir;Gider;KDV', ...rows.map((row) => row.replace(';', `.${of}.2025;`))].join('\n');
  const [asked] = (await load(month('01', '05;Satış;1000;;200', '06;Mal;;500;100'))).doubts;
  expect(asked?.split('\n')).toEqual([
    'Bu sütunlar ilk kez geliyor; şöyle okundu:',
    'Gelir: “Gelir” 1.000,00 ₺; üstüne eklenen KDV 200,00 ₺',
    'Gider: “Gider” 500,00 ₺; üstüne eklenen KDV 100,00 ₺',
    'Bunların parçası, vergisi ya da toplamı: “KDV”',
    expect.stringContaining('Yanlışsa'),
  ]);
  // 220 on 1100 and 140 on 700 are a fifth on top, as in January. Other sums alone are no reason
  // to tell the reading again.
  expect((await load(month('02', '05;Satış;1100;;220', '06;Mal;;700;140'))).doubts).toEqual([]);
  // 200 is a fifth of 1000, not of 1200, so the VAT now lies within the amount, and likewise 100
  // within 600. The headings are unchanged, and this shift is what must be told.
  const [changed] = (await load(month('03', '05;Satış;1200;;200', '06;Mal;;600;100'))).doubts;
  expect(changed).toMatch(
    /^Bu liste önceki aylardan başka okundu: “Gelir” sütununun KDV’si tutarın içinde sayıldı/,
  );
});

test('a payroll’s first month is told by its own sums, the next one isn’t', async () => {
  const load = await (await office(false))('A');
  const payroll = (month: string) =>
    `${month} 2025 Bordro\nAd Soyad;Brüt Ücret;Gelir Vergisi;Damga Vergisi;Net;Toplam Maliyet\nAli Can;40.000,00;888,68;52,90;33.058,42;48.700,00`;
  // The employer's share isn't a column of the list; it is the cost less the gross wage, 48700 −
  // 40000 = 8700.
  const told = expect.stringContaining(
    '1 çalışan, brüt ücret 40.000,00 ₺, işveren payı 8.700,00 ₺, toplam maliyet 48.700,00 ₺, net ücret 33.058,42 ₺, kesilen gelir vergisi 888,68 ₺, damga vergisi 52,90 ₺',
  );
  const loaded = (month: string) => load(payroll(month), {}, { defaultKind: 'gider' });
  expect(await loaded('Ocak')).toMatchObject({
    doubts: [],
    assumptions: [told, expect.anything()],
  });
  expect((await loaded('Şubat')).assumptions).not.toContainEqual(told);
});

test('money of one month in lists with other headings is asked about once for each pair and side', async () => {
  const load = await (await office(false))('A');
  const cash = (of: string, costs = '') =>
    `Tarih;Açıklama;Gelir;Gider\n05.${of}.2025;Günlük satış;1830;\n06.${of}.2025;Günlük satış;2140;${costs}`;
  const till = (of: string) => `Z Tarihi;Z No;Matrah;KDV;Toplam\n10.${of}.2025;1${of};3000;300;3300`;
  const bought = (of: string) => `Tarih;Firma;Alış;Kargo\n05.${of}.2025;Kaya;950;45`;
  // Keeps the lines between the first and the last of the doubt, one for each pair of lists and
  // side. An empty result means that no such doubt came.
  const pairsIn = async (list: string) =>
    (await load(list)).doubts.flatMap((doubt) =>
      doubt.startsWith('Aynı ayların parası') ? doubt.split('\n').slice(1, -1) : [],
    );
  expect(await pairsIn(cash('01'))).toEqual([]);
  // The book has 1830 + 2140 = 3970 of cash sales, and the till's report 3000 + 300 = 3300 with
  // VAT. The sums differ, so it is the shared month and side that raise the question.
  expect(await pairsIn(till('01'))).toEqual([
    'Gelir, Ocak 2025, KDV dahil: defterde 3.970,00 ₺ (“liste.csv”), bu dosyada 3.300,00 ₺',
  ]);
  // Costs beside a book that has only sales.
  expect(await pairsIn(bought('01'))).toEqual([]);
  // In February the till comes first and the cash after it. The pair was settled in January, so
  // neither order may ask again.
  expect(await pairsIn(till('02'))).toEqual([]);
  expect(await pairsIn(cash('02', `\n07.02.2025;Toptancı;;1275`))).toEqual([]);
  // Now the cash list has a cost of 1275, and 950 + 45 = 995 comes beside it. This pair was never
  // asked about on the side of costs, as January's cash list had none.
  expect(await pairsIn(bought('02'))).toEqual([
    'Gider, Şubat 2025: defterde 1.275,00 ₺ (“liste.csv”), bu dosyada 995,00 ₺',
  ]);
});

test.each([
  ['jobs', 'invoices'],
  ['invoices', 'jobs'],
] as const)(
  'a craftsman’s %s and his %s are asked about as one money once, and again where a job has an invoice’s sum',
  async (...order) => {
    const load = await (await office(false))('A');
    // The second invoice is 1000 + 200 = 1200 in each month. Only March has a job with that sum,
    // so it alone gives a reason to doubt the earlier answer.
    const ofMonth = (month: string, lira: number) => ({
      jobs: `Tarih;Müşteri;Yapılan iş;Tutar\n06.${month}.2025;Hasan;priz;500\n12.${month}.2025;Gül;avize;${lira}`,
      invoices: `Fatura No;Fatura Tarihi;Alıcı;Matrah;KDV;Toplam\nG${month};09.${month}.2025;Vera;9000;1800;10800\nH${month};14.${month}.2025;Okul;1000;200;1200`,
    });
    const asked: number[] = [];
    for (const [month, lira] of [
      ['01', 1850],
      ['02', 1930],
      ['03', 1200],
    ] as const)
      for (const list of order) {
        const { doubts } = await load(ofMonth(month, lira)[list], {}, { fileName: `${list}-${month}.csv` });
        // The doubt about columns that come for the first time is left out of the count, since
        // each of the two lists has it once.
        asked.push(doubts.filter((text) => !text.startsWith('Bu sütunlar')).length);
      }
    // Two loads for each month. The second list of January asks about the pair, February is quiet,
    // and the second list of March asks again because of the 1200, whichever of the two comes
    // last.
    expect(asked).toEqual([0, 1, 0, 0, 0, 1]);
  },
);

test('what a bank’s list has beside the payments of a month’s invoices isn’t asked about as their money', async () => {
  const load = await (await office(false))('A');
  await load(
    'Tarih;Belge No;Firma;Açıklama;Gelir;Gider;KDV\n03.01.2025;A1;Özgür Toptan Ltd. Şti.;Mal;;18000;1800',
  );
  const bank = (rows: string) => load(`Tarih;Açıklama;Tutar;Bakiye\n${rows}`);
  const { created, doubts } = await bank(
    '05.01.2025;EFT ÖZGÜR TOPTAN LTD. ŞTİ.;-19800;20200\n06.01.2025;CAM SİLME;-700;19500',
  );
  // The payment of 19800 is the invoice with its VAT, 18000 + 1800, and makes no record. The 700
  // for cleaning is all that is new, and alone it must not look like the invoices' money told
  // twice.
  expect(created).toBe(1);
  expect(doubts.filter((doubt) => doubt.startsWith('Aynı ayların parası'))).toEqual([]);
});

test('a list opens as its user had the month before read, unless he loaded a file again for another of its columns', async () => {
  const core = await testCore();
  const owner = knowingLists(await core.signedIn('sahip'));
  const card = { code: 'A', name: 'A', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const period = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const place = { companyId, periodId: period.id };
  const path = (name: string) => join(testFolder(), name);
  // The last column has numbers as well, so it could be taken for an amount. The headings don't
  // say which one is meant.
  const rowsOf = (month: string, lira = 900) => `05.${month}.2025;Ali;${lira};7\n06.${month}.2025;Ece;800;9`;
  const open = async (name: string, month: string, rows = rowsOf(month)) => {
    const file = path(name);
    // A title stands above the headings, so they are in row 1 counted from 0, as `chosen` has it.
    writeFileSync(file, `Rapor\nVade;Kime;Getiri;Not\n${rows}`);
    core.shell.picks.push([file]);
    const picked = await owner.call('defter.dosyaSec', place);
    if (picked.status !== 'ok') throw new Error(name);
    return picked;
  };
  const chosen = { sheetIndex: 0, headerRow: 1, mapping: { date: 0, counterparty: 1, amount: 2 } };
  const load = async (name: string, month: string, amount = 2, defaultKind: BookEntryKind = 'gelir') => {
    const { token } = await open(name, month);
    const mapping = { ...chosen.mapping, amount };
    const input = { ...place, token, ...chosen, mapping, defaultKind };
    await owner.call('defter.iceAktar', { ...input, acceptDoubts: true, acceptDuplicates: true });
  };
  // Nothing has been loaded under these headings yet, and they don't explain themselves. The
  // answer is picked without a suggestion, which is why `open` doesn't throw on that.
  expect((await open('Gelen 01.csv', '01')).suggestion).toBeNull();
  await load('Gelen 01.csv', '01');
  // The same file is loaded once more for the other column of numbers. The next month must still
  // open with column 2, the one it was first read by.
  await load('Gelen 01.csv', '01', 3);
  expect((await open('Gelen 02.csv', '02')).suggestion).toEqual({ ...chosen, defaultKind: 'gelir' });
  // The program may print what was paid under the same headings.
  expect((await open('Giden 02.csv', '02')).suggestion).toEqual(chosen);
  // One file may grow by a month.
  const grown = `${rowsOf('01')}\n${rowsOf('02')}`;
  expect((await open('Gelen 02.csv', '02', grown)).suggestion).toEqual({ ...chosen, defaultKind: 'gelir' });
  const withForgotten = `09.01.2025;Can;700;5\n${rowsOf('02')}`;
  // Three files that don't hold just one new month: a forgotten row of January, a corrected
  // January under another name, and a January that has grown to more than twice its rows. All of
  // them must keep the kind.
  for (const [name, rows] of [
    ['Gelen 02.csv', withForgotten],
    ['Gelen 01 düzeltilmiş.csv', `${rowsOf('01')}\n09.01.2025;Can;700;5`],
    // What came of a month so far is less than half of it.
    ['Gelen 01.csv', `${rowsOf('01')}\n19.01.2025;Can;700;5\n21.01.2025;Su;600;5\n28.01.2025;Nil;400;5`],
  ] as const)
    expect((await open(name, '02', rows)).suggestion).toEqual({ ...chosen, defaultKind: 'gelir' });
  // Two files of one name may hold both sides: in the same month, and in the next one once two kinds were chosen.
  expect((await open('Gelen (1).csv', '01', rowsOf('01', 700))).suggestion).toEqual(chosen);
  // The same name but for its number now stands for two kinds. The columns are still known
  // afterwards, but the kind has to be left to the user.
  await load('Gelen (1).csv', '01', 2, 'emtia_satis');
  expect((await open('Gelen (2).csv', '02')).suggestion).toEqual(chosen);
});

test('the first list of purchases under the name and headings of the sales doesn’t open as sales', async () => {
  const core = await testCore();
  const owner = knowingLists(await core.signedIn('sahip'));
  const card = { code: 'A', name: 'A', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const period = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const place = { companyId, periodId: period.id };
  const file = join(testFolder(), 'Rapor.csv');
  const open = async (rows: string) => {
    writeFileSync(file, `Tarih;Belge No;Cari;Tutar;KDV\n${rows}`);
    core.shell.picks.push([file]);
    const picked = await owner.call('defter.dosyaSec', place);
    if (picked.status !== 'ok' || !picked.suggestion) throw new Error(rows);
    return { token: picked.token, ...picked.suggestion };
  };
  const january = await open('05.01.2025;SAT1;Kaya;1100;220\n06.01.2025;SAT2;Ece;500;100');
  // Imported without accepting doubts, so this also fails if the plain list of sales raises one.
  await owner.call('defter.iceAktar', { ...place, ...january, defaultKind: 'emtia_satis' });
  expect((await open('07.02.2025;SAT3;Can;900;180')).defaultKind).toBe('emtia_satis');
  // A customer may be a supplier, too.
  expect((await open('03.02.2025;TED7;Kaya;640;128\n04.02.2025;MRK1;Su;90;18')).defaultKind).toBeUndefined();
  // The document's number has no series and the name isn't in the book. With nothing that points
  // to sales the kind is left open rather than taken from the month before.
  expect((await open('03.02.2025;17;Toptan;640;128')).defaultKind).toBeUndefined();
});

test.each([
  ['Rapor', 'Rapor', 'SAT'],
  ['Satış', 'Alış', 'GIB'],
])(
  'sales (%s) and purchases (%s) below the same headings open as what they are',
  async (sales, bought, series) => {
    const core = await testCore();
    const owner = knowingLists(await core.signedIn('sahip'));
    const card = { code: 'A', name: 'A', companyType: 'SAHIS', bookType: 'isletme' } as const;
    const { id: companyId } = await owner.call('companies.create', card);
    const period = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    const place = { companyId, periodId: period.id };
    const open = async (name: string, rows: string) => {
      const file = join(testFolder(), `${name}.csv`);
      writeFileSync(file, `Tarih;Belge No;Cari;Tutar;KDV\n${rows}`);
      core.shell.picks.push([file]);
      const picked = await owner.call('defter.dosyaSec', place);
      if (picked.status !== 'ok' || !picked.suggestion) throw new Error(rows);
      return { ...place, token: picked.token, ...picked.suggestion };
    };
    const january = await open(
      sales,
      `05.01.2025;${series}1;Kaya;1100;220\n06.01.2025;${series}2;Ece;500;100`,
    );
    await owner.call('defter.iceAktar', { ...january, defaultKind: 'emtia_satis' });
    // The first purchases come under the same headings, and in the first row of the table under
    // the same file name. Their kind is given by hand here; from then on the book has both sides
    // to compare with.
    const goods = await open(bought, '07.01.2025;TED1;Toptan;300;60\n08.01.2025;UNA1;Un Ltd;200;40');
    await owner.call('defter.iceAktar', { ...goods, defaultKind: 'emtia_alis' });
    const kindOf = async (name: string, rows: string) => (await open(name, rows)).defaultKind;
    // One of the buyers is a supplier from January. The numbers go on in the series of the sales,
    // and that must weigh more than his name.
    expect(await kindOf(sales, `05.02.2025;${series}3;Can;900;180\n06.02.2025;${series}4;Toptan;90;18`)).toBe(
      'emtia_satis',
    );
    // The other way round: a customer of January now sells something, under a series that is new.
    // The row beside it, with a known supplier and series, keeps the list on the side of
    // purchases.
    expect(await kindOf(bought, '05.02.2025;TED2;Toptan;700;140\n06.02.2025;KAY1;Kaya;70;14')).toBe(
      'emtia_alis',
    );
  },
);

test.each(['Tutar;Bakiye', 'Borç;Alacak;Bakiye'])(
  'a bank’s list from which rows were taken out keeps the sides that its whole months had: %s',
  async (headings) => {
    const core = await testCore();
    const owner = knowingLists(await core.signedIn('sahip'));
    const card = { code: 'A', name: 'A', companyType: 'SAHIS', bookType: 'isletme' } as const;
    const { id: companyId } = await owner.call('companies.create', card);
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    const file = join(testFolder(), 'banka.csv');
    const read = async (month: string, days: readonly number[]) => {
      const moved = [900, -400, 800, -310, 300, -120];
      const rows = moved.map((lira, at) => {
        // The balance runs through all six movements, including those that are taken out below. In
        // a shortened list the balances therefore don't follow from the amounts, and the sides
        // can't be checked by them.
        const balance = 5000 + moved.slice(0, at + 1).reduce((sum, one) => sum + one, 0);
        // With one column the sign tells the side. With two, 400 paid out is written as "400;" and
        // 900 received as ";900", so the other column stays empty.
        const amount = headings.startsWith('Tutar') ? lira : lira < 0 ? `${-lira};` : `;${lira}`;
        return `0${at + 1}.${month}.2025;Ali Er;${amount};${balance}`;
      });
      // Only January's title names a bank. February has to be known as the same statement without
      // it.
      const title = month === '01' ? 'Ada Bank Hesap Hareketleri' : 'Hareketler';
      const list = [title, `Tarih;Açıklama;${headings}`, ...rows.filter((_, at) => days.includes(at + 1))];
      writeFileSync(file, list.join('\n'));
      core.shell.picks.push([file]);
      const picked = await owner.call('defter.dosyaSec', { companyId, periodId });
      if (picked.status !== 'ok' || !picked.suggestion) throw new Error(list.join());
      const input = { companyId, periodId, token: picked.token, ...picked.suggestion };
      const { totals } = await owner.call('defter.onizle', input);
      await owner.call('defter.iceAktar', { ...input, acceptDoubts: true });
      return totals.map(({ kind, amount }) => `${kind} ${amount}`);
    };
    expect(await read('01', [1, 2, 3, 4, 5, 6])).toEqual(['gelir 2000.00', 'gider 830.00']);
    // Rows 2, 4 and 5 remain: −400, −310 and 300. The costs are 710 and the income 300, as the
    // signs say, though the balances jump.
    expect(await read('02', [2, 4, 5])).toEqual(['gelir 300.00', 'gider 710.00']);
  },
);

test('a list that came for three months is missed in the fourth, unless it came without anything that counts', async () => {
  const load = await (await office())('A');
  const costs = { defaultKind: 'gider' as const };
  const goods = (of: string) =>
    load(
      `Fatura Tarihi;Fatura No;Satıcı;Matrah;KDV\n0${of}.0${of}.2025;A${of};Mopak;800${of};160${of}`,
      {},
      costs,
    );
  const bank = (of: string, leftOut: string[] = []) =>
    load(
      `Tarih;Açıklama;Tutar;Bakiye\n1${of}.0${of}.2025;ELEKTRİK FATURASI;-9${of};500`,
      {},
      { ...costs, leftOut, fileName: 'ziraat.csv' },
    );
  // Three months with both lists make each of them expected. The bank's has its own file name, by
  // which the warning could tell them apart.
  for (const month of ['1', '2', '3']) {
    await goods(month);
    await bank(month);
  }
  // The one row is left out, so April gets no record from the bank. The statement has come all the
  // same, and that must be enough for it not to be missed.
  expect((await bank('4', ['2'])).created).toBe(0);
  // Gives April sales, so that the month has something in the book while its purchases are
  // missing.
  await load('Tarih;Z No;Açıklama;Tutar;KDV\n28.04.2025;74;Günlük satış;5000;500');
  // Cuts April's part out of the warnings up to the next semicolon. The exact match below then
  // fails if the bank's list were named as missing beside the purchases.
  const told = (await load.warnings()).match(/Nisan 2025: [^;]*/)?.[0];
  expect(told).toBe('Nisan 2025: gider listesi (“liste.csv” gibi) gelmedi');
});
