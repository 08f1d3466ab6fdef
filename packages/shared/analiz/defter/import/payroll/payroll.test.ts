/*
 * Runs lists, typed as text with semicolons, through preparation, layout detection and parsing,
 * and checks what a month's wages cost the employer, how much income tax was withheld and what is
 * left to ask. Nearly every case goes through `read`, which turns the text into sheets and adds up
 * the entries that come back; only the last test asks `isPayroll` directly. The figures are
 * consistent payrolls, so an expected cost is gross wages plus the employer's shares less what the
 * state pays, whichever columns a list happens to have. Changing one amount in a list therefore
 * means recalculating the others beside it.
 */
import { expect, test } from 'vitest';
import { detectBookImportLayout } from '../headings/layout.ts';
import { parseBookImportRows } from '../parse-rows.ts';
import { prepareBookSheets } from '../prepare.ts';
import { isPayroll } from './payroll-list.ts';

/**
 * October 2026, the month of the lists, lies within these dates and is over by `today`.
 * Preparation and parsing both get the same period.
 */
const PERIOD = { startDate: '2026-01-01', endDate: '2026-12-31', today: '2026-11-07' };

/** What a month's payroll costs its employer, and the tax that he withheld. */
function read(...lists: readonly string[]) {
  // A list that begins with “Ekim” stands as it is; above any other goes a title with “Bordro”,
  // which is itself proof of a payroll. A case about a list without such proof must therefore
  // begin with “Ekim”, or it would test nothing.
  const sheets = lists.map((list, at) => ({
    name: `${at}`,
    rows: (/^Ekim/.test(list) ? list : `Ekim 2026 Ücret Bordrosu\n${list}`)
      .split('\n')
      .map((line) => line.split(';')),
  }));
  // The parser gets the rows as they were written only where there is one list: several sheets
  // have no single original to hold against the prepared one.
  const rows = lists.length > 1 ? undefined : sheets[0]?.rows;
  // The last prepared sheet is the one that is read, so several lists must have been joined there
  // for all their workers to count.
  const sheet = prepareBookSheets(sheets, PERIOD).at(-1);
  const prepared = sheet?.rows ?? [];
  // A list without a detectable layout doesn't throw here: it is parsed with an empty mapping from
  // row 0, and the expected sums then tell the failure.
  const { headerRow = 0, mapping = {} } = detectBookImportLayout(prepared) ?? {};
  const { entries, doubts, questions } = parseBookImportRows(prepared, {
    headerRow,
    mapping,
    defaultKind: 'gider',
    bookType: 'isletme',
    ...(rows && { given: rows }),
    ...PERIOD,
  });
  // The sum is made in whole kuruş and divided once at the end, so that it equals the expected
  // decimals exactly, without a tolerance.
  const sumOf = (field: 'amountMinor' | 'withholdingMinor') =>
    entries.reduce((sum, entry) => sum + entry[field], 0) / 100;
  // One worker's row may give several entries, such as his wage and his employer's share, so
  // workers are counted by distinct row numbers. An empty `asked` means neither a doubt nor a
  // question was left.
  return {
    workers: new Set(entries.map(({ rowNo }) => rowNo)).size,
    cost: sumOf('amountMinor'),
    tax: sumOf('withholdingMinor'),
    asked: [...doubts, ...questions.map(({ found }) => found)],
    called: new Set(entries.map(({ description }) => description)),
  };
}

// By this name the book asks for the employer's shares, and knows what pays the wages.
test.each([
  ['maaş listesi\nAdı Soyadı;Brüt Ücret\nAli Er;42.300,25', 'Brüt ücret'],
  ['\nPersonel;Brüt Maaş\nAli Er;42.300,25', 'Brüt ücret'],
  ['\nAdı Soyadı;Gün;Brüt Ücret\nAli Er;30;42.300,25', 'Brüt ücret'],
  ['\nAdı Soyadı;Gün;Prime Esas Kazanç\nAli Er;28;42.300,25', 'Brüt ücret'],
  ['\nAdı;Soyadı;Ücret;İkramiye;Gün;Eksik Gün\nAli;Er;40.300,25;2.000,00;30;0', 'Brüt ücret'],
  [
    '\nAdı;Soyadı;Gün;Hak Edilen Ücret;Prim, İkramiye;Eksik Gün\nAli;Er;30;40.300,25;2.000,00;0',
    'Brüt ücret',
  ],
  ['\nAdı Soyadı;Gün;Ücret;SPEK\nAli Er;30;42.300,25;42.300,25', 'Brüt ücret'],
  // Whoever comes or leaves has a day there, and nobody money.
  ['\nSıra;TC;Ad Soyad;Hak Edilen Ücret;Gün;Giriş;Çıkış\n1;12345671000;Ali Er;42.300,25;30;;', 'Brüt ücret'],
  [
    'maaş listesi\nAdı Soyadı;Giriş Tarihi;Çıkış Tarihi;Gün;Brüt Ücret\nAli Er;;;30;22.300,25\nEce Su;;20.10.2026;20;20.000',
    'Brüt ücret',
  ],
  // A trainer's fee of the 11th.
  ['\nAdı Soyadı;Gün;Brüt Ücret\nAli Er;11;42.300,25', 'Ali Er'],
])('“Ekim 2026 %s” is a list of “%s”', (list, name) => {
  // The set must match as a whole: a single entry under another name fails the case. Wages in
  // parts or of two workers come to the same sum, as 40.300,25 + 2.000,00 or 22.300,25 + 20.000.
  // With “Gün” at 11 and no other word of staff, the entry keeps the person's name, since that
  // number may be a day of the month.
  expect(read(`Ekim 2026 ${list}`)).toMatchObject({ cost: 42_300.25, called: new Set([name]) });
});

