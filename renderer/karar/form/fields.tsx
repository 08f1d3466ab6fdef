// The vocabulary of the decision forms, in one place.
import type { ComponentProps } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { KNOWN_CURRENCIES } from '#shared/kur/currencies.ts';

export { Card as CardSection } from '#kit/fields/card.tsx';
export { ChoiceField } from '#kit/fields/choice-field.tsx';
export {
  CellInput,
  CheckField,
  SelectField,
  TextAreaField,
  TextField,
} from '#kit/fields/controlled-fields.tsx';
export { DateField, MoneyField, NumberField, PercentField } from '#kit/fields/typed-fields.tsx';
export { NoteList } from '#kit/form/note-list.tsx';
export { Notice } from '#kit/form/notice.tsx';
export { TabBar } from '#kit/page/tab-bar.tsx';

/**
 * Built once, when the module loads; each code is its own label.
 */
const CURRENCY_OPTIONS = KNOWN_CURRENCIES.map((code) => ({ value: code, label: code }));

/**
 * Takes `options` away from callers, since the currency list is fixed here, and makes the label
 * optional because it has a default.
 */
type Props = Omit<ComponentProps<typeof SelectField>, 'options' | 'label'> & { label?: string };

/**
 * `label` is taken out before the spread, so that an undefined one can't overwrite the default.
 */
export const CurrencyField = ({ label = 'Para birimi', ...field }: Props) => (
  <SelectField label={label} options={CURRENCY_OPTIONS} {...field} />
);
