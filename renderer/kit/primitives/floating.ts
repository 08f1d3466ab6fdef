/**
 * What a dialog lays over the window. The window's messages stand above it (`toasts.css`), but below the dialog itself;
 * that of a second dialog covers them and the first.
 */
export const backdrop =
  'fixed inset-0 z-40 bg-overlay data-[state=closed]:animate-vanish data-[state=open]:animate-appear [[role$=dialog]~&]:z-50 [[data-radix-popper-content-wrapper]~&]:z-50';

/** The panel of everything that opens beside its trigger: it slides in from the side it opens on. */
export const floatingPanel =
  'z-50 rounded-md border bg-surface text-ink shadow-floating outline-none data-[state=closed]:animate-vanish data-[state=open]:animate-appear data-[side=bottom]:[--zv-from-y:-4px] data-[side=left]:[--zv-from-x:4px] data-[side=right]:[--zv-from-x:-4px] data-[side=top]:[--zv-from-y:4px]';

/** A line in a menu or a select list; the keyboard and the pointer share its highlight. */
export const listItem =
  'relative flex min-h-8 cursor-default items-center gap-2 rounded-sm px-2 py-1 outline-none select-none data-disabled:pointer-events-none data-highlighted:bg-hover data-disabled:text-muted [&_svg]:shrink-0 [&_svg:not([class*=size-])]:size-4';
