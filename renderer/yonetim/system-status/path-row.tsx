/*
 * Shows a labelled path on one line with a button that copies it. If space is short, the front
 * part is cut and the last names stay readable; the full path is in the tooltip.
 */
import { CopyIcon } from 'lucide-react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { SystemPath } from '#shared/contracts/yonetim/system.ts';
import { splitPathForDisplay } from './split-path.ts';

interface Props {
  label: string;
  path: string;
  /** The name by which the main process knows the path. */
  target: SystemPath;
}

export function PathRow({ label, path, target }: Props) {
  // 'C:\Veri\Zv\db\main.sqlite' gives the head 'C:\Veri\Zv' and the tail '\db\main.sqlite'. A path
  // with fewer than two separators goes into the head entirely and may be cut.
  const { head, tail } = splitPathForDisplay(path);
  // Sends the target's name and not the path's text, so label and path serve for display only.
  const copy = useApiMutation('system.copyPath', {
    onSuccess: () => notifySuccess(`${label} yolu panoya kopyalandı.`),
    onError: notifyError,
  });
  return (
    <div className="py-2">
      <dt className="text-muted text-sm">{label}</dt>
      <dd className="flex items-center gap-2 font-mono text-xs">
        <span title={path} className="flex min-w-0 flex-1">
          <span className="truncate">{head}</span>
          <span className="shrink-0">{tail}</span>
        </span>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={`${label} yolunu panoya kopyala`}
          title="Yolu panoya kopyala"
          className="-my-3 text-muted"
          onClick={() => copy.mutate({ target })}
        >
          <CopyIcon />
        </Button>
      </dd>
    </div>
  );
}
