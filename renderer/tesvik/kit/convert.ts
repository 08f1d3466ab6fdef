// What was typed into an incentive form, as its request carries it.
import { fieldErrorsOf } from '#kit/fields/field-conversion.ts';

export {
  convertField,
  type FieldErrorMap,
  fieldErrorsOf,
  fractionToPercentText,
  minorToMoneyText,
  moneyTextToMinor,
  percentTextToFraction,
  requiredMoney,
  requiredRate,
  textOrNull,
} from '../../karar/form/convert.ts';

/** What the main process refused, by the field that was typed: "input.investmentMinor" comes from "investment". */
export const typedFieldErrors = (error: unknown): ReturnType<typeof fieldErrorsOf> =>
  Object.fromEntries(
    Object.entries(fieldErrorsOf(error)).map(([field, message]) => [
      field.replace(/^input\.|Minor$/g, ''),
      message,
    ]),
  );