/**
 * Premiums of 14% and 1% leave 33.030,00 − 4.624,20 − 330,30 = 28.075,50 without any tax. The
 * employer adds 21,75% and 2%: 33.030,00 + 7.184,03 + 660,60 = 40.874,63.
 */
const LEAST_WAGE = '33.030,00;4.624,20;330,30;0,00;0,00;28.075,50;7.184,03;660,60;40.874,63';

// With equal rows the second worker is exactly the sum of all above him, which is also how a total
// looks. The last case has a real total whose only label is “3 kişi”, and that one must not become
// a fourth worker.
test.each([
  ['Sicil No;Adı Soyadı', ['001;Ali Er', '002;Ece Su', '003;Can Al']],
  ['Sicil No', ['001', '002', '003']],
  ['Sicil No;Adı Soyadı', ['001;Ali Er', '002;Ece Su', '003;Can Al', ';3 kişi']],
])('workers with equal wages are no sums of each other: %s, %s', (people, names) => {
  const headings =
    'Brüt Ücret;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net Ücret;SGK İşveren;İşsizlik İşveren;Toplam Maliyet';
  // Three times each amount of `LEAST_WAGE`, in the same order; the two have to be changed
  // together.
  const last = '99.090,00;13.872,60;990,90;0,00;0,00;84.226,50;21.552,09;1.981,80;122.623,89';
  // A name that begins with a semicolon has no number of staff, and marks the row that gets the
  // totals.
  const rows = names.map((name) => `${name};${name.startsWith(';') ? last : LEAST_WAGE}`);
  expect(read([`${people};${headings}`, ...rows].join('\n'))).toMatchObject({ workers: 3, cost: 122_623.89 });
});

/** Of a month's wage of 60.000 one has earned 29 days. */
const WORKERS: readonly Readonly<Record<string, string>>[] = [
  {
    ad: 'Adnan',
    soyad: 'Sert',
    gün: '29',
    aylık: '60.000,00',
    eksik: '2.000,00',
    brüt: '58.000,00',
    sgk: '8.120,00',
    işsizlik: '580,00',
    matrah: '49.300,00',
    gv: '4.244,90',
    dv: '189,52',
    net: '44.865,58',
    sgk2: '12.615,00',
    işsizlik2: '1.160,00',
    ikisi: '22.475,00',
    maliyet: '71.775,00',
  },
  {
    ad: 'Meryem',
    soyad: 'Güneş',
    gün: '30',
    aylık: '44.000,00',
    eksik: '0,00',
    brüt: '44.000,00',
    sgk: '6.160,00',
    işsizlik: '440,00',
    matrah: '37.400,00',
    gv: '1.864,90',
    dv: '83,26',
    net: '35.451,84',
    sgk2: '9.570,00',
    işsizlik2: '880,00',
    ikisi: '17.050,00',
    maliyet: '54.450,00',
  },
];
/**
 * Each part is a heading, “=”, and the keys of a worker whose values fill the column; several keys
 * give one cell, so “ad soyad” becomes “Adnan Sert”. A heading may thus contain neither “=” nor a
 * semicolon.
 */
const NAME = 'Adı Soyadı=ad soyad;Gün=gün';
const KEPT = 'SGK İşçi Payı=sgk;İşsizlik İşçi Payı=işsizlik;Gelir Vergisi=gv;Damga Vergisi=dv;Net Ücret=net';
const SHARES = 'SGK İşveren Payı=sgk2;İşsizlik İşveren Payı=işsizlik2';
/**
 * Has the withheld amounts, the net wage, the employer's shares and the whole cost, so that a case
 * need only vary how the gross wage is called. Cases rename single headings with `replace`, which
 * depends on the exact wording here.
 */
const REST = `${KEPT};${SHARES};Toplam Maliyet=maliyet`;

