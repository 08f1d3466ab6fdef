/*
 * Edits the user's personal data. The form starts from the profile, and a save makes the returned
 * record its new starting point. A profile that changes from outside flows in only while nothing
 * is typed. The dirty state drives the save button and is also reported to the settings area.
 */
import { useEffect, useRef } from 'react';
import { useForm } from 'react-hook-form';
import { FormField } from '#kit/form/form-field.tsx';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { UserProfile } from '#shared/contracts/users/users.ts';
import { useAyarlarDegisiklik } from '../settings/unsaved.ts';
import { Card } from './card.tsx';

/**
 * The names under which server errors can be shown at an input. A new input needs its name here,
 * in `valuesOf` and in a `register` call.
 */
const FIELDS = ['displayName', 'title', 'email', 'phone', 'birthDate'] as const;

/**
 * Null becomes an empty string, which is also what a cleared input holds. A missing title that is
 * typed and then deleted is '' both times, so the form counts as unchanged again.
 */
const valuesOf = ({ displayName, title, email, phone, birthDate }: UserProfile) => ({
  displayName,
  title: title ?? '',
  email: email ?? '',
  phone: phone ?? '',
  birthDate: birthDate ?? '',
});

export function ProfileForm({ profile }: { profile: UserProfile }) {
  const { refresh } = useAuth();
  const { register, handleSubmit, setError, reset, formState } = useForm({
    defaultValues: valuesOf(profile),
  });
  const { errors, isDirty, isSubmitting } = formState;
  const hasEdits = useRef(false);
  // Written on every render, so that the effect below reads the current state without depending on
  // it. With `isDirty` among its dependencies the effect would also run right after a save, when
  // the edits turn clean, and could put back the values of a profile that hasn't been loaded again
  // yet.
  hasEdits.current = isDirty;
  // The record also changes beside the form: its picture, its recovery address, its password. What was typed stays.
  useEffect(() => {
    if (!hasEdits.current) reset(valuesOf(profile));
  }, [profile, reset]);
  useAyarlarDegisiklik('profil', isDirty);
  const update = useApiMutation('users.updateProfil');
  const submit = handleSubmit(async (values) => {
    try {
      // A cleared date goes out as null, while the other cleared fields go out as empty strings.
      // Resetting to the answer makes the saved values the new defaults, which turns `isDirty`
      // off.
      reset(valuesOf(await update.mutateAsync({ ...values, birthDate: values.birthDate || null })));
    } catch (error) {
      // Leaves before the notice and the refresh; what was typed stays in the form to be
      // corrected.
      applyServerErrors(error, setError, FIELDS);
      return;
    }
    notifySuccess('Profiliniz kaydedildi.');
    // Awaited inside the submit handler, so the button stays off until the refresh is done.
    await refresh();
  });
  return (
    <Card
      title="Kişisel bilgiler"
      description="Adınız programın her yerinde görünür; öbür alanlar isteğe bağlıdır."
    >
      <form noValidate aria-busy={isSubmitting} onSubmit={submit} className="grid gap-4 sm:grid-cols-2">
        <FormField label="Ad soyad" htmlFor="profil-adsoyad" required error={errors.displayName?.message}>
          <Input id="profil-adsoyad" {...register('displayName')} />
        </FormField>
        <FormField label="Unvan" htmlFor="profil-unvan" error={errors.title?.message}>
          <Input id="profil-unvan" placeholder="Finans müdürü" {...register('title')} />
        </FormField>
        <FormField label="E-posta" htmlFor="profil-eposta" error={errors.email?.message}>
          <Input id="profil-eposta" type="email" {...register('email')} />
        </FormField>
        <FormField label="Telefon" htmlFor="profil-telefon" error={errors.phone?.message}>
          <Input id="profil-telefon" inputMode="tel" placeholder="0532 123 45 67" {...register('phone')} />
        </FormField>
        <FormField label="Doğum tarihi" htmlFor="profil-dogum" error={errors.birthDate?.message}>
          <Input id="profil-dogum" type="date" {...register('birthDate')} />
        </FormField>
        <Button type="submit" disabled={!isDirty || isSubmitting} className="self-end justify-self-end">
          Kaydet
        </Button>
      </form>
    </Card>
  );
}
