/*
 * Feeds small spreadsheets to readStaffList and checks who is read as an employee, with which
 * gross, extra payments, days, tax base and traits, and what the user is told. Amounts go in as
 * lira and come out in kuruş, written here as 60_000_00. Many lists have no clear headings, so the
 * cases pin down which sums must settle the question: days times wage, premiums, tax or net pay.
 * Where these need a real payroll, a test hands in a function that computes one for the rows read.
 * A wrong reading pays somebody wrongly, so the warnings are checked as strictly as the rows, and
 * often they must be empty.
 */
import { expect, test } from 'vitest';
import type { StaffRow } from '../../contracts/bordro/inputs.ts';
import { minorToLira } from '../../money/minor.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import type { Row, SheetData } from '../../sheets/sheet.ts';
import type { CompanyType } from '../../sirket/companies/company-types.ts';
import { calculateBulkPayroll } from './bulk.ts';
import { withPlainDays } from './liste/sheet/attendance.ts';
import { readStaffList } from './staff-list.ts';

/**
 * Passes neither a payroll nor discounts nor a company type, so these cases show what the sheets
 * tell by themselves. January is the default because its tax base starts from zero.
 */
const readSheets = (sheets: SheetData[], period = '2026-01') => readStaffList(sheets, period);
/** What the payroll of a month makes of the list's people. */
const payrollOf = (month: string) => (staff: readonly StaffRow[]) =>
  calculateBulkPayroll(
    DEFAULT_LEGAL_PARAMETERS,
    month,
    staff.map((row) => ({
      ...row,
      gross: minorToLira(row.grossMinor),
      extraPayments: minorToLira(row.extraPaymentsMinor),
      cumulativeBase: minorToLira(row.cumulativeBaseMinor),
    })),
  ).rows.map(({ result }) => result);
/**
 * The usual case of one sheet with a neutral name, which names neither a month nor a company.
 * Without a period the default of readSheets applies.
 */
const read = (rows: Row[], period?: string) => readSheets([{ name: 'Liste', rows }], period);

// The title in the first row is no heading, and the blank fifth row still counts in the numbering,
// so Cem is named as row 6, where the user finds him. The number 2.345 is an amount of lira and
// rounds to 235 kuruş, while the text “50.000,25” is read in Turkish notation.
test('a list is found below its titles; a row with an unreadable cell is named and left out', () => {
  const rows = [
    ['Ada Ticaret personel listesi'],
    ['ADI SOYADI', 'Brüt Ücret (TL)', 'Kümülatif matrah', 'Gün', 'Hazine', 'SGDP', 'Şube'],
    ['Ayşe', '50.000,25', 2.345, 15, 'İMALAT', 'Evet', 'Merkez'],
    ['Bora', 41000, '', '', 'Hayır'],
    [],
    ['Cem', 41000, 'yok sayılır'],
    ['Deniz', -5],
    ['Ece', 41000, null, 2.5],
    ['Genel Toplam', 132000],
  ];
  // Four rows are skipped: Cem, Deniz and Ece for a cell that can't be read, and the total. The
  // blank row isn't counted. The sheet “Kapak” has a heading “Brüt” but nobody below it and is
  // passed over silently.
  expect(
    readSheets(
      [
        { name: 'Kapak', rows: [['Brüt']] },
        { name: 'Liste', rows },
      ],
      '2026-03',
    ),
  ).toMatchObject({
    rows: [
      {
        name: 'Ayşe',
        grossMinor: 5_000_025,
        cumulativeBaseMinor: 235,
        days: 15,
        treasuryDiscount: 'imalat',
        sgdp: true,
      },
      { name: 'Bora', cumulativeBaseMinor: null, days: null, treasuryDiscount: 'yok', sgdp: false },
    ],
    skippedRows: 4,
    warnings: [
      '6. satır (Cem) atlandı: kümülatif matrah okunamadı (“yok sayılır”).',
      expect.stringContaining('(Deniz) atlandı: brüt ücret okunamadı'),
      expect.stringContaining('(Ece) atlandı: prim günü'),
      expect.stringContaining('toplam satırı'),
      expect.stringContaining('o günlerde hak edilen brüt'),
      expect.stringContaining('önceki ayların matrahı'),
      'Şu sütunlar okunmadı: Şube.',
    ],
  });
  // A net column alone gives no gross, so the answer is null and not a list of wrong wages.
  expect(read([['Ad', 'Net']])).toBeNull();
  // Here a basic gross stands beside a meal that is gross as well, and nothing tells what the
  // month's gross is. The list is refused rather than read as 60,000 or 63,000.
  const meals = [
    ['Ad', 'Temel Brüt Ücret', 'Yemek Brüt'],
    ['Ada', 60_000, 3_000],
  ];
  expect(read(meals)).toBeNull();
});

// If the 1,234.50 were already in Bora's 50,000, his wage without it would be 48,765.50, which
// nobody agrees on. The round sums show that the bonus comes on top, so no question is left.
test('what a list shows is not asked: a bonus in an agreed wage would leave no round one', () => {
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'İkramiye'],
    ['Ayşe Ak', 60_000, 5_000],
    ['Bora Er', 50_000, 1_234.5],
  ];
  // The whole list of warnings must be empty, which also means that each column was read.
  expect(read(rows)?.warnings).toEqual([]);
});

// The table's gross of 80,000 holds 20,000 of extra payments, which belong to the old month, so
// 60,000 go on as the wage. Its base of 61,000 fits: 85 % of 80,000 less the disability discount
// of 7,000.
test('our own table of a month is the next one’s list, without what was paid or worked in that month alone', () => {
  const rows = [
    'Personel;Durum;Brüt toplam;Engellilik indirimi;Kümülatif matrah (ay sonu);Ek ödemeler;Prim günü;Hazine indirimi;Engellilik derecesi;SGDP'.split(
      ';',
    ),
    ['Ayşe', 'Hesaplandı', 80_000, 7_000, 61_000, 20_000, 30, 'İndirim yok', 2, 'Hayır'],
    ['Bora', 'Hesaplandı', 30_000, 0, 27_750, null, 10, 'İmalat', 0, 'Evet'],
  ];
  // Bora's ten days are kept, as they can't be told from a lasting arrangement, and he is named so
  // that the user enters this month's. The extra payments become null, not 0, because they were
  // not taken over at all.
  expect(read(rows, '2026-02')).toMatchObject({
    rows: [
      { grossMinor: 6_000_000, extraPaymentsMinor: null, treasuryDiscount: 'yok', disabilityDegree: 2 },
      { days: 10, extraPaymentsMinor: null, treasuryDiscount: 'imalat', sgdp: true },
    ],
    warnings: [
      expect.stringContaining('ek ödemeleri alınmadı'),
      expect.stringMatching(/^Bora: .*Bu ayınkileri yazın/),
      expect.stringContaining('okunmadı'),
    ],
  });
});

// Eight rows hold the same four people for two months. For February the January ones are left out,
// and one warning covers them: the first three are named with their rows and the fourth is
// counted.
test('rows that are left out for one reason are named together', () => {
  const rows = ['Ocak', 'Şubat'].flatMap((month) =>
    ['Ada', 'Bora', 'Can', 'Ece'].map((name) => [month, name, 60_000]),
  );
  expect(read([['Ay', 'Ad', 'Brüt'], ...rows], '2026-02')).toMatchObject({
    skippedRows: 4,
    warnings: [expect.stringMatching(/^2\. satır \(Ada\), .* ve 1 diğeri atlandı: satır Ocak ayına ait\.$/)],
  });
});

// Ali's original row of 40,000 is cancelled by a row of the same amount, and the additional one of
// 45,000 takes its place. Veli's additional row has no days and no wage, only a bonus, and joins
// his original one.
test('what a corrected premium return takes back is nobody’s wage', () => {
  const rows = [
    ['Belge Mahiyeti', 'Adı Soyadı', 'Gün', 'Hak Edilen Ücret', 'İkramiye'],
    ['ASIL', 'Ali Kaya', 30, 40000, 0],
    ['ASIL', 'Veli Demir', 30, 52500, 0],
    ['İPTAL', 'Ali Kaya', 30, 40000, 0],
    ['EK', 'Ali Kaya', 30, 45000, 0],
    ['EK', 'Veli Demir', 0, 0, 7500],
    ['TOPLAM', '', 120, 137500, 7500],
  ];
  // Veli comes first because Ali's surviving row stands further down. Reading the cancelled row as
  // a wage would pay Ali 80,000 or more. The warning names him, since his row was replaced and not
  // just read.
  expect(read(rows)).toMatchObject({
    rows: [
      { name: 'Veli Demir', grossMinor: 52_500_00, extraPaymentsMinor: 7_500_00 },
      { name: 'Ali Kaya', grossMinor: 45_000_00 },
    ],
    warnings: expect.arrayContaining([expect.stringContaining('Ali Kaya: listede iptal edilen')]),
  });
});

test.each([
  [30, ['Notlar hesaba katılmadı (Can Ak: Durum: Ücretsiz izinde); ücreti değiştiriyorlarsa düzeltin.']],
  [20, []],
])(
  'who has %i days of pay beside a leave without any is named where that is the whole month',
  (days, told) => {
    // Thirty days of pay and “unpaid leave” contradict each other, so Can is named. With 20 days
    // the leave explains the ten that are missing, and there is nothing to ask.
    const rows = [
      ['Ad Soyad', 'Gün', 'Brüt Ücret', 'Durum'],
      ['Ada Er', 30, 60_000, ''],
      ['Can Ak', days, 45_000, 'Ücretsiz izinde'],
    ];
    // Only the warning about remarks is compared; others may appear without failing the case.
    expect(read(rows)?.warnings.filter((text) => text.includes('Notlar'))).toEqual(told);
  },
);

// Each list holds sums that answer the question it raises. In the first, 90,000 for 29 days make
// 87,000, so the last column is what was earned. In the second, 42,356.63 and the advance of 5,000
// give 47,356.63, the net of 60,000. In the third, 45,000 bear 1,526.17 of tax and 90.85 of stamp
// duty like a full month's gross, though 15 days stand beside them.
test.each<[string, Row[]]>([
  [
    'an agreed wage beside what was earned of it',
    [
      ['Temel Ücret', 'Gün', 'Fazla Mesai', 'Brüt Ücret'],
      [60_000, 30, 3_000, 63_000],
      [90_000, 29, 0, 87_000],
    ],
  ],
  [
    'an advance on the net pay',
    [
      ['Brüt Ücret', 'Maaş Avansı', 'Ödenecek Tutar'],
      [60_000, 5_000, 42_356.63],
    ],
  ],
  [
    'taxes of somebody’s days',
    [
      ['Gün', 'Brüt Ücret', 'Gelir Vergisi', 'Damga Vergisi', 'Net'],
      [30, 60_000, 3_438.67, 204.7, 47_356.63],
      [15, 45_000, 1_526.17, 90.85, 36_632.98],
    ],
  ],
  [
    'the wage under two names',
    [
      ['Brüt Ücret', 'Gün', 'Aylık Kazanç'],
      [62_000, 30, 62_000],
      [57_000, 30, 57_000],
    ],
  ],
  [
    'bonuses beside wages of which one is in kuruş',
    [
      ['Brüt Maaş', 'İkramiye'],
      [33_030, 1_500],
      [60_299.91, 3_000],
    ],
  ],
])('a list leaves nothing to ask that shows %s', (_what, [headings = [], ...amounts]) => {
  // Adds a name to each row of amounts, so that the cases list only the columns that matter. The
  // letters stop at C, enough for the two rows a case has.
  const rows = [['Ad Soyad', ...headings], ...amounts.map((row, at) => [`Kişi ${'ABC'[at]}`, ...row])];
  // The payroll is needed here: without it a net or a tax in the list could not be held against a
  // computed one.
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollOf('2026-01'));
  // Columns that were merely not read may be named; any other warning would be a question to the
  // user.
  expect(list?.warnings.filter((text) => !text.includes('okunmadı'))).toEqual([]);
});

// Twelve hours at one and a half times 62,000 / 225 are 4,960, so the hours and the pay are one
// thing. The totals hold it too: 62,000 + 4,960 + 2,600 = 69,560, and for Can 57,000 × 20 / 30 +
// 1,500 = 39,500.
test('hours of overtime beside their pay are no wage left out', () => {
  const rows = [
    ['Ad Soyad', 'Ücret', 'Gün', 'F. Mesai Saat', 'F.Mesai', 'Ulaşım', 'Toplam'],
    ['Ada Er', 62_000, 30, 12, 4_960, 2_600, 69_560],
    ['Can Ak', 57_000, 20, 0, 0, 1_500, 39_500],
  ];
  // The warning sought is the one for pay that was not added. The hours column must not raise it.
  expect(read(rows)?.warnings.filter((text) => text.includes('eklenmedi'))).toEqual([]);
});

// The two payments look alike, 47,356.63 and 47,181.63. Only with the levy of 4,000 added back
// does Can's net come to 51,181.63, which is that of 60,000 at the lower premium of 7.5 %.
test('a pensioner is known by what is left of his pay beside a levy of “Nafaka/İcra”', () => {
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Nafaka/İcra', 'Banka Ödemesi'],
    ['Ada Er', 60_000, 0, 47_356.63],
    ['Can Ak', 60_000, 4_000, 47_181.63],
  ];
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollOf('2026-01'));
  expect(list?.rows).toMatchObject([{ sgdp: false }, { sgdp: true }]);
});

// 8,400 and 600 are 14 % and 1 % of 60,000, and 6,300 and 450 the same shares of 45,000. They
// confirm the gross, so nothing is asked; the columns are only named as ones whose values aren't
// taken over.
test('the premium for unemployment is known under a short heading', () => {
  const rows = [
    ['Ad Soyad', 'Brüt Gelir', 'SGK Primi', 'İşsiz. Sig. İşçi Payı'],
    ['Ada Er', 60_000, 8_400, 600],
    ['Can Ak', 45_000, 6_300, 450],
  ];
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollOf('2026-01'));
  expect(list?.warnings).toEqual(['Şu sütunlar okunmadı: SGK Primi, İşsiz. Sig. İşçi Payı.']);
});

// One missed day of 31 still leaves 30 premium days, so the days column can't show it. The total
// does: 33,929 − 2,000 = 31,929, which is 33,030 less one day of 1,101. Ada's total of 63,000 is
// her full wage with the overtime.
test('a total of whoever missed a day of 31, which all 30 premium days don’t show, holds the overtime', () => {
  const rows = [
    ['Ad Soyad', 'Ücret', 'Gün', 'Mesai', 'Toplam Brüt Ücret'],
    ['Ada Er', 60_000, 30, 3_000, 63_000],
    ['Can Ak', 33_030, 30, 2_000, 33_929],
  ];
  const list = readStaffList([{ name: 'Liste', rows }], '2026-12', [], payrollOf('2026-12'));
  // The wage is lowered to what was earned, and the overtime stays apart from it. Taking the
  // agreed 33,030 would pay the missed day.
  expect(list?.rows).toMatchObject([
    { grossMinor: 60_000_00, extraPaymentsMinor: 3_000_00 },
    { grossMinor: 31_929_00, extraPaymentsMinor: 2_000_00 },
  ]);
});

// Single cells can be a department, a workplace or a person whose wage was forgotten. “Yeni Gelen”
// is reported because a real employee may be lost there, while “ÜRETİM” and “Merkez Şube” are
// passed over.
test('a department’s name and the signatures are nobody whose wage is missing, a newcomer is', () => {
  const rows = [
    ['Ad Soyad', 'Görevi', 'Baz Ücret'],
    ['ÜRETİM'],
    ['Ada Er', 'Usta', 60_000],
    ['Yeni Gelen'],
    ['Merkez Şube'],
    ['Can Ak', 'Şoför', 45_000],
    ['Toplam', '', 105_000],
    [],
    ['Düzenleyen', '', 'Onaylayan'],
    ['Ece Su', '', 'Bora Taş'],
  ];
  // The total of 105,000 ends the list, so the names under “Düzenleyen” and “Onaylayan” are not
  // read as staff. The warnings are compared in full: a signature named as a missing wage would
  // fail the case.
  expect(read(rows)).toMatchObject({
    rows: [{ name: 'Ada Er' }, { name: 'Can Ak' }],
    warnings: [
      '4. satır (Yeni Gelen) atlandı: brüt ücret yazılı değil.',
      '7. satır (Toplam) atlandı: toplam satırı.',
      'Şu sütunlar okunmadı: Görevi.',
    ],
  });
});

// The remark holds a number and a word for work, much like one about a second employer, which
// would take away the minimum wage exemption. Two working days of leave must not do that.
test('a day of leave is no further employer', () => {
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Not'],
    ['Ada Er', 60_000, '2 iş günü izin'],
  ];
  expect(read(rows)?.warnings).toEqual(['Şu sütunlar okunmadı: Not.']);
});

test.each([
  ['SGK muafiyet belgesi var', /atlandı: bu sigortalılığın primleri burada hesaplanmaz/],
  ['Asıl işyeri başka şirket', /^Notlar hesaba katılmadı \(Ada Er: Asıl işyeri/],
])('a remark that changes premiums or taxes is told: %s', (remark, told) => {
  // The third row says that there is no exemption. It uses nearly the same words as the first
  // remark and must still be read, so a negation has to be told from a statement.
  const list = read([
    ['Ad Soyad', 'Brüt Ücret', 'Not'],
    ['Ada Er', 60_000, remark],
    ['Can Ak', 45_000, 'SGK muafiyeti yok'],
  ]);
  // The first remark takes Ada off the list, since her premiums can't be computed here. The second
  // keeps her and only quotes what was not taken into account.
  expect(list?.warnings[0]).toMatch(told);
  // The last row is checked and not the count, as Ada is read in one case and left out in the
  // other.
  expect(list?.rows.at(-1)?.name).toBe('Can Ak');
});

// The same jobs are read twice, with and without the title that names the management of a housing
// estate. The title alone makes the difference for the gardener and the cleaner.
test('a management of flats has gardeners and cleaners, whose wages bear no tax, and guards, whose do', () => {
  const rows = [
    ['Güneş Sitesi Yönetimi personeli'],
    ['Ad Soyad', 'Görevi', 'Brüt Ücret'],
    ['Ada Er', 'Bahçıvan', 45_000],
    ['Ece Ak', 'Temizlik görevlisi', 45_000],
    ['Bora Su', 'Güvenlik', 45_000],
  ];
  // Reduces each person to whether some exempt kind of work was found, since the kind itself isn't
  // the point here.
  const exempt = (list: Row[]) => read(list)?.rows.map(({ exemptWork }) => exemptWork !== 'yok');
  // Without the first row the employer is unknown, and nobody is exempt. The guard is taxed either
  // way.
  expect([exempt(rows), exempt(rows.slice(1))]).toEqual([
    [true, true, false],
    [false, false, false],
  ]);
});

test.each<[string, CompanyType | null, boolean[]]>([
  ['Gül Apt. Yönetimi', 'AS', [true, true]],
  ['Ocak 2026', 'APARTMAN', [true, true]],
  ['Güneş Sitesi Ocak 2026 Bordrosu', null, [true, true]],
  ['Bağdat Cad. Gül Apt. No: 5', null, [true, false]],
  ['Bağdat Cad. Gül Apt.', null, [true, false]],
  ['Ada Gıda Ltd. Şti.', null, [false, false]],
  ['Ocak 2026', 'LTD', [false, false]],
])('under “%s” in the payroll of %s doormen and cleaners are exempt: %j', (title, companyType, exempt) => {
  // A doorman works for flats by his job alone, a cleaner only if the employer is a management of
  // flats. The two together show what was made of the title.
  const rows = [
    [title],
    ['Ad Soyad', 'Görevi', 'Brüt Ücret'],
    ['Ada Er', 'Kapıcı', 45_000],
    ['Ece Ak', 'Temizlikçi', 45_000],
  ];
  // The company type comes last, after the payroll that is left out here. The first case has a
  // stock company and a title of flats, and the title wins. In the last one the limited company
  // settles it without a title.
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], undefined, companyType);
  // A street address with a block's name in it isn't an employer, so there only the doorman is
  // exempt.
  expect(list?.rows.map(({ exemptWork }) => exemptWork !== 'yok')).toEqual(exempt);
  // Of an unknown employer it is asked.
  const isAsked = list?.warnings.some((text) => text.includes('Ada Er: konutta çalışan'));
  // The question belongs to the cases where the doorman is exempt and the cleaner isn't. Where
  // both or neither are, the employer was recognised and nothing is left to ask.
  expect(isAsked).toBe(exempt.join() === 'true,false');
});

// The list doesn't say whether 60,000 is the wage for half the time or the full one to be halved,
// so Ada is asked about. “%100” leaves no such doubt about Can.
test('a share of the working time in per cent may tell that the wage is that of a part', () => {
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Çalışma Oranı'],
    ['Ada Er', 60_000, '%50'],
    ['Can Ak', 45_000, '%100'],
  ];
  expect(read(rows)?.warnings).toContainEqual(expect.stringContaining('Ada Er: Çalışma Oranı %50'));
});

// The one day under the holiday heading is no count of premium days; read as such it would leave
// Ada a thirtieth of her wage. The 2,000 are one day's pay of 60,000 / 30 and come on top.
test('pay for work on public holidays is paid beside its days, and like overtime', () => {
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'UBGT Gün', 'UBGT Tutar'],
    ['Ada Er', 60_000, 1, 2_000],
    ['Can Ak', 45_000, 0, 0],
  ];
  // Null days mean a whole month, which is what both people have here.
  expect(read(rows)?.rows).toMatchObject([{ extraPaymentsMinor: 2_000_00, days: null }, { days: null }]);
});

// For a payroll in March a wage that holds since 1 January has taken the place of the old one, so
// 60,000 count and the user is told from which column they come.
test('a new wage counts since the day in its heading, and nobody’s row is taken for the headings', () => {
  const list = (wage: string) => [
    ['Ad Soyad', 'Brüt Ücret', wage],
    ['Ada Er', 50_000, 60_000],
  ];
  expect(read(list('Yeni Brüt Ücret (01.01.2026)'), '2026-03')).toMatchObject({
    rows: [{ grossMinor: 60_000_00 }],
    warnings: [expect.stringContaining('“Yeni Brüt Ücret” sütunundan')],
  });
  // The cells “Aylık Brüt” look like a heading for gross wages. If Ada's row were taken for one,
  // she would vanish from the list. The column “Tutar” names no gross by itself, so the list as a
  // whole is refused.
  const byKind = [
    ['Ad Soyad', 'Ücret Şekli', 'Tutar'],
    ['Ada Er', 'Aylık Brüt', 60_000],
    ['Can Ak', 'Aylık Brüt', 45_000],
  ];
  // Its user is told to name the column of gross wages.
  expect(read(byKind)).toBeNull();
});

// Twenty and ten days make Ada's month of 30, and Can has all of his under the other heading.
// Neither column alone is the count, so nobody's wage may be cut: reading only the first would
// leave Ada two thirds.
test('days of research beside the others are no premium days', () => {
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Ar-Ge Günü', 'Diğer Gün'],
    ['Ada Er', 100_000, 20, 10],
    ['Can Ak', 45_000, 0, 30],
  ];
  expect(read(rows)?.rows).toMatchObject([{ grossMinor: 100_000_00, days: null }, { grossMinor: 45_000_00 }]);
});

// The same person stands in three sheets with 40,000, 40,001 and 40,002, so the amount tells which
// sheet was read. Adding them up or reading the first would show at once.
test.each([
  [['Oca', 'Şub', 'Mar'], false],
  [['1. ay', '2. ay', '3. ay'], false],
  [['Sayfa1', 'Sayfa2', 'Sayfa3'], true],
])('of a workbook that grows by a sheet each month, %j, the payroll’s own is read', (names, isTitled) => {
  // In the third case the sheets' names say nothing and the month stands in a title instead.
  // Elsewhere an empty row holds its place, so the layout is the same.
  const sheets = names.map((name, at) => ({
    name,
    rows: [
      isTitled ? [`${['OCAK', 'ŞUBAT', 'MART'][at]} 2026 ÜCRETLERİ`] : [],
      ['Ad Soyad', 'Brüt Ücret'],
      ['Ada Er', 40_000 + at],
    ],
  }));
  // February is the second sheet, hence 40,001.
  expect(readSheets(sheets, '2026-02')?.rows).toMatchObject([{ grossMinor: 40_001_00 }]);
});

test.each([
  ['Net Ücret', 47_356.63, 51_181.63],
  ['Gelir Vergisi', 3438.67, 4113.67],
])(
  'a pensioner is known by “%s” though more is held back from what he is paid',
  (heading, own, pensioners) => {
    // Own net pay and payment differ by what was held back: 1,800 for Ada and 12,795.41, a quarter
    // of his net, for Can. A comparison with the payment would find neither, while 51,181.63 or a
    // tax of 4,113.67 fits 60,000 with the pensioner's premium.
    const rows = [
      ['Ad Soyad', 'Brüt Ücret', heading, 'Ödenecek Net'],
      ['Ada Er', 60_000, own, 45_556.63],
      ['Can Ak', 60_000, pensioners, 38_386.22],
    ];
    const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollOf('2026-01'));
    // Ada must stay unmarked, as her 47,356.63 or 3,438.67 is the ordinary result for the same
    // gross.
    expect(list?.rows.map(({ sgdp }) => sgdp)).toEqual([false, true]);
  },
);

// “Kapıcı” is a surname in the first row and a job in the others. Bora has the job, but the list
// takes 1,526.17 from him, the ordinary tax of 45,000, and what the list does outweighs the title.
test('the doorman of flats and a household’s servant bear no tax, but whoever the list itself taxes does', () => {
  const rows = [
    ['Ad Soyad', 'Görevi', 'Brüt Ücret', 'Gelir Vergisi'],
    ['Can Kapıcı', 'Güvenlik', 45_000, 1526.17],
    ['Ada Er', 'Kapıcı / Kaloriferci', 45_000, 0],
    ['Ece Ak', 'Ev hizmetlisi', 45_000, 0],
    ['Bora Su', 'Kapıcı', 45_000, 1526.17],
  ];
  // The payroll is handed in so that the listed taxes can be compared with computed ones.
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollOf('2026-01'));
  expect(list?.rows.map(({ exemptWork }) => exemptWork)).toEqual(['yok', 'konut', 'ev', 'yok']);
  // A net pay of 85 % shows that nothing but premiums was taken, where the list doesn't say what she does.
  const servant = [
    ['Ad Soyad', 'Gün', 'Brüt', 'Net'],
    ['Ece Ak', 30, 45_000, 38_250],
  ];
  // Runs the same sheet with no company type and with a limited company, so the type alone can
  // explain the difference.
  const works = ([null, 'LTD'] as const).map(
    (type) =>
      readStaffList([{ name: 'Liste', rows: servant }], '2026-01', [], payrollOf('2026-01'), type)?.rows[0]
        ?.exemptWork,
  );
  expect(works).toEqual(['ev', 'yok']);
});

test.each([
  [['SAKATLIK İND.'], [700_000, 0]],
  [['Gelir Vergisi Matrahı'], [4_400_000, 5_100_000]],
])('the discount that a list deducts tells the degree of disability: %s', (heading, amounts) => {
  // “Gül Toplamoğlu” holds the word for total in her surname and must still be read as a person.
  // Amounts are listed in kuruş above and divided here, as a sheet has lira.
  const rows = amounts.map((minor, at) => [['Gül Toplamoğlu', 'Ada Ak'][at] ?? '', 60_000, minor / 100]);
  const list = [{ name: 'Liste', rows: [['Ad Soyad', 'Brüt Ücret', ...heading], ...rows] }];
  // The third argument lists the discounts of the three degrees in kuruş, highest first. 7,000 is
  // the second. The other case finds it from the tax base: 51,000 would be left of 60,000, and
  // 44,000 stand there.
  expect(readStaffList(list, '2026-02', [1_200_000, 700_000, 300_000])).toMatchObject({
    rows: [{ disabilityDegree: 2 }, { disabilityDegree: 0 }],
  });
});

