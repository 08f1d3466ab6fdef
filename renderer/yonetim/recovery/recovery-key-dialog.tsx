/*
 * Creates a recovery key and shows it once. The dialog holds the new key in its state: while that
 * is null it shows the creation form, and as soon as the mutation succeeds the key view takes its
 * place. From then on the ordinary ways of closing are blocked, and the user leaves through the
 * button that confirms the key is stored. The view offers copying and printing, and it mounts the
 * print sheet beside itself.
 */
import { CopyIcon, PrinterIcon } from 'lucide-react';
import { type FormEvent, useRef, useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { RECOVERY_QUERIES } from '#renderer/giris/recovery-signals.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { Note } from './note.tsx';
import { PrintSheet } from './print-sheet.tsx';

/** Why the dialog opened: the first run, a key that is used up, or the user's own wish. */
export type KeyDialogMode = 'kurulum' | 'yenile' | 'profil';

/**
 * These texts hold only until a key exists; after that the dialog uses one title and description
 * for all modes. The mode changes nothing but this wording.
 */
const TEXTS: Readonly<Record<KeyDialogMode, { title: string; description: string }>> = {
  kurulum: {
    title: 'Kurtarma anahtarı oluşturun',
    description:
      'Parolanızı unutursanız verilerinize yalnız bu anahtarla, internet olmadan dönebilirsiniz. Şimdi oluşturup saklamanız önerilir.',
  },
  yenile: {
    title: 'Yeni kurtarma anahtarı oluşturun',
    description:
      'Önceki anahtarınız artık geçerli değil. Parolanızı unutursanız hesabınıza dönebilmek için yenisini oluşturun.',
  },
  profil: {
    title: 'Kurtarma anahtarı',
    description:
      'Parolanızı unutursanız bu anahtarla internet olmadan yeni parola belirlersiniz. Yeni anahtar öncekini geçersiz kılar.',
  },
};

/**
 * Taken from the operation's contract, so the view follows the server's answer without a second
 * definition.
 */
type NewKey = OperationOutput<'users.generateRecoveryKey'>;

interface Props {
  open: boolean;
  mode: KeyDialogMode;
  username: string;
  /**
   * 'sonra' means the user left without a key, and the caller then postpones its reminder for that
   * user. No argument means the key was put away.
   */
  onClose(result?: 'sonra'): void;
}

export function KurtarmaAnahtariDialog({ open, mode, username, onClose }: Props) {
  // The key lives nowhere else in this component tree. The parent must keep the dialog mounted
  // while it is on show, and must unmount it on closing, or the next opening would start with the
  // old key.
  const [created, setCreated] = useState<NewKey | null>(null);
  const { title, description } = TEXTS[mode];
  return (
    // A key that is shown must be put away by its own button: it never shows again.
    <Dialog open={open} onOpenChange={(next) => !next && !created && onClose('sonra')}>
      <DialogContent showCloseButton={!created}>
        <DialogHeader>
          <DialogTitle>{created ? 'Kurtarma anahtarınız' : title}</DialogTitle>
          <DialogDescription>
            {created ? 'Anahtarı yazdırın ya da güvenli bir yere kopyalayın.' : description}
          </DialogDescription>
        </DialogHeader>
        {created ? (
          <KeyView created={created} username={username} onStored={() => onClose()} />
        ) : (
          <CreateForm onCreated={setCreated} onLater={() => onClose('sonra')} />
        )}
      </DialogContent>
    </Dialog>
  );
}

/**
 * Starts with no password field. If the server wants a password, the first attempt fails, the
 * field appears with its message, and the user submits the same form again.
 */
function CreateForm({ onCreated, onLater }: { onCreated(key: NewKey): void; onLater(): void }) {
  const [password, setPassword] = useState('');
  /** Set once the main process asks who is there: right after a sign-in it doesn't. */
  const [passwordError, setPasswordError] = useState<string | null>(null);
  const generate = useApiMutation('users.generateRecoveryKey', {
    invalidate: RECOVERY_QUERIES,
    onSuccess: onCreated,
    onError(error) {
      // An issue on the path 'password' opens the field or renews its message. Any other failure
      // becomes a toast and leaves the form as it is.
      const issue = fieldIssuesOf(error).find(({ path }) => path === 'password');
      if (issue) setPasswordError(issue.message);
      else notifyError(error);
    },
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // On the first attempt the state is '' and undefined is sent, which lets the server decide
    // whether it needs a password at all.
    generate.mutate({ password: password || undefined });
  };
  return (
    <form noValidate aria-busy={generate.isPending} onSubmit={submit} className="grid gap-4">
      {passwordError !== null && (
        <FormField label="Parolanız" htmlFor="anahtar-parola" required error={passwordError}>
          <Input
            id="anahtar-parola"
            type="password"
            autoComplete="off"
            autoFocus
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </FormField>
      )}
      <DialogFooter>
        <Button variant="outline" onClick={onLater}>
          Daha sonra
        </Button>
        <Button type="submit" disabled={generate.isPending}>
          Anahtar oluştur
        </Button>
      </DialogFooter>
    </form>
  );
}

interface KeyViewProps {
  created: NewKey;
  username: string;
  onStored(): void;
}

/**
 * The input is read-only rather than disabled, so it can still take the focus and hold the
 * selection that copying depends on.
 */
function KeyView({ created: { recoveryKey, createdAt }, username, onStored }: KeyViewProps) {
  const field = useRef<HTMLInputElement>(null);
  const copy = () => {
    // The copy command takes whatever is selected in the document. Clicking the button moved the
    // focus away, so the key has to be focused and selected again first.
    field.current?.focus();
    field.current?.select();
    // If copying fails the selection stays in place, and that is why the message can tell the user
    // to press Ctrl+C.
    if (copySelection()) notifySuccess('Kurtarma anahtarı panoya kopyalandı.');
    else
      notifyError(
        new ZvError('IC_HATA', 'Anahtar panoya kopyalanamadı. Anahtar seçili; Ctrl+C ile kopyalayın.'),
      );
  };
  return (
    <div className="grid gap-4">
      <Input
        ref={field}
        readOnly
        autoFocus
        aria-label="Kurtarma anahtarı"
        value={recoveryKey}
        className="h-12 text-center font-mono text-lg tracking-wider"
        onFocus={(event) => event.target.select()}
      />
      <div className="flex flex-wrap gap-2">
        <Button variant="outline" onClick={copy}>
          <CopyIcon />
          Kopyala
        </Button>
        <Button variant="outline" onClick={() => window.print()}>
          <PrinterIcon />
          Yazdır
        </Button>
      </div>
      <Note tone="warning">
        Anahtar yalnız şimdi gösterilir ve bir kez kullanılır. Bilen herkes parolanızı değiştirebilir;
        kimseyle paylaşmayın.
      </Note>
      <DialogFooter>
        <Button onClick={onStored}>Anahtarı sakladım</Button>
      </DialogFooter>
      <PrintSheet recoveryKey={recoveryKey} username={username} createdAt={createdAt} />
    </div>
  );
}

/**
 * Copies the current selection, so the caller must select first. A refusal can come as a false
 * result or as an exception; both end as false and the caller needs no handling of its own.
 */
function copySelection(): boolean {
  try {
    return document.execCommand('copy');
  } catch {
    return false;
  }
}
