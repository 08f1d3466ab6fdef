/*
 * Puts the setting for resetting a password by e-mail on one switch, which is saved at the moment
 * it is turned. The query gives the position, the mutation writes it, and the permission to manage
 * users decides whether a reason for being closed is handed to the switch.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { AyarlarKart } from './settings-card.tsx';
import { SwitchRow } from './switch-row.tsx';

export function PasswordRecoverySettingsSection() {
  // Without data the switch is drawn as on and disabled; a stored `false` therefore shows only
  // after loading.
  const { data } = useApiQuery('settings.passwordRecovery', {});
  // The recovery status of the users is named for invalidation because it is read by another
  // query, which would otherwise keep an answer from before the change.
  const update = useApiMutation('settings.updatePasswordRecovery', {
    invalidate: ['users.recoveryStatus'],
    // The sentence follows the value in the answer, not the one that was clicked.
    onSuccess: ({ emailResetEnabled }) =>
      notifySuccess(
        emailResetEnabled
          ? 'E-posta ile parola sıfırlama açıldı.'
          : 'E-posta ile parola sıfırlama kapatıldı.',
      ),
    onError: notifyError,
  });
  return (
    <AyarlarKart
      title="Parola kurtarma"
      description="Parolasını unutan kullanıcının yeni parola belirleme yollarını yönetir."
      helpTopic="yonetim-ayarlar--parola-kurtarma"
      note="Kullanıcı giriş ekranındaki Parolamı unuttum bağlantısından kurtarma anahtarıyla (internetsiz) veya kayıtlı kurtarma e-postasına gelen kodla yeni parola belirler. Parola yalnız bu bilgisayarda değişir."
    >
      <SwitchRow
        id="eposta-sifirlama"
        label="E-posta ile parola sıfırlama"
        description="Açıkken çevrimiçi sıfırlama servisi kullanıcının kayıtlı kurtarma e-postasına 6 haneli kod gönderir ve imzalı onay verir. Servise kullanıcı adı, kurtarma e-postası ve kurulum kimliği gider; parola hiçbir zaman gitmez. Kapalıyken giriş ekranında e-posta yolu soluk görünür. Kurtarma anahtarı ve yöneticinin verdiği geçici parola bu ayardan etkilenmez."
        checked={data?.emailResetEnabled ?? true}
        disabled={!data || update.isPending}
        disabledReason={usePermission().reasonFor('manageUsers', 'yonetim')}
        onChange={(emailResetEnabled) => update.mutate({ emailResetEnabled })}
      />
    </AyarlarKart>
  );
}
