/*
 * Offers the two buttons that save the shown analysis as a record and freeze it. Freezing needs a
 * record, so from the live calculation it saves first and then freezes what the save returned. The
 * reason dialog of useReasonAction stands between the click and that sequence.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import type { AuditScope } from '../frame/scope.ts';

export function SaveButtons({
  scope: { target, kayitId },
  overview: { record },
}: {
  scope: AuditScope;
  overview: AuditOverview;
}) {
  const save = useApiMutation('denetim.analiz');
  const freeze = useApiMutation('denetim.dondur');
  const { ask, dialog } = useReasonAction<typeof record>({
    title: () => 'Bu analizi dondur',
    description: () =>
      'Dondurulan analiz bir daha değiştirilemez; bulgular ve kanıt listesi bu günkü hâliyle saklanır. Canlı hesaptaysanız önce kayıt oluşturulur. Gerekçeyi yazın (ör. “KURGAN bilgi isteme yazısı geldi”).',
    confirmLabel: 'Dondur',
    success: 'Analiz donduruldu; anlık görüntü artık değiştirilemez.',
    // The record passed to ask arrives here as shown. When it is null or undefined, the analysis
    // is saved first, and the freeze must wait for that answer because it needs the new id and
    // version. An existing record skips the save and is frozen with its own id and version.
    async run(shown, reason) {
      const { id, version } = shown ?? (await save.mutateAsync(target));
      return freeze.mutateAsync({ id, version, reason });
    },
  });
  // Passed to then together with notifyError, so a failed save ends in a toast instead of an
  // unhandled rejection.
  const saved = () =>
    notifySuccess('Denetim riski analizi kaydedildi. Geçmiş listesinden açabilir veya dondurabilirsiniz.');
  // A running save disables both buttons, as freezing may start a save itself.
  return (
    <>
      <ActionButton
        permission="create"
        module="uyum"
        disabled={save.isPending}
        disabledReason={kayitId && 'Kayıtlı bir analiz gösteriliyor; yeni kayıt için canlı hesaba dönün.'}
        onClick={() => save.mutateAsync(target).then(saved, notifyError)}
      >
        Analizi kaydet
      </ActionButton>
      <ActionButton
        variant="outline"
        permission="edit"
        module="uyum"
        disabled={save.isPending || freeze.isPending}
        disabledReason={record?.frozen ? 'Dondurulmuş kayıt değiştirilemez; canlı hesaba dönün.' : null}
        onClick={() => ask(record)}
      >
        Bu analizi dondur
      </ActionButton>
      {dialog}
    </>
  );
}
