/*
 * Turns a built answer into a validated save request: a Refusal or the first schema issue becomes
 * the error text, while a failed request goes to a toast.
 */
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { denetimYanitKaydet } from '#shared/contracts/denetim/audit-records.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { Refusal } from './texts.ts';

/** Checks an answer before it is sent; what is wrong with it stays beside the form. */
export function useSaveAnswer(message: string, onSaved?: () => void) {
  const [error, setError] = useState<string | null>(null);
  const { mutate, isPending: saving } = useApiMutation('denetim.yanitKaydet', {
    onError: notifyError,
    onSuccess() {
      notifySuccess(message);
      onSaved?.();
    },
  });
  function submit(build: () => object) {
    try {
      const { data, error: refused } = denetimYanitKaydet.input.safeParse(build());
      // A passing parse has no issues, so this also clears the message left by the previous
      // attempt.
      setError(refused?.issues[0]?.message ?? null);
      // A failed parse leaves data undefined, so nothing is sent.
      if (data) mutate(data);
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      setError(failure.message);
    }
  }
  return { submit, saving, error };
}
