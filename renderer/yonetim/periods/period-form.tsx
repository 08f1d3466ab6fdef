/*
 * Shows the form that adds a fiscal period or corrects an existing one. PeriodForm waits for the
 * company's periods, because the proposed values are worked out from them, and then mounts
 * LoadedForm, which owns the form state. While the user edits, a subscription keeps year, length
 * and dates in step, and two refs remember whether the dates may still be replaced. Saving goes to
 * periods.update when a period was given and to periods.create otherwise.
 */
import { useEffect, useRef } from 'react';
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
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { type Days, type FiscalYears, fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS, formatPeriod } from '#shared/sirket/periods/periods.ts';
import { refusedDays } from '#shared/sirket/periods/refused-days.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { FormFrame } from '../form-frame.tsx';

const LABELS = {
  year: 'Yıl',
  interimMonths: 'Uzunluk',
  label: 'Dönem adı',
  startDate: 'Başlangıç',
  endDate: 'Bitiş',
  fiscalYearEnd: 'Mali yılın son günü',
  reason: 'Gerekçe',
} as const;

/**
 * Counts down from the full year: index 0 gives 12 and index 11 gives 1. The values are strings
 * because the select field works with text; save turns them back into numbers.
 */
const LENGTHS = Array.from({ length: FULL_YEAR_MONTHS }, (_, index) => FULL_YEAR_MONTHS - index).map(
  (months) => ({
    value: String(months),
    label: months === FULL_YEAR_MONTHS ? 'Tam yıl (12 ay)' : `${months} ay`,
  }),
);

interface Props {
  company: Company;
  /** The period to correct; without it one is added. */
  period?: FiscalPeriod;
  /** The days of the books for which the period is added; one day alone is their last. */
  days?: { from: string; to: string } | null;
  /** The fiscal year of those books, where their days aren't known. */
  booksYear?: number | null;
  open: boolean;
  onOpenChange(open: boolean): void;
  onSaved?(period: FiscalPeriod): void;
  embedded?: boolean;
}

type Known = FiscalYears<FiscalPeriod>;

/** A month's last day stays one, also in February. */
function yearsLater(date: string, years: number): string {
  // Moves by whole years counted in months. For 2025-02-28 and -1 the month becomes 2024-02, and
  // since the date was a month's last day the result is 2024-02-29. For 2025-03-15 only the month
  // part is replaced, giving 2024-03-15.
  const month = addMonths(monthOf(date), years * FULL_YEAR_MONTHS);
  return date === monthEnd(monthOf(date)) ? monthEnd(month) : `${month}${date.slice(month.length)}`;
}

/**
 * A function, so the date is read at each use and doesn't go stale in a window left open
 * overnight.
 */
const today = () => localDateIso(new Date());

/**
 * The year is the one in which the fiscal year starts, so days in the early months of a year can
 * belong to the year before when the fiscal year doesn't start in January.
 */
const valuesOf = (years: Known, days: Days) => ({
  year: years.fiscalYearOf(days).startDate.slice(0, 4),
  interimMonths: String(monthsOfDays(days)),
  ...days,
});

/**
 * Picks the first source that fits: the days of the books, then the fiscal year of the books if no
 * listed period has it, and last the next full-length period after those already there.
 */
function proposal(years: Known, { days: books, booksYear }: Props, periods: readonly FiscalPeriod[]) {
  const { from = '', to = '' } = books ?? {};
  // Equal dates mean that only the last day is known, so the start is taken from the fiscal year
  // around it. With 2025-06-30 given twice and a fiscal year from 1 January, the proposal runs
  // from 2025-01-01 to 2025-06-30.
  const days = { startDate: from === to && to ? years.fiscalYearAt(to).startDate : from, endDate: to };
  if (to && !refusedDays(days)) return valuesOf(years, days);
  const isMissing = booksYear && !periods.some(({ year }) => year === booksYear);
  return valuesOf(
    years,
    isMissing
      ? years.daysOf({ year: booksYear, interimMonths: FULL_YEAR_MONTHS })
      : years.nextPeriod(FULL_YEAR_MONTHS, today()),
  );
}

