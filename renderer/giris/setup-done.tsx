/*
 * Closes the setup with a confirmation and one or two ways on. Both buttons end in the parent's
 * refresh; the first also points the window at the data wizard beforehand. Whether that first
 * button appears depends on the route registry.
 */
import { CircleCheckBigIcon } from 'lucide-react';
import { Button } from '#kit/primitives/button.tsx';
import { ROUTES } from '#renderer/app/routes/registry.ts';

/**
 * Compared with the registry's paths by strict equality and also written to the hash, so it has to
 * match the registered path character for character.
 */
const DATA_WIZARD_ROUTE = '/analiz/kurulum-sihirbazi';

interface Props {
  companyName: string;
  refresh(): Promise<void>;
}

export function SetupDone({ companyName, refresh }: Props) {
  // Without the route, the paragraph and the connect button disappear, and the remaining button
  // takes over the focus and the default look. Exactly one button asks for autofocus in either
  // case.
  const canConnect = ROUTES.some(({ path }) => path === DATA_WIZARD_ROUTE);
  // The hash is set before refresh, so whatever refresh brings up already finds the wizard's
  // address in place. The promise is returned so that the button receives it, as it does when
  // given refresh directly.
  const connect = () => {
    window.location.hash = DATA_WIZARD_ROUTE;
    return refresh();
  };
  return (
    <div className="grid gap-5">
      <h1 className="flex items-center gap-2 font-semibold text-xl tracking-tight">
        <CircleCheckBigIcon aria-hidden className="size-5 text-success" />
        Kurulum tamamlandı
      </h1>
      <p>
        {companyName} eklendi. Üst çubuktaki şirket ve dönem seçicisi tüm ekranların bağlamıdır. Diğer
        kullanıcıları Yönetim &gt; Kullanıcılar ve Yetkiler ekranından ekleyebilirsiniz.
      </p>
      {canConnect && (
        <p>
          Sırada muhasebe verinizi bağlamak var: Kurulum Sihirbazı programınızı (Zirve, GMS.NET veya SQL
          Server) bu bilgisayarda bulur, salt okunur kullanıcıyı açar ve ilk mizanı alır. Sihirbazı daha sonra
          Yardım menüsünden de açabilirsiniz.
        </p>
      )}
      <div className="flex flex-wrap justify-end gap-2">
        {canConnect && (
          <Button size="lg" autoFocus onClick={connect}>
            Verilerinizi bağlayın (önerilen)
          </Button>
        )}
        <Button
          size="lg"
          autoFocus={!canConnect}
          variant={canConnect ? 'outline' : 'default'}
          onClick={refresh}
        >
          Daha sonra, programa git
        </Button>
      </div>
    </div>
  );
}
