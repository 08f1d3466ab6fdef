/*
 * Shows one bank statement with its totals and lines, and offers two actions on it: matching the
 * lines again and entering the closing balance. One query by `id` supplies the statement, its
 * lines and a balance proposal, and the display waits for that data. The proposal goes through
 * `useOpened` into a drawer form, which asks for the blocked amount and sends it with the
 * statement's company and id. An archived statement stays readable, but both actions are disabled
 * with the same reason.
 */
import { ArrowLeftIcon } from 'lucide-react';
import { requiredMoney } from '#kit/fields/field-conversion.ts';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { BalanceProposal, StatementSummary } from '#shared/contracts/nakit/statements.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { Facts } from '../../banka/frame/facts.tsx';
import { type DrawerFrame, moneyText, TextForm } from '../common/text-form.tsx';
import { LineTable } from './lines/line-table.tsx';
import { ARCHIVED_REASON, periodText } from './texts.ts';

export function StatementDetail({ id, onBack }: { id: string; onBack(): void }) {
  const query = useApiQuery('bankStatements.get', { id });
  // Carries the proposal from the button to the form: `show(balance)` hands it over on the click,
  // and `draw` passes it on to `ClosingBalanceForm`.
  const entering = useOpened<BalanceProposal>();
  const rematch = useApiMutation('bankStatements.rematch', {
    onError: notifyError,
    // A `matched` of 0 is falsy, so a run that succeeds without finding anything gets the neutral
    // toast with advice. With 4 matched and 6 remaining, the success toast says that 4 lines
    // matched and 6 are still unmatched.
    onSuccess: ({ matched, remaining }) =>
      matched
        ? notifySuccess(`${matched} satır otomatik eşleşti; ${remaining} satır eşleşmeden kaldı.`)
        : notifyInfo(
            'Yeni eşleşme bulunamadı. Yeni taksit, çek veya tahsilat kalemi girdiyseniz tekrar deneyin.',
          ),
  });
  // Built before the early return because both branches use it: the user can leave while the
  // statement loads or after it failed.
  const back = (
    <Button variant="ghost" size="sm" className="mr-auto" onClick={onBack}>
      <ArrowLeftIcon />
      Bütün ekstreler
    </Button>
  );
  // Tests for data before it looks at the error, so the error notice takes the page only when
  // there is nothing to show. Without data and without an error the skeleton stands in.
  if (!query.data)
    return (
      <div className="grid gap-4">
        {back}
        {query.error ? (
          <QueryErrorNotice what="Ekstre" error={query.error} onRetry={query.refetch} />
        ) : (
          <Skeleton className="h-80" />
        )}
      </div>
    );

  const { statement, lines, balance } = query.data;
  const { companyId, currency } = statement;
  // One value does three jobs: it disables both buttons, explains why, and fills the warning
  // notice. Null means the statement is not archived.
  const archived = statement.status === 'arsiv' ? ARCHIVED_REASON : null;
  // Sums one direction of the signed line amounts by clamping the other to 0. For lines of 500,
  // -200 and 300, `Math.max` gives 500 + 0 + 300 = 800 for money in, and `Math.min` gives 0 - 200
  // + 0 = -200, so money out keeps its minus sign.
  const moved = (part: (a: number, b: number) => number) =>
    formatMoneyMinor(sumMinor(lines.map(({ amountMinor }) => part(amountMinor, 0))), currency);
  const small = { size: 'sm', variant: 'outline', module: 'nakit' } as const;
  // For the balance button the archive reason comes before the proposal's own `disabledReason`,
  // which shows up only on a statement that is not archived.
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-center gap-2">
        {back}
        <ActionButton
          {...small}
          permission="edit"
          disabled={rematch.isPending}
          disabledReason={archived}
          onClick={() => rematch.mutate({ companyId, id })}
        >
          Yeniden eşleştir
        </ActionButton>
        <ActionButton
          {...small}
          permission="create"
          disabledReason={archived ?? balance.disabledReason}
          onClick={() => entering.show(balance)}
        >
          {balance.title}
        </ActionButton>
      </div>
      <section className="grid gap-3 rounded-lg border bg-surface p-4">
        <h2 className="font-semibold">{`${statement.bankName} · ${statement.accountLabel} · ${periodText(statement)}`}</h2>
        <Facts
          items={{
            'Açılış bakiyesi': formatMoneyMinor(statement.openingMinor, currency),
            Giren: moved(Math.max),
            Çıkan: moved(Math.min),
            'Kapanış bakiyesi': formatMoneyMinor(statement.closingMinor, currency),
          }}
        />
      </section>
      {archived && <Notice tone="warning">{archived}</Notice>}
      <LineTable statement={statement} lines={lines} />
      {entering.draw((proposal, frame) => (
        <ClosingBalanceForm {...{ statement, proposal }} {...frame} />
      ))}
    </div>
  );
}

/**
 * Asks for one value, the blocked amount; the closing date and amount are shown in the notice for
 * checking and are not sent. `frame` collects the remaining drawer props and passes them to
 * `TextForm` untouched.
 */
function ClosingBalanceForm({
  statement,
  proposal,
  ...frame
}: DrawerFrame & { statement: StatementSummary; proposal: BalanceProposal }) {
  const { companyId, id, accountLabel, currency } = statement;
  const enter = useApiMutation('bankStatements.applyBalance');
  // Tells the user where the suggested blocked amount comes from: the account's previous balance
  // record, or no such record.
  const hint = proposal.blockedFromPrevious
    ? 'Hesabın önceki bakiye kaydından alındı.'
    : 'Hesabın önceki bakiye kaydı yok.';
  // `filter(Boolean)` drops an empty warning, so the notice does not end in a stray separator.
  // What `build` returns, the amount from `requiredMoney`, is exactly what `mutate` receives; the
  // hint to write 0 matters because the field may not be left blank.
  return (
    <TextForm
      {...frame}
      title={proposal.title}
      description={proposal.description}
      notice={[
        `${accountLabel} · ${formatDate(proposal.closingDate)} · ${formatMoneyMinor(proposal.closingMinor, currency)}`,
        proposal.warning,
      ]
        .filter(Boolean)
        .join('. ')}
      successMessage="Kapanış bakiyesi girildi."
      initial={{ blockedMinor: moneyText(proposal.suggestedBlockedMinor) }}
      fields={[{ key: 'blockedMinor', label: 'Bloke tutarı', kind: 'money', required: true, hint }]}
      build={(values, errors) =>
        requiredMoney(errors, 'blockedMinor', values.blockedMinor, 'Bloke yoksa 0 yazın.')
      }
      mutate={(blockedMinor) => enter.mutateAsync({ companyId, id, blockedMinor })}
    />
  );
}
