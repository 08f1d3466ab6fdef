/*
 * Tests the calculators from typed text to finished figures. Most cases take a tool's example,
 * type some texts over it and send it through the form's conversion, the request schema, the
 * calculation and the result schema, all inside calculate. The tables check figures and refusals;
 * the single tests check statuses, warnings, legal values and the link to a source record. The
 * last tests check that a saved request refills its form and how a quantity is read. A fixed
 * environment keeps the results independent of the day on which the tests run.
 */
import { expect, test } from 'vitest';
import { hesapRequestSchema } from '#shared/karar/hesap/inputs.ts';
import { HESAP_KINDS, type HesapKind } from '#shared/karar/hesap/kinds.ts';
import { type HesapEnv, toHesapSonuc } from '#shared/karar/hesap/output.ts';
import { hesapSonucSchema, parameterValueText } from '#shared/karar/hesap/result.ts';
import { runHesap } from '#shared/karar/hesap/run.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { HESAP_TOOLS } from '../araclar/tools.ts';
import { type FormValues, field, typedOver } from './config.ts';
import { convertField, requestOf, valuesFromInput } from './request.ts';

const rate = (currency: string, rateDate: string, forexSelling: string) => ({
  currency,
  rateDate,
  forexSelling,
  forexBuying: null,
  selling: null,
  buying: null,
  unit: 1,
  source: 'TCMB' as const,
  fetchedAt: '',
});
/**
 * The rates of 27 February also serve the conversions dated 1 March. Dollars to euros is 40 / 50 =
 * 0.8, which gives the expected 800 for 1,000; pounds have no rate here, so their figure is null.
 */
const ENV: HesapEnv = {
  asOf: '2026-03-02',
  parameters: DEFAULT_LEGAL_PARAMETERS,
  fxRates: [rate('USD', '2026-02-27', '40'), rate('EUR', '2026-02-27', '50')],
};

/** The tool's example with some texts typed over it. */
function calculate(kind: HesapKind, typed: FormValues, env = ENV) {
  // The merge is shallow: a typed list such as products or assets replaces the example's whole
  // list.
  const { request, errors } = requestOf(HESAP_TOOLS[kind], { ...HESAP_TOOLS[kind].example(), ...typed });
  // The form itself must accept the texts, so a refusal tested through here comes from the
  // calculation.
  expect(errors).toEqual({});
  // Both parses throw on a mismatch, so every case also checks the request and the result against
  // their schemas.
  return hesapSonucSchema.parse(toHesapSonuc(runHesap(hesapRequestSchema.parse(request), env)));
}

/**
 * Flows of -1.000, 660 and 726 at 10 % are worth -1,000 + 600 + 600 = 200 today, and 200 × 1.21 =
 * 242 at the end of period 2.
 */
const flows = (...amounts: string[]) => ({
  mode: 'duzensiz',
  flowsMinor: amounts.map((value) => ({ value })),
});
/**
 * In the mixed case the margins are 40 and 120. Weighted by shares of 3 and 1 they average 60 and
 * the prices 125, so 20,000 units bring a turnover of 2,500,000.
 */
const product = (unitPriceMinor: string, unitVariableCostMinor: string, share: string) => ({
  unitPriceMinor,
  unitVariableCostMinor,
  share,
});
/**
 * Bought at 32 and sold at the recorded 40, 1,000 dollars gain 8,000, or 6,400 after costs of
 * 1.600. On 32,000 that is 0.2 for the year, and 1.2 / 1.5 - 1 = -0.2 after 50 % inflation.
 */
const DOLLARS = {
  type: 'doviz',
  fxCurrency: 'USD',
  fxAmountMinor: '1.000',
  'buy.mode': 'elle',
  'buy.rate': '32',
  'buy.date': '2025-03-01',
  'sell.mode': 'kayit',
  'sell.field': 'forexSelling',
  'sell.date': '2026-03-01',
};

