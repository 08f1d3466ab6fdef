/*
 * Draws a radio group from a list of typed values and reports the chosen one to its owner. The
 * component is controlled: it stores nothing, and the marked item follows the value prop. The
 * radio primitive works with plain strings, so a choice is looked up in the list before it is
 * passed on.
 */
import { type ReactNode, useId } from 'react';
import { classes } from '#kit/classes.ts';
import { RadioGroup, RadioGroupItem } from '#kit/primitives/choice.tsx';
import { Label } from '#kit/primitives/input.tsx';

interface Choice<Value extends string> {
  /**
   * Must be unique within the list, as it serves as the React key, as part of the element id and
   * as the lookup key.
   */
  value: Value;
  label: ReactNode;
  description?: string;
  testId?: string;
}

interface Props<Value extends string> {
  label: string;
  choices: readonly Choice<Value>[];
  value: Value;
  disabled?: boolean;
  onChange(value: Value): void;
  className?: string;
}

/** Choices of which one holds; it is kept as soon as it is made. */
export function ChoiceList<Value extends string>({
  label,
  choices,
  value,
  disabled,
  onChange,
  className,
}: Props<Value>) {
  // Prefixes the element ids, so two lists on one page that both offer the same value still tie
  // each label to its own radio button.
  const id = useId();
  const choose = (chosen: string) => {
    // Finding the choice turns the string back into the Value type without a cast. A string that
    // matches no choice is dropped.
    const choice = choices.find((known) => known.value === chosen);
    if (choice) onChange(choice.value);
  };
  return (
    <RadioGroup
      aria-label={label}
      value={value}
      disabled={disabled}
      onValueChange={choose}
      className={classes('flex flex-wrap gap-x-5 gap-y-2', className)}
    >
      {choices.map((choice) => (
        <div key={choice.value} className="flex items-start gap-2">
          <RadioGroupItem
            id={`${id}-${choice.value}`}
            value={choice.value}
            data-testid={choice.testId}
            className="mt-0.5"
          />
          <Label htmlFor={`${id}-${choice.value}`} className="grid gap-0.5 font-normal">
            <span className="flex items-center gap-1.5">{choice.label}</span>
            {choice.description && <span className="text-muted text-sm">{choice.description}</span>}
          </Label>
        </div>
      ))}
    </RadioGroup>
  );
}
