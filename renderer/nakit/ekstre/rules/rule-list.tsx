/*
 * Lists a company's statement rules with their conditions and hit counts, and lets permitted users
 * add, edit, switch and recount them. The caller owns the query, and this component draws its
 * result and sends the mutations. Adding and editing share one form holder, while switching a rule
 * on or off goes through a prompt for a reason.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { idOf, namedRecord, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { StatementRule, StatementRuleList } from '#shared/contracts/nakit/statement-rules.ts';
import { formatInteger } from '#shared/text/display.ts';
import { className } from '../texts.ts';
import { EkstreKuralFormu, type RuleDraft } from './rule-form.tsx';
import { kosulMetni } from './rule-texts.ts';

const column = columnsOf<StatementRule>();
const WRAPPED = { wrap: true, givesWay: false };
/**
 * Shared by both toolbar buttons so that they require the same permission. The const assertion
 * keeps the values as literal types instead of plain strings.
 */
const EDITING = { permission: 'edit', module: 'nakit', size: 'sm', variant: 'outline' } as const;

/**
 * Looks at the stored status alone. An active rule that cannot be applied still counts as active,
 * so it can be switched off.
 */
const isActive = ({ status }: StatementRule) => status === 'aktif';
const switchLabel = (rule: StatementRule) => (isActive(rule) ? 'Pasife al' : 'Yeniden etkinleştir');

/**
 * The counts default to an empty record because the columns are also built before the query has
 * data. A rule without an entry gets undefined, not 0.
 */
const columnsWith = (hitCounts: Readonly<Record<string, number>> = {}) => [
  column.count('Öncelik', ({ priority }) => priority),
  column.text('Kural', ({ name }) => name, WRAPPED),
  column.text('Koşul', (rule) => [kosulMetni(rule), rule.notApplied].filter(Boolean).join('. '), WRAPPED),
  column.text('Nakit akış sınıfı', ({ flowClass }) => className(flowClass), WRAPPED),
  column.count('Satır', ({ id }) => hitCounts[id]),
  column.status(
    { aktif: 'Etkin', pasif: 'Pasif', bozuk: 'Uygulanmıyor' },
    (rule) => (isActive(rule) && rule.notApplied ? 'bozuk' : rule.status),
    'Durum',
    { aktif: 'success', bozuk: 'danger' },
  ),
];

/**
 * The row actions and both toolbar buttons depend on the same edit permission for this module.
 */
export function RuleList({
  companyId,
  query,
}: {
  companyId: string;
  query: UseQueryResult<StatementRuleList>;
}) {
  const editReason = usePermission().reasonFor('edit', 'nakit');
  // An empty draft opens the form for a new rule and a row's rule opens it for editing. A complete
  // rule fits because every field of a draft is optional.
  const form = useOpened<RuleDraft>();
  const setStatus = useApiMutation('statementRules.setStatus');
  // Started with mutate, whose promise nobody awaits, so errors are handled here. The status
  // change has no such handler because its promise is returned to useReasonAction.
  const recount = useApiMutation('statementRules.reapply', {
    onError: notifyError,
    // The message also names the lines classified by hand, to make clear that a recount leaves
    // them alone.
    onSuccess: ({ lineCount, matched, skippedManual }) =>
      notifySuccess(
        `${formatInteger(lineCount)} satırdan ${formatInteger(matched)} tanesi kurallarla sınıflanıyor; elle sınıflanan ${formatInteger(skippedManual)} satıra dokunulmadı.`,
      ),
  });
  // Title and button take their wording from the rule's present status, so one action covers both
  // directions.
  const switching = useReasonAction<StatementRule>({
    title: switchLabel,
    // Warns before confirming that lines in closed months change class as well.
    description: ({ name }) => `“${name}” kuralına uyan satırların sınıfı, kapalı aylarda da, hemen değişir.`,
    confirmLabel: switchLabel,
    // Tested against the rule as it was when the action was asked for, so an active rule here is
    // one that has just been switched off.
    success: (rule) => (isActive(rule) ? 'Kural pasife alındı.' : 'Kural yeniden etkinleştirildi.'),
    // The new status is the opposite of the one held by the rule in the row: "aktif" sends
    // "pasif", and anything else sends "aktif". The success text relies on the same test, so the
    // two must stay in step.
    run: (rule, reason) =>
      setStatus.mutateAsync({ ...namedRecord(rule), status: isActive(rule) ? 'pasif' : 'aktif', reason }),
  });
  // Built once and used in both the toolbar and the empty state, so the button behaves the same in
  // either place.
  const add = (
    <ActionButton {...EDITING} onClick={() => form.show({})}>
      Yeni kural
    </ActionButton>
  );
  return (
    <div className="grid grid-cols-1 gap-4">
      {query.data?.scanNote && <Notice>{query.data.scanNote}</Notice>}
      <CashTable
        {...tabloDurumu(query)}
        caption="Ekstre kuralları"
        storageKey="nakit.ekstre-kurallari"
        data={query.data?.rules}
        columns={columnsWith(query.data?.hitCounts)}
        getRowId={idOf}
        toolbar={
          <div className="flex gap-2">
            {add}
            <ActionButton
              {...EDITING}
              disabled={recount.isPending}
              onClick={() => recount.mutate({ companyId })}
            >
              Yeniden say
            </ActionButton>
          </div>
        }
        rowActions={(rule) => [
          rowAction<StatementRule>('Düzenle', form.show, editReason),
          rowAction(switchLabel(rule), switching.ask, editReason),
        ]}
        emptyState={
          <EmptyState
            title="Kural tanımlanmamış"
            description="Her ay tekrar eden hareketlerin sınıfını bir kez belirleyin."
            action={add}
          />
        }
      />
      {form.draw((draft, frame) => (
        <EkstreKuralFormu companyId={companyId} draft={draft} {...frame} />
      ))}
      {switching.dialog}
    </div>
  );
}
