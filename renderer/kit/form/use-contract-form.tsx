import { type ReactNode, useState } from 'react';
import { useWrite, type Write } from '../../app/api/write.ts';
import { usePermission } from '../session/permission.ts';
import { RecordFormDrawer, type RecordFormField, type RecordFormValues } from './record-form-drawer.tsx';
import { defaultsOf, heldBeside, readForm, shownOf, type ValueField } from './record-values.ts';

/** Its key is the field of the operation's input: "amountMinor" for an amount, which is typed in lira. */
export interface ContractField
  extends RecordFormField,
    Pick<ValueField, 'absent' | 'initial' | 'signed' | 'unreadable'> {}

export interface ContractForm {
  contract: Write;
  title: string;
  /** Either the sentence or what makes it of the operation's answer. */
  saved: string | ((result: unknown) => string);
  fields: readonly ContractField[];
  /** The record that is corrected; it gives the fields their values, and the operation whatever has no field. */
  row?: { id: string; version: number } | null | undefined;
  /** What the program already holds of a new record; the user sees it in the fields before it is saved. */
  known?: object | undefined;
  /** Of a record that another session has changed meanwhile: the fields that `row` shows otherwise than it holds them. */
  changed?(current: Readonly<Record<string, unknown>>): object;
  /** What is sent beside the fields. */
  fixed?(values: RecordFormValues): object;
  /** Says a mistake in the screen's own words, before the operation's. */
  check?(values: RecordFormValues): Readonly<Record<string, string | false | null | undefined>>;
  /** Puts what was read into the form in which the operation takes it. */
  shape?(payload: Readonly<Record<string, unknown>>): object;
  description?: string;
  context?: string;
  notice?: string;
  submitLabel?: string;
  width?: number;
  /** Stands below the fields and follows what is typed. */
  preview?(values: RecordFormValues): ReactNode;
  /** Hears what the operation answered. */
  onSaved?(answer: unknown): void;
}

function Drawer({ form, open, onClose }: { form: ContractForm; open: boolean; onClose(): void }) {
  const { contract, fields, row, known, changed, fixed, shape, check, saved, onSaved, ...texts } = form;
  const write = useWrite(contract);
  const { reasonFor } = usePermission();
  const { permission, module } = contract;
  return (
    <RecordFormDrawer
      {...texts}
      disabledReason={permission === 'public' ? null : reasonFor(permission, module)}
      open={open}
      onOpenChange={onClose}
      initial={{ ...defaultsOf(fields, row ?? undefined), ...(known && shownOf(fields, known)) }}
      fields={fields}
      successMessage={saved}
      build={(values) => {
        const { errors, payload } = readForm(
          fields,
          values,
          contract.input,
          { ...heldBeside(fields, contract.input, row), ...fixed?.(values) },
          shape,
        );
        const own = Object.entries(check?.(values) ?? {}).flatMap(([key, message]) =>
          message ? [[key, message] as const] : [],
        );
        return { errors: { ...errors, ...Object.fromEntries(own) }, payload };
      }}
      mutate={async (payload) => {
        const answer = await write(payload);
        onSaved?.(answer);
        return answer;
      }}
      currentToValues={changed && ((current) => shownOf(fields, changed(current)))}
    />
  );
}

/** A screen's record forms: what is typed is held against the operation's own input before it is sent. */
export function useContractForm(): { open(form: ContractForm): void; drawer: ReactNode } {
  const [shown, setShown] = useState<{ form: ContractForm; open: boolean; opening: number } | null>(null);
  return {
    open: (form) => setShown((last) => ({ form, open: true, opening: (last?.opening ?? 0) + 1 })),
    drawer: shown && (
      <Drawer
        key={shown.opening}
        form={shown.form}
        open={shown.open}
        onClose={() => setShown({ ...shown, open: false })}
      />
    ),
  };
}