// Premiums of 80,000 are 12,000, exactly the discount of the first degree. Ada's base of 68,000 is
// therefore explained by premiums alone, though it looks like a discount. Gül's 61,000 lack
// another 7,000, and that is the second degree.
test.each<[string, (string | number)[][]]>([
  [
    'none of the premiums',
    [
      ['Ada Er', 80_000, 68_000],
      ['Gül Su', 80_000, 61_000],
    ],
  ],
  [
    'a part of them',
    [
      ['Ada Er', 50_000, 42_500, 500],
      ['Gül Su', 80_000, 61_000, 800],
    ],
  ],
])('premiums as high as a disabled person’s discount are none, where a list has %s', (_, people) => {
  // One row of headings cut to the width of the case, so that the first list has no column of
  // premiums at all instead of an empty one.
  const rows = [['Ad Soyad', 'Brüt Ücret', 'G.V. Matrahı', 'İşsizlik Primi'].slice(0, people[0]?.length)];
  const list = readStaffList(
    [{ name: 'Liste', rows: [...rows, ...people] }],
    '2026-02',
    [1_200_000, 700_000, 300_000],
  );
  // With one premium in the list the other must still be allowed for: 50,000 − 42,500 are 7,500,
  // of which the list shows 500.
  expect(list?.rows.map(({ disabilityDegree }) => disabilityDegree)).toEqual([0, 2]);
});

// The codes differ in form: “5746” has four digits in the list and is named with its leading zero.
// The first two need no word, as the payroll handles them; the others get the general discount,
// and the warning says that their own incentive isn't computed.
test('a list says which incentives of the premium declaration the payroll doesn’t calculate', () => {
  const laws = ['05510', '00000', '5746', '06111'].map((law, at) => [`Kişi ${at}`, 60_000, law]);
  // The fallback to an empty object lets the test fail on its expectations if the list isn't read,
  // not on the destructuring.
  const { rows, warnings } = read([['Ad Soyad', 'Brüt Ücret', 'Kanun No'], ...laws]) ?? {};
  expect(rows?.map(({ treasuryDiscount }) => treasuryDiscount)).toEqual(['genel', 'yok', 'genel', 'genel']);
  expect(warnings).toEqual([expect.stringContaining('05746, 06111 olanların teşviki')]);
});

// “Ücret bilgileri” is a title over two columns and no heading of its own. Only the second row
// tells wage from bonus, while name and days stand in the first. The long official name holds
// “Prim”, which must be read as a bonus and not as a premium withheld.
test('headings may take two rows, and the list of insured days names its wages in its own way', () => {
  const rows = [
    ['Adı Soyadı', 'Ücret bilgileri', '', 'Gün'],
    ['', 'Hak Edilen Ücret', 'Prim, İkramiye ve Bu Nitelikteki İstihkak', ''],
    ['Ayşe Ak', 40_000, 500, 30],
  ];
  // The two rows of headings must leave exactly one person; neither may be read as one.
  expect(read(rows)?.rows).toMatchObject([
    { name: 'Ayşe Ak', grossMinor: 40_000_00, extraPaymentsMinor: 500_00, days: 30 },
  ]);
});

test.each([
  [['Adı', 'Soyadı', 'Brüt Ücreti', 'Çalışma Günü', 'Küm. Gel. Ver. Mat.']],
  [['Personelin Adı', 'Soyad', 'Maaş', 'Çalışılan Gün Sayısı', 'Kümülatif GV Matrahı (TL)']],
  [['Sigortalının Adı', 'Soyadı', 'Brüt Kazancı', 'Gün', 'Kümülatif Matrah']],
  [['İsim', 'Soyisim', 'Aylık Ücret', 'SGK Prim Günü', 'Kümülatif Vergi Matrahı']],
  [['ADI', 'SOYADI', 'BRÜT ÜCRET TUTARI', 'ÇALIŞTIĞI GÜN', 'Devreden Küm. G.V. Matrahı']],
  [['Ad', 'Soyad', 'MAAŞ (BRÜT)', 'Gün', 'Kümülatif Matrah']],
  [['Ad', 'Soyad', 'Brüt', 'Ödenen Gün', 'K.G.V.Matrahı']],
])('%j are read', (headings) => {
  // One row of data under seven ways to write the same five headings. March is used because a
  // cumulative base in January would be taken as the month's own and not be kept.
  const list = read([headings, ['Ayşe', 'Ak', 40_000, 30, 90_000]], '2026-03');
  // First name and surname come from two columns and are joined. Each heading must lead to its
  // field, or one of the four values is missing.
  expect(list).toMatchObject({
    rows: [{ name: 'Ayşe Ak', grossMinor: 40_000_00, days: 30, cumulativeBaseMinor: 90_000_00 }],
  });
});

test.each(['SGK İşçi Primi', 'SSK Primi', 'İşçi Primi'])(
  '“%s” is withheld and no bonus; a payslip list’s other sums aren’t taken for something else either',
  (premium) => {
    // 5,600 are 14 % of 40,000, so the column is a deduction, though its name holds the word for a
    // bonus. The cumulative base is that of the premiums, not of the tax, and 800 is a sum of an
    // incentive and no yes or no.
    const rows = [
      ['Adı Soyadı', 'Brüt Ücret', premium, 'Kümülatif SGK Matrahı', 'SGK Günü', 'Emekli', 'SGK Teşviki'],
      ['Ayşe', 40_000, 5_600, 240_000, 30, 'H', 800],
      ['Bora', 40_000, 5_600, 240_000, 30, 'E', 0],
    ];
    // “H” and “E” decide who is a pensioner, even though Bora's premium is the ordinary one. The
    // base stays null: 240,000 taken for a tax base would move both into a higher bracket.
    expect(read(rows)).toMatchObject({
      rows: [{ extraPaymentsMinor: null, cumulativeBaseMinor: null, days: 30, sgdp: false }, { sgdp: true }],
      warnings: [`Şu sütunlar okunmadı: ${premium}, Kümülatif SGK Matrahı, SGK Teşviki.`],
    });
  },
);

// 40,000 + 5,000 + 1,000 = 46,000, so “Brüt” holds the rest. Taking it as the wage and adding the
// extras again would pay Ayşe 52,000. The total of 96,000 has no name of a person and is left out.
test('a gross that holds what was paid on top of the wage counts it once', () => {
  const rows = [
    ['Ad', 'Ücret', 'Fazla Mesai', 'İkramiye', 'Brüt'],
    ['Ayşe', 40_000, 5_000, 1_000, 46_000],
    ['Bora', 50_000, null, null, 50_000],
    ['Toplam', null, null, null, 96_000],
  ];
  expect(read(rows)?.rows).toMatchObject([
    { grossMinor: 40_000_00, extraPaymentsMinor: 6_000_00 },
    { grossMinor: 50_000_00, extraPaymentsMinor: null },
  ]);
});

// The headings are shop-floor abbreviations, but the sums settle them: 39,000 + 6,000 + 500 =
// 45,500 are wage, and the 3,000 of overtime bring it to 48,500. The 195 hours take no part in the
// sum.
test('so does one that is the sum of what stands before it under the names of a factory’s hours', () => {
  const rows = [
    ['Ad', 'NÇ Saat', 'NÇ Tutar', 'HT Tutar', '%50 FM Tutar', 'Gece Zammı', 'Brüt'],
    ['Ayşe', 195, 39_000, 6_000, 3_000, 500, 48_500],
    ['Bora', 195, 35_100, 5_400, 0, 0, 40_500],
  ];
  // Bora has no overtime, and 35,100 + 5,400 make his whole gross of 40,500.
  expect(read(rows)?.rows).toMatchObject([
    { grossMinor: 45_500_00, extraPaymentsMinor: 3_000_00 },
    { grossMinor: 40_500_00 },
  ]);
  // Ayşe's 65,000 for 26 days are what she earned, since the gross of 74,500 is made of it with
  // 9,000 and 500. Her wage is therefore not cut again by the days.
  const ofShifts = [
    ['Ad', 'Gün', 'Normal Çalışma Ücreti', 'Mesai Ücreti', 'Sosyal Yardım', 'Brüt Kazanç'],
    ['Ayşe', 26, 65_000, 9_000, 500, 74_500],
    ['Bora', 30, 60_000, 0, 500, 60_500],
    ['Can', 30, 33_030, 8_000, 500, 41_530],
  ];
  expect(read(ofShifts)?.rows[0]).toMatchObject({ grossMinor: 65_500_00, extraPaymentsMinor: 9_000_00 });
  // Here “Maaş” is 45,000 for 15 days as for 30, so it was agreed for the month. Bora's 45,500 are
  // halved to 22,750, though the list's own gross doesn't do so.
  const agreed = [
    ['Ad', 'Gün', 'Maaş', 'Yemek', 'Mesai Ücreti', 'Brüt'],
    ['Ayşe', 30, 45_000, 500, 3_000, 48_500],
    ['Bora', 15, 45_000, 500, 0, 45_500],
    ['Can', 30, 45_000, 500, 0, 45_500],
  ];
  expect(read(agreed)?.rows).toMatchObject([
    { grossMinor: 45_500_00, extraPaymentsMinor: 3_000_00 },
    { grossMinor: 22_750_00 },
    { grossMinor: 45_500_00 },
  ]);
  // Without any bonus its parts are none that might be paid beside it.
  const parts = [
    ['Ad', 'Temel Ücret', 'Kıdem Zammı', 'Görev Tazminatı', 'Brüt Ücret'],
    ['Ayşe', 50_000, 2_500, 3_000, 55_500],
    ['Bora', 48_000, 1_000, 0, 49_000],
  ];
  // 50,000 + 2,500 + 3,000 = 55,500: the seniority raise and the allowance are already in the
  // gross, and to ask whether to add them would invite a double payment.
  expect(read(parts)?.warnings.join()).not.toContain('eklenmedi');
  // A holiday payment as high as the wage can't be a part of it, but equal sums could also be the
  // wage written twice, so the list asks.
  const asMuch = [
    ['Ad', 'Brüt Ücret', 'Bayram Yardımı'],
    ['Ayşe', 45_000, 45_000],
  ];
  expect(read(asMuch)?.warnings.join()).toContain('“Bayram Yardımı” ücrete eklenmedi');
});

test.each([
  [
    ['İkramiye', 'Fazla Mesai', 'Fazla Mesai Tutarı'],
    [1_000, 10, 2_000],
  ],
  [
    ['İkramiye', 'Fazla Mesai', 'Ek Ödeme'],
    [1_000, 2_000, 3_000],
  ],
  [
    ['Genel Satış Primi', 'Bayram İkramiyesi'],
    [1_000, 2_000],
  ],
  [['Prim, İkramiye ve Bu Nitelikte İst.'], [3_000]],
  [['İkramiye ve Prim'], [3_000]],
  [
    ['Prim/İkramiye Tutarı', 'Ek Mesai Ücreti'],
    [1_000, 2_000],
  ],
])('all that %j pay on top of the wage counts once', (headings, amounts) => {
  // The extras come to 3,000 in each case. In the first, ten hours and their 2,000 are one
  // payment; in the second, “Ek Ödeme” is the sum of the two before it. Adding every column would
  // give more.
  const rows = [
    ['Ad', 'Brüt', ...headings],
    ['Ayşe', 40_000, ...amounts],
  ];
  // The wage stays at 40,000, so none of these columns was taken to be inside the gross.
  expect(read(rows)?.rows).toMatchObject([{ grossMinor: 40_000_00, extraPaymentsMinor: 3_000_00 }]);
});

// A spreadsheet stores 7:30 as 0.3125 of a day. Read as hours that is 7.5, at one and a half times
// 45,000 / 225 = 200 an hour, which gives 300 × 7.5 = 2,250. Read as lira it would be 31 kuruş.
test('hours of overtime that a workbook keeps as parts of a day are hours', () => {
  const rows = [
    ['Ad', 'Brüt', 'Fazla Mesai'],
    ['Ayşe', 45_000, 7.5 / 24],
    ['Bora', 45_000, 10 / 24],
  ];
  expect(read(rows)?.rows).toMatchObject([{ extraPaymentsMinor: 2250_00 }, { extraPaymentsMinor: 3000_00 }]);
});

// The same codes come as text and as number: 5510 has lost its leading zero, and 0 stands for the
// five zeros. An empty cell says nothing of the law and leaves the general discount, unlike the
// zeros, which take it away.
test('whoever is declared under no law has no Treasury discount', () => {
  const laws = ['05510', '00000', '06111', 5510, 0, ''];
  const rows = [['Ad', 'Brüt', 'Kanun No'], ...laws.map((law, at) => [`Kişi ${at}`, 40_000, law])];
  expect(read(rows)?.rows.map(({ treasuryDiscount }) => treasuryDiscount)).toEqual([
    'genel',
    'yok',
    'genel',
    'genel',
    'yok',
    'genel',
  ]);
});

// Under these headings some lists write an amount instead of a yes. 3,000 are 7.5 % of 40,000 and
// mean a pensioner; “0,00” means no, also as text. No warnings may remain, so each sum was
// understood.
test('sums stand for yes and no, also as texts', () => {
  const rows = [
    ['Ad', 'Brüt', 'SGDP', 'SGK Teşviki', 'Engelli'],
    ['Ayşe', 40_000, '3.000,00', '0,00', '0,00'],
    ['Bora', 40_000, '0,00', '0,00', '0,00'],
  ];
  expect(read(rows)).toMatchObject({
    rows: [{ sgdp: true, treasuryDiscount: 'yok' }, { sgdp: false }],
    warnings: [],
  });
});

// The heading speaks of a base that is carried over, like a tax base. But it is that of the
// premiums, so the 5,000 go to carriedExtrasMinor, and the tax base must stay unknown.
test('what the premium ceiling left of a bonus is no income-tax base', () => {
  const rows = [
    ['Ad', 'Brüt', 'Devreden SGK Matrahı'],
    ['Ayşe', 40_000, 5_000],
  ];
  expect(read(rows)?.rows).toMatchObject([{ carriedExtrasMinor: 5_000_00, cumulativeBaseMinor: null }]);
});

// 102,000 are two months of 51,000, the base that 60,000 leave. The plain “Devreden Matrah” of
// 5,000 could pass for a tax base if it stood alone; beside the exact heading it is named as
// unread.
test('“Devreden Matrah” beside a base of the income tax is another one', () => {
  const rows = [
    ['Ad Soyad', 'Brüt', 'Devreden Matrah', 'Önceki Aylar Kümülatif GV Matrahı'],
    ['Ayşe', 60_000, 5_000, 102_000],
  ];
  expect(read(rows, '2026-03')).toMatchObject({
    rows: [{ cumulativeBaseMinor: 102_000_00 }],
    warnings: ['Şu sütunlar okunmadı: Devreden Matrah.'],
  });
});

// The exit date already shortens Ayşe's month, and four days of sickness may shorten it further,
// so she is asked about. The codes under “Çıkış Nedeni” are no days, and Bora, without a sick day,
// isn't named.
test('a leaver’s days of sickness are asked about', () => {
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Çıkış Tarihi', 'Çıkış Nedeni', 'Rapor (Gün)'],
    ['Ayşe', 60_000, '23.01.2026', '03', 4],
    ['Bora', 60_000, '20.01.2026', '04', ''],
  ];
  expect(read(rows)?.warnings.join()).toContain('gösteriyor olabilir (Ayşe: Rapor (Gün) 4);');
});

// Each person fills two rows, and the second has an identity number in the column of names. It
// must neither become a person of its own nor lose its premiums: 9,100 and 650 are 14 % and 1 % of
// 65,000.
test('what is withheld may stand in a second row of everybody', () => {
  const rows = [
    ['Sicil No', 'Adı Soyadı', 'Gün', 'Ücret', 'İkramiye', 'Brüt Kazanç'],
    ['', 'T.C. Kimlik No', 'SGK Matrahı', 'SGK Primi', 'İşsizlik Primi', 'Net Ücret'],
    [1, 'Ayşe', 30, 60_000, 5_000, 65_000],
    ['', '10000000146', 65_000, 9_100, 650, 51_117.28],
    [2, 'Bora', 15, 25_000, 0, 25_000],
    ['', '10000000278', 25_000, 3_500, 250, 21_250],
  ];
  // Ayşe's 65,000 are her 60,000 and the bonus, so both are kept apart. Bora's 25,000 stand for
  // his 15 days and are not halved.
  expect(read(rows)?.rows).toMatchObject([
    { name: 'Ayşe', grossMinor: 60_000_00, extraPaymentsMinor: 5_000_00 },
    { name: 'Bora', grossMinor: 25_000_00, days: 15 },
  ]);
});

// A remark about a hiring changes days by itself and is understood. It must not hide that the
// remark in the row above, about sickness, was not.
test('sick days in a remark are asked about, also where another remark tells of a hiring', () => {
  const rows = [
    ['Ad Soyad', 'Brüt', 'Açıklama'],
    ['Ayşe', 60_000, '7 gün raporlu'],
    ['Bora', 60_000, '15.01.2026 tarihinde işe başladı'],
  ];
  // The sick days come first among the warnings, as they may change a wage.
  expect(read(rows)?.warnings[0]).toContain('(Ayşe: 7 gün raporlu)');
});

// “Brüt Maaşı” says what “Maaş” leaves open, and “Prim Günü” what “Gün” does. With the weaker
// headings Ayşe would have 30,000 and 31 days. The lone “ÜCRET” in the first row stands over the
// columns and is no heading itself.
test('of two columns for one thing the surer heading is read, and the other is named', () => {
  const rows = [
    [null, null, 'ÜCRET'],
    ['Personel Adı Soyadı', 'Maaş', 'Brüt Maaşı', 'Gün', 'Prim Günü'],
    ['Ayşe Ak', 30_000, 40_000, 31, 30],
  ];
  expect(read(rows)).toMatchObject({
    rows: [{ name: 'Ayşe Ak', grossMinor: 40_000_00, days: 30 }],
    warnings: [
      'Ayın brütü “Brüt Maaşı” sütunundan alındı; “Maaş” ayrıca eklenmedi.',
      'Şu sütunlar okunmadı: Gün.',
    ],
  });
});

// Three rows are sums and one job title holds the same word. “Toplam Kalite Uzmanı” stands in the
// column of jobs beside a name, so Ayşe is a person, while the department's sum has the word in
// the column of names.
test('rows of sums are nobody, wherever they say so, and the list’s own total is held against what was read', () => {
  // Builds the list with a total of choice, so the same people can be held against a right and a
  // wrong one.
  const readWith = (total: number) =>
    read([
      ['Sıra No', 'Adı Soyadı', 'Görevi', 'Brüt Ücret', 'Fazla Mesai Tutarı'],
      [1, 'Ayşe Ak', 'Toplam Kalite Uzmanı', 40_000, 500],
      [null, 'Muhasebe Bölümü Toplamı', null, 40_000],
      [2, 'Bora Er', null, 50_000],
      ['ARA TOPLAM', null, null, 50_000],
      ['TOPLAM', null, null, total],
    ]);
  // Two subtotals and the total make three skipped rows.
  expect(readWith(90_000)).toMatchObject({
    rows: [{ name: 'Ayşe Ak', extraPaymentsMinor: 500_00 }, { name: 'Bora Er' }],
    skippedRows: 3,
  });
  // 40,000 + 50,000 = 90,000 agrees with the file; the overtime of 500 isn't part of a total of
  // the gross column.
  expect(readWith(90_000)?.warnings).not.toContainEqual(expect.stringContaining('Dosyadaki'));
  // A total that is 5,000 higher may mean that somebody was missed, so both amounts are shown.
  expect(readWith(95_000)?.warnings).toContain('Dosyadaki brüt toplamı 95.000,00 ₺, okunan 90.000,00 ₺.');
});

test('of a list for each month the payroll’s own is read, and others are named', () => {
  // Makes one sheet for a month, with the same person in it each time, so only the wage tells the
  // sheets apart.
  const month = (name: string, ...wages: number[]) => ({
    name,
    rows: [['Ad Soyad', 'Brüt Ücret'], ...wages.map((wage) => ['Ayşe Ak', wage])],
  });
  // “Ek” names no month and has other pay for the same person. It is named, while the sheet of
  // January is plainly that of another month.
  const list = readSheets([month('Ocak', 40_000), month('Şubat', 45_000), month('Ek', 50_000)], '2026-02');
  expect(list?.rows).toMatchObject([{ grossMinor: 45_000_00 }]);
  expect(list?.warnings).toEqual([
    expect.stringContaining('Yalnız "Şubat" sayfası okundu; "Ek" sayfada da personel var.'),
  ]);
});

// The expected wages tell which part of each file counts for January 2026. Where several years or
// months stand together the payroll's own is taken, be it a sheet, a column or a block. A raise on
// the 16th splits the month: half of 45,000 and half of 54,000 make 49,500. Somebody hired on the
// 16th has 16 days of 31, paid as 16 / 30 of 50,000 = 26,666.67; somebody who left on the 12th has
// 20,000.
test.each<[string, [string, (string | number)[][]][], number[]]>([
  [
    'a sheet for each year',
    [
      [
        'Maaş 2025',
        [
          ['Ad Soyad', 'Brüt Ücret'],
          ['Ayşe', 60_000],
        ],
      ],
      [
        'Maaş 2026',
        [
          ['Ad Soyad', 'Brüt Ücret'],
          ['Ayşe', 75_000],
        ],
      ],
    ],
    [75_000],
  ],
  [
    'a sheet of two years',
    [
      [
        '2024',
        [
          ['Ad Soyad', 'Brüt Ücret'],
          ['Ayşe', 60_000],
        ],
      ],
      [
        '2025-2026',
        [
          ['Ad Soyad', 'Brüt Ücret'],
          ['Ayşe', 75_000],
        ],
      ],
    ],
    [75_000],
  ],
  [
    'a column for each month',
    [
      [
        'Liste',
        [
          ['', 'Brüt Ücret', '', ''],
          ['Ad Soyad', 'Aralık', 'Ocak', 'Şubat'],
          ['Ayşe', 60_000, 75_000, 80_000],
        ],
      ],
    ],
    [75_000],
  ],
  [
    'short months below one heading',
    [
      [
        'Liste',
        [
          ['', 'Brüt Ücret', '', ''],
          ['Ad Soyad', 'Ara', 'Oca', 'Şub'],
          ['Ayşe', 60_000, 75_000, 80_000],
        ],
      ],
    ],
    [75_000],
  ],
  [
    'numbered months below one another',
    [
      [
        'Liste',
        [
          ['Ad Soyad', 'Brüt Ücret'],
          ['1. Ay', ''],
          ['Ayşe', 75_000],
          ['Bora', 50_000],
          ['Toplam', 125_000],
          ['2. Ay', ''],
          ['Ayşe', 80_000],
        ],
      ],
    ],
    [75_000, 50_000],
  ],
  [
    'wages of November and December only',
    [
      [
        'Liste',
        [
          ['Kasım'],
          ['Ad Soyad', 'Brüt Ücret'],
          ['Ayşe', 60_000],
          [],
          ['Aralık'],
          ['Ad Soyad', 'Brüt Ücret'],
          ['Ayşe', 75_000],
        ],
      ],
    ],
    [75_000],
  ],
  [
    'one for each year',
    [
      [
        'Liste',
        [
          ['Ad Soyad', '2025 Brüt', '2026 Brüt'],
          ['Ayşe', 60_000, 75_000],
        ],
      ],
    ],
    [75_000],
  ],
  [
    'raises with their day',
    [
      [
        'Liste',
        [
          ['Ad Soyad', 'Brüt Ücret', 'Yeni Brüt Ücret', 'Zam Tarihi'],
          ['Ayşe', 60_000, 75_000, '01.01.2026'],
          ['Bora', 45_000, 54_000, '01.02.2026'],
          ['Can', 45_000, 54_000, '16.01.2026'],
        ],
      ],
    ],
    [75_000, 45_000, 49_500],
  ],
  [
    'days and wages below each month',
    [
      [
        'Liste',
        [
          ['', 'Aralık', '', 'Ocak', ''],
          ['Ad Soyad', 'Gün', 'Brüt Ücret', 'Gün', 'Brüt Ücret'],
          ['Ayşe', 30, 60_000, 30, 75_000],
          ['Bora', 30, 50_000, 15, 26_000],
        ],
      ],
    ],
    [75_000, 26_000],
  ],
  [
    'leavers below a heading of their own',
    [
      [
        'Liste',
        [
          ['Ad Soyad', 'Brüt Ücret'],
          ['Ayşe', 60_000],
          ['İŞTEN AYRILANLAR', ''],
          ['Can', 50_000],
        ],
      ],
    ],
    [60_000],
  ],
  [
    'its total on top',
    [
      [
        'Liste',
        [
          ['Ad Soyad', 'Brüt Ücret'],
          ['TOPLAM', 105_000],
          ['Ayşe', 60_000],
          ['Bora', 45_000],
        ],
      ],
    ],
    [60_000, 45_000],
  ],
  [
    'a second list beside the first',
    [
      [
        'Liste',
        [
          ['Ad Soyad', 'Brüt Ücret', '', 'Ad Soyad', 'Brüt Ücret'],
          ['Ayşe', 60_000, '', 'Can', 50_000],
          ['Bora', 45_000, '', '', ''],
        ],
      ],
    ],
    [60_000, 45_000, 50_000],
  ],
  [
    'that of December beside it',
    [
      [
        'Liste',
        [
          ['ARALIK 2025 BORDROSU', '', '', 'OCAK 2026 BORDROSU'],
          ['Ad Soyad', 'Brüt', '', 'Ad Soyad', 'Brüt'],
          ['Ayşe', 60_000, '', 'Ayşe', 75_000],
          ['Bora', 45_000, '', 'Can', 50_000],
        ],
      ],
    ],
    [75_000, 50_000],
  ],
  [
    'that of a month without its year beside it',
    [
      [
        'Liste',
        [
          ['Aralık', '', '', 'Ocak'],
          ['Ad Soyad', 'Brüt', '', 'Ad Soyad', 'Brüt'],
          ['Ayşe', 60_000, '', 'Ayşe', 75_000],
          ['Bora', 45_000, '', 'Can', 50_000],
        ],
      ],
    ],
    [75_000, 50_000],
  ],
  [
    'a sheet for each workplace that is still called “Aralık”',
    [
      ['Merkez', [['Aralık'], ['Ad Soyad', 'Brüt'], ['Ayşe', 60_000], ['Bora', 45_000]]],
      ['Şube', [['Aralık'], ['Ad Soyad', 'Brüt'], ['Can', 50_000]]],
    ],
    [60_000, 45_000, 50_000],
  ],
  [
    'a sheet “Ocak” of who got an advance behind the staff’s',
    [
      [
        'Personel',
        [
          ['Ad Soyad', 'Brüt'],
          ['Ayşe', 60_000],
          ['Bora', 45_000],
        ],
      ],
      ['Avans', [['Ocak'], ['Ad Soyad', 'Brüt'], ['Bora', 5_000]]],
    ],
    [60_000, 45_000],
  ],
  [
    'an advance of January behind the staff’s list of December',
    [
      ['Liste', [['Aralık'], ['Ad Soyad', 'Brüt'], ['Ayşe', 60_000], ['Bora', 45_000]]],
      ['Avans', [['Ocak'], ['Ad Soyad', 'Brüt'], ['Ayşe', 6_000], ['Bora', 5_000]]],
    ],
    [60_000, 45_000],
  ],
  [
    'the staff of “Ocak 2026” behind a list without a month',
    [
      [
        'Liste',
        [
          ['Ad Soyad', 'Brüt'],
          ['Ayşe', 60_000],
        ],
      ],
      ['Yeni', [['Ocak 2026 Maaş Listesi'], ['Ad Soyad', 'Brüt'], ['Ayşe', 75_000]]],
    ],
    [75_000],
  ],
  [
    'workplaces of which one is still called “Aralık 2025”',
    [
      ['Merkez', [['Ocak 2026'], ['Ad Soyad', 'Brüt'], ['Ayşe', 60_000]]],
      ['Şube', [['Aralık 2025'], ['Ad Soyad', 'Brüt'], ['Can', 50_000]]],
      ['Merkez eski', [['Aralık 2025'], ['Ad Soyad', 'Brüt'], ['Ayşe', 55_000]]],
    ],
    [60_000, 50_000],
  ],
  [
    'remarks that tell who came and left',
    [
      [
        'Liste',
        [
          ['Ad Soyad', 'Brüt Ücret', 'Açıklama'],
          ['Ayşe', 60_000, ''],
          ['Bora', 50_000, '16.01.2026 işe girdi'],
          ['Can', 50_000, '12.01.2026 tarihinde ayrıldı'],
        ],
      ],
    ],
    [60_000, 26_666.67, 20_000],
  ],
])('January’s wages are read from a list with %s', (_what, sheets, wages) => {
  // Turns the pairs of a case into sheets. The order is kept, as some cases put the wanted sheet
  // behind another.
  const list = readSheets(sheets.map(([name, rows]) => ({ name, rows })));
  // The whole list of wages is compared, so a person too many, from December or from a list of
  // advances, fails the case as well as a wrong amount.
  expect(list?.rows.map(({ grossMinor }) => (grossMinor ?? 0) / 100)).toEqual(wages);
  // Where a file has its own total it must agree with what was read, also where only one month's
  // part of it was.
  expect(list?.warnings).not.toContainEqual(expect.stringContaining('Dosyadaki'));
});

