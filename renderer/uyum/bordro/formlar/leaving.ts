// The forms of what an employee is owed on leaving.
import { type FieldErrorMap, requiredMoney, requiredRate } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { chosenOf } from '#kit/form/label-options.ts';
import { needsDepositRate } from '#shared/bordro/tazminat/deposit-rate.ts';
import type { CalculationOf, InputOfKind } from '#shared/contracts/bordro/inputs.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { fractionToPercentText } from '#shared/text/percent.ts';
import { hoursOf, numberText, optionalInteger, optionalMoney } from '../cerceve/convert.ts';
import type { PayrollForm } from '../cerceve/use-calculator.ts';

const EMPLOYMENT = { hireDate: '', exitDate: '', dressedGross: '', contractWeeks: '' };
export type EmploymentForm = typeof EMPLOYMENT;

function employmentOf(
  { hireDate, exitDate, dressedGross, contractWeeks }: EmploymentForm,
  errors: FieldErrorMap,
) {
  if (!hireDate) errors.hireDate = 'İşe giriş tarihini seçin.';
  if (!exitDate) errors.exitDate = 'İşten çıkış tarihini seçin.';
  else if (exitDate < hireDate) errors.exitDate = 'İşten çıkış tarihi işe giriş tarihinden önce olamaz.';
  return {
    hireDate,
    exitDate,
    dressedGrossMinor: requiredMoney(
      errors,
      'dressedGross',
      dressedGross,
      'Giydirilmiş aylık brüt ücreti yazın.',
    ),
    contractNoticeWeeks: optionalInteger(errors, 'contractWeeks', contractWeeks, 'İhbar süresi', [1, 104]),
  };
}

const employmentForm = (input: ReturnType<typeof employmentOf>): EmploymentForm => ({
  hireDate: input.hireDate,
  exitDate: input.exitDate,
  dressedGross: minorToMoneyText(input.dressedGrossMinor),
  contractWeeks: numberText(input.contractNoticeWeeks),
});

const severanceDefaults = () => ({ ...EMPLOYMENT, exitDate: todayLocal(), age: '', cumulative: '' });

export const SEVERANCE_FORM: PayrollForm<
  ReturnType<typeof severanceDefaults>,
  CalculationOf<'kidem_ihbar'>
> = {
  kinds: ['kidem_ihbar'],
  defaults: severanceDefaults,
  example: () => ({ hireDate: '2016-08-01', exitDate: '2026-08-13', dressedGross: '100.000,00', age: '45' }),
  build: (form, errors) => ({
    kind: 'kidem_ihbar',
    input: {
      ...employmentOf(form, errors),
      age: optionalInteger(errors, 'age', form.age, 'Yaş', [14, 99]),
      cumulativeBaseMinor: optionalMoney(errors, 'cumulative', form.cumulative),
    },
  }),
  load: ({ input }) => ({
    ...employmentForm(input),
    age: numberText(input.age),
    // A base of zero is known; an empty one makes the tax an estimate.
    cumulative: input.cumulativeBaseMinor === null ? '' : minorToMoneyText(input.cumulativeBaseMinor),
  }),
};

const claimDefaults = () => ({
  ...EMPLOYMENT,
  asOf: todayLocal(),
  gross: '',
  contractHours: '',
  overtime: '',
  extraHours: '',
  night: '',
  rest: '',
  holiday: '',
  leave: '',
  withSeverance: false,
  interestKind: 'yok',
  interestStart: '',
  interestEnd: todayLocal(),
  interestRate: '',
});
type ClaimForm = ReturnType<typeof claimDefaults>;

function interestOf(
  form: ClaimForm,
  claims: Omit<InputOfKind<'iscilik'>, 'interest'>,
  errors: FieldErrorMap,
): InputOfKind<'iscilik'>['interest'] {
  const { interestStart: startDate, interestEnd: endDate } = form;
  const kind = chosenOf(['kanuni', 'yasal', 'mevduat'] as const, form.interestKind);
  if (!kind) return null;
  if (!startDate) errors.interestStart = 'Faiz başlangıç tarihini seçin.';
  if (!endDate) errors.interestEnd = 'Faiz bitiş tarihini seçin.';
  else if (endDate <= startDate) errors.interestEnd = 'Bitiş tarihi başlangıçtan sonra olmalıdır.';
  const annualRate = needsDepositRate(kind, claims)
    ? requiredRate(errors, 'interestRate', form.interestRate, 'Yıllık mevduat faizi oranını yazın.')
    : null;
  return { kind, startDate, endDate, annualRate };
}

export const CLAIMS_FORM: PayrollForm<ClaimForm, CalculationOf<'iscilik'>> = {
  kinds: ['iscilik'],
  defaults: claimDefaults,
  example: () => ({
    asOf: '2026-10-17',
    gross: '22.500,00',
    contractHours: '40',
    overtime: '10',
    extraHours: '20',
    night: '5',
    rest: '4',
    holiday: '3',
    leave: '14',
  }),
  build(form, errors) {
    const days = (key: 'rest' | 'holiday' | 'leave', label: string) =>
      optionalInteger(errors, key, form[key], label, [0, 3660]) ?? 0;
    if (!form.asOf) errors.asOf = 'Hesap tarihini seçin.';
    const claims = {
      asOf: form.asOf,
      monthlyGrossMinor: requiredMoney(errors, 'gross', form.gross, 'Aylık çıplak brüt ücreti yazın.'),
      contractWeeklyHours: form.contractHours.trim()
        ? hoursOf(errors, 'contractHours', form.contractHours)
        : null,
      overtimeHours: hoursOf(errors, 'overtime', form.overtime),
      extraHours: hoursOf(errors, 'extraHours', form.extraHours),
      nightExcessHours: hoursOf(errors, 'night', form.night),
      weeklyRestDays: days('rest', 'Hafta tatili günü'),
      holidayDays: days('holiday', 'UBGT günü'),
      unusedLeaveDays: days('leave', 'İzin günü'),
      severance: form.withSeverance ? employmentOf(form, errors) : null,
    };
    return { kind: 'iscilik', input: { ...claims, interest: interestOf(form, claims, errors) } };
  },
  load: ({ input: { severance, interest, ...input } }) => ({
    ...claimDefaults(),
    asOf: input.asOf,
    gross: minorToMoneyText(input.monthlyGrossMinor),
    contractHours: numberText(input.contractWeeklyHours),
    overtime: numberText(input.overtimeHours),
    extraHours: numberText(input.extraHours),
    night: numberText(input.nightExcessHours),
    rest: numberText(input.weeklyRestDays),
    holiday: numberText(input.holidayDays),
    leave: numberText(input.unusedLeaveDays),
    ...(severance && { withSeverance: true, ...employmentForm(severance) }),
    ...(interest && {
      interestKind: interest.kind,
      interestStart: interest.startDate,
      interestEnd: interest.endDate,
      interestRate: fractionToPercentText(interest.annualRate),
    }),
  }),
};
