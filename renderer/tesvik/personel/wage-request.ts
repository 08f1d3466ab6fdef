// What was typed into the wage incentive form, as its request carries it.
import type { InputOf } from '#shared/contracts/define.ts';
import type { argeBordroUcretTesvik } from '#shared/contracts/tesvik/personel/views.ts';
import { convertField, type FieldErrorMap, moneyTextToMinor, requiredMoney } from '../kit/convert.ts';
import { currentMonth, MOST_STAFF, rangeMessage, wholeNumber, yesNoToBool } from './texts.ts';

/**
 * Amounts, counts and yes/no answers are kept as typed text, where empty means not given. The
 * minimum wage exemption starts switched on, and disability starts at "0" because it is converted
 * with Number.
 */
export const emptyWageForm = (period = currentMonth()) => ({
  personnelId: '',
  period,
  gross: '',
  overtime: '',
  coveredWage: '',
  cumulativeBase: '',
  carried: '',
  disability: '0',
  applyExemption: true,
  sgdp: false,
  days: '',
  totalPersonnelCount: '',
  manufacturing: false,
  noPremiumDebt: '',
  documentOnTime: '',
  premiumPaid: '',
  actuallyWorking: '',
  generalDiscountApplies: '',
});
/**
 * Derived from the empty form, so a field added there is at once part of the type.
 */
export type WageForm = ReturnType<typeof emptyWageForm>;

const MOST_DAYS = 31;

/**
 * A blank field gives null without a message; "32" with a maximum of 31 gives null and a message.
 * The text is tested and not the count, because both cases return null.
 */
function optionalCount(errors: FieldErrorMap, field: string, text: string, label: string, most: number) {
  const count = wholeNumber(text, most);
  if (text.trim() && count === null) errors[field] = rangeMessage(label, most);
  return count;
}

/** None while a message stands beside a field. */
export function wageRequestOf(
  companyId: string,
  form: WageForm,
  errors: FieldErrorMap,
): InputOf<typeof argeBordroUcretTesvik> | null {
  // These four amounts are optional: a blank one becomes null, while text that is no valid amount,
  // such as "1,234", leaves a message under the field's own name.
  const money = (field: 'overtime' | 'coveredWage' | 'cumulativeBase' | 'carried') =>
    convertField(errors, field, () => moneyTextToMinor(form[field]), null);
  if (!form.personnelId) errors.personnelId = 'Personeli seçin.';
  // The request is built in full even after a mistake, because converting the fields is what
  // collects their messages; the user then sees them all at once.
  const request = {
    companyId,
    personnelId: form.personnelId,
    period: form.period,
    grossMinor: requiredMoney(errors, 'gross', form.gross, 'Tutarı yazın.'),
    overtimeMinor: money('overtime'),
    coveredWageMinor: money('coveredWage'),
    cumulativeBaseMinor: money('cumulativeBase'),
    carriedExtrasMinor: money('carried'),
    disabilityDegree: Number(form.disability),
    applyMinimumWageExemption: form.applyExemption,
    sgdp: form.sgdp,
    days: optionalCount(errors, 'days', form.days, 'Gün sayısı', MOST_DAYS),
    totalPersonnelCount: optionalCount(
      errors,
      'totalPersonnelCount',
      form.totalPersonnelCount,
      'Toplam personel sayısı',
      MOST_STAFF,
    ),
    manufacturing: form.manufacturing,
    noPremiumDebt: yesNoToBool(form.noPremiumDebt),
    documentOnTime: yesNoToBool(form.documentOnTime),
    premiumPaid: yesNoToBool(form.premiumPaid),
    actuallyWorking: yesNoToBool(form.actuallyWorking),
    generalDiscountApplies: yesNoToBool(form.generalDiscountApplies),
  };
  // Any entry blocks the request, including one already there when the call began, so the caller
  // must pass an empty error map each time.
  return Object.keys(errors).length ? null : request;
}