// Each row holds the kind, the texts typed over its example and the figures to check. With 360
// days and 15 %, a stopaj of 1,500 means 10,000 of interest, so 8,500 is added to 100,000. Where
// an amount doesn't divide evenly the first instalment bears the odd kuruş: 100 in three parts
// starts with 33.34 and ends with 33.33. The flows -100, 230 and -132 balance at both 10 % and 20
// %, and the lower rate is expected.
test.each<[HesapKind, FormValues, Record<string, number | null>]>([
  ['basit_faiz', {}, { brutFaiz: 9863.01 }],
  [
    'basit_faiz',
    { dayBasis: '360', 'stopaj.mode': 'elle', 'stopaj.rate': '15' },
    { stopaj: 1500, vadeSonu: 108_500 },
  ],
  ['basit_faiz', { rate: '3', rateUnit: 'aylik', term: '1,5', termUnit: 'yil' }, { brutFaiz: 54_000 }],
  ['bilesik_faiz', { inflation: '25' }, { vadeSonu: 112_682.5, efektifYillik: 0.1268, reelDeger: 90_146 }],
  [
    'bilesik_faiz',
    { rate: '40', term: '6', termUnit: 'ay', compoundingsPerYear: '' },
    { vadeSonu: 118321.6, efektifYillik: 0.4 },
  ],
  ['efektif_faiz', { mode: 'efektif_nominal', rate: '21', compoundingsPerYear: '2' }, { nominal: 0.2 }],
  ['efektif_faiz', { mode: 'donem', rate: '2' }, { bilesik: 0.2682, orantili: 0.24 }],
  ['deger', {}, { bd: 112_550.77, gd: 126_825.03 }],
  ['deger', { timing: 'bas' }, { bd: 113676.28 }],
  ['deger', { rate: '0' }, { bd: 120_000 }],
  ['deger', { mode: 'buyuyen', growth: '-2' }, { bd: 101201.25 }],
  ['deger', { mode: 'tek', solve: 'gd', rate: '10', rateUnit: 'yillik', periods: '24' }, { gd: 12_100 }],
  ['deger', { ...flows('-1.000', '660', '726'), rate: '10' }, { bd: 200, gd: 242 }],
  ['kredi', {}, { taksit: 9455.96, efektifYillik: 0.2682 }],
  ['kredi', { 'tax.mode': 'elle', 'tax.bsmvRate': '5', 'tax.kkdfRate': '15' }, { taksit: 9689.78 }],
  ['kredi', { 'tax.mode': 'defter' }, { toplamVergi: 674.75 }],
  ['kredi', { currency: 'USD', 'tax.mode': 'defter' }, { toplamVergi: 809.96 }],
  [
    'kredi',
    { type: 'esit_anapara', principalMinor: '100', rate: '0', termMonths: '3' },
    { taksit: 33.34, sonTaksit: 33.33 },
  ],
  ['kredi', { type: 'balon', balloonShare: '30' }, { taksit: 7219.17 }],
  ['kredi', { type: 'odemesiz', gracePeriods: '3' }, { taksit: 13001.44 }],
  [
    'kredi',
    { type: 'ara_odemeli', interimAmountMinor: '60.000', interimInterval: '4' },
    { toplamFaiz: 11_200, sonTaksit: 0 },
  ],
  [
    'kredi',
    { rate: '36', rateUnit: 'yillik', frequency: 'uc_aylik' },
    { taksit: 30866.87, donemMaliyeti: 0.09 },
  ],
  [
    'kredi',
    { principalMinor: '250.000', rate: '4', termMonths: '360' },
    { sonTaksit: 0, donemMaliyeti: 0.04 },
  ],
  ['taksit', {}, { vadeFarkiOrani: 0.2, aylikMaliyet: 0.0292 }],
  ['taksit', { mode: 'oran', rate: '3', downPaymentMinor: '2.000' }, { taksit: 803.69, aylikMaliyet: 0.03 }],
  [
    'taksit',
    { mode: 'oran', rate: '0', count: '3' },
    { taksit: 3333.33, ilkTaksit: 3333.34, aylikMaliyet: 0 },
  ],
  ['iskonto', {}, { icNet: 90_909.09, disNet: 90_000 }],
  ['iskonto', { mode: 'erken_odeme', discountedMinor: '98.000', days: '20' }, { yillikOran: 0.4459 }],
  [
    'basabas',
    { actualUnits: '4.000', targetProfitMinor: '200.000' },
    { basabasCiro: 3_000_000, guvenlikMarji: 0.25, kaldirac: 4, hedefAdet: 3500 },
  ],
  ['basabas', { actualUnits: '3000' }, { guvenlikMarji: 0, kaldirac: null }],
  [
    'basabas',
    { mode: 'karma', products: [product('100', '60', '3'), product('200', '80', '1')] },
    { basabasAdet: 20_000, basabasCiro: 2_500_000 },
  ],
  ['reel_getiri', {}, { reel: 0.0833, yaklasik: 0.1 }],
  ['varlik_getiri', {}, { net_0: 9863.01, net_1: 7500 }],
  [
    'varlik_getiri',
    {
      inflation: '50',
      assets: [
        { ...DOLLARS, costsMinor: '1.600' },
        { ...DOLLARS, fxCurrency: 'GBP' },
      ],
    },
    { net_0: 6400, yillik_0: 0.2, reel_0: -0.2, net_1: null },
  ],
  ['kur', { to: 'EUR', date: '2026-03-01' }, { sonuc: 800 }],
  ['kur', { to: 'GBP', date: '2026-03-01' }, { sonuc: null }],
  ['yasal_oran', {}, { faiz: 5917.81 }],
  // The central bank lowered its rate on 17 September; the default interest follows on 1 January.
  [
    'yasal_oran',
    { type: 'ticari_temerrut', startDate: '2025-06-01', endDate: '2025-11-01' },
    { faiz: 18_959.59 },
  ],
  // Twelve months at 3,7 %, whatever their days; what is left of a month bears the surcharge only.
  ['yasal_oran', { type: 'gecikme_faizi', startDate: '2025-12-31', endDate: '2026-12-31' }, { faiz: 44_400 }],
  ['yasal_oran', { type: 'gecikme_zammi', startDate: '2025-12-31', endDate: '2027-01-15' }, { faiz: 46_250 }],
  // A day's surcharge on 10 lira would be a kuruş.
  [
    'yasal_oran',
    { type: 'gecikme_zammi', principalMinor: '10', startDate: '2026-01-26', endDate: '2026-01-27' },
    { faiz: 1, toplam: 11 },
  ],
  ['yasal_oran', { type: 'gecikme_faizi', startDate: '2026-01-26', endDate: '2026-02-25' }, { faiz: 0 }],
  // 18 of the 31 days from 26 October were still at 4,5 %.
  [
    'yasal_oran',
    { type: 'gecikme_faizi', startDate: '2025-10-26', endDate: '2025-12-27' },
    { faiz: 7_864.52 },
  ],
  [
    'yasal_oran',
    { type: 'yeniden_degerleme', startDate: '2024-01-01', endDate: '2026-01-01' },
    { toplam: 180_617.76 },
  ],
  ['ee_esdegerlik', {}, { sonuc: 26_379.75 }],
  ['ee_esdegerlik', { conversion: 'G_A' }, { sonuc: 181012.6 }],
  ['ee_seriler', {}, { gd: 34_675 }],
  ['ee_seriler', { mode: 'aritmetik', gradientMinor: '-500', periods: '5' }, { bd: 34476.97 }],
  [
    'ee_seriler',
    { mode: 'uc_nokta', pessimisticMinor: '-10', mostLikelyMinor: '25', optimisticMinor: '90' },
    { beklenen: 30 },
  ],
  ['ee_degerleme', {}, { nbd: 13_723.6, ivo: 0.1524, geriOdeme: 3.33 }],
  ['ee_degerleme', { annualCostMinor: '4.000', salvageMinor: '10.000' }, { faydaMaliyet: 1.0414 }],
  ['ee_degerleme', flows('-100', '230', '-132'), { ivo: 0.1, nbd: 0 }],
  ['ee_yenileme', {}, { mevcut: 60_105.74, yeni: 48_116.6 }],
])('%s with %j', (kind, typed, expected) => {
  const { errors, figures } = calculate(kind, typed);
  expect(errors).toEqual([]);
  // Figures are compared at four decimals. A null stays null, so a missing figure isn't taken for
  // zero, and adding 0 turns -0 into 0, which the matcher would tell apart.
  const values = Object.fromEntries(
    figures.map(({ key, figure: { value } }) => [key, value && Number(Number(value).toFixed(4)) + 0]),
  );
  expect(values).toMatchObject(expected);
});

