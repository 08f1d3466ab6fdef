/*
 * Shows and saves the sign-in rules that hold for all users, with the remembered computers of the
 * current user below. The section checks the permission, loads the settings and mounts the form
 * only once they are there. The form edits a copy, reports unsaved changes and sends the whole set
 * on submit. Someone without the permission sees the reason in place of the form, but still gets
 * the list of remembered computers.
 */
import { type FormEvent, useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { wholeNumberProblem } from '#shared/text/whole-number.ts';
import { OwnRememberTokens } from './remember-tokens.tsx';
import { AyarlarKart } from './settings-card.tsx';
import { SwitchRow } from './switch-row.tsx';
import { useAyarlarDegisiklik } from './unsaved.ts';

/** How this installation signs its users in, and the computers that remember the signed-in one. */
export function LoginSecuritySection() {
  const reason = usePermission().reasonFor('manageUsers', 'yonetim');
  // The request is not sent without the permission, since the answer could not be shown anyway.
  const { data, error, refetch } = useApiQuery('auth.loginSettings', {}, { enabled: reason === null });
  return (
    <AyarlarKart
      title="Giriş güvenliği"
      description="Bilgisayarların kullanıcıları parolasız tanıması ve giriş ekranının gösterdikleri. Bütün kullanıcılar için geçerlidir."
      helpTopic="yonetim-ayarlar--giris-guvenligi"
    >
      {reason && <p className="text-muted text-sm">{reason}</p>}
      <QueryErrorNotice error={error} what="Giriş güvenliği" onRetry={refetch} />
      {/* The number of remembered computers changes beside the form: what was typed stays. */}
      {data && (
        <LoginSettingsForm
          key={JSON.stringify({ ...data, activeRememberTokens: undefined })}
          settings={data}
        />
      )}
      {!reason && !data && !error && <Skeleton className="h-64" />}
      <OwnRememberTokens />
    </AyarlarKart>
  );
}

type StoredSettings = OperationOutput<'auth.loginSettings'>;

/**
 * Takes the number of devices that lost their validity; zero or less gives the plain message.
 */
const savedMessage = (revoked: number) =>
  revoked > 0
    ? `Güvenlik ayarları kaydedildi. ${revoked} hatırlanan cihaz geçersiz oldu; o bilgisayarlarda açılışta parola sorulacak.`
    : 'Güvenlik ayarları kaydedildi.';

/**
 * The token count is split off, so it is neither edited, compared nor sent back with the settings.
 */
function LoginSettingsForm({ settings: { activeRememberTokens, ...stored } }: { settings: StoredSettings }) {
  // The days are kept as text while typing, so an empty or half-typed field is possible without
  // being forced into a number.
  const initial = { ...stored, rememberMaxDays: String(stored.rememberMaxDays) };
  const [edited, setEdited] = useState(initial);
  const [daysError, setDaysError] = useState<string | null>(null);
  // Comparing the JSON texts works because edits keep the order of the keys. Typing 30, then 3,
  // then 30 again makes the form unchanged once more. The days compare as text, so 030 differs
  // from 30.
  const dirty = JSON.stringify(edited) !== JSON.stringify(initial);
  useAyarlarDegisiklik('giris-guvenligi', dirty);
  const update = useApiMutation('auth.updateLoginSettings', {
    // Count before the save minus count after it: 5 remembered devices and 3 left report 2 as
    // revoked.
    onSuccess: (answer) => notifySuccess(savedMessage(activeRememberTokens - answer.activeRememberTokens)),
    onError(error) {
      // A refused day count is shown at its field, where it can be corrected; any other error
      // becomes a toast.
      const issue = fieldIssuesOf(error).find(({ path }) => path === 'rememberMaxDays');
      if (issue) setDaysError(issue.message);
      else notifyError(error);
    },
  });
  const save = (event: FormEvent) => {
    event.preventDefault();
    const problem = wholeNumberProblem(edited.rememberMaxDays);
    // Set before the return, so a valid entry also clears the message of the last attempt.
    setDaysError(problem);
    if (problem) return;
    // Number is reached only after the whole-number check has passed; it replaces the text taken
    // over from the edited copy.
    update.mutate({ ...edited, rememberMaxDays: Number(edited.rememberMaxDays) });
  };
  // Merges into the current copy and keeps the other fields as edited.
  const change = (fields: Partial<typeof edited>) => setEdited({ ...edited, ...fields });
  return (
    <form noValidate aria-busy={update.isPending} onSubmit={save} className="grid gap-4">
      <SwitchRow
        id="guvenlik-hatirla"
        label="Beni hatırla kullanılabilsin"
        description="Kullanıcı giriş yaparken bilgisayarın kendisini parolasız tanımasını isteyebilir. Kilit ekranı yine parola ister."
        checked={edited.rememberEnabled}
        onChange={(rememberEnabled) => change({ rememberEnabled })}
      />
      <FormField
        label="En uzun hatırlama süresi (gün)"
        htmlFor="guvenlik-sure"
        error={daysError}
        hint="Süre kısalırsa daha uzun süreli kayıtlar geçersiz olur."
      >
        <Input
          id="guvenlik-sure"
          inputMode="numeric"
          disabled={!edited.rememberEnabled}
          value={edited.rememberMaxDays}
          onChange={(event) => change({ rememberMaxDays: event.target.value })}
          className="w-32 tabular-nums"
        />
      </FormField>
      <SwitchRow
        id="guvenlik-iki-faktor"
        label="Hatırlanan bilgisayarda da doğrulama kodu istensin"
        description="İki faktörlü doğrulaması açık kullanıcılardan programın her açılışında kod istenir."
        checked={edited.rememberRequiresSecondFactor}
        onChange={(rememberRequiresSecondFactor) => change({ rememberRequiresSecondFactor })}
      />
      <SwitchRow
        id="guvenlik-son-kullanicilar"
        label="Giriş ekranı son kullanıcıları önersin"
        description="Kapalıyken kullanıcı adı her girişte elle yazılır."
        checked={edited.showRecentUsers}
        onChange={(showRecentUsers) => change({ showRecentUsers })}
      />
      <Button type="submit" disabled={!dirty || update.isPending} className="justify-self-start">
        Güvenlik ayarlarını kaydet
      </Button>
    </form>
  );
}
