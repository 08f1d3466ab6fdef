/*
 * Works out what can be done with a finding and supplies the dialogs for it. Resolving, accepting
 * and reopening share one hook and ask for a reason first, while making a task is sent at once.
 * The caller has to render dialogs besides offering the actions, or a reason could not be entered.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { BULGU_DURUM_ADLARI } from '#shared/bulgu/labels.ts';
import type { Bulgu } from '#shared/contracts/denetim/bulgu.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

export interface FindingAction {
  label: string;
  /**
   * Null leaves the action usable; a text disables it and says why.
   */
  disabledReason: string | null;
  onSelect(finding: Bulgu): void;
}

/**
 * Calls hooks itself, so it must run unconditionally and in a fixed order. That is why all three
 * settlings are prepared on each render and the status picks among them only later.
 */
function useSettling(
  operation: 'bulgu.cozuldu' | 'bulgu.kabulEt' | 'bulgu.yenidenAc',
  label: string,
  success: string,
  description: string,
) {
  const { mutateAsync } = useApiMutation(operation);
  const { ask, dialog } = useReasonAction<Bulgu>({
    success,
    confirmLabel: label,
    title: ({ title }) => title,
    description: () => description,
    run: ({ id, version }, reason) => mutateAsync({ id, version, reason }),
  });
  return { label, dialog, onSelect: ask, disabledReason: usePermission().reasonFor('edit', 'uyum') };
}

/** What can be done with a finding in its status. */
export function useFindingActions() {
  const { reasonFor } = usePermission();
  const resolve = useSettling(
    'bulgu.cozuldu',
    'Çözüldü olarak kapat',
    `Bulgu kapatıldı. Gerekçe denetim izine yazıldı; bulgu silinmedi, "${BULGU_DURUM_ADLARI.cozuldu}" süzgecinden görülür.`,
    'Kontrol aynı sorunu yeniden bulursa bulgu tekrar açılır.',
  );
  const accept = useSettling(
    'bulgu.kabulEt',
    'Kabul et',
    `Bulgu kabul edildi (ertelendi). Gerekçe denetim izine yazıldı; bulgu açık sayılmaz, "${BULGU_DURUM_ADLARI.kabul}" süzgecinden görülür.`,
    'Kabul edilen bulgu, yeniden bulunsa da açık sayılmaz.',
  );
  const reopen = useSettling(
    'bulgu.yenidenAc',
    'Yeniden aç',
    'Bulgu yeniden açıldı.',
    'Bulgu açık bulgular arasına döner.',
  );
  const convert = useApiMutation('bulgu.goreveDonustur', {
    onError: notifyError,
    // A finding that already has a task is not an error; the user is just told so.
    onSuccess: ({ durum }) =>
      notifySuccess(durum === 'olusturuldu' ? 'Görev açıldı.' : 'Bu bulgunun görevi zaten var.'),
  });
  // Built for each finding, because the missing company is checked before the user's right to
  // create.
  const toTask = ({ companyId }: Bulgu): FindingAction => ({
    label: 'Göreve dönüştür',
    disabledReason: companyId
      ? reasonFor('create', 'nakit')
      : 'Şirkete bağlı olmayan bulgudan görev açılamaz.',
    onSelect: ({ id, version }) => convert.mutate({ id, version, vade: null }),
  });
  // The status indexes an object of lists, so an accepted finding can be reopened or resolved, a
  // resolved one only reopened. The dialogs don't depend on the status and stay mounted when a
  // finding changes it.
  return {
    actionsOf: (finding: Bulgu): FindingAction[] =>
      ({ acik: [toTask(finding), resolve, accept], kabul: [reopen, resolve], cozuldu: [reopen] })[
        finding.status
      ],
    dialogs: (
      <>
        {resolve.dialog}
        {accept.dialog}
        {reopen.dialog}
      </>
    ),
  };
}
