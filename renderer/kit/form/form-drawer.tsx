import { type FormEvent, type ReactNode, useState } from 'react';
import { Button } from '../primitives/button.tsx';
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '../primitives/sheet.tsx';
import { ConfirmDialog } from '../record/alert-dialog.tsx';

const MIN_WIDTH = 480;
const MAX_WIDTH = 640;

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  description?: ReactNode;
  /** The record's scope: "Ortak kayıt: tüm şirketler". */
  context?: string;
  /** The fields. */
  children: ReactNode;
  onSubmit(): unknown;
  submitLabel?: string;
  submitting: boolean;
  /** Something was typed that closing would lose. */
  dirty: boolean;
  submitDisabledReason?: string | null;
  width?: number;
  footerExtra?: ReactNode;
}

/** The drawer in which a record is written. It doesn't close over unsaved changes without asking. */
export function FormDrawer({
  open,
  onOpenChange,
  title,
  description,
  context,
  children,
  onSubmit,
  submitLabel = 'Kaydet',
  submitting,
  dirty,
  submitDisabledReason,
  width = 560,
  footerExtra,
}: Props) {
  const [discarding, setDiscarding] = useState(false);

  const requestOpenChange = (next: boolean) => {
    if (!next && dirty && !submitting) setDiscarding(true);
    else onOpenChange(next);
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // A drawer opened from a form stands within that form's events.
    event.stopPropagation();
    onSubmit();
  };

  return (
    <Sheet open={open} onOpenChange={requestOpenChange}>
      <SheetContent
        style={{ width: Math.min(Math.max(width, MIN_WIDTH), MAX_WIDTH) }}
        className="max-w-none gap-0"
        {...(description ? {} : { 'aria-describedby': undefined })}
      >
        <SheetHeader className="border-b">
          <SheetTitle>{title}</SheetTitle>
          {description && <SheetDescription>{description}</SheetDescription>}
          {context && <p className="mt-1 font-medium text-accent text-sm">{context}</p>}
        </SheetHeader>
        <form noValidate aria-busy={submitting} onSubmit={submit} className="flex min-h-0 flex-1 flex-col">
          <div className="grid min-h-0 flex-1 content-start gap-4 overflow-y-auto p-5">{children}</div>
          <footer className="flex items-center gap-3 border-t px-5 py-3">
            <div className="min-w-0 flex-1 text-muted text-xs">{submitDisabledReason || footerExtra}</div>
            <Button variant="outline" disabled={submitting} onClick={() => requestOpenChange(false)}>
              Vazgeç
            </Button>
            <Button type="submit" disabled={submitting || Boolean(submitDisabledReason)}>
              {submitting ? 'Kaydediliyor…' : submitLabel}
            </Button>
          </footer>
        </form>
        <ConfirmDialog
          open={discarding}
          onOpenChange={setDiscarding}
          title="Kaydedilmemiş değişiklikler var"
          description="Formda kaydedilmemiş değişiklikler var. Çekmece kapatılırsa bu değişiklikler kaybolur."
          confirmLabel="Değişiklikleri bırak"
          destructive
          onConfirm={() => onOpenChange(false)}
        />
      </SheetContent>
    </Sheet>
  );
}