test('sections, remarks and columns of absence tell who is a trainee, disabled or missed days', () => {
  // Bora's five days off leave 31 − 5 = 26 premium days, while the wage loses five thirtieths:
  // 45,000 × 25 / 30 = 37,500. A disability of 45 % gives the third degree.
  const list = read([
    ['Ad Soyad', 'Brüt Ücret', 'Statü', 'Ücretsiz İzin'],
    ['Ayşe', 60_000, 'Engelli %45', ''],
    ['Bora', 45_000, '2. derece engelli', 5],
    ['STAJYERLER'],
    ['Can', 16_515, '', ''],
    ['TOPLAM', 121_515, '', 40],
  ]);
  // Both ways to tell of a disability, by per cent and by degree, come from the same column
  // “Statü”.
  expect(list?.rows).toMatchObject([
    { name: 'Ayşe', disabilityDegree: 3, days: null },
    { name: 'Bora', disabilityDegree: 2, days: 26, grossMinor: 37_500_00 },
  ]);
  // Can stands below the heading for trainees and isn't read, though his row itself says nothing
  // of it.
  expect(list?.rows).toHaveLength(2);
  // The 40 days in the total are more than any month has and must not make the column of leave
  // look unfit, nor may a word of the statuses stay unknown.
  expect(list?.warnings.join()).not.toContain('tanınmadı');
});

test.each<[string, number, object]>([
  ['EMEKLİLER (SGDP)', 2, { sgdp: true }],
  ["SGDP'li çalışanlar", 2, { sgdp: true }],
  ['Belge Türü: 02', 2, { sgdp: true }],
  ['Belge Türü: 01', 2, { sgdp: false }],
  ['2. derece engelliler', 2, { disabilityDegree: 2 }],
  ['NET ÜCRETLİLER', 1, {}],
  ['Günlük Ücretliler', 1, {}],
  ['ORTAKLAR (BAĞ-KUR)', 1, {}],
  ['Net Yazılım A.Ş.', 2, { sgdp: false }],
])('“%s” above some of the people says of them what a column would', (section, people, last) => {
  // The section stands between two people, so it must hold for Bora, below it, and not for Ayşe,
  // above it.
  const rows = [['Ad Soyad', 'Brüt Ücret'], ['Ayşe', 60_000], [section], ['Bora', 50_000]];
  const list = read(rows, '2026-03');
  // Sections of net wages, of daily wages or of partners take Bora off the list. “Net Yazılım
  // A.Ş.” begins with the same word, but is a company, and he stays.
  expect(list?.rows).toHaveLength(people);
  // Looks at the last person. Where Bora was left out that is Ayşe, and the empty object then asks
  // nothing of her.
  expect(list?.rows.at(-1)).toMatchObject(last);
});

test.each([
  ['Durum', 'Çalışmıyor', 1],
  ['Eşinin Çalışma Durumu', 'Çalışmıyor', 2],
  ['Cumartesi', 'Çalışmıyor', 2],
  ['BES Durumu', 'Ayrıldı', 2],
  ['Sendika', 'İstifa', 2],
  ['Açıklama', 'BES’ten ayrıldı', 2],
  ['Çalışıyor mu?', 'Çalışmıyor', 1],
  ['Personel Kart Durumu', 'Pasif', 1],
  ['Banka Hesabı', 'İşten ayrıldı', 1],
  ['Cumartesi', 'Ayrıldı', 1],
  ['Açıklama', 'Sigortadan çıkış yapıldı', 1],
  ['Açıklama', 'Babası vefat etti', 2],
  ['İcra Durumu', 'Pasif', 2],
  ['OKS', 'Ayrıldı', 2],
  ['Personel Tipi', 'Pasif', 1],
  ['Departman', 'Pasif', 1],
])('“%s: %s” says that somebody has left only where it tells of his work', (heading, word, people) => {
  // The same words mean different things by their heading: “Çalışmıyor” under “Cumartesi” is a
  // free Saturday, under “Durum” the end of the work. “İşten ayrıldı” counts even under a bank
  // account, as it names the work itself.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', heading],
    ['Ayşe Ak', 60_000, word],
    ['Bora Er', 50_000, ''],
  ];
  // Two people mean that the word was not taken as a leaving. Taken wrongly, it would drop an
  // employee from the payroll.
  expect(read(rows)?.rows).toHaveLength(people);
});

test.each([
  ['Mart İkramiyesi', 6_000_00],
  ['Haziran İkramiyesi', null],
  ['Yıllık İkramiye', null],
  ['Net İkramiye', null],
  ['İş Kazası ve Meslek Hastalığı Primi', null],
])('of bonuses only those of the month’s gross come to it: %s', (heading, extraPaymentsMinor) => {
  // In a payroll of March, only a bonus that is March's own comes to the wage. One of June is not
  // due, a yearly or net one is not an amount of this month's gross, and the last is an insurance
  // premium despite its name.
  const list = read(
    [
      ['Ad Soyad', 'Brüt Ücret', heading],
      ['Ayşe', 60_000, 6_000],
    ],
    '2026-03',
  );
  expect(list?.rows).toMatchObject([{ extraPaymentsMinor }]);
  // Whatever isn't added must be named, so that the user can add it. For the first case, which is
  // added, nothing is demanded here.
  if (!extraPaymentsMinor) expect(list?.warnings).toContainEqual(expect.stringContaining('ücrete eklenmedi'));
});

test.each([
  ['Ek Ders Ücreti', [3_840], 3_840_00, false],
  ['Ek Ders Saati;Ek Ders Saat Ücreti;Ek Ders Tutarı', [12, 320, 3_840], 3_840_00, false],
  ['Ek Ders Sayısı;Ek Ders Ücreti;Ek Ders Tutarı', [12, 320, 3_840], 3_840_00, false],
  ['Ek Ders Saati;Ek Ders Ücreti', [12, 320], null, true],
  ['Nöbet Tutarı', [1_234], null, true],
])(
  'a teacher’s lessons come to the wage, and not what one of them is paid: %s',
  (headings, cells, extra, isAsked) => {
    // Twelve lessons at 320 make 3,840. Where that amount stands in the list it is added, once.
    // Where only the number and the rate stand there, neither is a payment, and the list asks
    // instead of multiplying. Bora has no cells for it at all, which must read as null and not as
    // zero.
    const list = read([
      ['Ad Soyad', 'Brüt Maaş', ...headings.split(';')],
      ['Ayşe', 58_500, ...cells],
      ['Bora', 58_500],
    ]);
    expect(list?.rows).toMatchObject([{ extraPaymentsMinor: extra }, { extraPaymentsMinor: null }]);
    // Duty pay is asked about as well, because its heading doesn't say that it comes on top.
    expect(list?.warnings.join().includes('ücrete eklenmedi')).toBe(isAsked);
  },
);

test.each([
  ['Brüt Ücret', true],
  ['Sabit Brüt', false],
])('whether “%s” may hold a bonus is asked: %s', (heading, isAsked) => {
  // “Brüt Ücret” can mean the whole gross of the month with the bonus in it, so the user is asked.
  // A fixed gross can't hold what depends on performance. The amounts are alike in both cases, so
  // the heading decides.
  const list = read([
    ['Ad Soyad', heading, 'Performans Primi'],
    ['Ayşe', 88_900, 1_500],
    ['Bora', 34_250, 1_250],
  ]);
  expect(list?.warnings.join().includes('onun içindeyse')).toBe(isAsked);
});

test('sheets of several companies aren’t one payroll, and a leave is no end of the employment', () => {
  // Two sheets with the same headings and different people, which could be two workplaces of one
  // company.
  const sheet = (name: string, person: string) => ({
    name,
    rows: [
      ['Ad Soyad', 'Brüt', 'Not'],
      [person, 50_000, 'İzne çıkış 05.01.2026'],
    ],
  });
  // A company's form in one sheet's name shows that these are two employers, so only the first is
  // read and the other named. The leave that began on 5 January keeps Ayşe at her whole 50,000.
  expect(readSheets([sheet('Kardelen', 'Ayşe'), sheet('Merkez Gıda Ltd. Şti.', 'Bora')])).toMatchObject({
    rows: [{ name: 'Ayşe', grossMinor: 50_000_00 }],
    warnings: [expect.stringContaining('Yalnız "Kardelen" sayfası okundu'), expect.anything()],
  });
});

test('a further sheet of bonuses is named, and the days of another month are none of this one’s', () => {
  // December's ten days stand before January's thirty. If the first column of days were taken,
  // Ayşe's wage of January would be cut to a third.
  const wages = [
    ['Ad Soyad', 'Aralık Gün', 'Aralık Brüt', 'Ocak Gün', 'Ocak Brüt'],
    ['Ayşe', 10, 20_000, 30, 60_000],
  ];
  const bonuses = [
    ['Ad Soyad', 'Prim Tutarı'],
    ['Ayşe', 5_000],
  ];
  const list = readSheets([
    { name: 'Maaşlar', rows: wages },
    { name: 'Primler', rows: bonuses },
  ]);
  expect(list?.rows).toMatchObject([{ grossMinor: 60_000_00, days: 30 }]);
  // The bonuses are in a sheet without wages, so they can't be a list of their own, yet 5,000
  // would be lost without a word.
  expect(list?.warnings).toContainEqual(expect.stringContaining('"Primler"'));
});

test('the staff of all workplaces is read from their sheets, and whoever works in two of them once', () => {
  // Makes a workplace's sheet with a sum at its end. The 1 in the sum is no real total and must
  // not become a wage.
  const sheet = (name: string, ...people: (string | number)[][]) => ({
    name,
    rows: [['TCKN', 'Ad Soyad', 'Gün', 'Brüt'], ...people, ['', 'TOPLAM', '', 1]],
  });
  // Bora's number stands in both workplaces, so his parts are added: 20,000.50 + 40,001 =
  // 60,001.50. The overview sheet has workplaces and no people, and that of the leavers is named
  // but not read.
  const list = readSheets([
    {
      name: 'İcmal',
      rows: [
        ['İşyeri', 'Brüt'],
        ['Merkez', 80_000],
      ],
    },
    sheet('Merkez', ['10000000146', 'Ayşe', 30, 60_000], ['10000000278', 'Bora', 10, 20_000.5]),
    sheet('Şube', ['10000000278', 'Bora', 20, 40_001], ['10000000300', 'Can', 30, 50_000]),
    sheet('Ayrılanlar', ['10000000412', 'Deniz', 30, 70_000]),
  ]);
  expect(list?.rows.map(({ name, grossMinor }) => [name, grossMinor])).toEqual([
    ['Ayşe', 60_000_00],
    ['Bora', 60_001_50],
    ['Can', 50_000_00],
  ]);
  // The row number in the warning carries the sheet's name, since row 4 exists in both sheets.
  expect(list?.warnings).toEqual(
    expect.arrayContaining([
      '“Merkez, Şube”: bütün listeler birlikte okundu.',
      expect.stringMatching(/^Yalnız "Merkez, Şube" sayfası okundu; "Ayrılanlar" sayfada/),
      '“Şube” 4. satır (TOPLAM) atlandı: toplam satırı.',
    ]),
  );
});

test.each([
  ['Hekimler', 'Hemşireler', 2],
  ['Doktorlar Eczanesi', 'Ak Market', 1],
])('of the sheets “%s” and “%s” %i are one company’s staff', (first, second, count) => {
  // The names of the sheets are kinds of staff in the first case and two businesses in the second.
  // Their layout is the same, so the names alone decide whether one or both are read.
  const sheets = [first, second].map((name) => ({
    name,
    rows: [
      ['Ad Soyad', 'Brüt Ücret'],
      [`${name} Ak`, 60_000],
    ],
  }));
  expect(readSheets(sheets)?.rows).toHaveLength(count);
});

test.each(['', 'TOPLAM (2 kişi)', 'T O P L A M', 'Grand Total', 'Gen. Top.', '2 kişi'])(
  'the sum under “%s” is nobody’s wage',
  (name) => {
    // The job title stands as a name here and begins with the word for total, yet its 40,000 are a
    // wage. The last row has 90,000, the sum of the two above, under an empty name or some form of
    // “total”.
    const rows = [
      ['Soyadı Adı', 'Brüt'],
      ['Toplam Kalite Uzmanı', 40_000],
      ['Ayşe', 50_000],
      [name, 90_000],
    ];
    // Two people remain: neither may the sum be paid nor the first row be taken for one.
    expect(read(rows)?.rows).toHaveLength(2);
  },
);

/** Each row is a person, its cells apart by ";"; what is read stands as gross, extra payments, base before and pension. */
test.each<[string, string, string[], (string | number | boolean | null)[][]]>([
  [
    'hours of overtime',
    '2026-01',
    ['Brüt Maaş;Fazla Mesai', '45.000;10', '45.000;7,5', '45.000;7:30'],
    [
      [45_000, 3000],
      [45_000, 2250],
      [45_000, 2250],
    ],
  ],
  [
    'the pay for less than an hour of overtime, which is no count of hours',
    '2026-01',
    ['Brüt Maaş;Fazla Mesai', '169.000;681,49', '148.000;1.115,18'],
    [
      [169_000, 681.49],
      [148_000, 1115.18],
    ],
  ],
  [
    'such pay of one person alone',
    '2026-01',
    ['Brüt Maaş;Fazla Mesai', '90.000;300', '50.000;0'],
    [[90_000, 300], [50_000]],
  ],
  [
    'such pay below a heading that calls it so',
    '2026-01',
    ['Brüt Maaş;Fazla Mesai Tutarı', '90.000;150', '50.000;0'],
    [[90_000, 150], [50_000]],
  ],
  ['overtime at twice the pay', '2026-01', ['Brüt Maaş;FM %100 Saat', '45.000;10'], [[45_000, 4000]]],
  [
    'overtime at either pay',
    '2026-01',
    ['Brüt Maaş;%50 Fazla Mesai;%100 Fazla Mesai', '45.000;10;4'],
    [[45_000, 4600]],
  ],
  [
    'the difference of a raise that was found late, which the total holds',
    '2026-03',
    ['Brüt Ücret;Zam Farkı;Toplam', '66.000;12.000;78.000', '54.000;0;54.000'],
    [[66_000, 12_000], [54_000]],
  ],
  [
    'a raised wage beside the one of before',
    '2026-01',
    ['Brüt Ücret;Zam Farkı;Zamlı Brüt Ücret', '60.000;6.000;66.000'],
    [[66_000, null]],
  ],
  [
    'a month’s wage beside the days of work that it holds',
    '2026-01',
    ['Brüt Ücret;Çalışma Günü', '60.000;22', '45.000;22'],
    [[60_000], [45_000]],
  ],
  [
    'a month’s wage of whoever worked half of its days of work',
    '2026-01',
    ['Brüt Ücret;Çalışılan Gün', '60.000;26', '45.000;26', '60.000;13'],
    [[60_000], [45_000], [30_000]],
  ],
  [
    'a wage beside the old one and its raise',
    '2026-03',
    ['Eski Ücret;Zam Farkı;Brüt Ücret', '60.000;6.000;66.000'],
    [[66_000, null]],
  ],
  [
    'the month’s wage of a newcomer, as a colleague has it',
    '2026-01',
    ['Brüt Ücret;İşe Giriş', '60.000;02.03.2020', '60.000;12.01.2026'],
    [[60_000], [40_000]],
  ],
  [
    'the month’s wage of a leaver, as its whole lira show',
    '2026-01',
    ['Brüt Ücret;Gün', '60.000;30', '45.000;19'],
    [[60_000], [28_500]],
  ],
  [
    'the month’s wage of a newcomer where no days are counted',
    '2025-11',
    ['Maaş;İşe Giriş', '45.000;02.03.2020', '38.000;12.11.2025', '47.250;12.11.2025'],
    [[45_000], [24_066.67], [29_925]],
  ],
  [
    'what was earned in the days, as January’s cumulative base shows',
    '2026-01',
    ['Gün;Brüt Ücret;Kümülatif Matrah', '30;60.000;51.000', '26;45.000;38.250'],
    [[60_000], [45_000]],
  ],
  [
    'and that of somebody with missing days',
    '2025-12',
    ['Maaş;Eksik Gün', '45.000;', '36.000;5'],
    [[45_000], [30_000]],
  ],
  [
    'what was earned in the days beside the month’s wage, though a month of 31 days has one more of them',
    '2025-12',
    ['Ücret;Gün;Brüt Kazanç;İkramiye', '45.000;30;45.000;1.000', '36.000;26;30.000;'],
    [[45_000], [30_000]],
  ],
  [
    'a month’s wage less the missing days, which aren’t those without premiums',
    '2026-02',
    ['Ücret;Gün;Eksik Gün', '60.000;30;', '45.500;25;3'],
    [[60_000], [40_950]],
  ],
  [
    'what was earned in a leaver’s days, as its kuruş show',
    '2026-01',
    ['Brüt Ücret;Gün', '60.000;30', '33.333,33;25'],
    [[60_000], [33_333.33]],
  ],
  [
    'a gross that the wage makes with whatever stands between them',
    '2026-01',
    ['Aylık Ücret;Prim / İkramiye;Yol;Brüt Ücret', '84.000;7.500;2.000;93.500', '42.000;0;2.000;44.000'],
    [[86_000, 7_500], [44_000]],
  ],
  [
    'such a gross of whoever worked some of the days, without a bonus',
    '2026-01',
    ['Brüt Maaş;Gün;Yemek Parası;Brüt', '54.000;30;3.000;57.000', '107.000;13;1.300;47.666,67'],
    [[57_000], [47_666.67]],
  ],
  [
    'both premiums of half a month, which are no pensioner’s of a whole one',
    '2026-01',
    ['Baz Ücret;Gün;Brüt Kazanç;SGK İşçi Payı (%15)', '59.000;15;29.500;4.425', '90.000;30;90.000;13.500'],
    [
      [29_500, null, null, false],
      [90_000, null, null, false],
    ],
  ],
  [
    'the pay of the days beside the month’s wage of whoever missed three of 31',
    '2026-05',
    ['Aylık Brüt Ücret;Gün;Brüt', '73.000;28;65.700', '67.000;6;13.400', '85.000;30;85.000'],
    [[65_700], [13_400], [85_000]],
  ],
  [
    'the days’ share',
    '2026-01',
    ['Brüt Ücret;Gün;Hak Edilen Brüt Ücret', '60.000;20;40.000'],
    [[40_000, null]],
  ],
  [
    'the same under a heading that says nothing',
    '2026-01',
    ['Ücret;Gün;Tutar', '60.000;20;40.000', '50.000;30;50.000'],
    [[40_000], [50_000]],
  ],
  [
    'a total with its parts',
    '2026-01',
    ['Ücret;Gün;Normal Kazanç;Fazla Mesai;Toplam Kazanç', '60.000;20;40.000;3.000;43.000'],
    [[40_000, 3000]],
  ],
  [
    'a total of payments under any name',
    '2025-12',
    [
      'Gün;Brüt Ücret;Gece Zammı;Resmi Tatil Mesaisi;Yol;Toplam',
      '30;30.000;1.500;1.000;1.200;33.700',
      '15;30.000;750;0;600;16.350',
    ],
    [
      [30_000, 3_700],
      [15_000, 1_350],
    ],
  ],
  [
    'who came or went on a day that can’t be read',
    '2026-01',
    ['Brüt;Giriş;Çıkış', '1;16.01;', '2;2019;', '3;;10 Oca', '4;00.00.0000;Devam'],
    [[2], [4]],
  ],
  [
    'who is paid his wage and allowances less an advance: they are net',
    '2026-01',
    ['Maaş;Yol;Toplam;Avans;Kalan', '40.000;1.000;41.000;5.000;36.000'],
    [],
  ],
  [
    'a day’s wage that the days make the pay, with what else a total holds',
    '2025-11',
    ['Ücret;Gün;Tutar;Yemek;Genel Toplam', '1.000;30;30.000;2.000;32.000', '1.200;12;14.400;800;15.200'],
    [
      [30_000, 2_000],
      [14_400, 800],
    ],
  ],
  [
    'pay for leave in a total that holds a leaver’s severance pay, too',
    '2025-12',
    [
      'Gün;Brüt Ücret;Kıdem Tazminatı;Yıllık İzin Ücreti;Toplam',
      '30;60.000;0;0;60.000',
      '10;20.000;90.000;14.000;124.000',
    ],
    [[60_000], [20_000, 14_000]],
  ],
  [
    'agreed wages with their net pay',
    '2026-01',
    ['Giriş;Çıkış;Brüt Ücret;Net Ücret', '01.04.2020;;60.000;45.000', '01.04.2020;15.01.2026;40.000;31.000'],
    [[60_000], [20_000]],
  ],
  [
    'days that only remarks tell',
    '2025-11',
    [
      'Brüt;Not',
      '60.000;5 gün ücretsiz izinli',
      '60.000;12 gün çalıştı',
      "60.000;20 Kasım'da başladı",
      '60.000;20.11 çıkış',
    ],
    [[50_000], [24_000], [22_000], [40_000]],
  ],
  [
    'days and a degree of disability in one remark',
    '2026-01',
    ['Brüt;Açıklama', '60.000;5 gün ücretsiz izinli, 2. derece engelli', '60.000;Emekli'],
    [[50_000], [60_000]],
  ],
  [
    'a leaver who missed a day',
    '2025-11',
    ['Brüt;Açıklama', '60.000;23.11.2025 tarihinde ayrıldı, 1 gün devamsız', '60.000;'],
    [[44_000], [60_000]],
  ],
  [
    'a day’s wage without a word of the gross',
    '2026-01',
    ['Yevmiye;Gün;Tutar;İkramiye', '1.500;20;30.000;1.000', '1.333,33;30;40.000;0'],
    [[30_000, 1_000], [40_000]],
  ],
  [
    'what a late raise brings for the months before',
    '2026-03',
    ['Brüt Ücret;Geriye Dönük Ücret Farkı', '60.000;20.000', '50.000;0'],
    [[60_000, 20_000], [50_000]],
  ],
  ['a total that names no parts', '2026-01', ['Brüt Ücret;Toplam Kazanç', '60.000;63.000'], [[63_000, null]]],
  [
    'a gross that only the tax base shows',
    '2026-01',
    ['Brüt Ücret;Gün;GV Matrahı', '60.000;20;34.000'],
    [[40_000]],
  ],
  [
    'a gross of another name, which the tax bases show, though not for a pensioner',
    '2026-01',
    [
      'Ücret Tutarı;Gün;Ay İçi Kazanç;GV Matrahı',
      '60.000;20;40.000;34.000',
      '50.000;30;55.000;46.750',
      '70.000;30;70.000;64.750',
      '400.000;30;400.000;355.409,50',
    ],
    [[40_000], [55_000], [70_000], [400_000]],
  ],
  [
    'a cumulative base that holds the month’s own, as that of a newcomer shows',
    '2026-07',
    [
      'İşe Giriş;Brüt Ücret;SGK İşçi;İşsizlik;Kümülatif Matrah',
      '01.01.2020;60.000;8.400;600;357.000',
      '06.07.2026;40.000;5.600;400;34.000',
    ],
    [
      [60_000, null, 306_000],
      [40_000, null, 0],
    ],
  ],
  [
    'or that of somebody who has earned the same since January',
    '2026-07',
    ['Brüt Ücret;Kümülatif Matrah', '60.000;357.000', '50.000;200.000'],
    [
      [60_000, null, 306_000],
      [50_000, null, 157_500],
    ],
  ],
  [
    'the same beside a bonus called “Prim”',
    '2026-07',
    [
      'İşe Giriş;Ücret;Prim;Toplam Kazanç;SGK İşçi;İşsizlik;Kümülatif Matrah',
      '01.01.2020;50.000;10.000;60.000;8.400;600;357.000',
      '06.07.2026;40.000;0;40.000;5.600;400;34.000',
    ],
    [
      [50_000, 10_000, 306_000],
      [40_000, 0, 0],
    ],
  ],
  [
    'January’s cumulative base as the month’s own, which tells who draws a pension',
    '2026-01',
    ['Brüt Ücret;Kümülatif Matrah', '60.000;51.000', '60.000;48.000', '60.000;55.500'],
    [
      [60_000, null, null, false],
      [60_000, null, null, false],
      [60_000, null, null, true],
    ],
  ],
  [
    'a premium base that isn’t everybody’s gross',
    '2026-01',
    [
      'Ücret;SGK Matrahı;GV Matrahı',
      '60.000;65.000;55.250',
      '70.000;75.000;63.750',
      '400.000;297.270;355.409,50',
    ],
    [[60_000], [70_000], [400_000]],
  ],
  [
    'pensioners by premiums whose headings name their rates',
    '2026-01',
    ['Brüt;SGK %14;İşsizlik %1', '50.000;3.750;0', '50.000;7.000;500'],
    [
      [50_000, null, null, true],
      [50_000, null, null, false],
    ],
  ],
  [
    'pensioners by their premium or tax base alone',
    '2026-01',
    ['Brüt;SGK İşçi;Vergi Matrahı', '50.000;3.750;', '50.000;;46.250', '50.000;7.000;42.500'],
    [
      [50_000, null, null, true],
      [50_000, null, null, true],
      [50_000, null, null, false],
    ],
  ],
  [
    'pay for leave that a leaver hadn’t taken',
    '2026-01',
    ['Hak Edilen;Kullanılmayan İzin Ücreti', '40.000;12.000'],
    [[40_000, 12_000]],
  ],
  [
    'the premium withheld',
    '2026-01',
    ['Brüt Ücret;Prim;İşsizlik;Net', '45.000;6.300;450;36.632,98'],
    [[45_000, null]],
  ],
  [
    'the premium, capped for one',
    '2026-01',
    ['Brüt Ücret;Prim', '45.000;6.300', '400.000;41.617,80'],
    [
      [45_000, null],
      [400_000, null],
    ],
  ],
  [
    'the premium of the days',
    '2026-01',
    ['Brüt Ücret;Gün;Prim', '60.000;20;5.600', '60.000;30;8.400'],
    [
      [40_000, null],
      [60_000, null],
    ],
  ],
  [
    'a premium under its group',
    '2026-01',
    [';SGK;', 'Brüt;Matrah;Prim', '45.000;45.000;6.300'],
    [[45_000, null]],
  ],
  [
    'a bonus',
    '2026-01',
    ['Brüt Ücret;Prim', '45.000;6.300', '50.000;6.300'],
    [
      [45_000, 6300],
      [50_000, 6300],
    ],
  ],
  [
    'a cumulative base with the month’s own',
    '2026-07',
    ['Brüt Ücret;GV Matrahı;Kümülatif GV Matrahı', '60.000;51.000;357.000'],
    [[60_000, null, 306_000]],
  ],
  [
    'the base before beside it',
    '2026-07',
    ['Brüt Ücret;Kümülatif GV Matrahı;Devreden GV Matrahı', '60.000;357.000;306.000'],
    [[60_000, null, 306_000]],
  ],
  [
    'a cumulative base that the sums show to be the one before',
    '2026-07',
    ['Brüt Ücret;Kümülatif Matrah;GV Matrahı;Toplam Matrah', '60.000;306.000;51.000;357.000'],
    [[60_000, null, 306_000]],
  ],
  [
    'a cumulative base alone',
    '2026-07',
    ['Brüt Ücret;Kümülatif Matrah', '60.000;306.000'],
    [[60_000, null, 306_000]],
  ],
  [
    'January’s own base alone',
    '2026-01',
    ['Brüt Ücret;Kümülatif Matrah', '60.000;51.000', '200.000;170.000'],
    [
      [60_000, null, null],
      [200_000, null, null],
    ],
  ],
  [
    'our own table of the month before',
    '2026-07',
    ['Durum;Brüt toplam;Kümülatif matrah (ay sonu)', 'Hesaplandı;60.000;306.000'],
    [[60_000, null, 306_000]],
  ],
  [
    'that of December',
    '2026-01',
    ['Brüt toplam;Kümülatif matrah (ay sonu)', '60.000;612.000'],
    [[60_000, null, 0]],
  ],
  [
    'a bonus that only somebody above the ceiling was paid',
    '2026-01',
    [
      'Hakedilen;Brüt Tutar;SSK Primi;İşsizlik Primi;Vergi Matrahı;SGDP',
      '60.000;60.000;8.400;600;51.000;Hayır',
      '310.000;335.000;41.617,80;2.972,70;290.409,50;Hayır',
    ],
    [
      [60_000, null, null],
      [335_000, null, null],
    ],
  ],
  [
    'the gross of a wage that was agreed net',
    '2026-01',
    ['Ücret Şekli;Anlaşılan Net;Brüt Ücret', 'Net;28.075,50;33.030'],
    [[33_030, null, null]],
  ],
  [
    'a bonus above the ceiling that the tax base shows within the gross',
    '2026-03',
    [
      'Brüt;İkramiye;SSK Primi;İşsizlik Primi;Vergi Matrahı;SGDP',
      '60.000;0;8.400;600;51.000;Hayır',
      '350.000;5.000;41.617,80;2.972,70;305.409,50;Hayır',
    ],
    [
      [60_000, 0],
      [345_000, 5_000],
    ],
  ],
  [
    'the hours of a whole month’s work, which are no overtime',
    '2026-01',
    ['Brüt;Mesai Saati', '60.000;225', '60.000;210'],
    [
      [60_000, null],
      [60_000, null],
    ],
  ],
  [
    'hours of overtime beside what one of them is paid',
    '2026-01',
    ['Brüt;Mesai Saati;Mesai Ücreti', '45.000;10;300', '60.000;2;400'],
    [
      [45_000, 3_000],
      [60_000, 800],
    ],
  ],
  [
    'who is paid more than taxes leave of a gross wage',
    '2026-01',
    ['Maaş;Avans;Ceza;Kesinti;Ödenecek', '45.000;5.000;0;0;40.000', '45.000;0;500;200;44.300'],
    [],
  ],
  [
    'premiums withheld under short headings',
    '2026-01',
    ['Brüt;SSK Kes.;İşsz. Primi', '60.000;8.400;600'],
    [[60_000, null]],
  ],
  [
    'bonuses that the premiums show within the gross',
    '2026-01',
    ['Brüt Kazanç;Ek Ödeme;SSK Primi', '70.000;10.000;9.800', '60.000;0;8.400'],
    [
      [60_000, 10_000],
      [60_000, 0],
    ],
  ],
  [
    'more than a whole month’s earnings',
    '2026-01',
    ['Normal Kazanç;Brüt Tutar', '60.000;65.000', '50.000;50.000'],
    [[65_000], [50_000]],
  ],
  [
    'pensioners by their status',
    '2026-01',
    ['Brüt;SGK Statüsü', '1;Emekli', '1;Normal'],
    [
      [1, null, null, true],
      [1, null, null, false],
    ],
  ],
  [
    'pensioners by yes and no',
    '2026-01',
    ['Brüt;Emekli (E/H)', '1;E', '1;H'],
    [
      [1, null, null, true],
      [1, null, null, false],
    ],
  ],
  [
    'pensioners by the declaration’s code',
    '2026-01',
    ['Brüt;Belge Türü', '1;02', '1;1', '1;7'],
    [
      [1, null, null, true],
      [1, null, null, false],
    ],
  ],
  [
    'pensioners by what is withheld',
    '2026-01',
    ['Brüt;SGK İşçi;İşsizlik;Net', '50.000;3.750;0;44.000', '50.000;7.000;500;40.000'],
    [
      [50_000, null, null, true],
      [50_000, null, null, false],
    ],
  ],
  [
    'who is paid net, by the day or in euros',
    '2026-01',
    ['Ücret;Ücret Türü;Para Birimi', '40.000;Net;TL', '1.500;Günlük;TL', '3.000;Brüt;EUR', '45.000;Brüt;TL'],
    [[45_000]],
  ],
  [
    'who is paid all of his wage but an advance: it is a net one',
    '2026-01',
    ['Maaş;Avans;Kalan', '40.000;5.000;35.000', '35.000;;35.000'],
    [],
  ],
  ['who agreed on a net wage', '2026-01', ['Anlaşma;Ücret', 'Netten;1', 'Brütten;2'], [[2]]],
  [
    'a day’s wage with the month’s pay',
    '2026-01',
    ['Ücret;Ücret Türü;Gün;Hak Edilen', '1.500;Günlük;20;30.000'],
    [[30_000]],
  ],
  [
    'who left before the month or comes after it',
    '2026-01',
    [
      'Giriş Tarihi;Çıkış Tarihi;Brüt',
      '01.01.2020;31.12.2025;1',
      '01.02.2026;;2',
      '01.01.2020;10.01.2026;3',
      '01.01.2026;31.03.2025;4',
    ],
    [[3], [4]],
  ],
  [
    'who left by his status',
    '2026-01',
    ['Brüt;Durum;Gün', '1;Ayrıldı;', '2;Ayrıldı;12', '3;Aktif;30', '4;Terminated;'],
    [[2], [3]],
  ],
  ['rows of other months', '2026-02', ['Ay;Brüt', 'Ocak;1', 'Şubat;2', '2026/02;3', '02.2025;4'], [[2], [3]]],
  ['trainees', '2026-01', ['Görevi;Brüt', 'Stajyer;1', 'Şef;2'], [[2]]],
])('%s', (_what, period, [headings = '', ...lines], expected) => {
  // A leading semicolon marks a case whose headings take two rows, with the group's name in the
  // upper one.
  const isDouble = headings.startsWith(';');
  // The first line of such a case is the second row of headings, so it gets “Ad Soyad” where the
  // others get a person's name. Splitting leaves each cell as text, as in a file of plain values,
  // so the reader must parse numbers and dates itself.
  const people = lines.map((line, at) => [
    isDouble && !at ? 'Ad Soyad' : `Kişi ${'ABCD'[at]}`,
    ...line.split(';'),
  ]);
  // Worked example: ten hours of overtime on 45,000 are 10 × 200 × 1.5 = 3,000, and “7:30” is read
  // as 7.5 hours, 2,250. But 681.49 beside 169,000 is an amount, since nobody works so many hours
  // on top.
  const list = read([[isDouble ? '' : 'Ad Soyad', ...headings.split(';')], ...people], period);
  // The `&&` keeps null and 0 as they are, so a cell that was not read stays distinct from one
  // that says zero. Amounts turn from kuruş to lira to match the table.
  const found = list?.rows.map((row) => [
    row.grossMinor && row.grossMinor / 100,
    row.extraPaymentsMinor && row.extraPaymentsMinor / 100,
    row.cumulativeBaseMinor && row.cumulativeBaseMinor / 100,
    row.sgdp,
  ]);
  // A row is cut to the length that its case lists, so a case names only the fields that it is
  // about. For the cumulative base, 357,000 less July's own 51,000 gives 306,000, the base before
  // the month.
  expect(found?.map((row, at) => row.slice(0, expected[at]?.length))).toEqual(expected);
  // Whoever isn't expected must have been counted as skipped, and not just be lost. The second row
  // of headings is among the lines but is no person, hence the subtraction.
  expect(list?.skippedRows).toBe(people.length - expected.length - Number(isDouble));
});

