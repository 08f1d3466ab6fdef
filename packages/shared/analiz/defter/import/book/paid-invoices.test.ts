/*
 * Builds small sets of bills with VAT and money without it, and checks which of that money is
 * taken as payment of the bills or as proceeds of sales. For a payment, the name, the sum, the day
 * and the words beside the name each decide a case. Results are looked up by object identity, so
 * every test keeps the very entry that it passed in.
 */
import { expect, test } from 'vitest';
import { paidInvoices, proceedsIn, proceedsOfSales } from './paid-invoices.ts';

/**
 * VAT is what makes an entry a bill here: paidInvoices takes only entries with VAT as invoices and
 * skips them as payments. Sums are given in lira and held in minor units.
 */
const entry = (
  entryDate: string,
  counterparty: string | null,
  description: string,
  lira: number,
  vat = 0,
) => ({
  entryDate,
  documentNo: vat ? 'A1' : null,
  documentType: 'diger' as const,
  kind: 'gider' as const,
  counterparty,
  description,
  amountMinor: lira * 100,
  vatMinor: vat * 100,
  vatWithheldMinor: 0,
  withholdingMinor: 0,
  collected: true,
  collectedOn: null,
});

test.each([
  ['BEREKET GIDA TOPTAN TICARET LIMITED SIRKETI', true],
  ['BEREKET GIDA', true],
  ['BEREKET MOBİLYA', false],
  ['GIDA', false],
  ['BEREKET GIDA DEPO KİRASI', false],
])('a part of what a firm has billed may be paid by “%s”: %s', (described, isPaid) => {
  const bill = entry('2025-10-03', 'Bereket Gıda Toptan Tic. Ltd. Şti.', 'Fatura', 10_001, 1_000);
  const money = entry('2025-10-07', null, described, 5_000);
  // The bill comes to 11.001 with VAT, so 5.000 never matches it and the words alone decide. “DEPO
  // KİRASI” names something else beside the firm, and “GIDA” lacks its first word.
  expect(paidInvoices([money], [bill]).perhaps.has(money)).toBe(isPaid);
});

// Turkcell's bill is 480 with VAT: 40 more still passes as another tax, 50 more does not. The
// stationer has the same figures as the first row, so only the firm tells them apart.
test.each([
  ['Turkcell İletişim A.Ş.', 400, 80, 520, true],
  ['Turkcell İletişim A.Ş.', 400, 80, 530, false],
  ['Grand Otel A.Ş.', 3_000, 300, 3_360, true],
  ['Ofis Kırtasiye A.Ş.', 400, 80, 520, false],
])(
  'what “%s” bills with %d, a VAT of %d and another tax is paid by %d: %s',
  (firm, lira, vat, paid, isPaid) => {
    const money = entry('2025-10-20', null, `${firm} FATURA`, paid);
    // Nothing in “FATURA” says that money moved, so areMoved has to be true for a payment to be
    // found.
    const { payments } = paidInvoices([money], [entry('2025-10-03', firm, 'Fatura', lira, vat)], false, true);
    expect(payments.has(money)).toBe(isPaid);
  },
);

test('what a patient pays beyond his receipts is no payment of them', () => {
  const visit = { ...entry('2025-10-03', 'Ayşe Ak', 'Muayene', 2_000, 200), kind: 'gelir' as const };
  const paid = [2_200, 1_500].map((lira) => ({
    ...entry('2025-10-20', null, 'AYŞE AK', lira),
    kind: 'gelir' as const,
  }));
  // The 2.200 uses up all that was open, and nothing is left for the 1.500. The order matters: had
  // the 1.500 come first, it would have fitted too.
  expect([...paidInvoices(paid, [visit], true).perhaps]).toEqual(paid.slice(0, 1));
});

test.each([
  ['in two parts', [5_000, 7_000], [5_000, 7_000]],
  ['in parts, with more beside them', [900, 5_000, 7_000], [5_000, 7_000]],
  ['for the most part', [5_000, 6_000], []],
])('an account that paid a bill of 12.000 %s has paid that much of it', (_, paid, parts) => {
  const bill = entry('2025-10-03', 'Deniz Otel A.Ş.', 'Tesisat', 10_000, 2_000);
  // Only neighbours by day are added up: 900 + 5.000 + 7.000 overshoots, then 5.000 + 7.000 meets
  // 12.000.
  const money = paid.map((lira, at) => entry(`2025-10-1${at}`, null, 'DENİZ OTEL A.Ş.', lira));
  const { payments } = paidInvoices(money, [bill], false, true);
  expect(Array.from(payments, ({ amountMinor }) => amountMinor / 100)).toEqual(parts);
});

