import { expect, test } from 'vitest';
import { readStaffList } from './staff-list.ts';

test('a list is found below its titles; a row with an unreadable cell is named and left out', () => {
  const rows = [
    ['Ada Ticaret personel listesi'],
    ['ADI SOYADI', 'Brüt Ücret (TL)', 'Kümülatif matrah', 'Gün', 'Hazine', 'SGDP', 'Şube'],
    ['Ayşe', '50.000,25', 2.345, 15, 'İMALAT', 'Evet'],
    ['Bora', 41000, '', '', 'Hayır'],
    [],
    ['Cem', 41000, 'yok sayılır'],
    ['Deniz', -5],
    ['Ece', 41000, null, 2.5],
    ['Genel Toplam', 132000],
  ];
  expect(
    readStaffList([
      { name: 'Kapak', rows: [['Brüt']] },
      { name: 'Liste', rows },
    ]),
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
      'Şu sütunlar okunmadı: Şube.',
    ],
  });
  expect(readStaffList([{ name: 'Liste', rows: [['Ad', 'Net']] }])).toBeNull();
});

test('headings may take two rows, and the list of insured days names its wages in its own way', () => {
  const rows = [
    ['Adı Soyadı', 'Ücret bilgileri', '', 'Gün'],
    ['', 'Hak Edilen Ücret', 'Prim, İkramiye ve Bu Nitelikteki İstihkak', ''],
    ['Ayşe Ak', 40_000, 500, 30],
  ];
  expect(readStaffList([{ name: 'Liste', rows }])?.rows).toMatchObject([
    { name: 'Ayşe Ak', grossMinor: 40_000_00, extraPaymentsMinor: 500_00, days: 30 },
  ]);
});

test.each([
  [['Adı', 'Soyadı', 'Brüt Ücreti', 'Çalışma Günü', 'Küm. Gel. Ver. Mat.']],
  [['Personelin Adı', 'Soyad', 'Maaş', 'Çalışılan Gün Sayısı', 'Kümülatif GV Matrahı (TL)']],
  [['İsim', 'Soyisim', 'Aylık Ücret', 'SGK Prim Günü', 'Kümülatif Vergi Matrahı']],
  [['ADI', 'SOYADI', 'BRÜT ÜCRET TUTARI', 'ÇALIŞTIĞI GÜN', 'Devreden Küm. G.V. Matrahı']],
])('%j are read', (headings) => {
  const list = readStaffList([{ name: 'Liste', rows: [headings, ['Ayşe', 'Ak', 40_000, 15, 90_000]] }]);
  expect(list).toMatchObject({
    rows: [{ name: 'Ayşe Ak', grossMinor: 40_000_00, days: 15, cumulativeBaseMinor: 90_000_00 }],
    warnings: [],
  });
});

test.each(['SGK İşçi Primi', 'SSK Primi', 'İşçi Primi'])(
  '“%s” is withheld and no bonus; a payslip list’s other sums aren’t taken for something else either',
  (premium) => {
    const rows = [
      ['Adı Soyadı', 'Brüt Ücret', premium, 'Kümülatif SGK Matrahı', 'SGK Günü', 'Emekli', 'SGK Teşviki'],
      ['Ayşe', 40_000, 5_600, 240_000, 30, 'H', 800],
      ['Bora', 40_000, 5_600, 240_000, 30, 'E', 0],
    ];
    expect(readStaffList([{ name: 'Liste', rows }])).toMatchObject({
      rows: [{ extraPaymentsMinor: null, cumulativeBaseMinor: null, days: 30, sgdp: false }, { sgdp: true }],
      warnings: [`Şu sütunlar okunmadı: ${premium}, Kümülatif SGK Matrahı, SGK Teşviki.`],
    });
  },
);

test('a gross that holds what was paid on top of the wage counts it once', () => {
  const rows = [
    ['Ad', 'Ücret', 'Fazla Mesai', 'İkramiye', 'Brüt'],
    ['Ayşe', 40_000, 5_000, 1_000, 46_000],
    ['Bora', 50_000, null, null, 50_000],
    ['Toplam', null, null, null, 96_000],
  ];
  expect(readStaffList([{ name: 'Liste', rows }])?.rows).toMatchObject([
    { grossMinor: 40_000_00, extraPaymentsMinor: 6_000_00 },
    { grossMinor: 50_000_00, extraPaymentsMinor: null },
  ]);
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
])('all that %j pay on top of the wage counts once', (headings, amounts) => {
  const rows = [
    ['Ad', 'Brüt', ...headings],
    ['Ayşe', 40_000, ...amounts],
  ];
  expect(readStaffList([{ name: 'Liste', rows }])?.rows).toMatchObject([
    { grossMinor: 40_000_00, extraPaymentsMinor: 3_000_00 },
  ]);
});

