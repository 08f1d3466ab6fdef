/*
 * Lays out the two-factor page: the user's own factor first, then, for those with the rights,
 * everyone's.
 */
import { PageHeader } from '#kit/page/page-header.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { SelfSection } from './self-section.tsx';
import { UsersSection } from './users-section.tsx';

export function IkiFaktorPage() {
  // Both checks must pass. Otherwise UsersSection is not mounted at all, and its ikifaktor.users
  // query is not started from here.
  const { can, canModule } = usePermission();
  return (
    <div className="grid max-w-4xl gap-5">
      <PageHeader
        eyebrow="Yönetim"
        title="İki Faktörlü Doğrulama"
        helpTopic="yonetim-iki-faktorlu-dogrulama"
        description="Parolaya ek olarak telefonunuzdaki kimlik doğrulama uygulamasının ürettiği 6 haneli kod istenir. Doğrulama anahtarı bu bilgisayarın anahtar deposunda şifreli saklanır."
      />
      <SelfSection />
      {can('manageUsers') && canModule('yonetim') && <UsersSection />}
    </div>
  );
}