// Four headings are abbreviations that could mean days present or days absent. The other person's
// cell tells which: 30 beside 12 are days of pay, and 60,000 × 12 / 30 = 24,000; 0 beside 6 are
// absences, and 24 / 30 leave 48,000.
test.each([
  ['P.Gün', 12, 24_000],
  ['PGS', 12, 24_000],
  ['Devams.', 6, 48_000],
  ['Eksik G.', 6, 48_000],
  ['İzin Hakkı', 14, 60_000],
  ['Ödeme Günü', 15, 60_000],
])('“%s” is told by its counts: %i leave %i', (heading, count, wage) => {
  // Where the expected wage is 48,000 the column counts absences, and whoever was there all month
  // has 0 in it.
  const full = wage === 48_000 ? 0 : 30;
  // “Öğretmen” heads the names and “Ocak Maaşı” the wages, so neither column has its usual title
  // either.
  const rows = [
    ['Öğretmen', heading, 'Ocak Maaşı'],
    ['Ayşe Ak', full, 60_000],
    ['Bora Er', count, 60_000],
  ];
  // A right to 14 days of leave and a payment on the 15th are no days of the month, and there Bora
  // keeps all of his 60,000.
  expect(read(rows)?.rows).toMatchObject([{ name: 'Ayşe Ak' }, { name: 'Bora Er', grossMinor: wage * 100 }]);
});

test.each<[string, string, object[]]>([
  ['Durum', 'İş akdi feshedildi', []],
  ['Not', 'Çıkışı yapıldı', []],
  ['Not', 'İzne çıktı', [{ sgdp: false }]],
  ['Not', '02.03.2020 işe girdi, emekli', [{ sgdp: true }]],
  ['Not', 'İkinci işveren', [{ applyMinimumWageExemption: false }]],
  ['Asgari Ücret İstisnası', 'Yok', [{ applyMinimumWageExemption: false }]],
  ['Aktif mi', 'Hayır', []],
  ['Durum', 'Deneme süresinde', [{ sgdp: false }]],
  ['Görevi', 'Lise Stajyeri', []],
  ['Ücret Türü', 'G', []],
  ['N/B', 'N', []],
  ['SGDP', '✓', [{ sgdp: true }]],
  ['Belge Kodu', '2', [{ sgdp: true }]],
  ['Özür Oranı', '60', [{ disabilityDegree: 2 }]],
])('“%s: %s” is understood', (heading, cell, people) => {
  // One person and one cell beside the wage, so nothing but that cell can explain the result.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', heading],
    ['Ayşe', 60_000, cell],
  ];
  const list = read(rows);
  // An empty array expects that the person is left out: dismissed, a trainee, or paid by the day
  // or net. “İzne çıktı” uses the verb of leaving, but for a leave, and “Deneme süresinde” says
  // nothing that matters.
  expect(list?.rows).toHaveLength(people.length);
  // Checked after the count, because matching alone would not show whether somebody is on the list
  // who should not be.
  expect(list?.rows).toMatchObject(people);
});

test('marks of attendance tell the days', () => {
  // November has 30 days, so a day's share is exactly a thirtieth of the wage and the expected
  // amounts stay round.
  const days = Array.from({ length: 30 }, (_, at) => at + 1);
  // Leaves each seventh day blank for everybody, as a day of rest that nobody marks.
  const marks = (mark: (day: number) => string) => days.map((day) => (day % 7 ? mark(day) : ''));
  // Bora's first mark is on the 22nd, as the 21st is a blank day of rest. From there to the 30th
  // are nine days, the blank 28th among them: 60,000 × 9 / 30 = 18,000. Can's three days of unpaid
  // leave leave 54,000.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', ...days],
    ['Ayşe', 60_000, ...marks(() => 'X')],
    ['Bora', 60_000, ...marks((day) => (day > 20 ? 'X' : ''))],
    ['Can', 60_000, ...marks((day) => (day > 3 ? 'X' : 'Üİ'))],
  ];
  expect(read(rows, '2025-11')?.rows.map(({ grossMinor }) => grossMinor)).toEqual([
    60_000_00, 18_000_00, 54_000_00,
  ]);
  // The same days written as full dates.
  const dated = days.map((day) => `${String(day).padStart(2, '0')}.11.2025`);
  // A payroll month that runs from the 26th: the first six columns are 26 to 31, the others 1 to
  // 24. The numbers don't rise throughout, and must still be known as days.
  const from26th = days.map((day) => (day < 7 ? day + 25 : day - 6));
  // Each way to title the days must give the same wages, so the titles alone change while the
  // marks stay in place.
  for (const titles of [dated, from26th, days.map((day) => `${day} Kas`), days.map((day) => `${day}. Gün`)])
    expect(read([['Ad Soyad', 'Brüt Ücret', ...titles], ...rows.slice(1)], '2025-11')?.rows).toMatchObject([
      { grossMinor: 60_000_00 },
      { grossMinor: 18_000_00 },
      { grossMinor: 54_000_00 },
    ]);
  // Ece has only marks of unpaid leave and of rest, so she has no day of pay and is left out; her
  // days of rest alone must not earn anything.
  const unpaid = ['Ece', 60_000, ...days.map((day) => (day % 7 ? 'Üİ' : 'HT'))];
  expect(read([...rows, unpaid], '2025-11')?.rows).toHaveLength(3);
  // Without a single mark it is open whether Ece was away or whether nobody filled in her row, so
  // the list asks for her days instead of leaving her out.
  const unmarked = read([...rows, ['Ece', 60_000]], '2025-11');
  expect(unmarked?.warnings.join()).toContain('(Ece: günleri boş); gününü');
  // Adds a last column, whose heading is the first entry of `total` and stands in the row of
  // headings. Ece takes the last entry, with three sick days at the start.
  const withSick = (total: readonly (string | number)[]) => [
    ...rows.map((row, at) => [...row, total[at] ?? '']),
    ['Ece', 60_000, ...days.map((day) => (day > 3 ? 'X' : 'R')), total.at(-1) ?? ''],
  ];
  // The sheet's own count decides what sick days are worth. Here it has 27 for Ece, and 27 / 30 of
  // 60,000 are 54,000.
  expect(read(withSick(['Toplam', 30, 10, 27, 27]), '2025-11')?.rows.at(-1)?.grossMinor).toBe(54_000_00);
  // With 30 in the same cell her sick days were counted as paid, so her wage stays whole, and the
  // mark “R” needs no question.
  expect(read(withSick(['Toplam', 30, 10, 27, 30]), '2025-11')?.rows.at(-1)?.grossMinor).toBe(60_000_00);
  expect(read(withSick(['Toplam', 30, 10, 27, 30]), '2025-11')?.warnings.join()).not.toContain('“R”');
  // The last column now holds hours of overtime. Its 27 beside Ece must not pass for days, though
  // it looks the same as before.
  const uncounted = read(withSick(['FM Saat', 12, 0, 8, 27]), '2025-11');
  expect(uncounted?.rows.at(-1)?.grossMinor).toBe(60_000_00);
  // Nothing in the sheet tells whether the sick days are paid, so the wage stays whole and the
  // mark is asked about.
  expect(uncounted?.warnings.join()).toContain('(Ece: 3 gün “R”); gününü');
});

test.each(['', '-', 0])('an office rests on Saturdays where its workshop doesn’t, marked “%s”', (rest) => {
  const days = Array.from({ length: 30 }, (_, at) => at + 1);
  // Two people rest on one day of seven and the third on two, so the third has fewer marked days.
  // The difference comes from a weekly pattern and not from absence, and nobody's wage is cut. A
  // zero or a dash must be read as rest like an empty cell.
  const rows = [1, 1, 2].map((rests, at) => [
    `Kişi ${at}`,
    60_000,
    ...days.map((day) => ((day - 1) % 7 < rests ? rest : 9)),
  ]);
  const list = read([['Ad Soyad', 'Brüt Ücret', ...days], ...rows], '2025-11');
  // The expected wages are built from the rows, so each person must have the full 60,000.
  expect(list?.rows.map(({ grossMinor }) => grossMinor)).toEqual(rows.map(() => 60_000_00));
});

// Here no day is blank for everybody, since the day of rest moves on by one from person to person.
// Each row must be judged by its own rhythm.
test.each(['', '-', 0])('weekly rests in turn are paid, whether marked “%s” or not at all', (rest) => {
  const days = Array.from({ length: 31 }, (_, at) => at + 1);
  const staff = ['Ayşe', 'Bora', 'Can', 'Ece', 'Gül'].map((name, at) => [
    name,
    60_000,
    ...days.map((day) => {
      // Checked before the rest, so that all three days of Gül's unpaid leave are marked. They
      // leave 27 / 30 of 60,000, which is 54,000.
      if (name === 'Gül' && day > 3 && day < 7) return 'Üİ';
      // Ece is blank from the 21st to the 25th, and the 25th is her own day of rest. So four days
      // are missing, not five: 60,000 × 26 / 30 = 52,000.
      return (day + at) % 7 === 0 || (name === 'Ece' && day > 20 && day < 26) ? rest : 1;
    }),
  ]);
  expect(
    read([['Ad Soyad', 'Brüt Ücret', ...days], ...staff], '2026-01')?.rows.map(
      ({ grossMinor }) => grossMinor,
    ),
  ).toEqual([60_000_00, 60_000_00, 60_000_00, 52_000_00, 54_000_00]);
  // Three days a week are part-time work.
  const partTime = ['Ada', 'Cem', 'Eda', 'Naz', 'Su', 'Tan'].map((name, at) => [
    name,
    60_000,
    ...days.map((day) => ((at < 2 ? [1, 2, 3, 4, 5, 6] : [1, 3, 5]).includes((day + at) % 7) ? 1 : rest)),
  ]);
  // The first two come on six days a week, the other four on three. The pattern of three can't be
  // weekly rest, so their wage is cut, while those with six keep all of it. The second person is
  // skipped in the destructuring.
  const [full, , part] = read([['Ad Soyad', 'Brüt Ücret', ...days], ...partTime], '2026-01')?.rows ?? [];
  // Only a bound is checked for the part-timer: less than two thirds of the wage.
  expect([full?.grossMinor, Number(part?.grossMinor) < 40_000_00]).toEqual([60_000_00, true]);
});

/**
 * The days of a month of 31, shared by the headings and the marks of the next test.
 */
const MONTH = Array.from({ length: 31 }, (_, at) => at + 1);
/**
 * Begins with a Sunday, as March 2026 does, so the names agree with the numbers above them. The
 * fallback is for the type alone, since the remainder never leaves the seven names.
 */
const WEEKDAYS = MONTH.map((day) => ['Pz', 'Pt', 'Sa', 'Ça', 'Pe', 'Cu', 'Ct'][(day - 1) % 7] ?? '');
test.each<[string, Row[]]>([
  [
    'below them the days’ names',
    [
      ['Ad Soyad', 'Brüt Ücret', ...MONTH],
      ['', '', ...WEEKDAYS],
    ],
  ],
  [
    'above them the days’ names',
    [
      ['', '', ...WEEKDAYS],
      ['Ad Soyad', 'Brüt Ücret', ...MONTH],
    ],
  ],
  [
    'their names among the headings',
    [
      ['', '', ...MONTH],
      ['Ad Soyad', 'Brüt Ücret', ...WEEKDAYS],
    ],
  ],
  [
    'both below “GÜNLER”',
    [
      ['Ad Soyad', 'Brüt Ücret', 'GÜNLER'],
      ['', '', ...MONTH],
      ['', '', ...WEEKDAYS],
    ],
  ],
])('an attendance sheet’s days may have rows of their own: %s', (_, headings) => {
  // Sundays are blank for everybody. Bora is also blank before the 10th, and from there to the
  // 31st he has 22 days: 45,000 × 22 / 30 = 33,000.
  const staff = ['Ayşe', 'Bora', 'Can'].map((name, at) => [
    name,
    45_000,
    ...MONTH.map((day) => (day % 7 === 1 || (at === 1 && day < 10) ? '' : 'X')),
  ]);
  // The title comes first, so the headings never start in the first row. The rows of numbers and
  // names must not be read as people: matching a list demands the same length, here three.
  expect(read([['MART 2026 PUANTAJ'], ...headings, ...staff], '2026-03')?.rows).toMatchObject([
    { grossMinor: 45_000_00 },
    { grossMinor: 33_000_00 },
    { grossMinor: 45_000_00 },
  ]);
});

test.each([
  ['DZ', 54_000, false],
  ['GM', 54_000, false],
  ['Ü', 60_000, true],
  ['Yİ', 60_000, false],
])('three days marked “%s” leave %i of a wage, and an open question: %s', (mark, wage, isOpen) => {
  const days = Array.from({ length: 31 }, (_, at) => at + 1);
  // Marks the 11th to the 13th and leaves all other days worked, so the three days are the only
  // difference from Ayşe.
  const marks = days.map((day) => (day > 10 && day < 14 ? mark : 'X'));
  // Ayşe's full row shows that “X” means work, which the marks of one person alone would not
  // prove.
  const staff = [
    ['Ayşe', 60_000, ...days.map(() => 'X')],
    ['Bora', 60_000, ...marks],
  ];
  const list = read([['Ad Soyad', 'Brüt Ücret', ...days], ...staff], '2026-01');
  // Three unpaid days take 3 / 30 of 60,000. A paid leave takes nothing, and neither does a mark
  // that could be paid or unpaid.
  expect(list?.rows.at(-1)?.grossMinor).toBe(wage * 100);
  // The single letter “Ü” doesn't tell which it is, so it keeps the wage and is asked about. The
  // clear marks must raise no question.
  expect(list?.warnings.join().includes(`(Bora: 3 gün “${mark}”)`)).toBe(isOpen);
});

test.each<[string, (day: number, person: number) => string]>([
  ['guards who work a day and rest two', (day, person) => ((day + person) % 3 ? '' : '24')],
  ['guards who rest as many days as they work', (day, person) => ((day + person) % 4 < 2 ? '12' : '')],
  ['day and night shifts', (day, person) => (day % 7 ? 'GA'.charAt((day + person) % 2) : 'HT')],
  ['a Sunday for another day', (day, person) => ((person || day > 7 ? day % 7 === 0 : day === 2) ? '' : 'X')],
])('marks that leave nobody’s month short: %s', (_, markOf) => {
  // January has 31 days, so none of the patterns fits the month evenly, and their counts differ
  // from person to person.
  const days = Array.from({ length: 31 }, (_, at) => at + 1);
  // Blank days outnumber the marked ones for guards who work one day in three. The place in the
  // list shifts each rhythm, so no two people need rest on the same day.
  const staff = ['Ayşe', 'Bora', 'Can'].map((name, at) => [
    name,
    60_000,
    ...days.map((day) => markOf(day, at)),
  ]);
  // In the last case the first person rests on the 2nd instead of the 7th. A single exchanged day
  // is neither an absence nor a new rhythm.
  expect(read([['Ad Soyad', 'Brüt Ücret', ...days], ...staff], '2026-01')?.rows).toMatchObject(
    staff.map(() => ({ grossMinor: 60_000_00 })),
  );
});

test.each(['Eksik Gün', 'Fiili Gün'])(
  'beside “%s” guards are paid whole though others came later',
  (heading) => {
    const days = Array.from({ length: 30 }, (_, at) => at + 1);
    // The guards come every third day, two of them only since the 16th. By the shift of the rhythm
    // the third person's first mark is on the 17th and the fourth's on the 16th, which leaves 14
    // and 15 days.
    const staff = [1, 1, 16, 16].map((from, at) => {
      const marks = days.map((day) => (day >= from && (day + at) % 3 === 1 ? 'X' : ''));
      // Beside “Fiili Gün” the count is that of the marks, about a third of the month, and must
      // not cut the wage to a third. Beside “Eksik Gün” the column is left empty, as nobody filled
      // it in.
      const count = heading === 'Fiili Gün' ? marks.filter(Boolean).length : '';
      return [`Ayşe ${'ABCD'.charAt(at)}k`, 60_000, ...marks, count];
    });
    const list = read([['Ad Soyad', 'Brüt Ücret', ...days, heading], ...staff], '2026-04');
    // 60,000 × 14 / 30 = 28,000 and × 15 / 30 = 30,000. The first two keep their whole wage
    // although ten marks are all they have.
    expect(list?.rows.map(({ grossMinor }) => grossMinor)).toEqual(
      [60_000, 60_000, 28_000, 30_000].map((lira) => lira * 100),
    );
  },
);

test('who was on paid leave has a whole month beside a count of work, where nobody marks Sundays', () => {
  const days = Array.from({ length: 31 }, (_, at) => at + 1);
  const staff = ['Ayşe', 'Bora', 'Can'].map((name, at) => {
    // Ayşe is on paid leave for the first six days; the others work. The days that divide by seven
    // are blank for everybody.
    const marks = days.map((day) => (day % 7 ? (at || day > 6 ? 'X' : 'Yİ') : ''));
    // The last column counts the marks of work alone: 21 for Ayşe and 27 for the others, though
    // all three have a whole month.
    return [name, 60_000, ...marks, marks.filter((mark) => mark === 'X').length];
  });
  const list = read([['Ad Soyad', 'Brüt Ücret', ...days, 'Çalışılan Gün'], ...staff], '2026-01');
  // Null days mean a full month. Taking the count would cut even those who never missed a day, as
  // it leaves out the days of rest.
  expect(list?.rows).toMatchObject(staff.map(() => ({ grossMinor: 60_000_00, days: null })));
});

test('ten days of 24 hours are a guard’s whole month, twelve premium days of half-days a part-timer’s', () => {
  const days = Array.from({ length: 31 }, (_, at) => at + 1);
  // Two people with the same marks and the same count, so no colleague with a fuller month gives a
  // measure. Only the rhythm and the count can tell what the number means.
  const countOf = (told: number, comes: (day: number) => boolean) => {
    const staff = ['Ayşe', 'Bora'].map((name) => [
      name,
      60_000,
      ...days.map((day) => (comes(day) ? 'X' : '')),
      told,
    ]);
    return read([['Ad Soyad', 'Brüt Ücret', ...days, 'Çalışılan Gün'], ...staff], '2026-01')?.rows[0]?.days;
  };
  // One day in three gives exactly ten marks, a guard's full month. Twelve beside 23 marked days
  // can't count the marks and is therefore a number of premium days, and so are the 13 beside
  // three days a week.
  expect([
    countOf(10, (day) => day % 3 === 0),
    countOf(12, (day) => day % 7 < 5),
    countOf(13, (day) => [1, 3, 5].includes(day % 7)),
  ]).toEqual([null, 12, 13]);
});

test.each([
  [12, 31],
  [1, 20],
])(
  'the only employee, there from the %s. to the %s., has the premium days that the list counts',
  (from, to) => {
    const days = Array.from({ length: 31 }, (_, at) => at + 1);
    // From the 12th to the 31st and from the 1st to the 20th are 20 days each, with Sundays inside
    // them blank. The marks are fewer than 20, yet the list's count includes the Sundays.
    const marks = days.map((day) => (day >= from && day <= to && day % 7 !== 4 ? 'X' : ''));
    const rows = [
      ['Ad Soyad', 'Brüt Ücret', ...days, 'Gün'],
      ['Ayşe', 60_000, ...marks, 20],
    ];
    // With one employee there is nobody to compare with, so the span between first and last mark
    // must confirm the count.
    expect(read(rows, '2026-01')?.rows[0]?.days).toBe(20);
  },
);

test('the numbered columns of a payroll are no days of attendance', () => {
  // Twenty-eight titles such as “1. A” rise like the days of a month. What follows each number is
  // a name of its own, which days don't have.
  const titles = Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZÇĞ', (name, at) => `${at + 1}. ${name}`);
  // Compares by identity: titles that aren't days must come back as the same array, not as an
  // equal copy.
  expect(withPlainDays(titles)).toBe(titles);
  const headings = ['Ad Soyad', 'Brüt Ücret', ...titles];
  const numbers = headings.map((_, at) => at + 1);
  // A row that merely numbers the columns may stand above or below the headings. Below them it
  // looks like a person named 1 with a wage of 2.
  expect(read([numbers, headings, ['Ayşe', 60_000]])?.rows).toMatchObject([{ grossMinor: 60_000_00 }]);
  expect(read([headings, numbers, ['Ayşe', 60_000]])?.rows).toMatchObject([{ grossMinor: 60_000_00 }]);
  // With three columns the numbers 1, 2, 3 are too few to look like a calendar, and the row must
  // still not become an employee.
  const short = [
    ['Ad Soyad', 'Brüt Ücret', 'Gün'],
    [1, 2, 3],
    ['Ayşe', 60_000, 30],
  ];
  expect(read(short)?.rows).toMatchObject([{ grossMinor: 60_000_00 }]);
});

test('beside a count of the days of work the marks tell those of rest and leave that are paid, too', () => {
  const days = Array.from({ length: 31 }, (_, at) => at + 1);
  const staff = ['Ayşe', 'Bora', 'Can', 'Ece', 'Gül', 'Oya'].map((name, at) => {
    // Each person rests on another day of the week. On the 9th to the 11th Ayşe is on paid leave
    // and Bora is absent, which the count of worked days lowers alike.
    const marks = days.map((day) => {
      if ((day + at) % 7 === 0) return 'HT';
      return day < 9 || day > 11 ? 'X' : ({ Ayşe: 'Yİ', Bora: 'D' }[name] ?? 'X');
    });
    // The count holds only “X”, so paid leave and rest are missing from it and must come back by
    // way of the marks.
    return [name, 60_000, ...marks, marks.filter((mark) => mark === 'X').length];
  });
  const list = read([['Ad Soyad', 'Brüt Ücret', ...days, 'Çalışılan Gün'], ...staff], '2026-01');
  // Bora loses his three days, 60,000 × 27 / 30 = 54,000, and Ayşe nothing, although the counts
  // for both fall short by the same days.
  expect(list?.rows.map(({ grossMinor }) => grossMinor)).toEqual(
    [60_000, 54_000, 60_000, 60_000, 60_000, 60_000].map((lira) => lira * 100),
  );
  // The count was explained by the marks, so no note may say that it was taken for days of work.
  expect(list?.warnings.join()).not.toContain('iş günü sayıldı');
});

