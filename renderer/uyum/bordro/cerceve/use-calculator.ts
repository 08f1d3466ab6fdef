import { useMutation } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import type { PayrollMonthEnd } from '#shared/contracts/bordro/hesap.ts';
import { type PayrollCalculation, payrollCalculationSchema } from '#shared/contracts/bordro/inputs.ts';
import { idSchema } from '#shared/contracts/fields.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import type { FormState } from './fields.tsx';

/** A calculator's form: where it begins, and the two ways between its texts and its calculation. */
export interface PayrollForm<Form, Calculation extends PayrollCalculation> {
  kinds: readonly Calculation['kind'][];
  defaults(): Form;
  example(): Partial<Form>;
  /** What it gives is worthless once it has recorded an error. */
  build(form: Form, errors: FieldErrorMap): Calculation;
  load(calculation: Calculation, monthEnd?: PayrollMonthEnd): Form;
}

export interface Calculator<Form, Answer> extends FormState<Form> {
  /** The last calculation that was answered; `key` is the form that it came from. */
  outcome: { key: string; calculation: PayrollCalculation; answer: Answer } | null;
  stale: boolean;
  busy: boolean;
  calculate(): void;
  showExample(): void;
  /** Begins anew with these values, or with the defaults. */
  restart(values?: Form): void;
}

/** Hands over the saved calculation that the address names (`?kayit=`), once: a refresh must not undo typing. */
function useSavedCalculation(
  id: string | undefined,
  load: (calculation: PayrollCalculation, monthEnd: PayrollMonthEnd) => boolean,
): void {
  const { data, error } = useApiQuery('bordro.kayit', { id: id ?? '' }, { enabled: id !== undefined });
  const handled = useRef<string>(null);
  const handle = useEffectEvent((record: NonNullable<typeof data>) => {
    if (handled.current === record.id) return;
    handled.current = record.id;
    const calculation = payrollCalculationSchema.safeParse(record).data;
    if (!calculation) notifyInfo('Kaydın girdileri okunamadı; hesabı yeniden yapın.');
    else if (load(calculation, record))
      notifyInfo(
        `"${record.title}" kaydının girdileri forma yüklendi; sonucu görmek için Hesapla düğmesine basın.`,
      );
    else notifyInfo('Bu kayıt başka bir araca ait; Bordro ve SGK Merkezi’nden ilgili aracı açın.');
  });
  useEffect(() => {
    if (data) handle(data);
    else if (error) notifyError(error);
  }, [data, error]);
}

export function useCalculator<Form, Calculation extends PayrollCalculation, Answer>(
  form: PayrollForm<Form, Calculation>,
  compute: (calculation: Calculation) => Promise<Answer>,
): Calculator<Form, Answer> {
  const [{ kayit }] = useUrlFilters();
  const saved = idSchema.safeParse(kayit).data;
  const [values, setValues, { kept, begin }] = useKeptEntries(
    `uyum.bordro.${form.kinds[0]}.${saved ?? ''}`,
    form.defaults,
  );
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const [outcome, setOutcome] = useState<Calculator<Form, Answer>['outcome']>(null);
  const key = JSON.stringify(values);
  const request = useMutation({
    mutationFn: async (asked: { key: string; calculation: Calculation }) => ({
      ...asked,
      answer: await compute(asked.calculation),
    }),
    onSuccess: setOutcome,
    onError: (error) => notifyError(error),
  });
  function restart(next = form.defaults()) {
    setValues(next);
    setErrors({});
    setOutcome(null);
  }
  const isOwn = (calculation: PayrollCalculation): calculation is Calculation =>
    form.kinds.includes(calculation.kind);
  useSavedCalculation(kept ? undefined : saved, (calculation, monthEnd) => {
    if (!isOwn(calculation)) return false;
    begin(form.load(calculation, monthEnd));
    setErrors({});
    setOutcome(null);
    return true;
  });
  return {
    values,
    errors,
    outcome,
    stale: outcome !== null && outcome.key !== key,
    busy: request.isPending,
    set: (patch) => setValues((last) => ({ ...last, ...patch })),
    restart,
    showExample: () => restart({ ...form.defaults(), ...form.example() }),
    calculate() {
      const found: FieldErrorMap = {};
      const calculation = form.build(values, found);
      setErrors(found);
      if (!Object.keys(found).length) request.mutate({ key, calculation });
    },
  };
}
