/*
 * Lets a report's user choose which ledgers it reads, and offers small helpers for batch options,
 * a period's reporting day and a row of controls. The hook returns the choice together with the
 * field that changes it, so a view renders the field and uses the choice as input. One string
 * state stands behind both.
 */
import { type ReactNode, useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { todayLocal } from '#kit/fields/today.ts';
import type { LedgerBatch } from '#shared/contracts/musteri/ledgers.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { joinFacts } from '../common/actions.tsx';

/**
 * The default covers the time before the batch list has loaded.
 */
export const batchOptions = (batches: readonly LedgerBatch[] = []) =>
  batches.map(({ id, fileName, periodStart, periodEnd }) => ({
    value: id,
    label: joinFacts(fileName, `${formatDate(periodStart)} – ${formatDate(periodEnd)}`),
  }));

/** What a report reads: all ledgers together, those of one currency, or a single one that the user names. */
export function useLedgerChoice(companyId: string) {
  const { period: chosen } = useAppContext();
  // A period of another company counts as none, so the choice never pairs this companyId with a
  // foreign period.
  const period = chosen?.companyId === companyId ? chosen : undefined;
  const periodId = period?.id ?? null;
  const { data: batches } = useApiQuery('musteri.ledgerBatchList', { companyId, periodId });
  const [ledger, setLedger] = useState('');
  // Currencies of 'muavin' batches only, each once: the empty array makes flatMap drop the other
  // kind.
  const currencies = [
    ...new Set(batches?.flatMap(({ kind, currency }) => (kind === 'muavin' ? currency : []))),
  ];
  // With a single currency this group would equal the entry for all ledgers, so it is offered from
  // two upwards.
  const ofCurrency =
    currencies.length > 1
      ? currencies.map((value) => ({ value, label: `Bütün ${value} muavinleri birlikte` }))
      : [];
  // The state holds either a currency or a batch id, and this lookup tells them apart. With TRY
  // and USD ledgers, picking 'USD' gives para 'USD' and batchId null; picking a batch gives its id
  // and para null.
  const para = currencies.find((currency) => currency === ledger) ?? null;
  return {
    period,
    choice: { companyId, periodId, batchId: (!para && ledger) || null, para },
    field: (
      <SelectField
        className="w-56 grid-cols-1"
        label="Muavin"
        emptyLabel="Bütün muavinler birlikte"
        options={[...ofCurrency, ...batchOptions(batches)]}
        value={ledger}
        onChange={setLedger}
      />
    ),
  };
}

/** The period's last day, or today while it lasts. */
export const lastKnownDay = (period: { endDate: string } | undefined): string =>
  period && period.endDate < todayLocal() ? period.endDate : todayLocal();

export const Controls = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-end gap-3">{children}</div>
);