test.each([
  ['Çalışılan Gün', 'X', (marks: readonly string[]) => marks.filter((mark) => mark === 'X').length],
  [
    'Toplam Gün',
    'X',
    (marks: readonly string[]) =>
      marks.findLastIndex(Boolean) -
      marks.findIndex(Boolean) +
      1 -
      marks.filter((mark) => mark === 'Üİ').length,
  ],
  ['Devamsızlık', 'X', (marks: readonly string[]) => marks.filter((mark) => mark === 'Üİ').length || ''],
  ['Yaka No', 'G', () => 'A7'],
])(
  'beside “%s” the marks of attendance, “%s” for work, tell who came or was away',
  (heading, work, countOf) => {
    const days = Array.from({ length: 31 }, (_, at) => at + 1);
    // Bora comes only from the 10th on and has 22 days: 33,000 of 45,000. On the 11th and 12th Can
    // is on unpaid leave, which leaves 28 / 30, or 42,000, and Ece on paid leave, which costs
    // nothing.
    const staff = ['Ayşe', 'Bora', 'Can', 'Ece', 'Gül', 'Oya'].map((name) => {
      const marks = days.map((day) => {
        // Decided before the special marks, so Bora's days before the 10th and the Sundays stay
        // blank whoever the person is.
        if (day % 7 === 1 || (name === 'Bora' && day < 10)) return '';
        return day < 11 || day > 12 ? work : ({ Can: 'Üİ', Ece: 'Yİ' }[name] ?? work);
      });
      // The last column changes its meaning from case to case: worked days, days in the span,
      // absences, or a badge number. The last is no count at all, and the marks must then suffice.
      return [name, 45_000, ...marks, countOf(marks)];
    });
    const list = read([['Ad Soyad', 'Brüt Ücret', ...days, heading], ...staff], '2026-03');
    // One set of wages for all cases, so the last column may help but must never lead to a
    // different result.
    expect(list?.rows.map(({ grossMinor }) => grossMinor)).toEqual(
      [45_000, 33_000, 42_000, 45_000, 45_000, 45_000].map((lira) => lira * 100),
    );
  },
);

test.each([
  ['2026-03', 28, 3, 'Eksik Gün', 39_600],
  ['2026-03', 28, 3, 'Raporlu Gün', 39_600],
  ['2026-02', 25, 3, 'Rapor Günü', 39_600],
  ['2026-02', 28, 3, 'Raporlu Gün', 44_000],
  ['2026-02', 29, 1, 'Raporlu Gün', 42_533.33],
  ['2026-03', 30, 1, 'Raporlu Gün', 44_000],
])('in %s, %i days beside %i of “%s” pay %i', (period, days, missing, heading, gross) => {
  // Ayşe's row shows how the list counts a full month, by 28 days in February and 31 in March.
  // Without it, Bora's days could not be measured.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Gün', heading],
    ['Ayşe', 60_000, period === '2026-02' ? 28 : 31, 0],
    ['Bora', 44_000, days, missing],
  ];
  // In March 28 days beside three missing ones are 31, so three thirtieths are lost: 44,000 × 27 /
  // 30 = 39,600. In February 28 days beside three of sickness are already the full month, and the
  // wage stays whole; 29 and one give 42,533.33.
  expect(read(rows, period)?.rows.at(-1)?.grossMinor).toBe(gross * 100);
});

test.each([
  ['OCAK 2026 İKRAMİYE LİSTESİ', true],
  ['Ücret ve İkramiye Bordrosu', false],
  ['İkramiyeler ayrıca ödenecektir', false],
  ['Tutarlara dahil: yemek, yol, ikramiye', false],
  ['Brüt + ikramiye', false],
  ['Yemek, yol ve ikramiye', false],
  ['Prim ve İkramiye Listesi', true],
  ['Bordro Türü: İkramiye', true],
])('“%s” above a list tells of bonuses alone: %s', (title, isTold) => {
  // The list below is the same each time and would pass for plain wages. Only the title can say
  // that the amounts are a bonus.
  const rows = [[title], ['Ad Soyad', 'Brüt Tutar'], ['Ayşe', 60_000]];
  // A title that names the wage too, a sentence about when bonuses are paid, or one about what the
  // amounts include must not raise the question.
  expect(read(rows)?.warnings.some((text) => text.includes('İkramiyeyse'))).toBe(isTold);
});

test('who works in a department named “Hastane” was not ill', () => {
  // The name of the department begins like a word for being ill. Taken so, the missing days would
  // be sick days and could be counted otherwise; as it is, 27 days leave 44,000 × 27 / 30 =
  // 39,600.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Gün', 'Bölüm'],
    ['Ayşe', 60_000, 28, 'Mutfak'],
    ['Bora', 44_000, 27, 'Hastane'],
  ];
  expect(read(rows, '2026-02')?.rows.at(-1)?.grossMinor).toBe(39_600_00);
});

test('“Tarih” is when people came or left, as the heading above them says, and a day that only may change the pay is named', () => {
  // “Tarih” says nothing by itself. Below “YENİ GİRENLER” it is the first day: the 12th to the
  // 31st are 20 days, 30,000 of 45,000. Below “ÇIKANLAR” it is the last one, and ten days leave
  // 15,000.
  const list = read([
    ['Ad Soyad', 'Brüt Ücret', 'Tarih', 'Sözleşme Başlangıcı', 'Vardiya Primi', 'Nöbet Ücreti'],
    ['Ayşe', 60_000, '', '12.01.2026', 1_000, 500],
    ['YENİ GİRENLER'],
    ['Bora', 45_000, '12.01.2026'],
    ['ÇIKANLAR'],
    ['Can', 45_000, '10.01.2026'],
  ]);
  // Ayşe's contract date falls in the month too, but a contract may begin without the employment
  // doing so. She keeps her 60,000 and is named.
  expect(list?.rows).toMatchObject([
    { grossMinor: 60_000_00, extraPaymentsMinor: 1_000_00 },
    { grossMinor: 30_000_00 },
    { grossMinor: 15_000_00 },
  ]);
  // The shift bonus was added and needs no word, while the duty pay was not and is named with the
  // person who has it.
  expect(list?.warnings).toEqual(
    expect.arrayContaining([
      expect.stringContaining('(Ayşe: Sözleşme Başlangıcı 12.01.2026)'),
      expect.stringContaining('“Nöbet Ücreti” ücrete eklenmedi (Ayşe)'),
    ]),
  );
});

test.each([
  ['Giriş Tar.', '12.01.2026', 40_000],
  ['İşe Alım Trh', '12.01.2026', 40_000],
  ['Ayr. Tarihi', '10.01.2026', 20_000],
  ['Son İş Günü', '10.01.2026', 20_000],
  ['Doğum Tarihi', '10.01.1990', 60_000],
  ['Deneme Bitiş Tarihi', '10.01.2026', 60_000],
  ['Şubeye Giriş', '12.01.2026', 60_000],
])('“%s” %s leaves %i of a month’s wage', (heading, day, wage) => {
  // The date stands between name and wage, so the column can't be told by its place, only by its
  // heading.
  const rows = [
    ['Ad Soyad', heading, 'Brüt Ücret'],
    ['Ayşe', day, 60_000],
  ];
  // Coming on the 12th leaves 20 days, 40,000; leaving on the 10th leaves ten, 20,000. A birthday,
  // the end of a trial or a move to a branch changes nothing, though these dates look the same.
  expect(read(rows)?.rows).toMatchObject([{ grossMinor: wage * 100 }]);
});

test.each([
  [['NET MAAŞ LİSTESİ'], 0],
  [['Net Yazılım A.Ş. Maaş Listesi'], 1],
])('wages below “%s” are taken as it says', (title, people) => {
  // Net wages can't be read as gross, so nobody is left of the first list. In the second the same
  // word is part of a company's name.
  expect(read([title, ['Ad Soyad', 'Maaş'], ['Ayşe', 40_000]])?.rows).toHaveLength(people);
});

test.each([
  ['Engellilik Oranı', ['%45', 60, 0.8, '%39', ''], [3, 2, 1, 0, 0]],
  ['Engelli', ['%45', 60, 0.8, 'II. derece', 1, 'Evet', 'Hayır'], [3, 2, 1, 2, 1, 0, 0]],
])(
  'the lost share of somebody’s working capacity tells his degree also under “%s”',
  (heading, told, degrees) => {
    // One person for each cell, since the same column mixes ways of writing: “%45”, the number 60
    // and the fraction 0.8.
    const rows = [
      ['Ad Soyad', 'Brüt Ücret', heading],
      ...told.map((cell, at) => [`Kişi ${at}`, 60_000, cell]),
    ];
    // 80 % gives the first degree, 60 % the second and 45 % the third; 39 % gives none. Under
    // “Engelli” a plain 1 is a degree, not one per cent, while “Evet” names no degree and leaves
    // 0.
    expect(read(rows)?.rows.map(({ disabilityDegree }) => disabilityDegree)).toEqual(degrees);
  },
);

test.each([
  ['2026-01', 'Eksik Gün', 10, 21],
  ['2026-02', 'Eksik Gün', 3, 25],
  ['2026-02', 'Ücretsiz İzin Günü', 3, 25],
  ['2026-04', 'Eksik Gün', 0, null],
  ['2026-02', 'Gün', 28, 30],
  ['2026-02', 'Gün', 29, 27],
  ['2026-03', 'Gün', 28, 28],
])('in %s, “%s” %i gives %s premium days', (period, heading, count, days) => {
  // The gross isn't checked here, only the number of premium days that is made of each count.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', heading],
    ['Ayşe', 60_000, count],
  ];
  // Missing days come off the calendar: 31 − 10 = 21 and 28 − 3 = 25. A full February is 30 days,
  // so 28 become 30. But 29 can only be a count out of 30 with one day missing, which leaves 27 of
  // February's 28. Null is a full month.
  expect(read(rows, period)?.rows).toMatchObject([{ days }]);
});

test('the notes say how a list was taken where it leaves that open', () => {
  // One row that leaves several things open at once: an unknown kind of wage, 20 days beside a
  // round wage, a base in July, and a discount without its degree.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Gün', 'Kümülatif Matrah', 'Ücret Türü', 'Engellilik İndirimi'],
    ['Ayşe', 60_000, 20, 306_000, 'Primli', 7000],
  ];
  // The list is compared in full and in order, so a new or moved note shows up here. Cells that
  // couldn't be understood come first, the unread columns last.
  expect(read(rows, '2026-07')?.warnings).toEqual([
    expect.stringContaining('“Primli” tanınmadı'),
    expect.stringContaining('o günlerde hak edilen brüt sayıldı'),
    expect.stringContaining('önceki ayların matrahı sayıldı'),
    expect.stringContaining('Ayşe için derecesini seçin'),
    expect.stringContaining('Şu sütunlar okunmadı: Engellilik İndirimi'),
  ]);
});

// Most of these cases hang on whether a wage fits its days. 36,000 is 18 thirtieths of 60,000, so
// where the columns say 18 days the wage is already that of the days. Where rest, leave or
// research stands apart, the sum must reach the month: 22 + 8 = 30 or 14 + 8 + 8 = 30, but 22 + 8
// + 8 is too much, so research is then inside the others.
test.each<[string, string[], (string | number)[][], object[]]>([
  [
    'paid rest beside the days of work makes premium days',
    ['Adı Soyadı', 'Çalışılan Gün', 'Hafta Tatili', 'Brüt Ücret'],
    [
      ['Ayşe', 22, 8, 60_000],
      ['Bora', 8, 2, 20_000],
    ],
    [{ days: 30 }, { days: 10 }],
  ],
  [
    'a holiday on which somebody worked is one of his days already where others have a whole month beside it',
    ['Adı Soyadı', 'Çalışma Günü', 'Resmi Tatil Günü', 'Brüt Ücret'],
    [
      ['Ayşe', 30, 1, 60_000],
      ['Bora', 18, 1, 36_000],
    ],
    [{ days: 30 }, { days: 18, grossMinor: 36_000_00 }],
  ],
  [
    'so is it where nobody comes to a whole month by it',
    ['Adı Soyadı', 'Çalışma Günü', 'Resmi Tatil Günü', 'Brüt Ücret'],
    [
      ['Ayşe', 30, 0, 60_000],
      ['Bora', 18, 1, 36_000],
    ],
    [{ days: 30 }, { days: 18, grossMinor: 36_000_00 }],
  ],
  [
    'days of leave are none of work',
    ['Adı Soyadı', 'Çalışılan Gün', 'Yıllık İzin', 'Brüt Ücret'],
    [
      ['Ayşe', 30, 0, 60_000],
      ['Bora', 16, 2, 36_000],
    ],
    [{ days: 30 }, { days: 18, grossMinor: 36_000_00 }],
  ],
  [
    'days of research are premium days beside the others',
    ['Adı Soyadı', 'Ar-Ge Günü', 'Normal Gün', 'Brüt Ücret'],
    [
      ['Ayşe', 30, '', 60_000],
      ['Bora', 12, 6, 36_000],
    ],
    [{ days: 30 }, { days: 18, grossMinor: 36_000_00 }],
  ],
  [
    'with those of rest, too',
    ['Adı Soyadı', 'Normal Gün', 'Ar-Ge Günü', 'Hafta Tatili', 'Brüt Ücret'],
    [
      ['Ayşe', 2, 20, 8, 60_000],
      ['Bora', 22, '', 8, 60_000],
    ],
    [{ days: 30 }, { days: 30 }],
  ],
  [
    'but not where the days of rest make the month',
    ['Adı Soyadı', 'Normal Gün', 'Hafta Tatili', 'Ar-Ge Günü', 'Brüt Ücret'],
    [
      ['Ayşe', 22, 8, 8, 60_000],
      ['Bora', 22, 8, '', 60_000],
    ],
    [{ days: 30 }, { days: 30, grossMinor: 60_000_00 }],
  ],
  [
    'unless they make it together',
    ['Adı Soyadı', 'Normal Gün', 'Hafta Tatili', 'Ar-Ge Günü', 'Brüt Ücret'],
    [
      ['Ayşe', 14, 8, 8, 60_000],
      ['Bora', 22, 8, '', 60_000],
    ],
    [
      { days: 30, grossMinor: 60_000_00 },
      { days: 30, grossMinor: 60_000_00 },
    ],
  ],
  [
    'where nobody has more of them, too',
    ['Adı Soyadı', 'Normal Gün', 'Ar-Ge Günü', 'Brüt Ücret'],
    [
      ['Ayşe', 18, 12, 60_000],
      ['Bora', 30, '', 60_000],
    ],
    [{ days: 30, grossMinor: 60_000_00 }, { days: 30 }],
  ],
  [
    'or a part of all',
    ['Adı Soyadı', 'Ar-Ge Günü', 'Gün', 'Brüt Ücret'],
    [
      ['Ayşe', 15, 15, 30_000],
      ['Bora', 12, 18, 36_000],
    ],
    [{ days: 15 }, { days: 18, grossMinor: 36_000_00 }],
  ],
  [
    'severance pay in the total is no wage',
    ['Adı Soyadı', 'Gün', 'Brüt Ücret', 'Kıdem Tazminatı', 'İhbar Tazminatı', 'Toplam Brüt'],
    [
      ['Ayşe', 30, 60_000, 0, 0, 60_000],
      ['Bora', 15, 30_000, 200_000, 50_000, 280_000],
    ],
    [{ grossMinor: 60_000_00 }, { grossMinor: 30_000_00 }],
  ],
  [
    'nor is it where both stand in one column',
    ['Adı Soyadı', 'Gün', 'Brüt Ücret', 'Kıdem+İhbar', 'Toplam Brüt'],
    [
      ['Ayşe', 30, 60_000, 0, 60_000],
      ['Bora', 10, 20_000, 150_000, 170_000],
    ],
    [{ grossMinor: 60_000_00 }, { grossMinor: 20_000_00 }],
  ],
  [
    'severance pay in the total is no wage, also beside a wage of more days than were worked',
    ['Adı Soyadı', 'Gün', 'Brüt Maaş', 'Kıdem Tazminatı', 'Toplam Brüt'],
    [
      ['Ayşe', 30, 60_000, 0, 60_000],
      ['Bora', 7, 60_000, 126_000, 140_000],
    ],
    [{ grossMinor: 60_000_00 }, { grossMinor: 14_000_00 }],
  ],
  [
    'nor is what is paid for meals and free of tax',
    ['Adı Soyadı', 'Gün', 'Brüt Ücret', 'Yemek (İstisna)', 'Brüt Toplam'],
    [
      ['Ayşe', 30, 60_000, 6_600, 66_600],
      ['Bora', 30, 45_000, 6_600, 51_600],
    ],
    [
      { grossMinor: 60_000_00, extraPaymentsMinor: null },
      { grossMinor: 45_000_00, extraPaymentsMinor: null },
    ],
  ],
  [
    'a column counts though only somebody called “Toplam” has something in it',
    ['Adı Soyadı', 'Gün', 'Normal Kazanç', 'Fazla Mesai'],
    [
      ['Ayşe Toplam', 30, 47_000, 1_900],
      ['Bora', 5, 10_000, 0],
    ],
    [{ extraPaymentsMinor: 1_900_00 }, { extraPaymentsMinor: 0 }],
  ],
  [
    'a department’s sum above its people is nobody’s wage',
    ['Adı Soyadı', 'Görev', 'Brüt Ücret'],
    [
      ['Muhasebe', '', 100_000],
      ['Ayşe', 'Müdür', 60_000],
      ['Bora', 'Uzman', 40_000],
      ['Satış', '', 50_000],
      ['Can', 'Uzman', 50_000],
    ],
    [{ name: 'Ayşe' }, { name: 'Bora' }, { name: 'Can' }],
  ],
  [
    'an employee who earns what the next one does, and whose job isn’t told, is none',
    ['Adı Soyadı', 'Görev', 'Brüt Ücret'],
    [
      ['Ayşe', 'Müdür', 60_000],
      ['Bora', '', 40_000],
      ['Can', 'Uzman', 40_000],
    ],
    [{ name: 'Ayşe' }, { name: 'Bora' }, { name: 'Can' }],
  ],
  [
    'nor is one whom the next one has as his leader',
    ['Adı Soyadı', 'Yöneticisi', 'Brüt Ücret'],
    [
      ['Ayşe', '', 60_000],
      ['Bora', 'Ayşe', 60_000],
    ],
    [{ name: 'Ayşe' }, { name: 'Bora' }],
  ],
  [
    'whoever is away without pay is left out, unless he was there for a part of the month',
    ['Adı Soyadı', 'Brüt Ücret', 'Durum', 'Gün'],
    [
      ['Ayşe', 60_000, 'Ücretsiz izinde', ''],
      ['Bora', 20_000, 'Askerde', '10 gün'],
    ],
    [{ name: 'Bora', days: 10 }],
  ],
  [
    'so is a hotel’s seasonal staff whose contracts rest in winter',
    ['Adı Soyadı', 'Brüt Ücret', 'Durum'],
    [
      ['Ayşe', 60_000, 'Çalışıyor'],
      ['Bora', 60_000, 'Sezon askısı'],
      ['Can', 60_000, 'Kış askısında'],
    ],
    [{ name: 'Ayşe' }],
  ],
  [
    'people stand below what they are, with the wage of their contracts',
    ['Öğretmen', 'Branş', 'Sözleşme Ücreti (Brüt)'],
    [
      ['Ayşe Ak', 'Fen', 60_000],
      ['Bora Er', 'Resim', 50_000],
    ],
    [{ name: 'Ayşe Ak', grossMinor: 60_000_00 }, { name: 'Bora Er' }],
  ],
  [
    'guards are no jobs',
    ['Güvenlik Görevlisi', 'Proje', 'Brüt Ücret'],
    [
      ['Ayşe Ak', 'Liman', 60_000],
      ['Bora Er', 'Liman', 50_000],
    ],
    [{ name: 'Ayşe Ak' }, { name: 'Bora Er' }],
  ],
  [
    'whoever came or went within the month has the days between, and nobody has a tax base before he came',
    ['Adı Soyadı', 'Brüt Ücret', 'İşe Giriş', 'İşten Çıkış', 'Eksik Gün'],
    [
      ['Ayşe', 20_000, '20.05.2026', '', ''],
      ['Bora', 20_000, '01.01.2020', '10.05.2026', 2],
    ],
    [
      { days: 12, cumulativeBaseMinor: 0 },
      { days: 8, cumulativeBaseMinor: null },
    ],
  ],
  [
    'somebody who came and left on the first day of a month names no months of columns',
    ['Adı Soyadı', 'Gün', 'Brüt Ücret', 'İşe Giriş', 'İşten Çıkış'],
    [
      ['Ayşe', 30, 60_000, '15.02.2020', ''],
      ['Bora', 1, 2_000, '01.02.2020', '01.05.2026'],
    ],
    [{ days: 30 }, { name: 'Bora', days: 1 }],
  ],
  [
    'some days of a month may come to its share of the tax base before it',
    ['Adı Soyadı', 'Gün', 'Brüt Ücret', 'Kümülatif Matrah'],
    [
      ['Ayşe', 30, 60_000, 204_000],
      ['Bora', 24, 40_000, 170_000],
    ],
    [{ cumulativeBaseMinor: 204_000_00 }, { cumulativeBaseMinor: 170_000_00 }],
  ],
  [
    'days before somebody came and after he went may be missing, too',
    ['Adı Soyadı', 'Brüt Ücret', 'İşe Giriş', 'İşten Çıkış', 'Eksik Gün'],
    [
      ['Ayşe', 20_000, '20.05.2026', '', 18],
      ['Bora', 20_000, '01.01.2020', '10.05.2026', 22],
      ['Can', 50_000, '01.01.2020', '', 5],
      ['Ece', 2_000, '31.05.2026', '', 29],
    ],
    [{ days: 12 }, { days: 8 }, { days: 26 }, { days: 1 }],
  ],
  [
    'a printed list begins each page with its headings, and shortens them',
    ['Adı Soyadı', 'Ücret Günü', 'Aylık Ücret', 'Hak Ediş', 'SGK Kesintisi', 'İşs. Primi'],
    [
      ['Ayşe', 15, 60_000, 30_000, 4_200, 300],
      ['Adı Soyadı', 'Ücret Günü', 'Aylık Ücret', 'Hak Ediş', 'SGK Kesintisi', 'İşs. Primi'],
      ['Bora', 30, 40_000, 40_000, 3_000, 0],
    ],
    [
      { grossMinor: 30_000_00, days: 15, sgdp: false },
      { grossMinor: 40_000_00, sgdp: true },
    ],
  ],
  [
    'somebody’s parts of one month are one wage',
    ['S.G.No', 'Adı Soyadı', 'Kanun No', 'Gün', 'Hak Edilen Ücret'],
    [
      ['12345678901', 'Ayşe', '05510', 20, 40_000],
      ['12345678901', 'Ayşe', '15510', 10, 20_000],
    ],
    [{ grossMinor: 60_000_00, days: 30 }],
  ],
  [
    'a surname is no sum, and a sum no surname',
    ['Adı Soyadı', 'Brüt Ücret', 'Gün'],
    [
      ['Ayşe Toplam', 60_000, 30],
      ['Bora Er', 60_000, 30],
      ['Can Toplam', 50_000, 30],
      ['Muhasebe Toplam', 170_000, 90],
      ['Ece Ak', 40_000, 30],
      ['Satış Toplam', 40_000, 30],
      ['Genel Toplam', 210_000, 120],
    ],
    [{ name: 'Ayşe Toplam' }, { name: 'Bora Er' }, { name: 'Can Toplam' }, { name: 'Ece Ak' }],
  ],
])('%s', (_, headings, people, expected) => {
  // May has 31 days, so coming on the 20th gives 12 days. Leaving on the 10th gives ten, less two
  // missing ones eight; with 22 missing days the time after leaving is already among them, and 31
  // − 22 = 9 would be wrong by one. For severance, 140,000 − 126,000 = 14,000, which is 7 / 30 of
  // the wage of 60,000.
  expect(read([headings, ...people], '2026-05')?.rows).toMatchObject(expected);
});

test.each([
  ['ADA LTD 2026 NİSAN ÜCRET BORDROSU', true],
  ['Mayıs 2025', true],
  ['Ocak Restoran 2026 Mayıs', false],
  ['Ekim Gıda Ltd', false],
  ['5 Haziran 2026', false],
])('the title “%s” is of another month than the payroll: %s', (title, isOther) => {
  // One row below a title and nothing else that could be asked about, so a warning can only come
  // from the title.
  const list = read([[title], ['Ad Soyad', 'Brüt Ücret'], ['Ayşe', 60_000]], '2026-05');
  // April 2026 and May 2025 are both another month than May 2026. The names of months in “Ocak
  // Restoran” and “Ekim Gıda” are parts of company names, and a full date may be that of the
  // print.
  expect(list?.warnings).toHaveLength(isOther ? 1 : 0);
});

// Ayşe's rows share a number, so 22,500 and 28,500 are two halves of one month: 51,000 for 30
// days. The two rows of Bora Er have different numbers and stay two people, though the name is the
// same.
test('whose wage was raised amid the month stands in two rows, and the employer’s number tells that it is one person', () => {
  const list = read(
    [
      ['Sicil No', 'Ad Soyad', 'Ücreti', 'Gün', 'Brüt Tutar'],
      [1, 'Ayşe Ak', 45_000, 15, 22_500],
      [1, 'Ayşe Ak', 57_000, 15, 28_500],
      [2, 'Bora Er', 36_000, 26, 30_000],
      [3, 'Bora Er', 50_000, 30, 52_000],
    ],
    '2025-12',
  );
  // 30,000 for 26 days is December's reckoning: five of 31 days are missing, and 36,000 × 25 / 30
  // = 30,000. The amounts earned are taken, not the agreed ones beside them.
  expect(list?.rows.map(({ grossMinor, days }) => [grossMinor, days])).toEqual([
    [51_000_00, 30],
    [30_000_00, 26],
    [52_000_00, 30],
  ]);
  // The number settles who is who, so the question about a repeated name must not come up.
  expect(list?.warnings).not.toContainEqual(expect.stringContaining('birden fazla satırda'));
});

test('a name that comes again is named where no number tells the people apart', () => {
  // Two rows have the same name and the same wage. They may be two people or one written twice;
  // only the user can tell, and the list neither merges nor drops them silently.
  const people = ['Ayşe Ak', 'Bora Er', 'Ayşe Ak'].map((name) => [name, 60_000]);
  expect(read([['Ad Soyad', 'Brüt Ücret'], ...people])?.warnings).toEqual([
    expect.stringContaining('Ayşe Ak listede birden fazla satırda'),
  ]);
});

test('union dues lower the tax, which the list says', () => {
  // Dues lower the income-tax base, which this payroll doesn't do. The warning must name Ayşe
  // alone, as Bora's zero changes nothing.
  const list = read([
    ['Ad Soyad', 'Brüt Ücret', 'Sendika Aidatı'],
    ['Ayşe', 60_000, 2_000],
    ['Bora', 60_000, 0],
  ]);
  expect(list?.warnings).toContainEqual(expect.stringMatching(/matrahından düşülmedi \(Ayşe\)/));
});

test('what is taken off again is named as unread', () => {
  // A negative amount under “Ek Ödeme” can't be added as a payment. The column is named as unread,
  // and nothing is taken off the wage.
  const list = read([
    ['Ad Soyad', 'Brüt Ücret', 'Ek Ödeme'],
    ['Ayşe', 60_000, -2_000],
  ]);
  expect(list?.warnings).toEqual(['Şu sütunlar okunmadı: Ek Ödeme.']);
});

test.each(['Kişi Sayısı', 'Personel Sayısı', 'Adet'])(
  'a row of several people, as “%s” tells, is none of them',
  (heading) => {
    // The heading of names is a job title, so rows may be groups. The count tells: the row of one
    // is kept, the row of twelve would pay 33,030 to a single person in place of twelve.
    const list = read([
      ['Unvan', heading, 'Brüt Ücret'],
      ['Şef', 1, 60_000],
      ['İşçi', 12, 33_030],
    ]);
    expect(list?.rows).toMatchObject([{ grossMinor: 60_000_00 }]);
    expect(list?.warnings).toContainEqual(expect.stringContaining('12 kişi bir satırda'));
  },
);

