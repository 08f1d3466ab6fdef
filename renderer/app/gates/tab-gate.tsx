import { ShieldOffIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { TabAccess } from './tab-access.ts';

/** Shows a tab's content, or why the user may not see it. */
export function SekmeKapisi({ erisim, children }: { erisim: TabAccess; children: ReactNode }) {
  if (erisim.acik) return children;
  return (
    <EmptyState
      icon={ShieldOffIcon}
      title="Bu sekme için yetkiniz yok"
      description={`${erisim.neden ?? 'Bu sekmeyi açma yetkiniz yok.'} Açılması için programın sahibine veya yöneticisine başvurun.`}
    />
  );
}