test.each([
  ['a deposit and the rest are what she was billed', [5_000, 16_960], false, 2],
  ['something else came beside them', [5_000, 16_960, 700], false, 0],
  ['a fee counts with each part that is paid of it', [5_000, 16_960], true, 0],
])('what a customer has paid in parts for the invoice of her wedding: %s', (_, paid, livesOfFees, count) => {
  const bill = { ...entry('2026-10-10', 'Esra Er', 'Fatura', 18_300, 3_660), kind: 'gelir' as const };
  // Both parts come before the invoice, so only the last pass, which looks 45 days either way, can
  // join them: 5.000 + 16.960 = 21.960. It takes all that names her or nothing, hence 700 more
  // spoils it.
  const money = paid.map((lira, at) => ({
    ...entry(`2026-10-0${at + 3}`, null, `ESRA ER ${at ? 'DÜĞÜN ÇEKİMİ KALAN' : 'KAPORA'}`, lira),
    kind: 'gelir' as const,
  }));
  expect(paidInvoices(money, [bill], livesOfFees).payments.size).toBe(count);
});

test.each([
  ['PINAR KOÇ DÜĞÜN ÇEKİMİ', '2026-10-12', 7_200, true],
  ['PINAR KOÇ DÜĞÜN ÇEKİMİ, before its invoice', '2026-10-08', 7_200, true],
  ['PINAR KOÇ DÜĞÜN ÇEKİMİ, long after it', '2027-01-12', 7_200, false],
  ['PINAR KOÇ ALBÜM', '2026-10-12', 7_000, false],
  ['PINAR DÜĞÜN ÇEKİMİ', '2026-10-12', 7_200, false],
  ['PINAR KOÇ DEPOZİTO', '2026-10-12', 7_200, false],
])(
  'whoever names herself in full pays her invoice of 7.200: “%s”, %s, %d: %s',
  (described, day, lira, isPaid) => {
    const bill = { ...entry('2026-10-10', 'Pınar Koç', 'Fatura', 6_000, 1_200), kind: 'gelir' as const };
    const money = { ...entry(day, null, described, lira), kind: 'gelir' as const };
    expect(paidInvoices([money], [bill], false, true).payments.has(money)).toBe(isPaid);
  },
);

test.each([
  ['SOSYAL GÜVENLİK KURUMU BAŞKANLIĞI', 'SGK ECZANE ÖDEMESİ', true],
  ['SOSYAL GÜVENLİK KURUMU BAŞKANLIĞI', 'SGK TEŞVİK İADESİ', false],
  ['Ayşe Er', 'SGK ECZANE ÖDEMESİ', false],
])('of whoever has billed “%s”, “%s” is the money of sales: %s', (buyer, described, isMoney) => {
  const sold = { ...entry('2026-10-28', buyer, 'Fatura', 190_000, 19_000), kind: 'emtia_satis' as const };
  const came = { ...entry('2026-11-09', null, described, 204_900), kind: 'gelir' as const };
  // No sums are compared here: 204.900 passes though 209.000 was billed. What counts is that the
  // insurer itself was billed with VAT.
  expect(proceedsIn([came], [sold])).toEqual(isMoney ? [came] : []);
});

test.each([
  // It pays weeks after the sale.
  ['TRENDYOL ÖDEMESİ', 2200, 1],
  ['TRENDYOL ÖDEMESİ', 2500, 0],
  // A bank pays cards within days.
  ['POS SATIŞ', 2200, 0],
])('“%s” of %i may be the money of 1.200 sold in each of two months: %i', (description, lira, times) => {
  const moneyOf = (entryDate: string, amountMinor: number, vatMinor = 0) => ({
    entryDate,
    documentNo: null,
    kind: 'gelir' as const,
    counterparty: null,
    description: vatMinor ? 'Satış' : description,
    amountMinor,
    vatMinor,
    vatWithheldMinor: 0,
    withholdingMinor: 0,
    collected: true,
    collectedOn: null,
  });
  const sold = ['2026-10-05', '2026-11-05'].map((day) => moneyOf(day, 1000_00, 200_00));
  // Marketplace money may draw on both months, so 2.200 fits into 2.400 and 2.500 does not. Card
  // money gets the larger month alone, 1.200.
  expect(proceedsOfSales([moneyOf('2026-11-20', lira * 100)], sold)).toHaveLength(times);
});