test('what each department earns below its people is nobody’s wage', () => {
  // The summary repeats the departments from the second column: 60,000 + 40,000 = 100,000 for the
  // first and 50,000 for the other. The second sum equals Bora's wage, so the amount alone doesn't
  // show that it is a sum.
  const list = read([
    ['Ad Soyad', 'Bölüm', 'Brüt Ücret'],
    ['Ayşe Ak', 'Muhasebe', 60_000],
    ['Can Su', 'Muhasebe', 40_000],
    ['Bora Er', 'Satış', 50_000],
    ['BÖLÜM ÖZETİ'],
    ['Muhasebe', '2 kişi', 100_000],
    ['Satış', '1 kişi', 50_000],
  ]);
  expect(list?.rows.map(({ name }) => name)).toEqual(['Ayşe Ak', 'Can Su', 'Bora Er']);
  // The names may be joined by a comma or by “ve”, so the pattern allows both; what counts is that
  // both departments are named.
  expect(list?.warnings).toContainEqual(expect.stringMatching(/^Muhasebe, Satış|^Muhasebe ve Satış/));
});

test.each<[string, (string | number)[][], string | null]>([
  [
    'costs',
    [
      ['Toplam Brüt', 110_000],
      ['Yemek Bedeli', 23_925],
      ['Toplam Maliyet', 133_925],
    ],
    'Yemek Bedeli',
  ],
  [
    'the next department',
    [
      ['Toplam', 110_000],
      ['Can Su', 40_000],
      ['Toplam', 40_000],
    ],
    null,
  ],
  [
    'nothing that is named as a payroll’s sums are',
    [
      ['Brüt Ücretler', 110_000],
      ['SGK İşveren Payı', 23_925],
      ['Toplam SGK', 40_425],
      ['Gelir Vergisi', 5_100],
      ['Toplam Maliyet', 133_925],
    ],
    null,
  ],
])('below a list’s total its readers are asked about %s', (_, below, asked) => {
  // Ayşe and Bora make 110,000, the total that each case starts with. In the first, 110,000 +
  // 23,925 = 133,925 shows that the meal costs belong to the total below them, yet their row looks
  // like a person's.
  const list = read([['Ad Soyad', 'Brüt Ücret'], ['Ayşe Ak', 60_000], ['Bora Er', 50_000], ...below]);
  const told = list?.warnings.filter((text) => text.includes('toplamından sonra'));
  // Where a case names nobody, the list of such warnings must be empty and not just lack one name.
  expect(told).toEqual(asked ? [expect.stringContaining(asked)] : []);
  // Whoever is asked about stays among the people until the user decides. Can Su, who stands
  // between two totals, is read without a question, and the other rows aren't read at all.
  expect(list?.rows.slice(2).map(({ name }) => name)).toEqual(
    below.flatMap(([name = '']) => (name === asked || name === 'Can Su' ? [name] : [])),
  );
});

test('a plain list of wages in kuruş may be one of net wages, and a bonus of “1” is no lira', () => {
  // 47,356.63 is what 60,000 leave after taxes, and wages agreed in kuruş are rare. The heading
  // “Maaş” doesn't say gross, so the user is asked.
  const list = read([
    ['Ad Soyad', 'Maaş', 'İkramiye'],
    ['Ayşe Ak', 47_356.63, 1],
    ['Bora Er', 40_118.13, 1],
  ]);
  // A 1 under “İkramiye” may be a mark or a count of wages, but hardly one lira. It is left out
  // and named instead of being added.
  expect(list?.rows).toMatchObject([{ extraPaymentsMinor: null }, { extraPaymentsMinor: null }]);
  expect(list?.warnings).toEqual([
    expect.stringContaining('“İkramiye” ücrete eklenmedi'),
    expect.stringContaining('net ücretse'),
  ]);
});

test('rows that were taken for the sum of those below are named', () => {
  // Ayşe and Bora make exactly the 100,000 that stand above them, and the first row has no job. It
  // isn't read, but a manager could earn as much, so the row is named.
  const list = read([
    ['Adı Soyadı', 'Görev', 'Brüt Ücret'],
    ['Muhasebe', '', 100_000],
    ['Ayşe', 'Müdür', 60_000],
    ['Bora', 'Uzman', 40_000],
  ]);
  expect(list?.warnings).toContainEqual(expect.stringMatching(/^Muhasebe: .*personel olarak alınmadı/));
});

test('of two workplaces below the same headings both are paid, also where no heading is a sure one', () => {
  // “Temel Brüt Ücret” alone might be only a part of the gross, so no column is sure. The second
  // block repeats the headings below another workplace and must be read with the same choice.
  const headings = ['Ad Soyad', 'Temel Brüt Ücret'];
  const rows = [['MERKEZ'], headings, ['Ayşe Ak', 60_000], ['ŞUBE'], headings, ['Bora Er', 45_000]];
  // Both people are needed. If the second row of headings ended the list, one workplace would go
  // unpaid.
  expect(read(rows)?.rows.map(({ grossMinor }) => grossMinor)).toEqual([60_000_00, 45_000_00]);
});

test('a sum without a name hides no column of days', () => {
  // The unnamed last row has 80,000 and 40 days. No month has 40, so if the row counted as a
  // person, “PG” would seem to be something other than days, and both wages would be left uncut or
  // asked about.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'PG'],
    ['Ayşe Ak', 60_000, 30],
    ['Bora Er', 20_000, 10],
    ['', 80_000, 40],
  ];
  expect(read(rows, '2026-03')?.rows.map(({ days }) => days)).toEqual([30, 10]);
});

test('a total of agreed wages and bonuses makes nobody’s twelve days a month, and the list says what was read as what', () => {
  // The total only adds wage and bonus, 60,000 + 0 for Bora, and doesn't heed his twelve days. It
  // confirms what the columns are, but not that 60,000 was earned: 60,000 × 12 / 30 = 24,000.
  const list = readStaffList(
    [
      {
        name: 'Liste',
        rows: [
          ['Ad Soyad', 'Gün', 'Ücret', 'Prim', 'Toplam'],
          ['Ayşe Ak', 30, 60_000, 5_000, 65_000],
          ['Bora Er', 12, 60_000, 0, 60_000],
        ],
      },
    ],
    '2026-03',
  );
  expect(list?.rows.map(({ grossMinor }) => grossMinor)).toEqual([60_000_00, 24_000_00]);
  // The line sums up what was read, after the cut: 60,000 + 24,000 = 84,000. The user can compare
  // it with the file without opening each row.
  expect(list?.readFrom).toBe(
    'Okunan sütunlar: brüt ücret “Ücret” (84.000,00 ₺); ek ödeme “Prim” (5.000,00 ₺); prim günü “Gün”.',
  );
});

test.each([
  ['of tens of lira may be an agreed one', 38_750, 25, true],
  ['in kuruş is that of the days', 19_583.33, 10, false],
])('a part of the month’s wage %s', (_, wage, days, isAsked) => {
  // Ayşe has the full month, so the question is whether Bora's wage is for his days or for a
  // month. 58,750 × 10 / 30 = 19,583.33 is the days' share of his colleague's wage. For 25 days it
  // would be 48,958.33, so 38,750 proves nothing.
  const rows = [
    ['Ad Soyad', 'Gün', 'Brüt Ücret'],
    ['Ayşe Ak', 30, 58_750],
    ['Bora Er', days, wage],
  ];
  const list = readStaffList([{ name: 'Liste', rows }], '2026-03', [], payrollOf('2026-03'));
  // Picks the note on wages that were taken for the days' pay. It is wanted only where the amounts
  // leave the choice open.
  const notes = list?.warnings.filter((text) => text.includes('o günlerde hak edilen'));
  expect(notes).toHaveLength(isAsked ? 1 : 0);
});

/** What is read stands as gross, extra payments and base before; `note` is what the list is told of it. */
test.each<[string, string[], number[][], string | null]>([
  [
    'stamp duty shows that a bonus above the ceiling stands in the gross',
    ['Brüt;İkramiye;SGK Primi;Damga Vergisi', '60.000;0;8.400;204,70', '350.000;5.000;41.617,80;2.405,80'],
    [
      [60_000, 0],
      [345_000, 5_000],
    ],
    null,
  ],
  [
    'without a sum that shows it, the list says how a bonus was taken',
    ['Brüt;İkramiye;SGK Primi', '60.000;0;8.400', '350.000;5.000;41.617,80'],
    [
      [60_000, 0],
      [350_000, 5_000],
    ],
    '“İkramiye” “Brüt” tutarına eklendi; onun içindeyse brütten düşün (Kişi 2).',
  ],
  [
    'the tax shows that a cumulative base holds the month’s own',
    ['Brüt Ücret;Kümülatif Matrah;Gelir Vergisi', '72.500;184.875;5.032,43', '90.000;229.500;9.238,68'],
    [
      [72_500, 0, 123_250],
      [90_000, 0, 153_000],
    ],
    null,
  ],
  [
    'so does a tax, or what is paid out, under short headings',
    [
      'Brüt Ücret;Top.GV.Mat.;G.V. Kesilen;Ele Geçen',
      '72.500;184.875;5.032,43;',
      '90.000;229.500;;66.828,92',
    ],
    [
      [72_500, 0, 123_250],
      [90_000, 0, 153_000],
    ],
    null,
  ],
  [
    'so does what is paid out after an advance and a garnishment, with a per diem',
    [
      'Brüt Ücret;Kümülatif Matrah;Avans;İcra;Harcırah;Banka Ödemesi',
      '90.000;229.500;5.000;1.000;500;61.328,92',
    ],
    [[90_000, 0, 153_000]],
    null,
  ],
  [
    'or that it is the one before, though the month’s own stands beside it',
    [
      'Brüt Ücret;GV Matrahı;Kümülatif Matrah;Gelir Vergisi',
      '72.500;61.625;123.250;5.032,43',
      '90.000;76.500;153.000;9.238,68',
    ],
    [
      [72_500, 0, 123_250],
      [90_000, 0, 153_000],
    ],
    null,
  ],
  [
    'without a tax that shows it, the list says how that base was taken, and whose tax rests on it',
    ['Brüt Ücret;GV Matrahı;Kümülatif Matrah', '72.500;61.625;123.250', '90.000;76.500;153.000'],
    [
      [72_500, 0, 61_625],
      [90_000, 0, 76_500],
    ],
    '“Kümülatif Matrah” bu ayın matrahını da içeriyor sayıldı ve o düşüldü; yalnız önceki ayların matrahıysa geri ekleyin (Kişi 2).',
  ],
  [
    'the premiums show which allowances are wages',
    [
      'Brüt Ücret;Yol Yardımı;Yemek Yardımı;SGK Primi',
      '60.000;2.000;3.000;8.680',
      '45.000;1.000;3.000;6.440',
    ],
    [
      [60_000, 2_000],
      [45_000, 1_000],
    ],
    null,
  ],
  [
    'or any other payments, whatever they are called',
    ['Brüt Ücret;Servis Payı;13. Maaş;SGK Primi', '60.000;2.000;3.000;9.100', '45.000;1.000;0;6.440'],
    [
      [60_000, 5_000],
      [45_000, 1_000],
    ],
    null,
  ],
  [
    'a pensioner’s cumulative base holds more of the month than his colleagues’',
    ['Brüt Ücret;Kümülatif Matrah;Gelir Vergisi', '60.000;153.000;3.438,67', '90.000;268.250;12.188,67'],
    [
      [60_000, 0, 102_000],
      [90_000, 0, 185_000],
    ],
    null,
  ],
  [
    'a total with the employer’s share is no pay',
    ['Brüt Ücret;SGK İşveren;İşsizlik İşveren;Toplam Ücret', '60.000;13.050;1.200;74.250'],
    [[60_000, 0]],
    null,
  ],
  [
    'nor is an invoice’s, with fee and tax',
    ['Brüt Ücret;Hizmet Bedeli;KDV;Genel Toplam', '60.000;3.000;12.600;75.600'],
    [[60_000, 0]],
    null,
  ],
  [
    'nor that of several months',
    ['Brüt Ücret;Çalıştığı Ay;Toplam Brüt', '60.000;3;180.000', '50.000;2;100.000'],
    [
      [60_000, 0],
      [50_000, 0],
    ],
    null,
  ],
  [
    'a tax base that holds notice pay says nothing against the wage',
    ['Brüt Ücret;İhbar Tazminatı;SGK Primi;GV Matrahı', '60.000;30.000;8.400;81.000'],
    [[60_000]],
    null,
  ],
  [
    'of a research wage no stamp duty is taken',
    ['Brüt Ücret;Net Ücret', '60.000;47.561,33'],
    [[60_000]],
    'Kişi 1: hesap, listenin “Net Ücret” sütununu damga vergisi kadar tutmuyor (Kişi 1: listede 47.561,33 ₺, hesapta 47.356,63 ₺). Ar-Ge ve teknokent personelinin ücretinden damga vergisi alınmaz (5746 md. 3/4, 4691 geçici md. 2), hesap ise keser; başka çalışansa listeyi denetleyin.',
  ],
  [
    'of its tax only the rest is paid, where another column has what is waived',
    ['Brüt Ücret;Önceki Kümülatif Matrah;5746 Terkin;Ödenecek GV', '60.000;102.000;2.750,94;687,73'],
    [[60_000, 0, 102_000]],
    null,
  ],
  [
    'whoever’s premium is that of another wage is named',
    ['Ücret;SGK Primi', '60.000;8.400', '45.000;4.620'],
    [[60_000], [45_000]],
    'Kişi 2: okunanlarla hesap, listenin “SGK Primi” sütununu tutmuyor (Kişi 2: listede 4.620,00 ₺, hesapta 6.300,00 ₺). Ücretini, gününü ve matrahını denetleyin.',
  ],
  [
    'a contract’s wage is no more than what its days earned',
    ['Maaş;Hakediş', '60.000;60.000', '90.000;30.000'],
    [[60_000], [30_000]],
    null,
  ],
  [
    'a newcomer among wages that a raise has brought to kuruş has that of the month',
    ['Brüt Ücret;İşe Giriş', '52.318,75;02.03.2020', '158.292,20;29.03.2026'],
    [[52_318.75], [15_829.22]],
    null,
  ],
  [
    'less than the least wage shows that some days’ pay stands there, where nobody works part time',
    ['Gün;Brüt Ücret', '30;60.000', '30;52.500', '14;24.500', '21;42.000', '25;75.000'],
    [[60_000], [52_500], [24_500], [42_000], [75_000]],
    null,
  ],
  [
    'a part-timer’s pay tells nothing of a newcomer who stands there with his colleague’s wage',
    ['Gün;Brüt Ücret', '30;60.000', '30;45.000', '20;45.000', '15;9.909'],
    [[60_000], [45_000], [30_000], [9_909]],
    null,
  ],
  [
    'the premiums tell the gross, whatever its name',
    ['Gün;Aylık Kazanç;SGK İşçi Payı', '30;60.000;8.400', '30;45.000;6.300'],
    [[60_000], [45_000]],
    null,
  ],
  [
    'what an agreed wage makes for the days holds no bonus',
    ['Gün;Temel Brüt Ücret;Ödenecek Brüt;İkramiye', '30;60.000;60.000;5.000', '15;45.000;22.500;0'],
    [
      [60_000, 5_000],
      [22_500, 0],
    ],
    null,
  ],
  [
    'only those with a part of the month have a bonus in their gross',
    ['Gün;Çalışılan Gün Ücreti;Brüt', '30;60.000;60.000', '10;20.000;25.000'],
    [[60_000], [25_000]],
    null,
  ],
])('%s', (_, [headings = '', ...lines], expected, note) => {
  // The people are numbered from 1, as the expected notes name them.
  const people = lines.map((line, at) => [`Kişi ${at + 1}`, ...line.split(';')]);
  const rows = [['Ad Soyad', ...headings.split(';')], ...people];
  // A payroll of March is handed in, so that listed premiums, taxes or nets can be compared with
  // computed ones. Stamp duty of 2,405.80 is 0.759 % of 350,000 less the exempt 250.70, so a bonus
  // of 5,000 must be inside the 350,000 and the wage is 345,000.
  const list = readStaffList([{ name: 'Liste', rows }], '2026-03', [], payrollOf('2026-03'));
  // Null becomes 0 here, unlike in the earlier table, so these cases can't tell a missing amount
  // from a zero.
  const found = list?.rows.map((row) =>
    [row.grossMinor, row.extraPaymentsMinor, row.cumulativeBaseMinor].map((minor) => (minor ?? 0) / 100),
  );
  // Worked example for the base: 72,500 leave 61,625 for the month, and 184,875 − 61,625 = 123,250
  // is the base before it. For allowances, a premium of 8,680 is 14 % of 62,000, so the 2,000
  // count as wages and the 3,000 don't.
  expect(found?.map((row, at) => row.slice(0, expected[at]?.length))).toEqual(expected);
  // Looks only for notes that say a sum doesn't fit or that a choice was made. Others, such as
  // unread columns, don't matter here.
  const told = list?.warnings.filter((text) =>
    /tutmuyor|tutarına eklendi|içinde sayıldı|geri ekleyin \(/.test(text),
  );
  // At most one such note may come, and its full text is compared, as it must name the right
  // person and both amounts.
  expect(told).toEqual(note ? [note] : []);
});

test('of a list without days the net pay tells who worked a part of the month, or the list says that it’s open', () => {
  // Fixes the cumulative base at zero for everybody, which fits January, and leaves extra payments
  // out, as the list has none.
  const payrollsOf = (staff: readonly StaffRow[]) =>
    calculateBulkPayroll(
      DEFAULT_LEGAL_PARAMETERS,
      '2026-01',
      staff.map((row) => ({
        ...row,
        gross: minorToLira(row.grossMinor),
        extraPayments: null,
        cumulativeBase: minorToLira(0),
      })),
    ).rows.map(({ result }) => result);
  // Takes a row from the reader itself, so that it has all the fields a StaffRow needs, and varies
  // it below.
  const [whole] =
    read([
      ['Ad Soyad', 'Brüt Ücret'],
      ['Ayşe', 60_000],
    ])?.rows ?? [];
  // Stops with a message of its own instead of failing later on an undefined row.
  if (!whole) throw new Error('Satır yok.');
  // The net is computed with the same payroll that the reader will use, so the listed nets fit to
  // the kuruş.
  const netOf = (grossMinor: number, days: number | null) =>
    Number(payrollsOf([{ ...whole, grossMinor, days }])[0]?.net.value ?? 0);
  // Bora is listed with 60,000 but has the net of 24,000 for 12 days, which is 12 / 30 of it.
  // Can's 20,000 and its net agree without any days. Deniz has a net that was chosen to fit
  // nothing.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Net Ücret'],
    ['Ayşe', 60_000, netOf(60_000_00, null)],
    ['Bora', 60_000, netOf(24_000_00, 12)],
    ['Can', 20_000, netOf(20_000_00, 10)],
    ['Deniz', 60_000, 31_234.56],
  ];
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollsOf);
  // Only Bora's days follow from his net, so only he gets a new wage. Can and Deniz keep theirs,
  // with null days.
  expect(list?.rows.map(({ grossMinor, days }) => [grossMinor, days])).toEqual([
    [60_000_00, null],
    [24_000_00, 12],
    [20_000_00, null],
    [60_000_00, null],
  ]);
  // What was concluded from a net is told, and so is what stayed open. Can is named because his
  // net would be the same for a part-timer and for ten days of a higher wage.
  expect(list?.warnings).toEqual([
    expect.stringMatching(/^Bora \(12 gün\): net ücretine göre/),
    expect.stringMatching(/^Can, Deniz: listede gün yok/),
    expect.stringContaining('okunmadı'),
  ]);
});

test('a payroll that writes deductions with a minus tells by them who is a pensioner', () => {
  // The minus stands behind the number, as some payroll programs print it, so a reader that
  // expects it in front would see text. 5,600 and 400 are 14 % and 1 % of 40,000; 3,000 are 7.5 %,
  // with nothing for unemployment.
  const rows = [
    ['Adı Soyadı', 'Gün', 'Brüt Ücret', 'SGK İşçi Payı', 'İşsizlik İşçi Payı'],
    ['AYŞE AK', 30, '40.000,00', '5.600,00-', '400,00-'],
    ['BORA ER', 30, '40.000,00', '3.000,00-', '0,00'],
  ];
  // Read as negative amounts that can't be premiums, both rows would look alike, and Bora would
  // pay the higher share.
  expect(read(rows)?.rows).toMatchObject([{ sgdp: false }, { sgdp: true }]);
});

test('a count of people below wages in whole lira is nobody, though their sum was rounded by itself', () => {
  // 40,000 + 50,000 = 90,000, while the last row has 90,001. The sum doesn't match to the lira, so
  // the name, a count of people that matches the rows above, must tell what the row is.
  const rows = [
    ['Adı Soyadı', 'Brüt Ücret'],
    ['Ayşe Ak', 40_000],
    ['Bora Er', 50_000],
    ['2 kişi', 90_001],
  ];
  expect(read(rows)?.rows).toHaveLength(2);
});

test('a further list below the first is read by its own headings', () => {
  // In the second list the days have moved to the end and a job stands in their place. With the
  // first list's headings “Uzman” would be read as a count of days and 20 as a cumulative base.
  const rows = [
    ['Adı Soyadı', 'Gün', 'Brüt Kazanç', 'Fazla Mesai Tutarı', 'Kümülatif Matrah'],
    ['Ayşe Ak', 30, 40_000, 500, 90_000],
    ['Toplam', 30, 40_000, 500],
    ['BEYAZ YAKA'],
    ['Adı Soyadı', 'Unvanı', 'Brüt Kazanç', 'Kümülatif Matrah', 'Gün'],
    ['Bora Er', 'Uzman', 60_000, 120_000, 20],
  ];
  // The overtime of the first list has no column in the second, so Bora has null and not a value
  // from that place.
  expect(read(rows, '2026-03')?.rows).toMatchObject([
    { name: 'Ayşe Ak', grossMinor: 40_000_00, extraPaymentsMinor: 500_00, days: 30 },
    {
      name: 'Bora Er',
      grossMinor: 60_000_00,
      extraPaymentsMinor: null,
      days: 20,
      cumulativeBaseMinor: 120_000_00,
    },
  ]);
});

test('a payroll that gives each person two rows is read as one row each', () => {
  // Rows 1 and 2 are two layers of headings, and each person has two rows in the same pattern. The
  // second row brings overtime and tax base, and a number where the first has the personnel
  // number.
  const rows = [
    ['Sicil', 'Adı Soyadı', 'Gün', 'Normal Ücret', 'Brüt Toplam', 'SGK Primi'],
    ['TC No', 'Görevi', 'Eksik Gün', 'Fazla Mesai', 'Küm. Matrah', 'İşsizlik'],
    [1, 'Ayşe Ak', 30, 40_000, 41_000, 5_740],
    [10_000_000_146, 'İşçi', 0, 1_000, 90_000, 410],
    ['', 'DEPO TOPLAMI', 30, 40_000, 41_000, 5_740],
    [2, 'Bora Er', 20, 40_000, 40_000, 5_600],
    [10_000_000_147, 'Usta', 10, 0, 70_000, 400],
  ];
  // Ayşe's 41,000 are 40,000 and the 1,000 from her second row. The depot's sum stands between two
  // people and breaks the pairs, and Bora's rows must still find each other. His 40,000 for 20
  // days agree with his gross total and stay uncut.
  expect(read(rows, '2026-03')?.rows).toMatchObject([
    { name: 'Ayşe Ak', grossMinor: 40_000_00, extraPaymentsMinor: 1_000_00, cumulativeBaseMinor: 90_000_00 },
    { name: 'Bora Er', grossMinor: 40_000_00, days: 20, cumulativeBaseMinor: 70_000_00 },
  ]);
});

test('the net pay alone tells who draws a pension, is disabled in which degree or has a higher wage elsewhere', () => {
  // Sets the gross to 90,000 for everybody, so that only the traits can change a net.
  const payrollsOf = (staff: readonly StaffRow[]) =>
    calculateBulkPayroll(
      DEFAULT_LEGAL_PARAMETERS,
      '2026-01',
      staff.map((row) => ({
        ...row,
        gross: minorToLira(90_000_00),
        extraPayments: null,
        cumulativeBase: minorToLira(0),
      })),
    ).rows.map(({ result }) => result);
  const heading = ['Ad Soyad', 'Brüt Ücret', 'Net Ücret'];
  // A row without traits, to which each trait is added in turn.
  const [plain] = read([heading, ['Ayşe', 90_000]])?.rows ?? [];
  if (!plain) throw new Error('Satır yok.');
  // The last one is an ordinary employee, to show that a net without a peculiarity leads to none.
  const traits = [
    { sgdp: true },
    { disabilityDegree: 2 },
    { applyMinimumWageExemption: false },
    { sgdp: false, disabilityDegree: 0 },
  ];
  // Computes the net that each trait would give. The reader then sees only these amounts and must
  // find its way back to the trait.
  const nets = payrollsOf(traits.map((trait) => ({ ...plain, ...trait }))).map((one) =>
    Number(one?.net.value),
  );
  const rows = [heading, ...nets.map((net, at) => [`Kişi ${at}`, 90_000, net])];
  // The traits themselves are the expectation. This works because the four nets differ from one
  // another at this wage.
  expect(readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollsOf)).toMatchObject({ rows: traits });
});

test('the net pay tells it also after January, when the list has no cumulative tax base', () => {
  // Leaves the cumulative base unknown, as the list has none, so the payroll taxes from the first
  // bracket.
  const payrollsOf = (staff: readonly StaffRow[]) =>
    calculateBulkPayroll(
      DEFAULT_LEGAL_PARAMETERS,
      '2026-02',
      staff.map((row) => ({
        ...row,
        gross: minorToLira(row.grossMinor),
        extraPayments: null,
        cumulativeBase: null,
      })),
    ).rows.map(({ result }) => result);
  // Ayşe's 45,211.90 is the ordinary net of 57,000. Ece's fits a premium of 7.5 %, and Ferit's a
  // tax base that is lower by 7,000. Can left on the 10th: 52,000 × 10 / 30 = 17,333.33, of which
  // 85 % are 14,733.33.
  const rows = [
    ['Ad Soyad', 'İşten Çıkış', 'Brüt Ücret', 'Net Ücret'],
    ['Ayşe', null, 57_000, 45_211.9],
    ['Ece', null, 62_000, 52_738.94],
    ['Ferit', null, 53_000, 43_402.25],
    ['Can', '10.02.2026', 52_000, 14_733.33],
  ];
  // Ece and Ferit both get more than an ordinary employee would, and the amount must tell the two
  // reasons apart.
  expect(readStaffList([{ name: 'Liste', rows }], '2026-02', [], payrollsOf)?.rows).toMatchObject([
    { grossMinor: 57_000_00, sgdp: false },
    { sgdp: true },
    { disabilityDegree: 2 },
    { grossMinor: 17_333_33, days: 10 },
  ]);
  // Above the premium ceiling, with a tax that an unknown base made higher.
  const premiums = [
    ['Ad Soyad', 'Brüt Ücret', 'SGK Primi', 'İşsizlik Primi', 'Net Ücret'],
    ['Gül', 350_000, 22_295.25, 0, 240_000],
  ];
  // 22,295.25 are 7.5 % of the ceiling of 297,270, so the premium shows the pensioner. The net of
  // 240,000 fits no payroll here, because her real base isn't known, and must not speak against
  // it.
  expect(readStaffList([{ name: 'Liste', rows: premiums }], '2026-02', [], payrollsOf)).toMatchObject({
    rows: [{ sgdp: true }],
  });
});

test('it does so late in the year, too, in whichever bracket somebody is taxed by then', () => {
  // Takes the base of the row as it is: known for the nets that are prepared, unknown for those of
  // the list.
  const payrollsOf = (staff: readonly StaffRow[]) =>
    calculateBulkPayroll(
      DEFAULT_LEGAL_PARAMETERS,
      '2026-10',
      staff.map((row) => ({
        ...row,
        gross: minorToLira(row.grossMinor),
        extraPayments: null,
        cumulativeBase: minorToLira(row.cumulativeBaseMinor),
      })),
    ).rows.map(({ result }) => result);
  const heading = ['Ad Soyad', 'Brüt Ücret', 'Net Ücret'];
  const [plain] = read([heading, ['Ayşe', 50_000]])?.rows ?? [];
  if (!plain) throw new Error('Satır yok.');
  const traits = [{ sgdp: true }, { disabilityDegree: 3 }, { sgdp: false, disabilityDegree: 0 }];
  // With 250,000 before the month these people are taxed in the second bracket. The list that is
  // made of their nets doesn't tell that base.
  const paid = payrollsOf(traits.map((trait) => ({ ...plain, cumulativeBaseMinor: 250_000_00, ...trait })));
  const rows = [heading, ...paid.map((one, at) => [`Kişi ${at}`, 50_000, Number(one?.net.value)])];
  // The reader must allow for several brackets. From the first bracket alone, each net would seem
  // too low and each trait would be missed.
  expect(readStaffList([{ name: 'Liste', rows }], '2026-10', [], payrollsOf)).toMatchObject({ rows: traits });
});

