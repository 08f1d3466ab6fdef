/*
 * Builds a panel that slides in from one edge of the window, on top of the Radix dialog.
 * SheetContent puts the overlay and the panel into a portal and takes its body from the kit's own
 * dialog, so sheets and dialogs share that behaviour. The side chooses the edge, the size and the
 * direction of the movement.
 */
import { Dialog as SheetPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';
import { CloseCorner, DialogBody } from './dialog.tsx';
import { backdrop } from './floating.ts';

export const Sheet = SheetPrimitive.Root;

export function SheetOverlay({ className, ...props }: ComponentProps<typeof SheetPrimitive.Overlay>) {
  return (
    <SheetPrimitive.Overlay data-slot="sheet-overlay" className={classes(backdrop, className)} {...props} />
  );
}

/**
 * Each offset points out past the panel's own edge: 100% along x for the right, -100% for the
 * left, and the same along y for bottom and top. A new side needs both its placement and such an
 * offset.
 */
const SIDES = {
  right: 'inset-y-0 right-0 h-full w-3/4 max-w-md border-l [--zv-from-x:100%]',
  left: 'inset-y-0 left-0 h-full w-3/4 max-w-md border-r [--zv-from-x:-100%]',
  top: 'inset-x-0 top-0 border-b [--zv-from-y:-100%]',
  bottom: 'inset-x-0 bottom-0 border-t [--zv-from-y:100%]',
};

type ContentProps = ComponentProps<typeof SheetPrimitive.Content> & {
  side?: keyof typeof SIDES;
  showCloseButton?: boolean;
};

export function SheetContent({
  className,
  children,
  side = 'right',
  showCloseButton = true,
  ...props
}: ContentProps) {
  // The overlay comes before the panel: where both have the same z-index, the later one lies on
  // top.
  return (
    <SheetPrimitive.Portal>
      <SheetOverlay />
      <DialogBody
        data-slot="sheet-content"
        data-side={side}
        className={classes(
          'fixed z-50 flex flex-col gap-4 bg-surface shadow-floating outline-none data-[state=closed]:animate-sheet-out data-[state=open]:animate-sheet-in',
          SIDES[side],
          className,
        )}
        {...props}
      >
        {children}
        {showCloseButton && <CloseCorner />}
      </DialogBody>
    </SheetPrimitive.Portal>
  );
}

/**
 * The wide right padding keeps a long title from running under the close button.
 */
export function SheetHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="sheet-header" className={classes('grid gap-1 p-5 pr-12', className)} {...props} />;
}

/**
 * Radix names the dialog by this title for screen readers, so a sheet needs one.
 */
export function SheetTitle({ className, ...props }: ComponentProps<typeof SheetPrimitive.Title>) {
  return (
    <SheetPrimitive.Title
      data-slot="sheet-title"
      className={classes('font-semibold text-lg', className)}
      {...props}
    />
  );
}

export function SheetDescription({ className, ...props }: ComponentProps<typeof SheetPrimitive.Description>) {
  return (
    <SheetPrimitive.Description
      data-slot="sheet-description"
      className={classes('text-muted', className)}
      {...props}
    />
  );
}
