/*
 * Four-part set of pieces for acting on one bank statement line: picking a matching record by
 * hand, applying the suggested match, and correcting the cash flow class, plus the helper that
 * names a line in API calls. Each dialog receives the statement, the line and the open/close
 * frame, and sends its own mutation. The manual match loads its candidates first, while the other
 * two work from data handed in by the caller. Results are reported as toasts, and the match and
 * class dialogs close themselves after a successful call.
 */
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { Notice } from '#kit/form/notice.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import { ReasonDialog } from '#kit/record/reason-dialog.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { CASH_FLOW_CLASS_CODES, CASH_FLOW_CLASS_LABELS } from '#shared/analiz/tablolar/cash-flow-classes.ts';
import type { LineCandidate, LineFlowClass, StatementLine } from '#shared/contracts/nakit/statement-lines.ts';
import type { StatementSummary } from '#shared/contracts/nakit/statements.ts';
import {
  FLOW_CLASS_SOURCE_LABELS,
  recordsPayment,
  SIMILARITY_BAND_LABELS,
} from '#shared/nakit/ekstre/vocabulary.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { DrawerFrame } from '../../common/text-form.tsx';
import { className, lineText } from '../texts.ts';

/**
 * The frame's open state and onOpenChange come from the caller, so a dialog asks to be closed
 * through the frame and holds no open flag of its own.
 */
interface Props extends DrawerFrame {
  statement: StatementSummary;
  line: StatementLine;
}

/**
 * The company comes from the statement, the id and version from the line. The line's version
 * travels with the call, so callers should pass the line as currently loaded. A caller that
 * spreads this first can still replace the version, as FlowClassDialog does.
 */
export const namedLine = ({ companyId }: StatementSummary, { id, version }: StatementLine) => ({
  companyId,
  lineId: id,
  version,
});

/**
 * The accessor gives the currency per candidate, so money cells are tied to the candidate's own
 * currency rather than to that of the statement.
 */
const column = columnsOf<LineCandidate>((candidate) => candidate.currency);

/**
 * A difference of 0 becomes null through ||, so an exact amount is not handed on as a zero. A day
 * gap of 0 is passed as it is.
 */
const CANDIDATE_COLUMNS = [
  column.text('Kayıt', ({ title }) => title, { wrap: true }),
  column.date('Tarih', ({ dueDate }) => dueDate),
  column.money('Tutar', ({ amountMinor }) => amountMinor),
  column.money('Tutar farkı', ({ amountDifferenceMinor }) => amountDifferenceMinor || null),
  column.count('Gün farkı', ({ gapDays }) => gapDays),
  column.text('Benzerlik', ({ band }) => SIMILARITY_BAND_LABELS[band]),
];

/**
 * Candidates are fetched for the named line and listed with a choose button in each row. Choosing
 * one sends the same line name plus the candidate's key.
 */
export function MatchDialog({ statement, line, ...frame }: Props) {
  const named = namedLine(statement, line);
  // Tied to the open flag, so a closed dialog that is still mounted does not ask for candidates.
  const query = useApiQuery('statementLines.candidates', named, { enabled: frame.open });
  const match = useApiMutation('statementLines.match', {
    onError: notifyError,
    // A note from the answer takes the place of the standard text. The dialog closes here and not
    // on error, so after a failed match the user can choose another candidate.
    onSuccess({ matchNote }) {
      notifySuccess(matchNote ?? 'Satır eşleştirildi.');
      frame.onOpenChange(false);
    },
  });
  // Lives inside the component because it needs the line name and the mutation. All rows share
  // that one mutation, so while a match is pending every button is disabled and a second candidate
  // cannot be sent.
  const choice = ({ key }: LineCandidate) => (
    <Button
      size="sm"
      variant="outline"
      disabled={match.isPending}
      onClick={() => match.mutate({ ...named, candidateKey: key })}
    >
      Eşleştir
    </Button>
  );
  return (
    <WideDialog
      dirty={false}
      {...frame}
      title="Elle eşleştir"
      description={lineText(line, statement.currency)}
      width={1000}
    >
      <DataTable
        {...tabloDurumu(query)}
        caption="Bu harekete uyabilecek kayıtlar"
        data={query.data?.candidates}
        columns={[...CANDIDATE_COLUMNS, { id: 'sec', header: 'İşlem', cell: choice }]}
        getRowId={({ key }) => key}
        exportable={false}
        maxHeight={380}
        emptyState={
          <EmptyState
            compact
            title="Uyan kayıt yok"
            description={`Bu yönde ${query.data?.openCount ?? 0} açık kayıt var; tutarı tutan ya da vadesi yakın olanı yok. Önce taksiti, çeki ya da kalemi girin veya satırı “Eşleşme yok” olarak işaretleyin.`}
          />
        }
      />
    </WideDialog>
  );
}

/**
 * Tells the user before confirming what applying will do. The order of the cases matters:
 * recording a payment wins, then a partial settlement with a remainder, and what is left closes
 * the whole record.
 */
