import { useForm } from 'react-hook-form';
import {
  DateInputField,
  NumberInputField,
  SelectInputField,
  TextInputField,
} from '#kit/form/bound-fields.tsx';
import { useRecordSubmit } from '#kit/record/use-record-submit.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { FULL_YEAR_MONTHS, formatPeriod, periodRange } from '#shared/sirket/periods/periods.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { FormFrame } from '../form-frame.tsx';

const LABELS = {
  year: 'Yıl',
  interimMonths: 'Uzunluk',
  label: 'Dönem adı',
  startDate: 'Başlangıç',
  endDate: 'Bitiş',
} as const;

const LENGTHS = [12, 9, 6, 3].map((months) => ({
  value: String(months),
  label: months === FULL_YEAR_MONTHS ? 'Tam yıl (12 ay)' : `İlk ${months} ay`,
}));

interface Props {
  company: Company;
  /** The days of the books for which the period is added. */
  days?: { from: string; to: string } | null;
  open: boolean;
  onOpenChange(open: boolean): void;
  onSaved?(period: FiscalPeriod): void;
  embedded?: boolean;
}

const NO_DAYS = { startDate: '', endDate: '' };

/** The length that ends on the last day; a whole year where none does. */
function proposal(days: Props['days']) {
  const { from = '', to = '' } = days ?? {};
  const [begun, year] = [from.slice(0, 4), to.slice(0, 4) || String(new Date().getFullYear())];
  const months = days && String(monthRange(monthOf(from), monthOf(to)).length);
  // A fiscal year of its own is known by the year in which it begins.
  if (months && begun < year && LENGTHS.some(({ value }) => value === months))
    return { year: begun, interimMonths: months, startDate: from, endDate: to };
  const ending = LENGTHS.find(
    ({ value }) => periodRange({ year: Number(year), interimMonths: Number(value) }).endDate === to,
  );
  return { year, interimMonths: ending?.value ?? String(FULL_YEAR_MONTHS), ...NO_DAYS };
}

/** Adds a fiscal period. Each opening needs a key of its own. */
export function PeriodForm({ company, days, open, onOpenChange, onSaved, embedded }: Props) {
  const form = useForm({
    defaultValues: { ...proposal(days), label: '' },
  });
  const create = useApiMutation('periods.create');
  const { onSubmit, conflictDialog } = useRecordSubmit({
    form,
    fields: ['year', 'interimMonths', 'label', 'startDate', 'endDate'],
    labels: LABELS,
    async save({ year, interimMonths, label, startDate, endDate }) {
      const period = await create.mutateAsync({
        companyId: company.id,
        year: Number(year),
        interimMonths: Number(interimMonths),
        label,
        startDate: startDate || null,
        endDate: endDate || null,
      });
      onSaved?.(period);
    },
    success: 'Dönem eklendi.',
    onDone: () => onOpenChange(false),
  });

  const [year, interimMonths] = form.watch(['year', 'interimMonths']).map(Number);
  const length = year && interimMonths ? { year, interimMonths } : null;
  const range = length && periodRange(length);
  return (
    <>
      <FormFrame
        embedded={embedded}
        open={open}
        onOpenChange={onOpenChange}
        title="Yeni dönem"
        description="Mizanlar, analizler ve beyannameler bir döneme bağlanır."
        context={company.name}
        submitLabel="Dönemi ekle"
        onSubmit={onSubmit}
        submitting={form.formState.isSubmitting}
        dirty={form.formState.isDirty}
      >
        <div className="grid grid-cols-2 gap-4">
          <NumberInputField form={form} name="year" label={LABELS.year} required />
          <SelectInputField form={form} name="interimMonths" label={LABELS.interimMonths} options={LENGTHS} />
        </div>
        <TextInputField
          form={form}
          name="label"
          label={LABELS.label}
          maxLength={60}
          hint={length ? `Boş bırakılırsa "${formatPeriod(length)}" olur.` : undefined}
        />
        <div className="grid grid-cols-2 gap-4">
          <DateInputField
            form={form}
            name="startDate"
            label={LABELS.startDate}
            hint={range ? `Boş bırakılırsa ${formatDateTR(range.startDate)}` : undefined}
          />
          <DateInputField
            form={form}
            name="endDate"
            label={LABELS.endDate}
            hint={range ? `Boş bırakılırsa ${formatDateTR(range.endDate)}` : undefined}
          />
        </div>
      </FormFrame>
      {conflictDialog}
    </>
  );
}
