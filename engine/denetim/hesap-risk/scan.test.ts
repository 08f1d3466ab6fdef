/*
 * Runs the account risk scan on small hand-written trial balances and checks which accounts a rule
 * hits, how severely, and how the scores come out. Rows go through linesFrom into scan, which
 * fills in the defaults of a closed full year and drives the stepwise scan to its result with a
 * pause that waits for nothing. The big table then looks at one rule per case and reduces its
 * result to a short string. The last test checks how hits are weighted into the scores of accounts
 * and of the company.
 */
import { expect, test } from 'vitest';
import { withPauses } from '#shared/data/steps.ts';
import { D } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { ScanInput } from './context.ts';
import { scanAccounts } from './scan.ts';

/** Code and name, the net balance (credit below zero), and the debit and credit movements. */
type Row = readonly [account: string, net: number, debitTotal?: number, creditTotal?: number];

/**
 * Splits the signed net over two columns, so −1.5 becomes a credit balance of 1.5 and a debit
 * balance of 0. The account text breaks at its spaces: "770.1 Personel ücretleri" gives the code
 * 770.1 and the rest as its name, while a bare "771" is named "Hesap". Movement totals left out
 * become 0 and are not derived from the net, so such a row has a balance without any turnover. The
 * lines of a previous year are built here too.
 */
const linesFrom = (rows: readonly Row[]) =>
  rows.map(([account, net, debitTotal, creditTotal], index) => ({
    rowNo: index + 1,
    accountCode: account.split(' ')[0] ?? '',
    accountName: account.split(' ').slice(1).join(' ') || 'Hesap',
    debitBalance: D(Math.max(net, 0)),
    creditBalance: D(Math.max(-net, 0)),
    debitTotal: D(debitTotal ?? 0),
    creditTotal: D(creditTotal ?? 0),
  }));

/**
 * Turns code and value pairs into approved records that hold from the first day of 2025, before
 * the date on which the scan looks. The cases rest on these values: a loss of 450 on capital of
 * 900 is just the 0,5 of TTK376_YARI_ESIK and gives YUKSEK, while the same rows with no parameters
 * can't be computed.
 */
const parameters = Object.entries({
  ORTULU_SERMAYE_KATI: '3',
  TCMB_AVANS_FAIZ_YILLIK: '0.5',
  KDV_ORANI_GENEL: '0.2',
  KDV_ORANI_LISTE_1: '0.01',
  TTK376_YARI_ESIK: '0.5',
  TTK376_UCTEIKI_ESIK: '0.666667',
}).map(([code, value]) => ({ code, value, validFrom: '2025-01-01', basis: '', status: 'ONAYLI' as const }));

/**
 * The case's own input is spread last so that it wins over the defaults. It replaces whole fields
 * and merges nothing: "parameters: []" leaves the scan without a single parameter, and a given
 * list of compliance results is the full list. Without a case's input there is no previous year,
 * no compliance result and no overdue debt on 368, and the year counts as closed after twelve
 * months.
 */
const scan = (rows: readonly Row[], more: Partial<ScanInput> = {}) =>
  withPauses(
    scanAccounts({
      lines: linesFrom(rows),
      previousLines: null,
      previousLabel: null,
      parameters,
      asOf: '2025-12-31',
      months: 12,
      closesYear: true,
      complianceResults: [],
      overdue368: false,
      ...more,
    }),
    async () => {},
  );

/**
 * A compliance check that has already found the limit exceeded. With it a partner's 200 on capital
 * of 100 is hit as YUKSEK, though the same balances without it give no hit, so the rule must
 * follow the result that was handed in.
 */
const risky = [{ code: 'ORTULU_SERMAYE', status: 'RISKLI', resultText: 'Aşıyor.' }];
/**
 * The same 120.000 of wages stands here three times: as a cost on 770.1, as its reflection on 771
 * and as the expense on 632.1. Counted once, that is 10.000 a month, so 30.000 owed to staff is
 * three months' pay. Counted on both 770.1 and 632.1 it would be 20.000 a month and the debt would
 * look half as old.
 */