function effectOf({ suggestion, matched, amountMinor }: StatementLine, currency: string): string {
  // The sign is dropped because the texts and the comparison with the matched amount need the size
  // of the movement: -15000 is treated as 15000.
  const moved = Math.abs(amountMinor);
  if (suggestion && recordsPayment(suggestion.action))
    return `“${matched?.title}” için hareketin tarihiyle ${formatMoneyMinor(moved, currency)} ödeme kaydedilecek.`;
  // A remainder of 0 or none at all falls through to full closing. With a movement of 10000 and a
  // remainder of 2000, the text says that 10000 counts as realised and 2000 stays in the cash
  // plan.
  const rest = suggestion?.restMinor;
  if (rest)
    return `“${matched?.title}” kaydının ${formatMoneyMinor(moved, currency)} tutarı gerçekleşti sayılacak; kalan ${formatMoneyMinor(rest, currency)} nakit planında bekleyecek.`;
  // Warns when the record closes in full although the amounts differ. For a movement of -10000 and
  // a record of 12000, moved is 10000, so the sentence names 12000 as the amount that closes.
  const differs =
    matched?.amountMinor === moved
      ? ''
      : ` Kaydın tutarı ${formatMoneyMinor(matched?.amountMinor, currency)}; hareketle tutmadığı hâlde tamamı kapanır.`;
  return `“${matched?.title}” sonuçlandırılacak ve nakit planından çıkacak.${differs}`;
}

/**
 * The confirmation text joins the line's description with effectOf, so it has to follow any change
 * in what applying does. The call itself sends just the line's name and version, not the
 * suggestion.
 */
export function ApplyDialog({ statement, line, ...frame }: Props) {
  const apply = useApiMutation('statementLines.apply', {
    onError: notifyError,
    onSuccess: () => notifySuccess('Öneri uygulandı.'),
  });
  return (
    <ConfirmDialog
      {...frame}
      title={line.suggestion?.title ?? 'Öneriyi uygula'}
      description={`${lineText(line, statement.currency)}. ${effectOf(line, statement.currency)}`}
      confirmLabel="Uygula"
      onConfirm={() => apply.mutate(namedLine(statement, line))}
    />
  );
}

/**
 * Choosing this asks for the correction to be removed. Its value must stay outside
 * CASH_FLOW_CLASS_CODES, because confirm tells a real class from a removal by whether a class code
 * comes back.
 */
const BACK_TO_RULE = { value: 'kural', label: 'Kural sınıfına dön (düzeltmeyi kaldır)' };

/**
 * Needs the line's loaded class record besides the line: it supplies the rule's class and basis
 * for the notice, and the version that is sent.
 */
export function FlowClassDialog({ statement, line, current, ...frame }: Props & { current: LineFlowClass }) {
  const { ruleClass, ruleSource, ruleBasis, overridden, version } = current;
  // An existing correction is preselected. Otherwise the field starts empty, so the rule's class
  // is not confirmed by accident.
  const [choice, setChoice] = useState<string>(overridden ? current.flowClass : '');
  const [refused, setRefused] = useState(false);
  const correct = useApiMutation('statementLines.setFlowClass');
  async function confirm(reason: string) {
    // Remembers that confirming was tried without a class. The error also requires an empty
    // choice, so it disappears as soon as a class is picked.
    setRefused(!choice);
    if (!choice) return;
    const flowClass = chosenOf(CASH_FLOW_CLASS_CODES, choice);
    try {
      // The version after the spread replaces the one from namedLine: with a line at version 4 and
      // a class record at version 2, 2 is sent. Swapping the two would send the line's version
      // instead.
      await correct.mutateAsync({ ...namedLine(statement, line), version, flowClass, reason });
      notifySuccess(
        flowClass
          ? `Satırın sınıfı "${className(flowClass)}" olarak kaydedildi.`
          : 'Düzeltme kaldırıldı; satır kural sınıfına döndü.',
      );
      // Reached after the awaited call succeeds. A failure goes to the catch, which shows the
      // error and leaves the frame open, so the choice is kept.
      frame.onOpenChange(false);
    } catch (error) {
      notifyError(error);
    }
  }
  return (
    <ReasonDialog
      {...frame}
      title="Nakit akış sınıfını düzelt"
      description={`${lineText(line, statement.currency)}. Düzeltme yalnız bu satıra uygulanır; program kuralı öğrenmez ve diğer satırları değiştirmez.`}
      confirmLabel="Sınıfı kaydet"
      onConfirm={confirm}
    >
      <Notice>{`Kural sınıfı: ${className(ruleClass)} (${FLOW_CLASS_SOURCE_LABELS[ruleSource]}: ${ruleBasis})`}</Notice>
      <SelectField
        required
        label="Yeni sınıf"
        emptyLabel="Seçin"
        error={refused && !choice ? 'Yeni sınıfı seçin.' : null}
        options={[...labelOptions(CASH_FLOW_CLASS_LABELS), ...(overridden ? [BACK_TO_RULE] : [])]}
        value={choice}
        onChange={setChoice}
      />
    </ReasonDialog>
  );
}
