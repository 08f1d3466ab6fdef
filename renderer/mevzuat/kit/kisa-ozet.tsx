/*
 * Shows a short summary and, while yz.acik is set, a button that asks the server to generate one.
 * A summary handed in comes first, then the one the mutation returned, and yz.ileti fills the
 * place when there is neither.
 */
import { SparklesIcon } from 'lucide-react';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

interface Props {
  istek: OperationInput<'mevzuat.ozetUret'>;
  /** What is kept already. */
  ozet?: string | null;
  yz: { acik: boolean; ileti: string };
}

/** A short generated summary; without a writer it isn't offered. */
export function KisaOzet({ istek, ozet, yz }: Props) {
  const summarise = useApiMutation('mevzuat.ozetUret', {
    onError: notifyError,
    // The call can succeed without having generated a summary; ileti then appears as information
    // instead of success.
    onSuccess: ({ durum, ileti }) => (durum === 'uretildi' ? notifySuccess(ileti) : notifyInfo(ileti)),
  });
  const text = ozet ?? summarise.data?.ozet;
  // A summary stays readable when generating is off; only when both are lacking is the box left
  // out.
  if (!text && !yz.acik) return null;
  return (
    <div className="flex flex-wrap items-start justify-between gap-2 rounded-md bg-hover p-3 text-sm">
      <p className="min-w-0 flex-1">{text ?? yz.ileti}</p>
      {yz.acik && (
        <ActionButton
          variant="ghost"
          size="sm"
          permission="edit"
          module="uyum"
          disabled={summarise.isPending}
          onClick={() => summarise.mutate(istek)}
        >
          <SparklesIcon />
          {summarise.isPending ? 'Özetleniyor…' : 'Kısa özet iste'}
        </ActionButton>
      )}
    </div>
  );
}