// The figures stay the same in all cases while words, order and the choice of columns change.
// Where a whole month's wage stands beside the earned one, the earned one counts: 60.000,00 less
// 2.000,00 for a day is 58.000,00, and adding both would count the wage twice.
test.each([
  // What was earned.
  `${NAME};Brüt Ücret Toplamı=brüt;${REST}`,
  `${NAME};Hak Edilen Brüt Ücret=brüt;${REST}`,
  `${NAME};Brüt (TL)=brüt;${REST.replace('Toplam Maliyet', 'İşveren Maliyeti')}`,
  `${NAME};Tahakkuk=brüt;${KEPT};${SHARES}`,
  `${NAME};Tutar=brüt;${REST}`,
  `${NAME};Toplam=brüt;${REST}`,
  // Whose it is.
  `Sigortalı Adı Soyadı=ad soyad;Prim Gün=gün;Eksik Gün=eksik;Hak Edilen Ücret=brüt;GV Matrahı=matrah;${REST}`,
  `Adı=ad;Soyadı=soyad;Gün=gün;Brüt Kazanç Toplamı=brüt;${REST}`,
  `Görevi=soyad;Sigortalı Adı=ad;Sigortalı Soyadı=soyad;Ücret Tutarı=brüt;${REST}`,
  // What was withheld.
  `${NAME};Toplam Brüt=brüt;${REST.replace('Gelir', 'Toplam Gelir').replace('Damga', 'Toplam Damga').replace('Net Ücret', 'Net Tutar')}`,
  `${NAME};Kazanç Tutarı=brüt;SSK Kesintisi=sgk;İşs. Kes.=işsizlik;Vergi Kesintisi=gv;Pul=dv;Eline Geçecek=net;${SHARES};Genel Gider=maliyet`,
  `${NAME};Hak Ediş Bedeli=brüt;Gelir Vergisi=gv;Damga Vergisi=dv;SGK Toplam Prim=ikisi;Net Ödeme=net`,
  `Maliyet=maliyet;Net=net;DV=dv;GV=gv;SGK %14=sgk;İşs. %1=işsizlik;SGK %21,75=sgk2;İşs. %2=işsizlik2;Brüt Hakediş Tutarı=brüt;${NAME}`,
  // A whole month's wage beside what was earned of it.
  `${NAME};Aylık Ücret=aylık;Rapor Kesintisi=eksik;Brüt Kazanç=brüt;${REST}`,
  `${NAME};Aylık Ücret=aylık;Devamsızlık Kesintisi=eksik;Brüt Kazanç=brüt;${REST} gideri`.replace(
    '=maliyet gideri',
    ' gideri=maliyet',
  ),
  `${NAME};Brüt Ücret=aylık;Hak Edilen Ücret=brüt;${REST}`,
  `${NAME};Sözleşme Ücreti=aylık;Eksik Gün Tutarı=eksik;Ücret=brüt;${KEPT};${SHARES}`,
  `${NAME};Brüt Ücret=aylık;Hak Edilen Ücret=brüt;Gelir Vergisi=gv;Net Ücret=net;Toplam Maliyet=maliyet`,
  // No word of a payroll.
  'Ad=ad soyad;Aylık=brüt;Sigorta=sgk;Fon=işsizlik;Vergi=gv;Pul=dv;Kalan=net;Sigorta 2=sgk2;Fon 2=işsizlik2;Genel=maliyet',
])('a payroll’s figures tell its columns, whatever they are called: %s', (headings) => {
  const columns = headings.split(';').map((column) => column.split('='));
  // A key that no worker has gives an empty cell and no error, so a misspelt one shows only in the
  // result.
  const rows = WORKERS.map((worker) =>
    columns
      .map(([, keys = '']) =>
        keys
          .split(' ')
          .map((key) => worker[key])
          .join(' '),
      )
      .join(';'),
  );
  const list = [columns.map(([heading]) => heading).join(';'), ...rows].join('\n');
  // The cost is 71.775,00 + 54.450,00 = 126.225,00, and the tax 4.244,90 + 1.864,90 = 6.109,80.
  // Stamp duty is not in that tax. Both hold even for lists without a column of the whole cost,
  // where the shares have to be added to the wages.
  expect(read(list)).toMatchObject({ workers: 2, cost: 126_225, tax: 6109.8, asked: [] });
});

test('whose surname is a word for time or money is paid, too', () => {
  const people = ['Meryem;Güneş', 'Ali;Ay', 'Ece;Günay', 'Can;Onay'];
  // The index goes into the thousands, so gross wages run from 40.000,00 to 43.000,00 and come to
  // 166.000,00; losing any one worker changes the sum by an amount that tells which.
  const rows = people.map((name, at) => `${name};30;4${at}.000,00;3${at}.000,00`);
  const list = ['Adı;Soyadı;Gün;Brüt Ücret;Net Ücret', ...rows].join('\n');
  expect(read(list)).toMatchObject({ workers: 4, cost: 166_000 });
});

