/*
 * Runs small hand-made ledgers through toldVouchers and compares the titles it gives with the
 * expected ones. The helpers below build balanced vouchers in which a positive amount is a debit
 * and a negative one a credit, and each table row spreads them into one ledger. Many cases come in
 * pairs that differ in a single trait, such as the wording, the amount or a later correction, so
 * that a failure shows which rule moved. An empty list of titles means that the ledger must stay
 * silent.
 */
import { expect, test } from 'vitest';
import type { TestEntry } from '../testing/test-invoices.ts';
import { toldVouchers, voucher } from '../testing/told-vouchers.ts';

/**
 * VAT is a fifth of the price and the seller is credited with both, so the voucher balances:
 * 50,000 gives 10,000 on 191 and -60,000 on 320.
 */
const bought = (text: string, account: string, lira: number, day = '2025-12-11') =>
  voucher(day, text, null, [account, lira], ['191 KDV', lira / 5], ['320 Satıcılar', -lira * 1.2]);
const OTHER = '770.09 Muhtelif';
/**
 * Four months in which OTHER gets 12,000 each time; against these, 300,000 on the same account is
 * 25 times the usual cost. The 50,000 stands on an account of its own.
 */
const usual = ['01', '02', '03', '04'].flatMap((month) => [
  ...bought('GÜMRÜK MÜŞAVİRİ', '770.03 Müşavirlik', 50_000, `2025-${month}-10`),
  ...bought('KIRTASİYE', OTHER, 12_000, `2025-${month}-11`),
]);
const asset = (amount: string) => [`Gider yazılan tutar sabit kıymet olabilir: ${amount} ₺`];

// OFİS DEKORU and BAĞIMSIZ DENETİM have the same amount, account and history, yet only the first
// is told: the wording decides as well as the price. In the last case the credit of 60,000 brings
// OTHER back to zero.
test.each<[string, readonly TestEntry[], string[]]>([
  ['a machine', bought('SOĞUK HAVA DEPOSU KLİMA SANTRALİ ALIMI', OTHER, 600_000), asset('600.000,00')],
  ['one after its seller', bought('ÖZ MAKİNE LTD. ŞTİ. / JENERATÖR', OTHER, 350_000), asset('350.000,00')],
  [
    'what is far dearer than usual',
    [...usual, ...bought('OFİS DEKORU', OTHER, 300_000)],
    asset('300.000,00'),
  ],
  ['a program before its seller', bought('ERP PROGRAMI ALIMI NOVA A.Ş.', OTHER, 90_000), asset('90.000,00')],
  ['a dear service', [...usual, ...bought('BAĞIMSIZ DENETİM', OTHER, 300_000)], []],
  ['a repair', bought('KLİMA BAKIMI', OTHER, 60_000), []],
  ['telephone calls', bought('CEP TELEFONU FATURASI', OTHER, 60_000), []],
  ['a cheap one', bought('KLİMA ALIMI', OTHER, 9000), []],
  [
    'one moved to the assets since',
    [
      ...bought('KLİMA ALIMI', OTHER, 60_000),
      ...voucher('2025-12-31', 'DÜZELTME', null, ['255 Demirbaşlar', 60_000], [OTHER, -60_000]),
    ],
    [],
  ],
])('among the costs, %s', async (_name, entries, titles) => {
  expect(await toldVouchers(entries)).toEqual(titles);
});

const VEHICLES = '254.01 Taşıtlar';
/**
 * The same 300,000 serves both cars: a fifth of 1,500,000, booked whole on 254 or split into
 * 900,000 there and 600,000 among the costs.
 */
const car = ['Binek otomobilin KDV’si indirilmiş olabilir: 300.000,00 ₺'];

test.each<[string, readonly TestEntry[], string[]]>([
  ['a car', bought('BİNEK OTOMOBİL ALIŞI', VEHICLES, 1_500_000), car],
  [
    'a car whose excise stands among the costs',
    voucher(
      '2025-12-11',
      'FİAT EGEA',
      'F1',
      [VEHICLES, 900_000],
      [OTHER, 600_000],
      ['191 KDV', 300_000],
      ['320 Bayi', -1_800_000],
    ),
    car,
  ],
  ['a van', bought('FORD TRANSİT KAMYONET', VEHICLES, 1_500_000), []],
  [
    'a car to whose cost it was moved',
    [
      ...bought('BİNEK OTOMOBİL ALIŞI', VEHICLES, 1_500_000),
      ...voucher('2025-12-31', 'DÜZELTME', null, [VEHICLES, 300_000], ['191 KDV', -300_000]),
    ],
    [],
  ],
])('the VAT of %s', async (_name, entries, titles) => {
  expect(await toldVouchers(entries)).toEqual(titles);
});

/**
 * The net wage takes up whatever gross is given, so the voucher balances: 70,500 - 180,000 leaves
 * -109,500 on 335.
 */
const payroll = (day: string, text: string, gross = 180_000) =>
  voucher(
    day,
    text,
    null,
    ['770.01 Ücretler', gross],
    ['360.02 Gelir vergisi', -12_500],
    ['361.01 SGK', -58_000],
    ['335.01 Ücretler', 70_500 - gross],
  );
const year = ['09', '10', '11'].flatMap((month) => payroll(`2025-${month}-30`, `2025-${month} BORDRO`));
const twice = ['İki kez yazılmış olabilir: 2025-11 BORDRO, 180.000,00 ₺'];

// The entries are added to `year`, which already has a November payroll. The title names the text
// of that first one, also where the second is worded otherwise. Passing `year` itself doubles all
// three months, and what repeats in each month isn't told. A gross of 190,000 keeps the same tax
// and SGK but changes the net wage.
test.each<[string, readonly TestEntry[], string[]]>([
  ['of the same day', payroll('2025-11-30', '2025-11 BORDRO'), twice],
  ['booked in the next month', payroll('2025-12-01', 'Kasım 2025 ücretleri'), twice],
  [
    'that was taken back by minuses',
    [
      ...payroll('2025-11-30', '2025-11 BORDRO'),
      ...payroll('2025-12-02', 'İPTAL').map(
        ([day, account, debit, credit]): TestEntry => [day, account, -debit, -credit],
      ),
    ],
    [],
  ],
  ['of others’ wages', payroll('2025-11-30', '2025-11 BORDRO', 190_000), []],
  ['as in each month', year, []],
  [
    'but two returns’ stamp duties',
    ['KDV beyannamesi damga vergisi', 'Geçici vergi beyannamesi damga vergisi'].flatMap((text) =>
      voucher('2025-11-14', text, null, ['770.04 Vergi ve harçlar', 665], ['360.03 Damga vergisi', -665]),
    ),
    [],
  ],
])('a second payroll %s', async (_name, entries, titles) => {
  expect(await toldVouchers([...year, ...entries])).toEqual(titles);
});

const raised = (text: string) =>
  voucher('2025-12-30', text, null, ['153 Mallar', 500_000], ['649 Gelirler', -500_000]);

// Both vouchers have the same day, accounts and amount, so only their texts can tell the
// revaluation from the surplus of a count.
test('stocks that an income alone has raised are told, unless goods came', async () => {
  expect(await toldVouchers([...raised('STOK DEĞERLEME ARTIŞI'), ...raised('SAYIM FAZLASI')])).toEqual([
    'Stok, gelir yazılarak artırılmış: 500.000,00 ₺',
  ]);
});
