/*
 * Lets the signed-in user set up, confirm, renew and switch off a second factor within one
 * section. SelfSection holds the profile, the enrolment under way and the fresh recovery codes,
 * and picks from them the one step to show. Start hands an enrolment up, Confirm exchanges it for
 * recovery codes, and Manage leads to renewing or switching off. The forms take their fields and
 * error handling from useFactorForm. Whether the factor is on is read from the profile query, so
 * the operations that change it must invalidate that query.
 */
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { FormField } from '#kit/form/form-field.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { RecoveryCodes } from './recovery-codes.tsx';

type Enrolment = OperationOutput<'ikifaktor.setup'>;

/**
 * A form that draws one field still holds both; the other stays ''. That is why Start, Confirm and
 * RenewCodes pick out the value they send, while SwitchOff sends the two together.
 */
const EMPTY = { password: '', code: '' };
const FIELDS = ['password', 'code'] as const;

/** What the section's forms share: two fields, and one way of failing. */
function useFactorForm() {
  const { register, handleSubmit, setError, reset, formState } = useForm({ defaultValues: EMPTY });
  const { errors, isSubmitting } = formState;
  // The field ids below are fixed, which works because the section shows one of these forms at a
  // time. Two of them side by side would share ids, and a label could point to the wrong input.
  return {
    busy: isSubmitting,
    // Wraps a form's own work into a submit handler. No rules are registered and the forms are
    // noValidate, so even empty fields reach run; what it throws is put on the fields by
    // applyServerErrors. The promise is awaited, so busy stays true until the work has ended.
    send: (run: (values: typeof EMPTY) => Promise<void>) =>
      handleSubmit(async (values) => {
        try {
          await run(values);
          // Reached only when run succeeds: the password and code are emptied then, while after an
          // error they stay typed in for another try.
          reset();
        } catch (error) {
          applyServerErrors(error, setError, FIELDS);
        }
      }),
    password: (
      <FormField label="Parolanız" htmlFor="ikifaktor-parola" required error={errors.password?.message}>
        <Input
          id="ikifaktor-parola"
          type="password"
          autoComplete="off"
          className="w-64"
          {...register('password')}
        />
      </FormField>
    ),
    // A function, unlike password, because the hint differs: Confirm takes only the code from the
    // phone, the other forms name recovery codes too.
    code: (hint: string) => (
      <FormField
        label="Doğrulama kodu"
        htmlFor="ikifaktor-kod"
        required
        error={errors.code?.message}
        hint={hint}
      >
        <Input
          id="ikifaktor-kod"
          autoComplete="one-time-code"
          className="w-64 font-mono tracking-widest"
          {...register('code')}
        />
      </FormField>
    ),
  };
}

/** The signed-in user's own second factor. */
export function SelfSection() {
  const { data: profile, error, refetch } = useApiQuery('users.profil', {});
  // Enrolment and codes live in this component alone. Leaving the screen drops both, and a user
  // whose factor is still off begins again at Start.
  const [enrolment, setEnrolment] = useState<Enrolment | null>(null);
  const [codes, setCodes] = useState<readonly string[] | null>(null);
  // The early returns stand below the hooks, since React needs the same hooks in the same order on
  // each render.
  if (error) return <QueryErrorNotice error={error} what="Doğrulama durumunuz" onRetry={refetch} />;
  if (!profile) return <Skeleton className="h-48" />;

  const showCodes = (recoveryCodes: readonly string[]) => {
    // The used enrolment must go. If it stayed, switching the factor off later in this section
    // would bring back the old QR step instead of Start.
    setEnrolment(null);
    setCodes(recoveryCodes);
  };
  const content = () => {
    // Codes come before the profile check. Confirming makes the profile read as enabled, and with
    // the order turned round Manage would take the place of the codes before they were written
    // down.
    if (codes) return <RecoveryCodes codes={codes} onDone={() => setCodes(null)} />;
    if (profile.totpEnabled) return <Manage onCodes={showCodes} />;
    // Set up but not yet confirmed: the profile still says off. Cancelling forgets the enrolment
    // held here and calls no operation.
    if (enrolment)
      return <Confirm enrolment={enrolment} onConfirmed={showCodes} onCancel={() => setEnrolment(null)} />;
    return <Start onStarted={setEnrolment} />;
  };
  return (
    <section
      aria-label="Sizin doğrulamanız"
      className="grid gap-4 rounded-lg border bg-surface p-5 shadow-raised"
    >
      <h3 className="flex items-center gap-2 font-semibold">
        Sizin doğrulamanız
        <StatusBadge
          label={profile.totpEnabled ? 'Açık' : 'Kapalı'}
          tone={profile.totpEnabled ? 'success' : 'neutral'}
        />
      </h3>
      {content()}
    </section>
  );
}

