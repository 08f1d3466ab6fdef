/*
 * Shows a statement's lines in a table with filters, row actions and the dialogs those actions
 * open. The lines come from the caller, while their cash flow classes are queried here and joined
 * by line id. A row action puts its line, or a value built from it, into an opened-state holder,
 * and the matching dialog is drawn from that holder at the bottom. Removing a match and marking a
 * line as unmatched go through a prompt for a reason instead.
 */
import { useMemo, useState } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { FilterValues } from '#renderer/app/context/url-filters.ts';
import { CASH_FLOW_CLASS_LABELS } from '#shared/analiz/tablolar/cash-flow-classes.ts';
import type { LineFlowClass, StatementLine } from '#shared/contracts/nakit/statement-lines.ts';
import type { StatementSummary } from '#shared/contracts/nakit/statements.ts';
import { APPLIED_HINT, isMatched, MATCH_STATUS_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { selectFilter } from '../../common/filters.tsx';
import { EkstreKuralFormu, type RuleDraft, satirdanKural } from '../rules/rule-form.tsx';
import { ARCHIVED_REASON, lineText, periodText } from '../texts.ts';
import { lineColumns } from './columns.tsx';
import { ApplyDialog, FlowClassDialog, MatchDialog, namedLine } from './dialogs.tsx';

/**
 * The first arguments are the keys under which the chosen values are read when the lines are
 * filtered, so renaming one means changing that code too.
 */
const FILTERS = [
  selectFilter('durum', 'Eşleşme', 'Bütün satırlar', labelOptions(MATCH_STATUS_LABELS)),
  selectFilter('sinif', 'Nakit akış sınıfı', 'Bütün sınıflar', labelOptions(CASH_FLOW_CLASS_LABELS)),
];
const APART = { separatorBefore: true };

/**
 * Lines and classes arrive separately, and code that reads a class has to allow for a line that
 * has none yet.
 */
export function LineTable({
  statement,
  lines,
}: {
  statement: StatementSummary;
  lines: readonly StatementLine[];
}) {
  const { id: statementId, companyId, currency } = statement;
  const query = useApiQuery('statementLines.flowClasses', { statementId });
  // Before the answer arrives the Map is empty, so a lookup gives undefined instead of failing.
  // Memoising keeps the same Map between renders, which the filtering below depends on for its own
  // memo.
  const classes = useMemo(() => new Map(query.data?.lines.map((one) => [one.lineId, one])), [query.data]);
  // Held in component state, so the filters start empty again when the table is mounted anew.
  const [filters, setFilters] = useState<FilterValues>({});
  const editReason = usePermission().reasonFor('edit', 'nakit');
  const [matching, applying] = [useOpened<StatementLine>(), useOpened<StatementLine>()];
  // Carries the class record along with the line, because FlowClassDialog cannot work without
  // both.
  const correcting = useOpened<{ line: StatementLine; current: LineFlowClass }>();
  const ruling = useOpened<RuleDraft>();
  const [unmatch, mark] = [
    useApiMutation('statementLines.unmatch'),
    useApiMutation('statementLines.markNoMatch'),
  ];
  // Asks for a reason before the match is removed. The promise from mutateAsync is returned, so a
  // failed call reaches useReasonAction as a rejection.
  const unmatching = useReasonAction<StatementLine>({
    title: () => 'Eşleşmeyi kaldır',
    description: (line) => lineText(line, currency),
    confirmLabel: 'Eşleşmeyi kaldır',
    success: 'Eşleşme kaldırıldı.',
    run: (line, reason) => unmatch.mutateAsync({ ...namedLine(statement, line), reason }),
  });
  // The description warns that the line stops counting as unmatched but stays in the cash flow, so
  // marking it does not remove its amount.
  const marking = useReasonAction<StatementLine>({
    title: () => 'Eşleşme yok olarak işaretle',
    description: (line) =>
      `${lineText(line, currency)}. Satır artık eşleşmemiş sayılmaz; nakit akışında kalır.`,
    confirmLabel: 'İşaretle',
    success: 'Satır işaretlendi.',
    run: (line, reason) => mark.mutateAsync({ ...namedLine(statement, line), reason }),
  });

  // Builds the menu of one line. The third argument of rowAction is the reason an action is
  // unavailable, or null, and the reasons are layered from the general to the particular.
  function actionsOf(line: StatementLine) {
    // An archived statement gives its own reason ahead of a missing permission, whatever the user
    // may edit.
    const blocked = statement.status === 'arsiv' ? ARCHIVED_REASON : editReason;
    // Adds the applied suggestion to the block: while it is in effect, matching, unmatching and
    // marking are held. Correcting the class uses blocked instead and stays possible on such a
    // line. Creating a rule uses the permission alone, so it also works from an archived
    // statement.
    const held = blocked ?? (line.applied?.effective ? APPLIED_HINT : null);
    // Undefined until the classes are loaded. Correcting is blocked then, while a rule can still
    // be started, with its class left for the user to choose.
    const current = classes.get(line.id);
    return [
      rowAction(isMatched(line) ? 'Başka kayıtla eşleştir…' : 'Elle eşleştir…', matching.show, held),
      rowAction('Eşleşmeyi kaldır', unmatching.ask, held ?? (isMatched(line) ? null : 'Satır eşleşmemiş.')),
      rowAction(
        'Eşleşme yok olarak işaretle',
        marking.ask,
        held ?? (line.matchStatus === 'yok' ? 'Satır zaten işaretli.' : null),
        APART,
      ),
      rowAction(
        'Nakit akış sınıfını düzelt…',
        () => current && correcting.show({ line, current }),
        blocked ?? (current ? null : 'Sınıflar yükleniyor.'),
        APART,
      ),
      rowAction(
        'Bu satırdan kural oluştur…',
        () => ruling.show(satirdanKural(line, current?.flowClass)),
        editReason,
      ),
    ];
  }
  // An empty filter lets every line through, and two set filters must both hold. A line without a
  // loaded class fails any class filter, because undefined equals no code.
  const shown = useMemo(
    () =>
      lines.filter(
        ({ id, matchStatus }) =>
          (!filters.durum || matchStatus === filters.durum) &&
          (!filters.sinif || classes.get(id)?.flowClass === filters.sinif),
      ),
    [lines, filters, classes],
  );
  // The error notice stands above the table and does not replace it, so a failed class query still
  // leaves the lines listed. The columns receive applying.show, which opens ApplyDialog from
  // within a row.
  return (
    <>
      {query.error && (
        <QueryErrorNotice what="Nakit akış sınıfları" error={query.error} onRetry={query.refetch} />
      )}
      <DataTable
        caption="Ekstre satırları"
        storageKey="nakit.ekstre-satirlari"
        exportScope={`${statement.accountLabel} · ${currency} · ${periodText(statement)}`}
        exportCompanyIds={[companyId]}
        // The classes need room too: without them the columns would be fitted for less.
        data={query.isPending ? undefined : shown}
        loading={query.isPending}
        columns={lineColumns(statement, classes, applying.show)}
        getRowId={idOf}
        rowActions={actionsOf}
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        emptyState={<EmptyState compact title="Süzgece uyan satır yok" />}
      />
      {matching.draw((line, frame) => (
        <MatchDialog {...{ statement, line }} {...frame} />
      ))}
      {applying.draw((line, frame) => (
        <ApplyDialog {...{ statement, line }} {...frame} />
      ))}
      {correcting.draw((item, frame) => (
        <FlowClassDialog statement={statement} {...item} {...frame} />
      ))}
      {ruling.draw((draft, frame) => (
        <EkstreKuralFormu companyId={companyId} draft={draft} {...frame} />
      ))}
      {unmatching.dialog}
      {marking.dialog}
    </>
  );
}