// `withOwnTaxes` drops “Toplam” from the heading, as no other column has the same tax; the stamp
// duty beside it is a different one. The premiums are on 61.000,00 + 4.123,45 = 65.123,45, so the
// wage column alone doesn't explain the net wage or the cost.
test('a total of one tax is the tax, also where overtime beside the wage hides what it is', () => {
  const list =
    'Adı Soyadı;Maaş;Fazla Mesai;Toplam Gelir Vergisi;Damga Vergisi;Net Ücret;Toplam Maliyet\nAli Er;61.000,00;4.123,45;5.455,89;243,59;49.655,46;80.590,27';
  expect(read(list)).toMatchObject({ cost: 80_590.27, tax: 5455.89, asked: [] });
});

// The 671,34 is stamp duty on the severance of 88.450,75, while “GV” is zero. Taking the only tax
// that isn't zero for the income tax would report it as withheld.
test('the stamp duty on severance is no income tax where the month has none', () => {
  const list =
    'Adı Soyadı;Brüt;Kıdem Tazminatı;SGK Primi;İşsizlik İşçi;GV;Damga V.;Net Ödenen;SGK İşveren;İşsizlik İşveren\nVeli Er;33.030,00;88.450,75;4.624,20;330,30;0,00;671,34;115.854,91;7.184,03;660,60';
  expect(read(list)).toMatchObject({ tax: 0 });
});

const SEVERED =
  'Ad Soyad;Gün;Brüt Ücret;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net Ücret;SGK İşveren;İşsizlik İşveren;Kıdem Tazminatı';
/**
 * The net wage leaves the severance out: 20.125,00 − 2.817,50 − 201,25 = 17.106,25. The shares
 * bring the wage's cost to 24.502,19, and with the severance it is 145.252,52, also where a column
 * gives 24.502,19 as the whole cost.
 */
const LEFT = 'Lale Kaya;15;20.125,00;2.817,50;201,25;0,00;0,00;17.106,25;3.974,69;402,50;120.750,33';

