/*
 * Changes the phase or the status of a process after asking for a reason. A row action or a direct
 * call hands a process and a step to ask, the dialog takes its wording from STEPS, and run chooses
 * between two mutations. A component using the hook must render the returned dialog, or the
 * question never appears.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import type { KurulusDetayView } from '#shared/contracts/tesvik/kurulus/processes.ts';
import { isRunningPhase } from '#shared/tesvik/kurulus/vocabulary.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

type Process = KurulusDetayView['process'];

const STEPS = {
  tamamla: {
    label: 'Süreci tamamla',
    question: 'tamamlansın mı?',
    detail: 'Tamamlanan sürecin adımları değiştirilemez; gerekirse süreci yeniden açabilirsiniz.',
    done: 'Süreç tamamlandı.',
  },
  vazgec: {
    label: 'Süreçten vazgeç',
    question: 'işleminden vazgeçilsin mi?',
    detail: 'Kayıtlar silinmez; süreç açık işler arasından çıkar.',
    done: 'Süreçten vazgeçildi.',
  },
  yenidenAc: {
    label: 'Süreci yeniden aç',
    question: 'yeniden açılsın mı?',
    detail: 'Adımlar ve yanıtlar yeniden düzenlenebilir.',
    done: 'Süreç yeniden açıldı.',
  },
  arsivle: {
    label: 'Arşive al',
    question: 'arşive alınsın mı?',
    detail: 'Kayıt silinmez; arşivdekiler gösterildiğinde listede görünür.',
    done: 'Süreç arşive alındı.',
  },
  etkinlestir: {
    label: 'Yeniden etkinleştir',
    question: 'yeniden etkinleştirilsin mi?',
    detail: 'Süreç etkin listeye döner.',
    done: 'Süreç yeniden etkinleştirildi.',
  },
} as const;
type Step = keyof typeof STEPS;

/**
 * Holds just the steps that change the phase; archiving and reactivating change the status
 * instead. Reopening leads to 'hazirlik' whatever phase the process was in before.
 */
const PHASES = { tamamla: 'tamamlandi', vazgec: 'vazgecildi', yenidenAc: 'hazirlik' } as const;
/**
 * Marks the two steps shown as destructive, in the menu and in the dialog alike.
 */
const closes = (step: Step) => step === 'vazgec' || step === 'arsivle';

/** Completing, abandoning, reopening and archiving a process, each with its reason. */
export function useProcessActions() {
  const { reasonFor } = usePermission();
  const setPhase = useApiMutation('kurulus.asamaDegistir');
  const setStatus = useApiMutation('kurulus.durumDegistir');
  const { ask, dialog } = useReasonAction<{ process: Process; step: Step }, unknown>({
    title: ({ process, step }) => `${process.title} ${STEPS[step].question}`,
    description: ({ step }) => `${STEPS[step].detail} Gerekçe sürüm geçmişine yazılır.`,
    confirmLabel: ({ step }) => STEPS[step].label,
    destructive: ({ step }) => closes(step),
    success: ({ step }) => STEPS[step].done,
    run: ({ process: { companyId, id, version }, step }, reason) => {
      // Both mutations take this same base, including the version of the process as the caller had
      // it loaded.
      const change = { companyId, id, version, reason };
      // Status steps leave here, which also narrows step to the keys of PHASES; without the early
      // return the lookup below would not type-check.
      if (step === 'arsivle' || step === 'etkinlestir')
        return setStatus.mutateAsync({ ...change, status: step === 'arsivle' ? 'arsiv' : 'aktif' });
      return setPhase.mutateAsync({ ...change, phase: PHASES[step] });
    },
  });

  // Archiving needs the right to edit and the right to delete, the other steps only the first. The
  // edit reason is given first if both are missing.
  const action = (process: Process, step: Step): RowAction<unknown> => ({
    label: STEPS[step].label,
    destructive: closes(step),
    disabledReason:
      reasonFor('edit', 'tesvik') ?? (step === 'arsivle' ? reasonFor('delete', 'tesvik') : null),
    onSelect: () => ask({ process, step }),
  });
  return {
    ask,
    dialog,
    // An archived process can only be reactivated, so its phase cannot be changed from this menu.
    // Otherwise a running one can be abandoned and an ended one reopened, and both can be
    // archived. Completing is not offered here; the detail page asks for it directly.
    rowActions: (process: Process) =>
      process.status === 'arsiv'
        ? [action(process, 'etkinlestir')]
        : [
            action(process, isRunningPhase(process.phase) ? 'vazgec' : 'yenidenAc'),
            action(process, 'arsivle'),
          ],
  };
}