test('sums stand for yes and no, also as texts', () => {
  const rows = [
    ['Ad', 'Brüt', 'SGDP', 'SGK Teşviki', 'Engelli'],
    ['Ayşe', 40_000, '3.000,00', '0,00', '0,00'],
    ['Bora', 40_000, '0,00', '0,00', '0,00'],
  ];
  expect(readStaffList([{ name: 'Liste', rows }])).toMatchObject({
    rows: [{ sgdp: true, treasuryDiscount: 'yok' }, { sgdp: false }],
    warnings: [],
  });
});

test('what the premium ceiling left of a bonus is no income-tax base', () => {
  const rows = [
    ['Ad', 'Brüt', 'Devreden SGK Matrahı'],
    ['Ayşe', 40_000, 5_000],
  ];
  expect(readStaffList([{ name: 'Liste', rows }])?.rows).toMatchObject([
    { carriedExtrasMinor: 5_000_00, cumulativeBaseMinor: null },
  ]);
});

test('of two columns for one thing the surer heading is read, and the other is named', () => {
  const rows = [
    [null, null, 'ÜCRET'],
    ['Personel Adı Soyadı', 'Maaş', 'Brüt Maaşı', 'Gün', 'Prim Günü'],
    ['Ayşe Ak', 30_000, 40_000, 31, 30],
  ];
  expect(readStaffList([{ name: 'Liste', rows }])).toMatchObject({
    rows: [{ name: 'Ayşe Ak', grossMinor: 40_000_00, days: 30 }],
    warnings: ['Şu sütunlar okunmadı: Maaş, Gün.'],
  });
});

test('rows of sums are nobody, wherever they say so, and the list’s own total is held against what was read', () => {
  const read = (total: number) =>
    readStaffList([
      {
        name: 'Liste',
        rows: [
          ['Sıra No', 'Adı Soyadı', 'Görevi', 'Brüt Ücret', 'Fazla Mesai Tutarı'],
          [1, 'Ayşe Ak', 'Toplam Kalite Uzmanı', 40_000, 500],
          [null, 'Muhasebe Bölümü Toplamı', null, 40_000],
          [2, 'Bora Er', null, 50_000],
          ['ARA TOPLAM', null, null, 50_000],
          ['TOPLAM', null, null, total],
        ],
      },
    ]);
  expect(read(90_000)).toMatchObject({
    rows: [{ name: 'Ayşe Ak', extraPaymentsMinor: 500_00 }, { name: 'Bora Er' }],
    skippedRows: 3,
  });
  expect(read(90_000)?.warnings).not.toContainEqual(expect.stringContaining('Dosyadaki'));
  expect(read(95_000)?.warnings).toContain('Dosyadaki brüt toplamı 95.000,00 ₺, okunan 90.000,00 ₺.');
});

test('a workbook with a list for each month says which of them was read', () => {
  const month = (name: string, ...wages: number[]) => ({
    name,
    rows: [['Ad Soyad', 'Brüt Ücret'], ...wages.map((wage) => ['Ayşe Ak', wage])],
  });
  expect(readStaffList([month('Ocak', 40_000), month('Şubat', 45_000), month('Mart')])?.warnings).toEqual([
    expect.stringContaining('Yalnız "Ocak" sayfası okundu; "Şubat" sayfada da personel var.'),
  ]);
});

test.each(['', 'TOPLAM (2 kişi)', 'T O P L A M', '2 kişi'])('the sum under “%s” is nobody’s wage', (name) => {
  const rows = [
    ['Soyadı Adı', 'Brüt'],
    ['Toplam Kalite Uzmanı', 40_000],
    ['Ayşe', 50_000],
    [name, 90_000],
  ];
  expect(readStaffList([{ name: 'Liste', rows }])?.rows).toHaveLength(2);
});
