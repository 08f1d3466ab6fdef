/*
 * Wraps the Radix dialog with the app's look and its rules for focus and closing. DialogBody
 * carries the behaviour: where the focus goes on opening and closing, which clicks outside count,
 * and that presses are swallowed during the fade. DialogContent adds the portal, the backdrop and
 * the centred box around it. The open state stays in the Radix root, so the parts must be rendered
 * inside Dialog.
 */
import { XIcon } from 'lucide-react';
import { Dialog as DialogPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';
import { Button } from './button.tsx';
import { deafWhileClosing } from './closing.ts';
import { backdrop } from './floating.ts';
import { useReturnFocus } from './return-focus.ts';

export const Dialog = DialogPrimitive.Root;

export function DialogTrigger(props: ComponentProps<typeof DialogPrimitive.Trigger>) {
  return <DialogPrimitive.Trigger data-slot="dialog-trigger" {...props} />;
}

export function DialogClose(props: ComponentProps<typeof DialogPrimitive.Close>) {
  return <DialogPrimitive.Close data-slot="dialog-close" {...props} />;
}

/** The cross in the corner of dialogs and sheets. */
export function CloseCorner() {
  // With asChild, Radix puts its closing handler on the Button itself, so there is no button
  // within a button. The cross is positioned absolutely and needs a positioned box around it, as
  // the fixed one of DialogContent.
  return (
    <DialogPrimitive.Close asChild>
      <Button variant="ghost" size="icon-sm" className="absolute top-3 right-3 text-muted">
        <XIcon />
        <span className="sr-only">Kapat</span>
      </Button>
    </DialogPrimitive.Close>
  );
}

/** The messages of the window stand beside its dialogs; to close one leaves the dialog open. */
function keepOpenForToasts(event: CustomEvent<{ originalEvent: Event }>) {
  // Radix wraps the pointer or focus event that happened outside; only the original one tells
  // which element was hit.
  const { target } = event.detail.originalEvent;
  // Preventing the event is what tells Radix not to close.
  if (target instanceof Element && target.closest('[data-sonner-toaster]')) event.preventDefault();
}

/**
 * Leaves out inputs that take no typed text, since focus there would gain nothing.
 */
const TYPED_IN =
  'input:not(:disabled, [type="checkbox"], [type="radio"], [type="hidden"]), textarea:not(:disabled)';
/**
 * Radix sets data-placeholder on a select's trigger while nothing is chosen, so this matches only
 * those that already hold a value.
 */
const CHOSEN = '[role="combobox"]:not([data-placeholder])';

/** Whoever begins to type at once would change a choice that the form came with, so a text field has the focus first. */
function skipChosen(event: Event) {
  const body = event.currentTarget;
  if (!(body instanceof HTMLElement)) return;
  const field = body.querySelector<HTMLElement>(TYPED_IN);
  // Steps in only if the first enabled control, in document order, is a select with a value. In a
  // form with a filled select followed by an amount, the amount gets the focus; if the select is
  // still empty, or a text field comes first, Radix focuses as usual.
  if (!field || !body.querySelector(`${TYPED_IN}, button:not(:disabled)`)?.matches(CHOSEN)) return;
  // Without this Radix would move the focus on to its own first candidate.
  event.preventDefault();
  field.focus();
}

/** The body of every dialog and sheet. */
export function DialogBody(props: ComponentProps<typeof DialogPrimitive.Content>) {
  // The props come last, so a caller that passes one of these handlers replaces the default and
  // doesn't add to it.
  return (
    <DialogPrimitive.Content
      onOpenAutoFocus={skipChosen}
      onCloseAutoFocus={useReturnFocus()}
      onInteractOutside={keepOpenForToasts}
      {...deafWhileClosing}
      {...props}
    />
  );
}

type ContentProps = ComponentProps<typeof DialogPrimitive.Content> & { showCloseButton?: boolean };

/**
 * The cross follows the children in the document, so the search for a first field meets the form's
 * controls before it.
 */
export function DialogContent({ className, children, showCloseButton = true, ...props }: ContentProps) {
  return (
    <DialogPrimitive.Portal>
      <DialogPrimitive.Overlay data-slot="dialog-overlay" className={backdrop} />
      <DialogBody
        data-slot="dialog-content"
        className={classes(
          'fixed inset-0 z-50 m-auto grid h-fit max-h-[calc(100vh-2rem)] w-full max-w-[min(32rem,calc(100vw-2rem))] gap-4 scroll-pb-18 overflow-y-auto rounded-lg border bg-surface p-6 shadow-floating outline-none data-[state=closed]:animate-vanish data-[state=open]:animate-appear [--sticky-edge:-1.5rem] [--zv-from-y:4px]',
          className,
        )}
        {...props}
      >
        {children}
        {showCloseButton && <CloseCorner />}
      </DialogBody>
    </DialogPrimitive.Portal>
  );
}

/**
 * The right padding keeps a long title clear of the cross, which on the default scale covers 12 to
 * 44px from the edge, while the text ends at 24 + 32 = 56px.
 */
export function DialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="dialog-header" className={classes('grid gap-1 pr-8', className)} {...props} />;
}

export function DialogTitle({ className, ...props }: ComponentProps<typeof DialogPrimitive.Title>) {
  return (
    <DialogPrimitive.Title
      data-slot="dialog-title"
      className={classes('font-semibold text-lg', className)}
      {...props}
    />
  );
}

export function DialogDescription({
  className,
  ...props
}: ComponentProps<typeof DialogPrimitive.Description>) {
  return (
    <DialogPrimitive.Description
      data-slot="dialog-description"
      className={classes('text-muted', className)}
      {...props}
    />
  );
}

export function DialogFooter({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="dialog-footer"
      className={classes('flex flex-wrap justify-end gap-2', className)}
      {...props}
    />
  );
}
