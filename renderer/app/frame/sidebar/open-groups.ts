import { useState } from 'react';
import type { SidebarMode } from '#shared/yonetim/interface/menu.ts';

/** Which headings stand open. The one of the open screen opens by itself when the user gets there. */
export function useOpenGroups(activeGroup: string | undefined, mode: SidebarMode) {
  const [open, setOpen] = useState<readonly string[]>([]);
  const [lastActive, setLastActive] = useState<string>();
  const opened = (id: string) => (mode === 'serbest' ? [...open, id] : [id]);
  if (activeGroup !== lastActive) {
    setLastActive(activeGroup);
    if (activeGroup && !open.includes(activeGroup)) setOpen(opened(activeGroup));
  }
  const toggle = (id: string) =>
    setOpen(open.includes(id) ? open.filter((other) => other !== id) : opened(id));
  return { isOpen: (id: string) => open.includes(id), toggle };
}
