/*
 * Styles the Radix dropdown menu and its submenus. Radix holds the open state, the highlight and
 * the keyboard handling; the classes react to the data attributes it sets. Items, checkbox items,
 * radio items and submenu triggers pass their content through typedText, whose result Radix
 * matches when someone types letters to jump to an entry. The parts rely on Radix context and must
 * stay inside DropdownMenu.
 */
import { CheckIcon, ChevronRightIcon, CircleIcon } from 'lucide-react';
import { DropdownMenu as MenuPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';
import { deafWhileClosing } from './closing.ts';
import { floatingPanel, listItem } from './floating.ts';
import { typedText } from './typed-text.ts';

/**
 * Radix measures the room between the trigger and the window's edge and publishes it as this
 * variable; a longer menu scrolls instead of running out of the window.
 */
const panel = `${floatingPanel} max-h-(--radix-dropdown-menu-content-available-height) min-w-40 overflow-y-auto p-1`;
/**
 * Taken out of the flow, so text doesn't shift when the mark appears. It spans 8 to 24px from the
 * left on the default scale, and pl-8 starts the text at 32px.
 */
const indicator = 'absolute left-2 grid size-4 place-content-center';

export const DropdownMenu = MenuPrimitive.Root;
export const DropdownMenuSub = MenuPrimitive.Sub;
export const DropdownMenuRadioGroup = MenuPrimitive.RadioGroup;

export function DropdownMenuTrigger(props: ComponentProps<typeof MenuPrimitive.Trigger>) {
  return <MenuPrimitive.Trigger data-slot="dropdown-menu-trigger" {...props} />;
}

/**
 * The portal takes the menu out of its surroundings, so a container that scrolls or clips can't
 * cut it off. The closing guard keeps a second press from running an item again while the menu
 * fades.
 */
export function DropdownMenuContent({
  className,
  sideOffset = 4,
  ...props
}: ComponentProps<typeof MenuPrimitive.Content>) {
  return (
    <MenuPrimitive.Portal>
      <MenuPrimitive.Content
        data-slot="dropdown-menu-content"
        sideOffset={sideOffset}
        collisionPadding={8}
        className={classes(panel, className)}
        {...deafWhileClosing}
        {...props}
      />
    </MenuPrimitive.Portal>
  );
}

type ItemProps = ComponentProps<typeof MenuPrimitive.Item> & { variant?: 'default' | 'destructive' };

/**
 * textValue is taken out of the props, so the later spread can't overwrite the computed one;
 * children stay in the props and reach Radix through that spread.
 */
export function DropdownMenuItem({ className, variant = 'default', textValue, ...props }: ItemProps) {
  return (
    <MenuPrimitive.Item
      data-slot="dropdown-menu-item"
      data-variant={variant}
      textValue={typedText(props.children, textValue)}
      className={classes(
        listItem,
        variant === 'destructive' && 'text-danger data-highlighted:bg-danger-soft',
        className,
      )}
      {...props}
    />
  );
}

/**
 * Children are taken out here, unlike in the plain item, because the tick has to be placed before
 * them.
 */
export function DropdownMenuCheckboxItem({
  className,
  children,
  textValue,
  ...props
}: ComponentProps<typeof MenuPrimitive.CheckboxItem>) {
  return (
    <MenuPrimitive.CheckboxItem
      data-slot="dropdown-menu-checkbox-item"
      textValue={typedText(children, textValue)}
      className={classes(listItem, 'pl-8', className)}
      {...props}
    >
      <MenuPrimitive.ItemIndicator className={indicator}>
        <CheckIcon />
      </MenuPrimitive.ItemIndicator>
      {children}
    </MenuPrimitive.CheckboxItem>
  );
}

/**
 * Must stand in a DropdownMenuRadioGroup: the dot appears on the item whose value equals the
 * group's.
 */
export function DropdownMenuRadioItem({
  className,
  children,
  textValue,
  ...props
}: ComponentProps<typeof MenuPrimitive.RadioItem>) {
  return (
    <MenuPrimitive.RadioItem
      data-slot="dropdown-menu-radio-item"
      textValue={typedText(children, textValue)}
      className={classes(listItem, 'pl-8', className)}
      {...props}
    >
      <MenuPrimitive.ItemIndicator className={indicator}>
        <CircleIcon className="size-2 fill-current" />
      </MenuPrimitive.ItemIndicator>
      {children}
    </MenuPrimitive.RadioItem>
  );
}

export function DropdownMenuLabel({ className, ...props }: ComponentProps<typeof MenuPrimitive.Label>) {
  return (
    <MenuPrimitive.Label
      data-slot="dropdown-menu-label"
      className={classes('px-2 py-1.5 font-medium text-muted text-xs', className)}
      {...props}
    />
  );
}

/**
 * The negative margin cancels the panel's p-1, so the line reaches both edges.
 */
export function DropdownMenuSeparator({
  className,
  ...props
}: ComponentProps<typeof MenuPrimitive.Separator>) {
  return (
    <MenuPrimitive.Separator
      data-slot="dropdown-menu-separator"
      className={classes('-mx-1 my-1 h-px bg-border', className)}
      {...props}
    />
  );
}

type SubTriggerProps = ComponentProps<typeof MenuPrimitive.SubTrigger> & { inset?: boolean };

/**
 * Set inset where the trigger stands among checkbox or radio items: it gives the same left
 * padding, and the texts line up.
 */
export function DropdownMenuSubTrigger({
  className,
  inset = false,
  children,
  textValue,
  ...props
}: SubTriggerProps) {
  return (
    <MenuPrimitive.SubTrigger
      data-slot="dropdown-menu-sub-trigger"
      textValue={typedText(children, textValue)}
      data-inset={inset || undefined}
      className={classes(listItem, 'data-[state=open]:bg-hover', inset && 'pl-8', className)}
      {...props}
    >
      {children}
      <ChevronRightIcon className="ml-auto text-muted" />
    </MenuPrimitive.SubTrigger>
  );
}

/**
 * Needs a portal of its own: the parent panel scrolls its overflow and would clip a submenu
 * rendered inside it.
 */
export function DropdownMenuSubContent({
  className,
  ...props
}: ComponentProps<typeof MenuPrimitive.SubContent>) {
  return (
    <MenuPrimitive.Portal>
      <MenuPrimitive.SubContent
        data-slot="dropdown-menu-sub-content"
        collisionPadding={8}
        className={classes(panel, className)}
        {...props}
      />
    </MenuPrimitive.Portal>
  );
}
