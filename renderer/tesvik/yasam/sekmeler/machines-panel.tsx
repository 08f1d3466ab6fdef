/*
 * Shows the machines of one certificate: totals, warnings, purchases found among the spendings but
 * not in the list, and the table of machines. Matching runs in both directions through
 * isPurchaseOf: a spending without a machine can be added to the list, and an invoiced machine
 * without a spending can be recorded as one. In the second case two writes follow each other: the
 * spending is saved first, then the machine is saved again with the new spending's id. Cancelled
 * machines take no part in the matching, and a cancelled certificate blocks adding and editing.
 */
import { Card } from '#kit/fields/card.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { type TesvikHarcamasi, tesvikSpendingSchema } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { type YasamMakinesi, yasamMachineStatus } from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { MACHINE_ORIGIN_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { useAllSpendings } from '../../yatirim/belge/all-spendings.ts';
import { spendingForm } from '../../yatirim/belge/forms.ts';
import { CLOSED_CERTIFICATE, machineForm } from '../forms.ts';
import { CANCELLABLE_LABELS, useCancelling } from '../use-cancelling.ts';
import { MemberTable } from './member-table.tsx';

/**
 * Money is shown in the currency of its own row, so machines bought in different currencies can
 * stand in one table.
 */
const of = columnsOf<YasamMakinesi>(({ currency }) => currency);
const COLUMNS = [
  of.text('Makine', ({ description }) => description, { wrap: true }),
  of.text('Köken', ({ origin }) => MACHINE_ORIGIN_LABELS[origin]),
  of.text('GTİP', ({ gtip }) => gtip, { givesWay: true }),
  of.count('Adet', ({ quantity }) => quantity),
  of.money('Tutar', ({ amountMinor }) => amountMinor),
  of.text('Fatura', ({ invoiceNo }) => invoiceNo, { givesWay: true }),
  of.date('Fatura tarihi', ({ invoiceDate }) => invoiceDate),
  of.date('Ödeme', ({ paymentDate }) => paymentDate),
  of.status(CANCELLABLE_LABELS, ({ status }) => status, 'Kayıt'),
];

/** Recorded on both sides by hand, the two name no link: the amount tells, in the machine's currency or in lira. */
const isPurchaseOf = ({ id, kind, amountMinor }: TesvikHarcamasi, machine: YasamMakinesi): boolean =>
  machine.spendingId
    ? machine.spendingId === id
    : kind !== 'bina' && [machine.amountMinor, machine.amountTryMinor].includes(amountMinor);

/** What a purchase in that currency comes to; none where nobody has converted it. */
const amountIn = (currency: string, { amountMinor, amountTryMinor, ...machine }: YasamMakinesi) =>
  machine.currency === currency ? amountMinor : currency === 'TRY' ? amountTryMinor : null;

/**
 * Limits both the names in a warning and the rows in the card of unlisted purchases. A warning
 * also tells how many names were left out.
 */
const LONGEST_NAMES = 5;

/**
 * Gives a list of one sentence or none, so that the callers can spread it into the notes without a
 * condition. Seven names give the first five and then "ve 2 makine daha"; five names give more = 0
 * and no tail.
 */
function openNote(names: readonly string[], what: string): string[] {
  if (!names.length) return [];
  // Negative when there are fewer names than the limit, hence the test for more than zero below.
  const more = names.length - LONGEST_NAMES;
  return [
    `${what}: ${names.slice(0, LONGEST_NAMES).join(', ')}${more > 0 ? ` ve ${more} makine daha` : ''}.`,
  ];
}

