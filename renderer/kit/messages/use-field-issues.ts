import { useState } from 'react';
import { type FieldIssue, fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { isConflict } from './conflict.ts';
import { notifyError } from './toasts.ts';

/** For a form that keeps its own state: what the main process refused, by field. Any other failure is a toast. */
export function useFieldIssues(conflictMessage?: string) {
  const [issues, setIssues] = useState<readonly FieldIssue[]>([]);
  return {
    /** Also of an entry of a list: "to.0" belongs to "to". */
    errorOf: (field: string) =>
      issues.find(({ path }) => path === field || path.startsWith(`${field}.`))?.message,
    clear: () => setIssues([]),
    refuse(error: unknown): void {
      const found = fieldIssuesOf(error);
      setIssues(found);
      if (!found.length)
        notifyError(
          conflictMessage && isConflict(error) ? new ZvError('SURUM_CAKISMASI', conflictMessage) : error,
        );
    },
  };
}
