/*
 * Draws the restore steps that `useRestore` holds, without deciding on them. One dialog serves
 * both opening and the password question, so its content changes while it stays in place. The
 * second appears once the backup is open, shows what it contains and who could have trouble
 * signing in, and asks for a reason before confirming. Closing either goes through `close`, which
 * also gives up an opened backup.
 */
import { type FormEvent, useState } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { Button } from '#kit/primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { ReasonDialog } from '#kit/record/reason-dialog.tsx';
import type { OpenedBackupSummary } from '#shared/contracts/yedek/yedek.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { BackupProgressLine } from './backup-progress.tsx';
import type { Restore } from './use-restore.ts';

/** The steps between choosing a backup and having its data in place. */
export function RestoreDialogs({ restore }: { restore: Restore }) {
  // `step` is a union told apart by `kind`. Each check of it below is also what gives typed access
  // to `message` or `backup`.
  const { step, close } = restore;
  return (
    <>
      <Dialog
        open={step.kind === 'aciliyor' || step.kind === 'parola'}
        onOpenChange={(open) => !open && close()}
      >
        <DialogContent showCloseButton={step.kind === 'parola'} aria-describedby={undefined}>
          <DialogHeader>
            <DialogTitle>{step.kind === 'parola' ? 'Yedek parolası gerekli' : 'Yedek açılıyor'}</DialogTitle>
          </DialogHeader>
          {step.kind === 'parola' ? (
            <PasswordForm message={step.message} onSubmit={restore.openWith} onCancel={close} />
          ) : (
            <BackupProgressLine />
          )}
        </DialogContent>
      </Dialog>
      <ReasonDialog
        open={step.kind === 'acik'}
        onOpenChange={(open) => !open && close()}
        title="Bu yedek geri yüklensin mi?"
        description="Programdaki bütün veri, kullanıcılar ve parolalarıyla birlikte yedektekiyle değişir. Önce şimdiki verinin güvenlik kopyası alınır; isterseniz sonra onu geri yüklersiniz."
        confirmLabel="Geri yükle"
        destructive
        onConfirm={restore.confirm}
      >
        {step.kind === 'acik' && (
          <>
            <Summary backup={step.backup} />
            <SignInNotice users={step.backup.users} />
          </>
        )}
        {restore.isRestoring && <BackupProgressLine />}
      </ReasonDialog>
    </>
  );
}

/**
 * `message` is the text to show above the field: the request for a password at first, the error
 * after a wrong one.
 */
interface PasswordFormProps {
  message: string;
  onSubmit(password: string): void;
  onCancel(): void;
}

function PasswordForm({ message, onSubmit, onCancel }: PasswordFormProps) {
  // Lives only as long as the form. Each attempt moves to the opening step, which removes the
  // form, so after a wrong password the field starts empty.
  const [password, setPassword] = useState('');
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // An empty password is not sent, matching the disabled button.
    if (password) onSubmit(password);
  };
  return (
    <form noValidate onSubmit={submit} className="grid gap-4">
      <DialogDescription>{message}</DialogDescription>
      <TextField label="Parola" type="password" required value={password} onChange={setPassword} />
      <DialogFooter>
        <Button variant="outline" onClick={onCancel}>
          Vazgeç
        </Button>
        <Button type="submit" disabled={!password}>
          Yedeği aç
        </Button>
      </DialogFooter>
    </form>
  );
}

/** Lets the user recognise the backup. */
function Summary({ backup }: { backup: OpenedBackupSummary }) {
  const { createdAt, appVersion, companies, totalRows, fileCount, users } = backup;
  // Joining an empty list gives an empty text, which falls through to the words after `||`: no
  // users reads as 'Kullanıcı yok', two as their names with a comma between.
  const rows = [
    ['Alındığı an', formatDateTime(createdAt)],
    ['Şirketler', companies.join(', ') || 'Şirket yok'],
    ['Kullanıcılar', users.map(({ displayName }) => displayName).join(', ') || 'Kullanıcı yok'],
    ['İçinde', `${formatInteger(totalRows)} kayıt, ${formatInteger(fileCount)} dosya`],
    ['Program sürümü', appVersion],
  ];
  // The labels also serve as React keys, so they must differ from each other.
  return (
    <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1.5 rounded-md border bg-sunken px-4 py-3 text-sm">
      {rows.map(([label, value]) => (
        <div key={label} className="contents">
          <dt className="text-muted">{label}</dt>
          <dd className="max-h-24 min-w-0 overflow-y-auto">{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/** Whoever can't sign in afterwards couldn't bring the former data back either. */
function SignInNotice({ users }: Pick<OpenedBackupSummary, 'users'>) {
  // Only users whose usual second step won't work on this computer matter here; the rest are
  // mentioned in neither notice.
  const byCode = users.filter(({ needsRecoveryCode }) => needsRecoveryCode);
  // Splits that group in two without overlap. Of three users needing a code with 3, 1 and 0 left,
  // the first two land in `withCodes` and the last here. A missing count is treated like 0.
  const shutOut = byCode.filter(({ recoveryCodesLeft }) => !recoveryCodesLeft);
  // The number left is shown beside each name, for example '(3 kod)', so the user can check the
  // codes before confirming.
  const withCodes = byCode.filter(({ recoveryCodesLeft }) => recoveryCodesLeft);
  // Both notices can appear together, and neither does when nobody needs a recovery code. They
  // only inform; confirming stays possible.
  return (
    <>
      {withCodes.length > 0 && (
        <Notice tone="warning">
          Telefondaki doğrulama kodu bu bilgisayarda geçmez; kurtarma kodlarıyla giriş yapacaklar:{' '}
          {withCodes
            .map(({ displayName, recoveryCodesLeft }) => `${displayName} (${recoveryCodesLeft} kod)`)
            .join(', ')}
          . Kodların yanınızda olduğundan emin olun.
        </Notice>
      )}
      {shutOut.length > 0 && (
        <Notice tone="danger">
          Bu bilgisayarda giriş yapamayacaklar, çünkü kurtarma kodları kalmadı:{' '}
          {shutOut.map(({ displayName }) => displayName).join(', ')}. Önce yedeğin alındığı bilgisayarda
          kurtarma kodlarını yenileyip yeni bir yedek alın.
        </Notice>
      )}
    </>
  );
}
