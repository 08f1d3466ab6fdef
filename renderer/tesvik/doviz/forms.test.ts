/*
 * Checks the plain functions behind the sale form, the wizard, the rate picker and the result
 * texts, without drawing a screen or calling the API. Typed values are in Turkish notation, with a
 * point between thousands and a comma before decimals, while expected amounts are whole minor
 * units: '10.000,00' is 1_000_000. Most groups start from one valid or empty base and change a few
 * fields, so a failure points at the change.
 */
import { expect, test } from 'vitest';
import { emptyWizardState, setFieldValue, type WizardState } from '#kit/wizard/engine/state.ts';
import { validateAll } from '#kit/wizard/engine/validation.ts';
import type { DdParametreSatiri } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { pickRate } from './formlar/rate-picker.tsx';
import { awaitedPayment } from './formlar/record-forms.ts';
import { EMPTY_SALE, readSale, type SaleDraft } from './formlar/sale-draft.ts';
import { tasksText } from './sekmeler/basvuru.tsx';
import { DOVIZ_SIHIRBAZI } from './sihirbaz/definition.ts';
import { basisLine, readWizard, withExample } from './sihirbaz/reading.ts';

/**
 * A draft that passes as it stands, which the first case of the next table proves with an empty
 * change.
 */
const typed: SaleDraft = { ...EMPTY_SALE, saleDate: '2026-12-01', amount: '10.000,00', rate: '40,5' };
const deduction = (name: string, amount: string) => ({ name, amount, verified: true });

// In the amount a point may only separate groups of three digits, so '10.00' is refused instead of
// being read as ten or a thousand. Deduction errors carry the row's position: the blank first row
// raises nothing but still counts, so the faults land on kesinti1 and kesinti2.
test.each<[Partial<SaleDraft>, object]>([
  [{}, {}],
  [{ rateUnit: '1.000' }, { rateUnit: expect.stringContaining('tam sayı') }],
  [{ amount: '0' }, { amount: 'Satış tutarını sıfırdan büyük yazın.' }],
  [{ amount: '10.00' }, { amount: expect.stringContaining('üçlü gruplarda') }],
  [
    { rate: '40.5.1', commissionRate: '12.5' },
    { rate: expect.stringMatching(/^Kuru/), commissionRate: expect.stringMatching(/0,125/) },
  ],
  [{ kind: 'serbest_bolge' }, { basisDate: expect.stringContaining('Serbest bölgeden') }],
  [
    { deductions: [deduction('', ''), deduction('M', '5'), deduction('Masraf', '')] },
    { kesinti1: 'Kesinti adını yazın.', kesinti2: 'Kesinti tutarını yazın.' },
  ],
])('a sale typed with %o is refused at %o', (change, errors) => {
  // The whole error object is compared, so an extra message on another field fails the case too.
  expect(readSale({ ...typed, ...change }).errors).toEqual(errors);
});

test('a sale is sent as it was meant: decimals with a point, blank rows and needless dates left out', () => {
  // Each change meets a clean-up rule: the kind in EMPTY_SALE needs no basis date, a unit of '0'
  // is sent as 1, and rows with nothing but spaces are dropped instead of refused.
  const { sale } = readSale({
    ...typed,
    basisDate: '2026-01-05',
    rateUnit: '0',
    deductions: [deduction(' ', ''), deduction(' Masraf ', '1.250,40'), deduction('', ' ')],
  });
  expect(sale).toMatchObject({
    amountMinor: 1_000_000,
    rate: '40.5',
    rateUnit: 1,
    basisDate: null,
    commissionRate: null,
    deductions: [{ name: 'Masraf', amountMinor: 125_040, verified: true }],
  });
});

// The last two digits of each number are the minor units. A realised sale awaits what is still
// unpaid, 12.150,00 - 5.000,00 = 7.150,00; a returned one awaits what is still to be given back,
// 12.150,00 - 2.150,00 = 10.000,00.
test.each([
  ['gerceklesti', 5_000_00, 0, { kind: 'odendi', minor: 7_150_00 }],
  ['iade', 12_150_00, 2_150_00, { kind: 'iade', minor: 10_000_00 }],
] as const)('a sale at %s that was paid %d and gave back %d awaits %o', (state, paid, refunded, awaited) => {
  const sale = { state, paidSupportMinor: paid, refundedSupportMinor: refunded };
  expect(awaitedPayment({ ...sale, expectedSupportMinor: 12_150_00 })).toEqual(awaited);
});

/**
 * Sets the fields one after another, each on the state the previous one returned, the way a user
 * would answer them.
 */
const fill = (state: WizardState, values: Readonly<Record<string, string>>) =>
  Object.entries(values).reduce(
    (last, [key, value]) => setFieldValue(DOVIZ_SIHIRBAZI, last, key, value),
    state,
  );
const empty = emptyWizardState(DOVIZ_SIHIRBAZI, false);

