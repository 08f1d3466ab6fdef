/*
 * Shows the form that creates the first user and sends it. The values are held by react-hook-form,
 * which is given no rules of its own here, so it is the call that accepts or refuses them. A
 * refusal is handed to applyServerErrors for the fields of this form; after a success onDone is
 * called and the session is read again.
 */
import { useForm } from 'react-hook-form';
import { FormField } from '#kit/form/form-field.tsx';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { AuthHeading } from './auth-layout.tsx';
import { NEW_PASSWORD_HINT } from './new-password.ts';

/**
 * Gives the start values, the type of the field names and, through the form, the shape of what
 * auth.setupOwner receives. The values are '' and not undefined, so the inputs have a defined
 * content from the start.
 */
const EMPTY = { displayName: '', username: '', password: '', passwordConfirm: '' };
type Field = keyof typeof EMPTY;
/**
 * The type catches a misspelt name but not one left out, so a new field has to be added here as
 * well as in EMPTY.
 */
const FIELDS: readonly Field[] = ['displayName', 'username', 'password', 'passwordConfirm'];

/** Creates the program's owner, who is signed in at once. */
export function OwnerStep({ onDone }: { onDone(): void }) {
  const { refresh } = useAuth();
  const { register, handleSubmit, setError, formState } = useForm({ defaultValues: EMPTY });
  const setupOwner = useApiMutation('auth.setupOwner');

  const submit = handleSubmit(async (values) => {
    try {
      // Only this call stands in the try. A failure of the refresh further down is thus not taken
      // for refused values.
      await setupOwner.mutateAsync(values);
    } catch (error) {
      applyServerErrors(error, setError, FIELDS);
      // The form stays open with what was typed, and neither onDone nor refresh is reached.
      return;
    }
    // Called before the refresh and without waiting for it. The submit button stays locked until
    // the refresh is over, since handleSubmit waits for this whole function.
    onDone();
    await refresh();
  });

  // Collects what the frame of a field needs. The htmlFor here and the id in control are built
  // from the same name, 'username' giving 'kurulum-username' in both, which ties the label to its
  // input; change them together.
  const row = (name: Field, label: string, hint?: string) => ({
    label,
    hint,
    htmlFor: `kurulum-${name}`,
    required: true,
    error: formState.errors[name]?.message,
  });
  const control = (name: Field) => ({ id: `kurulum-${name}`, ...register(name) });

  return (
    <form noValidate aria-busy={formState.isSubmitting} onSubmit={submit} className="grid gap-5">
      <AuthHeading title="Zevra’ya hoş geldiniz">
        Önce programın sahibi olan kullanıcıyı oluşturun. Sahip bütün yetkileri taşır ve diğer kullanıcıları
        ekler.
      </AuthHeading>
      <div className="grid gap-x-5 gap-y-4 sm:grid-cols-2">
        <FormField {...row('displayName', 'Ad soyad')}>
          <Input autoFocus autoComplete="off" {...control('displayName')} />
        </FormField>
        <FormField {...row('username', 'Kullanıcı adı', 'Girişte yazacağınız ad; Türkçe harf içermez.')}>
          <Input autoComplete="off" autoCapitalize="none" spellCheck={false} {...control('username')} />
        </FormField>
        <FormField {...row('password', 'Parola', NEW_PASSWORD_HINT)}>
          <Input type="password" autoComplete="new-password" {...control('password')} />
        </FormField>
        <FormField {...row('passwordConfirm', 'Parola tekrarı')}>
          <Input type="password" autoComplete="new-password" {...control('passwordConfirm')} />
        </FormField>
      </div>
      <Button type="submit" size="lg" className="justify-self-end" disabled={formState.isSubmitting}>
        {formState.isSubmitting ? 'Oluşturuluyor…' : 'Hesabı oluştur'}
      </Button>
    </form>
  );
}
