/*
 * Compares loan offers for a chosen drawdown date, in groups that each have one company, currency,
 * amount and term. The dialog sends the caller's scope and the date to the comparison query and
 * draws the answer: warnings first, then a table for each group, then the payment plan of each
 * offer in it. Costs, plans and the cheapest offer come ready from that answer; the code here only
 * formats them. A changed date makes a new query input, so the figures follow it.
 */
import { useState } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { PlainInputField } from '#kit/form/plain-fields.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { ComparedOffer, OfferComparison } from '#shared/contracts/banka/offers.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { isIsoDate, localDateIso } from '#shared/dates/iso-date.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';

/**
 * Derived from the contract, so a change to the plan rows there shows up here as a type error.
 */
type PlanRow = ComparedOffer['plan']['rows'][number];

/**
 * Order here is the order of the money columns in the plan table. The const assertion keeps the
 * field names literal, which lets them index a plan row with type checking.
 */
const PLAN_AMOUNTS = [
  ['principal', 'Anapara'],
  ['interest', 'Faiz'],
  ['tax', 'Vergi'],
  ['total', 'Taksit'],
  ['outstandingAfter', 'Kalan anapara'],
] as const;

/**
 * Draws the payment plan of one offer, folded until the user opens it.
 */
function Plan({ offer: { bankName, plan, offer } }: { offer: ComparedOffer }) {
  // Plan rows carry no currency of their own, so the builder ignores the row and takes that of the
  // offer.
  const column = columnsOf<PlanRow>(() => offer.currency);
  // A plan with errors has its messages shown in place of the table. The bank's name goes in front
  // because several plans stand below one another.
  if (plan.errors.length) return <Notice tone="warning">{`${bankName}: ${plan.errors.join(' ')}`}</Notice>;
  // Plan amounts arrive as decimals while the money column takes minor units, so each is converted
  // first. The sequence number serves as row id and therefore has to be unique within a plan.
  return (
    <details>
      <summary className="text-accent text-sm">{bankName} ödeme planı</summary>
      <p className="py-2 text-muted text-xs">{plan.notes.join(' ')}</p>
      <DataTable
        caption={`${bankName} ödeme planı`}
        data={plan.rows}
        columns={[
          column.count('No', (row) => row.seqNo),
          column.date('Vade', (row) => row.dueDate),
          ...PLAN_AMOUNTS.map(([field, label]) =>
            column.money(label, (row) => decimalToMinor(D(row[field]))),
          ),
        ]}
        getRowId={(row) => String(row.seqNo)}
        exportable={false}
        maxHeight={260}
      />
    </details>
  );
}

/**
 * Shows one set of comparable offers: a cost table, then the plans in the same order as its rows.
 */
function Group({
  group: { companyName, currency, amountMinor, termMonths, offers, cheapestOfferId },
  named,
}: {
  group: OfferComparison['groups'][number];
  /** With its company, where several are shown. */
  named: boolean;
}) {
  // One currency serves the whole table, as offers are grouped by it.
  const column = columnsOf<ComparedOffer>(() => currency);
  // Tells the groups apart. For a term of 12 it ends in "12 ay", and the company's name comes
  // first only when named is set.
  const title = `${named ? `${companyName} · ` : ''}${formatMoneyMinor(amountMinor, currency)} · ${termMonths} ay`;
  return (
    <section className="grid grid-cols-1 gap-2">
      <DataTable
        caption={title}
        data={offers}
        columns={[
          {
            ...column.text('Banka', (row) => row.bankName),
            // Replaces only the drawing of the cell; the rest of the text column is kept by the
            // spread above. A group with a single offer gets no badge, even if its id is the
            // cheapest one, because there is nothing to compare it with.
            cell: ({ bankName, offer }) => (
              <span className="flex items-center gap-2">
                {bankName}
                {offer.id === cheapestOfferId && offers.length > 1 && (
                  <StatusBadge tone="success" label="En ucuz" />
                )}
              </span>
            ),
          },
          column.figure('Yıllık maliyet', (row) => row.yearlyCost),
          column.figure('Toplam maliyet', (row) => row.plan.cost),
          column.figure('Maliyet oranı', (row) => row.costRatio),
          column.figure('Anapara', (row) => row.plan.principal, { givesWay: true }),
          column.figure('Faiz', (row) => row.plan.interest),
          column.figure('Vergi', (row) => row.plan.tax),
          column.figure('Peşin masraf', (row) => row.plan.upfrontFee),
          column.figure('Toplam ödeme (masraf dahil)', (row) => row.plan.total),
        ]}
        getRowId={(row) => row.offer.id}
        exportable={false}
      />
      {offers.map((one) => (
        <Plan key={one.offer.id} offer={one} />
      ))}
    </section>
  );
}

/**
 * Takes the filters of the list as its scope and asks for the comparison itself, so the caller has
 * only to mount and unmount it.
 */
export function ComparisonDialog({
  scope,
  onClose,
}: {
  scope: OperationInput<'offers.compare'>;
  onClose(): void;
}) {
  // Keeps exactly what the field holds, even an empty or half-typed date. It starts at today's
  // local date and begins there again whenever the dialog is mounted anew.
  const [typed, setTyped] = useState(localDateIso(new Date()));
  // Only a complete ISO date is sent; anything else goes as undefined. The date stands after the
  // spread so that it wins over a startDate in the scope.
  const { data, error, refetch } = useApiQuery('offers.compare', {
    ...scope,
    startDate: isIsoDate(typed) ? typed : undefined,
  });
  // The skeleton shows only while there is neither data nor an error, so a failed query leaves the
  // notice with its retry alone. Group keys join the four values that set groups apart. Without a
  // company in the scope several may be shown, and each group then names its own.
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      title="Tekliflerin karşılaştırması"
      description="Maliyet; faiz, vergi ve peşin masrafın toplamıdır ve nominal oranla tahmin edilir."
      width={1060}
    >
      <div className="grid grid-cols-1 gap-4">
        <PlainInputField
          label="Kullanım tarihi"
          type="date"
          value={typed}
          onChange={setTyped}
          className="w-44"
        />
        <QueryErrorNotice error={error} what="Karşılaştırma" onRetry={refetch} />
        {!data && !error && <Skeleton className="h-40" />}
        {data?.warnings.map(
          eachText((warning, key) => (
            <Notice key={key} tone="warning">
              {warning}
            </Notice>
          )),
        )}
        {data?.groups.map((group) => (
          <Group
            key={`${group.companyId}:${group.currency}:${group.amountMinor}:${group.termMonths}`}
            group={group}
            named={!scope.companyId}
          />
        ))}
      </div>
    </WideDialog>
  );
}
