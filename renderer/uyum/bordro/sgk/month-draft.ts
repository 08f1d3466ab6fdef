// What is typed for one month of a workplace.
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import type { SgkMonthInput, SgkUsageItem } from '#shared/contracts/bordro/sgk-aylik.ts';
import type { SgkEmployee } from '#shared/contracts/bordro/sgk-kayitlar.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { numberText, optionalMoney, premiumDaysOf } from '../cerceve/convert.ts';
import { employeeLabel } from './labels.tsx';

/**
 * Raw texts as typed, not numbers, so half-written or wrong input survives until it is read.
 */
export interface MonthTexts {
  wage: string;
  realized: string;
  days: string;
}

/** What isn't typed here stands as it was saved. */
export interface MonthDraft {
  insured?: string;
  rows: Readonly<Record<string, MonthTexts>>;
  /** What the result on display was asked with. */
  asked?: SgkMonthInput;
}

/**
 * The default turns undefined, from an employee with no saved item, into null; both give an empty
 * text, while 0 stays an amount.
 */
const amountText = (minor: number | null = null) => (minor === null ? '' : minorToMoneyText(minor));

/**
 * Lays the draft over the saved month. A row comes whole from the draft or whole from the saved
 * item, so whoever changes one cell must store all three texts.
 */
export function monthForm(
  draft: MonthDraft,
  employees: readonly SgkEmployee[],
  saved: readonly SgkUsageItem[],
) {
  const savedOf = new Map(saved.map((item) => [item.employeeId, item]));
  // A cleared count stays cleared: '' counts as typed, and only undefined falls back to the count
  // on the first saved item.
  return {
    insured: draft.insured ?? String(saved[0]?.insuredCount ?? ''),
    rows: employees.map((employee) => {
      const item = savedOf.get(employee.id);
      const texts = draft.rows[employee.id] ?? {
        wage: amountText(item?.fullMonthWageMinor),
        realized: amountText(item?.realizedPekMinor),
        days: numberText(item?.days),
      };
      return { id: employee.id, label: employeeLabel(employee), texts };
    }),
  };
}

/**
 * Input is returned even alongside errors, so callers must check `errors` before sending it.
 */
export function readMonth({ insured, rows }: ReturnType<typeof monthForm>) {
  const errors: FieldErrorMap = {};
  const count = insured.trim();
  // Empty passes and is sent as null, not 0; '12' passes, '1,5' and '-3' don't.
  if (!/^\d*$/.test(count)) errors.insured = 'Sigortalı sayısını tam sayı olarak yazın.';
  const input = {
    insuredCount: count ? Number(count) : null,
    rows: rows.map(({ id, label, texts }) => {
      const days = premiumDaysOf(errors, `${id}.days`, texts.days);
      // Must follow the conversion, which reports through `errors`; its message is replaced by one
      // that names the employee.
      if (errors[`${id}.days`])
        errors[`${id}.days`] = `${label}: prim günü 1 ile 31 arasında tam sayı olmalıdır.`;
      return {
        employeeId: id,
        fullMonthWageMinor: optionalMoney(errors, `${id}.wage`, texts.wage),
        days,
        realizedPekMinor: optionalMoney(errors, `${id}.realized`, texts.realized),
      };
    }),
  };
  return { errors, input };
}
