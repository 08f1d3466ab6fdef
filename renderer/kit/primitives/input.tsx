/*
 * Provides the label, the one-line input and the text area. Both fields look up the message of the
 * surrounding field by their id and take its aria marks. Input also routes paste, mouse, blur and
 * key events of date and number fields through helpers, next to the caller's own handlers.
 */
import { Label as LabelPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { DATE_RANGE } from '#shared/dates/iso-date.ts';
import { classes } from '../classes.ts';
import { fieldBox } from './field-box.ts';
import { useFieldNote } from './field-note.ts';
import { pasteDate, pasteNumber } from './pasted.ts';
import { beginDate, completeDate, typeDate } from './typed-date.ts';

export function Label({ className, ...props }: ComponentProps<typeof LabelPrimitive.Root>) {
  return (
    <LabelPrimitive.Root
      data-slot="label"
      className={classes('select-none font-medium text-sm', className)}
      {...props}
    />
  );
}

/**
 * Dates read 31.12.2025 in a browser of any language: it looks for the language at the field itself, which isn't on
 * the page yet when it is made. Without a last day it would take years of six digits.
 */
const DATE_FIELD = { lang: 'tr', max: DATE_RANGE.value.to };

export function Input({
  className,
  type = 'text',
  onPaste,
  onBlur,
  onKeyDown,
  onMouseDown,
  ...props
}: ComponentProps<'input'>) {
  // Without an id that equals the note's controlId the field gets no marks.
  const note = useFieldNote(props.id);
  const isDate = type === 'date' || type === 'month';
  // Numbers are known by inputMode, not by type, so a text field without it takes any paste.
  const isNumber = props.inputMode === 'decimal' || props.inputMode === 'numeric';
  return (
    <input
      type={type}
      data-slot="input"
      className={classes(fieldBox, 'h-9 w-full min-w-0 placeholder:text-muted', className)}
      {...(type === 'date' && DATE_FIELD)}
      {...note}
      {...props}
      onPaste={(event) => {
        onPaste?.(event);
        // The caller's handler runs first and can take the paste over by preventing it. Otherwise
        // two cells such as "12", tab, "30" are refused in a number field, while a single cell
        // with its line break goes through to the browser.
        if (event.defaultPrevented) return;
        if (type === 'date') pasteDate(event);
        if (isNumber) pasteNumber(event);
      }}
      onMouseDown={(event) => {
        if (isDate) beginDate(event.currentTarget);
        onMouseDown?.(event);
      }}
      onBlur={(event) => {
        // Completed before the caller's handler, which therefore runs on the field as the helper
        // left it.
        if (isDate) completeDate(event.currentTarget);
        onBlur?.(event);
      }}
      onKeyDown={(event) => {
        if (isDate) typeDate(event);
        onKeyDown?.(event);
      }}
    />
  );
}

export function Textarea({ className, ...props }: ComponentProps<'textarea'>) {
  const note = useFieldNote(props.id);
  return (
    <textarea
      data-slot="textarea"
      className={classes(fieldBox, 'min-h-20 w-full py-2 placeholder:text-muted', className)}
      {...note}
      {...props}
    />
  );
}
