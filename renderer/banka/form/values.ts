import type { RecordFormField } from '#kit/form/record-form-drawer.tsx';
import type { LookupKind } from '../frame/lookups.ts';

/** Its key is the record's own field. A lookup is a choice among other records. */
export interface BankField extends Omit<RecordFormField, 'kind'> {
  kind: Exclude<RecordFormField['kind'], 'check'> | LookupKind | 'currency';
  /** The text with which a new record begins. */
  initial?: string | undefined;
}

export const NOTE_FIELD: BankField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };
export const CURRENCY_FIELD: BankField = {
  key: 'currency',
  label: 'Para birimi',
  kind: 'currency',
  required: true,
  initial: 'TRY',
};
export const BANK_FIELD: BankField = { key: 'bankId', label: 'Banka', kind: 'bank', required: true };
export const OPTIONAL_BANK_FIELD: BankField = { ...BANK_FIELD, required: false };
