/*
 * Builds the entries of a row's menu that change its status, and the one dialog that asks for the
 * reason. Choosing an entry packs the row, the target status and the texts into a question;
 * confirming it sends the write with the typed reason. Texts and the destructive mark come from
 * one table, so menu and dialog agree. An entry does no more than open the dialog, so a screen
 * must render the dialog as well as the actions.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { useWrite, type Write } from '#renderer/app/api/write.ts';

interface StatusTarget {
  /** The entry of the menu, and the button that confirms it. */
  action: string;
  description: string;
  success: string;
  /** It takes the right to archive. */
  destructive?: true;
}

const REOPEN = {
  action: 'Yeniden etkinleştir',
  description: 'Kayıt yeniden listelere ve hesaplara katılır.',
  success: 'Kayıt yeniden etkin.',
};
const KEPT = 'Kayıt ve geçmişi silinmez; yeniden etkinleştirilebilir.';

const TARGETS = {
  aktif: REOPEN,
  bekliyor: REOPEN,
  iade_bekliyor: REOPEN,
  tamamlandi: {
    action: 'Tamamlandı',
    description: 'Yenileme takipten çıkar ve uyarısı kapanır.',
    success: 'Yenileme tamamlandı.',
  },
  alindi: {
    action: 'Geri alındı',
    description: 'Kefalet belgesi geri alınmış sayılır.',
    success: 'Kefalet geri alındı olarak işaretlendi.',
  },
  iade: {
    action: 'İade alındı',
    description: `Teminat toplamlardan çıkar. ${KEPT}`,
    success: 'Teminat iade alındı olarak işaretlendi.',
    destructive: true,
  },
  kapali: {
    action: 'Kapat',
    description: `Kapalı kayıt listede kalır ancak hesaplara katılmaz. ${KEPT}`,
    success: 'Kayıt kapatıldı.',
    destructive: true,
  },
  iptal: {
    action: 'İptal et',
    description: `Kayıt takipten çıkar. ${KEPT}`,
    success: 'Kayıt iptal edildi.',
    destructive: true,
  },
  arsiv: {
    action: 'Arşive al',
    description: `Kayıt yalnız “Arşivdekileri göster” ile görülür. ${KEPT}`,
    success: 'Kayıt arşive alındı.',
    destructive: true,
  },
} as const satisfies Record<string, StatusTarget>;

/**
 * The keys of the table are the statuses, so a new status can't be added without its texts.
 */
export type RecordStatus = keyof typeof TARGETS;

export interface BankRecord {
  id: string;
  /**
   * Goes out with the write as the row held it when the entry was chosen.
   */
  version: number;
  status: RecordStatus;
  /** Banks belong to no company. */
  companyId?: string;
}

interface Question {
  row: BankRecord;
  status: RecordStatus;
  label: string;
  description: string;
}

interface Options<Row> {
  contract: Write;
  /** The one in which a record lives comes first. */
  statuses: readonly RecordStatus[];
  /** Why this user changes none of these records. */
  lockedReason?: string | null | undefined;
  /** Says more than the usual text of what follows. */
  describe?: ((row: Row, status: RecordStatus) => Promise<string | undefined>) | undefined;
}

/** The entries of a row's menu that change its status, and the dialog that asks for their reason. */
export function useStatusAction<Row extends BankRecord>({
  contract,
  statuses,
  lockedReason,
  describe,
}: Options<Row>) {
  const write = useWrite(contract);
  const { reasonFor } = usePermission();
  // The declared return type widens the literal entries, so that `destructive` can be read on
  // those that lack it.
  const targetOf = ({ status }: Pick<Question, 'status'>): StatusTarget => TARGETS[status];
  const { ask, dialog } = useReasonAction<Question>({
    title: (question) => `${question.label}: ${targetOf(question).action}`,
    description: ({ description }) => description,
    confirmLabel: (question) => targetOf(question).action,
    destructive: (question) => targetOf(question).destructive ?? false,
    success: (question) => targetOf(question).success,
    run: ({ row: { id, version, companyId }, status }, reason) =>
      write({ id, version, companyId, status, reason }),
  });

  const [living] = statuses;
  // The living status leads to all the others; any other status leads to the living one and the
  // archive. With aktif, kapali, iade, arsiv: a kapali row offers aktif and arsiv, an arsiv row
  // offers aktif alone.
  const reachable = (from: RecordStatus) =>
    statuses.filter((to) => to !== from && (from === living || to === living || to === 'arsiv'));
  const actions = (row: Row, label: string): RowAction<Row>[] =>
    reachable(row.status).map((status, index) => {
      const { action, description, destructive = false } = targetOf({ status });
      // The caller's lock is named first, then a missing right to edit; the right to delete counts
      // for destructive targets alone.
      return {
        label: action,
        destructive,
        separatorBefore: index === 0,
        disabledReason:
          lockedReason ?? reasonFor('edit', 'banka') ?? (destructive ? reasonFor('delete', 'banka') : null),
        // The dialog opens after `describe` has answered; undefined falls back to the table's
        // text, and a rejection leaves the dialog closed.
        onSelect: async () =>
          ask({ row, status, label, description: (await describe?.(row, status)) ?? description }),
      };
    });
  return { actions, dialog };
}
