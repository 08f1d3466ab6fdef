/*
 * Edits one colour through a native picker and a text box that share the same value. The picker
 * reports uppercase codes, while the text box passes on what is typed, so the value may be
 * incomplete; the picker then shows black, as it takes only a full six-digit code.
 */
import { useId } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { Input } from '#kit/primitives/input.tsx';

interface Props {
  label: string;
  value: string;
  onChange(value: string): void;
  error?: string;
}

/** A colour, picked or typed as its code. */
export function ColorField({ value, onChange, ...row }: Props) {
  // Ties the row's label to the text box; the picker carries its own aria-label.
  const id = useId();
  return (
    <FormField {...row} htmlFor={id}>
      <div className="flex gap-2">
        <Input
          type="color"
          aria-label={`${row.label} seçici`}
          className="w-12 shrink-0 cursor-pointer p-1"
          value={/^#[0-9a-f]{6}$/i.test(value) ? value : '#000000'}
          onChange={(event) => onChange(event.target.value.toUpperCase())}
        />
        <Input
          id={id}
          maxLength={7}
          className="w-28 font-mono"
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
      </div>
    </FormField>
  );
}