test.each<[HesapKind, FormValues, string]>([
  ['kredi', { termMonths: '10', frequency: 'uc_aylik' }, 'Vade ödeme sıklığına tam bölünmelidir.'],
  [
    'basabas',
    { unitVariableCostMinor: '1.000' },
    'Birim satış fiyatı birim değişken maliyetten yüksek olmalıdır.',
  ],
  ['reel_getiri', { inflation: '-100' }, 'Enflasyon eksi yüzde 100 veya daha düşük olamaz.'],
  ['ee_esdegerlik', { rate: '0' }, 'Bu dönüşüm için faiz oranı sıfırdan büyük olmalıdır.'],
  [
    'bilesik_faiz',
    { rate: '90', term: '500' },
    'Sonuç gösterilemeyecek kadar büyük; oranı, birimini ve süreyi kontrol edin.',
  ],
])('%s refuses %j', (kind, typed, message) => {
  // The arrays must match in length too: exactly one message, and no figure beside it.
  expect(calculate(kind, typed)).toMatchObject({ errors: [message], figures: [] });
});

test('a rate that the ledger lacks leaves its figures missing or partial', () => {
  // The ledger is empty unless a case passes its own environment. A key that isn't among the
  // figures gives undefined and fails the comparison.
  const statusOf = (
    kind: HesapKind,
    typed: FormValues,
    key: string,
    env: HesapEnv = { ...ENV, parameters: [] },
  ) => calculate(kind, typed, env).figures.find((entry) => entry.key === key)?.figure.status;
  expect(statusOf('basit_faiz', { 'stopaj.mode': 'defter' }, 'vadeSonu')).toBe('eksik');
  expect(statusOf('kredi', { 'tax.mode': 'defter' }, 'toplamOdeme')).toBe('kismi');
  expect(statusOf('yasal_oran', {}, 'faiz')).toBe('eksik');
  // This case keeps the full ledger, because it is the years up to 2040 that have no rate yet.
  expect(statusOf('yasal_oran', { type: 'yeniden_degerleme', endDate: '2040-01-01' }, 'toplam', ENV)).toBe(
    'kismi',
  );
});