/** Adds a fiscal period or corrects one. Each opening needs a key of its own. */
export function PeriodForm(props: Props) {
  // The form reads its default values once, when it mounts, so it must not mount before the query
  // has settled. If the query fails, the form still opens and proposes from an empty list.
  const periods = useApiQuery('periods.list', { companyId: props.company.id });
  // What is proposed follows from the periods that are there.
  return periods.isPending ? null : <LoadedForm {...props} periods={periods.data ?? []} />;
}

function LoadedForm({ periods, ...props }: Props & { periods: readonly FiscalPeriod[] }) {
  const { company, period, days, open, onOpenChange, onSaved, embedded } = props;
  // The period being corrected is left out, so that its old days don't influence how its new ones
  // are judged.
  const others = periods.filter(({ id }) => id !== period?.id);
  const years = fiscalYears(others, null, null, company);
  // The year is set after valuesOf so that a correction starts from the period's stored year, as
  // text. Missing names and dates become empty strings, which the fields can hold; save turns an
  // empty fiscal year end back into null.
  const form = useForm({
    defaultValues: {
      ...(period
        ? { ...valuesOf(years, period), year: String(period.year) }
        : proposal(years, props, periods)),
      label: period?.label ?? '',
      fiscalYearEnd: period?.fiscalYearEnd ?? '',
      reason: '',
    },
  });
  const create = useApiMutation('periods.create');
  const update = useApiMutation('periods.update');
  const { onSubmit, conflictDialog } = useRecordSubmit({
    form,
    open,
    fields: ['year', 'interimMonths', 'label', 'startDate', 'endDate', 'fiscalYearEnd', 'reason'],
    labels: LABELS,
    // A correction sends the version it was based on and the reason, and describes the length
    // through its two dates alone. A new period sends the number of months as well, and null for a
    // date left empty.
    async save({ year, interimMonths, label, startDate, endDate, fiscalYearEnd, reason }) {
      const named = { year: Number(year), label, fiscalYearEnd: fiscalYearEnd || null };
      const saved = period
        ? await update.mutateAsync({
            id: period.id,
            version: period.version,
            ...named,
            startDate,
            endDate,
            reason,
          })
        : await create.mutateAsync({
            companyId: company.id,
            ...named,
            interimMonths: Number(interimMonths),
            startDate: startDate || null,
            endDate: endDate || null,
          });
      onSaved?.(saved);
    },
    success: period ? 'Dönem düzeltildi.' : 'Dönem eklendi.',
    onDone: () => onOpenChange(false),
  });

  // Starts true for a correction and for books with known days, so a new year doesn't replace
  // those dates with the standard ones. These are refs because the subscription has to read the
  // latest value and no render depends on them.
  const hasOwnDays = useRef(Boolean(period || days));
  // Set only by an edit of the start or end date. From then on, changing the year of a corrected
  // period leaves the dates alone.
  const typedDays = useRef(false);
  // Length and days are one fact: whichever is changed, the other follows.
  useEffect(() => {
    // The effect has no dependency list, so it subscribes again after each render and the callback
    // sees the current period and fiscal years.
    const { unsubscribe } = form.watch((values, { name, type }) => {
      // Values set by code arrive here without the type "change". Skipping them keeps the setValue
      // calls below from setting off the callback again.
      if (type !== 'change') return;
      const { year, startDate = '', endDate = '' } = values;
      const interimMonths = Number(values.interimMonths);
      const setDays = (found: Days) => {
        form.setValue('startDate', found.startDate);
        form.setValue('endDate', found.endDate);
      };
      // The distance is counted from the stored year and applied to the stored dates, not to what
      // the fields hold now. Going from 2025 to 2024 and then to 2026 gives -1 and then +1, so a
      // shifted month end can't drift.
      if (name === 'year' && period && !typedDays.current) {
        // Whoever corrects the year means the same days of that year.
        const later = Number(year) - period.year;
        // While the year is being typed, "202" is no year yet and must not move the dates.
        if (/^\d{4}$/.test(String(year)))
          for (const field of ['startDate', 'endDate', 'fiscalYearEnd'] as const)
            form.setValue(field, period[field] ? yearsLater(period[field], later) : '');
      } else if (name === 'year' && !hasOwnDays.current) {
        if (/^\d{4}$/.test(String(year))) setDays(years.daysOf({ year: Number(year), interimMonths }));
      } else if (name === 'interimMonths' && hasOwnDays.current && startDate)
        setDays(years.daysOf({ year: Number(year), interimMonths, startDate }));
      else if (name === 'interimMonths') setDays(years.nextPeriod(interimMonths, today()));
      else if (name === 'startDate' || name === 'endDate') {
        // Dates entered by hand take the lead from here on, and the length follows them. It is
        // recalculated only when both are there and in order; ISO dates sort as text just as they
        // do in time, and an empty end date fails the comparison.
        hasOwnDays.current = true;
        typedDays.current = true;
        if (startDate && endDate >= startDate)
          form.setValue('interimMonths', String(monthsOfDays({ startDate, endDate })));
      }
    });
    return unsubscribe;
  });

  // This form of watch makes the component render again when one of the three fields changes,
  // which the subscription above doesn't do.
  const [year, startDate, endDate] = form.watch(['year', 'startDate', 'endDate']);
  const typed = { startDate, endDate };
  // Guards the calculations below, which need a year and two acceptable dates. Until then both
  // results stay empty and the hints leave out the parts that depend on them.
  const isWhole = Boolean(year && startDate && endDate) && !refusedDays(typed);
  // The typed days are added to the other periods, so the hint shows the fiscal year as it would
  // stand with this period among them.
  const fiscalYear = isWhole
    ? fiscalYears([...others, typed], null, null, company).fiscalYearOf(typed)
    : null;
  const standard =
    isWhole && formatPeriod({ year: Number(year), interimMonths: monthsOfDays(typed), ...typed });
  return (
    <>
      <FormFrame
        embedded={embedded}
        open={open}
        onOpenChange={onOpenChange}
        title={period ? 'Dönemi düzelt' : 'Yeni dönem'}
        description="Mizanlar, analizler ve beyannameler bir döneme bağlanır."
        context={company.name}
        submitLabel={period ? 'Kaydet' : 'Dönemi ekle'}
        onSubmit={onSubmit}
        submitting={form.formState.isSubmitting}
        dirty={form.formState.isDirty}
      >
        <div className="grid grid-cols-2 gap-4">
          <NumberInputField
            form={form}
            name="year"
            label={LABELS.year}
            hint="Mali yılın başladığı yıl; dönemin adıdır."
            required
          />
          <SelectInputField form={form} name="interimMonths" label={LABELS.interimMonths} options={LENGTHS} />
        </div>
        <div className="grid grid-cols-2 gap-4">
          <DateInputField form={form} name="startDate" label={LABELS.startDate} required />
          <DateInputField form={form} name="endDate" label={LABELS.endDate} required />
        </div>
        <DateInputField
          form={form}
          name="fiscalYearEnd"
          label={LABELS.fiscalYearEnd}
          hint={
            fiscalYear?.unsure ??
            `${fiscalYear ? `Boş bırakılırsa ${formatDateTR(fiscalYear.endDate)}. ` : ''}İş bırakıldıysa, tasfiye başladıysa ya da hesap dönemi değiştiyse yazın.`
          }
        />
        <TextInputField
          form={form}
          name="label"
          label={LABELS.label}
          maxLength={60}
          hint={standard ? `Boş bırakılırsa "${standard}" olur.` : undefined}
        />
        {period && (
          <TextInputField
            form={form}
            name="reason"
            label={LABELS.reason}
            hint="Gerekçe denetim izine kaydedilir."
            required
          />
        )}
      </FormFrame>
      {conflictDialog}
    </>
  );
}
