/*
 * Holds the restore as a single step value and moves it along as the calls answer. A source, from
 * an entry or a picked file, is opened first; the answer leads either to the password question or
 * to the opened backup. Confirming restores by the token of that opened backup.
 */
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import type { OpenedBackupSummary } from '#shared/contracts/yedek/yedek.ts';
import { ZvError } from '#shared/errors/zv-error.ts';

type Source = OperationInput<'yedek.open'>['source'];

/**
 * Each step carries just what the next one needs: the source for another attempt with a password,
 * the opened backup for its token and summary.
 */
type Step =
  | { kind: 'yok' }
  | { kind: 'aciliyor' }
  | { kind: 'parola'; source: Source; message: string }
  | { kind: 'acik'; backup: OpenedBackupSummary };

export interface Restore {
  step: Step;
  isRestoring: boolean;
  pickFile(): void;
  open(source: Source): void;
  openWith(password: string): void;
  confirm(reason: string): Promise<void>;
  close(): void;
}

/** Leads from a chosen backup over its password and a look inside to the restore, which ends the session. */
export function useRestore(): Restore {
  const [step, setStep] = useState<Step>({ kind: 'yok' });
  const pick = useApiMutation('yedek.pickFile');
  const openBackup = useApiMutation('yedek.open');
  const restore = useApiMutation('yedek.restore');
  const closeBackup = useApiMutation('yedek.close');
  const finish = () => setStep({ kind: 'yok' });

  // A missing `password` marks the first attempt. It decides below whether a validation error
  // leads back to the question or ends the process.
  const open = async (source: Source, password?: string) => {
    setStep({ kind: 'aciliyor' });
    try {
      const backup = await openBackup.mutateAsync({ source, password });
      // Any status other than 'ok' asks for a password and keeps the source.
      setStep(
        backup.status === 'ok'
          ? { kind: 'acik', backup }
          : { kind: 'parola', source, message: backup.message },
      );
    } catch (error) {
      // A wrong password is typed again; the file stays chosen.
      if (password !== undefined && error instanceof ZvError && error.code === 'DOGRULAMA')
        return setStep({ kind: 'parola', source, message: error.message });
      notifyError(error);
      finish();
    }
  };
  return {
    step,
    isRestoring: restore.isPending,
    async pickFile() {
      try {
        const { file } = await pick.mutateAsync({});
        // Without a file the step stays as it was. `open` handles its own errors, so the catch
        // below concerns the picking.
        if (file) await open({ fileToken: file.token });
      } catch (error) {
        notifyError(error);
      }
    },
    open,
    // Does nothing outside the password step, since only there a source is remembered.
    openWith: (password) => step.kind === 'parola' && open(step.source, password),
    async confirm(reason) {
      if (step.kind !== 'acik') return;
      try {
        await restore.mutateAsync({ token: step.backup.token, reason });
        notifySuccess('Yedek geri yüklendi. Yedekteki kullanıcı adı ve parolanızla giriş yapın.');
      } catch (error) {
        notifyError(error);
      }
      // Runs after success and failure alike, so a failed restore has to begin again with choosing
      // a backup.
      finish();
    },
    close() {
      // Only an opened backup has a token to close. The call isn't awaited, so the dialog
      // disappears at once.
      if (step.kind === 'acik') closeBackup.mutate({ token: step.backup.token });
      finish();
    },
  };
}
