/*
 * Holds the state between picking an old backup and having it open. A pick stores the file and
 * tries it at once without a password; if the answer isn't "ok", that answer becomes the problem
 * and openWith tries the same file again. The backup is set only by a successful answer, and close
 * returns everything to the start.
 */
import { useState } from 'react';
import { notifyError } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';

interface PickedFile {
  fileToken: string;
  fileName: string;
}

/**
 * Takes the summary's type from the successful variant of the operation's answer, so it follows
 * the contract by itself.
 */
type Summary = Extract<OperationOutput<'aktarim.ac'>, { status: 'ok' }>['summary'];

export type OpenedLegacyBackup = PickedFile & { summary: Summary };

/** Leads from the file dialog over the password to the opened backup. */
export function useLegacyBackup() {
  const [picked, setPicked] = useState<PickedFile | null>(null);
  const [backup, setBackup] = useState<OpenedLegacyBackup | null>(null);
  const pick = useApiMutation('aktarim.sec');
  const openFile = useApiMutation('aktarim.ac');

  const open = async (file: PickedFile, password?: string) => {
    // An answer other than "ok" is no exception and sets nothing here; the mutation keeps it as
    // its data, from which the problem below is read.
    const answer = await openFile.mutateAsync({ fileToken: file.fileToken, password });
    if (answer.status === 'ok') setBackup({ ...file, summary: answer.summary });
  };
  const answer = openFile.data;
  return {
    picked,
    backup,
    isOpening: openFile.isPending,
    /** Why the picked file isn't open yet. */
    problem: answer && answer.status !== 'ok' ? answer : null,
    async pick() {
      try {
        const file = await pick.mutateAsync({});
        // A cancelled pick ends before anything is touched, so the former file and its problem
        // stay as they were.
        if (file.status !== 'ok') return;
        // Drops the answer for the former file, which would otherwise show as the problem of the
        // new one.
        openFile.reset();
        setPicked(file);
        await open(file);
      } catch (error) {
        notifyError(error);
      }
    },
    async openWith(password: string) {
      // Does nothing before a file is picked. Failures are reported here, so the caller needn't
      // wait for the promise or catch it.
      if (picked) await open(picked, password).catch(notifyError);
    },
    // The mutation is reset as well, since its last answer would otherwise outlive the file it
    // belongs to.
    close() {
      setPicked(null);
      setBackup(null);
      openFile.reset();
    },
  };
}

export type LegacyBackupFile = ReturnType<typeof useLegacyBackup>;
