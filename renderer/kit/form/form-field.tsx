import { type ReactNode, useMemo } from 'react';
import { classes } from '../classes.ts';
import { FieldNoteContext } from '../primitives/field-note.ts';
import { Label } from '../primitives/input.tsx';

interface Props {
  label: ReactNode;
  /** The id of the control. */
  htmlFor?: string;
  required?: boolean;
  error?: string | null;
  hint?: ReactNode;
  children: ReactNode;
  className?: string;
}

/** The row that every field sits in: label, control, and below it the error or else the hint. */
export function FormField({ label, htmlFor, required, error, hint, children, className }: Props) {
  const invalid = Boolean(error);
  const note = useMemo(
    () => (htmlFor && (invalid || hint) ? { controlId: htmlFor, noteId: `${htmlFor}-not`, invalid } : null),
    [htmlFor, invalid, hint],
  );
  return (
    <div
      data-slot="form-field"
      className={classes('grid min-w-0 grid-cols-1 content-start gap-1.5', className)}
    >
      <Label htmlFor={htmlFor}>
        {label}
        {required && (
          <>
            <span aria-hidden className="text-danger">
              {' *'}
            </span>
            <span className="sr-only"> (zorunlu)</span>
          </>
        )}
      </Label>
      <FieldNoteContext value={note}>{children}</FieldNoteContext>
      {/* One element for both: when an element goes while the focus moves on, a dialog takes the focus back. */}
      {(invalid || hint) && (
        <p
          id={note?.noteId}
          role={invalid ? 'alert' : undefined}
          className={invalid ? 'text-danger text-sm' : 'text-muted text-xs'}
        >
          {invalid ? error : hint}
        </p>
      )}
    </div>
  );
}
