import { Link } from '@tanstack/react-router';
import { LockIcon, PowerOffIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { MODULE_LABELS, OPTIONAL_MODULES } from '#shared/access/modules.ts';
import { isPlaceClosed } from '../menu/availability.ts';
import { isMenuManager, MENU_ROUTE, useMenuState } from '../menu/menu-state.ts';
import { hasModule } from '../menu/nav-groups.ts';
import { useOwnModules } from '../menu/own-modules.ts';
import { navGroup, navSectionTitle, sameMenuName } from '../menu/places.ts';
import type { WindowModuleId } from '../routes/definitions.ts';

interface Place {
  groupId: string;
  sectionId?: string;
}

interface Props {
  place: Place & { hidden?: boolean };
  moduleId: WindowModuleId;
  /** Of the screen. */
  title: string;
  children: ReactNode;
}

const isOptional = (id: WindowModuleId) => OPTIONAL_MODULES.some((optional) => optional === id);

/**
 * Shows a screen unless its place in the menu is closed in this installation, or it belongs to a module that is
 * off until someone switches it on for the user.
 */
export function ModuleGate({ place: { groupId, sectionId, hidden }, moduleId, title, children }: Props) {
  const { user } = useAuth();
  const { availability, pending } = useMenuState();
  if (pending) return null;
  if (isPlaceClosed({ group: groupId, section: sectionId }, hidden, availability))
    return <ClosedModuleScreen groupId={groupId} sectionId={sectionId} />;
  if (isOptional(moduleId) && !hasModule(user, moduleId)) return <UserClosedScreen title={title} />;
  return children;
}

function UserClosedScreen({ title }: { title: string }) {
  const { busy, offer } = useOwnModules();
  const opening = offer(['tesvik']);
  return (
    <div className="grid gap-4">
      <PageHeader eyebrow="Teşvik" title={title} ozet={false} />
      <EmptyState
        icon={LockIcon}
        title="Teşvik modülü bu kullanıcı için kapalı"
        description={`${MODULE_LABELS.tesvik} bu kullanıcı için kapatılmış. Açmak için Yönetim > Kullanıcılar ve Yetkiler ekranında kullanıcının modül anahtarlarından "${MODULE_LABELS.tesvik}"i açın.`}
        action={
          opening && (
            <Button disabled={busy} onClick={opening.run}>
              {opening.label}
            </Button>
          )
        }
      />
    </div>
  );
}

function ClosedModuleScreen({ groupId, sectionId }: Place) {
  const { user } = useAuth();
  const canManage = isMenuManager(user);
  const group = navGroup(groupId).title;
  const section = navSectionTitle(groupId, sectionId);
  const place = section && !sameMenuName(section, group) ? `${group} > ${section}` : group;
  const how = canManage
    ? "Yönetim > Modüller ve menü'den açabilirsiniz."
    : 'Açılması için programın sahibine veya yöneticisine başvurun.';
  return (
    <EmptyState
      icon={PowerOffIcon}
      title="Bu modül kapalı"
      description={`${place} bu kurulumda kapalı; verileriniz silinmedi ve kapalıyken de korunur. ${how}`}
      action={
        <div className="flex flex-wrap justify-center gap-2">
          {canManage && (
            <Button asChild>
              <Link to={MENU_ROUTE}>Modüller ve menü'yü aç</Link>
            </Button>
          )}
          <Button asChild variant="outline">
            <Link to="/">Başlangıca dön</Link>
          </Button>
        </div>
      }
    />
  );
}