test('a form filled from a cheque parts from it once its amount is typed over, not with the bank’s rate', () => {
  const typed = (key: string) => {
    const item = HESAP_TOOLS.iskonto.items.find((one) => one.kind === 'field' && one.key === key);
    // The sourceId plays the part of a form filled from a record, which typedOver clears only for
    // a field marked ofRecord.
    return item?.kind === 'field' && typedOver(item, { sourceId: 'cek' }, '40');
  };
  expect(typed('rate')).toEqual({ rate: '40' });
  expect(typed('faceValueMinor')).toEqual({ faceValueMinor: '40', sourceId: '', sourceLabel: '' });
});

test('interest up to a day to come is exact only as far as its rate is fixed', () => {
  // The days are judged against the asOf of ENV, 2 March 2026.
  const statusUntil = (endDate: string, type: string) =>
    calculate('yasal_oran', { type, startDate: '2026-01-31', endDate }).figures[0]?.figure.status;
  // One day past asOf is still exact, while the end of June in the next case is an estimate.
  expect(statusUntil('2026-03-03', 'gecikme_zammi')).toBe('kesin');
  expect(statusUntil('2026-06-30', 'gecikme_zammi')).toBe('tahmini');
  expect(statusUntil('2026-12-31', 'yasal_faiz')).toBe('kesin');
});

test('the least surcharge is named as an amount among the legal values', () => {
  // One day on 10 lira falls under the least surcharge, so that amount is used and listed after
  // the monthly rate.
  const day = { type: 'gecikme_zammi', principalMinor: '10', startDate: '2026-01-26', endDate: '2026-01-27' };
  const texts = calculate('yasal_oran', day).parameters.map((use) =>
    parameterValueText(use, use.value ?? ''),
  );
  expect(texts).toEqual(['0,037 (%3,7)', '1,00 ₺']);
});

test('deferral interest tells of the rate that only applicants of some days pay', () => {
  const warningsUntil = (endDate: string) =>
    calculate('yasal_oran', { type: 'tecil_faizi', endDate }).warnings;
  // Exactly one warning is expected, and only its rate is matched, so its wording may change.
  expect(warningsUntil('2027-03-01')).toEqual([expect.stringContaining('%29,00')]);
  expect(warningsUntil('2026-06-16')).toEqual([]);
});

test('the cheaper offer wins although its rate is higher, and only a monthly loan becomes a trial', () => {
  // The order of the rows carries the ranking, so B must come first.
  expect(calculate('kredi_karsilastirma', {}).tables[0]?.rows).toMatchObject([
    { label: 'B Bankası' },
    { label: 'A Bankası' },
  ]);
  // The loan with interim payments is handed over as a balon loan, its monthly 2 % turned into a
  // yearly 12 × 0.02 = 0.24.
  expect(calculate('kredi', { type: 'ara_odemeli' }).extra?.creditTrial.input).toMatchObject({
    principalMethod: 'balon',
    annualRate: '0.240000',
  });
  expect(calculate('kredi', { frequency: 'uc_aylik' }).extra?.creditTrial).toMatchObject({
    compatible: false,
  });
});

// Every kind runs with its plain example; the added case covers irregular flows with a negative
// and a decimal amount.
test.each<[HesapKind, FormValues]>([
  ...HESAP_KINDS.map((kind): [HesapKind, FormValues] => [kind, {}]),
  ['deger', flows('-1.000', '600,50', '700')],
])('a saved %s refills its form', (kind, typed) => {
  const config = HESAP_TOOLS[kind];
  const { request } = requestOf(config, { ...config.example(), ...typed });
  // The saved input is laid over a fresh form and converted again. Anything lost or reshaped on
  // the way back would make the two requests differ.
  expect(
    requestOf(config, valuesFromInput(config.items, request?.input ?? {}, config.initial())).request,
  ).toEqual(request);
});

// With a comma present the dot groups thousands; without one it is the decimal point. A negative
// quantity yields no value.
test.each([
  ['1.250,5', '1250.5'],
  ['2.5', '2.5'],
  ['0.125', '0.125'],
  ['-3', undefined],
])('the quantity %s is sent as %s', (text, sent) => {
  expect(convertField(field('grams', 'Miktar', 'quantity'), text).value).toBe(sent);
});
