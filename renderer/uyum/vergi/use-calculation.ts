import { useState } from 'react';
import { type FieldErrorMap, fieldErrorsOf } from '#kit/fields/field-conversion.ts';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { errorMessage } from '#kit/messages/error-text.ts';
import type { TaxCalculation } from '#shared/contracts/vergi/vergi-hesap.ts';
import type { VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { type VergiHesapIstegi, vergiHesapIstegiSchema } from '#shared/vergi/requests.ts';
import { VERGI_HESAP_UCLARI, type VergiAraci } from '#shared/vergi/tools.ts';
import { call } from '../../app/api/call.ts';
import { TOOL_FORMS } from './araclar/forms.ts';
import { type Input, toInput, toValues } from './form/conversion.ts';
import type { Values } from './form/fields.ts';
import type { VergiBaglami } from './use-vergi-baglami.ts';

/** A result with the form from which it came; one that was opened from its record has no request. */
interface Outcome {
  values: Values;
  sonuc: VergiSonucDto;
  istek?: VergiHesapIstegi;
  /** For which period it was worked out: the top bar may show another by the time it is saved. */
  periodId: string | null;
  saved?: TaxCalculation;
}

const CHECK_FIELDS = 'Hesaplanamadı; işaretli alanları düzeltin.';

export function formValues(arac: VergiAraci, blank: Input, input?: Input): Values {
  const { fields, fromInput } = TOOL_FORMS[arac];
  const given = Object.entries(input ? (fromInput?.(input) ?? input) : {}).filter(
    ([, value]) => value !== null,
  );
  return toValues(fields, { ...blank, ...Object.fromEntries(given) });
}

type Places = (place: string) => boolean;

function withoutZeros(input: Input, isLeft: Places, path = ''): Input {
  const inner = (value: unknown, place: string): unknown => {
    if (Array.isArray(value)) return value.map((item, index) => inner(item, `${place}.${index}`));
    return typeof value === 'object' && value ? withoutZeros({ ...value }, isLeft, place) : value;
  };
  const entries = Object.entries(input).map(([key, value]) => ({ key, value, place: `${path}.${key}` }));
  return Object.fromEntries(
    entries
      .filter(({ value, place }) => value !== 0 || !isLeft(place))
      .map(({ key, value, place }) => [key, inner(value, place)]),
  );
}

/** A saved input without the zeros that the contract put into empty fields, so that they open as empty as they were. */
export function asItWasTyped(arac: VergiAraci, input: Input): Input {
  const read = (isLeft: Places) =>
    vergiHesapIstegiSchema.safeParse({ arac, girdi: withoutZeros(input, isLeft) });
  const needed = new Set(
    read(() => true).error?.issues.map(({ path }) => ['', ...path.slice(1)].map(String).join('.')),
  );
  const filled = new Set<string>();
  withoutZeros({ ...read((place) => !needed.has(place)).data?.girdi }, (place) => !!filled.add(place));
  return withoutZeros(input, (place) => !needed.has(place) && filled.has(place));
}

/** The request that the form asks for, or what is wrong with its fields. */
export function readForm(
  arac: VergiAraci,
  values: Values,
): { istek?: VergiHesapIstegi; errors: FieldErrorMap } {
  const form = TOOL_FORMS[arac];
  const errors: FieldErrorMap = {};
  const typed = toInput(form.fields, values, errors);
  if (Object.keys(errors).length) return { errors };
  const { data: istek, error } = vergiHesapIstegiSchema.safeParse({
    arac,
    girdi: form.toInput?.(typed) ?? typed,
  });
  for (const { path, message } of error?.issues ?? []) errors[path.slice(1).join('.')] ??= message;
  return { istek, errors };
}

export function useCalculation(
  arac: VergiAraci,
  { companyId, periodId }: Pick<VergiBaglami, 'companyId' | 'periodId'>,
  blank: Input,
  saved?: TaxCalculation,
) {
  const [start] = useState(() => formValues(arac, blank, saved && asItWasTyped(arac, saved.input)));
  const [values, setValues, { kept, begin }] = useKeptEntries(`uyum.vergi.${arac}.${saved?.id ?? ''}`, start);
  // Until something is typed the form follows the period that is chosen.
  const period = JSON.stringify(blank);
  const [begun, setBegun] = useState(period);
  if (begun !== period) {
    setBegun(period);
    if (!saved && !kept) begin(formValues(arac, blank));
  }
  const [outcome, setOutcome] = useState<Outcome | null>(
    saved?.result ? { values: start, sonuc: saved.result, periodId, saved } : null,
  );
  const [refused, setRefused] = useState<{ errors: FieldErrorMap; message: string } | null>(null);
  const [busy, setBusy] = useState(false);

  async function calculate(): Promise<FieldErrorMap> {
    const refuse = (errors: FieldErrorMap, message: string) => {
      setRefused({ errors, message });
      return errors;
    };
    const { istek, errors } = readForm(arac, values);
    if (!istek) return refuse(errors, `${CHECK_FIELDS} ${Object.values(errors)[0] ?? ''}`);
    setBusy(true);
    try {
      const sonuc = await call(VERGI_HESAP_UCLARI[arac], { ...istek, companyId, periodId });
      setOutcome({ values, sonuc, istek, periodId });
      setRefused(null);
      return {};
    } catch (error) {
      return refuse(fieldErrorsOf(error), errorMessage(error));
    } finally {
      setBusy(false);
    }
  }

  return {
    values,
    setValues,
    outcome,
    refused,
    busy,
    calculate,
    /** The form has changed since its result. */
    stale: outcome !== null && outcome.values !== values,
    markSaved: (record: TaxCalculation) =>
      setOutcome((last) => last && { ...last, sonuc: record.result ?? last.sonuc, saved: record }),
    restart(input?: Input) {
      if (input) setValues(formValues(arac, blank, input));
      else begin(formValues(arac, blank));
      setOutcome(null);
      setRefused(null);
    },
  };
}
