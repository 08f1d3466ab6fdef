/*
 * Draws the one control that a field's kind asks for and hands back what the user enters as text.
 * A choice or a boolean becomes a select list, any other kind an input with an optional unit
 * behind it. The value comes in and goes out as a string; it is neither parsed nor checked here,
 * so the caller owns both the state and the errors.
 */
import { type Option, OptionSelect } from '../../form/option-select.tsx';
import { figures } from '../../primitives/field-box.ts';
import { Input } from '../../primitives/input.tsx';
import type { WizardFieldDefinition } from '../engine/definition.ts';

/**
 * A boolean answer is held as the text 'evet' or 'hayir', so code that reads the value must
 * compare strings.
 */
const YES_OR_NO: readonly Option[] = [
  { value: 'evet', label: 'Evet' },
  { value: 'hayir', label: 'Hayır' },
];
const PLACEHOLDERS: Readonly<Partial<Record<WizardFieldDefinition['kind'], string>>> = {
  money: '0,00',
  percent: '0',
};

interface Props {
  field: WizardFieldDefinition;
  id: string;
  value: string;
  disabled?: boolean;
  /** Receives the text as typed. */
  onChange(text: string): void;
}

/** The control that fits the kind of a field. */
export function FieldInput({ field, id, value, disabled, onChange }: Props) {
  // Without choices the select still gets an array, an empty one.
  const { kind, label, choices = [], unit } = field;
  if (kind === 'choice' || kind === 'boolean')
    return (
      <OptionSelect
        id={id}
        label={label}
        value={value}
        onChange={onChange}
        options={kind === 'choice' ? choices : YES_OR_NO}
        emptyLabel={field.required || field.requiredWhen ? undefined : 'Seçilmedi'}
        disabled={disabled}
      />
    );
  // Sets the keypad, and below the figure style, but the input stays of type text: '12,5' arrives
  // as typed.
  const numeric = kind === 'money' || kind === 'percent' || kind === 'integer';
  // A percent field shows '%' even when its definition names another unit.
  const behind = kind === 'percent' ? '%' : unit;
  return (
    <div className="flex min-w-0 flex-1 items-center gap-2">
      <Input
        id={id}
        type={kind === 'date' ? 'date' : 'text'}
        inputMode={numeric ? 'decimal' : undefined}
        placeholder={PLACEHOLDERS[kind]}
        className={numeric ? figures : undefined}
        value={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.value)}
      />
      {behind && (
        <span aria-hidden className="shrink-0 text-muted text-sm">
          {behind}
        </span>
      )}
    </div>
  );
}
