/*
 * A controlled form for one line of a trial balance. It keeps no state: each keystroke goes up as
 * a whole new LineInput through `onChange`, and the parent passes it back as `input`. NEW_LINE and
 * `inputOfLine` give the two starting points, an empty line and an existing one.
 */
import type { FormEvent, Ref } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { MoneyField } from '#kit/fields/typed-fields.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { DraftLine } from '#shared/contracts/belge/analiz-yukleme.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';

export interface LineInput {
  /** The line that is edited; none for a new one. */
  line: Pick<DraftLine, 'id' | 'version'> | null;
  accountCode: string;
  accountName: string;
  /**
   * Both sides are text as typed, not minor units, so a half-written amount can be held.
   */
  debit: string;
  credit: string;
}

/**
 * A shared constant that also serves as the reset value; edits spread it into a new object and
 * leave it unchanged.
 */
export const NEW_LINE: LineInput = { line: null, accountCode: '', accountName: '', debit: '', credit: '' };

/**
 * Zero becomes an empty field, so a line with only a debit opens with its credit side blank.
 */
const amountText = (minor: number) => (minor ? minorToMoneyText(minor) : '');

export const inputOfLine = (line: DraftLine): LineInput => ({
  line,
  accountCode: line.accountCode,
  accountName: line.accountName,
  debit: amountText(line.debitBalanceMinor),
  credit: amountText(line.creditBalanceMinor),
});

interface Props {
  ref: Ref<HTMLFormElement>;
  input: LineInput;
  onChange(input: LineInput): void;
  busy: boolean;
  onSave(): void;
}

/** Adds a line to the draft or corrects one. */
export function LineForm({ ref, input, onChange, busy, onSave }: Props) {
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    onSave();
  };
  // Returns the handler for one field: `set('debit')('5')` passes up the current input with
  // `debit` as '5'. `line` is carried along, so an edit stays tied to its line.
  const set = (field: 'accountCode' | 'accountName' | 'debit' | 'credit') => (value: string) =>
    onChange({ ...input, [field]: value });
  // Submitting needs an account code that is more than spaces; the name and both amounts may stay
  // empty. Cancelling appears just for an existing line and passes NEW_LINE up.
  return (
    <form
      ref={ref}
      aria-label={input.line ? 'Satırı düzelt' : 'Satır ekle'}
      onSubmit={submit}
      className="flex flex-wrap items-end gap-3"
    >
      <TextField
        className="w-28"
        label="Hesap kodu"
        value={input.accountCode}
        maxLength={40}
        onChange={set('accountCode')}
      />
      <TextField
        className="min-w-28 flex-1"
        label="Hesap adı"
        value={input.accountName}
        maxLength={160}
        onChange={set('accountName')}
      />
      <MoneyField className="w-40" label="Borç" value={input.debit} onChange={set('debit')} />
      <MoneyField className="w-40" label="Alacak" value={input.credit} onChange={set('credit')} />
      <div className="flex gap-2">
        <Button type="submit" variant="outline" disabled={busy || !input.accountCode.trim()}>
          {input.line ? 'Kaydet' : 'Ekle'}
        </Button>
        {input.line && (
          <Button variant="ghost" disabled={busy} onClick={() => onChange(NEW_LINE)}>
            Vazgeç
          </Button>
        )}
      </div>
    </form>
  );
}
