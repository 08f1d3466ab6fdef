import type { ReactNode } from 'react';
import { HeadingContext } from '../page/screen-trail.ts';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '../primitives/dialog.tsx';
import { useFormOverScreen } from './open-forms.ts';

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  description?: ReactNode;
  children: ReactNode;
  /** Something was typed that closing would lose. What only chooses or searches loses nothing. */
  dirty: boolean;
  submitting?: boolean;
  /** In pixels. */
  width?: number;
  showCloseButton?: boolean;
}

export function WideDialog({
  open,
  onOpenChange,
  title,
  description,
  children,
  dirty,
  submitting,
  width = 880,
  showCloseButton,
}: Props) {
  const requestOpenChange = useFormOverScreen({ open, onOpenChange, dirty, submitting });
  return (
    <Dialog open={open} onOpenChange={requestOpenChange}>
      <DialogContent
        style={{ maxWidth: `min(${width}px, calc(100vw - 2rem))` }}
        className="max-h-[90vh]"
        showCloseButton={showCloseButton}
        {...(description ? {} : { 'aria-describedby': undefined })}
      >
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        <HeadingContext value={title}>{children}</HeadingContext>
      </DialogContent>
    </Dialog>
  );
}
