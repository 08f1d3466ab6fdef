/*
 * Styles the Radix checkbox, radio group and switch. Radix keeps the state and writes it to
 * data-state, which the classes read, so no component here holds state of its own. In each one the
 * caller's props come after the defaults and can override them, while the class name is joined.
 */
import { CheckIcon, MinusIcon } from 'lucide-react';
import {
  Checkbox as CheckboxPrimitive,
  RadioGroup as RadioPrimitive,
  Switch as SwitchPrimitive,
} from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';

/**
 * Shared by the checkbox and the radio item; each adds its own corners and checked colours.
 */
const box =
  'size-4 shrink-0 border border-field-border bg-surface transition-colors aria-invalid:border-danger disabled:opacity-50';

/**
 * Radix mounts the indicator only while the box is checked or indeterminate, so the choice below
 * is just between dash and tick; the dash needs checked="indeterminate" from the caller.
 */
export function Checkbox({ className, ...props }: ComponentProps<typeof CheckboxPrimitive.Root>) {
  return (
    <CheckboxPrimitive.Root
      data-slot="checkbox"
      className={classes(
        box,
        'rounded-sm data-[state=checked]:border-accent data-[state=checked]:bg-accent data-[state=checked]:text-on-accent data-[state=indeterminate]:border-accent data-[state=indeterminate]:bg-accent data-[state=indeterminate]:text-on-accent',
        className,
      )}
      {...props}
    >
      <CheckboxPrimitive.Indicator data-slot="checkbox-indicator" className="grid place-content-center">
        {props.checked === 'indeterminate' ? (
          <MinusIcon className="size-3.5" strokeWidth={3} />
        ) : (
          <CheckIcon className="size-3.5" strokeWidth={3} />
        )}
      </CheckboxPrimitive.Indicator>
    </CheckboxPrimitive.Root>
  );
}

export function RadioGroup({ className, ...props }: ComponentProps<typeof RadioPrimitive.Root>) {
  return (
    <RadioPrimitive.Root data-slot="radio-group" className={classes('grid gap-2', className)} {...props} />
  );
}

/**
 * Works only inside a RadioGroup, whose root holds the chosen value that decides which item shows
 * its dot.
 */
export function RadioGroupItem({ className, ...props }: ComponentProps<typeof RadioPrimitive.Item>) {
  return (
    <RadioPrimitive.Item
      data-slot="radio-group-item"
      className={classes(box, 'rounded-full data-[state=checked]:border-accent', className)}
      {...props}
    >
      <RadioPrimitive.Indicator data-slot="radio-group-indicator" className="grid place-content-center">
        <span className="size-2 rounded-full bg-accent" />
      </RadioPrimitive.Indicator>
    </RadioPrimitive.Item>
  );
}

/**
 * The thumb's travel follows from the track's measures. On Tailwind's default scale the track is
 * 36px wide, less 2px of border and 4px of padding, which leaves 30px; a thumb of 14px can then
 * move 16px, which is translate-x-4. Change one of these and the others must follow.
 */
export function Switch({ className, ...props }: ComponentProps<typeof SwitchPrimitive.Root>) {
  return (
    <SwitchPrimitive.Root
      data-slot="switch"
      className={classes(
        'inline-flex h-5 w-9 shrink-0 items-center rounded-full border border-transparent bg-field-border px-0.5 transition-colors data-[state=checked]:bg-accent disabled:opacity-50',
        className,
      )}
      {...props}
    >
      <SwitchPrimitive.Thumb
        data-slot="switch-thumb"
        className="block size-3.5 rounded-full bg-surface shadow-raised transition-transform data-[state=checked]:translate-x-4"
      />
    </SwitchPrimitive.Root>
  );
}
