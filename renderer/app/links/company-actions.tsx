import { lazy, Suspense, useEffect, useState } from 'react';
import type { PermissionView } from '#kit/session/permission.ts';

/** Why the user may not add a company by hand, and why not from an accounting program. */
export function sirketEklemeEylemleri(
  reasonFor: PermissionView['reasonFor'],
): Record<'yeni' | 'kaynak', string | null> {
  const yeni = reasonFor('create', 'yonetim');
  return { yeni, kaynak: yeni ?? reasonFor('create', 'analiz') };
}

const Window = lazy(async () => ({
  default: (await import('../../veri/kaynaklar/ekle/kaynaktan-ekle-penceresi.tsx')).KaynaktanEklePenceresi,
}));

const requests = new EventTarget();

export const openAddFromSource = (): void => void requests.dispatchEvent(new Event('open'));

/** Stands once, in the top bar: the card from which it was opened may be gone as soon as a company is added. */
export function AddFromSourceWindow() {
  const [open, setOpen] = useState(false);
  useEffect(() => {
    const show = () => setOpen(true);
    requests.addEventListener('open', show);
    return () => requests.removeEventListener('open', show);
  }, []);
  return (
    open && (
      <Suspense>
        <Window open onOpenChange={setOpen} />
      </Suspense>
    )
  );
}
