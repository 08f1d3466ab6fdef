/*
 * Asks for a written reason, and on request for a typed phrase, before an action runs.
 * ReasonDialog owns the frame and the busy flag, ReasonForm the inputs and their checks. On submit
 * the form hands the trimmed reason to onConfirm and waits; meanwhile the dialog can't be closed.
 * A failure is shown as a message and leaves the input in place for another try. After a success
 * the caller has to close the dialog, as nothing here does.
 */
import { type FormEvent, type ReactNode, useState } from 'react';
import { FormField } from '../form/form-field.tsx';
import { notifyError } from '../messages/toasts.ts';
import { Button } from '../primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../primitives/dialog.tsx';
import { Input, Textarea } from '../primitives/input.tsx';

const REASON_MAX_LENGTH = 500;
/**
 * A confirmPhrase has to fit into this length, or the field could never hold it.
 */
const PHRASE_MAX_LENGTH = 20;

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  description?: ReactNode;
  confirmLabel?: string;
  destructive?: boolean;
  minLength?: number;
  /** What the user must type to go on with something that can't be undone. */
  confirmPhrase?: string;
  /** Stands between the heading and the reason. */
  children?: ReactNode;
  /** The dialog stays open and tells a failure that this leaves to it. */
  onConfirm(reason: string): Promise<unknown>;
}

/** Asks for the reason that the audit trail keeps. */
export function ReasonDialog({ open, onOpenChange, title, description, ...body }: Props) {
  // Held here and not in the form, because the frame needs it too: while busy, Escape, a press
  // outside and the close button must not end the dialog.
  const [busy, setBusy] = useState(false);
  return (
    <Dialog open={open} onOpenChange={(next) => !busy && onOpenChange(next)}>
      <DialogContent showCloseButton={!busy} {...(description ? {} : { 'aria-describedby': undefined })}>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        {/* Drawn anew at each opening, so it starts empty. */}
        <ReasonForm busy={busy} setBusy={setBusy} onCancel={() => onOpenChange(false)} {...body} />
      </DialogContent>
    </Dialog>
  );
}

type FormProps = Omit<Props, 'open' | 'onOpenChange' | 'title' | 'description'> & {
  busy: boolean;
  setBusy(busy: boolean): void;
  onCancel(): void;
};

function ReasonForm({
  busy,
  setBusy,
  onCancel,
  confirmLabel = 'Onayla',
  destructive = false,
  minLength = 5,
  confirmPhrase,
  children,
  onConfirm,
}: FormProps) {
  const [reason, setReason] = useState('');
  const [phrase, setPhrase] = useState('');
  const [touched, setTouched] = useState(false);

  // Counts without outer spaces: "  abc  " has 3 characters, too few for the default of 5.
  const reasonError =
    reason.trim().length < minLength ? `Gerekçe en az ${minLength} karakter olmalıdır.` : null;
  // Upper and lower case must match exactly; only spaces around the typed phrase are forgiven.
  const phraseError =
    confirmPhrase && phrase.trim() !== confirmPhrase
      ? `Onaylamak için büyük harflerle ${confirmPhrase} yazın.`
      : null;

  // The menu that opened the dialog may take the focus once more: nothing typed is no mistake yet.
  const leave = () => setTouched((was) => was || reason !== '' || phrase !== '');

  const confirm = async (event: FormEvent) => {
    event.preventDefault();
    // React passes events up the component tree even out of a portal, so without this a form
    // around the dialog would be submitted as well.
    event.stopPropagation();
    // Both errors are computed at each drawing but stay hidden until this is set; a submit of an
    // untouched form must show them.
    setTouched(true);
    if (busy || reasonError || phraseError) return;
    setBusy(true);
    try {
      await onConfirm(reason.trim());
    } catch (error) {
      notifyError(error);
    } finally {
      // The flag outlives the form, so leaving it set after a failure or a success would lock the
      // next opening too.
      setBusy(false);
    }
  };

  // noValidate turns off the browser's own checks, which would otherwise stop the submit before
  // confirm could show the messages above.
  return (
    <form noValidate aria-busy={busy} onSubmit={confirm} className="grid gap-4">
      {children}
      <FormField
        label="Gerekçe"
        htmlFor="gerekce"
        required
        error={touched ? reasonError : null}
        hint="Gerekçe denetim izine kaydedilir."
      >
        <Textarea
          id="gerekce"
          rows={3}
          maxLength={REASON_MAX_LENGTH}
          autoFocus
          value={reason}
          onChange={(event) => setReason(event.target.value)}
          onBlur={leave}
        />
      </FormField>
      {confirmPhrase && (
        <FormField
          label={`Onay metni (${confirmPhrase})`}
          htmlFor="onay-metni"
          required
          error={touched ? phraseError : null}
          hint={`İşlem geri alınamaz. Devam etmek için ${confirmPhrase} yazın.`}
        >
          <Input
            id="onay-metni"
            maxLength={PHRASE_MAX_LENGTH}
            autoComplete="off"
            value={phrase}
            onChange={(event) => setPhrase(event.target.value)}
            onBlur={leave}
          />
        </FormField>
      )}
      <DialogFooter>
        <Button variant="outline" disabled={busy} onClick={onCancel}>
          Vazgeç
        </Button>
        <Button type="submit" variant={destructive ? 'destructive' : 'default'} disabled={busy}>
          {busy ? 'İşleniyor…' : confirmLabel}
        </Button>
      </DialogFooter>
    </form>
  );
}
