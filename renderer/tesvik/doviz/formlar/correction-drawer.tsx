import type { ReactNode } from 'react';
import type { FieldPath, FieldValues, UseFormReturn } from 'react-hook-form';
import { TextAreaField } from '#kit/form/bound-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { throwIfErrors } from '#kit/record/field-errors.ts';
import { typedFieldErrors } from '../../kit/convert.ts';

interface Props<Draft extends FieldValues> {
  open: boolean;
  onClose(): void;
  form: UseFormReturn<Draft>;
  title: string;
  description: string;
  submitLabel: string;
  /** The field of the reason, which a correction takes. */
  reason: FieldPath<Draft> | null;
  onSubmit(): unknown;
  conflictDialog: ReactNode;
  /** The other fields. */
  children: ReactNode;
}

/** The drawer in which a file's record is added or corrected. */
export function CorrectionDrawer<Draft extends FieldValues>({
  onClose,
  form,
  submitLabel,
  reason,
  conflictDialog,
  children,
  ...drawer
}: Props<Draft>) {
  return (
    <FormDrawer
      {...drawer}
      onOpenChange={onClose}
      width={640}
      submitLabel={reason ? 'Düzeltmeyi kaydet' : submitLabel}
      submitting={form.formState.isSubmitting}
      dirty={form.formState.isDirty}
    >
      <div className="grid gap-4 sm:grid-cols-2">
        {children}
        {reason && (
          <TextAreaField
            form={form}
            name={reason}
            label="Düzeltme gerekçesi"
            required
            className="sm:col-span-2"
          />
        )}
      </div>
      {conflictDialog}
    </FormDrawer>
  );
}

/** A refusal of the main process, at the fields that were typed. */
export function refuseTyped(error: unknown): never {
  throwIfErrors(typedFieldErrors(error));
  throw error;
}
