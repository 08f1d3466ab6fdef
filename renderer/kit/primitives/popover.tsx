/*
 * Wraps the popover and tooltip parts of Radix with the kit's classes, a data-slot on most parts
 * and shared placement defaults. Roots and triggers only hand their props on, so open state and
 * dismissal stay with Radix. Both content parts render through a portal, outside the DOM parent of
 * their trigger, so that parent's overflow can't clip them. A Tooltip has to stand under a
 * TooltipProvider.
 */
import { Popover as PopoverPrimitive, Tooltip as TooltipPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';
import { floatingPanel } from './floating.ts';

export function Popover(props: ComponentProps<typeof PopoverPrimitive.Root>) {
  return <PopoverPrimitive.Root data-slot="popover" {...props} />;
}

export function PopoverTrigger(props: ComponentProps<typeof PopoverPrimitive.Trigger>) {
  return <PopoverPrimitive.Trigger data-slot="popover-trigger" {...props} />;
}

export function PopoverContent({
  className,
  align = 'center',
  sideOffset = 4,
  ...props
}: ComponentProps<typeof PopoverPrimitive.Content>) {
  // className is taken out and merged, since the spread at the end would otherwise replace the
  // panel's own classes. The same spread lets a caller override collisionPadding.
  return (
    <PopoverPrimitive.Portal>
      <PopoverPrimitive.Content
        data-slot="popover-content"
        align={align}
        sideOffset={sideOffset}
        collisionPadding={8}
        className={classes(floatingPanel, 'w-72 max-w-[calc(100vw-1rem)] p-4', className)}
        {...props}
      />
    </PopoverPrimitive.Portal>
  );
}

export const TooltipProvider = TooltipPrimitive.Provider;
export const Tooltip = TooltipPrimitive.Root;

export function TooltipTrigger(props: ComponentProps<typeof TooltipPrimitive.Trigger>) {
  return <TooltipPrimitive.Trigger data-slot="tooltip-trigger" {...props} />;
}

export function TooltipContent({
  className,
  sideOffset = 4,
  ...props
}: ComponentProps<typeof TooltipPrimitive.Content>) {
  return (
    <TooltipPrimitive.Portal>
      <TooltipPrimitive.Content
        data-slot="tooltip-content"
        sideOffset={sideOffset}
        collisionPadding={8}
        className={classes(
          'z-50 max-w-80 animate-appear text-balance rounded-md bg-ink px-2.5 py-1.5 text-page text-sm shadow-floating',
          className,
        )}
        {...props}
      />
    </TooltipPrimitive.Portal>
  );
}
