import { useId } from 'react';
import { CheckField, SelectField } from '#kit/fields/controlled-fields.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { FormField } from '#kit/form/form-field.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { EXEMPT_WORK_LABELS, FIRST_YEAR, TREASURY_LABELS } from '#shared/bordro/kinds.ts';
import { MONTH_NAMES } from '#shared/text/dates.ts';
import type { EmployeeForm } from '../formlar/wages.ts';

export interface FormState<Form> {
  values: Form;
  errors: FieldErrorMap;
  set(patch: Partial<Form>): void;
}

export function bind<Form, Key extends keyof Form & string>(
  { values, errors, set }: FormState<Form>,
  key: Key,
) {
  const onChange = (value: Form[Key]) => {
    const patch: Partial<Form> = {};
    patch[key] = value;
    set(patch);
  };
  return { value: values[key], error: errors[key], onChange };
}

export function bindCheck<Form, Key extends keyof Form & string>(state: FormState<Form>, key: Key) {
  const { value, onChange } = bind(state, key);
  return { checked: value, onChange };
}

export const TREASURY_OPTIONS = labelOptions(TREASURY_LABELS);
export const EXEMPT_WORK_OPTIONS = labelOptions(EXEMPT_WORK_LABELS);
export const DISABILITY_OPTIONS = labelOptions({ 0: 'Yok', 1: '1. derece', 2: '2. derece', 3: '3. derece' });

const MONTH_OPTIONS = MONTH_NAMES.map((label, index) => ({
  value: String(index + 1).padStart(2, '0'),
  label,
}));

/** From next year down. */
function yearOptions() {
  const next = new Date().getFullYear() + 1;
  return Array.from({ length: next - FIRST_YEAR + 1 }, (_, index) => String(next - index)).map((value) => ({
    value,
    label: value,
  }));
}

interface Chosen {
  value: string;
  onChange(value: string): void;
  className?: string;
}

export const YearField = (field: Chosen) => (
  <SelectField label="Yıl" required options={yearOptions()} {...field} />
);

/** Its value is year-month. */
export function PeriodField({
  value,
  onChange,
  className = 'col-span-2',
  label = 'Bordro dönemi',
  hint = 'Oran ve tutarlar bu ayın ilk gününde yürürlükteki parametrelerden okunur.',
}: Chosen & { label?: string; hint?: string }) {
  const id = useId();
  const [year = '', month = ''] = value.split('-');
  return (
    <FormField {...{ label, hint, className }} required htmlFor={id}>
      <div className="grid grid-cols-2 gap-2">
        <OptionSelect
          id={id}
          label="Yıl"
          options={yearOptions()}
          value={year}
          onChange={(next) => onChange(`${next}-${month}`)}
        />
        <OptionSelect
          id={`${id}-ay`}
          label="Ay"
          options={MONTH_OPTIONS}
          value={month}
          onChange={(next) => onChange(`${year}-${next}`)}
        />
      </div>
    </FormField>
  );
}

export const EmployeeFields = ({ form }: { form: FormState<EmployeeForm> }) => (
  <>
    <SelectField label="Engellilik" options={DISABILITY_OPTIONS} {...bind(form, 'disability')} />
    <SelectField label="Hazine indirimi" options={TREASURY_OPTIONS} {...bind(form, 'treasury')} />
    <EmployeeChecks form={form} />
    <SelectField
      label="Vergiden istisna"
      hint="Konut kapıcısı ve ev hizmetlisinden gelir ve damga vergisi kesilmez (GVK md. 23/6)."
      className="col-span-2"
      options={EXEMPT_WORK_OPTIONS}
      {...bind(form, 'exemptWork')}
    />
  </>
);

/** What few employees are; both change the tax. */
export function EmployeeChecks({ form }: { form: FormState<Pick<EmployeeForm, 'applyExemption' | 'sgdp'>> }) {
  return (
    <>
      <CheckField
        label="Asgari ücret istisnası uygulansın"
        hint="Birden çok işverenden ücret alan çalışanda yalnız en yüksek ücrete uygulanır."
        className="col-span-2"
        {...bindCheck(form, 'applyExemption')}
      />
      <CheckField
        label="Emekli çalışan (SGDP)"
        hint="İşsizlik primi ve Hazine indirimi hesaplanmaz."
        className="col-span-2"
        {...bindCheck(form, 'sgdp')}
      />
    </>
  );
}
