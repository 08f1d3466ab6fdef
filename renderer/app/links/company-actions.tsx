import { type ComponentProps, lazy, Suspense, useEffect, useState } from 'react';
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

type Kind = ComponentProps<typeof Window>['kind'];

const listeners = new Set<(kind: Kind) => void>();

export function openAddFromSourceAs(kind: Kind): void {
  for (const show of listeners) show(kind);
}

export const openAddFromSource = (): void => openAddFromSourceAs(undefined);

/** Stands once, in the top bar: the card from which it was opened may be gone as soon as a company is added. */
export function AddFromSourceWindow() {
  const [opened, setOpened] = useState<{ kind: Kind }>();
  useEffect(() => {
    const show = (kind: Kind) => setOpened({ kind });
    listeners.add(show);
    return () => void listeners.delete(show);
  }, []);
  return (
    opened && (
      <Suspense>
        <Window open kind={opened.kind} onOpenChange={() => setOpened(undefined)} />
      </Suspense>
    )
  );
}
