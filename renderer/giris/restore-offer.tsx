import { Button } from '#kit/primitives/button.tsx';
import { RestoreDialogs } from '../yonetim/yedekleme/restore-dialogs.tsx';
import { useRestore } from '../yonetim/yedekleme/use-restore.ts';

/** For a computer that takes the place of another: its records are there already, in a backup. */
export function RestoreOffer() {
  const restore = useRestore();
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 border-t pt-4 text-muted text-sm">
      Kayıtlarınız bir Zevra yedeğinde mi?
      <Button variant="outline" size="sm" onClick={restore.pickFile}>
        Yedekten geri yükle…
      </Button>
      <RestoreDialogs restore={restore} />
    </div>
  );
}
