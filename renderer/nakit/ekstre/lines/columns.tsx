/*
 * Builds the columns for the lines of a saved statement: the movement, its matched record, the
 * suggested action and its cash flow class. The caller passes the classes in a map keyed by line
 * id and handles the click on a suggestion, so nothing is changed from here. Several columns pair
 * a plain text value with a richer cell, and the two should be kept in step.
 */
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useOpenSource } from '#renderer/app/links/use-links.ts';
import type { LineFlowClass, StatementLine } from '#shared/contracts/nakit/statement-lines.ts';
import type { StatementSummary } from '#shared/contracts/nakit/statements.ts';
import { FLOW_CLASS_SOURCE_LABELS, MATCH_STATUS_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import { joined } from '../../../banka/frame/lookups.ts';
import { Dash } from '../../common/columns.tsx';
import { ARCHIVED_REASON, className } from '../texts.ts';

/**
 * Both automatic and manual matches count as success; the badge's label tells them apart.
 */
const TONES = { eslesmedi: 'warning', otomatik: 'success', manuel: 'success', yok: 'neutral' } as const;

const wordsOf = ({ description, counterparty }: StatementLine) => joined(description, counterparty);

/**
 * Shows the match status and then what became of the matched record. A closed record is explained
 * only if this line's application isn't in effect: either the movement is already recorded as that
 * payment, or the record is no longer open. When the application is in effect, its own badge with
 * the date is enough.
 */
function MatchCell({ line: { matched, applied, matchStatus, matchNote } }: { line: StatementLine }) {
  const openSource = useOpenSource();
  return (
    <div className="grid justify-items-start gap-1">
      {matched && (
        <button
          type="button"
          className="text-left text-accent text-xs hover:underline"
          onClick={() => openSource({ table: matched.table, id: matched.id, label: matched.title })}
        >
          {matched.title}
        </button>
      )}
      <StatusBadge
        label={MATCH_STATUS_LABELS[matchStatus]}
        tone={TONES[matchStatus]}
        description={matchNote ?? undefined}
      />
      {matched?.state === 'kapali' &&
        !applied?.effective &&
        (matched.recorded ? (
          <StatusBadge
            tone="success"
            label="Zaten kayıtlı"
            description="Hareket bu ödemenin kendisidir; satır için yapılacak bir şey yok."
          />
        ) : (
          <StatusBadge tone="warning" label="Kayıt artık açık değil" />
        ))}
      {matched?.state === 'yok' && <StatusBadge tone="danger" label="Kayıt bulunamadı" />}
      {applied?.effective && <StatusBadge tone="success" label={`Uygulandı · ${formatDate(applied.at)}`} />}
      {applied?.effective === false && (
        <StatusBadge
          tone="info"
          label="Uygulama geri alındı"
          description="Önerinin ürettiği ödeme geri alınmış veya kalem yeniden açılmış."
        />
      )}
    </div>
  );
}

/**
 * A class that came from the default source is muted, so that deliberate ones stand out. The
 * tooltip gives the source and its basis, and a user's rule adds its name, account code,
 * counterparty and note. A line without a class shows a dash.
 */
function FlowClassCell({ of }: { of: LineFlowClass | undefined }) {
  if (!of) return <Dash />;
  const { flowClass, source, basis, overridden, userRule } = of;
  return (
    <div className="text-xs" title={`${FLOW_CLASS_SOURCE_LABELS[source]}: ${basis}`}>
      <div className={source === 'varsayilan' ? 'text-muted' : 'font-medium'}>{className(flowClass)}</div>
      {overridden && <div className="text-muted">Düzeltildi</div>}
      {userRule && (
        <div className="text-muted">
          <div>{`Kural: ${userRule.name}`}</div>
          <div>{joined(userRule.accountCode, userRule.counterparty)}</div>
          <div className="line-clamp-1" title={userRule.note ?? undefined}>
            {userRule.note}
          </div>
        </div>
      )}
    </div>
  );
}

/**
 * Depends on the statement as well as the lines: its currency formats the amounts and its archived
 * status disables the suggestions.
 */
export function lineColumns(
  { currency, status }: StatementSummary,
  classes: ReadonlyMap<string, LineFlowClass>,
  onApply: (line: StatementLine) => void,
): DataColumn<StatementLine>[] {
  const column = columnsOf<StatementLine>(() => currency);
  // Shared by the text columns: they wrap and don't give way, unlike the balance column, which is
  // allowed to.
  const wrapped = { wrap: true, givesWay: false };
  return [
    column.date('Tarih', ({ txDate }) => txDate),
    {
      ...column.text('Açıklama', wordsOf, wrapped),
      cell: (line) => <div className="min-w-32 text-xs">{wordsOf(line)}</div>,
    },
    column.money('Tutar', ({ amountMinor }) => amountMinor),
    column.money('Bakiye', ({ balanceAfterMinor }) => balanceAfterMinor, { givesWay: true }),
    {
      ...column.text(
        'Eşleşen kayıt',
        ({ matchStatus, matched }) => joined(MATCH_STATUS_LABELS[matchStatus], matched?.title),
        wrapped,
      ),
      cell: (line) => <MatchCell line={line} />,
    },
    {
      id: 'oneri',
      header: 'Öneri',
      // A line without a suggestion leaves the cell empty. An archived statement blocks the action
      // before the suggestion's own reason is considered. The column holds a button rather than
      // data, so it is left out of exports.
      cell: (line) =>
        line.suggestion && (
          <ActionButton
            size="sm"
            variant="outline"
            className="h-auto whitespace-normal py-1"
            permission="edit"
            module="nakit"
            disabledReason={status === 'arsiv' ? ARCHIVED_REASON : line.suggestion.disabledReason}
            onClick={() => onApply(line)}
          >
            {line.suggestion.title}
          </ActionButton>
        ),
      meta: { ...wrapped, exportable: false },
    },
    {
      ...column.text('Nakit akış sınıfı', ({ id }) => className(classes.get(id)?.flowClass ?? ''), wrapped),
      // The cell passes on a missing class as undefined to get the dash, while the text value
      // above falls back to an empty class name.
      cell: ({ id }) => <FlowClassCell of={classes.get(id)} />,
    },
  ];
}
