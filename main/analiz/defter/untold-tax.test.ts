/*
 * These cases build book entries by hand and check how many sentences the untold-tax functions
 * return for them, or which amounts stand in those sentences. Except for `untoldOfRents`, the
 * functions take the entries to judge and then the book beside them, and several cases change only
 * the book to show what silences a sentence. The entries start from `fee`, whose fields later
 * cases override to turn an income into a rent, a cost or a farmer's receipt.
 */
import { expect, test } from 'vitest';
import { D } from '#shared/money/decimal.ts';
import { assumedOfPaid, type TaxedEntry, untoldOfFees, untoldOfPaid, untoldOfRents } from './untold-tax.ts';

/**
 * The defaults make an entry that is told: a company pays it, it bears VAT and nothing is
 * withheld. A withholding of 1,440 is the fifth of its 7,200.
 */
const fee = (description: string, withholding = 0, source: TaxedEntry['source'] = 'dbs_excel') =>
  ({
    kind: 'gelir',
    date: '2026-01-14',
    description,
    source,
    counterparty: 'Ergene At Çiftliği Ltd. Şti.',
    expenseCategory: null,
    amount: D(7_200),
    vat: D(720),
    withholding: D(withholding),
  }) satisfies TaxedEntry;

// Medicine is goods whatever its source. Another listed entry is goods if it shares no word with
// the fee that had tax withheld, while one typed by hand ("elle") is exempt from that comparison,
// so "Gece nöbeti" is still told.
test.each([
  ['Paraziter ve vitamin', 'dbs_excel', 0],
  ['Satılan ilaçlar', 'elle', 0],
  ['İlaç bedeli', 'elle', 0],
  ['Aralık at muayenesi', 'dbs_excel', 1],
  ['Gece nöbeti', 'elle', 1],
] as const)(
  'beside a company’s fee with its withheld tax “%s” (%s) is told %i times to lack it',
  (description, source, told) => {
    // The examined fee has its tax and so is never told itself. It has to be in the book too,
    // since the goods check learns from there what the company withheld from.
    const [examined, other] = [fee('At muayenesi', 1_440), fee(description, 0, source)];
    expect(untoldOfFees([examined, other], [examined, other])).toHaveLength(told);
  },
);

test('a company’s fee of a list that tells no VAT has it in itself: what arrived is the gross', () => {
  const net = { ...fee('Danışmanlık'), vat: D(0) };
  // A gross of 7,200 loses 1,440 of tax and gains 1,440 of VAT, so 7,200 arrives.
  expect(untoldOfFees([net], [net]).join()).toContain('brütü 7.200,00 ₺, kesilen vergi 1.440,00 ₺');
  // One income with VAT shows that the book does tell VAT, so an entry without any no longer
  // passes for a fee.
  expect(untoldOfFees([net], [net, fee('Nöbet', 1_440)])).toEqual([]);
});

test('a rent without withheld tax is told once, and with the tax of the whole where it says that it is gross', () => {
  const rent = (description: string, lira: number, vat = 0) => ({
    ...fee(description),
    kind: 'gider' as const,
    counterparty: 'Veli Tok',
    expenseCategory: 'kira',
    amount: D(lira),
    vat: D(vat),
  });
  // A cost with VAT keeps the list from counting as one without VAT, which would add the remark
  // about a landlord that is a firm.
  const taxed = { ...rent('Elektrik', 900, 180), expenseCategory: 'enerji' };
  const told = (now: TaxedEntry, ...before: TaxedEntry[]) => assumedOfPaid([now, taxed], before).length;
  const january = rent('Ocak kirası', 20_000);
  // The same rent of another month has the same key and stays silent. A new sum changes the key,
  // and an earlier entry typed by hand doesn't count as already told.
  expect([
    told(january),
    told(rent('Şubat kirası', 20_000), january),
    told(rent('Şubat kirası', 25_000), january),
    told(rent('Şubat kirası', 20_000), { ...january, source: 'elle' }),
  ]).toEqual([1, 0, 1, 1]);
  // "brüt" makes the sum the gross, so the tax is 20,000 × 0.2 = 4,000 and nothing is grossed up.
  expect(assumedOfPaid([rent('Ocak kirası (brüt)', 20_000), taxed], [])).toEqual([
    expect.stringMatching(/^Ödenen brüt kirada .*: kesilecek vergi 4\.000,00 ₺/),
  ]);
});

