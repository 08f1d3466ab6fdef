/*
 * Dresses the parts of a Radix select for the kit: a trigger that looks like the other field
 * boxes, a floating list and its items. Select itself is the bare Radix root and holds the value
 * and open state, which the other parts reach through context, so they only work inside it.
 * SelectContent draws the scroll buttons around its viewport itself; callers give it just the
 * items, groups and labels. Each item passes its text through typedText, so that typing letters
 * finds Turkish entries.
 */
import { CheckIcon, ChevronDownIcon, ChevronUpIcon } from 'lucide-react';
import { Select as SelectPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';
import { fieldBox } from './field-box.ts';
import { useFieldNote } from './field-note.ts';
import { floatingPanel, listItem } from './floating.ts';
import { typedText } from './typed-text.ts';

export const Select = SelectPrimitive.Root;

export function SelectValue(props: ComponentProps<typeof SelectPrimitive.Value>) {
  return <SelectPrimitive.Value data-slot="select-value" {...props} />;
}

export function SelectGroup(props: ComponentProps<typeof SelectPrimitive.Group>) {
  return <SelectPrimitive.Group data-slot="select-group" {...props} />;
}

export function SelectLabel({ className, ...props }: ComponentProps<typeof SelectPrimitive.Label>) {
  return (
    <SelectPrimitive.Label
      data-slot="select-label"
      className={classes('px-2 py-1.5 font-medium text-muted text-xs', className)}
      {...props}
    />
  );
}

type TriggerProps = ComponentProps<typeof SelectPrimitive.Trigger> & { size?: 'default' | 'sm' };

export function SelectTrigger({ className, size = 'default', children, ...props }: TriggerProps) {
  // The note is looked up by the trigger's id. It is spread before the props, so an attribute that
  // the caller sets wins over it.
  const note = useFieldNote(props.id);
  return (
    <SelectPrimitive.Trigger
      data-slot="select-trigger"
      data-size={size}
      className={classes(
        fieldBox,
        'flex w-full cursor-default items-center justify-between gap-2 text-left data-placeholder:text-muted *:data-[slot=select-value]:truncate',
        size === 'sm' ? 'h-8 text-sm' : 'h-9',
        className,
      )}
      {...note}
      {...props}
    >
      {children}
      <SelectPrimitive.Icon asChild>
        <ChevronDownIcon className="size-4 shrink-0 text-muted" />
      </SelectPrimitive.Icon>
    </SelectPrimitive.Trigger>
  );
}

export function SelectContent({
  className,
  children,
  position = 'item-aligned',
  align = 'center',
  ...props
}: ComponentProps<typeof SelectPrimitive.Content>) {
  // The offset applies only to the popper position, where the list hangs at the trigger; an
  // item-aligned list lies over it. The trigger's width is likewise a variable that Radix sets for
  // popper alone, and there the list is at least as wide as its trigger, but never under 8rem.
  const popper = position === 'popper';
  return (
    <SelectPrimitive.Portal>
      <SelectPrimitive.Content
        data-slot="select-content"
        position={position}
        align={align}
        sideOffset={popper ? 4 : undefined}
        className={classes(
          floatingPanel,
          'relative max-h-(--radix-select-content-available-height) min-w-32 overflow-hidden',
          popper && 'min-w-[max(8rem,var(--radix-select-trigger-width))]',
          className,
        )}
        {...props}
      >
        <SelectScrollUpButton />
        <SelectPrimitive.Viewport className="p-1">{children}</SelectPrimitive.Viewport>
        <SelectScrollDownButton />
      </SelectPrimitive.Content>
    </SelectPrimitive.Portal>
  );
}

export function SelectItem({
  className,
  children,
  textValue,
  ...props
}: ComponentProps<typeof SelectPrimitive.Item>) {
  // An explicit textValue is lowered too, not just the text found in the children. When neither
  // yields any text, typedText gives undefined and Radix falls back to the rendered text. Whatever
  // stands in ItemText is also what the closed trigger shows for the chosen item, so the check
  // mark stays outside it; pr-8 keeps room for that mark.
  return (
    <SelectPrimitive.Item
      data-slot="select-item"
      textValue={typedText(children, textValue)}
      className={classes(listItem, 'pr-8', className)}
      {...props}
    >
      <SelectPrimitive.ItemText>{children}</SelectPrimitive.ItemText>
      <SelectPrimitive.ItemIndicator className="absolute right-2">
        <CheckIcon className="text-accent" />
      </SelectPrimitive.ItemIndicator>
    </SelectPrimitive.Item>
  );
}

const scrollButton = 'flex h-6 cursor-default items-center justify-center text-muted';

export function SelectScrollUpButton({
  className,
  ...props
}: ComponentProps<typeof SelectPrimitive.ScrollUpButton>) {
  // Radix renders this button only while there is something further up to scroll to.
  return (
    <SelectPrimitive.ScrollUpButton
      data-slot="select-scroll-up-button"
      className={classes(scrollButton, className)}
      {...props}
    >
      <ChevronUpIcon className="size-4" />
    </SelectPrimitive.ScrollUpButton>
  );
}

export function SelectScrollDownButton({
  className,
  ...props
}: ComponentProps<typeof SelectPrimitive.ScrollDownButton>) {
  return (
    <SelectPrimitive.ScrollDownButton
      data-slot="select-scroll-down-button"
      className={classes(scrollButton, className)}
      {...props}
    >
      <ChevronDownIcon className="size-4" />
    </SelectPrimitive.ScrollDownButton>
  );
}