// The expected cost follows from each list's own figures. Where a premium is for both sides, the
// worker's part comes off first: 33.030,00 + 10.652,18 − 2.477,25 = 41.204,93 for the pensioner.
// Where reliefs stand beside the shares, they are taken off: 41.250,50 + 8.971,98 + 825,01 −
// 825,01 − 8.146,97 = 42.075,51. A bonus called “Prim” is already within the gross wage and adds
// nothing.
test.each([
  ['severance beside a wage', [SEVERED, LEFT], 145_252.52],
  ['severance beside a whole cost', [`${SEVERED};Toplam Maliyet`, `${LEFT};24.502,19`], 145_252.52],
  [
    'the employer’s shares below headings of their own',
    [
      'Ad Soyad;Gün;Brüt Toplam;Gelir V.;Damga V.;Ödenecek Tutar',
      'Ece Su;30;33.030,00;0,00;0,00;28.075,50',
      'BORDRO İCMALİ',
      'Brüt Ücretler;SGK İşveren Hissesi;İşsizlik İşveren;Toplam İşveren Maliyeti',
      '33.030,00;7.184,03;660,60;40.874,63',
    ],
    40_874.63,
  ],
  [
    'severance in a sum with the wage and the leave that was paid',
    [
      'Ad Soyad;Brüt Ücret;Yıllık İzin Ücreti;Kıdem Tazminatı;Toplam Brüt;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net Ücret;SGK İşveren;İşsizlik İşveren',
      'Can Er;22.020,00;15.414,00;99.090,00;136.524,00;5.240,76;374,34;561,51;785,52;129.561,87;8.141,90;748,68',
    ],
    145_414.58,
  ],
  [
    'premiums of which the state pays one worker’s',
    [
      'Ad Soyad;Brüt Ücret;Net Ücret;Gelir Vergisi;Damga V.;Ödenecek SGK',
      'Nuri Taş;52.000,50;38.827,76;5.228,68;143,98;19.110,19',
      'Lale Kaya;40.250,00;31.993,70;2.164,00;54,80;6.842,50',
    ],
    104_365.61,
  ],
  [
    'a rate that is new this year, and what the state pays of it',
    [
      'Adı Soyadı;Brüt Ücret;Net Ücret;SGK İşveren Hissesi;İşsizlik İşveren Hissesi;Teşvik Tutarı',
      'Murat Koç;47.500,25;37.779,12;10.806,31;950,01;475,00',
    ],
    58_781.57,
  ],
  [
    'a premium for unemployment that is as much as two reliefs leave',
    [
      'Ad Soyad;Brüt Ücret;Net;SGK İşveren;İşsizlik İşveren;5510;6111',
      'Veli Er;41.250,50;33.603,05;8.971,98;825,01;825,01;8.146,97',
    ],
    42_075.51,
  ],
  [
    'meals beside a wage, in the whole cost',
    [
      'Ad Soyad;Brüt Ücret;Yemek Yardımı;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net;Toplam Maliyet',
      'Ali Can;33.030,00;5.720,00;4.624,20;330,30;0,00;0,00;33.795,50;45.934,03',
    ],
    45_934.03,
  ],
  [
    'meals in a total beside the employer’s shares',
    [
      'Ad Soyad;Brüt Ücret;Yemek Yardımı;Toplam Kazanç;Net;SGK İşveren;İşsizlik İşveren;Teşvik',
      'Ali Can;33.030,00;5.720,00;38.750,00;33.795,50;7.184,03;660,60;660,60',
    ],
    45_934.03,
  ],
  [
    'severance behind a group of columns',
    [
      ';;İşçi Kesintileri;;;;;İşveren Payları;',
      'Ad Soyad;Brüt Ücret;SGK;İşsizlik;Damga Vergisi;Net;Kıdem;SGK;İşsizlik',
      'Naz Ay;33.030,00;4.624,20;330,30;0,00;28.075,50;96.052,78;7.184,03;660,60',
    ],
    136_927.41,
  ],
  [
    'an apprentice’s wage',
    [
      'Ad Soyad;Toplam Kazanç;Gelir Vergisi;Damga Vergisi;Net;SGK İşveren;İşsizlik İşveren;Teşvik',
      'Ali Can;40.000,00;888,68;52,90;33.058,42;8.700,00;800,00;800,00',
      'Efe Kaya;9.909,00;0,00;0,00;9.909,00;0,00;0,00;0,00',
    ],
    58_609,
  ],
  [
    'an apprentice alone, and his advance',
    ['Adı Soyadı;Hakediş;Avans;Net Maaş', 'Efe Kaya;9.909,00;2.000,00;7.909,00'],
    9909,
  ],
  [
    'the least wage beside an advance that another worker got',
    [
      'Ad Soyad;Brüt Ücret;Gelir Vergisi;Ele Geçen;Avans;Kalan',
      'Can Ok;47.030,00;2.380,00;37.489,24;2.000,00;35.489,24',
      'Ece Su;33.030,00;0,00;28.075,50;0,00;28.075,50',
    ],
    80_060,
  ],
  [
    'what stands below net wages alone',
    [
      'Ad Soyad;Net Maaş',
      'Ali Can;33.058,42',
      'Veli Er;28.075,50',
      'Toplam Net;61.133,92',
      'Toplam Maliyet;88.914,03',
    ],
    88_914.03,
  ],
  [
    'a net wage that the bank’s list below has once more',
    [
      'Ad Soyad;Toplam Brüt;Net',
      'Ali Er;61.030,00;43.271,69',
      '',
      'BANKA ÖDEME LİSTESİ',
      'Ad Soyad;Banka;Tutar',
      'Ali Er;Kuzey;43.271,69',
    ],
    61_030,
  ],
  [
    'meals beside a sum of all that was kept back',
    [
      'Ad Soyad;Brüt;Yemek Bedeli;Kesinti;Net;İşveren Payı',
      'Lale Kaya;70.411,75;6.600,00;21.389,89;55.621,86;13.202,21',
    ],
    90_213.96,
  ],
  [
    'a bonus called “Prim” that no premium is',
    [
      'Ad Soyad;Ücret;F.Mesai;Prim;Brüt Ücret;Gelir Vergisi;Net Maaş;İşveren Payı',
      'Nuri Taş;88.030,00;1.627,19;0,00;89.657,19;14.961,22;60.817,59;19.500,44',
      'Lale Kaya;3.303,00;3.166,31;9.000,00;15.469,31;0,00;15.469,31;0,00',
    ],
    124_626.94,
  ],
  [
    'what an only pensioner’s employer pays with him',
    [
      'Ad Soyad;Brüt Ücret;SGK İşçi;Hesaplanan GV;GV İstisnası;DV;DV İstisnası;Net Ücret;SGK Toplamı',
      'Lale Kaya;33.030,00;2.477,25;6.110,55;5.615,10;250,70;250,70;30.057,30;10.652,18',
    ],
    41_204.93,
  ],
  [
    'overtime within a gross wage',
    [
      'Ad Soyad;Aylık Ücret;Ek Ödeme;Brüt Ücret;GV;DV;Net',
      'Ali Can;37.000,00;3.000,00;40.000,00;888,68;52,90;33.058,42',
      'Toplam Maliyet;48.700,00',
    ],
    48_700,
  ],
  [
    'a second branch’s wage that isn’t the month’s',
    [
      'Ad Soyad;Maaş;Brüt Ücret Toplamı;Kesinti;Net Ücret;SGK İşveren Toplam',
      'Naz Ay;89.242,72;89.242,72;28.679,16;60.563,56;19.410,29',
      '',
      'Moda Şubesi',
      'Ad Soyad;Maaş;Brüt Ücret Toplamı;Kesinti;Net Ücret;SGK İşveren Toplam',
      'Merve Işık;38.431,26;34.588,13;5.464,92;29.123,21;7.522,92',
    ],
    150_764.06,
  ],
])('%s is a cost once', (_, list, cost) => {
  expect(read(list.join('\n'))).toMatchObject({ cost, asked: [] });
});

