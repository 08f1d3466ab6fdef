import { FileBadgeIcon } from 'lucide-react';
import { lazy, Suspense, useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';

const LevhaPenceresi = lazy(async () => ({
  default: (await import('./levha-penceresi.tsx')).LevhaPenceresi,
}));

/** Leads to the tax plates; their window is loaded when it is first asked for. */
export function LevhaDugmesi() {
  const [open, setOpen] = useState<boolean>();
  return (
    <>
      <ActionButton variant="outline" permission="import" module="yonetim" onClick={() => setOpen(true)}>
        <FileBadgeIcon />
        Vergi levhaları
      </ActionButton>
      <Suspense>{open !== undefined && <LevhaPenceresi open={open} onOpenChange={setOpen} />}</Suspense>
    </>
  );
}