/**
 * What a change of the factor makes stale: the profile behind this section's badge and steps, and
 * the list that UsersSection shows on the same page.
 */
const STATE = ['users.profil', 'ikifaktor.users'] as const;

function Start({ onStarted }: { onStarted(enrolment: Enrolment): void }) {
  const { send, password, busy } = useFactorForm();
  const setup = useApiMutation('ikifaktor.setup');
  return (
    <form
      noValidate
      aria-busy={busy}
      onSubmit={send(async (values) => onStarted(await setup.mutateAsync({ password: values.password })))}
      className="grid gap-4"
    >
      <p className="text-muted">
        Kurmak için parolanızı yazın; sonraki adımda telefonunuza okutacağınız kod gösterilir.
      </p>
      {password}
      <Button type="submit" disabled={busy} className="justify-self-start">
        Kurulumu başlat
      </Button>
    </form>
  );
}

interface ConfirmProps {
  enrolment: Enrolment;
  onConfirmed(recoveryCodes: readonly string[]): void;
  onCancel(): void;
}

function Confirm({ enrolment, onConfirmed, onCancel }: ConfirmProps) {
  const { qrDataUrl, manualKey, issuer, label, lasting } = enrolment;
  const { send, code, busy } = useFactorForm();
  const confirm = useApiMutation('ikifaktor.confirm', { invalidate: STATE });
  // The order matters: a refused code throws at the mutation and goes to the catch in send, so
  // neither the success message nor the codes appear and the QR step stays open for another code.
  const submit = send(async (values) => {
    const { recoveryCodes } = await confirm.mutateAsync({ code: values.code });
    notifySuccess('İki faktörlü doğrulama açıldı. Bundan sonra girişte 6 haneli kod istenecek.');
    onConfirmed(recoveryCodes);
  });
  return (
    <form noValidate aria-busy={busy} onSubmit={submit} className="grid gap-4">
      {!lasting && (
        <Notice tone="warning">
          Bu bilgisayarda işletim sisteminin anahtar deposu bulunamadı: doğrulama anahtarı yalnız program açık
          kaldıkça saklanır. Program yeniden açılınca telefonunuzdaki kod kabul edilmez, yalnız kurtarma
          kodlarınızla girersiniz.
        </Notice>
      )}
      <div className="flex flex-wrap gap-5">
        {/* The code must be dark on light to be read by a camera, whatever the theme. */}
        <img
          src={qrDataUrl}
          alt="Telefona okutulacak kare kod"
          className="size-44 rounded-md border bg-white p-1"
        />
        <ol className="grid min-w-0 flex-1 basis-72 list-decimal content-start gap-2 pl-5">
          <li>Telefonunuzda bir kimlik doğrulama uygulaması açın ve hesap eklemeyi seçin.</li>
          <li>
            Kare kodu okutun ya da bu anahtarı elle yazın:
            <code className="my-1 block select-all break-words rounded-md bg-sunken px-3 py-2 font-mono">
              {manualKey}
            </code>
            <span className="text-muted text-sm">
              {issuer} · {label}
            </span>
          </li>
          <li>Uygulamanın gösterdiği 6 haneli kodu yazın.</li>
        </ol>
      </div>
      {code('Kod her 30 saniyede bir değişir.')}
      <FormEnd label="Doğrulamayı aç" busy={busy} onCancel={onCancel} />
    </form>
  );
}

