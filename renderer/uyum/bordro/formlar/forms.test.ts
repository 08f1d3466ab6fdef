import { expect, test } from 'vitest';
import {
  type PayrollCalculation,
  payrollCalculationSchema,
  topluInput,
} from '#shared/contracts/bordro/inputs.ts';
import type { PayrollForm } from '../cerceve/use-calculator.ts';
import { CLAIMS_FORM, SEVERANCE_FORM } from './leaving.ts';
import {
  BULK_FORM,
  emptyRow,
  GROSS_NET_FORM,
  INCENTIVE_FORM,
  inMonth,
  leftFromOpened,
  leftOverNotes,
  YEARLY_FORM,
} from './wages.ts';

function typed<Form, Calculation extends PayrollCalculation>(
  form: PayrollForm<Form, Calculation>,
  values: Partial<Form> = {},
) {
  const errors = {};
  const calculation = form.build({ ...form.defaults(), ...form.example(), ...values }, errors);
  return { errors, calculation, reopened: () => form.build(form.load(calculation), errors) };
}

const employment = {
  hireDate: '2020-02-01',
  exitDate: '2026-03-01',
  dressedGross: '60.000',
  contractWeeks: '10',
};

test.each([
  typed(GROSS_NET_FORM),
  typed(GROSS_NET_FORM, { period: '2026-05', cumulative: '0' }),
  typed(GROSS_NET_FORM, {
    mode: 'net',
    days: '007',
    extra: '1.000,5',
    exempt: '20',
    cumulative: '9',
    disability: '2',
    sgdp: true,
  }),
  typed(YEARLY_FORM, {
    raiseMonth: '7',
    raiseRate: '12,5',
    bonuses: [...Array(11).fill(''), '500'],
    applyExemption: false,
  }),
  typed(BULK_FORM),
  typed(INCENTIVE_FORM, { days: '31', manufacturing: true }),
  typed(SEVERANCE_FORM),
  typed(SEVERANCE_FORM, { cumulative: '0' }),
  typed(CLAIMS_FORM, {
    ...employment,
    overtime: '7,5',
    withSeverance: true,
    interestKind: 'kanuni',
    interestStart: '2026-03-01',
    interestEnd: '2026-06-01',
    interestRate: '41,25',
  }),
  // Neither leave nor notice pay bears the deposit rate.
  typed(CLAIMS_FORM, {
    ...employment,
    overtime: '',
    extraHours: '',
    night: '',
    rest: '',
    holiday: '',
    hireDate: '2025-09-01',
    withSeverance: true,
    interestKind: 'kanuni',
    interestStart: '2026-03-01',
    interestEnd: '2026-06-01',
  }),
])(
  'a $calculation.kind form gives what the service takes, and the same again once reopened',
  ({ errors, calculation, reopened }) => {
    expect(payrollCalculationSchema.parse(calculation)).toEqual(calculation);
    expect(reopened()).toEqual(calculation);
    expect(errors).toEqual({});
  },
);

test.each([
  [typed(GROSS_NET_FORM, { mode: 'net', amount: '', days: '32' }), { amount: /Hedef net/, days: /1 ile 31/ }],
  [typed(INCENTIVE_FORM, { days: '7,5' }), { days: /tam sayı/ }],
  [typed(YEARLY_FORM, { raiseMonth: '7' }), { raiseRate: /zam oranını da/ }],
  [typed(BULK_FORM, { rows: [] }), { rows: /En az bir/ }],
  [
    typed(SEVERANCE_FORM, { exitDate: '2016-07-31', age: '13' }),
    { exitDate: /önce olamaz/, age: /14 ile 99/ },
  ],
  [typed(CLAIMS_FORM, { overtime: '7,555', dressedGross: 'x' }), { overtime: /7,5 gibi/ }],
  [
    typed(CLAIMS_FORM, { interestKind: 'kanuni', interestStart: '2026-03-01', interestEnd: '2026-03-01' }),
    { interestEnd: /sonra olmalıdır/, interestRate: /oranını yazın/ },
  ],
])('what is wrong is told at its field (%#)', ({ errors }, expected) => {
  expect(errors).toEqual(
    Object.fromEntries(Object.entries(expected).map(([key, text]) => [key, expect.stringMatching(text)])),
  );
});

test('the next month begins with the base that an opened one left and without its bonuses; what was typed since stays', () => {
  const row = {
    name: 'Ada',
    grossMinor: 6_000_000,
    extraPaymentsMinor: 200,
    cumulativeBaseMinor: 15_300_000,
    carriedExtrasMinor: 100,
  };
  const openedIn = (period: string) => {
    const input = topluInput.parse({ period, rows: [row] });
    const [opened = emptyRow()] = BULK_FORM.load(
      { kind: 'toplu', input },
      { monthEndBasesMinor: [20_400_000], leftOverExtrasMinor: [300] },
    ).rows;
    return (...months: string[]) => {
      const passed = [period, ...months];
      const now = months.reduce((form, month, at) => inMonth(form, passed[at] ?? '', month), opened);
      return [now.cumulative, now.carried, now.extra];
    };
  };
  const inMonths = openedIn('2026-04');
  expect(inMonths('2026-05')).toEqual(['204.000,00', '', '']);
  expect(inMonths('2026-06')).toEqual(['', '', '']);
  expect(inMonths('2027-05', '2026-05', '2026-04')).toEqual(['153.000,00', '1,00', '2,00']);
  expect(openedIn('2025-12')('2026-12', '2026-01')).toEqual(['', '', '']);
  expect(inMonth({ ...emptyRow(), cumulative: '5', opened: null }, '2026-04', '2026-05').cumulative).toBe(
    '5',
  );
});

test('an opened month names whose pay was that of a part of it, and whose bonus it left to the next month’s premiums', () => {
  const input = topluInput.parse({
    period: '2026-04',
    rows: [
      { name: 'Ada', grossMinor: 3_000_000, days: 15 },
      { name: 'Bora', grossMinor: 6_000_000 },
    ],
  });
  const { rows } = BULK_FORM.load(
    { kind: 'toplu', input },
    { monthEndBasesMinor: [], leftOverExtrasMinor: [0, 500_00] },
  );
  expect(leftOverNotes(rows, '2026-05')).toEqual([expect.stringContaining('(Bora 500,00')]);
  expect([leftOverNotes(rows, '2026-04'), leftOverNotes(rows, '2026-06')]).toEqual([[], []]);
  expect(leftFromOpened(rows, '2026-05')).toEqual([expect.stringMatching(/^Ada: .*Nisan 2026/)]);
  const corrected = rows.map((row) => ({ ...row, gross: '60.000,00' }));
  expect([leftFromOpened(rows, '2026-04'), leftFromOpened(corrected, '2026-05')]).toEqual([[], []]);
});