test.each([
  ['SGK Matrahı', 297_270],
  ['SGK İşçi Payı', 41_617.8],
  ['Yasal Kesintiler', 73_607.87],
])('“%s” tells what the premium ceiling left of last month’s bonus', (heading, amount) => {
  // Passes the carried extras on, which the other payrolls of these tests leave out. Without them
  // no computed month could show the higher premium base.
  const payrollsOf = (staff: readonly StaffRow[]) =>
    calculateBulkPayroll(
      DEFAULT_LEGAL_PARAMETERS,
      '2026-01',
      staff.map((row) => ({
        ...row,
        gross: minorToLira(row.grossMinor),
        extraPayments: minorToLira(row.extraPaymentsMinor ?? 0),
        carriedExtras: minorToLira(row.carriedExtrasMinor ?? 0),
        cumulativeBase: minorToLira(0),
      })),
    ).rows.map(({ result }) => result);
  // 250,000 lie below the ceiling, but the premium base is 297,270, so 47,270 came from an earlier
  // bonus. 41,617.80 are 14 % of that base, and 73,607.87 is the difference between gross and net.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', heading, 'Net Ücret'],
    ['Hakan', 250_000, amount, 176_392.13],
  ];
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollsOf);
  // The three columns say the same in different ways and must lead to one amount.
  expect(list).toMatchObject({ rows: [{ grossMinor: 250_000_00, carriedExtrasMinor: 47_270_00 }] });
  // With the carried part found, the computed payroll agrees with the list, and nothing is
  // reported as a mismatch.
  expect(list?.warnings).not.toContainEqual(expect.stringContaining('tutmuyor'));
});

test('the minimum wage is that of a whole month, and less than it the pay of some days', () => {
  const payrollsOf = (staff: readonly StaffRow[]) =>
    calculateBulkPayroll(
      DEFAULT_LEGAL_PARAMETERS,
      '2026-01',
      staff.map((row) => ({
        ...row,
        gross: minorToLira(row.grossMinor),
        extraPayments: null,
        cumulativeBase: minorToLira(0),
      })),
    ).rows.map(({ result }) => result);
  // Returns what is read for Bora, hired on the 19th, beside a colleague who has been there for
  // years. Undefined means that he is not on the list.
  const paid = (wage: number) =>
    readStaffList(
      [
        {
          name: 'Liste',
          rows: [
            ['Ad Soyad', 'Brüt Ücret', 'İşe Giriş'],
            ['Ayşe', 60_000, '01.02.2020'],
            ['Bora', wage, '19.01.2026'],
          ],
        },
      ],
      '2026-01',
      [],
      payrollsOf,
    )?.rows[1]?.grossMinor;
  // From the 19th to the 31st are 13 days, so the minimum wage of a month gives 33,030 × 13 / 30 =
  // 14,313. Nobody's full month is worth 15,000, so that sum is already the pay of the days and
  // stays.
  expect([paid(33_030), paid(15_000)]).toEqual([14_313_00, 15_000_00]);
  const wages = [
    ['Ad Soyad', 'Maaş'],
    ['Ayşe', 28_075.5],
    ['Bora', 35_000],
  ];
  // With 1,200 nobody is read in the second place, neither with that wage nor with a share of it.
  expect(paid(1_200)).toBeUndefined();
  // The net minimum wage stands in lists of net wages.
  expect(readStaffList([{ name: 'Liste', rows: wages }], '2026-01', [], payrollsOf)?.rows).toEqual([]);
  // The gross one, 26.005,50 in 2025, makes none of them doubtful.
  const guards = [['Ad Soyad', 'Ücret'], ...['Ayşe', 'Bora'].map((name) => [name, 26_005.5])];
  // In November 2025 this is the gross minimum wage, so two people with it are ordinary. The
  // payroll of that month is needed: measured by 2026 it would lie below the minimum.
  const ofGuards = readStaffList([{ name: 'Liste', rows: guards }], '2025-11', [], payrollOf('2025-11'));
  expect(ofGuards).toMatchObject({ rows: [{}, {}], warnings: [] });
  // Of whoever is called net it tells nothing of the others.
  const told = wages.map((row, at) => [...row, ['Maaş Tipi', 'Net', 'Brüt'][at] ?? '']);
  // Here each row says whether it is net or gross. Only Ayşe is left out, while without that
  // column her 28,075.50 put the whole list in doubt.
  expect(readStaffList([{ name: 'Liste', rows: told }], '2026-01', [], payrollsOf)?.rows).toMatchObject([
    { name: 'Bora', grossMinor: 35_000_00 },
  ]);
});

test('headings that were broken in two are one, and further lists of the file count by their month', () => {
  // Neither row is a heading by itself: “Brüt” and “Ücreti” belong together, and “Prim” with
  // “Günü” means days, not a bonus.
  const headings = [
    ['Sigortalının', 'Prim', 'Brüt', 'Fazla', 'Gelir', 'Küm. Vergi'],
    ['Adı Soyadı', 'Günü', 'Ücreti', 'Mesaisi', 'Vergisi', 'Matrahı'],
  ];
  // Three lists below one another: one of February, one of March and an additional one without a
  // month of its own. The same person stands in all three with different amounts.
  const rows = [
    ['ŞUBAT 2026 BORDROSU'],
    ...headings,
    ['Ayşe Ak', 30, 40_000, 0, 500, 34_000],
    ['MART 2026 BORDROSU'],
    ...headings,
    ['Ayşe Ak', 30, 41_000, 700, 500, 68_000],
    ['Bora Er', 20, 30_000, 0, 0, 60_000],
    ['EK BORDRO'],
    ...headings,
    ['Ayşe Ak', 0, 5_000, 0, 750, 68_000],
  ];
  // February's 40,000 are ignored. Ayşe's additional 5,000 come without days and join the 700 of
  // overtime, 5,700 on top of 41,000. Added as a second person they would get a second exemption.
  expect(read(rows, '2026-03')?.rows).toMatchObject([
    { name: 'Ayşe Ak', days: 30, grossMinor: 41_000_00, extraPaymentsMinor: 5_700_00 },
    { name: 'Bora Er', days: 20, grossMinor: 30_000_00, cumulativeBaseMinor: 60_000_00 },
  ]);
});

test('a list for the bank says that its wages may be net; a date between two pages ends no list', () => {
  // A list with account numbers is made for transfers, and what is transferred is usually net. The
  // column is still read, since the heading doesn't say so, and the user is asked.
  const payments = [
    ['Personel', 'IBAN', 'Maaş'],
    ['Ayşe Ak', 'TR12', 30_000],
  ];
  expect(read(payments)?.warnings).toContainEqual(expect.stringContaining('net ücretse'));
  const page = ['Ad Soyad', 'Gün', 'Brüt Ücret'];
  // The same headings come twice, with a line about a payment in February between them. That is
  // when January's wages are paid, not the month of the second page.
  const pages = [
    ['Bordro Ocak 2026'],
    page,
    ['Ayşe Ak', 30, 40_000],
    ['Ödeme: Şubat 2026'],
    page,
    ['Bora Er', 30, 50_000],
  ];
  // Both pages belong to January's payroll. Taking the date for a new month would drop Bora.
  expect(read(pages)?.rows).toHaveLength(2);
});

test('numbers before the names hide nobody, and the sum of a department of one is nobody', () => {
  // The last row has only a number, 104, and 50,000, as much as the department's sum above it. It
  // must stay a person, as the others are numbered in the same way up to 103.
  const rows = [
    ['Personel', 'Gün', 'Brüt Ücret'],
    ['101 - AYŞE AK', 30, 40_000],
    ['102 - BORA ER', 30, 40_000],
    ['Bölüm Toplam : 2 kişi', 60, 80_000],
    ['103 - CAN OK', 30, 50_000],
    ['Bölüm Toplam : 1 kişi', 30, 50_000],
    ['104', 30, 50_000],
  ];
  // The names keep their numbers as the file has them. The sum of one person equals his wage, so
  // there the words “Toplam” and “kişi” decide, not the amount.
  expect(read(rows)?.rows.map(({ name }) => name)).toEqual([
    '101 - AYŞE AK',
    '102 - BORA ER',
    '103 - CAN OK',
    '104',
  ]);
});

test('above the premium ceiling a cumulative tax base holds more of the month than the premiums’ rates leave', () => {
  // Computes with an unknown base and without names; the tax base of the month itself doesn't
  // depend on either.
  const payrollsOf = (staff: readonly StaffRow[]) =>
    calculateBulkPayroll(
      DEFAULT_LEGAL_PARAMETERS,
      '2026-02',
      staff.map(({ grossMinor, days }) => ({ name: '', gross: minorToLira(grossMinor ?? 0), days })),
    ).rows.map(({ result }) => result);
  // Ayşe's month leaves 51,000, so 102,000 hold two of them. Bora earns more than the ceiling: his
  // premiums stop at 44,590.50 and leave 355,409.50, and twice that is 710,819.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Kümülatif Matrah'],
    ['Ayşe', 60_000, 102_000],
    ['Bora', 400_000, 710_819],
  ];
  // With 15 % taken from all of 400,000 the month's base would be 340,000, and 370,819 would be
  // left as the base before, too much by 15,409.50.
  expect(readStaffList([{ name: 'Liste', rows }], '2026-02', [], payrollsOf)?.rows).toMatchObject([
    { cumulativeBaseMinor: 51_000_00 },
    { cumulativeBaseMinor: 355_409_50 },
  ]);
});

test('further sheets may tell who was there for a part of the month only', () => {
  // Makes a sheet from its rows; the first of them are the headings.
  const sheet = (name: string, ...rows: (string | number)[][]) => ({ name, rows });
  const staff = sheet('Personel', ['Ad Soyad', 'Brüt Ücret'], ['Ayşe Ak', 60_000], ['Bora Er', 50_000]);
  // Keeps only the warnings about sheets that were not read, for a staff list that says nothing of
  // days.
  const told = (...others: SheetData[]) =>
    readSheets([staff, ...others])?.warnings.filter((text) => text.includes('sayfası okunmadı'));
  // Bora has 15 days in the attendance sheet, and Ayşe's exit stands in another. Can Ok left too,
  // but isn't among the staff, so he must not be named.
  expect(
    told(
      sheet('Puantaj', ['Ad Soyad', 'Çalışılan Gün'], ['Ayşe Ak', 30], ['Bora Er', 15]),
      sheet('Çıkanlar', ['Ad Soyad', 'Çıkış'], ['Ayşe Ak', '15.01.2026'], ['Can Ok', '15.01.2026']),
    ),
  ).toEqual([expect.stringMatching(/Puantaj.*\(Bora Er\)/), expect.stringMatching(/Çıkanlar.*\(Ayşe Ak\)/)]);
  const days = Array.from({ length: 31 }, (_, at) => at + 1);
  // Marks the first three days and puts a day of rest on each Sunday of January 2026, which begins
  // with the 4th.
  const marks = (mark: string) => days.map((day) => (day % 7 === 4 ? 'HT' : day < 4 ? mark : 'X'));
  const marked = (mark: string) =>
    told(sheet('Puantaj', ['Ad Soyad', ...days], ['Ayşe Ak', ...marks('X')], ['Bora Er', ...marks(mark)]));
  // Absence and sickness may cut Bora's pay, so he is named. Paid leave can't, and the sheet needs
  // no word. The joined text is compared, so an empty string means no warning at all.
  expect(['D', 'R', 'Yİ'].map((mark) => marked(mark)?.join())).toEqual([
    expect.stringContaining('(Bora Er)'),
    expect.stringContaining('(Bora Er)'),
    '',
  ]);
  const leaves = ['Ad Soyad', 'Başlangıç', 'Bitiş', 'Tür'];
  // The dates of a paid yearly leave say that somebody was away, but not that pay is missing.
  expect(told(sheet('İzinler', leaves, ['Bora Er', '05.01.2026', '09.01.2026', 'Yıllık izin']))).toEqual([]);
});

test('a tax base named for a month or a year is that of the months before only where it can be', () => {
  // Returns the base that was read and whether the note on a missing month came up, so a heading
  // can be checked by both.
  const baseUnder = (heading: string) => {
    const list = read(
      [
        ['Ad Soyad', 'Brüt Ücret', heading],
        ['Ayşe', 60_000, 357_000],
      ],
      '2026-07',
    );
    return [list?.rows[0]?.cumulativeBaseMinor, list?.warnings.some((text) => text.includes('eksik 1 ayın'))];
  };
  // For July the base must run to the end of June. The one of 2025 or of last December belongs to
  // a finished tax year and is dropped. The one to the end of May is used, but lacks June, and the
  // note says so.
  expect(
    ['2025 Kümülatif Matrah', 'Aralık Sonu Kümülatif Matrah', 'Mayıs Sonu Kümülatif Matrah'].map(baseUnder),
  ).toEqual([
    [null, false],
    [null, false],
    [357_000_00, true],
  ]);
  // This heading says that the month itself isn't in it, so the 357,000 are taken whole, though
  // they would also fit seven months of 51,000.
  expect(baseUnder('Kümülatif Matrah (Bu Ay Hariç)')).toEqual([357_000_00, false]);
});

test('thirty premium days in February, a grade and a raise that was applied ask nothing', () => {
  // Three columns that could raise a false question. 30 days are more than February has but mean a
  // full month. “3/2” is a grade and no date. And 60,000 raised by 25 % is 75,000, so the raise is
  // already in the new wage.
  const rows = [
    ['Ad Soyad', 'Gün', 'Derece/Kademe', '2025 Ücreti', 'Artış %', '2026 Ücreti'],
    ['Ayşe Ak', 30, '3/2', 60_000, 25, 75_000],
    ['Bora Er', 30, '1/1', 26_005.5, 27, 33_030],
  ];
  const list = read(rows, '2026-02');
  expect(list?.rows).toMatchObject([{ grossMinor: 75_000_00 }, { grossMinor: 33_030_00 }]);
  // The pattern names three notes: on days longer than the employment, on a part of the month, and
  // on a raise not applied. None may appear.
  expect(list?.warnings.filter((text) => /tarihinden uzun|bir kısmını|uygulanmadı/.test(text))).toEqual([]);
});

test('of wages from a day on the last one that has come counts', () => {
  // The second wage holds from 1 July on. In June it must be ignored, although its column stands
  // further right and its amount is higher.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', '01.07.2026’dan İtibaren Brüt Ücret'],
    ['Ayşe', 60_000, 70_000],
  ];
  // The same rows are read for two months, so the period alone makes the difference.
  expect(['2026-06', '2026-07'].map((month) => read(rows, month)?.rows[0]?.grossMinor)).toEqual([
    60_000_00, 70_000_00,
  ]);
});

test.each([
  ['Yıllık brüt ücretler', true],
  ['Ocak - Mart 2026 toplamları', true],
  ['Ücretler EUR’dur', true],
  ['TASLAK', true],
  ['Euro Cam A.Ş. personel listesi', false],
  ['Ada Gıda Atatürk Cad. Maaş Bordrosu', false],
])('what “%s” above a list says of its amounts is asked about: %s', (title, isAsked) => {
  // The wage of 60,000 is plausible by itself. Only the title can say that it is a year's, a
  // quarter's, a foreign currency's or a draft's.
  const list = read([[title], ['Ad Soyad', 'Brüt Ücret'], ['Ayşe', 60_000]]);
  // The warning must quote the title. “Euro Cam” is a company and “Atatürk” part of an address;
  // neither says anything of the amounts.
  expect(list?.warnings.some((text) => text.startsWith(`“${title}” yazıyor`))).toBe(isAsked);
});