function Manage({ onCodes }: { onCodes(recoveryCodes: readonly string[]): void }) {
  // Null shows the two buttons. The choice is lost when Manage leaves the page, so after new codes
  // have been put away the user is back at the buttons and not in the renewal form.
  const [action, setAction] = useState<'kodlar' | 'kapat' | null>(null);
  if (action === 'kodlar') return <RenewCodes onCodes={onCodes} onCancel={() => setAction(null)} />;
  if (action === 'kapat') return <SwitchOff onCancel={() => setAction(null)} />;
  return (
    <>
      <p className="text-muted">
        Girişte parolanızdan sonra telefonunuzdaki 6 haneli kod istenir. Kurtarma kodlarınız azaldıysa
        yenileyin.
      </p>
      <div className="flex flex-wrap gap-2">
        <Button variant="outline" onClick={() => setAction('kodlar')}>
          Kurtarma kodlarını yenile
        </Button>
        <Button variant="outline" onClick={() => setAction('kapat')}>
          Doğrulamayı kapat
        </Button>
      </div>
    </>
  );
}

const CODE_HINT = 'Telefonunuzdaki kod ya da kurtarma kodlarınızdan biri.';

function RenewCodes({ onCodes, onCancel }: { onCodes(codes: readonly string[]): void; onCancel(): void }) {
  const { send, code, busy } = useFactorForm();
  const regenerate = useApiMutation('ikifaktor.regenerateCodes', { invalidate: STATE });
  // The new codes go up to SelfSection, which shows them in place of Manage; this form therefore
  // needs no closing of its own.
  const submit = send(async (values) => {
    onCodes((await regenerate.mutateAsync({ code: values.code })).recoveryCodes);
  });
  return (
    <form noValidate aria-busy={busy} onSubmit={submit} className="grid gap-4">
      <p className="text-muted">Yeni kodlar üretilince eskilerin tümü geçersiz olur.</p>
      {code(CODE_HINT)}
      <FormEnd label="Yeni kodları göster" busy={busy} onCancel={onCancel} />
    </form>
  );
}

function SwitchOff({ onCancel }: { onCancel(): void }) {
  const { send, password, code, busy } = useFactorForm();
  const disable = useApiMutation('ikifaktor.disable', { invalidate: STATE });
  // Nothing is closed here by hand. Once the invalidated profile comes back with totpEnabled
  // false, SelfSection replaces Manage, and this form with it, by Start.
  const submit = send(async (values) => {
    await disable.mutateAsync(values);
    notifySuccess('İki faktörlü doğrulama kapatıldı.');
  });
  return (
    <form noValidate aria-busy={busy} onSubmit={submit} className="grid gap-4">
      {password}
      {code(CODE_HINT)}
      <FormEnd label="Doğrulamayı kapat" busy={busy} onCancel={onCancel} destructive />
    </form>
  );
}

interface FormEndProps {
  label: string;
  busy: boolean;
  destructive?: boolean;
  onCancel(): void;
}

function FormEnd({ label, busy, destructive, onCancel }: FormEndProps) {
  // Both buttons are blocked while a request runs, so a form is neither sent twice nor left before
  // its answer is in.
  return (
    <div className="flex flex-wrap gap-2">
      <Button type="submit" variant={destructive ? 'destructive' : 'default'} disabled={busy}>
        {label}
      </Button>
      <Button variant="ghost" disabled={busy} onClick={onCancel}>
        Vazgeç
      </Button>
    </div>
  );
}