test('a list without VAT tells of a rent as well, which may be a firm’s', () => {
  const rent = {
    ...fee('GİDEN EFT HASAN USTA OFİS KİRASI'),
    kind: 'gider' as const,
    counterparty: null,
    expenseCategory: 'kira',
    amount: D(16_000),
    vat: D(0),
  };
  // Here 16,000 is taken as what the landlord may have received: 16,000 / 0.8 = 20,000, of which
  // 4,000 is the tax.
  expect(assumedOfPaid([rent], [])).toEqual([
    expect.stringMatching(/brütü 20\.000,00 ₺, stopajı 4\.000,00 ₺.* Kiraya veren şirketse/),
  ]);
  // The same rent in the book would silence `assumedOfPaid`; `untoldOfPaid` marks the book's
  // entries as typed by hand, so it is told each time.
  expect(untoldOfPaid([rent], [rent])).toHaveLength(1);
});

// A tax payment settles a cost only if it reaches a fifth of it: 4,000 for the rent, which
// 1,340.92 misses, and 600 for the fee, which 1,539.70 covers.
test.each([
  ['HALİL YURT KİRA', 20_000, 'MUHSGK', 939.7, 1],
  ['HALİL YURT KİRA', 20_000, 'MUHSGK', 1_340.92, 1],
  ['HALİL YURT KİRA', 20_000, 'MUHSGK', 5_939.7, 0],
  ['SMMM SELİN AK MUHASEBE ÜCRETİ', 3_000, 'MUHSGK', 939.7, 1],
  ['SMMM SELİN AK MUHASEBE ÜCRETİ', 3_000, 'MUHSGK', 1_539.7, 0],
])(
  'of “%s” (%i) beside “%s” of %f it is told %i times that no tax was withheld',
  (description, lira, title, tax, told) => {
    const paid = { ...fee(description), kind: 'gider' as const, counterparty: null, vat: D(0) };
    const cost = { ...paid, amount: D(lira), expenseCategory: lira > 10_000 ? 'kira' : null };
    const payment = { ...paid, description: title, amount: D(tax) };
    // Payments for which this holds are left out of the taxes, so 939.70 settles nothing although
    // it exceeds the 600 of the fee.
    const isReturnsDuty = ({ amount }: TaxedEntry) => amount.eq(939.7);
    expect(assumedOfPaid([cost, payment], [], isReturnsDuty)).toHaveLength(told);
  },
);

// Devices are let by firms, so their rent is passed over unless the text also names premises:
// "deposunun" starts with "depo" and outweighs "Cihaz".
test.each([
  ['POS CİHAZ KİRASI', 0],
  ['Sunucu kirası', 0],
  ['Ocak yazarkasa kirası', 0],
  ['Su sebili kirası', 0],
  ['Cihaz deposunun kirası', 1],
])('“%s” is told %i times to lack what its landlord has withheld', (description, told) => {
  const rent = {
    ...fee(description),
    kind: 'gider' as const,
    counterparty: null,
    expenseCategory: 'kira',
    vat: D(0),
  };
  expect(untoldOfPaid([rent], [rent])).toHaveLength(told);
});

test.each([
  ['Muhasebe ücreti', 'SMMM Cengiz Alp', 1],
  ['Beyanname ve defter', 'Mali Müşavir Ece Su', 1],
  ['Dava ücreti', 'Av. Selin Kaya', 1],
  ['Ocak ayı muhasebe ücreti', null, 1],
  ['Avukat Selin Kaya', null, 1],
  ['Muhasebe ücreti', 'Alp SMMM Ltd. Şti.', 0],
  ['Müşavirlik', 'Denge Müşavirlik A.Ş.', 0],
  ['Muhasebe programı', 'Ece Bilişim', 0],
  ['Eğitim', 'İzmir SMMM Odası', 0],
  ['Avukat cübbesi', null, 0],
  ['Vekalet ücreti', '3. Noterlik', 0],
  ['Fişek', 'Ege Av Bayii', 0],
])('“%s” paid to %s is told %i times to lack its withheld tax', (description, counterparty, told) => {
  const paid = { ...fee(description), kind: 'gider' as const, counterparty };
  expect(assumedOfPaid([paid], [])).toHaveLength(told);
  // An identical entry in the book that wasn't typed by hand means that it has been told before.
  expect(assumedOfPaid([paid], [paid])).toHaveLength(0);
  expect(assumedOfPaid([{ ...paid, withholding: D(1_440) }], [])).toHaveLength(0);
});

