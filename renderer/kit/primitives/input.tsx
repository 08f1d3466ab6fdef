import { Label as LabelPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';
import { fieldBox } from './field-box.ts';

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
  return (
    <input
      type={type}
      data-slot="input"
      className={classes(fieldBox, 'h-9 w-full min-w-0 placeholder:text-muted', className)}
      {...props}
    />
  );
}

export function Textarea({ className, ...props }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="textarea"
      className={classes(fieldBox, 'min-h-20 w-full py-2 placeholder:text-muted', className)}
      {...props}
    />
  );
}
