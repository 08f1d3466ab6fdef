// Every expected figure was worked out by hand from the law's values of its year.
import { beforeAll, describe, expect, test } from 'vitest';
import { monthKey } from '#shared/dates/months.ts';
import type { VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { vergiHesapIstegiSchema, type YazilanGirdi } from '#shared/vergi/requests.ts';
import { VERGI_HESAP_UCLARI, type VergiAraci } from '#shared/vergi/tools.ts';
import { selectJournalEntries } from '#shared/vergi/yevmiye/choices.ts';
import { type TestUser, testCore } from '../../testing/test-core.ts';

/**
 * Assigned in the hook below and read by `run`, so a call made while the tables are being
 * collected, before the hooks run, would find it undefined. One signed-in user serves all the
 * tests here.
 */
let owner: TestUser;
// Building a seeded core is done once for the whole file rather than per test. The cases therefore
// share its state, and a case that stored something would be seen by the later ones.
beforeAll(async () => {
  // The clock is fixed at mid-June 2026, so that results that depend on today stay the same
  // whenever the tests run. The seeds supply the rates and limits: without them a figure comes out
  // null and its code is listed as missing, as in the 2021 case of `kurumlar`.
  owner = await (await testCore({ seeded: true, now: '2026-06-15T09:00:00.000Z' })).signedIn('sahip');
});

/**
 * Turns lira into kuruş, the whole minor units that the inputs take. Rounding is needed because a
 * product of floats can miss the integer: 4.35 × 100 gives 434.99999999999994, which becomes 435.
 */
const tl = (lira: number) => Math.round(lira * 100);

/** Items in lira, null for a missing one. */
interface Expected {
  /**
   * Keyed by the `key` of a result item. Rates stand here as plain fractions, such as 0.35 for
   * `marjinalOran`. Items that a case doesn't name are not compared, so a case lists just the
   * figures it is about.
   */
  items: Record<string, number | null>;
  /**
   * A piece of text to be found in the warnings after they are joined with spaces. Amounts and
   * dates in it are written the Turkish way, as in 200.000,00.
   */
  warns?: string;
  /**
   * The codes of the parameters the year has no value for, complete and in order. Left out, it
   * means that none may be lacking.
   */
  lacks?: string[];
  /** Each entry as "debit account amount … / credit account amount …". */
  books?: string[];
  /** The rows of its first table. */
  rows?: object[];
}

/**
 * Writes each journal entry as one line of text, debits before the slash and credits after it,
 * with kuruş turned back into lira. A line without an amount on a side is dropped from that side,
 * so an entry that has no amounts at all reads ' / '. That differs from an empty list, which means
 * that there is no entry. Lines keep their order within a side, so a change of order in the
 * journal breaks the comparison.
 */
const booked = ({ journal }: Pick<VergiSonucDto, 'journal'>) =>
  selectJournalEntries(journal).map(({ lines }) =>
    (['debit', 'credit'] as const)
      .map((side) =>
        lines.flatMap((line) => (line[side] ? `${line.account} ${line[side] / 100}` : [])).join(', '),
      )
      .join(' / '),
  );

/**
 * Takes the same way as a real request: the schema parses the input first, then the signed-in
 * owner calls the endpoint of that tool. An input the schema refuses throws here, before the call.
 * `girdi` is unknown because the types are checked in `cases`, while the last test passes a plain
 * object.
 */
const run = (arac: VergiAraci, girdi: unknown) =>
  owner.call(VERGI_HESAP_UCLARI[arac], vergiHesapIstegiSchema.parse({ arac, girdi }));

/**
 * Registers one test for each row of the table. The type parameter ties the inputs to the tool
 * named first, so that a field of another tool fails to compile. It must be called at the top
 * level of the module, since tests are collected before they run.
 */
function cases<Arac extends VergiAraci>(
  arac: Arac,
  table: [name: string, girdi: YazilanGirdi<Arac>, expected: Expected][],
) {
  describe(arac, () => {
    // The %s takes the first element of the row, the name. With `lacks` defaulting to an empty
    // list, each case that says nothing of missing parameters still asserts that there are none.
    test.each(table)('%s', async (_name, girdi, { items, warns, lacks = [], books, rows }) => {
      const sonuc = await run(arac, girdi);
      // Null has to be kept apart, since Number(null) is 0 and an unknown figure would then pass
      // for a computed zero. Other values are converted to numbers, to be compared with the plain
      // numbers of the tables.
      const values = sonuc.kalemler.map(({ key, figure: { value } }) => [
        key,
        value === null ? null : Number(value),
      ]);
      // Compares just the keys the case names. A key that is expected as null must still be
      // present: an item missing from the result is undefined and doesn't match.
      expect(Object.fromEntries(values)).toMatchObject(items);
      // An exact comparison, unlike that of the items: a further missing parameter fails the case
      // even if the expected figures are right.
      expect(sonuc.eksikParametreler.map(({ code }) => code)).toEqual(lacks);
      if (warns) expect(sonuc.uyarilar.join(' ')).toContain(warns);
      // An empty list is truthy, so `books: []` does assert that nothing is booked, while leaving
      // `books` out checks nothing. All the entries must be given, in their order.
      if (books) expect(booked(sonuc)).toEqual(books);
      // If the result has no table the optional chain yields undefined, which fails the match. The
      // number of rows must agree, but each row may hold more fields than the case names.
      if (rows) expect(sonuc.tablolar[0]?.rows).toMatchObject(rows);
      // Searches for failed values that found their way into text, such as a warning built from an
      // absent amount. JSON itself drops undefined properties and writes a numeric NaN as null, so
      // what this catches are the words inside strings.
      expect(JSON.stringify(sonuc)).not.toMatch(/undefined|NaN/);
    });
  });
}

/**
 * Earnings of 1.000.000 with 900.000 of exemptions that the minimum tax ignores. The ordinary tax
 * is 25% of the remaining 100.000, or 25.000, and the minimum tax is 10% of the whole, or 100.000.
 * With the two so far apart, each case that spreads this shows at once which of them decided.
 */
const exempt = { ticariBilancoKariMinor: tl(1_000_000), asgaridenDusulemeyenIstisnalarMinor: tl(900_000) };

cases('kurumlar', [
  [
    'exports are taxed lower, and prepaid taxes are settled',
    {
      yil: 2026,
      ticariBilancoKariMinor: tl(12_450_000),
      kkegMinor: tl(385_000),
      asgaridenDusulebilirIstisnalarMinor: tl(600_000),
      ihracatKazanciMinor: tl(3_200_000),
      odenenGeciciVergiMinor: tl(2_310_000),
      tevkifatMinor: tl(47_500),
    },
    {
      items: {
        matrah: 12_235_000,
        odenecekAsgariKv: 1_063_500,
        odenecekKv: 2_898_750,
        mahsupSonrasi: 541_250,
      },
      books: [
        '193 2310000 / 360 2310000',
        '360 2310000 / 102 2310000',
        '691 2898750 / 370 2898750',
        '371 2357500 / 193 2357500',
        '370 2898750 / 371 2357500, 102 541250',
      ],
    },
  ],
  [
    'a loss refunds what was withheld',
    { yil: 2026, ticariBilancoKariMinor: tl(-80_000), tevkifatMinor: tl(1_250.5) },
    {
      items: { odenecekKv: 0, mahsupSonrasi: -1_250.5 },
      books: ['371 1250.5 / 193 1250.5', '136 1250.5 / 371 1250.5'],
    },
  ],
  [
    'the minimum tax binds',
    { yil: 2026, ...exempt },
    { items: { hesaplananKv: 25_000, odenecekKv: 100_000 } },
  ],
  [
    'reliefs beyond the earnings are named, for some of them are lost',
    { yil: 2026, ...exempt, asgaridenDusulebilirIstisnalarMinor: tl(300_000) },
    { items: { matrah: 0 }, warns: '200.000,00 ₺ kadarı kazancı aşıyor' },
  ],
  ['not before it came into force', { yil: 2024, ...exempt }, { items: { odenecekKv: 25_000 } }],
  [
    'nor in the first periods',
    { yil: 2026, ...exempt, ilkHesapDonemleri: true },
    { items: { odenecekKv: 25_000 } },
  ],
  [
    'past losses lower it, with a warning',
    { yil: 2026, ...exempt, gecmisYilZararlariMinor: tl(40_000) },
    { items: { odenecekKv: 96_000 }, warns: 'Zararlar düşülmezse vergi 100.000,00' },
  ],
  [
    'an old certificate lowers both taxes',
    { yil: 2026, ...exempt, eskiTesvikIndirimliKvAlinmayanVergiMinor: tl(9_000) },
    { items: { tesvikSonrasiKv: 16_000, odenecekKv: 91_000 } },
  ],
  [
    'the slices stay within the base',
    {
      yil: 2026,
      ticariBilancoKariMinor: tl(500_000),
      ihracatKazanciMinor: tl(400_000),
      uretimKazanciMinor: tl(300_000),
      halkaArzIndirimiVar: true,
    },
    { items: { odenecekKv: 94_000 }, warns: 'matrahı aşıyor' },
  ],
  [
    'manufacturing has its own rate from 2027',
    {
      yil: 2027,
      ticariBilancoKariMinor: tl(1_000_000),
      uretimKazanciMinor: tl(600_000),
      ihracatKazanciMinor: tl(100_000),
    },
    { items: { odenecekKv: 170_000 }, warns: 'ihracat kazancını da üretim kazancına yazın' },
  ],
  [
    'a partnership company before its own rate',
    { yil: 2024, kurumTuru: 'yidKoi', ticariBilancoKariMinor: tl(1_000) },
    { items: { odenecekKv: 250 } },
  ],
  [
    'a year before the seeds',
    { yil: 2021, ticariBilancoKariMinor: tl(1_000) },
    { items: { matrah: 1_000, odenecekKv: null }, lacks: ['KV_ORANI'], books: [' / ', ' / '] },
  ],
]);

/**
 * A first quarter whose tax is 25% of 1.914.000, or 478.500, withholding of 12.000 included. The
 * cases below subtract this amount from later quarters.
 */
const first = { donem: 1, ticariKarMinor: tl(1_850_000), kkegMinor: tl(64_000), kesintiMinor: tl(12_000) };

// Figures of a quarter run from the start of the year. The second gives 25% of 4.461.000 =
// 1.115.250; less the 478.500 of the first and the 15.500 newly withheld (27.500 − 12.000),
// 621.250 is due. Its quarters are given in reverse, so the result mustn't depend on their order.
// After a loss in the second quarter the third still subtracts the first: 500.000 − 478.500 =
// 21.500. If the earlier quarters aren't given, the tax is computed but the amount due is null,
// since taking them as zero would overstate it.
cases('geciciVergi', [
  [
    'cumulative, less what the first quarter took',
    {
      yil: 2026,
      donemler: [
        { donem: 2, ticariKarMinor: tl(4_320_000), kkegMinor: tl(141_000), kesintiMinor: tl(27_500) },
        first,
      ],
    },
    {
      items: { hesaplanan: 1_115_250, kesintiMahsubu: 15_500, odenecek: 621_250 },
      books: ['193 621250 / 360 621250', '360 621250 / 102 621250'],
    },
  ],
  [
    'a bad quarter refunds nothing, and is caught up',
    {
      yil: 2026,
      donemler: [
        first,
        { donem: 2, ticariKarMinor: tl(-300_000) },
        { donem: 3, ticariKarMinor: tl(2_000_000) },
      ],
    },
    { items: { odenecek: 21_500 } },
  ],
  [
    'with the minimum tax',
    {
      yil: 2026,
      donemler: [{ donem: 1, ticariKarMinor: tl(700_000), asgaridenDusulemeyenMinor: tl(650_000) }],
    },
    { items: { odenecek: 70_000 } },
  ],
  [
    'exports keep their lower rate',
    {
      yil: 2026,
      donemler: [{ donem: 1, ticariKarMinor: tl(1_000_000), ihracatKazanciMinor: tl(1_000_000) }],
    },
    { items: { hesaplanan: 200_000, odenecek: 200_000 } },
  ],
  [
    'manufacturing by its own rate from 2027',
    {
      yil: 2027,
      donemler: [{ donem: 1, ticariKarMinor: tl(1_000_000), uretimKazanciMinor: tl(1_000_000) }],
    },
    { items: { hesaplanan: 125_000 } },
  ],
  [
    'a young entrepreneur’s first quarters stay below the year’s exemption',
    {
      yil: 2026,
      mukellef: 'kisi',
      gencGirisimci: true,
      donemler: [
        { donem: 1, ticariKarMinor: tl(300_000) },
        { donem: 2, ticariKarMinor: tl(500_000) },
      ],
    },
    { items: { matrah: 100_000, odenecek: 15_000 } },
  ],
  [
    'a sole trader pays the first rate of the tariff, without the minimum tax',
    {
      yil: 2026,
      mukellef: 'kisi',
      donemler: [
        {
          donem: 1,
          ticariKarMinor: tl(700_000),
          asgaridenDusulemeyenMinor: tl(650_000),
          ihracatKazanciMinor: tl(50_000),
        },
      ],
    },
    { items: { odenecek: 7_500 } },
  ],
  [
    'unknown earlier quarters are not zero',
    { yil: 2026, donemler: [{ donem: 3, ticariKarMinor: tl(400_000) }] },
    { items: { hesaplanan: 100_000, odenecek: null }, books: [] },
  ],
]);

// The first base is 925.000 of trade and 306.000 of rent after the 15% lump sum. Where wages and
// rent meet, the wages fill the brackets first: 1.200.000 of them costs 286.500 by their wider
// third bracket, then 300.000 of rent at 35% adds 105.000, together 391.500. A ceiling for
// declaring holds up to the exact amount: rent of 240.000 and trade of 160.000,01 pass 400.000 by
// one kuruş, and so both are declared. Compliance takes 5% of the tax, but no more than is left to
// pay: 1.000 of 5.200 in one case, so 4.200 is reported as unused.
cases('gelir', [
  [
    'through four brackets',
    {
      yil: 2026,
      kalemler: [
        { tur: 'ticari', brutMinor: tl(2_640_000), gercekGiderMinor: tl(1_715_000) },
        { tur: 'kira', brutMinor: tl(360_000), goturuGider: true, stopajMinor: tl(72_000) },
      ],
      odenenGeciciVergiMinor: tl(118_000),
    },
    { items: { matrah: 1_231_000, odenecekVergi: 313_350, mahsupSonrasi: 123_350, marjinalOran: 0.35 } },
  ],
  [
    'wages stay longer in the third',
    { yil: 2026, tarife: 'ucret', kalemler: [{ tur: 'ucret', brutMinor: tl(1_231_000) }] },
    { items: { hesaplananVergi: 294_870, odenecekVergi: 236_988.77 }, books: [' / '] },
  ],
  [
    'the kinds of income choose the tariff, whatever a saved calculation holds',
    { yil: 2025, tarife: 'ucretDisi', kalemler: [{ tur: 'ucret', brutMinor: tl(1_500_000) }] },
    {
      items: { hesaplananVergi: 398_000, asgariUcretIstisnasi: 45_151.19, odenecekVergi: 352_848.81 },
      warns: 'bütün gelire uygulanmadı',
    },
  ],
  [
    'the wage limits hold only for the wages, and their exemption comes once',
    {
      yil: 2026,
      kalemler: [
        { tur: 'ucret', brutMinor: tl(800_000) },
        { tur: 'ucret', brutMinor: tl(400_000), ilkAy: 7 },
        { tur: 'kira', brutMinor: tl(300_000) },
      ],
    },
    { items: { hesaplananVergi: 391_500, asgariUcretIstisnasi: 57_881.23, marjinalOran: 0.35 } },
  ],
  [
    'half a year’s wages are spared the tax of their own months',
    { yil: 2026, kalemler: [{ tur: 'ucret', brutMinor: tl(400_000), sonAy: 6 }] },
    { items: { hesaplananVergi: 70_500, asgariUcretIstisnasi: 25_267.98 } },
  ],
  [
    'a dwelling rent below the exemption adds nothing, however high the wage',
    {
      yil: 2025,
      kalemler: [
        { tur: 'ucret', brutMinor: tl(2_000_000) },
        { tur: 'kira', brutMinor: tl(40_000), meskenKirasi: true, goturuGider: true },
      ],
    },
    { items: { hesaplananVergi: 573_000 } },
  ],
  [
    'the exemption’s income limit counts the wage with its premiums',
    {
      yil: 2025,
      kalemler: [
        { tur: 'ucret', brutMinor: tl(1_040_000), stopajMinor: tl(200_000) },
        { tur: 'kira', brutMinor: tl(150_000), meskenKirasi: true },
      ],
    },
    // 1.040.000 ÷ 0,85 + 150.000 are above 1.200.000.
    { items: { odenecekVergi: 22_500 }, warns: '1.373.529,41' },
  ],
  [
    'the exempt half of a dividend counts in the exemption’s income limit',
    {
      yil: 2026,
      kalemler: [
        { tur: 'menkul', brutMinor: tl(700_000), stopajMinor: tl(210_000) },
        { tur: 'kira', brutMinor: tl(600_000), meskenKirasi: true },
      ],
    },
    { items: { matrah: 1_242_000 }, warns: 'müstesna yarısı da girer' },
  ],
  [
    'the dwelling exemption, once and without its expenses',
    {
      yil: 2026,
      kalemler: [
        { tur: 'kira', brutMinor: tl(58_000), gercekGiderMinor: tl(30_000), meskenKirasi: true },
        { tur: 'kira', brutMinor: tl(100_000), meskenKirasi: true },
      ],
    },
    // 100.000 less 30.000 × 100 ÷ 158
    { items: { matrah: 81_012.66 } },
  ],
  [
    'a young, compliant entrepreneur',
    {
      yil: 2025,
      uyumluMukellefIndirimi: true,
      kalemler: [{ tur: 'ticari', brutMinor: tl(500_000), gencGirisimci: true }],
    },
    { items: { matrah: 170_000, uyumluMukellefIndirimi: 1_305, odenecekVergi: 24_795 } },
  ],
  [
    'a young entrepreneur whose technopark exempts his earnings but for 100.000, beside a rent',
    {
      yil: 2025,
      kazancIndirimleriMinor: tl(900_000),
      kalemler: [
        { tur: 'ticari', brutMinor: tl(1_000_000), gencGirisimci: true },
        { tur: 'kira', brutMinor: tl(500_000) },
      ],
    },
    { items: { matrah: 500_000, odenecekVergi: 104_000 } },
  ],
  [
    'compliance lowers what is left to pay, and is never refunded',
    {
      yil: 2025,
      uyumluMukellefIndirimi: true,
      kalemler: [{ tur: 'serbestMeslek', brutMinor: tl(500_000), stopajMinor: tl(103_000) }],
    },
    { items: { uyumluMukellefIndirimi: 1_000, mahsupSonrasi: 0 }, warns: '4.200,00 ₺ kısmı' },
  ],
  [
    'withheld rent up to the limit brings no return, and no refund',
    {
      yil: 2026,
      kalemler: [{ tur: 'kira', brutMinor: tl(240_000), goturuGider: true, stopajMinor: tl(48_000) }],
    },
    { items: { odenecekVergi: 0, toplamStopaj: 0, mahsupSonrasi: 0 }, warns: 'GVK md. 86/1-c' },
  ],
  [
    'above it the rent is declared, together with what else is taxable',
    {
      yil: 2026,
      kalemler: [
        { tur: 'kira', brutMinor: tl(240_000), goturuGider: true, stopajMinor: tl(48_000) },
        { tur: 'ticari', brutMinor: tl(160_000.01) },
      ],
    },
    { items: { matrah: 364_000.01, toplamStopaj: 48_000 } },
  ],
  [
    'small interest without withholding is not declared',
    { yil: 2026, kalemler: [{ tur: 'menkul', brutMinor: tl(22_000) }] },
    { items: { odenecekVergi: 0 }, warns: 'GVK md. 86/1-d' },
  ],
  [
    'taxed wages of one employer stay out, whatever else is declared',
    {
      yil: 2026,
      engellilikDerecesi: 1,
      kalemler: [
        { tur: 'ucret', brutMinor: tl(612_345.67), stopajMinor: tl(69_952.1) },
        { tur: 'kira', brutMinor: tl(317_000), goturuGider: true },
      ],
    },
    { items: { matrah: 269_450, toplamStopaj: 0, mahsupSonrasi: 44_390 }, warns: 'GVK md. 86/1-b' },
  ],
  [
    'a minimum wage counts as taxed beside a small second one',
    {
      yil: 2026,
      kalemler: [
        { tur: 'ucret', brutMinor: tl(336_906) },
        { tur: 'ucret', brutMinor: tl(300_000), stopajMinor: tl(48_000) },
      ],
    },
    { items: { matrah: 0, odenecekVergi: 0 }, warns: 'GVK md. 86/1-b' },
  ],
  [
    'a higher wage from which nothing was withheld is declared',
    {
      yil: 2026,
      kalemler: [
        { tur: 'ucret', brutMinor: tl(390_000) },
        { tur: 'ucret', brutMinor: tl(300_000), stopajMinor: tl(48_000) },
      ],
    },
    { items: { matrah: 690_000 } },
  ],
  [
    'the lump sum is chosen for all rents or none',
    {
      yil: 2025,
      kalemler: [
        { tur: 'kira', brutMinor: tl(240_000), gercekGiderMinor: tl(100_000), meskenKirasi: true },
        { tur: 'kira', brutMinor: tl(180_000), goturuGider: true, meskenKirasi: true },
        { tur: 'kira', brutMinor: tl(120_000), goturuGider: true, meskenKirasi: true },
      ],
    },
    { items: { odenecekVergi: 66_367.5 }, warns: 'Götürü gider bütün' },
  ],
  [
    'a second employer who pays above his limit brings all wages into the return',
    {
      yil: 2026,
      engellilikDerecesi: 1,
      kalemler: [
        { tur: 'ucret', brutMinor: tl(900_000), stopajMinor: tl(150_000), ilkAy: 10 },
        { tur: 'ucret', brutMinor: tl(450_000), stopajMinor: tl(70_000), ilkAy: 10 },
      ],
    },
    { items: { matrah: 1_314_000, toplamStopaj: 220_000 } },
  ],
  [
    'a disability lowers a small wage, not the rents beside it',
    {
      yil: 2026,
      engellilikDerecesi: 1,
      kalemler: [
        { tur: 'ucret', brutMinor: tl(60_000) },
        { tur: 'kira', brutMinor: tl(500_000) },
      ],
    },
    { items: { matrah: 500_000 } },
  ],
  [
    'gains have exemptions of their own, securities none; their losses lower gains of the same kind',
    {
      yil: 2026,
      kalemler: [
        { tur: 'degerArtisi', brutMinor: tl(412_345) },
        { tur: 'arizi', brutMinor: tl(350_000) },
        { tur: 'menkulSatisi', brutMinor: tl(5_000) },
        { tur: 'menkulSatisi', brutMinor: 0, gercekGiderMinor: tl(4_000) },
      ],
    },
    { items: { matrah: 263_345 }, warns: 'GVK md. 86/1-a' },
  ],
  [
    'the cap of a year to come is missing, but this year’s tells of what it doesn’t lower',
    { yil: 2026, uyumluMukellefIndirimi: true, kalemler: [{ tur: 'ticari', brutMinor: tl(190_000) }] },
    { items: { hesaplananVergi: 28_500, marjinalOran: 0.15, odenecekVergi: 27_075 }, warns: '12.000.000,00' },
  ],
  [
    'of a higher reduction it tells nothing',
    { yil: 2026, uyumluMukellefIndirimi: true, kalemler: [{ tur: 'ticari', brutMinor: tl(700_000_000) }] },
    {
      items: { odenecekVergi: null },
      lacks: ['GV_UYUMLU_MUKELLEF_TAVANI'],
    },
  ],
]);

/**
 * A sale whose VAT of 20.000 is withheld by the buyer for nine tenths, which leaves 2.000 for the
 * seller to declare. The const assertion keeps the codes as literal types, which the typed tables
 * need.
 */
const cleaning = { oranTuru: 'genel', matrahMinor: tl(100_000), tevkifatKodu: 'TEMIZLIK_BAHCE' } as const;

cases('kdv', [
  [
    'a withheld service',
    {
      mod: 'islem',
      hesapTarihi: '2026-03-15',
      tutarMinor: tl(100_000),
      oranTuru: 'genel',
      tevkifatKodu: 'TEMIZLIK_BAHCE',
    },
    {
      items: { tevkifEdilenKdv: 18_000, saticiyaOdenecek: 102_000 },
      books: ['120 102000 / 600 100000, 391 2000'],
    },
  ],
  [
    'a month in which the rate rose',
    {
      mod: 'donem',
      donem: '2023-07',
      satislar: [{ oranTuru: 'genel', matrahMinor: tl(10_000) }],
      oncekiDonemDevredenMinor: 0,
    },
    { items: { odenecekKdv: 2_000 }, warns: '10.07.2023 tarihinde değişti' },
  ],
  [
    'building work that only some buyers withhold from, in a month’s sales',
    {
      mod: 'donem',
      donem: '2026-03',
      satislar: [{ oranTuru: 'genel', matrahMinor: tl(3_000_000), tevkifatKodu: 'YAPIM_MUHENDISLIK' }],
    },
    { items: { tevkifEdilenKdv: 240_000 }, warns: 'yalnız kamu kurumları' },
  ],
  [
    'building work that only some buyers withhold from',
    {
      mod: 'islem',
      hesapTarihi: '2026-03-15',
      tutarMinor: tl(3_000_000),
      oranTuru: 'genel',
      tevkifatKodu: 'YAPIM_MUHENDISLIK',
    },
    { items: { tevkifEdilenKdv: 240_000 }, warns: 'yalnız kamu kurumları' },
  ],
  [
    'a price with the VAT of its day in it',
    { mod: 'islem', hesapTarihi: '2023-07-09', tutarMinor: tl(100), oranTuru: 'genel', kdvDahil: true },
    { items: { matrah: 84.75, hesaplananKdv: 15.25 } },
  ],
  [
    'a month that pays',
    {
      mod: 'donem',
      donem: '2026-03',
      satislar: [cleaning, { oranTuru: 'indirimli10', matrahMinor: tl(730_000) }],
      indirilecekKdvMinor: tl(41_000),
      sorumluSifatiylaTevkifMinor: tl(1_500),
      oncekiDonemDevredenMinor: tl(6_200),
    },
    {
      items: {
        hesaplananKdv: 93_000,
        beyanEdilenHesaplananKdv: 75_000,
        indirilecekKdv: 42_500,
        odenecekKdv: 26_300,
        sonrakiDonemeDevreden: 0,
      },
      books: ['391 75000 / 191 42500, 190 6200, 360 26300', '360 26300 / 102 26300'],
      rows: [
        { kdv: '20000.00', tevkif: '18000.00' },
        { kdv: '73000.00', tevkif: '0.00' },
      ],
    },
  ],
  [
    'a month that carries over',
    {
      mod: 'donem',
      donem: '2026-03',
      satislar: [cleaning],
      indirilecekKdvMinor: tl(9_100),
      oncekiDonemDevredenMinor: 0,
    },
    { items: { odenecekKdv: 0, sonrakiDonemeDevreden: 7_100 }, books: ['391 2000, 190 7100 / 191 9100'] },
  ],
  [
    'a maker defers the VAT of what he sells to an exporter, and is refunded the rest',
    {
      mod: 'donem',
      donem: '2026-03',
      satislar: [
        { oranTuru: 'genel', matrahMinor: tl(5_000) },
        { oranTuru: 'genel', matrahMinor: tl(7_000), ihracKayitli: true },
      ],
      indirilecekKdvMinor: tl(1_700),
      oncekiDonemDevredenMinor: 0,
    },
    {
      items: {
        odenecekKdv: 0,
        tecilEdilecekKdv: 700,
        ihracattaIadeEdilecekKdv: 700,
        sonrakiDonemeDevreden: 0,
      },
      warns: '30.06.2026 gününe kadar ihraç edilmelidir',
      books: ['391 2400 / 191 1700, 192 700'],
    },
  ],
  [
    'a maker who has nothing to pay carries over and is refunded all of it',
    {
      mod: 'donem',
      donem: '2026-03',
      satislar: [
        { oranTuru: 'genel', matrahMinor: tl(500) },
        { oranTuru: 'genel', matrahMinor: tl(2_000), ihracKayitli: true },
      ],
      indirilecekKdvMinor: tl(450),
      oncekiDonemDevredenMinor: tl(150),
    },
    {
      items: {
        odenecekKdv: 0,
        tecilEdilecekKdv: 0,
        ihracattaIadeEdilecekKdv: 400,
        sonrakiDonemeDevreden: 100,
      },
    },
  ],
  [
    'an unknown carry-over books nothing',
    { mod: 'donem', donem: '2026-03', satislar: [cleaning] },
    { items: { oncekiDonemDevreden: null }, warns: 'devir yoksa 0 yazın', books: [' / '] },
  ],
]);

/**
 * From 10.000, income tax of 2.000 is withheld, and 1.800 of the 2.000 VAT. The payee gets 10.000
 * + 2.000 − 2.000 − 1.800 = 8.200.
 */
const receipt = {
  yon: 'alinan',
  tutarMinor: tl(10_000),
  stopajTuru: 'serbestMeslek',
  kdvOranTuru: 'genel',
  tevkifatKodu: 'ETUT_PLAN_PROJE',
} as const;
/**
 * The opposite direction, without VAT: 17% of 3.000 is withheld, or 510, so 2.490 is received.
 */
const issued = {
  yon: 'duzenlenen',
  tutarMinor: tl(3_000),
  stopajTuru: 'telif',
  kdvOranTuru: 'istisna',
} as const;

// The totals add both directions, 8.200 + 2.490 = 10.690, but the entry holds the received receipt
// alone. Both withheld taxes go to account 360 as separate lines, 2.000 and 1.800, not as one sum.
cases('makbuz', [
  [
    'only what was received is booked',
    { hesapTarihi: '2026-03-16', makbuzlar: [receipt, issued] },
    {
      items: { brut: 13_000, stopaj: 2_510, tevkifEdilenKdv: 1_800, odenecekToplam: 10_690 },
      books: ['770 10000, 191 2000 / 360 2000, 360 1800, 320 8200'],
    },
  ],
  [
    'an issued one alone books nothing',
    { hesapTarihi: '2026-03-16', makbuzlar: [issued] },
    { items: { net: 2_490 }, books: [] },
  ],
]);

/**
 * Round shares make this easy to trace: the turnover of the refundable sales is 4.200.000 of
 * 7.000.000, or 60%, and 1.265.000 − 560.000 = 705.000 is left to carry over. The cases add `tur`
 * and override single fields, so a change here moves many expected figures at once.
 */
const refund = {
  donem: '2026-03',
  islemBedeliMinor: tl(4_200_000),
  dogrudanYuklenilenMinor: tl(486_000),
  genelGiderKdvMinor: tl(92_000),
  atikKdvMinor: tl(150_000),
  toplamCiroMinor: tl(7_000_000),
  hesaplananKdvMinor: tl(560_000),
  indirilecekKdvMinor: tl(1_265_000),
};

cases('kdvIade', [
  [
    'what was borne',
    { ...refund, tur: 'ihracat' },
    {
      items: {
        genelGiderPayi: 55_200,
        atikPayi: 90_000,
        yuklenilenKdv: 631_200,
        azamiIade: 840_000,
        iadeEdilebilirKdv: 631_200,
      },
    },
  ],
  [
    'at most what is carried over',
    { ...refund, tur: 'ihracat', indirilecekKdvMinor: tl(900_000) },
    { items: { iadeEdilebilirKdv: 340_000 } },
  ],
  [
    'reduced rates lose their own VAT and the floor',
    { ...refund, tur: 'indirimliOran', donem: '2026', islemOranTuru: 'indirimli10' },
    { items: { azamiIade: 420_000, iadeEdilebilirKdv: 47_200 } },
  ],
  [
    'at the rates of each part of a year in which they changed',
    {
      ...refund,
      tur: 'indirimliOran',
      donem: '2023',
      islemOranTuru: 'indirimli1',
      islemBedeliMinor: tl(1_000_000),
      oncekiOranBedeliMinor: tl(600_000),
    },
    // 17 points until 9 July, 19 since.
    { items: { azamiIade: 178_000 } },
  ],
  [
    'not while nobody said which part that is',
    { ...refund, tur: 'indirimliOran', donem: '2023', islemOranTuru: 'indirimli1' },
    { items: { azamiIade: null, iadeEdilebilirKdv: null }, warns: '10.07.2023' },
  ],
  [
    'deliveries for export, less what is deferred',
    { ...refund, tur: 'ihracKayitli', islemOranTuru: 'genel', hesaplananKdvMinor: tl(1_400_000) },
    { items: { iadeEdilebilirKdv: 705_000 }, warns: 'işlem bedelini azaltmayın' },
  ],
  [
    'deliveries for export at two rates, which share what is deferred',
    {
      tur: 'ihracKayitli',
      donem: '2026-05',
      islemOranTuru: 'indirimli10',
      islemBedeliMinor: tl(2_000_000),
      digerOranTuru: 'genel',
      digerOranBedeliMinor: tl(1_000_000),
      hesaplananKdvMinor: tl(300_000),
      indirilecekKdvMinor: tl(200_000),
    },
    { items: { azamiIade: 300_000, iadeEdilebilirKdv: 200_000 } },
  ],
  [
    'VAT that nobody paid isn’t carried over where its refund leaves some out',
    {
      tur: 'ihracKayitli',
      donem: '2026-02',
      islemOranTuru: 'indirimli10',
      islemBedeliMinor: tl(200_000),
      kdvsizAlisMinor: tl(100_000),
      hesaplananKdvMinor: tl(20_000),
      indirilecekKdvMinor: tl(50_000),
    },
    { items: { iadeEdilebilirKdv: 10_000, iadeSonrasiDevreden: 30_000 } },
  ],
  [
    'what was bought without VAT gives none back',
    {
      ...refund,
      tur: 'ihracat',
      islemBedeliMinor: tl(1_000_000),
      toplamCiroMinor: tl(1_000_000),
      kdvsizAlisMinor: tl(900_000),
      dogrudanYuklenilenMinor: 0,
      genelGiderKdvMinor: tl(60_000),
      atikKdvMinor: 0,
    },
    { items: { azamiIade: 20_000, iadeEdilebilirKdv: 20_000 } },
  ],
  [
    'fixed assets by the turnover since they came into use, less what they gave',
    {
      ...refund,
      tur: 'uluslararasiTasimacilik',
      islemBedeliMinor: tl(1_000_000),
      toplamCiroMinor: tl(7_000_000),
      dogrudanYuklenilenMinor: 0,
      genelGiderKdvMinor: 0,
      atikKdvMinor: tl(1_000_000),
      atikIadeCirosuMinor: tl(3_000_000),
      atikToplamCiroMinor: tl(15_000_000),
      atikOncekiPayMinor: tl(150_000),
    },
    { items: { atikPayi: 50_000, iadeEdilebilirKdv: 50_000 }, warns: 'KDV ödemeden alınanların bedeli' },
  ],
  [
    'and no more than the limit leaves them: the rest stays for later months',
    {
      ...refund,
      tur: 'uluslararasiTasimacilik',
      islemBedeliMinor: tl(2_000_000),
      dogrudanYuklenilenMinor: tl(250_000),
      genelGiderKdvMinor: 0,
      atikKdvMinor: tl(1_000_000),
      atikIadeCirosuMinor: tl(2_000_000),
      atikToplamCiroMinor: tl(8_000_000),
      atikOncekiPayMinor: 0,
    },
    { items: { azamiIade: 400_000, atikPayi: 150_000, yuklenilenKdv: 400_000, iadeEdilebilirKdv: 400_000 } },
  ],
  [
    'a maker may claim by the price',
    {
      ...refund,
      tur: 'ihracat',
      islemBedeliMinor: tl(10_000_000),
      dogrudanYuklenilenMinor: tl(600_000),
      genelGiderKdvMinor: 0,
      atikKdvMinor: 0,
      hesaplananKdvMinor: 0,
      indirilecekKdvMinor: tl(2_500_000),
    },
    { items: { iadeEdilebilirKdv: 600_000 }, warns: '1.000.000,00 ₺ iade isteyebilir' },
  ],
  [
    'direct inputs above the limit need a report',
    {
      ...refund,
      tur: 'hizmetIhracati',
      islemBedeliMinor: tl(500_000),
      dogrudanYuklenilenMinor: tl(120_000),
      genelGiderKdvMinor: 0,
      atikKdvMinor: 0,
    },
    {
      items: { iadeEdilebilirKdv: 100_000 },
      warns: '20.000,00 ₺ tutarı da istenebilir; bu kısım yalnız vergi',
    },
  ],
  [
    'what was offset within the year isn’t refunded once more',
    {
      tur: 'indirimliOran',
      donem: '2025',
      islemOranTuru: 'indirimli10',
      islemBedeliMinor: tl(10_000_000),
      dogrudanYuklenilenMinor: tl(1_450_000),
      hesaplananKdvMinor: tl(1_000_000),
      indirilecekKdvMinor: tl(3_450_000),
      yilIcindeMahsupMinor: tl(100_000),
    },
    { items: { iadeEdilebilirKdv: 219_300 } },
  ],
  [
    'sales at both reduced rates make one refund',
    {
      tur: 'indirimliOran',
      donem: '2025',
      islemOranTuru: 'indirimli10',
      islemBedeliMinor: tl(10_000_000),
      digerOranBedeliMinor: tl(4_000_000),
      dogrudanYuklenilenMinor: tl(1_450_000),
      indirilecekKdvMinor: tl(3_450_000),
    },
    // 10 points of 6.000.000 and 19 of 4.000.000; their own VAT is 640.000.
    { items: { azamiIade: 1_360_000, iadeEdilebilirKdv: 679_300 } },
  ],
  [
    'month by month, where two of them carried nothing over',
    {
      tur: 'indirimliOran',
      donem: '2025',
      talepAyi: '2026-02',
      islemOranTuru: 'indirimli10',
      islemBedeliMinor: tl(12_200_000),
      dogrudanYuklenilenMinor: tl(1_853_000),
      hesaplananKdvMinor: 0,
      indirilecekKdvMinor: tl(600_000),
      enDusukDevredenMinor: tl(600_000),
      aylar: (
        [
          [60, 40, 500],
          [340, 160, 600, 42],
          [0, 0, 558],
          [0, 0, 750],
          [9, 16, 600],
          [244, 80, 800, 157],
          [180, 120, 0],
          [146, 96, 0],
          [240, 120, 120],
          [300, 144, 276],
          [200, 160, 316],
          [134, 40, null],
        ] as const
      ).map(([borne, own, carried, offset = 0], index) => ({
        ay: monthKey(2025, index + 1),
        yuklenilenKdvMinor: tl(borne * 1000),
        hesaplananKdvMinor: tl(own * 1000),
        devredenMinor: carried === null ? null : tl(carried * 1000),
        mahsupMinor: tl(offset * 1000),
      })),
    },
    // 410.000 since September, less 130.700.
    { items: { iadeEdilebilirKdv: 279_300 } },
  ],
  [
    'nor what was deducted until the refund is asked for; direct inputs above the limit need a report here too',
    {
      tur: 'indirimliOran',
      donem: '2025',
      talepAyi: '2026-03',
      islemOranTuru: 'indirimli10',
      islemBedeliMinor: tl(1_000_000),
      dogrudanYuklenilenMinor: tl(450_000),
      hesaplananKdvMinor: 0,
      indirilecekKdvMinor: tl(330_000),
      enDusukDevredenMinor: tl(150_000),
    },
    // 100.000 of 350.000 is the limit, less 130.700 that nobody gets back.
    { items: { azamiIade: 100_000, iadeEdilebilirKdv: 0 }, warns: '230.000,00 ₺ tutarı da istenebilir' },
  ],
  [
    'what was withheld',
    { ...refund, tur: 'tevkifat', tevkifEdilenKdvMinor: tl(77_000) },
    { items: { iadeEdilebilirKdv: 77_000 } },
  ],
  [
    'a small refund waits for later ones',
    { ...refund, tur: 'tevkifat', tevkifEdilenKdvMinor: tl(10_000) },
    { items: { iadeEdilebilirKdv: 10_000 }, warns: 'bu dönemde değerlendirmez' },
  ],
  [
    'no shares without the turnover',
    { ...refund, tur: 'ihracat', toplamCiroMinor: null },
    { items: { yuklenilenKdv: null, iadeEdilebilirKdv: null }, warns: 'toplam cirosunu' },
  ],
]);

// Three copies of a contract still cost 0,948% once, 9.480 on 1.000.000, whereas a return pays its
// fixed duty per copy, 2 × 665. A wage pays only on what exceeds the minimum: 0,759% of 80.000 −
// 30.000 is 379,50. A year without a cap yet isn't reported as lacking one when the tax is far
// below the last known cap, so the 2027 case expects an empty list of missing codes.
cases('damga', [
  [
    'a contract is taxed once',
    { hesapTarihi: '2026-03-16', kagitKodu: 'MUKAVELE', tutarMinor: tl(1_000_000), nushaSayisi: 3 },
    { items: { oran: 0.00948, toplamVergi: 9_480 }, books: ['770 9480 / 360 9480'] },
  ],
  [
    'up to the cap',
    { hesapTarihi: '2026-03-16', kagitKodu: 'MUKAVELE', tutarMinor: tl(9_000_000_000) },
    { items: { toplamVergi: 29_115_961.1 } },
  ],
  [
    'far below the last known cap, while the year has none yet',
    { hesapTarihi: '2027-01-11', kagitKodu: 'MUKAVELE', tutarMinor: tl(100_000) },
    { items: { toplamVergi: 948 } },
  ],
  [
    'a fixed duty for each copy',
    { hesapTarihi: '2025-10-01', kagitKodu: 'KDV_BEYANNAME', nushaSayisi: 2 },
    { items: { toplamVergi: 1_330 } },
  ],
  [
    'a wage above the minimum',
    {
      hesapTarihi: '2026-03-16',
      kagitKodu: 'UCRET',
      tutarMinor: tl(80_000),
      asgariUcretBrutMinor: tl(30_000),
    },
    { items: { toplamVergi: 379.5 }, books: [' / '] },
  ],
]);

/**
 * Sits exactly on two upper limits, 1300 cm³ and 309.100 lira, which both still belong to the
 * lower row. The other car cases move off them by changing single fields.
 */
const car = {
  tur: 'otomobil',
  hesapYili: 2026,
  modelYili: 2026,
  silindirHacmi: 1300,
  tasitDegeriMinor: tl(309_100),
} as const;

// One cubic centimetre and one kuruş above the limits lead to the next row. An electric car pays a
// quarter, with the fraction of a lira dropped: 11.023 ÷ 4 = 2.755,75 becomes 2.755. A car first
// registered in July pays one instalment, 6.014, and nothing for January. When the value limits of
// the first registration aren't held, the tool asks for the row instead of guessing, and takes it
// from `tescilSatiri`. Cars and motorcycles are booked to 689, the lorry to 770.
cases('mtv', [
  [
    'on both limits',
    car,
    { items: { yillikVergi: 5_750, ocakTaksiti: 2_875 }, books: ['689 5750 / 360 5750'] },
  ],
  [
    'just over both, in its fourth year',
    {
      ...car,
      modelYili: 2023,
      silindirHacmi: 1301,
      tescilTarihi: '2026-01-05',
      tasitDegeriMinor: tl(309_100.01),
    },
    { items: { yillikVergi: 8_264 } },
  ],
  [
    'in the row of its first registration',
    {
      ...car,
      modelYili: 2025,
      tescilTarihi: '2025-03-04',
      silindirHacmi: 1598,
      tasitDegeriMinor: tl(300_000),
    },
    { items: { yillikVergi: 11_023 } },
  ],
  [
    'an electric one alike',
    {
      ...car,
      modelYili: 2025,
      tescilTarihi: '2025-12-31',
      elektrikli: true,
      motorGucuKw: 85,
      tasitDegeriMinor: tl(300_000),
    },
    { items: { yillikVergi: 2_755 } },
  ],
  [
    'whose limits the ledger lacks: the row is asked for',
    { ...car, modelYili: 2022, silindirHacmi: 1598 },
    { items: { yillikVergi: null }, warns: '4 ile 6 arasındaki' },
  ],
  [
    'and taken',
    { ...car, modelYili: 2022, silindirHacmi: 1598, tescilSatiri: 5 },
    { items: { yillikVergi: 8_264 } },
  ],
  [
    'new in the second half of the year',
    { ...car, tescilTarihi: '2026-07-01', silindirHacmi: 1598, tasitDegeriMinor: tl(900_000) },
    { items: { yillikVergi: 6_014, ocakTaksiti: 0, temmuzTaksiti: 6_014 } },
  ],
  [
    'an older registration',
    { ...car, modelYili: 2011, silindirHacmi: 4200, tescil2018Sonrasi: false },
    { items: { yillikVergi: 17_705 } },
  ],
  [
    'an electric car',
    { ...car, elektrikli: true, motorGucuKw: 160, tasitDegeriMinor: tl(2_000_000) },
    { items: { yillikVergi: 17_504 } },
  ],
  [
    'a lorry',
    { tur: 'karaTasiti', hesapYili: 2026, modelYili: 2020, satirNo: 13 },
    { items: { yillikVergi: 25_036 }, books: ['770 25036 / 360 25036'] },
  ],
  [
    'an electric van, by its power',
    {
      tur: 'karaTasiti',
      hesapYili: 2026,
      modelYili: 2026,
      satirNo: 2,
      elektrikli: true,
      motorGucuKw: 115.5,
    },
    { items: { yillikVergi: 3_469 } },
  ],
  [
    'a motorcycle’s tax is not deductible either',
    { tur: 'motosiklet', hesapYili: 2026, modelYili: 2026, silindirHacmi: 250 },
    { items: { yillikVergi: 1_069 }, books: ['689 1069 / 360 1069'] },
  ],
  ['exempt by disability', { ...car, engellilikOrani: 90 }, { items: { yillikVergi: 0 }, books: [' / '] }],
  [
    'aircraft are not carried',
    { tur: 'havaTasiti', hesapYili: 2026, modelYili: 2020, satirNo: 2 },
    { items: { yillikVergi: null }, lacks: ['MTV_IV_02'] },
  ],
  [
    'their tariff has seven rows',
    { tur: 'havaTasiti', hesapYili: 2026, modelYili: 2020, satirNo: 8 },
    { items: { yillikVergi: null }, warns: '8. satır yok' },
  ],
]);

/**
 * Depreciated by 30% of its book value, so the net value is 4.480.000. Cost and depreciation are
 * revalued separately, and the increase in value is the difference of their two rises.
 */
const line = { ad: 'Hat', defterDegeriMinor: tl(6_400_000), birikmisAmortismanMinor: tl(1_920_000) };

// In 2026 both sides grow by 27,83%: 1.781.120 on the cost less 534.336 on the depreciation gives
// 1.246.784, untaxed. In the second case the rate given by hand is the rise itself and not the new
// level: 12,5 × 6.400.000 = 80.000.000 is added to the cost. Its net rise of 56.000.000 is taxed
// at 2%, 1.120.000, which is booked in an entry of its own.
cases('yenidenDegerleme', [
  [
    'cost and depreciation rise alike',
    { yil: 2026, kiymetler: [line] },
    {
      items: { toplamYeniDeger: 8_181_120, degerArtisi: 1_246_784, odenecekVergi: 0 },
      books: ['253 1781120 / 522 1781120', '522 534336 / 257 534336'],
    },
  ],
  [
    'the one-time revaluation is taxed',
    { yil: 2022, tur: 'gecici32', elleOran: '12.5', kiymetler: [line] },
    {
      items: { degerArtisi: 56_000_000, odenecekVergi: 1_120_000 },
      books: ['253 80000000 / 522 80000000', '522 24000000 / 257 24000000', '689 1120000 / 360 1120000'],
    },
  ],
]);

/**
 * Debt exceeds equity by 30.000.000 of 48.000.000, a share of 0,625. The costs that count are
 * 7.350.000 + 1.120.000 − 470.000 = 8.000.000, since what was added to the cost of an investment
 * is taken out.
 */
const debt = {
  yil: 2026,
  toplamYabanciKaynakMinor: tl(48_000_000),
  ozKaynakMinor: tl(18_000_000),
  finansmanGideriMinor: tl(7_350_000),
  kurFarkiGideriMinor: tl(1_120_000),
  yatirimMaliyetineEklenenMinor: tl(470_000),
};

// The non-deductible part is 10% of the costs that fall on the excess: 8.000.000 × 0,625 × 10% =
// 500.000. The share stays between 0 and 1. Negative equity would push it above 1 without that
// bound, so 800.000 is the most that can result here; equity above the debt gives 0, and an entry
// without amounts.
cases('finansman', [
  ['on the share beyond equity', debt, { items: { kkeg: 500_000 }, books: ['689 500000 / 780 500000'] }],
  [
    'which is never more than all',
    { ...debt, ozKaynakMinor: tl(-5_000_000) },
    { items: { asanPay: 1, kkeg: 800_000 } },
  ],
  [
    'nor less than nothing',
    { ...debt, ozKaynakMinor: tl(50_000_000) },
    { items: { kkeg: 0 }, books: [' / '] },
  ],
]);

// The discount is taken from within the nominal value. For the first note 90 days at 40% on a year
// of 360 make 10%, so 110.000 ÷ 1,10 = 100.000 and the discount is 10.000. The second carries no
// rate of its own and is discounted by 39,75%: 139.750 ÷ 1,3975 = 100.000. The third was due
// before the valuation day and adds nothing. A note with neither a due date nor remaining days
// makes the total and the net effect null rather than 0.
cases('reeskont', [
  [
    'by the inner discount',
    {
      degerlemeTarihi: '2026-06-30',
      faizKaynagi: 'senet',
      satirlar: [
        { hesap: '121', nominalMinor: tl(110_000), vade: '2026-09-28', senetFaizi: '0.4' },
        { hesap: '421', nominalMinor: tl(139_750), kalanGun: 360 },
        { hesap: '321', nominalMinor: tl(5_000), vade: '2026-06-01' },
      ],
    },
    {
      items: { alacakReeskontu: 10_000, borcReeskontu: 39_750, netEtki: 29_750 },
      books: ['657 10000 / 122 10000', '422 39750 / 647 39750'],
    },
  ],
  [
    'a note without a due date',
    { degerlemeTarihi: '2026-06-30', satirlar: [{ hesap: '121', nominalMinor: tl(1_000) }] },
    { items: { alacakReeskontu: null, netEtki: null }, books: [' / '] },
  ],
]);

/**
 * Bought in October, which matters for cars alone: they are depreciated by the month in their
 * first year, the other assets for the full year. It names no useful life, so each case has to add
 * one, by list or by hand, or expects the result of its absence.
 */
const asset = { ad: 'Kıymet', maliyetMinor: tl(10_000), iktisapTarihi: '2022-10-05' };

cases('amortisman', [
  [
    'a car’s last year takes what the first left',
    { yil: 2026, varliklar: [{ ...asset, listeSira: '6.1' }] },
    { items: { yilAmortismani: 3_500, donemSonuNet: 0 } },
  ],
  [
    'half a kuruş goes up, also where the rate has no end',
    { yil: 2026, varliklar: [{ ...asset, maliyetMinor: 100_000_002, elleOmur: 12 }] },
    { items: { yilAmortismani: 83_333.34 } },
  ],
  [
    'declining, at most by half; each kind to its account',
    {
      yil: 2023,
      varliklar: [
        { ...asset, elleOmur: 8, yontem: 'azalan' },
        { ...asset, listeSira: '4.3', yontem: 'azalan' },
      ],
    },
    { items: { yilAmortismani: 4_375 }, books: ['770 1875 / 257 1875', '770 2500 / 268 2500'] },
  ],
  [
    'corrected values hold from the year',
    {
      yil: 2024,
      varliklar: [
        { ...asset, elleOmur: 5, duzeltilmisMaliyetMinor: tl(30_000), duzeltilmisBirikmisMinor: tl(12_000) },
      ],
    },
    { items: { yilAmortismani: 6_000, donemSonuNet: 12_000 } },
  ],
  [
    'expensed only within the limit',
    {
      yil: 2026,
      varliklar: [12_000, 12_005].map((cost) => ({
        ad: 'Masa',
        listeSira: '3.1',
        maliyetMinor: tl(cost),
        iktisapTarihi: '2026-02-01',
        dogrudanGider: true,
      })),
    },
    { items: { dogrudanGider: 12_000, yilAmortismani: 2_401 }, warns: 'doğrudan gider yazılamaz' },
  ],
  [
    'one unknown life withholds the entry',
    { yil: 2023, varliklar: [asset, { ...asset, elleOmur: 4 }] },
    { items: { yilAmortismani: 2_500 }, books: [' / '] },
  ],
]);

// The last day isn't counted: 22 December to 6 January is 15 days, so 200.000 gives 3.000.000, and
// 36,5% over 365 days makes 3.000. A period that ends before it starts is left out with a warning,
// and the total is still computed from the rest. Overlapping periods both count in full, 28 + 41
// days on 100 lira = 6.900, with only a warning, because they may be two balances of one account.
// They are found even though the later period is given first.
cases('adat', [
  [
    'over the turn of the year',
    {
      yon: 'ortaklaraBorc',
      emsalKaynagi: 'elle',
      yillikFaizOrani: '0.365',
      donemler: [
        { baslangic: '2025-12-22', bitis: '2026-01-06', bakiyeMinor: tl(200_000) },
        { baslangic: '2026-03-01', bitis: '2026-02-01', bakiyeMinor: tl(9_000) },
      ],
    },
    {
      items: { toplamAdat: 3_000_000, toplamFaiz: 3_000, faturaToplami: 3_600 },
      warns: 'bitiş tarihi',
      books: ['780 3000, 191 600 / 331 3600'],
    },
  ],
  [
    'at the central bank’s rate',
    {
      yon: 'ortaklardanAlacak',
      gunEsasi: 360,
      kdvOranTuru: 'istisna',
      donemler: [{ baslangic: '2026-01-01', bitis: '2026-04-01', bakiyeMinor: tl(100_000) }],
    },
    { items: { toplamFaiz: 9_937.5 }, books: ['131 9937.5 / 642 9937.5'] },
  ],
  [
    'each day at its own rate',
    {
      yon: 'ortaklardanAlacak',
      donemler: [{ baslangic: '2025-08-01', bitis: '2025-10-12', bakiyeMinor: tl(100_000) }],
    },
    { items: { toplamFaiz: 8_591.78 } },
  ],
  [
    'two balances of one account on the same days',
    {
      yon: 'ortaklardanAlacak',
      donemler: [
        { baslangic: '2026-02-01', bitis: '2026-03-01', bakiyeMinor: tl(100) },
        { baslangic: '2026-01-01', bitis: '2026-02-11', bakiyeMinor: tl(100) },
      ],
    },
    { items: { toplamAdat: 6_900 }, warns: '01.02.2026 tarihinde başlayan dönem bir öncekiyle çakışıyor' },
  ],
]);

/**
 * One accounting period of an investment, in lira. The list of periods is read in order, so the
 * position of a call in it decides which year it stands for. The last argument tells whether the
 * investment is complete, which changes how far other income may use the relief.
 */
const earnings = (yatirim: number, diger: number, yatirimTamamlandi = true) => ({
  yatirimKazanciMinor: tl(yatirim),
  digerKazancMinor: tl(diger),
  yatirimTamamlandi,
});
/**
 * The program contributes 30% of 60.000.000, or 18.000.000, and taxes the favoured earnings at 10%
 * instead of 25%. Each lira of them thus uses up 0,15 of the contribution.
 */
const investment = {
  oranKaynagi: 'program',
  program: 'oncelikli',
  sabitYatirimMinor: tl(60_000_000),
  hesapDonemiYili: 2026,
  belgeTarihi: '2026-02-10',
} as const;

// During the investment other income may use half of the contribution, 9.000.000, which takes
// 60.000.000 of the 80.000.000 earned. The next period adds 20.000.000 × 0,15 = 3.000.000, so
// 12.000.000 is used. In the second case three periods give 3.000.000 + 4.500.000 + 4.500.000, as
// other income goes on using it after completion. Of eleven equal periods ten count, 10 × 150.000,
// and the rest is lost; under the old decree all eleven count, at 17,5 points each: 1.925.000.
cases('tesvik', [
  [
    'other income uses half at most',
    { ...investment, donemler: [earnings(0, 80_000_000, false), earnings(20_000_000, 10_000_000)] },
    {
      items: {
        yatirimaKatkiTutari: 18_000_000,
        indirimliOran: 0.1,
        toplamKullanilan: 12_000_000,
        kalanKatki: 6_000_000,
      },
      books: ['900 18000000 / 901 18000000', '691 6000000 / 370 6000000', '901 9000000 / 900 9000000'],
    },
  ],
  [
    'under the new regime a complete investment still leaves other income its four periods',
    {
      oranKaynagi: 'program',
      program: 'oncelikli',
      sabitYatirimMinor: tl(60_000_000),
      hesapDonemiYili: 2026,
      basvuruTarihi: '2025-09-01',
      belgeTarihi: '2025-10-10',
      donemler: [
        earnings(0, 20_000_000, false),
        earnings(10_000_000, 20_000_000),
        earnings(10_000_000, 20_000_000),
      ],
    },
    { items: { toplamKullanilan: 12_000_000 } },
  ],
  [
    'what is left after ten periods is lost',
    { ...investment, donemler: Array(11).fill(earnings(1_000_000, 0)) },
    { items: { toplamKullanilan: 1_500_000, kalanKatki: 0 }, warns: 'süre doldu' },
  ],
  [
    'the old decree has no term',
    {
      ...investment,
      oranKaynagi: 'bolge3305',
      bolge: 4,
      belgeTarihi: '2023-05-02',
      donemler: Array(11).fill(earnings(1_000_000, 0)),
    },
    { items: { indirimliOran: 0.075, toplamKullanilan: 1_925_000 } },
  ],
]);

/**
 * The same earnings and the same deduction for any year, so that a difference between two results
 * comes from the year alone. `donem` is the year as text and has to agree with `yil`, hence both
 * are made from the one argument.
 */
const withDeduction = (yil: number) => ({
  yil,
  donem: String(yil),
  senaryo: 'gerceklesen' as const,
  kurumlar: {
    ticariBilancoKariMinor: tl(1_000_000),
    asgariKalemleri: [{ kalem: 'KVK_10_1_I', tutarMinor: tl(900_000) }],
  },
  donemKazanci: {},
});

// The ordinary tax is 25.000 in both years, 25% of 100.000. In 2025 the minimum tax disregards the
// deduction and takes 10% of 1.000.000, which binds. In 2026 it is taken on the lowered base, so
// its 10.000 stays below the ordinary tax.
cases('indirimliKv', [
  ['a deduction that the minimum tax ignores', withDeduction(2025), { items: { odenecekKv: 100_000 } }],
  ['and one that lowers it since 2026', withDeduction(2026), { items: { odenecekKv: 25_000 } }],
]);

/**
 * `iliskili` is a position in `iliskiliKisiler`, counted from 0, so reordering the persons
 * reassigns their dealings. The first dealing is domestic and names no method, the second is with
 * the person marked as abroad and names one.
 */
const parties = {
  yil: 2026,
  iliskiliKisiler: [
    { ad: 'Ana', iliskiTuru: 'ortak' as const },
    { ad: 'GmbH', iliskiTuru: 'grup' as const, yurtDisi: true },
  ],
  islemler: [
    { iliskili: 0, tur: 'kira' as const, tutarMinor: tl(1_450) },
    { iliskili: 1, tur: 'malSatis' as const, tutarMinor: tl(9_800), yontem: 'maliyetArti' as const },
  ],
};

// The total counts both dealings, 1.450 + 9.800 = 11.250, but the report covers the 9.800 abroad
// unless the taxpayer is a large one. The rent is the one dealing without a method, and the
// warning names its person and kind so that it can be found.
cases('transferFiyat', [
  [
    'the report covers dealings abroad',
    parties,
    { items: { toplamIslem: 11_250, raporKapsami: 9_800, yontemsizIslem: 1 }, warns: 'Ana, kiralama' },
  ],
  ['and all of a large taxpayer', { ...parties, buyukMukellef: true }, { items: { raporKapsami: 11_250 } }],
]);

/**
 * A new car whose taxes are 1.740.000 on a price of 1.500.000. Bought in April, it is depreciated
 * for nine months of its first year: 1.500.000 ÷ 5 × 9 ÷ 12 = 225.000.
 */
const bought = {
  edinme: 'sifir',
  iktisapBedeliVergisizMinor: tl(1_500_000),
  otvMinor: tl(1_200_000),
  iktisapKdvMinor: tl(540_000),
  iktisapYili: 2026,
  iktisapAyi: 4,
} as const;

// Deductible and non-deductible parts must add up to the whole cost: 1.407.000 + 558.000 =
// 1.740.000 + 225.000. Added to the cost, the taxes are depreciated with it, and 486.000 splits
// into 390.000 and 96.000. Without months given, rent counts for twelve: 12 × 46.000 and 70% of
// 96.000 make 619.200. The VAT on the refused parts is refused too, 28.800 + 5.760. A rental
// business depreciates the full year, 300.000, and deducts the vehicle tax as well; a taxi doesn't
// get that last 5.000.
cases('binekOto', [
  [
    'rent up to the limit',
    { yil: 2025, araclar: [{ edinme: 'kiralama', aylikKiraMinor: tl(42_000), ayAdedi: 1 }] },
    { items: { kiraIndirilebilir: 37_000, toplamKkeg: 5_000 }, books: [] },
  ],
  [
    'VAT follows what can’t be deducted',
    {
      yil: 2026,
      araclar: [
        {
          edinme: 'kiralama',
          aylikKiraMinor: tl(58_000),
          kiraKdvOranTuru: 'genel',
          genelGiderlerMinor: tl(96_000),
          genelGiderKdvMinor: tl(19_200),
          mtvMinor: tl(700),
        },
      ],
    },
    { items: { toplamIndirilebilir: 619_200, toplamKkeg: 208_060 } },
  ],
  [
    'taxes expensed, nine months depreciated',
    { yil: 2026, araclar: [bought] },
    { items: { toplamIndirilebilir: 1_407_000, toplamKkeg: 558_000 } },
  ],
  [
    'taxes added to the cost',
    { yil: 2026, araclar: [{ ...bought, otvKdvMaliyeteEklendi: true }] },
    { items: { toplamIndirilebilir: 390_000, toplamKkeg: 96_000 } },
  ],
  [
    'a rental business has no limits',
    { yil: 2026, araclar: [{ ...bought, kiralamaIstisnasi: true, mtvMinor: tl(5_000) }] },
    { items: { toplamIndirilebilir: 2_045_000, toplamKkeg: 0 }, warns: 'yalnız kiraya verilen araçta' },
  ],
  [
    'a taxi has no limits either, but its vehicle tax is never deducted',
    {
      yil: 2026,
      araclar: [{ ...bought, kiralamaIstisnasi: true, kendiCalistirir: true, mtvMinor: tl(5_000) }],
    },
    { items: { toplamIndirilebilir: 2_040_000, toplamKkeg: 5_000 } },
  ],
]);

// Apart from the tables because it reads the journal of a single vehicle, not that of the whole
// result, and follows it over several years.
test('a car keeps the limits of its year, and every entry up to its sale balances', async () => {
  // The price is without VAT, so 260.000 is added to what the buyer pays. Choosing the renewal
  // fund sends the profit to account 549.
  const satis = { tarih: '2026-08-20', bedelMinor: tl(1_300_000), kdvTuru: 'genel', yenilemeFonu: true };
  // Bought in July 2024, so the first year has six months of depreciation, 100.000 of the yearly
  // 200.000. The limit that counts is that of 2024, also for the later years.
  const old = {
    edinme: 'sifir',
    iktisapBedeliVergisizMinor: tl(1_000_000),
    iktisapYili: 2024,
    iktisapAyi: 7,
    satis,
  };
  // Goes through `run` alone, since `cases` compares the items and the common journal but not this
  // nested part of the result. With `nazim` the non-deductible share is followed in memorandum
  // accounts 950 and 951, beside the expense itself.
  const { binekOto } = await run('binekOto', { yil: 2026, kkegIzleme: 'nazim', araclar: [old] });
  // The same 21% is non-deductible in each year: 21.000 of 100.000, 42.000 of 200.000 and again
  // 21.000. At the sale the depreciation of 400.000 leaves a book value of 600.000, so the price
  // of 1.300.000 gives a profit of 700.000. Both sides then come to 1.960.000: 1.560.000 + 400.000
  // against 1.000.000 + 260.000 + 700.000. The optional chain turns a missing vehicle into an
  // undefined journal, so it can't pass for this list.
  expect(booked({ journal: binekOto?.araclar[0]?.yevmiye })).toEqual([
    '254 1000000 / 320 1000000',
    '770 100000, 950 21000 / 951 21000, 257 100000',
    '770 200000, 950 42000 / 951 42000, 257 200000',
    '770 100000, 950 21000 / 951 21000, 257 100000',
    '102 1560000, 257 400000 / 254 1000000, 391 260000, 549 700000',
  ]);
});