// Each slip is a sheet of its own, and each costs 33.030,00 + 7.184,03 = 40.214,03. Equal amounts
// mustn't make the second a copy of the first: only the names differ.
test('slips on a sheet for each worker are one payroll, though two earn the same', () => {
  const slipOf = (name: string) =>
    `Adı Soyadı;${name}\nAçıklama;Tutar\nBrüt Ücret;33.030,00\nSGK İşçi Payı;4.624,20\nGelir Vergisi;0,00\nNet Ücret;28.075,50\nToplam Maliyet;40.214,03`;
  expect(read(slipOf('Ali Er'), slipOf('Ece Su'))).toMatchObject({ workers: 2, cost: 80_428.06, asked: [] });
});

test.each([
  [
    'Brüt;Kesintiler;Net',
    '45.000;8.407,25;36.592,75',
    '\nSGK İşveren Payı;9.787,50\nToplam Maliyet;54.787,50',
    54_787.5,
  ],
  ['Brüt;Fazla Mesai;Toplam Brüt;Net', '40.000;5.000;45.000;36.592,75', '', 45_000],
])(
  'a list without a title is a payroll where only an employer writes so: %s',
  (headings, wage, foot, cost) => {
    // The text begins with “Ekim”, so no title with “Bordro” is added, and proof must come from
    // the employer's share in the foot or from overtime among the headings. The second list tells
    // nothing of shares, so its cost stays at the gross 45.000.
    expect(read(`Ekim 2026\nAd Soyad;${headings}\nAyşe Tan;${wage}${foot}`)).toMatchObject({
      cost,
      asked: [],
    });
  },
);

/**
 * Two workers with the same wage and a total, so a row below that repeats a name or an amount
 * could be taken for a third worker.
 */
const OF_TWO = `Ad Soyad;Brüt Ücret;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net
Ali Can;40.000,00;5.600,00;400,00;888,68;52,90;33.058,42
Can Er;40.000,00;5.600,00;400,00;888,68;52,90;33.058,42
TOPLAM;80.000,00;11.200,00;800,00;1.777,36;105,80;66.116,84`;
/**
 * These are 21,75% and 2% of both gross wages: with them 80.000,00 becomes 99.000,00, from which a
 * relief of 1.600,00 leaves 97.400,00.
 */
const PAID_BY_EMPLOYER = 'SGK İşveren Payı;17.400,00\nİşsizlik İşveren Payı;1.600,00';
const COST_AND_LIST = 'Toplam maliyet;97.400,00\n\nBANKA ÖDEME LİSTESİ\nAd Soyad;IBAN;Tutar\n';

test.each([
  [`${PAID_BY_EMPLOYER}\n5510 Teşviki;-1.600,00`, 97_400],
  [`${PAID_BY_EMPLOYER}\nHazine Payı;1.600,00`, 97_400],
  [`${PAID_BY_EMPLOYER}\nTeşvik;1.600,00\nAsgari Ücret Desteği;2.539,80\nÖdenecek SGK;26.860,20`, 94_860.2],
  ['SGK işveren payı (5510 indirimli);15.800,00\nİşsizlik işveren payı;1.600,00', 97_400],
  [`${COST_AND_LIST}Ali Can;TR12;33.058,42\nCan Er;TR07;33.058,42\nToplam;;66.116,84`, 97_400],
  ['Toplam maliyet;97.400,00\n\nFazla mesai dökümü\nAli Can;12 saat;3.200,00', 97_400],
  ['Toplam maliyet;97.400,00\n\nBankaya:\nAli Can;33.058,42\nCan Er;33.058,42', 97_400],
])('below a payroll stand neither further workers nor costs that the state pays: %s', (foot, cost) => {
  // A relief lowers the cost whether it is written with a minus or without. Two of them give
  // 99.000,00 − 1.600,00 − 2.539,80 = 94.860,20, and “Ödenecek SGK” adds nothing, being the
  // premiums of both sides after those reliefs. Shares named as already lowered, 15.800,00, are
  // not lowered again.
  expect(read(`${OF_TWO}\n${foot}`)).toMatchObject({ workers: 2, cost, asked: [] });
});

const DEDUCTED = 'SGK İşçi;İşsizlik İşçi;Gelir V.;Damga V.;Net';
/**
 * In the order of `DEDUCTED`: 40.000,00 less the first four amounts is the last, 33.058,42. Any
 * wage put before it must therefore come to 40.000,00.
 */
const LEFT_OF_40000 = '5.600,00;400,00;888,68;52,90;33.058,42';

