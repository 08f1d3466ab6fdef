/*
 * Loads the interface settings once and hands them to the cards that need them. The remaining
 * cards take no settings from here, yet they too wait for this query, because an error or a
 * missing answer replaces the whole tab.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { AppearanceCard } from './appearance-card.tsx';
import { CardColumns } from './card-columns.tsx';
import { KurKriptoKarti } from './kur-kripto-card.tsx';
import { LoginSecuritySection } from './login-security.tsx';
import { MenuOnAyariKarti } from './menu-preset-card.tsx';
import { PasswordRecoverySettingsSection } from './password-recovery.tsx';
import { SessionLockCard } from './session-lock-card.tsx';

export function GeneralTab() {
  const { data: settings, error, refetch } = useApiQuery('settings.get', {});
  // Checked before the data, so an error wins even if settings are at hand; the notice offers a
  // retry.
  if (error) return <QueryErrorNotice error={error} what="Ayarlar" onRetry={refetch} />;
  if (!settings) return <Skeleton className="h-96" />;
  return (
    <CardColumns>
      <AppearanceCard settings={settings} />
      <MenuOnAyariKarti settings={settings} />
      <SessionLockCard settings={settings} />
      <KurKriptoKarti />
      <LoginSecuritySection />
      <PasswordRecoverySettingsSection />
    </CardColumns>
  );
}
