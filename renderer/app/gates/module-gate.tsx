import { Link } from '@tanstack/react-router';
import { PowerOffIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { isPlaceClosed } from '../menu/availability.ts';
import { isMenuManager, MENU_ROUTE, useMenuState } from '../menu/menu-state.ts';
import { navGroup, navSectionTitle, sameMenuName } from '../menu/places.ts';

interface Place {
  groupId: string;
  sectionId?: string;
}

interface Props {
  place: Place & { hidden?: boolean };
  children: ReactNode;
}

/** Shows a screen unless its place in the menu is closed in this installation. */
export function ModuleGate({ place: { groupId, sectionId, hidden }, children }: Props) {
  const { availability, pending } = useMenuState();
  if (pending) return null;
  if (isPlaceClosed({ group: groupId, section: sectionId }, hidden, availability))
    return <ClosedModuleScreen groupId={groupId} sectionId={sectionId} />;
  return children;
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
