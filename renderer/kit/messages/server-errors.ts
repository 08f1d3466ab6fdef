import type { FieldPath, FieldValues, UseFormSetError } from 'react-hook-form';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { isConflict } from './conflict.ts';
import { notifyError } from './toasts.ts';

/**
 * Puts what the main process refused onto the form's fields; false when no field was at fault. A version
 * conflict stays silent here, since the form shows it in a dialog.
 */
export function applyServerErrors<Values extends FieldValues>(
  error: unknown,
  setError: UseFormSetError<Values>,
  fields: readonly FieldPath<Values>[],
): boolean {
  const issues = fieldIssuesOf(error).flatMap(({ path, message }) => {
    const field = fields.find((known) => known === path);
    return field ? [{ field, message }] : [];
  });
  for (const [index, { field, message }] of issues.entries())
    setError(field, { type: 'server', message }, { shouldFocus: index === 0 });
  if (!issues.length && !isConflict(error)) notifyError(error);
  return issues.length > 0;
}