const wages: Row[] = [
  ['770.1 Personel ücretleri', 120_000],
  ['771', -120_000],
  ['632.1 Personel ücretleri', 120_000],
];

// A case names one rule, its rows, the expected outcome and, where needed, other scan input. The
// outcome lists the hits as code and severity; an empty string means that the rule was applied and
// hit nothing, which differs from "hesaplanamadi" and "kapsam_disi", the statuses of a rule that
// gave no judgement. Several pairs of cases hold a threshold from both sides: cash of 110 less 10
// beside stock of 900 is a tenth of 1.000 and is hit, while 99 beside 901 is not. Changing a
// comparison from "at least" to "more than" would break the first.
test.each<[rule: string, rows: Row[], outcome: string, more?: Partial<ScanInput>]>([
  [
    'TERS_BAKIYE',
    [
      ['120.1', -0.5],
      ['120.2', -1.5],
      ['100', -5],
      ['102', -9],
      ['257', -9],
      ['771', -9],
      ['692', -9],
      ['772', -9],
      ['591', 9],
    ],
    '100 KRITIK, 120.2 YUKSEK',
  ],
  [
    'BANKA_ALACAK_BAKIYESI',
    [
      ['102.1', -9],
      ['102.2', 90],
    ],
    '102.1 ORTA',
  ],
  [
    'KASA_SISKINLIGI',
    [
      ['100.1', 110],
      ['100.2', -10],
      ['153', 900],
    ],
    '100.1 YUKSEK',
  ],
  [
    'KASA_SISKINLIGI',
    [
      ['100', 99],
      ['153', 901],
    ],
    '',
  ],
  [
    'KASA_BANKA_TERCIHI',
    [
      ['100', 60],
      ['102', 40],
    ],
    '100 ORTA',
  ],
  [
    'KASA_BANKA_TERCIHI',
    [
      ['100', 90],
      ['102', -100],
    ],
    'hesaplanamadi',
  ],
  [
    'ORTAKLARDAN_ALACAK',
    [
      ['131', 10],
      ['500', -90_000],
    ],
    '131 YUKSEK',
  ],
  ['ORTAKLARDAN_ALACAK', [['131', 10]], 'kapsam_disi', { companyType: 'SAHIS' }],
  [
    'ORTAKLARDAN_ALACAK',
    [
      ['133', 10],
      ['500', -90_000],
    ],
    '133 ORTA',
  ],
  [
    'ORTAKLARDAN_ALACAK',
    [
      ['131', 300_000],
      ['642.01 Mevduat faizi', -130_000],
    ],
    '131 YUKSEK',
  ],
  [
    'ORTAKLARDAN_ALACAK',
    [
      ['131', 300_000],
      ['642.02 Ortaklardan adat faizi', -130_000],
    ],
    '131 ORTA',
  ],
  [
    'ORTAKLARA_BORC_ORTULU_SERMAYE',
    [
      ['331', -300],
      ['500', -100],
    ],
    '331 YUKSEK',
  ],
  [
    'ORTAKLARA_BORC_ORTULU_SERMAYE',
    [
      ['331', -250],
      ['500', -100],
    ],
    '331 ORTA',
  ],
  [
    'ORTAKLARA_BORC_ORTULU_SERMAYE',
    [
      ['331', -200],
      ['500', -100],
    ],
    '',
  ],
  [
    'ORTAKLARA_BORC_ORTULU_SERMAYE',
    [
      ['331', -200],
      ['500', -100],
    ],
    '331 YUKSEK',
    { complianceResults: risky },
  ],
  [
    'ORTAKLARA_BORC_ORTULU_SERMAYE',
    [
      ['331', -300],
      ['500', -100],
    ],
    '331 ORTA',
    { complianceResults: [{ code: 'ORTULU_SERMAYE', status: 'UYGUN', resultText: 'Aşmıyor.' }] },
  ],
  [
    'ORTAKLARA_BORC_ORTULU_SERMAYE',
    [
      ['331', -200],
      ['500', -100],
    ],
    'hesaplanamadi',
    { complianceResults: [{ code: 'ORTULU_SERMAYE', status: 'HESAPLANAMADI', resultText: 'Muavin yok.' }] },
  ],
  [
    // The year's loss doesn't touch the equity with which it began.
    'ORTAKLARA_BORC_ORTULU_SERMAYE',
    [
      ['331', -300],
      ['500', -100],
      ['591', 150],
    ],
    '331 ORTA',
    { complianceResults: [{ code: 'ORTULU_SERMAYE', status: 'UYGUN', resultText: 'Aşmıyor.' }] },
  ],
  [
    'ORTAKLARA_BORC_ORTULU_SERMAYE',
    [
      ['331', -400],
      ['500', -100],
    ],
    'hesaplanamadi',
    { parameters: [] },
  ],
  [
    'DIGER_HESAP_SISKINLIGI',
    [
      ['120.9 ÇEŞİTLİ ALICILAR', 60],
      ['139 Diğer karşılık', -70],
      ['136', 40],
      ['370 Dönem Kârı Vergi ve Diğer Yasal Yükümlülük Karşılıkları', -90],
      ['108.01 POS Alacakları', 70],
      ['153', 900],
    ],
    '120.9 ORTA',
  ],
  [
    'GECICI_HESAP_BAKIYESI',
    [
      ['197', 2],
      ['195', 0.8],
      ['196', -7],
    ],
    '196 ORTA, 197 KRITIK',
  ],
  [
    'SUPHELI_ALACAK_KARSILIGI',
    [
      ['128', 10_000],
      ['129', -0.9],
      ['138', 9_000],
      ['139', -5_000],
    ],
    '128 ORTA',
  ],
  [
    'KARSILIK_FAZLASI',
    [
      ['128', 10_000],
      ['129', -12_000],
      ['138', 500],
      ['139', -501],
    ],
    '129 YUKSEK',
  ],
  [
    'AMORTISMAN_TUTARLILIGI',
    [
      ['250', 900],
      ['255', 500],
      ['260', 40],
      ['268', -70],
    ],
    '255 ORTA, 268 YUKSEK',
  ],
  [
    'AMORTISMAN_TUTARLILIGI',
    [
      ['254', 300],
      ['255', 500],
    ],
    '254 DUSUK, 255 ORTA',
    { previousLines: linesFrom([['255', 400]]) },
  ],
  ['AMORTISMAN_TUTARLILIGI', [['255', 500]], '255 DUSUK', { months: 6, closesYear: false }],
  [
    'KKEG_YOGUNLUGU',
    [
      ['689', 40],
      ['950 Kanunen Kabul Edilmeyen Giderler', 45],
      ['632', 960],
    ],
    '',
  ],
  [
    'KKEG_YOGUNLUGU',
    [
      ['689', 40],
      ['950 Kanunen Kabul Edilmeyen Giderler', 50],
      ['632', 960],
    ],
    '689 YUKSEK, 950 YUKSEK',
  ],
  [
    'KKEG_YOGUNLUGU',
    [
      ['950.01 Trafik cezaları', 50],
      ['632', 960],
    ],
    '950.01 YUKSEK',
  ],
  [
    'KKEG_YOGUNLUGU',
    [
      ['689', 20],
      ['770.98 Trafik cezaları', 10],
      ['770.99 K.K.E.G.', 20],
      ['770.01', 900],
    ],
    '689 YUKSEK, 770.98 YUKSEK, 770.99 YUKSEK',
  ],
  // Class 7 was emptied.
  [
    'KKEG_YOGUNLUGU',
    [
      ['770.98 Trafik cezaları', 0, 60, 60],
      ['770.01', 0, 900, 900],
      ['771', 0, 960, 960],
      ['632', 960],
    ],
    '770.98 YUKSEK',
  ],
  [
    'KKEG_YOGUNLUGU',
    [
      ['770.98 Kıdem Tazminatı Karşılık Gideri', 90],
      ['770.01', 900],
    ],
    'kapsam_disi',
  ],
  [
    'KKEG_YOGUNLUGU',
    [
      ['950 K.K.E.G.', 50],
      ['632', 960],
    ],
    '950 YUKSEK',
  ],
  [
    'GIDER_YOGUNLASMASI',
    [
      ['770.1', 600],
      ['770.2', 70],
      ['770.3', 80],
      ['770.4', 90],
      ['760', 160],
      ['632', 840],
    ],
    '770.1 DUSUK',
  ],
  [
    'GIDER_YOGUNLASMASI',
    [
      ['770.1', 0, 600, 600],
      ['770.2', 0, 70, 70],
      ['770.3', 0, 80, 80],
      ['770.4', 0, 90, 90],
      ['760', 0, 160, 160],
      ['632', 840],
    ],
    '770.1 DUSUK',
  ],
  [
    'GIDER_YOGUNLASMASI',
    [
      ['770', 600],
      ['630', 7],
      ['631', 8],
      ['632.1', 9],
      ['632.2', 6],
    ],
    'kapsam_disi',
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      ['391', 0, 300, 300],
      ['600', -1_000],
    ],
    '391 ORTA',
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      // Of ten months the sales, of the last one the VAT.
      ['391', 0, 1, 1],
      ['600', -1_000, 0, 100],
    ],
    '',
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      ['391', 0, 1, 1],
      ['600', -1_000, 0, 1_000],
    ],
    'hesaplanamadi',
    { mayLackFirstMonths: true },
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      ['391', 0, 300, 300],
      ['600', -1_000],
      // A loan to a sister company, invoiced with VAT.
      ['642', -500],
    ],
    '',
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      // A van that cost 600 was sold for 500.
      ['391', 0, 300, 300],
      ['600', -1_000],
      ['254', 0, 600, 600],
      ['257', 0, 120, 120],
      ['679', -20],
    ],
    '',
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      ['391', 0, 180, 180],
      ['600', -1_000],
    ],
    '',
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      // Of 200, buyers have withheld 80.
      ['391', 0, 280, 280],
      ['191', 0, 50, 50],
      ['360 Ödenecek KDV', 0, 70, 70],
      ['600', -1_000],
    ],
    '',
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      ['391', 0, 290, 290],
      ['600', -1_000],
    ],
    '',
    { previousLines: linesFrom([['391', -100]]) },
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      ['391', 0, 290, 290],
      ['600', -1_000],
    ],
    '',
    { previousLines: linesFrom([['391', 0]]), opening: new Map([['391', D(-100)]]) },
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      // Bills of 500 for work over several years, beside repairs of 90.
      ['391', 0, 118, 118],
      ['600', -90],
      ['350.01', -2_000, 0, 2_000],
    ],
    '',
    { previousLines: linesFrom([['350.01', -1_500]]) },
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      // The work was finished: what earlier years billed became a sale.
      ['391', 0, 118, 118],
      ['600', -20_590],
      ['350.01', 0, 20_500, 20_500],
    ],
    '',
    { previousLines: linesFrom([['350.01', -20_000]]) },
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      ['391', 0, 218, 218],
      ['600', -90],
      ['350.01', -500, 0, 500],
    ],
    '391 ORTA',
  ],
  [
    'HESAPLANAN_KDV_SATIS',
    [
      // A typed balance stands for the turnover, too.
      ['391', -5, 0, 5],
      ['600', -1_000],
    ],
    'hesaplanamadi',
  ],
  [
    'VERGI_SGK_BORCU_BIRIKMIS',
    [
      ['360', -300],
      ['632', 1_200],
    ],
    '360 YUKSEK',
  ],
  [
    'VERGI_SGK_BORCU_BIRIKMIS',
    [
      ['360', -300],
      ['632', 1_200],
    ],
    '',
    { months: 6 },
  ],
  // What a month has moved is no balance; what it sold is its own.
  ['TERS_BAKIYE', [['120', -30]], 'hesaplanamadi', { lacksOpening: true }],
  [
    'TERS_BAKIYE',
    [
      ['120', -30],
      ['600', 40],
    ],
    '600 YUKSEK',
    { lacksOpening: true },
  ],
  ['VADESI_GECMIS_VERGI_368', [['368', -30]], '368 KRITIK', { overdue368: true }],
  // Three months of wages; one and a half if the reflected ones counted again.
  ['PERSONEL_BORCU_BIRIKMIS', [['335', -30_000], ...wages], '335 ORTA'],
  [
    'PERSONEL_BORCU_BIRIKMIS',
    [['335', -30_000], ['770.2 Danışmanlık ücretleri', 90_000], ...wages],
    '335 ORTA',
  ],
  [
    'PERSONEL_BORCU_BIRIKMIS',
    [
      ['335', -30],
      ['770.1 Yapılan ücret ödemeleri', 120],
    ],
    '335 ORTA',
  ],
  [
    'PERSONEL_BORCU_BIRIKMIS',
    [
      ['335', -30_000],
      ['770.1 Personel ücretleri', 0, 120_000, 120_000],
    ],
    '335 ORTA',
  ],
  // Without turnovers the wages that the cost of services holds are unknown.
  ['PERSONEL_BORCU_BIRIKMIS', [['335', -30_000], ['622', 360_000], ...wages], 'hesaplanamadi'],
  ['PERSONEL_BORCU_BIRIKMIS', [['335', -60_000], ['622', 6000], ...wages], '335 ORTA'],
  // The consultants' wages aren't known by their name, but the staff was credited with twelve months' pay.
  [
    'PERSONEL_BORCU_BIRIKMIS',
    [
      ['335', -30_000, 330_000, 360_000],
      ['740.1 Danışman ücretleri', 360_000],
      ['770.1 İdari ücretler', 120_000],
    ],
    '',
  ],
  [
    'ALICILAR_TAHSIL',
    [
      ['120', 330],
      ['600', -1_000],
    ],
    '120 ORTA',
  ],
  [
    'STOK_BEKLEME',
    [
      ['153', 900],
      ['159', 70],
      ['621', 1_000],
    ],
    '153 ORTA',
  ],
  [
    'SATICILAR_ODEME',
    [
      ['320', -200],
      ['321', -130],
      ['621', 1_000],
    ],
    '320 ORTA',
  ],
  [
    'SATICILAR_ODEME',
    [
      ['320', -328],
      ['621', 1_000],
    ],
    '',
  ],
  ['SATICILAR_ODEME', [['320', -328]], 'hesaplanamadi'],
  [
    'SIPARIS_AVANSI_BEKLEYEN',
    [
      ['340', -20],
      ['320', -80],
      ['159', 9],
      ['153', 91],
    ],
    '340 DUSUK',
  ],
  [
    'DONEMSELLIK',
    [
      ['180', 100],
      ['380', -70],
      ['632', 1_000],
    ],
    '180 DUSUK',
  ],
  [
    'SERMAYE_KAYBI',
    [
      ['500', -900],
      ['580', 450],
    ],
    '580 YUKSEK',
  ],
  [
    'SERMAYE_KAYBI',
    [
      ['500', -900],
      ['632', 700],
      ['102', 200],
    ],
    '500 KRITIK',
  ],
  [
    'SERMAYE_KAYBI',
    [
      ['500', -900],
      ['580', 950],
    ],
    '580 KRITIK',
    { parameters: [] },
  ],
  [
    'SERMAYE_KAYBI',
    [
      ['500', -900],
      ['580', 450],
    ],
    'hesaplanamadi',
    { parameters: [] },
  ],
  [
    'SERMAYE_KAYBI',
    [
      ['500', -900],
      ['580', 850],
      ['153', 900],
      ['600', -850],
    ],
    'hesaplanamadi',
    { complianceResults: [{ code: 'TTK376', status: 'HESAPLANAMADI', resultText: 'Kâr kesin değil.' }] },
  ],
  [
    'HAREKETSIZ_BAKIYE',
    [
      ['120.1', 50, 50, 0],
      ['120.2', 60, 90, 30],
      ['153', 70, 70, 0],
      ['320', -80, 0, 80],
    ],
    '120.1 ORTA, 153 DUSUK',
    {
      previousLines: linesFrom([
        ['120-1', 50.5],
        ['120.2', 60],
        ['153', 70],
        ['320', -81.5],
      ]),
    },
  ],
  [
    'HAREKETSIZ_BAKIYE',
    // Sold in December, due in February.
    [['120', 50, 50, 0]],
    'kapsam_disi',
    { previousLines: linesFrom([['120', 50]]), months: 1 },
  ],
  [
    'HESAP_PLANI_DISI_KOD',
    [
      ['1', 5],
      ['A100', 6],
      ['999.01', 7],
      ['105', 8],
      ['100', 9],
    ],
    '1 DUSUK, 105 DUSUK, A100 DUSUK',
  ],
])('%s on %j gives "%s"', async (code, rows, outcome, more = {}) => {
  const { accounts, rules } = await scan(rows, more);
  // Stays undefined when the catalogue has no rule of that code. No expected outcome is undefined,
  // so a renamed or removed rule fails its cases instead of passing as one without hits.
  const status = rules.find((rule) => rule.code === code)?.status;
  // The scan runs the whole catalogue, and the rows of a case may well set off other rules. Their
  // hits are dropped here, so a case depends on its own rule alone and needs no change when
  // another rule is added.
  const hits = accounts.flatMap(({ hits }) =>
    hits.filter(({ rule }) => rule.code === code).map((hit) => `${hit.code} ${hit.severity}`),
  );
  // Hits are compared when the rule was applied, otherwise its status takes their place. The
  // accounts arrive in the order of their risk, so the strings are sorted as text to make the
  // expectation independent of scores: "1 DUSUK" comes before "105 DUSUK", and "A100 DUSUK" after
  // both.
  expect(status === 'uygulandi' ? hits.sort().join(', ') : status).toBe(outcome);
});

