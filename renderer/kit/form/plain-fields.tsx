import type { ReactNode } from 'react';
import { RECIPIENT_SOURCE_LABELS, type RecipientSource } from '#shared/rapor/sharing/recipients.ts';
import { Input } from '../primitives/input.tsx';
import { FormField } from './form-field.tsx';

interface PlainProps {
  label: string;
  type?: string;
  value: string;
  onChange(value: string): void;
  hint?: string;
  className?: string;
}

/** A narrow input outside any form: the dates and numbers above a table. */
export function PlainInputField({ label, type, value, onChange, hint, className }: PlainProps) {
  const id = `p-${label}`;
  return (
    <FormField label={label} htmlFor={id} hint={hint} className={className}>
      <Input
        id={id}
        type={type}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className="w-40"
      />
    </FormField>
  );
}

export interface PhoneSuggestion {
  value: string;
  label: string;
  source: RecipientSource;
}

interface PhoneProps {
  id: string;
  value: string;
  onChange(value: string): void;
  suggestions?: readonly PhoneSuggestion[];
  error?: string | null;
  disabled?: boolean;
}

/** Takes any text: the number is judged where it is used. */
export function PhoneInput({ id, value, onChange, suggestions = [], error, disabled }: PhoneProps) {
  const listId = `${id}-oneriler`;
  const errorId = `${id}-hata`;
  return (
    <div className="grid gap-1.5">
      <Input
        id={id}
        inputMode="tel"
        list={listId}
        placeholder="0532 123 45 67 (isteğe bağlı)"
        value={value}
        disabled={disabled}
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? errorId : undefined}
        onChange={(event) => onChange(event.target.value)}
      />
      <datalist id={listId}>
        {suggestions.map((suggestion) => (
          <option key={`${suggestion.source}:${suggestion.value}`} value={suggestion.value}>
            {suggestion.label} · {RECIPIENT_SOURCE_LABELS[suggestion.source]}
          </option>
        ))}
      </datalist>
      {error && (
        <p id={errorId} role="alert" className="text-danger text-sm">
          {error}
        </p>
      )}
    </div>
  );
}

/** Fields that belong together. */
export function FormSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <fieldset className="grid gap-4 rounded-md border px-4 pt-2 pb-4">
      <legend className="px-1 font-medium text-muted text-xs uppercase tracking-wide">{title}</legend>
      {children}
    </fieldset>
  );
}
