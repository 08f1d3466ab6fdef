/*
 * Runs a trial form from typed text to result, with what is special to each screen supplied by a
 * TrialTool. Typed values sit in the kept entries; `last` records a result with its input, its
 * company and a snapshot of the texts. `calculate` reads the values, stops if a field is refused
 * and otherwise asks for the result; refusals that come back land on the fields. Example, load and
 * clear all go through `fill`.
 */
import { useState } from 'react';
import type { z } from 'zod';
import { type FieldErrorMap, fieldErrorsOf } from '#kit/fields/field-conversion.ts';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { useKararScope } from '../form/scope.ts';

/** What differs between the trial screens. */
export interface TrialTool<Values, Input, Result> {
  /** Under it the typed values are kept. */
  name: string;
  defaults(currency: string): Values;
  /** Leaves a message in `errors` for each field that it can't read. */
  toInput(values: Values, errors: FieldErrorMap): Input;
  toValues(input: Input): Values;
  schema: z.ZodType<Input>;
  calculate(input: Input, companyId: string): Promise<Result>;
  loadedText: string;
}

/** A form's fields are named as its input's, so that the main process's refusals find them. */
export function useTrialForm<Values extends Record<string, string>, Input, Result>(
  tool: TrialTool<Values, Input, Result>,
) {
  const scope = useKararScope();
  const { companyId } = scope;
  const [values, setValues] = useKeptEntries(`karar.${tool.name}`, () =>
    tool.defaults(scope.defaultCurrency),
  );
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const [last, setLast] = useState<{ result: Result; input: Input; key: string; companyId: string } | null>(
    null,
  );
  const [pending, setPending] = useState(false);
  // A result belongs to the company for which it was calculated.
  const shown = last?.companyId === companyId ? last : null;

  // Drops the result with the old values, so that figures don't stay beside conditions they don't
  // belong to.
  function fill(next: Values): void {
    setValues(next);
    setErrors({});
    setLast(null);
  }

  async function calculate(): Promise<void> {
    if (!companyId) return;
    const refused: FieldErrorMap = {};
    const input = tool.toInput(values, refused);
    setErrors(refused);
    // A refused field has only a filler value in `input`, so nothing may be sent.
    if (Object.keys(refused).length) return;
    setPending(true);
    try {
      // The texts are those from the moment of the click, so typing while the request runs makes
      // the result stale.
      setLast({
        result: await tool.calculate(input, companyId),
        input,
        key: JSON.stringify(values),
        companyId,
      });
    } catch (error) {
      // Only paths that name a form field can be shown there; with none left, the error becomes a
      // message.
      const onFields = Object.entries(fieldErrorsOf(error)).filter(([path]) => path in values);
      setErrors(Object.fromEntries(onFields));
      if (!onFields.length) notifyError(error);
    } finally {
      setPending(false);
    }
  }

  // When the days go from 30 to 45 the result turns stale; back at 30 it is current again, as the
  // texts are compared.
  return {
    scope,
    values,
    shown,
    fill,
    bind: (key: keyof Values & string) => ({
      value: values[key] ?? '',
      error: errors[key],
      // Overwriting a key keeps its place, which the comparison of the JSON texts relies on.
      onChange: (text: string) => setValues({ ...values, [key]: text }),
    }),
    // Inputs that don't fit the schema leave the form as it is.
    load(inputs: unknown): void {
      const input = tool.schema.safeParse(inputs).data;
      if (!input) {
        notifyError(new ZvError('DOGRULAMA', 'Bu kaydın koşulları okunamadı.'));
        return;
      }
      fill(tool.toValues(input));
      notifyInfo(tool.loadedText);
    },
    bench: {
      pending,
      stale: shown !== null && shown.key !== JSON.stringify(values),
      disabledReason: scope.companyReason,
      onCalculate: calculate,
      onClear: () => fill(tool.defaults(scope.defaultCurrency)),
    },
  };
}
