/*
 * Offers a button that turns a step of a screen into a task, or shows the state of the task the
 * step already has. Which of the two appears depends on `durum`, which the caller supplies; a
 * successful conversion shows a toast but does not change that prop itself. Both the toast and the
 * state button lead to the task list.
 */
import { CircleCheckIcon, ListPlusIcon } from 'lucide-react';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { StepTaskState } from '#shared/contracts/takvim/gorev.ts';
import { TASK_STATUS_LABELS, type TaskPriority, type TaskSourceScreen } from '#shared/nakit/tasks.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { openTaskList } from './gorev-durumu.ts';

/**
 * What a screen tells about one step. Key and title are required; the optional parts are forwarded
 * as they are, without defaults.
 */
export interface GorevAdimi {
  anahtar: string;
  baslik: string;
  ufukGun?: number | null;
  vade?: string | null;
  sorumluRol?: string | null;
  oncelik?: TaskPriority | null;
  not?: string | null;
}

interface Props {
  kaynak: TaskSourceScreen;
  companyId: string | null | undefined;
  adim: GorevAdimi;
  /** The path back to the screen. */
  kaynakBaglantisi: string;
  /** From `useGorevDurumu`. */
  durum: StepTaskState | null | undefined;
  className?: string;
}

/** Turns a screen's step into a task; once it has one, tells how that stands. */
export function GoreveDonusturDugmesi({
  kaynak,
  companyId,
  adim,
  kaynakBaglantisi,
  durum,
  className,
}: Props) {
  const convert = useApiMutation('gorev.donustur', {
    onError: notifyError,
    // Renamed to `outcome` because `durum` is already the prop. The API can succeed without
    // creating anything, when the step has a task that this screen did not know of, so that case
    // gets its own message. Trailing dots are cut from the title since the sentence adds one:
    // "Call the bank..." becomes "Call the bank.".
    onSuccess({ durum: outcome, task }) {
      if (outcome === 'zaten-var') return notifyInfo('Bu adımın görevi zaten var; yeni görev açılmadı.');
      notifySuccess(
        `Görev oluşturuldu: ${task.title.replace(/[.…]+$/, '')}. Görevler listesi Günlük Finans ekranının Bugün sekmesindedir.`,
        { label: 'Görevleri aç', run: openTaskList },
      );
    },
  });
  // An open task is reported as created, any other status by its label. Lower-casing uses Turkish
  // rules, under which "I" becomes "ı" and "İ" becomes "i"; a status without a label falls back to
  // a general word.
  if (durum)
    return (
      <Button
        variant="ghost"
        size="sm"
        className={className}
        title="Bu adımın görevi var; Günlük Finans ekranının Bugün sekmesinde açın."
        onClick={openTaskList}
      >
        <CircleCheckIcon className="text-success" />
        {durum.status === 'acik'
          ? 'Görev oluşturuldu'
          : `Görev ${TASK_STATUS_LABELS[durum.status]?.toLocaleLowerCase('tr') ?? 'kayıtlı'}`}
      </Button>
    );
  const { anahtar, baslik, ufukGun, vade, sorumluRol, oncelik, not } = adim;
  // Renames the step's key for the request: `anahtar` is sent as `kaynakAnahtari`, next to the
  // screen it comes from and the path back.
  const step = {
    kaynak,
    kaynakAnahtari: anahtar,
    baslik,
    ufukGun,
    vade,
    sorumluRol,
    oncelik,
    not,
    kaynakBaglantisi,
  };
  // A missing company disables the button with a reason, and the check in `onClick` also narrows
  // the type, so the request carries a real company id. While a conversion is pending the button
  // is disabled, which keeps a second click from sending the step twice.
  return (
    <ActionButton
      variant="outline"
      size="sm"
      className={className}
      permission="create"
      module="nakit"
      disabled={convert.isPending}
      disabledReason={companyId ? null : 'Görev oluşturmak için üst çubuktan bir şirket seçin.'}
      onClick={() => companyId && convert.mutate({ ...step, companyId })}
    >
      <ListPlusIcon />
      {convert.isPending ? 'Oluşturuluyor…' : 'Göreve dönüştür'}
    </ActionButton>
  );
}
