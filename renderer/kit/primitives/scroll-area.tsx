/*
 * Replaces the native scrollbars of a box with styled Radix ones. The children go into the
 * viewport, the element that really scrolls, while className and the other props land on the root
 * around it.
 */
import { ScrollArea as ScrollPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';

/**
 * A height limit belongs in className: the viewport takes its size from the root. Only the
 * vertical bar is drawn here.
 */
export function ScrollArea({ className, children, ...props }: ComponentProps<typeof ScrollPrimitive.Root>) {
  return (
    <ScrollPrimitive.Root data-slot="scroll-area" className={classes('relative', className)} {...props}>
      <ScrollPrimitive.Viewport
        data-slot="scroll-area-viewport"
        className="size-full rounded-[inherit] focus-visible:-outline-offset-2"
      >
        {children}
      </ScrollPrimitive.Viewport>
      <ScrollBar />
      <ScrollPrimitive.Corner />
    </ScrollPrimitive.Root>
  );
}

/**
 * The orientation picks both the axis Radix scrolls and the side that gets the fixed thickness.
 */
export function ScrollBar({
  className,
  orientation = 'vertical',
  ...props
}: ComponentProps<typeof ScrollPrimitive.Scrollbar>) {
  return (
    <ScrollPrimitive.Scrollbar
      data-slot="scroll-area-scrollbar"
      orientation={orientation}
      className={classes(
        'flex touch-none select-none p-0.5',
        orientation === 'vertical' ? 'h-full w-2.5' : 'h-2.5 flex-col',
        className,
      )}
      {...props}
    >
      <ScrollPrimitive.Thumb
        data-slot="scroll-area-thumb"
        className="relative flex-1 rounded-full bg-field-border/60"
      />
    </ScrollPrimitive.Scrollbar>
  );
}
