/*
 * Covers the page with a dialog for as long as the parent renders it. LockScreen draws the frame
 * and holds off Escape and clicks outside, while UnlockForm keeps the password, the messages and
 * the busy state. A submit asks onUnlock, whose null means success and whose text is shown as a
 * refusal. The other way out is onSignOut, which takes a second press where entries would be lost.
 */
import { LockKeyholeIcon } from 'lucide-react';
import { Dialog } from 'radix-ui';
import { type FormEvent, useRef, useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { BrandMark } from '#kit/page/brand-mark.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { DialogBody } from '#kit/primitives/dialog.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useOnlyReachable } from './only-reachable.ts';

interface Props {
  displayName: string;
  username: string;
  logoDataUrl: string | null;
  brandName: string;
  /** He has typed something that ends with his session. */
  unsaved: boolean;
  /** Gives the reason of a refusal, nothing once the session is open again. */
  onUnlock(password: string): Promise<string | null>;
  onSignOut(): void;
}

/**
 * Cancels the dialog's own answer to Escape and to a click outside, which would be to ask for
 * closing.
 */
const stay = (event: Event) => event.preventDefault();

/** Covers the work area until its user types the password. */
export function LockScreen({ logoDataUrl, brandName, ...user }: Props) {
  const { displayName, username } = user;
  // The dialog is held open without a change handler, so nothing inside it can close it; it goes
  // only when the parent stops rendering it.
  return (
    <Dialog.Root open>
      <Dialog.Portal>
        <Dialog.Overlay className="fixed inset-0 z-[60] bg-page/70 backdrop-blur-xl" />
        <DialogBody
          onEscapeKeyDown={stay}
          onInteractOutside={stay}
          // A dialog that opens behind the lock would take the pointer away from it.
          style={{ pointerEvents: 'auto' }}
          className="fixed inset-x-0 top-[max(1.5rem,calc(50vh-15rem))] z-[60] mx-auto grid w-[26rem] max-w-[calc(100vw-2rem)] gap-5 rounded-lg border bg-surface p-6 shadow-floating outline-none"
        >
          <div className="flex items-center gap-3">
            <BrandMark logoDataUrl={logoDataUrl} size={32} />
            <p className="min-w-0 break-words font-semibold text-lg">{brandName || 'Zevra'}</p>
          </div>
          <div className="grid gap-1">
            <Dialog.Title className="flex items-center gap-2 font-semibold text-xl tracking-tight">
              <LockKeyholeIcon aria-hidden className="size-5 text-accent" />
              Oturum kilitlendi
            </Dialog.Title>
            <Dialog.Description className="text-muted">
              {displayName} ({username}) oturumu kilitlendi. Devam etmek için parolanızı girin.
            </Dialog.Description>
          </div>
          <UnlockForm {...user} />
        </DialogBody>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/**
 * Gets all the props but the two for the brand, which are of use only in the frame around it.
 */
function UnlockForm({ displayName, unsaved, onUnlock, onSignOut }: Omit<Props, 'logoDataUrl' | 'brandName'>) {
  const [password, setPassword] = useState('');
  const [message, setMessage] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  /** Whoever wants in next was told that entries would be lost. */
  const [warned, setWarned] = useState(false);
  const passwordRef = useRef<HTMLInputElement>(null);
  // Must be called inside the portal. The hook looks up which child of the body holds the field
  // when this form is mounted; called in LockScreen it could find the ref still empty, and then
  // the lock itself would be made inert along with the rest.
  useOnlyReachable(passwordRef);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (busy) return;
    // Not trimmed, unlike a username: blanks can be part of a password, so ' ' is sent.
    if (!password) return setMessage('Parolayı yazın.');
    setBusy(true);
    // A failed call becomes its message here and is then treated like a refusal. Nothing is thrown
    // past this line, so busy is always taken back.
    const refusal = await onUnlock(password).catch(errorMessage);
    setBusy(false);
    setMessage(refusal);
    // Only a refusal empties the field and puts the cursor back for the next try.
    if (refusal === null) return;
    setPassword('');
    passwordRef.current?.focus();
  };

  // With unsaved entries the first press of the lower button only sets warned, which shows the
  // notice and turns the button red; the second press signs out. Both flags are needed: once
  // nothing is unsaved any more the warning disappears, and a single press is enough.
  const leaving = unsaved && warned;
  return (
    <form noValidate aria-busy={busy} onSubmit={submit} className="grid gap-5">
      <FormField label="Parola" htmlFor="kilit-parola" error={message}>
        <Input
          id="kilit-parola"
          ref={passwordRef}
          type="password"
          autoComplete="off"
          autoFocus
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
      </FormField>
      <div className="grid gap-2">
        <Button type="submit" size="lg" disabled={busy}>
          {busy ? 'Doğrulanıyor…' : 'Kilidi aç'}
        </Button>
        {leaving && (
          <Notice tone="danger">
            {displayName} henüz kaydetmediği girişler bıraktı. Başka bir kullanıcı girerse kaybolurlar.
          </Notice>
        )}
        <Button
          variant={leaving ? 'destructive' : 'ghost'}
          onClick={() => (unsaved && !warned ? setWarned(true) : onSignOut())}
        >
          {leaving ? 'Girişleri bırak ve çıkış yap' : 'Farklı kullanıcıyla giriş yap'}
        </Button>
      </div>
    </form>
  );
}
