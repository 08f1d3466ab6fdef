/*
 * Offers the ways to a new password for one account. The options from the backend decide which of
 * the first two can be chosen; a barred one stays visible with its reason. The third is advice
 * only and has no handler. Choosing just calls back, so the caller owns the move to the next step.
 */
import { KeyRoundIcon, MailIcon, UserRoundCogIcon } from 'lucide-react';
import { Button } from '#kit/primitives/button.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { AuthHeading } from '../auth-layout.tsx';
import { OptionCard } from './option-card.tsx';

export type RecoveryOptions = OperationOutput<'auth.kurtarmaSecenekleri'>;

interface Props {
  username: string;
  options: RecoveryOptions;
  onKey(): void;
  onEmail(): void;
  onBack(): void;
}

/**
 * Null means the way is open. The administrator's setting is tested first, so with e-mail reset
 * off and no address stored, the user reads about the setting and isn't sent to look for an
 * address.
 */
const emailObstacle = ({ emailResetEnabled, maskedEmail }: RecoveryOptions) => {
  if (!emailResetEnabled) return 'Yöneticiniz e-posta ile parola sıfırlamayı kapatmış.';
  return maskedEmail ? null : 'Bu hesap için kayıtlı kurtarma e-postası yok.';
};

export function ChoiceStep({ username, options, onKey, onEmail, onBack }: Props) {
  const { keyAvailable, maskedEmail } = options;
  // At most one card asks for the focus: the key if available, else e-mail if nothing bars it.
  // With both barred, neither does.
  return (
    <div data-kurtarma-adim="secim" className="grid gap-5">
      <AuthHeading title="Nasıl devam edelim?">
        {username.trim()} hesabı için yeni parola belirleme yolunu seçin.
      </AuthHeading>
      <div className="grid gap-2">
        <OptionCard
          marker="anahtar"
          icon={KeyRoundIcon}
          title="Kurtarma anahtarım var"
          description="Daha önce yazdırdığınız ya da kopyaladığınız anahtarla. İnternet gerekmez."
          disabledReason={keyAvailable ? null : 'Bu hesap için geçerli kurtarma anahtarı yok.'}
          autoFocus={keyAvailable}
          onSelect={onKey}
        />
        <OptionCard
          marker="eposta"
          icon={MailIcon}
          title="E-postama kod gelsin"
          description={
            maskedEmail
              ? `${maskedEmail} adresine 6 haneli kod gönderilir.`
              : 'Kayıtlı kurtarma e-postanıza 6 haneli kod gönderilir.'
          }
          disabledReason={emailObstacle(options)}
          autoFocus={!keyAvailable && !emailObstacle(options)}
          onSelect={onEmail}
        />
        <OptionCard
          marker="yonetici"
          icon={UserRoundCogIcon}
          title="Yöneticinizden isteyin"
          description="Sahip ya da yönetici, Yönetim > Kullanıcılar ve Yetkiler ekranından size geçici parola verebilir."
        />
      </div>
      <Button variant="ghost" onClick={onBack}>
        Geri
      </Button>
    </div>
  );
}