// The parts are 37.000 + 3.000 or 36.000 + 3.000 + 1.000, and the employer's 8.700 makes 48.700.
// In the other cases a date, a row of column numbers or “Yıl;2026;Ay;10” stands near the headings
// and must be neither headings nor a worker.
test.each([
  [`Ad Soyad;Normal Ücret;Fazla Mesai;${DEDUCTED};Maliyet`, `37.000,00;3.000,00;${LEFT_OF_40000};48.700,00`],
  [
    `Ad Soyad;Aylık Ücret;Mesai;Prim;${DEDUCTED};SGK İşveren;İşsizlik İşveren;Teşvik`,
    `36.000,00;3.000,00;1.000,00;${LEFT_OF_40000};8.700,00;800,00;800,00`,
  ],
  [`Rapor Tarihi;03.11.2026\nAd Soyad;Brüt;${DEDUCTED};Maliyet`, `40.000,00;${LEFT_OF_40000};48.700,00`],
  [`Ad Soyad;Brüt;${DEDUCTED};Maliyet\n1;2;3;4;5;6;7;8`, `40.000,00;${LEFT_OF_40000};48.700,00`],
  [`Yıl;2026;Ay;10\nAd Soyad;Brüt;${DEDUCTED};Maliyet`, `40.000,00;${LEFT_OF_40000};48.700,00`],
])('a wage in parts is their sum, and a title in two cells no heading: %s', (headings, wage) => {
  expect(read(`Ekim 2026 Bordro\n${headings}\nAli Can;${wage}`)).toMatchObject({ cost: 48_700, asked: [] });
});

/**
 * A slip with two pairs of label and amount in a row; what `beside` gives is the worker's line, in
 * which a number of days or a job may stand next to the name.
 */
const slipBeside = (beside: string) =>
  `ÜCRET PUSULASI\n${beside}\nBrüt Ücret;40.000,00;SGK İşçi;5.600,00\n;;İşsizlik İşçi;400,00\n;;Gelir Vergisi;888,68\n;;Damga Vergisi;52,90\nNet Ödenen;33.058,42\nToplam Maliyet;48.700,00`;
/**
 * The second row must have no letters and at least three amounts, or `withRowsPaired` doesn't take
 * the two for one worker. An empty `number` still leaves four amounts.
 */
const ofTwoRows = (name: string, number: string) =>
  `${name};40.000,00;5.600,00;888,68;33.058,42\n${number};8.700,00;400,00;52,90;48.700,00`;
const TWO_HEADINGS = 'Ad Soyad;Brüt;SGK İşçi;GV;Net\nTC No;İşveren SGK;İşsizlik İşçi;DV;Maliyet';

test.each([
  [slipBeside('Adı Soyadı;Ali Can;Gün;30'), 1],
  [slipBeside('Adı Soyadı;Ali Can;Görevi;Usta'), 1],
  [`${slipBeside('Sicil No;12;Adı Soyadı;Ali Can')}\n${slipBeside('Sicil No;13;Adı Soyadı;Can Er')}`, 2],
  [`${TWO_HEADINGS}\n${ofTwoRows('Ali Can', '12345678901')}\n${ofTwoRows('Can Er', '12345678902')}`, 2],
  [`${TWO_HEADINGS}\n${ofTwoRows('Ali Can', '')}\n${ofTwoRows('TOPLAM', '')}`, 1],
])('what stands beside or below a worker’s name is his: %s', (list, workers) => {
  // The pair called “TOPLAM” is shaped like a worker's and repeats his amounts, so counting it
  // would give two workers and twice the cost.
  expect(read(`Ekim 2026\n${list}`)).toMatchObject({ workers, cost: 48_700 * workers, asked: [] });
});

test.each([
  ['Bankadan;Elden;SGK', '28.075,50;2.000,00;12.138,53', 42_214.03],
  ['Brüt;Eline geçen;Prim;Vergi', '40.000,00;33.058,42;14.700,00;941,58', 48_700],
  ['Eline Geçen;Sigorta;Vergi', '33.058,42;14.700,00;941,58', 48_700],
  ['Haftalık;Sigorta;Vergi;Toplam', '33.058,42;14.700,00;941,58;48.700,00', 48_700],
])('a list written by hand tells a worker’s cost by its premium: %s', (headings, wage, cost) => {
  // The premium of both sides is 36,75% of the gross wage: 14.700,00 of 40.000,00. Net wage,
  // premium and tax then make the cost, 33.058,42 + 14.700,00 + 941,58 = 48.700,00. In the first
  // list the premium fits the 28.075,50 from the bank, and the 2.000,00 in cash is a cost on top.
  expect(read(`Ekim 2026\nİsim;${headings}\nAli Can;${wage}`)).toMatchObject({ cost, asked: [] });
});

