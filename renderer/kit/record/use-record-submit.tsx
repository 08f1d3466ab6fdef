import { type ReactNode, useState } from 'react';
import type { FieldPath, FieldValues, UseFormReturn } from 'react-hook-form';
import { ZvError } from '#shared/errors/zv-error.ts';
import { useInSight } from '../form/in-sight.ts';
import { conflictCurrent, isConflict } from '../messages/conflict.ts';
import { applyServerErrors } from '../messages/server-errors.ts';
import { notifyError, notifySuccess } from '../messages/toasts.ts';
import { ConflictDialog, type FieldLabels, type FieldValueMap } from './conflict-dialog.tsx';
import { FieldErrors } from './field-errors.ts';

interface Options<Values extends FieldValues> {
  form: UseFormReturn<Values>;
  /** The form may be closed while it is being saved. */
  open: boolean;
  /** The fields that may carry a refusal of the main process. */
  fields: readonly FieldPath<Values>[];
  labels: FieldLabels;
  save(values: Values): Promise<unknown>;
  /** Said once it is saved, or made of what the operation answered. */
  success: string | ((result: unknown) => string);
  /** Closes the form. */
  onDone(): void;
  /** Turns the record as it stands now into values of this form. */
  currentToValues?(current: Record<string, unknown>): FieldValueMap;
  /** The form's values as people read them, for comparing them. */
  written?(values: FieldValueMap): FieldValueMap;
}

interface Conflict {
  attempted: FieldValueMap;
  current: FieldValueMap | null;
}

/** Saves a record form and sorts every failure to where the user can mend it. The form keeps its values. */
export function useRecordSubmit<Values extends FieldValues>({
  form,
  open,
  fields,
  labels,
  save,
  success,
  onDone,
  currentToValues,
  written = (values) => values,
}: Options<Values>): { onSubmit(): Promise<void>; conflictDialog: ReactNode } {
  const [conflict, setConflict] = useState<Conflict | null>(null);

  const isInSight = useInSight(open);
  const refuse = (error: unknown, values: Values) => {
    if (!isInSight()) {
      const [message] = error instanceof FieldErrors ? Object.values(error.errors) : [];
      notifyError(message ? new ZvError('DOGRULAMA', message) : error);
    } else if (error instanceof FieldErrors) {
      const refused = fields.flatMap((field) => {
        const message = error.errors[field];
        return message ? [{ field, message }] : [];
      });
      for (const [index, { field, message }] of refused.entries())
        form.setError(field, { type: 'manual', message }, { shouldFocus: index === 0 });
      // What the form has no field for would keep it from being saved without a word.
      const [elsewhere] = Object.values(error.errors);
      if (!refused.length && elsewhere) notifyError(new ZvError('DOGRULAMA', elsewhere));
    } else if (isConflict(error)) {
      const record = conflictCurrent(error);
      const current = record && currentToValues?.(record);
      setConflict({ attempted: written(values), current: current ? written(current) : null });
    } else applyServerErrors(error, form.setError, fields);
  };

  const submit = form.handleSubmit(async (values) => {
    let result: unknown;
    try {
      result = await save(values);
    } catch (error) {
      return refuse(error, values);
    }
    notifySuccess(typeof success === 'string' ? success : success(result));
    // Another form may stand in its place by now.
    if (isInSight()) onDone();
  });

  const conflictDialog = conflict && (
    <ConflictDialog
      open
      onOpenChange={() => setConflict(null)}
      attempted={conflict.attempted}
      current={conflict.current}
      labels={labels}
      onReload={onDone}
    />
  );
  return { onSubmit: () => submit(), conflictDialog };
}
