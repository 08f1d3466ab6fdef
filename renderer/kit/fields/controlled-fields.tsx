/*
 * Form fields whose value belongs to the caller: each shows the value it is given and reports a
 * change through onChange, keeping no state of its own. Those with a visible label mostly leave
 * label, hint and error to FormField and are tied to it by a generated id. CellInput names itself
 * through aria-label instead and adds the habits of a spreadsheet: several pasted cells spread
 * over the fields, and Enter leads to the one below.
 */
import { useId } from 'react';
import { classes } from '../classes.ts';
import { FormField } from '../form/form-field.tsx';
import { type Option, OptionSelect } from '../form/option-select.tsx';
import { Checkbox } from '../primitives/choice.tsx';
import { figures } from '../primitives/field-box.ts';
import { Input, Label, Textarea } from '../primitives/input.tsx';
import { enterBelow, severalCells, typeCells } from './cell-paste.ts';

interface Row {
  label: string;
  /** Takes the place of the hint. */
  error?: string | null;
  hint?: string;
  required?: boolean;
  className?: string;
}

type SelectProps = Row & {
  value: string;
  onChange(value: string): void;
  options: readonly Option[];
  /** Offers "all" or "none" under this name. */
  emptyLabel?: string;
  error?: string | null;
  disabled?: boolean;
};

export function SelectField({ value, onChange, options, emptyLabel, disabled, ...row }: SelectProps) {
  const id = useId();
  return (
    <FormField {...row} htmlFor={id}>
      <OptionSelect
        id={id}
        label={row.label}
        value={value}
        onChange={onChange}
        options={options}
        emptyLabel={emptyLabel}
        disabled={disabled}
      />
    </FormField>
  );
}

export type TextProps = Row & {
  value: string;
  onChange(value: string): void;
  placeholder?: string;
  disabled?: boolean;
  type?: string;
  /**
   * Asks for a decimal keyboard and sets the look of figures; the text is still handed on as
   * typed, not converted.
   */
  numeric?: boolean;
  maxLength?: number;
  /** Id of the `datalist` with known texts. */
  list?: string;
};

/**
 * The props of the row are taken out by name and go to FormField; what remains, such as type, list
 * and maxLength, goes to the Input.
 */
export function TextField({
  label,
  hint,
  error,
  required,
  className,
  value,
  onChange,
  numeric,
  ...input
}: TextProps) {
  const id = useId();
  return (
    <FormField {...{ label, hint, error, required, className }} htmlFor={id}>
      <Input
        id={id}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        inputMode={numeric ? 'decimal' : undefined}
        className={numeric ? figures : undefined}
        {...input}
      />
    </FormField>
  );
}

interface CellProps {
  value: string;
  onChange(value: string): void;
  /** Read to screen readers; the column's heading names the cell for the others. */
  label: string;
  numeric?: boolean;
  /** For codes. */
  mono?: boolean;
  /** Marks the cell and shows over it. */
  error?: string;
  maxLength?: number;
  placeholder?: string;
  /** Takes several pasted cells, for a table that can grow or shows one page of its rows (`withPastedCells`). */
  onCells?: ((cells: string[][]) => void) | undefined;
}

/** A column of a table grows with the longest amount typed into it. */
const WHOLE_AMOUNT = '[td>&]:field-sizing-content [td>&]:w-auto [td>&]:min-w-full';

export function CellInput({ value, onChange, label, numeric, mono, error, onCells, ...input }: CellProps) {
  return (
    <Input
      aria-label={label}
      aria-invalid={error ? true : undefined}
      title={error}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      inputMode={numeric ? 'decimal' : undefined}
      className={classes('h-8 px-2 text-sm', mono && 'font-mono', numeric && [figures, WHOLE_AMOUNT])}
      onPaste={(event) => {
        const field = event.currentTarget;
        // onCells takes the paste if it is given; otherwise the cells are typed into the fields of
        // this table row and those below. severalCells steps in from two cells on, so a single one
        // is pasted by the browser, as is anything pasted outside a table row without onCells.
        if (onCells || field.closest('tr'))
          severalCells(onCells ?? ((cells) => typeCells(field, cells)))(event);
      }}
      onKeyDown={enterBelow}
      {...input}
    />
  );
}

export type AreaProps = Row & {
  value: string;
  onChange(value: string): void;
  /**
   * Height in lines of text; 3 when left out.
   */
  rows?: number;
  maxLength?: number;
  disabled?: boolean;
};

export function TextAreaField({ value, onChange, rows = 3, maxLength, disabled, ...row }: AreaProps) {
  const id = useId();
  return (
    <FormField {...row} htmlFor={id}>
      <Textarea
        id={id}
        rows={rows}
        maxLength={maxLength}
        disabled={disabled}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </FormField>
  );
}

interface CheckProps {
  label: string;
  checked: boolean;
  onChange(checked: boolean): void;
  /**
   * Stands under the box and is tied to it through aria-describedby.
   */
  hint?: string;
  disabled?: boolean;
  className?: string;
}

/**
 * The box stands inside its label, so no id has to join them. Just the state true is reported as
 * checked; anything else the checkbox may hand over becomes false.
 */
export function CheckField({ label, checked, onChange, hint, disabled, className }: CheckProps) {
  const hintId = useId();
  return (
    <div className={classes('grid content-start gap-1', className)}>
      <Label className="flex items-center gap-2 font-normal">
        <Checkbox
          checked={checked}
          disabled={disabled}
          aria-describedby={hint ? hintId : undefined}
          onCheckedChange={(state) => onChange(state === true)}
        />
        {label}
      </Label>
      {hint && (
        <p id={hintId} className="pl-6 text-muted text-xs">
          {hint}
        </p>
      )}
    </div>
  );
}