// A fee without VAT is believed only while no cost in the list or book has any; the 180 on the
// electricity is enough to drop it.
test.each([
  ['SMMM SELİN AK MUHASEBE ÜCRETİ', 0, 1],
  ['SMMM SELİN AK MUHASEBE ÜCRETİ', 180, 0],
  ['MALİ MÜŞAVİR ODA AİDATI', 0, 0],
])('“%s” without VAT, beside electricity with %i of it, is told %i times', (description, vat, told) => {
  const paid = { ...fee(description), kind: 'gider' as const, counterparty: null, vat: D(0) };
  const light = { ...paid, description: 'Elektrik', vat: D(vat) };
  expect(untoldOfPaid([paid], [paid, light])).toHaveLength(told);
});

test('a rent and a fee that both lack it are told in one sentence, each with its tax', () => {
  const own = { ...fee('Muhasebe ücreti'), kind: 'gider' as const, counterparty: 'SMMM Cengiz Alp' };
  const rent = {
    ...own,
    description: 'Kira (brüt)',
    counterparty: 'Veli Tok',
    expenseCategory: 'kira',
    vat: D(0),
    amount: D(22_500),
  };
  // The rent comes first with 22,500 × 0.2 = 4,500, then the fee with 7,200 × 0.2 = 1,440.
  expect(assumedOfPaid([own, rent], [])).toEqual([
    expect.stringMatching(/4\.500,00 ₺; serbest meslek ücretinde .*: kesilecek vergi 1\.440,00 ₺ \(GVK/),
  ]);
});

// The second text lacks "brüt" but names 1,440, a fifth of its amount. "Kira stopajı" counts as
// the tax of rents alone, so the fee is still told, whereas "Muhtasar" names no rent and its 7,200
// covers the fee's 1,440 as well.
test.each([
  ['Dükkan kirası (brüt 7.200, stopaj 1.440)', 'brüt kirada', true],
  ['Dükkan kirası 7.200, stopaj 1.440', 'brüt kirada', true],
  ['Dükkan kirası (stopaj dahil)', 'brüt kirada', true],
  ['Dükkan kirası (stopajsız)', null, true],
  ['Kira stopajı', null, true],
  ['Muhtasar', null, false],
])(
  'beside an accountant’s fee, “%s” lacks its tax in “%s”, and the fee lacks its own: %s',
  (description, rent, isFeeTold) => {
    const own = { ...fee('Muhasebe ücreti'), kind: 'gider' as const, counterparty: 'SMMM Cengiz Alp' };
    const other = { ...own, description, counterparty: null, expenseCategory: 'kira', vat: D(0) };
    const told = assumedOfPaid([own, other], []).join();
    // "kirada" occurs in the gross and in the net wording, so the exact one is checked separately
    // below.
    expect([told.includes('serbest meslek ücretinde'), told.includes('kirada')]).toEqual([
      isFeeTold,
      rent !== null,
    ]);
    if (rent) expect(told).toContain(`Ödenen ${rent} `);
  },
);

test('goods that a farmer’s receipt proves are told to lack its tax, whose rate depends on them', () => {
  const eggs = {
    ...fee('Köy yumurtası'),
    kind: 'emtia_alis' as const,
    counterparty: 'Fadime Çetin',
    vat: D(0),
  };
  const told = (documentType: 'mustahsil_makbuzu' | 'diger', withholding = 0) =>
    assumedOfPaid([{ ...eggs, documentType, withholding: D(withholding) }], []);
  expect(told('mustahsil_makbuzu')).toEqual([
    expect.stringContaining('(Köy yumurtası, 7.200,00 ₺): kesilen vergi makbuzda yazar'),
  ]);
  // Goods of another document type aren't among the costs at all, and a receipt with 144 withheld
  // lacks nothing.
  expect([...told('diger'), ...told('mustahsil_makbuzu', 144)]).toEqual([]);
});

test.each([
  ['BİM BİRLEŞİK MAĞAZALAR AŞ KİRA', 1],
  ['AKBANK TAŞ ŞUBE KİRASI', 1],
  ['AYŞE TAŞ KİRA', 0],
  ['AŞ EVİ YANI DAİRE KİRASI', 0],
])('of the rent “%s” a bank’s text tells %i times that a company has kept its tax', (description, told) => {
  // With no counterparty the description alone must reveal the company, as `untoldOfRents` drops
  // rents without one.
  expect(untoldOfRents([{ ...fee(description), counterparty: null, vat: D(0) }])).toHaveLength(told);
});
