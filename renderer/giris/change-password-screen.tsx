/*
 * Sets the password form in the sign-in frame with sign-out beside it. The form gets no callbacks,
 * so it has no cancel button, and success shows only through the status it refreshes; forced
 * changes just the explaining sentence.
 */
import { Button } from '#kit/primitives/button.tsx';
import { AuthHeading, AuthLayout } from './auth-layout.tsx';
import { ChangePasswordForm } from './change-password-form.tsx';

interface Props {
  /** The password was given by someone else and can't stay. */
  forced: boolean;
  onSignOut(): void;
}

export function ChangePasswordScreen({ forced, onSignOut }: Props) {
  return (
    <AuthLayout>
      <div className="grid gap-5">
        <AuthHeading title="Parolanızı değiştirin">
          {forced
            ? 'Hesabınıza geçici bir parola verildi. Devam etmek için kendi parolanızı belirleyin.'
            : 'Yeni parolanızı belirleyin.'}
        </AuthHeading>
        <ChangePasswordForm />
        <Button variant="ghost" onClick={onSignOut}>
          Çıkış yap
        </Button>
      </div>
    </AuthLayout>
  );
}
