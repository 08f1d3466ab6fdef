import { Label as LabelPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';
import { fieldBox } from './field-box.ts';
import { useFieldNote } from './field-note.ts';

export function Label({ className, ...props }: ComponentProps<typeof LabelPrimitive.Root>) {
  return (
    <LabelPrimitive.Root
      data-slot="label"
      className={classes('select-none font-medium text-sm', className)}
      {...props}
    />
  );
}

export function Input({ className, type = 'text', ...props }: ComponentProps<'input'>) {
  const note = useFieldNote(props.id);
  return (
    <input
      type={type}
      data-slot="input"
      className={classes(fieldBox, 'h-9 w-full min-w-0 placeholder:text-muted', className)}
      {...note}
      {...props}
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
