/*
 * Provides the dialogs that ask for an answer: a general frame, and a ready-made question with a
 * cancel and a confirm button. The caller holds the open state; Radix reports each wish to close
 * through onOpenChange. Focus goes back to where it was before the opening.
 */
import { AlertDialog as AlertPrimitive } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { classes } from '../classes.ts';
import { Button } from '../primitives/button.tsx';
import { deafWhileClosing } from '../primitives/closing.ts';
import { backdrop } from '../primitives/floating.ts';
import { useReturnFocus } from '../primitives/return-focus.ts';

/**
 * This is a component of its own because useReturnFocus notes the focused element when it first
 * runs. Radix mounts what is inside the portal only while the dialog is open, so that happens at
 * each opening; called in AlertDialogContent, the hook would run as soon as the closed dialog is
 * drawn.
 */
function AlertBody(props: ComponentProps<typeof AlertPrimitive.Content>) {
  return <AlertPrimitive.Content onCloseAutoFocus={useReturnFocus()} {...deafWhileClosing} {...props} />;
}

type ContentProps = ComponentProps<typeof AlertPrimitive.Content> & { size?: 'default' | 'sm' };

/** The frame of every dialog that must be answered. */
export function AlertDialogContent({ className, size = 'default', ...props }: ContentProps) {
  return (
    <AlertPrimitive.Portal>
      <AlertPrimitive.Overlay className={backdrop} />
      <AlertBody
        data-slot="alert-dialog-content"
        data-size={size}
        className={classes(
          'fixed inset-0 z-50 m-auto grid h-fit max-h-[calc(100vh-2rem)] w-[calc(100vw-2rem)] gap-4 overflow-y-auto rounded-lg border bg-surface p-6 shadow-floating outline-none [--zv-from-y:4px] data-[state=closed]:animate-vanish data-[state=open]:animate-appear',
          size === 'sm' ? 'max-w-xs' : 'max-w-sm lg:max-w-lg',
          className,
        )}
        {...props}
      />
    </AlertPrimitive.Portal>
  );
}

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  description?: ReactNode;
  confirmLabel?: string;
  cancelLabel?: string;
  destructive?: boolean;
  /**
   * Runs on the confirming click, and the same click then closes the dialog through
   * onOpenChange(false). Nothing waits for work started here, so its failure has to be told
   * elsewhere.
   */
  onConfirm(): void;
}

export function ConfirmDialog({
  open,
  onOpenChange,
  title,
  description,
  confirmLabel = 'Onayla',
  cancelLabel = 'Vazgeç',
  destructive = false,
  onConfirm,
}: Props) {
  // Radix points aria-describedby at its description part. Without a description that id would
  // lead nowhere, so the attribute is explicitly unset.
  return (
    <AlertPrimitive.Root open={open} onOpenChange={onOpenChange}>
      <AlertDialogContent {...(description ? {} : { 'aria-describedby': undefined })}>
        <div className="grid gap-1.5">
          <AlertPrimitive.Title className="font-semibold text-lg">{title}</AlertPrimitive.Title>
          {description && (
            <AlertPrimitive.Description className="text-muted">{description}</AlertPrimitive.Description>
          )}
        </div>
        <div className="flex flex-wrap justify-end gap-2">
          <AlertPrimitive.Cancel asChild>
            <Button variant="outline">{cancelLabel}</Button>
          </AlertPrimitive.Cancel>
          <AlertPrimitive.Action asChild>
            <Button variant={destructive ? 'destructive' : 'default'} onClick={onConfirm}>
              {confirmLabel}
            </Button>
          </AlertPrimitive.Action>
        </div>
      </AlertDialogContent>
    </AlertPrimitive.Root>
  );
}