// The columns of the second worker: whom only one of them stands for proves little.
test.each([
  ['Personel;Maaş;Verilen;Kalan', 'Ali;28000;5000;23000', 'Ece;32000;5000;27000', 60_000],
  ['Usta;Maaş;Çektiği', 'Ali;28000;5000', 'Ece;32000;0', 60_000],
  ['İşçi;Alacağı;Ödenen;Bakiye', 'Ali;28000;20000;8000', 'Ece;32000;20000;12000', 60_000],
  ['Garson;Maaş;Yatan;Elden', 'Ali;33000;28000;5000', 'Ece;37000;32000;5000', 70_000],
  ['Kalfa;Devir;Maaş;Verdim;Kaldı', 'Ali;2000;28000;5000;25000', 'Ece;0;32000;9000;23000', 60_000],
  ['Eleman;Aylık;Mesai;Avans;Kalan', 'Ali;28000;2000;5000;25000', 'Ece;32000;0;0;32000', 62_000],
  ['Ad;1. hafta;2. hafta;Toplam;SGK', 'Ali;14000;14075,5;28075,5;12138,53', '', 40_214.03],
  // An apprentice, for whom nobody pays premiums.
  ['İsim;Maaş;SGK', 'Ali;28075,5;12138,53', 'Efe;8500;0', 48_714.03],
  ['İsim;Net maaş;SGK;Vergi;Toplam', 'Ali;28075,5;12138,53;0;40214,03', 'Efe;8500;0;0;8500', 48_714.03],
  ['Ad;Net;Sigorta;Muhtasar', 'Ali;32343,51;14332,5;806,49', '', 47_482.5],
  ['İsim;Gün;Yevmiye;Tutar;SGK', 'Ali;29;968,12;28075,5;12138,53', '', 40_214.03],
  [
    'Personel;Saat;Ücreti;Mesai;Mesai ücreti;Toplam',
    'Ali;180;150;10;225;29250',
    'Ece;160;175;0;0;28000',
    57_250,
  ],
  ['Personel;Maaş;Gelmediği gün;Kesinti;Ödenecek', 'Ali;30000;2;2000;28000', 'Ece;32000;0;0;32000', 60_000],
  ['Personel;Maaş;Ceza;Verilen;Kalan', 'Ali;28000;1000;5000;22000', 'Ece;32000;0;0;32000', 59_000],
  // The premium is that of 28 days.
  ['Usta;Maaş;Kesinti;Ödenecek;SGK', 'Ali;28075,5;1871,7;26203,8;11329,29', '', 37_533.09],
])('what a worker has earned is a cost, and not how he was paid: %s', (...[headings, ali, ece, cost]) => {
  // Advances, what is left to pay and what was carried over are no costs, but a fine or days away
  // lower the wage: 28.000 − 1.000 + 32.000 = 59.000. Hours count by their rate, 180 × 150 + 10 ×
  // 225 = 29.250. An empty second worker only adds an empty last row.
  expect(read(`Ekim 2026\n${headings}\n${ali}\n${ece}`)).toMatchObject({ cost, asked: [] });
});

test('what no word and no sum tells of a worker’s column is asked about', () => {
  // 5000 + 23000 = 28000 explains three of the columns; 900 fits none of them, so it is asked
  // about and kept out of the cost.
  const list = 'Ekim 2026\nPersonel;Maaş;Verilen;Kalan;Kredi\nAli;28000;5000;23000;900';
  expect(read(list)).toMatchObject({ cost: 28_000, asked: [expect.stringContaining('Kredi')] });
});

test.each([
  'Brüt Ücret;40.000\nNet Ücret;33.058,42\nİşveren Maliyeti;48.700',
  'Brüt Ücret;40.000\nToplam Maliyet;48.700',
  'Net Ücret;33.058,42\nToplam Maliyet;48.700',
])('a summary that tells the same wages more than once has one cost: %s', (rows) => {
  // `withCostAlone` keeps the row of the cost and empties the others, provided the cost exceeds
  // the wages by no more than an employer's shares can be. Adding the rows of the first case would
  // give 121.758,42 instead.
  expect(read(`Ekim 2026 Bordro İcmali\nAçıklama;Tutar\n${rows}`)).toMatchObject({ cost: 48_700, asked: [] });
});

test.each(['Usta;Maaş;Sigorta', 'Kalfa;Aylık Maaş;Sigorta Primi'])(
  'a workshop’s list is a payroll: %s',
  (headings) => {
    // No title and no preparation helps here, so the headings and figures must do. 28.075,50 +
    // 12.138,53 is just what a gross wage of 33.030,00 costs; in the second row 941,58 of tax
    // isn't told, and the list must still pass.
    const rows = [headings, 'Ali Can;28.075,50;12.138,53', 'Veli Er;33.058,42;14.700,00'];
    expect(isPayroll(rows.map((row) => row.split(';')))).toBe(true);
  },
);