// The two rows of account 100 are added up to 150.000, so the assets of classes 1 and 2 come to
// 1.000.000 and equal the capital. That makes the shares easy to read: 131 holds exactly 1 % and
// gets 50 × 1,2 = 60, while 195 holds half a percent and keeps its plain 25. Accounts 153 and 500
// have no score and follow after the four that are compared. X belongs to no known class, yet it
// is still scored.
test('scores weigh a hit by the size of its account, and the company by its balances', async () => {
  const { accounts, summary } = await scan([
    ['100', 100_000],
    ['100', 50_000],
    ['131', 10_000],
    ['195', 5_000],
    ['153', 835_000],
    ['500', -1_000_000],
    ['X', 70],
  ]);
  // (50 + 25) × 1,4 is capped; a share of exactly 1 % weighs 1,2; a small account keeps the band of its hit.
  expect(accounts.map(({ code, score, capped }) => [code, score, capped]).slice(0, 4)).toEqual([
    ['100', 100, true],
    ['131', 60, false],
    ['195', 25, false],
    ['X', 10, false],
  ]);
  // The cash of 150.000 exceeds a tenth of the assets by 50.000, and twelve months at the yearly
  // rate of 0,5 make 25.000 of that. The amounts are compared as formatted text, because evidence
  // holds what is shown to the reader. This looks at the first hit of the account, and hits stand
  // in the order in which the rules ran.
  expect(accounts[0]?.hits[0]?.evidence).toMatchObject({
    fazla: formatTRY(50_000),
    adat: formatTRY(25_000),
    yuksekEsik: '%15,0',
  });
  // 15.725.000 over 2.000.000.
  expect(summary).toMatchObject({ score: 7.9, band: 'DUSUK', hitCount: 5, ruleCount: 25 });
  // The row for unknown classes is added when the first such account turns up, after the rows of
  // the known classes, and so it comes last. X is the one account in it.
  expect(summary.classHeat.at(-1)).toMatchObject({ klass: '?', total: 1 });
  // An empty trial balance has nothing to weigh. Its score must be null and not 0, since 0 would
  // read as a company that was judged and found without risk.
  expect((await scan([])).summary).toMatchObject({ score: null, band: null, top: [] });
});