test('the wizard waits for what it needs, and sends a deduction only with its name and amount', () => {
  expect(readWizard(empty)).toEqual({
    ok: false,
    cause: 'eksik',
    message: 'Şu bilgiler bekleniyor: İşlem türü, İşlem tarihi, Para birimi, Satılan döviz tutarı.',
  });
  const example = withExample(empty);
  // A refused reading is returned whole, so a failing comparison shows its cause and message and
  // not just a missing list.
  const deductionsOf = (values: Readonly<Record<string, string>>) => {
    const reading = readWizard(fill(example, values));
    return reading.ok ? reading.sale.deductions : reading;
  };
  expect(readWizard(example)).toMatchObject({ ok: true, sale: { rate: '40.5', amountMinor: 1_000_000 } });
  // Half a deduction does not block the reading; it is left out of the sale. The table below shows
  // that validateAll does point at the missing half.
  expect(deductionsOf({ kesintiAd: 'Masraf' })).toEqual([]);
  expect(deductionsOf({ kesintiTutar: '5' })).toEqual([]);
  expect(deductionsOf({ kesintiAd: 'Masraf', kesintiTutar: '5,20' })).toEqual([
    { name: 'Masraf', amountMinor: 520, verified: false },
  ]);
});

// Different beneficiaries are a fault for 'ihracat' but not for 'ihracat_aracili', and ' Ada '
// equals 'Ada' once trimmed. The commission is a fraction, so '12,5' is refused where 0,125 would
// be meant.
test.each([
  [{ anaparaLehtari: 'Ada', destekLehtari: 'Bora' }, ['destekLehtari']],
  [{ anaparaLehtari: 'Ada', destekLehtari: ' Ada ' }, []],
  [{ islemTuru: 'ihracat_aracili', anaparaLehtari: 'Ada', destekLehtari: 'Bora' }, []],
  [{ kesintiTutar: '1234.5' }, ['kesintiTutar']],
  [{ kesintiTutar: '500', kesintiDogrulandi: 'evet' }, ['kesintiAd']],
  [{ kesintiAd: 'Masraf' }, ['kesintiTutar']],
  [{ komisyon: '12,5' }, ['komisyon']],
])('the wizard finds fault with %o at %o', (values, keys) => {
  // The base answers raise no fault of their own, so the keys found come from `values`, which is
  // spread last and may replace a base answer.
  const filled = fill(empty, {
    islemTuru: 'ihracat',
    islemTarihi: '2026-12-01',
    paraBirimi: 'USD',
    tutar: '5',
    ...values,
  });
  expect(validateAll(DOVIZ_SIHIRBAZI, filled).map(({ key }) => key)).toEqual(keys);
});

test('a rate comes from its own day and currency, or not at all', () => {
  // A bulletin row quoted for 100 yen, with just one of its four prices filled in.
  const row = {
    rateDate: '2026-12-01',
    currency: 'JPY',
    unit: '100',
    source: 'TCMB' as const,
    fetchedAt: '',
    buying: null,
    selling: null,
    forexBuying: '25.1234',
    forexSelling: null,
  };
  const asked = { currency: 'JPY', date: '2026-12-01', field: 'forexBuying' } as const;
  expect(pickRate([row], asked)).toEqual({
    rate: '25,1234',
    rateUnit: '100',
    rateSource: 'Döviz alış · TCMB bülteni · 01.12.2026',
  });
  // The manual row stands first but has no forexBuying, so the search goes on to the next row.
  // Rate and unit must come from the same row: 25,1234 with a unit of 1 would be a hundred times
  // too high.
  const typed = { ...row, unit: '1', source: 'manuel' as const, forexBuying: null, forexSelling: '0.27' };
  expect(pickRate([typed, row], asked)).toMatchObject({ rate: '25,1234', rateUnit: '100' });
  // A missing price is not replaced by another price of that day, nor a missing day by a
  // neighbouring one.
  expect(pickRate([row], { ...asked, field: 'forexSelling' })).toBeNull();
  expect(pickRate([row], { ...asked, date: '2026-12-02' })).toBeNull();
});

test('the basis of a result tells its period and whether it is approved', () => {
  const row: DdParametreSatiri = {
    code: 'DD',
    value: '0.02',
    validFrom: '2026-10-26',
    validTo: null,
    basis: 'Talimat md. 5',
    status: 'Doğrulanmalı',
  };
  expect(basisLine(row)).toBe(
    'DD: 0,02; yürürlük 26.10.2026 ve sonrası. Talimat md. 5 Bu parametre henüz doğrulanmadı.',
  );
  // Without a value the line shrinks to the code and a notice; period, basis and approval are not
  // mentioned.
  expect(basisLine({ ...row, value: null, validFrom: null, basis: null, status: 'Eksik' })).toBe(
    'DD: parametre defterinde yok',
  );
  expect(tasksText({ created: 0, existing: 2, withoutLegalDueDate: 0 })).toBe(
    '0 görev açıldı, 2 görev zaten vardı. Günlük Finans ekranının Bugün sekmesinden izleyebilirsiniz.',
  );
});
