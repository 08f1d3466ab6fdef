import { useQueryClient } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import type { DefaultValues, FieldPath, FieldValues } from 'react-hook-form';
import { type UseFormReturn, useForm } from 'react-hook-form';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { isConflict } from '#kit/messages/conflict.ts';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { handleActionError } from '#kit/record/action-error.ts';
import { FieldErrors } from '#kit/record/field-errors.ts';
import type { DrawerFrame } from './text-form.tsx';

interface Props<Values extends FieldValues> extends DrawerFrame {
  title: string;
  description: string;
  submitLabel: string;
  initial: DefaultValues<Values>;
  /** The fields that may carry a refusal. */
  fields: readonly FieldPath<Values>[];
  /** Gives the sentence that tells of its success; raises `FieldErrors` for what it can't send. */
  run(values: Values): Promise<string>;
  /** After which failures, of those that no field can mend, the drawer closes. */
  closesOn?: 'conflict' | 'failure';
  children(form: UseFormReturn<Values>): ReactNode;
}

/** The drawer of a step in a payment's road. A conflict has the screen read anew: the user decides again. */
export function ActionDrawer<Values extends FieldValues>({
  initial,
  fields,
  run,
  closesOn,
  children,
  ...drawer
}: Props<Values>) {
  const form = useForm<Values>({ defaultValues: initial });
  const cache = useQueryClient();

  function refuse(error: unknown): void {
    if (error instanceof FieldErrors) {
      for (const field of fields)
        if (error.errors[field]) form.setError(field, { type: 'manual', message: error.errors[field] });
    } else if (isConflict(error)) {
      handleActionError(error, () => cache.invalidateQueries());
      if (closesOn) drawer.onOpenChange(false);
    } else if (!applyServerErrors(error, form.setError, fields) && closesOn === 'failure')
      drawer.onOpenChange(false);
  }
  const submit = form.handleSubmit(async (values) => {
    try {
      notifySuccess(await run(values));
      drawer.onOpenChange(false);
    } catch (error) {
      refuse(error);
    }
  });
  return (
    <FormDrawer
      {...drawer}
      onSubmit={() => submit()}
      submitting={form.formState.isSubmitting}
      dirty={form.formState.isDirty}
    >
      {children(form)}
    </FormDrawer>
  );
}
