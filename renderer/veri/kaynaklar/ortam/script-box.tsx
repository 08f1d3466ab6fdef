/*
 * Shows a ready script in a read-only box and exports it to the clipboard or a file.
 * PreparedScript fetches the texts for a server and hands one of them to ScriptBox, whose buttons
 * send the server details to the export call. The displayed text itself is not sent: the call gets
 * the kind and the server fields.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { SCRIPT_TITLES, type ScriptKind } from '#shared/kaynak/ortam/scripts.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';

interface Props {
  kind: ScriptKind;
  text: string;
  instance: string | null;
  databases: string[];
  saveLabel: string;
  /** The main machine, when the script is to run there. */
  targetHost?: string | null;
}

export function ScriptBox({ kind, text, instance, databases, saveLabel, targetHost = null }: Props) {
  const { mutate, isPending } = useApiMutation('kaynak.betikDisaAktar', {
    // A success without a message stays silent.
    onSuccess: ({ message }) => message && notifySuccess(message),
    onError: notifyError,
  });
  // Both buttons share one mutation, so either export disables both while it runs. The first
  // database goes along separately, or null for an empty list.
  const button = (target: 'pano' | 'dosya', label: string) => (
    <ActionButton
      permission="export"
      module="analiz"
      variant="outline"
      size="sm"
      disabled={isPending}
      onClick={() =>
        mutate({ kind, target, instance, database: databases[0] ?? null, databases, targetHost })
      }
    >
      {label}
    </ActionButton>
  );
  return (
    <div className="grid gap-2">
      <textarea
        readOnly
        rows={9}
        aria-label={SCRIPT_TITLES[kind]}
        value={text}
        className="w-full resize-none rounded-md border bg-sunken p-2 font-mono text-xs"
      />
      <div className="flex gap-2">
        {button('pano', 'Panoya kopyala')}
        {button('dosya', saveLabel)}
      </div>
    </div>
  );
}

/** A script for the IT staff, with what they should know before they run it. */
export function PreparedScript({ kind, ...server }: Required<Omit<Props, 'text' | 'saveLabel'>>) {
  // The kind is kept out of the query input: one answer holds the scripts by kind, and data[kind]
  // picks the text. The notes belong to the answer as a whole.
  const { data, error, refetch } = useApiQuery('kaynak.betikler', server);
  if (error) return <QueryErrorNotice error={error} what="Betik" onRetry={() => void refetch()} />;
  if (!data) return <Skeleton className="h-40" />;
  return (
    <div className="grid gap-2 text-sm">
      <ScriptBox kind={kind} text={data[kind]} saveLabel="Betiği kaydet" {...server} />
      <BulletList items={data.notes} emptyText="" />
    </div>
  );
}
