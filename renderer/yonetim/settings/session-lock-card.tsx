/*
 * Lets the idle time after which the session locks be edited as text and saved as a whole number
 * of minutes. The text is checked here first; what the mutation refuses comes back to the same
 * field, or to a toast when it doesn't concern the field. While the text differs from the stored
 * one, the form reports an unsaved edit under the key 'oturum'.
 */
import { type FormEvent, useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { IDLE_LOCK_MAX_MINUTES, IDLE_LOCK_MIN_MINUTES } from '#shared/access/sign-in.ts';
import type { UiSettings } from '#shared/contracts/yonetim/interface.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { wholeNumberProblem } from '#shared/text/whole-number.ts';
import { AyarlarKart } from './settings-card.tsx';
import { useAyarlarDegisiklik } from './unsaved.ts';

/**
 * Ties the label to its input, so both must use the same value.
 */
const FIELD = 'bosta-kilit';

export function SessionLockCard({ settings: { idleLockMinutes } }: { settings: UiSettings }) {
  return (
    <AyarlarKart
      title="Oturum güvenliği"
      description="Belirtilen süre boyunca işlem yapılmazsa oturum kilitlenir ve parola istenir."
      helpTopic="yonetim-ayarlar"
    >
      {/* A new stored value replaces what was typed. */}
      <LockForm key={idleLockMinutes} stored={String(idleLockMinutes)} />
    </AyarlarKart>
  );
}

/**
 * Takes the number as text, because the input holds text and the two are compared as such.
 */
function LockForm({ stored }: { stored: string }) {
  const [minutes, setMinutes] = useState(stored);
  const [error, setError] = useState<string | null>(null);
  // Compares the spelling, not the number: with 15 stored, "015" counts as an edit and can be
  // saved.
  const dirty = minutes !== stored;
  useAyarlarDegisiklik('oturum', dirty);
  const update = useApiMutation('settings.updateSession', {
    invalidate: ['auth.status'],
    onSuccess: () => notifySuccess('Kilit süresi kaydedildi.'),
    onError(failure) {
      // Only an issue with this path belongs to the one field of the form. Anything else goes to a
      // toast, or it would be lost.
      const issue = fieldIssuesOf(failure).find(({ path }) => path === 'idleLockMinutes');
      if (issue) setError(issue.message);
      else notifyError(failure);
    },
  });
  const save = (event: FormEvent) => {
    event.preventDefault();
    // Repeats the condition of the button, so that a submit which doesn't come from a click on it
    // can't send an unchanged value or a second request.
    if (!dirty || update.isPending) return;
    const problem = wholeNumberProblem(minutes);
    // Set in either case: a null clears the message of an earlier attempt.
    setError(problem);
    if (problem) return;
    // The form's key is the stored number. Saving 15 over 15 leaves the key as it is and the form
    // mounted, so the text has to be put right by hand; after a new number the key changes and the
    // form starts again from it.
    const idleLockMinutes = Number(minutes);
    // "015" is saved as 15, and no edit is left.
    update.mutate({ idleLockMinutes }, { onSuccess: () => setMinutes(String(idleLockMinutes)) });
  };
  return (
    <form noValidate onSubmit={save} className="flex flex-wrap items-start gap-3">
      <FormField
        label="Boşta kilit süresi (dakika)"
        htmlFor={FIELD}
        required
        error={error}
        hint={`${IDLE_LOCK_MIN_MINUTES} ile ${IDLE_LOCK_MAX_MINUTES} dakika arasında.`}
      >
        <Input
          id={FIELD}
          inputMode="numeric"
          value={minutes}
          onChange={(event) => setMinutes(event.target.value)}
          className="w-32 tabular-nums"
        />
      </FormField>
      <ActionButton
        type="submit"
        permission="manageUsers"
        module="yonetim"
        disabled={!dirty || update.isPending}
        className="mt-6.5"
      >
        Kaydet
      </ActionButton>
    </form>
  );
}
