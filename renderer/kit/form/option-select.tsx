import type { Ref } from 'react';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../primitives/select.tsx';

export interface Option {
  value: string;
  label: string;
  /** Shown, but can't be chosen. */
  disabled?: boolean;
}

/** The select list can't hold an empty value, so this one stands for it; it never leaves this file. */
const EMPTY = '__bos__';

interface Props {
  id: string;
  label: string;
  value: string;
  onChange(value: string): void;
  options: readonly Option[];
  /** Offers the empty text as a first choice under this name. */
  emptyLabel?: string;
  disabled?: boolean;
  size?: 'default' | 'sm';
  testId?: string;
  onBlur?(): void;
  ref?: Ref<HTMLButtonElement>;
}

/** A select list of texts in which the empty text may be a choice. */
export function OptionSelect({
  id,
  label,
  value,
  onChange,
  options,
  emptyLabel,
  disabled,
  size,
  testId,
  onBlur,
  ref,
}: Props) {
  return (
    <Select
      value={value || (emptyLabel === undefined ? '' : EMPTY)}
      onValueChange={(choice) => onChange(choice === EMPTY ? '' : choice)}
      disabled={disabled}
    >
      <SelectTrigger id={id} size={size} ref={ref} aria-label={label} data-testid={testId} onBlur={onBlur}>
        <SelectValue placeholder={emptyLabel ?? 'Seçin'} />
      </SelectTrigger>
      <SelectContent position="popper" align="start">
        {emptyLabel !== undefined && <SelectItem value={EMPTY}>{emptyLabel}</SelectItem>}
        {options.map((option) => (
          <SelectItem key={option.value} value={option.value} disabled={option.disabled}>
            {option.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
