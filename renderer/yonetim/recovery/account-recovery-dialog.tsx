/*
 * Shows signed-in users the state of their recovery key and lets them save or clear the address
 * for reset codes. One status query feeds both parts: the key row, which hands the wish for a new
 * key to the parent, and the address form, which saves through its own mutation. A save
 * invalidates the recovery queries, so the status shown here and elsewhere is read again. The
 * message for a saved or removed address is exported, because the administrator's drawer reports
 * the same two outcomes.
 */
import { KeyRoundIcon } from 'lucide-react';
import { useForm } from 'react-hook-form';
import { errorOf, fieldId, TextInputField } from '#kit/form/bound-fields.tsx';
import { FormField } from '#kit/form/form-field.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { KEY_STATUS_TONES, RECOVERY_QUERIES } from '#renderer/giris/recovery-signals.ts';
import { RECOVERY_KEY_STATUS_LABELS } from '#shared/access/sign-in.ts';
import type { RecoveryKeyInfo } from '#shared/contracts/users/kurtarma.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { Note } from './note.tsx';

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  /**
   * The dialog makes no key itself. The parent answers by closing this dialog and opening the key
   * dialog in its 'profil' mode.
   */
  onGenerateKey(): void;
}

/**
 * Keyed by the emailObstacle value of the status answer, so a new obstacle in the contract needs a
 * text here. An empty obstacle shows no note. The address form stays usable in either case: an
 * address can be saved even while no codes are sent to it.
 */
const EMAIL_OBSTACLES = {
  kapali:
    'Yöneticiniz e-posta ile parola sıfırlamayı kapattı; bu adrese kod gönderilmez. Parolanızı unutursanız hesabınıza kurtarma anahtarıyla dönersiniz.',
  hizmet_yok:
    'E-posta ile parola sıfırlama bu sürümde henüz kullanılamıyor; bu adrese kod gönderilmez. Parolanızı unutursanız hesabınıza kurtarma anahtarıyla dönersiniz.',
} as const;

/** The user's own ways back into his account: the key and the address. */
export function HesapKurtarmaDialog({ open, onOpenChange, onGenerateKey }: Props) {
  // Asks nothing while the dialog is closed. The skeleton stands in only while there is neither
  // data nor an error. The address form mounts once data exists, which matters because it takes
  // its starting value just once.
  const { data, error, refetch } = useApiQuery('users.recoveryStatus', {}, { enabled: open });
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Hesap kurtarma</DialogTitle>
          <DialogDescription>
            Parolanızı unuttuğunuzda giriş ekranından hesabınıza bu yollarla dönersiniz.
          </DialogDescription>
        </DialogHeader>
        <QueryErrorNotice error={error} what="Kurtarma bilgileriniz" onRetry={refetch} />
        {data ? (
          <>
            <KeyRow info={data.key} onGenerateKey={onGenerateKey} />
            {data.emailObstacle && <Note tone="warning">{EMAIL_OBSTACLES[data.emailObstacle]}</Note>}
            <EmailForm recoveryEmail={data.recoveryEmail} />
          </>
        ) : (
          !error && <Skeleton className="h-56" />
        )}
      </DialogContent>
    </Dialog>
  );
}

/**
 * A key without a creation time gets the text for a user who has made none. The badge takes its
 * label and its tone from two tables under the same status, so a new status needs an entry in
 * both.
 */
function KeyRow({ info, onGenerateKey }: { info: RecoveryKeyInfo; onGenerateKey(): void }) {
  return (
    <section className="flex flex-wrap items-center gap-3 rounded-md border p-3">
      <KeyRoundIcon aria-hidden className="size-5 shrink-0 text-accent" />
      <div className="min-w-0 flex-1">
        <h3 className="flex items-center gap-2 font-semibold">
          Kurtarma anahtarı
          <StatusBadge label={RECOVERY_KEY_STATUS_LABELS[info.status]} tone={KEY_STATUS_TONES[info.status]} />
        </h3>
        <p className="text-muted text-sm">
          {info.createdAt ? `Üretim: ${formatDateTime(info.createdAt)}` : 'Henüz anahtar üretmediniz.'}
        </p>
      </div>
      <Button variant="outline" size="sm" onClick={onGenerateKey}>
        Yeni anahtar oluştur
      </Button>
    </section>
  );
}

/**
 * The inputs that can show a server message under themselves; the names must match the form's own
 * field names.
 */
const FIELDS = ['email', 'password'] as const;

/**
 * Judges by the address the server returned, not by what was typed: null or an empty string reads
 * as removed.
 */
export const recoveryEmailSaved = (email: string | null) =>
  email ? 'Kurtarma e-postası kaydedildi.' : 'Kurtarma e-postası kaldırıldı.';

function EmailForm({ recoveryEmail }: { recoveryEmail: string | null }) {
  // Default values are read at the first mount, so a later refetch doesn't overwrite what the user
  // is typing. A null address becomes an empty string, which keeps the input controlled by text.
  const form = useForm({ defaultValues: { email: recoveryEmail ?? '', password: '' } });
  const save = useApiMutation('users.setRecoveryEmail', { invalidate: RECOVERY_QUERIES });
  // The save is awaited inside the handler, so isSubmitting stays true until the server answers
  // and the button can't send a second request meanwhile.
  const submit = form.handleSubmit(async ({ email, password }) => {
    try {
      const saved = await save.mutateAsync({
        email: email.trim(),
        userId: undefined,
        password: password || undefined,
      });
      // The password is cleared after a successful save and the address stays. After a failure
      // both remain, so the user can correct one and send again.
      form.resetField('password');
      notifySuccess(recoveryEmailSaved(saved.recoveryEmail));
    } catch (error) {
      applyServerErrors(error, form.setError, FIELDS);
    }
  });
  return (
    <form noValidate aria-busy={form.formState.isSubmitting} onSubmit={submit} className="grid gap-4">
      <TextInputField
        form={form}
        name="email"
        label="Kurtarma e-postası"
        hint="Sıfırlama kodu bu adrese gelir. Kaldırmak için boş bırakıp kaydedin."
      />
      <FormField
        label="Parolanız"
        htmlFor={fieldId('password')}
        error={errorOf(form, 'password')}
        hint="Az önce parolayla giriş yaptıysanız gerekmez."
      >
        <Input id={fieldId('password')} type="password" autoComplete="off" {...form.register('password')} />
      </FormField>
      <Button type="submit" disabled={form.formState.isSubmitting} className="justify-self-end">
        E-postayı kaydet
      </Button>
    </form>
  );
}