export function MachinesPanel({ view }: { view: YasamDongusu }) {
  const { certificate, machines, machineSummary: summary } = view;
  const { reasonFor } = usePermission();
  // One drawer serves the machine form and the spending form. It is rendered at the end of the
  // panel, and without that no call of form.open would show anything.
  const form = useContractForm();
  const status = useCancelling<YasamMakinesi>(yasamMachineStatus, 'Makine kalemi');
  const { id: certificateId, companyId } = certificate;
  // This is the second of the two writes that record a machine as a spending. The spending exists
  // by then, so an error here concerns the link alone and is shown as a message.
  const { mutate: save } = useApiMutation('tesvikYasam.machineSave', { onError: notifyError });
  // Undefined until every page has arrived. The card of unlisted purchases treats that as an empty
  // list, while the row action below waits for the real one.
  const { data: spendings } = useAllSpendings({ companyId, certificateId });
  // A machine with a spendingId accounts for just the spending it names, one without it for a
  // spending of its amount. Cancelled machines are passed over, so a purchase whose machine was
  // cancelled turns up here again.
  const unlisted = (spendings ?? []).filter(
    (spending) =>
      spending.kind === 'makine' &&
      !machines.some((machine) => machine.status !== 'iptal' && isPurchaseOf(spending, machine)),
  );
  // Ids of the spendings that active machines already name. It stops one purchase from answering
  // for two machines: with two machines of 50,000, the first linked to the only spending of that
  // amount, the second can still be added to the spendings. A machine without a link puts a null
  // in the set, which equals no spending's id.
  const named = new Set(machines.flatMap(({ status, spendingId }) => (status === 'iptal' ? [] : spendingId)));
  // Serves as flag and as explanation: the text disables the buttons and tells why, null leaves
  // them to the other checks. The card of unlisted purchases is hidden altogether.
  const closed = certificate.status === 'iptal' ? CLOSED_CERTIFICATE : null;
  return (
    <div className="grid grid-cols-1 gap-4">
      <KpiGrid className="grid-cols-3 gap-3">
        <KpiCard
          title="Makine toplamı"
          value={summary.total}
          subtitle={`${summary.count} kalem; ${summary.invoicedCount} faturalı, ${summary.paidCount} ödenmiş`}
        />
        <KpiCard title="Yerli" value={summary.yerliTotal} subtitle={`${summary.yerliCount} kalem`} />
        <KpiCard title="İthal" value={summary.ithalTotal} subtitle={`${summary.ithalCount} kalem`} />
      </KpiGrid>
      <NoteList
        tone="warning"
        notes={[
          ...summary.changedOutlays,
          ...openNote(summary.beforeApplication, 'Faturası başvurudan önce, desteğe esas alınmaz'),
          ...openNote(summary.overduePayment, 'Faturası uzun süredir ödenmemiş'),
          ...openNote(summary.withoutInvoice, 'Fatura bilgisi eksik'),
        ]}
      />
      {!closed && unlisted.length > 0 && (
        <Card title="Harcamalarda olup listede olmayan makineler" className="gap-1">
          {unlisted.slice(0, LONGEST_NAMES).map((spending) => (
            <div key={spending.id} className="flex items-center gap-3 text-sm">
              <span className="min-w-0 flex-1 truncate">
                {spending.description ?? 'Makine'} · {formatDateTR(spending.spentOn)}
              </span>
              <MoneyCell minor={spending.amountMinor} currency={spending.currency} />
              <ActionButton
                size="sm"
                variant="outline"
                permission="edit"
                module="tesvik"
                aria-label={`Listeye ekle: ${spending.description ?? 'Makine'}`}
                onClick={() => form.open(machineForm(certificate, undefined, spending))}
              >
                Listeye ekle
              </ActionButton>
            </div>
          ))}
        </Card>
      )}
      <MemberTable
        title={`${certificate.certificateNo} makine listesi`}
        storageKey="tesvik.yasam-makineler"
        companyId={certificate.companyId}
        data={machines}
        columns={COLUMNS}
        empty="Belgedeki yerli ve ithal makineleri ekleyin; faturası ve ödemesi girilen makine gerçekleşmiş sayılır."
        add={{
          label: 'Makine ekle',
          disabledReason: closed,
          // Without a row the form is for a new machine. The card above also leaves the row out,
          // but hands over the spending to start from.
          run: () => form.open(machineForm(certificate)),
        }}
        rowActions={(row) => [
          {
            label: 'Düzenle',
            disabledReason:
              reasonFor('edit', 'tesvik') ??
              closed ??
              (row.status === 'iptal' ? 'İptal edilmiş makine önce yeniden etkinleştirilmelidir.' : null),
            // The reasons above go from the user's right to the certificate and then to the row.
            // The first that isn't null is shown, so a user without the right to edit isn't told
            // to reactivate the machine.
            onSelect: () => form.open(machineForm(certificate, row)),
          },
          ...(row.invoiceDate &&
          row.status !== 'iptal' &&
          !row.spendingId &&
          spendings &&
          !spendings.some((spending) => !named.has(spending.id) && isPurchaseOf(spending, row))
            ? [
                {
                  label: 'Harcamalara ekle',
                  disabledReason: reasonFor('create', 'tesvik') ?? closed,
                  // Offered only once the spendings are loaded and none that is still free
                  // matches, or a purchase already recorded could be entered twice. The invoice
                  // date is required because it becomes the date of the spending. The amount must
                  // be in the certificate's currency: a machine in euros under a lira certificate
                  // brings its amountTryMinor, one in lira under a dollar certificate brings null.
                  onSelect: () =>
                    form.open({
                      ...spendingForm(certificate, undefined, {
                        kind: 'makine',
                        description: row.description,
                        spentOn: row.invoiceDate ?? '',
                        amountMinor: amountIn(certificate.currency, row),
                      }),
                      // Runs after the spending is saved, as its id is known only from the answer.
                      // The row is sent whole, with certificateId and spendingId set over its own
                      // values. Once the link is stored, matching goes by id and this action is no
                      // longer offered.
                      onSaved: (answer) =>
                        save({ ...row, certificateId, spendingId: tesvikSpendingSchema.parse(answer).id }),
                    }),
                },
              ]
            : []),
          ...status.actionsOf(row),
        ]}
      />
      {form.drawer}
      {status.dialog}
    </div>
  );
}