/** Each list as its user keeps it; people with their gross pay, and what is paid on top. */
test.each<[string, string, string, string?]>([
  [
    'what stands beside a name or a job says who is a pensioner, a trainee or has left',
    'Ad Soyad;Görev;Brüt Ücret|Ayşe Ak (emekli);Usta;50000|Bora Er;Bekçi - SGDP;40000|Can Ok - ayrıldı;;40000|Ece Su;Usta (stajyer);40000',
    'Ayşe Ak (emekli) 50000 SGDP, Bora Er 40000 SGDP',
  ],
  [
    'a column of its own may mark those of one kind',
    'Ad Soyad;Brüt Ücret;02 Belge Türü;Stajyer;Ücretsiz İzinde|Ayşe Ak;50000;30;;|Bora Er;40000;;X;|Can Ok;40000;;;X',
    'Ayşe Ak 50000 SGDP',
  ],
  [
    'what is paid to nobody is named',
    'Ad Soyad;Brüt Ücret|Ayşe Ak;60000|Bora Er;50000|Yemek gideri;40000|KDV %20;34000|Kira;35000',
    'Ayşe Ak 60000, Bora Er 50000, Yemek gideri 40000, KDV %20 34000, Kira 35000',
    'Yemek gideri, KDV %20, Kira: listedeki diğer kişilere benzemiyor',
  ],
  [
    'half of the days of work earn half of the wage',
    'Ad Soyad;İş Günü;Çalışılan Gün;Brüt Ücret|Ayşe Ak;22;22;60000|Bora Er;22;11;50000',
    'Ayşe Ak 60000, Bora Er 25000',
  ],
  [
    'another month’s bonus isn’t paid, however its month is written',
    'Ad Soyad;Brüt Ücret;01/2026 Prim;02/2026 Prim;Oca. İkramiye;Şub. İkramiye|Ayşe Ak;60000;5000;7000;1000;2000',
    'Ayşe Ak 60000+6000',
  ],
  [
    'two bonuses may be the same',
    'Ad Soyad;Brüt Ücret;Bayram İkramiyesi;Yılbaşı İkramiyesi|Ayşe Ak;60000;5000;5000|Bora Er;50000;5000;5000',
    'Ayşe Ak 60000+10000, Bora Er 50000+10000',
  ],
  [
    'the net minimum wage goes through the bank, and the rest of a net wage by hand',
    'Ad Soyad;Bankadan;Elden;Toplam Ücret|Ayşe Ak;28075,50;10000;38075,50',
    '',
  ],
  [
    'a year’s wages are no month’s',
    'Ad Soyad;Brüt Ücret|Ayşe Ak;720000|Bora Er;600000',
    'Ayşe Ak 720000, Bora Er 600000',
    'yıllık ya da kuruşla yazılmışsa',
  ],
  [
    'whether a raise is in the wage is asked',
    'Ad Soyad;Brüt Ücret;Zam Oranı|Ayşe Ak;60000;%10',
    'Ayşe Ak 60000',
    'ücrete uygulanmadı',
  ],
  [
    'who works on an invoice, for a subcontractor or as a partner is on no payroll',
    'Ad Soyad;Tür;Brüt Ücret|Ayşe Ak;Bordro;60000|Bora Er;Serbest Meslek Makbuzu;50000|Can Ok;Şirket Ortağı;50000|TAŞERON|Ece Su;;40000',
    'Ayşe Ak 60000',
  ],
  [
    'remarks on somebody’s pay are quoted',
    'Ad Soyad;Brüt Ücret;Not|Ayşe Ak;60000;5.000 TL ikramiye verilecek|Bora Er;50000;Servis kullanıyor',
    'Ayşe Ak 60000, Bora Er 50000',
    'Notlar hesaba katılmadı (Ayşe Ak: 5.000 TL ikramiye verilecek)',
  ],
  [
    'the days of the next month are none of this one’s',
    'Ad Soyad;Brüt Ücret;Şubat Gün;Ocak Gün|Ayşe Ak;60000;10;30|Bora Er;50000;28;30',
    'Ayşe Ak 60000, Bora Er 50000',
  ],
  [
    'travel money and what a member of the board is paid are no wages, though a total holds them',
    'Ad Soyad;Brüt Ücret;Harcırah;Huzur Hakkı;Toplam Brüt|Ayşe Ak;45000;5000;0;50000|Bora Er;50000;0;20000;70000',
    'Ayşe Ak 45000, Bora Er 50000',
    '“Harcırah” ücret sayılmadı (Ayşe Ak)',
  ],
  [
    'a share of the month shows what of a wage was earned',
    'Ad Soyad;Brüt Ücret;Çalışma %;Hesaplanan|Ayşe Ak;60000;100;60000|Bora Er;60000;50;30000',
    'Ayşe Ak 60000, Bora Er 30000',
  ],
  [
    'days below “Giriş/Çıkış” and days without their format are those on which somebody came or left',
    'Ad Soyad;Brüt Ücret;Giriş/Çıkış|Ayşe Ak;60000;16.01.2026 giriş|Bora Er;60000;20.01.2026 çıkış|Can Ok;60000;46037|Ece Su;60000;43862',
    'Ayşe Ak 32000, Bora Er 40000, Ece Su 60000',
    'Can Ok) atlandı: 15.01.2026 giriş mi, çıkış mı',
  ],
  [
    'the sum of those below it is nobody',
    'Ad Soyad;Brüt Ücret|ÜRETİM;110000|Ayşe Ak;60000|Bora Er;50000|İDARİ;40000|Can Ok;40000',
    'ÜRETİM 110000, Ayşe Ak 60000, Bora Er 50000, İDARİ 40000, Can Ok 40000',
    'ÜRETİM, İDARİ: listedeki diğer kişilere benzemiyor',
  ],
  [
    'who began to draw a pension is a pensioner',
    'Ad Soyad;Brüt Ücret;Emeklilik Tarihi|Ayşe Ak;60000;15.01.2024|Bora Er;50000;15.01.2031',
    'Ayşe Ak 60000 SGDP, Bora Er 50000',
  ],
  [
    'what somebody earned for some days may be all of his month',
    'Ad Soyad;Brüt Ücret;Kıst Gün;Kıst Brüt|Ayşe Ak;60000;;|Bora Er;60000;15;30000',
    'Ayşe Ak 60000, Bora Er 60000',
    'Bora Er: Kıst Gün 15',
  ],
  [
    'days that are missing may be written with a minus or a word',
    'Ad Soyad;Brüt Ücret;Eksik Gün|Ayşe Ak;60000;-5|Bora Er;60000;5 gün|Can Ok;60000;',
    'Ayşe Ak 50000, Bora Er 50000, Can Ok 60000',
  ],
  [
    'notice that began is no beginning of the work, and years of service are no days',
    'Ad Soyad;Brüt Ücret;İhbar Başlangıcı;Çalışma Süresi (Ay)|Ayşe Ak;60000;12.01.2026;30|Bora Er;60000;;15',
    'Ayşe Ak 60000, Bora Er 60000',
    'Ayşe Ak: İhbar Başlangıcı 12.01.2026',
  ],
  [
    'what premiums are taken of is no payment',
    'Ad Soyad;Brüt Ücret;Prime Esas Kazanç|Ayşe Ak;60000;68000',
    'Ayşe Ak 60000',
    'listenin “Prime Esas Kazanç” sütununu tutmuyor',
  ],
  [
    'a bonus beside a total that doesn’t hold it is paid, too',
    'Ad Soyad;Ücret;Yol;Toplam Brüt;Prim|Ayşe Ak;60000;2000;62000;5000|Bora Er;50000;2000;52000;0',
    'Ayşe Ak 60000+7000, Bora Er 50000+2000',
    '“Yol”, “Prim” “Ücret” tutarına eklendi',
  ],
  [
    'what nothing in the list makes of a wage is no month’s total',
    'Ad Soyad;Brüt Ücret;Toplam Ücret|Ayşe Ak;60000;340000|Bora Er;50000;290000',
    'Ayşe Ak 60000, Bora Er 50000',
  ],
  [
    'a total of payments stands for all of them',
    'Ad Soyad;Brüt Ücret;Yol;Yemek;Prim;Toplam Ek Ödeme|Ayşe Ak;45000;2000;3000;5000;10000',
    'Ayşe Ak 45000+10000',
  ],
  [
    'what a plain total holds may be no wage',
    'Ad Soyad;Brüt Ücret;Yemek Kartı;Toplam|Ayşe Ak;45000;6600;51600|Bora Er;50000;6600;56600',
    'Ayşe Ak 45000+6600, Bora Er 50000+6600',
    '“Yemek Kartı” listenin toplamında olduğu için',
  ],
  [
    'the sum of several months is none of one',
    'Ad Soyad;Ocak Brüt;Şubat Brüt;Toplam Brüt|Ayşe Ak;60000;62000;122000|Bora Er;50000;52000;102000',
    'Ayşe Ak 60000, Bora Er 50000',
  ],
  [
    'nor is it where the months alone are named',
    'Ad Soyad;Ocak;Şubat;Toplam Brüt|Ayşe Ak;60000;62000;122000|Bora Er;50000;52000;102000',
    'Ayşe Ak 60000, Bora Er 50000',
  ],
  [
    'a bonus in words is asked about, and hours may be named',
    'Ad Soyad;Brüt Ücret;İkramiye;Fazla Mesai|Ayşe Ak;45000;1 maaş;10 saat|Bora Er;50000;;',
    'Ayşe Ak 45000+3000, Bora Er 50000',
    'Ayşe Ak: İkramiye 1 maaş',
  ],
  [
    'a running total is nobody’s pay',
    'Ad Soyad;Brüt Ücret;Toplam Ücret|Ayşe Ak;60000;60000|Bora Er;50000;110000|Can Ok;40000;150000',
    'Ayşe Ak 60000, Bora Er 50000, Can Ok 40000',
  ],
  [
    'what all have alike are the days that the month had, and the kind of a document is no day',
    'Ad Soyad;Brüt Ücret;Çalışması Gereken Gün;Çalıştığı Gün;Belge Türü|Ayşe Ak;60000;26;26;1|Bora Er;60000;26;13;1|Can Ok;60000;26;26;29',
    'Ayşe Ak 60000, Bora Er 30000',
  ],
  [
    'whoever left on a day that nobody can read is named, and so is a whole month after leaving',
    'Ad Soyad;Brüt Ücret;Gün;Çıkış|Ayşe Ak;60000;30;10.01.2026|Bora Er;60000;30;Evet|Can Ok;60000;30;30.12.1899',
    'Ayşe Ak 60000, Can Ok 60000',
    'işe giriş ya da çıkış tarihinden uzun (Ayşe Ak)',
  ],
  [
    'remarks tell of coming and going without a day, too',
    'Ad Soyad;Brüt Ücret;Bu Ay Prim;Açıklama|Ayşe Ak;60000;5000;Ayın ortasında başladı|Bora Er;50000;;2019 yılında başladı',
    'Ayşe Ak 60000+5000, Bora Er 50000',
    'Notlar hesaba katılmadı (Ayşe Ak: Ayın ortasında başladı)',
  ],
  [
    'a merged cell says of all of its rows what the first one has',
    'Statü;Ad Soyad;Brüt Ücret|Normal;Ayşe Ak;60000|;Bora Er;55000|Emekli;Can Ok;45000|;Ece Su;44000',
    'Ayşe Ak 60000, Bora Er 55000, Can Ok 45000 SGDP, Ece Su 44000 SGDP',
    '“Statü”: boş hücreler üstlerindekiyle aynı',
  ],
  [
    'a list of bonuses beside the wages is of other people',
    'Ad Soyad;Brüt Ücret;;Ad Soyad;Prim|Ayşe Ak;60000;;Can Ok;5000|Can Ok;45000;;;',
    'Ayşe Ak 60000, Can Ok 45000',
    'sayfada da personel var',
  ],
  [
    'what a star refers to is said of whoever has one',
    'Ad Soyad;Brüt Ücret|Ayşe Ak;60000|Bora Er*;50000|Can Ok **;50000|* 15 Ocak’ta işten ayrıldı|** Net ücrettir',
    'Ayşe Ak 60000, Bora Er* 25000',
  ],
  ['a unit below a heading may say that wages are net ones', 'Ad Soyad;Ücret|;(Net)|Ayşe Ak;45000', ''],
  ['so may one that names the currency, too', 'Ad Soyad;Ücret|;(net TL)|Ayşe Ak;45000', ''],
  [
    'who deals with subcontractors or receipts is an employee',
    'Ad Soyad;Görevi;Brüt Ücret|Ayşe Ak;Taşeron Koordinatörü;60000|Bora Er;Makbuz Görevlisi;50000',
    'Ayşe Ak 60000, Bora Er 50000',
  ],
  [
    'a day alone may be that of coming or going, and two bonuses may have one heading',
    'Ad Soyad;İkramiye;İkramiye;Brüt Ücret;Giriş|Ayşe Ak;2000;3000;60000;|Bora Er;1000;0;50000;16',
    'Ayşe Ak 60000+5000',
    'işe giriş tarihi okunamadı (“16”)',
  ],
  [
    'the premium declaration’s days of coming and going have no year',
    'Ad Soyad;Ücret;Gün;Giriş;Çıkış Günü|Ayşe Ak;42000;21;;21/01|Bora Er;32000;16;16/01;|Can Ok;20000;10;;10',
    'Ayşe Ak 42000, Bora Er 32000, Can Ok 20000',
  ],
  [
    'the minimum wage for some days is that of a month, though another’s days come to a colleague’s wage',
    'Ad Soyad;Brüt Maaş;Çalışılan Gün|Ayşe Ak;33030;20|Bora Er;60000;15|Can Ok;120000;30',
    'Ayşe Ak 22020, Bora Er 30000, Can Ok 120000',
  ],
  [
    'costs may be written as names are',
    'AD SOYAD;BRÜT|AYŞE AK;60000|BORA ER;50000|CAN OK;50000|ELEKTRİK SU;40000',
    'AYŞE AK 60000, BORA ER 50000, CAN OK 50000, ELEKTRİK SU 40000',
    'ELEKTRİK SU: listedeki diğer kişilere benzemiyor',
  ],
  [
    'below the payroll’s own month stands its own bonus',
    ';;Ocak;Şubat|Ad Soyad;Brüt Ücret;Prim;Prim|Ayşe Ak;60000;5000;7000',
    'Ayşe Ak 60000+5000',
  ],
  [
    'a raise has a day of its own',
    'Ad Soyad;Eski Maaş;Yeni Maaş;Geçerlilik|Ayşe Ak;60000;66000;01.01.2026|Bora Er;50000;55000;01.07.2026',
    'Ayşe Ak 66000, Bora Er 50000',
  ],
  [
    'an hour of overtime is paid one and a half times, or twice',
    'Ad Soyad;Brüt Ücret;FM 1,5;FM 2|Ayşe Ak;45000;10;5',
    'Ayşe Ak 45000+5000',
  ],
  [
    'what was held back for absence is asked about',
    'Ad Soyad;Brüt Ücret;Devamsızlık Kesintisi|Ayşe Ak;60000;4000',
    'Ayşe Ak 60000',
    '“Devamsızlık Kesintisi” ücretten düşülmedi',
  ],
  [
    'fewer hours than those of the others may be a part of the month, and so may a span of days',
    'Ad Soyad;Çalışma Saati;Dönem;Brüt Ücret|Ayşe Ak;225;;60000|Bora Er;90;;60000|Can Ok;225;01.01.2026-15.01.2026;60000',
    'Ayşe Ak 60000, Bora Er 60000, Can Ok 60000',
    'Bora Er: Çalışma Saati 90',
  ],
  [
    'departments are no people',
    'Departman;Brüt Ücret|Üretim;300000|İdari;250000',
    ' 300000,  250000',
    'ad soyad sütunu yok',
  ],
  [
    'days of sickness may be a part of the month',
    'Ad Soyad;Brüt Ücret;Raporlu Gün|Ayşe Ak;60000;5|Bora Er;50000;',
    'Ayşe Ak 60000, Bora Er 50000',
    'Ayşe Ak: Raporlu Gün 5',
  ],
  [
    'so may those of short-time work, for which the unemployment fund pays',
    'Ad Soyad;Brüt Ücret;Kısa Çalışma Günü|Ayşe Ak;60000;10|Bora Er;50000;',
    'Ayşe Ak 60000, Bora Er 50000',
    'Ayşe Ak: Kısa Çalışma Günü 10',
  ],
  [
    'premiums for both insurances in one column tell a pensioner, too',
    'Ad Soyad;Toplam Brüt;SGK+İşsizlik|Ayşe Ak;60000;9000|Bora Er;50000;3750',
    'Ayşe Ak 60000, Bora Er 50000 SGDP',
  ],
  [
    'a premium that is none for an insurance is paid, whatever it is for',
    'Ad Soyad;Maaş;Ekstra Prim|Ayşe Ak;60000;5000',
    'Ayşe Ak 60000+5000',
  ],
  [
    'of 31 days with three missing 28 are counted and 27 of 30 paid',
    'Ad Soyad;Brüt Ücret;Gün|Ayşe Ak;80000;30|Bora Er;48600;28',
    'Ayşe Ak 80000, Bora Er 48600',
  ],
  [
    'the pay of whoever missed five of 31 days stands beside his month’s gross',
    'Ad Soyad;Aylık Brüt;Gün;Hak Edilen|Ayşe Ak;60000;30;60000|Bora Er;45000;26;37500',
    'Ayşe Ak 60000, Bora Er 37500',
  ],
  [
    'a day’s wage for a holiday comes on top of a whole month’s pay',
    'Ad Soyad;Aylık Brüt;Gün;Hak Edilen;Bayram Mesaisi|Ayşe Ak;60000;30;60000;2000|Bora Er;45000;30;45000;',
    'Ayşe Ak 60000+2000, Bora Er 45000',
  ],
  [
    'so it does where the list has the wage twice',
    'Ad Soyad;Maaş;Bayram Mesaisi;Brüt Ücret|Ayşe Ak;60000;2000;60000|Bora Er;45000;;45000',
    'Ayşe Ak 60000+2000, Bora Er 45000',
    'onun içindeyse brütten düşün (Ayşe Ak)',
  ],
  [
    'of agreed wages a leaver has the days’ share, a part-timer all of his',
    'Ad Soyad;Brüt Ücret;Gün|Ayşe Ak;60000;30|Bora Er;70000;15|Can Ok;18000;15|Ece Su;33030;12',
    'Ayşe Ak 60000, Bora Er 35000, Can Ok 18000, Ece Su 13212',
  ],
  [
    'nobody who left on the second day is paid a whole agreed wage for it',
    'Ad Soyad;Brüt Ücret;Gün|Ayşe Ak;190000;30|Bora Er;180600;25|Can Ok;183300;2',
    'Ayşe Ak 190000, Bora Er 150500, Can Ok 12220',
  ],
  [
    'of a round wage and a rounder one the rounder was agreed',
    'Ad Soyad;Brüt Ücret;Gün|Ayşe Ak;65000;30|Bora Er;58000;24',
    'Ayşe Ak 65000, Bora Er 46400',
  ],
  [
    'a wage may stand there in words, or only before the raises that others had',
    'Ad Soyad;Eski Maaş;Yeni Maaş|Ayşe Ak;50000;60 bin|Bora Er;45000;|Can Ok;;Asgari ücret',
    'Ayşe Ak 60000, Bora Er 45000, Can Ok 33030',
  ],
  [
    'a contract’s wage is that of the month where no other heading names one',
    'Ad Soyad;Sözleşme Brüt Ücreti;Gün|Ayşe Ak;60000;30|Bora Er;50000;15',
    'Ayşe Ak 60000, Bora Er 25000',
  ],
  [
    'money under any name may have been paid on top',
    'Ad Soyad;Maaş;Telefon Desteği;Ceza|Ayşe Ak;45000;500;500',
    'Ayşe Ak 45000',
    '“Telefon Desteği” ücrete eklenmedi (Ayşe Ak)',
  ],
  [
    'a budget below the people and whoever is still looked for are nobody',
    'Ad Soyad;Brüt Ücret|Ayşe Ak;45000|Bora Er;50000|Yeni eleman;40000|Aylık Bütçe;120000',
    'Ayşe Ak 45000, Bora Er 50000, Yeni eleman 40000, Aylık Bütçe 120000',
    'Yeni eleman, Aylık Bütçe: listedeki diğer kişilere benzemiyor',
  ],
  [
    'so may money for a holiday, and days of one are none',
    'Ad Soyad;Maaş;Genel Tatil;Hafta Tatili|Ayşe Ak;33030;1101;4|Bora Er;45000;;4',
    'Ayşe Ak 33030, Bora Er 45000',
    '“Genel Tatil” ücrete eklenmedi (Ayşe Ak)',
  ],
  [
    'so may the days of rest beside the pay of those that were worked',
    'Ad Soyad;Normal Kazanç;Hafta Tatili|Ayşe Ak;52000;8003',
    'Ayşe Ak 52000',
    '“Hafta Tatili” ücrete eklenmedi (Ayşe Ak)',
  ],
  [
    'but a whole month’s pay holds them',
    'Ad Soyad;Hak Edilen Ücret;Hafta Tatili|Ayşe Ak;33030;4404|Bora Er;45678;6090,4',
    'Ayşe Ak 33030, Bora Er 45678',
  ],
  [
    'an allowance may say that it is a gross one',
    'Ad Soyad;Brüt Ücret;Kira Yardımı (Brüt);Satış Komisyonu|Ayşe Ak;45000;5000;1000',
    'Ayşe Ak 45000+1000',
    '“Kira Yardımı (Brüt)” ücrete eklenmedi (Ayşe Ak)',
  ],
  [
    'a wage may be that of several months, among them the payroll’s',
    'Ad Soyad;Brüt Ücret (Ocak-Haziran);Brüt Ücret (Temmuz-Aralık)|Ayşe Ak;45000;50000',
    'Ayşe Ak 45000',
  ],
  [
    'where nobody is ordinary, an empty cell is no merged one',
    'Ad Soyad;Ücret;Özel Durum|Ayşe Ak;45000;Emekli|Bora Er;50000;Stajyer|Can Ok;40000;',
    'Ayşe Ak 45000 SGDP, Can Ok 40000',
  ],
  [
    'premium days may be what is paid, though of 31 three are missing',
    'Ad Soyad;Brüt Ücret;Gün;Eksik Gün|Ayşe Ak;60000;30;|Bora Er;56000;28;3',
    'Ayşe Ak 60000, Bora Er 56000',
  ],
  [
    'what a heading says aside leaves its column a wage',
    'Ad Soyad;Maaş (Ocak zamlı)|Ayşe Ak;60000',
    'Ayşe Ak 60000',
  ],
  [
    'whoever leaves on a day without its year does so in the payroll’s month',
    'Ad Soyad;Brüt Ücret;Çıkış|Ayşe Ak;60000;31/01|Bora Er;60000;20 Ocak|Can Ok;60000;',
    'Ayşe Ak 60000, Bora Er 40000, Can Ok 60000',
  ],
  [
    'a “total” that is only the days’ wages doesn’t hold the bonus beside it',
    'Ad Soyad;Günlük Brüt;Toplam Kazanç;Satış Primi|Ayşe Ak;2000;60000;5000|Bora Er;1500;45000;',
    'Ayşe Ak 60000+5000, Bora Er 45000',
  ],
  [
    'nor does one that would leave less than the least wage without it',
    'Ad Soyad;Toplam Ücret;Satış Primi|Ayşe Ak;33030;5000|Bora Er;60000;',
    'Ayşe Ak 33030+5000, Bora Er 60000',
  ],
  [
    'shortened headings are those in full',
    'Ad Soyad;Brüt Ücr.;Mesai Ücr.;Prim Ödemesi|Ayşe Ak;45000;1234,5;5000',
    'Ayşe Ak 45000+6234.5',
  ],
  [
    'nor one that the wage alone makes',
    'Ad Soyad;Maaş;Toplam Ücret;Prim|Ayşe Ak;60000;60000;5000|Bora Er;45000;45000;',
    'Ayşe Ak 60000+5000, Bora Er 45000',
  ],
  [
    'last year’s base is none of January’s',
    'Ad Soyad;Ücret;Geçen Ay Kümülatif Matrah|Ayşe Ak;60000;612000',
    'Ayşe Ak 60000',
    'sayılmadı: gelir vergisi matrahı her yıl ocak ayında sıfırdan başlar',
  ],
  [
    'three digits behind a comma are thousands of lira',
    'Ad Soyad;Maaş;Prim|Ayşe Ak;60,000;5,000|Bora Er;45,000;',
    'Ayşe Ak 60000+5000, Bora Er 45000',
  ],
  [
    'a bonus that was agreed net is none of the gross',
    'Ad Soyad;Brüt Ücret;Prim (net);Gün|Ayşe Ak;60000;5000;Tam|Bora Er;60000;;15',
    'Ayşe Ak 60000, Bora Er 30000',
    '“Prim (net)” net olduğu için ücrete eklenmedi (Ayşe Ak)',
  ],
  [
    'the payroll’s month above the headings is no part of them',
    ';;OCAK 2026;|Ad Soyad;Gün;Brüt;Prim|Ayşe Ak;30;60000;5000|Bora Er;30;50000;',
    'Ayşe Ak 60000+5000, Bora Er 50000',
  ],
  [
    'days of a span without their year may be a part of the month, and a pensioner’s kind of insurance may be named',
    'Ad Soyad;Brüt Ücret;Çalıştığı Dönem;Sosyal Güvenlik|Ayşe Ak;60000;01.01-31.01;SSK Emekli|Bora Er;60000;01.01-15.01;SSK',
    'Ayşe Ak 60000 SGDP, Bora Er 60000',
    'Bora Er: 01.01-15.01',
  ],
  [
    'a raise may have its month in the heading',
    'Ad Soyad;Brüt Ücret;Ocak Zamlı Brüt;FM (s)|Ayşe Ak;50000;60000;7,5|Bora Er;40000;45000;',
    'Ayşe Ak 60000+3000, Bora Er 45000',
  ],
  [
    'one that comes later isn’t paid yet',
    'Ad Soyad;Brüt Ücret;Temmuz Zamlı Brüt|Ayşe Ak;50000;60000',
    'Ayşe Ak 50000',
  ],
  [
    'whoever works part time has his own wage, unless it is a full one',
    'Ad Soyad;Brüt Ücret;Gün;Çalışma|Ayşe Ak;60000;30;|Bora Er;34000;15;Part time|Can Ok;60000;20;|Ece Su;60000;15;Kısmi süreli',
    'Ayşe Ak 60000, Bora Er 34000, Can Ok 40000, Ece Su 30000',
  ],
  [
    'a status beside a day says who came or went on it',
    'Ad Soyad;Maaş;Durumu;Tarih|Ayşe Ak;60000;Ayrıldı;20.01.2026|Bora Er;60000;Yeni başladı;17.01.2026|Can Ok;60000;Çalışıyor;',
    'Ayşe Ak 40000, Bora Er 30000, Can Ok 60000',
  ],
  [
    'wages that are paid out with overtime and less an advance, but untaxed, are net ones',
    'Ad Soyad;Maaş;Mesai;Avans;Ödenecek|Ayşe Ak;45000;2000;5000;42000',
    '',
    'ücreti net yazılmış',
  ],
  [
    'unpaid leave may be counted with its unit',
    'Ad Soyad;Maaş;Ücretsiz İzin|Ayşe Ak;45000;2 gün|Bora Er;45000;-',
    'Ayşe Ak 42000, Bora Er 45000',
  ],
  [
    'overtime may be “F.M.”',
    'Ad Soyad;Brüt Ücret;F.M. Tutar|Ayşe Ak;60000;3000|Bora Er;45000;',
    'Ayşe Ak 60000+3000, Bora Er 45000',
  ],
  [
    'whoever has no bonus and no day missing may have a word for it',
    'Ad Soyad;Maaş;Prim;Gelmediği Gün|Ayşe Ak;45 bin;3 bin;yok|Bora Er;45 bin;yok;1 gün',
    'Ayşe Ak 45000+3000, Bora Er 43500',
  ],
])('%s', (_, text, people, asked = '') => {
  // The case is one string: “|” parts the rows and “;” the cells. Every cell is therefore text,
  // also numbers and serial days such as 46037.
  const rows = text.split('|').map((line) => line.split(';'));
  // January with a computed payroll. The cases lean on its 31 days: 45,000 for 26 days have lost
  // five, and 45,000 × 25 / 30 = 37,500; 48,600 for 28 days are 27 / 30 of 54,000 and stay.
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollOf('2026-01'));
  // Writes each person as one short text, with “+” for extra payments and “SGDP” for a pensioner.
  // Zero and null are dropped alike, so a case doesn't tell them apart. Half a month of 60,000
  // from the 16th on counts 16 days and shows as 32000.
  const found = list?.rows.map(({ name, grossMinor, extraPaymentsMinor, sgdp }) =>
    [
      `${name} ${(grossMinor ?? 0) / 100}`,
      extraPaymentsMinor && `+${extraPaymentsMinor / 100}`,
      sgdp && ' SGDP',
    ]
      .filter(Boolean)
      .join(''),
  );
  // All people in their order, so one too many, one too few or a changed order fails the case. An
  // empty text expects that nobody was read.
  expect(found?.join(', ')).toBe(people);
  // The default for `asked` is an empty string, which every text contains: a case without it
  // demands nothing of the warnings.
  expect(list?.warnings.join('\n')).toContain(asked);
});

test('an advance held back in a month that reaches into the next tax bracket makes nobody disabled', () => {
  // January's base for 120,000 is 102,000. Ayşe's 105,400 for February pass the limit of 190,000,
  // and 17,400 of them are taxed at 20 %. That leaves 92,240.87, and 90,240.87 after the advance
  // of 2,000. Bora's 102,850 come to 90,223.64 and 88,223.64.
  const rows = [
    ['Ad Soyad', 'Brüt Ücret', 'Prim', 'Avans', 'Net Ücret'],
    ['Ayşe Ak', 120_000, 4_000, 2_000, 90_240.87],
    ['Bora Er', 120_000, 1_000, 2_000, 88_223.64],
  ];
  const list = readStaffList([{ name: 'Liste', rows }], '2026-02', [], payrollOf('2026-02'));
  // Nets that are off by an advance and by a bracket could also be explained by a discount. The
  // plain explanation must win, so both degrees are 0.
  expect(list?.rows.map(({ disabilityDegree }) => disabilityDegree)).toEqual([0, 0]);
});

test('wages that their heading or the list’s title gives in euros are not taken for lira without a word', () => {
  // The heading gives another currency for the wages themselves, so there is no gross in lira to
  // read and the list is refused.
  expect(
    read([
      ['Adı Soyadı', 'Brüt Ücret (EUR)'],
      ['Ayşe', 50_000],
    ]),
  ).toBeNull();
  // Here the currency stands in a row above the headings and might concern something else. The
  // list is read, but the user is told what is written there.
  const titled = read([
    ['Para Birimi', 'EUR'],
    ['Adı Soyadı', 'Brüt Ücret'],
    ['Ayşe', 50_000],
  ]);
  expect(titled?.warnings.join()).toContain('“Para Birimi EUR” yazıyor');
});

test.each<[string, (string | number)[][], string[], string]>([
  [
    'of two companies below one another',
    [
      ['AK LTD PERSONEL LİSTESİ'],
      ['Ad Soyad', 'Brüt Ücret'],
      ['Ayşe Ak', 45_000],
      ['ER GIDA PERSONEL LİSTESİ'],
      ['Ad Soyad', 'Brüt Ücret'],
      ['Bora Er', 50_000],
    ],
    ['Ayşe Ak', 'Bora Er'],
    'birden çok şirketin',
  ],
  [
    'of two companies in a column',
    [
      ['Firma', 'Ad Soyad', 'Brüt Ücret'],
      ['Ak Ltd', 'Ayşe Ak', 45_000],
      ['Er Gıda', 'Bora Er', 50_000],
    ],
    ['Ayşe Ak', 'Bora Er'],
    'birden çok şirketin',
  ],
  [
    'with each department’s sum below its people',
    [
      ['Ad Soyad', 'Brüt Ücret'],
      ['Ayşe Ak', 45_000],
      ['Can Su', 40_000],
      ['Üretim', 85_000],
      ['Bora Er', 50_000],
      ['İdari', 50_000],
    ],
    ['Ayşe Ak', 'Can Su', 'Üretim', 'Bora Er', 'İdari'],
    'Üretim, İdari: listedeki diğer kişilere benzemiyor',
  ],
  [
    'with pay that is missing, told with a minus',
    [
      ['Ad Soyad', 'Brüt Ücret', 'Devamsızlık Kesintisi'],
      ['Ayşe Ak', 45_000, -3_000],
      ['Bora Er', 40_000, 0],
    ],
    ['Ayşe Ak', 'Bora Er'],
    'ücretten düşülmedi (Ayşe Ak)',
  ],
  [
    'with somebody who was away for all of a payroll’s 30 days',
    [
      ['Ad Soyad', 'Brüt Ücret', 'Eksik Gün'],
      ['Ayşe Ak', 45_000, 0],
      ['Bora Er', 40_000, 30],
    ],
    ['Ayşe Ak'],
    'bu ay prim günü yok',
  ],
  [
    'with a bonus for somebody who had left before',
    [
      ['Ad Soyad', 'İşten Çıkış', 'Brüt Ücret', 'SGK Primi', 'İkramiye'],
      ['Ayşe Ak', '', 45_000, 6_300, 0],
      ['Bora Er', '28.02.2026', 60_000, 8_400, 40_000],
    ],
    ['Ayşe Ak'],
    'işten ayrılmış; “İkramiye” 40.000,00 ₺ hesaba katılmadı',
  ],
])('a list %s says so', (_, rows, names, said) => {
  // March is the payroll's month, so an exit on 28 February lies before it, and 30 missing days
  // are a payroll's whole month even though March has 31.
  const list = read(rows, '2026-03');
  // In the case with the departments' sums the sums stay among the people. 45,000 + 40,000 =
  // 85,000 fits the first, but 50,000 is also simply Bora's wage, so the user decides.
  expect(list?.rows.map(({ name }) => name)).toEqual(names);
  // One fitting note is enough. Bora's bonus of 40,000 after his exit must be named, since it is
  // left out with him.
  expect(list?.warnings).toContainEqual(expect.stringContaining(said));
});

test.each([
  ['a raised wage’s share for 25 days is no agreed wage, though it is what was paid before', 25, 5_000_000],
  ['whoever left in the month of the others’ raise is paid his former wage for ten days', 10, 1_666_667],
])('%s', (_, days, gross) => {
  // Ada's 50,000 can be read in two ways: as an agreed wage that her days still cut, or as what
  // the days left of a higher one.
  const rows: Row[] = [
    ['Ad Soyad', 'Brüt Ücret', 'Gün'],
    ['Ada', 50000, days],
    ['Can', 60000, 30],
  ];
  // Last month's payroll of the person: 50,000 for a whole month. The same data is returned for
  // whoever is asked about.
  const before = {
    row: { grossMinor: 5_000_000, days: 30, disabilityDegree: 0 },
    wholeMonthMinor: 5_000_000,
  };
  // The sixth argument looks up the month before; the company type before it is unknown and no
  // payroll is passed.
  const staff = readStaffList([{ name: 'Liste', rows }], '2026-02', [], undefined, null, () => before);
  // Can has 60,000 now. For 25 days 60,000 × 25 / 30 = 50,000, so Ada was raised as well and has
  // her share already. For ten days that share would be 20,000, so 50,000 is her former wage, and
  // a third of it is 16,666.67.
  expect(staff?.rows.map(({ grossMinor }) => grossMinor)).toEqual([gross, 6_000_000]);
});

test('a meal and a fare that are paid beside the net wage make nobody a pensioner, and cast no doubt on his wage', () => {
  // The net of 60,000 is 47,356.63. With meal and fare and less the advance Nuri gets 47,356.63 +
  // 6,600 + 3,300 − 5,000 = 52,256.63. Sevgi's 50,107.53 are 40,207.53 and 9,900.
  const rows = [
    ['Ad Soyad', 'Brüt Maaş', 'Yemek', 'Yol', 'Avans Kesintisi', 'Ele Geçen'],
    ['Nuri Baran', 60000, 6600, 3300, 5000, 52256.63],
    ['Sevgi Tok', 50000, 6600, 3300, 0, 50107.53],
    // What else he was paid isn't told.
    ['Halit Er', 60000, 0, 0, 0, 52256.63],
  ];
  const list = readStaffList([{ name: 'Liste', rows }], '2026-01', [], payrollOf('2026-01'));
  // Being paid more than the ordinary net could look like a lower premium or a discount. All three
  // must stay ordinary, Halit included, whose amount nothing explains.
  expect(list?.rows.map(({ sgdp, disabilityDegree }) => [sgdp, disabilityDegree])).toEqual(
    rows.slice(1).map(() => [false, 0]),
  );
  // Halit has the same payment as Nuri but no meal, fare or advance beside it. The list must say
  // that it doesn't fit rather than invent a reason, and it must not name the other two.
  expect(list?.warnings.filter((text) => text.includes('tutmuyor'))).toEqual([
    expect.stringMatching(/^Halit Er: /),
  ]);
});

test('wages stand below their months alone; days that do so are none', () => {
  // No heading says “wage” here; the names of the months are all there is, so the amounts must
  // show what stands below them.
  const months = ['Personel', 'Ocak', 'Şubat', 'Mart'];
  // For February the second of the three amounts counts, 44,000.
  expect(read([months, ['Ayşe Kaya', 40_000, 44_000, 50_000]], '2026-02')?.rows).toMatchObject([
    { name: 'Ayşe Kaya', grossMinor: 4_400_000 },
  ]);
  // The same headings over 30, 28 and 30 are the days of those months, and without any wage there
  // is no list.
  expect(read([months, ['Ayşe Kaya', 30, 28, 30]], '2026-02')).toBeNull();
  // A table of months in a sheet whose name tells neither wages nor anything else. Its 30,000
  // differ from the 40,000 below, so the result shows which sheet was taken.
  const paid = { name: 'Yıl', rows: [months, ['Ayşe Kaya', 30_000, 30_000, 30_000]] };
  const wages = {
    name: 'Maaş',
    rows: [
      ['Ad Soyad', 'Brüt Ücret'],
      ['Ayşe Kaya', 40_000],
    ],
  };
  // A sheet with a real heading for gross wages wins over months alone, wherever it stands, and
  // the other needs no word.
  expect(readSheets([paid, wages])).toMatchObject({ rows: [{ grossMinor: 4_000_000 }], warnings: [] });
  // “Ödenen” says that the amounts were paid out, which may mean net, so alone it is no list of
  // gross wages.
  expect(readSheets([{ ...paid, name: 'Ödenen' }])).toBeNull();
  // These names hold the word for gross, but for bonuses or overtime. The word alone must not make
  // wages of them.
  for (const name of ['Brüt Primler', 'Brüt Satış Primleri', 'Fazla Mesai (Brüt)'])
    expect(readSheets([{ ...paid, name }])).toBeNull();
  // The row above the headings says that the amounts are gross. The 5 in it is a day of payment
  // and no amount.
  const raised = {
    name: '2026',
    rows: [['Brüt, ödeme günü 5'], months, ['Ayşe Kaya', 44_000, 44_000]],
  };
  // Both sheets have the same months, and the names give the years. January 2026 is in the second,
  // so 44,000 count and the sheet of 2025 is passed over in silence.
  expect(readSheets([{ ...paid, name: '2025' }, raised])).toMatchObject({
    rows: [{ grossMinor: 4_400_000 }],
    warnings: [],
  });
});

test.each([
  ['Fazla Mesai', 'Saat', 1],
  ['Primler', 'Tutar', 1],
  ['SGK Prim Günleri', 'Tutar', 0],
  ['Özel Sağlık Primi', 'Tutar', 0],
  ['Özel Sağlık', 'Prim', 0],
  ['Sağlık Personeli', 'Prim', 1],
  ['Zimmet', 'Tutar', 0],
  ['Mesai Takip', 'Toplam Saat', 0, 176],
  ['Primler', 'Tutar', 0, 12, 'Prim'],
  ['Primler', 'Tutar', 1, 12, 'Yemek'],
])('a sheet “%s” with “%s” beside the wages is told where it is other pay: %s', (...given) => {
  // The defaults fill what a case leaves out: an amount of 12, which could be hours or lira, and
  // no further column beside the wages.
  const [name, heading, count, amount = 12, beside = ''] = given;
  // Only Ali has an entry in the second sheet, and the first sheet has a third column only where a
  // case names one. In the last two cases it holds the same 12, once as “Prim” and once as
  // “Yemek”.
  const list = readSheets([
    {
      name: 'Maaş',
      rows: [
        ['Ad Soyad', 'Brüt Ücret', beside],
        ['Ayşe Kaya', 45_000],
        ['Ali Demir', 45_000, beside && amount],
      ],
    },
    {
      name,
      rows: [
        ['Ad Soyad', heading],
        ['Ali Demir', amount],
      ],
    },
  ]);
  // Pay that the wages don't hold must be told. 176 hours are a month's work and no overtime,
  // insurance and entrusted goods are no pay, and a bonus that already stands beside the wage
  // needs no second word. The same amount under “Yemek” is something else, so there the sheet is
  // named.
  expect(list?.warnings.filter((text) => text.includes(`"${name}"`))).toHaveLength(count);
});
