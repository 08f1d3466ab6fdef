/*
 * Edits several addresses as one plain string and offers contacts to complete it. The text stays
 * as typed while the user writes; `addressesOf` turns it into a list when the caller needs one.
 */
import { useId } from 'react';
import type { ShareDraft } from '#shared/contracts/rapor/share.ts';
import { RECIPIENT_SOURCE_LABELS } from '#shared/rapor/sharing/recipients.ts';
import { FormField } from '../../form/form-field.tsx';
import { Input } from '../../primitives/input.tsx';

/** The addresses in what was typed, each once. */
export const addressesOf = (text: string): string[] => [...new Set(text.split(/[\s,;]+/).filter(Boolean))];

interface Props {
  label: string;
  value: string;
  onChange(value: string): void;
  suggestions?: ShareDraft['emailContacts'];
  hint?: string;
  error?: string;
}

/** Several e-mail addresses in one line; the suggestions go on after those that are typed. */
export function AddressField({
  value,
  onChange,
  suggestions = [],
  hint = 'Birden çok adresi virgülle ayırın.',
  ...row
}: Props) {
  // Two of these fields can be on one form, and each needs a suggestion list of its own.
  const id = useId();
  const finished = value.replace(/[^\s,;]*$/, '');
  return (
    <FormField {...row} hint={hint} htmlFor={id}>
      <Input
        id={id}
        inputMode="email"
        list={`${id}-oneriler`}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <datalist id={`${id}-oneriler`}>
        {suggestions.map(({ value: address, label, source }) => (
          <option key={`${source}:${label}:${address}`} value={finished + address}>
            {label} · {RECIPIENT_SOURCE_LABELS[source]}
          </option>
        ))}
      </datalist>
    </FormField>
  );
}
