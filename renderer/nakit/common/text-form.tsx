/*
 * Wraps the kit's record form so that its builder works with plain texts under known keys instead
 * of loosely typed form values. The values are turned into texts, laid over the initial ones and
 * passed on with an empty error map. The shared currency and note fields are defined here too.
 */
import type { ComponentProps } from 'react';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import { minorToMoneyText } from '#shared/text/money-input.ts';

/** What `useOpened` hands to a drawer. */
export interface DrawerFrame {
  open: boolean;
  onOpenChange(open: boolean): void;
}

type Props<Key extends string, Payload> = Omit<
  ComponentProps<typeof RecordFormDrawer<Payload>>,
  'initial' | 'fields' | 'build'
> & {
  initial: Readonly<Record<Key, string>>;
  /**
   * NoInfer lets the keys come from the initial values alone, so a misspelt field key is a type
   * error.
   */
  fields: readonly (RecordFormField & { key: NoInfer<Key> })[];
  /** Leaves what it can't read in `errors`. */
  build(values: Readonly<Record<Key, string>>, errors: FieldErrorMap): Payload;
};

/** A record form whose fields all hold texts. */
export function TextForm<Key extends string, Payload>({ build, ...drawer }: Props<Key, Payload>) {
  // A null or undefined value becomes an empty text, and a key the form doesn't deliver keeps its
  // initial text. The builder fills the same error object that is returned beside the payload.
  const read = (values: RecordFormValues) => {
    const errors: FieldErrorMap = {};
    const texts = Object.fromEntries(
      Object.entries(values).map(([key, value]) => [key, String(value ?? '')]),
    );
    return { errors, payload: build({ ...drawer.initial, ...texts }, errors) };
  };
  return <RecordFormDrawer {...drawer} build={read} />;
}

/**
 * Tests the type, not truthiness, so 0 gives an amount text and not an empty field.
 */
export const moneyText = (minor: number | null | undefined): string =>
  typeof minor === 'number' ? minorToMoneyText(minor) : '';

export const CURRENCY_FIELD = {
  key: 'currency',
  label: 'Para birimi',
  kind: 'select',
  required: true,
  options: NAMED_CURRENCIES,
} as const;
export const NOTE_FIELD = { key: 'note', label: 'Not', kind: 'textarea', wide: true } as const;
