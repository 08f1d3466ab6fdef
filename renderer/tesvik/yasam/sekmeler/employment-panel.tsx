/*
 * Shows the head counts recorded for a certificate, with a verdict on whether the promised
 * employment is met. The verdict comes ready in the view's summary; the table lists the records
 * themselves. Adding and editing open the same form in a drawer, while cancelling and reactivating
 * go through a dialog, so both have to be rendered along with the table.
 */
import { Notice } from '#kit/form/notice.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import {
  type YasamIstihdami,
  yasamEmploymentStatus,
} from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { CLOSED_CERTIFICATE, employmentForm } from '../forms.ts';
import { CANCELLABLE_LABELS, useCancelling } from '../use-cancelling.ts';
import { MemberTable } from './member-table.tsx';

const of = columnsOf<YasamIstihdami>();
const COLUMNS = [
  of.date('Sayım tarihi', ({ asOfDate }) => asOfDate),
  of.count('Taahhüt edilen', ({ committedCount }) => committedCount),
  of.count('Fiilen çalışan', ({ actualCount }) => actualCount),
  of.text('Kaynak', ({ sourceNote }) => sourceNote, { wrap: true }),
  of.status(CANCELLABLE_LABELS, ({ status }) => status, 'Kayıt'),
];

/**
 * Judges by the latest count only, and shows nothing when there is none. The missing number of
 * people comes with the summary and isn't worked out here.
 */
function Verdict({ latest, met, gap }: YasamDongusu['employmentSummary']) {
  if (!latest) return null;
  const when = `${formatDateTR(latest.asOfDate)} sayımına göre`;
  // Has to come before the test below: null means that nobody has been counted yet, and as a falsy
  // value it would be reported as a promise not kept.
  if (met === null)
    return (
      <Notice tone="warning">
        {when} fiilen çalışan sayısı girilmemiş; taahhüt edilen {latest.committed}.
      </Notice>
    );
  return met ? (
    <Notice>
      {when} taahhüt karşılanıyor: {latest.actual} / {latest.committed} çalışan.
    </Notice>
  ) : (
    <Notice tone="warning">
      {when} taahhüt karşılanmıyor: {latest.actual} / {latest.committed} çalışan, {gap} kişi eksik.
    </Notice>
  );
}

export function EmploymentPanel({ view }: { view: YasamDongusu }) {
  const { certificate, employment, employmentSummary } = view;
  const { reasonFor } = usePermission();
  const form = useContractForm();
  const status = useCancelling<YasamIstihdami>(yasamEmploymentStatus, 'İstihdam kaydı');
  // Stays null for a certificate that isn't cancelled, which leaves the actions enabled as far as
  // this reason goes.
  const closed = certificate.status === 'iptal' ? CLOSED_CERTIFICATE : null;
  return (
    <div className="grid grid-cols-1 gap-4">
      <Verdict {...employmentSummary} />
      <MemberTable
        title={`${certificate.certificateNo} istihdam kayıtları`}
        storageKey="tesvik.yasam-istihdam"
        companyId={certificate.companyId}
        data={employment}
        columns={COLUMNS}
        empty="Belgedeki istihdam taahhüdünü ve o gün çalışan sayısını ekleyin."
        add={{
          label: 'İstihdam kaydı ekle',
          disabledReason: closed,
          // A new count starts with the promise from the latest one, since that number usually
          // carries over; without an earlier count the field is empty.
          run: () =>
            form.open(employmentForm(certificate, { committed: employmentSummary.latest?.committed })),
        }}
        rowActions={(row) => [
          {
            label: 'Düzenle',
            disabledReason:
              reasonFor('edit', 'tesvik') ??
              closed ??
              (row.status === 'iptal' ? 'İptal edilmiş kayıt önce yeniden etkinleştirilmelidir.' : null),
            // Editing passes the row alone, without a promised number to fill in. The reasons
            // above are tried in order: permission first, then the cancelled certificate, then the
            // cancelled record, so the user sees the one that matters most.
            onSelect: () => form.open(employmentForm(certificate, { row })),
          },
          ...status.actionsOf(row),
        ]}
      />
      {form.drawer}
      {status.dialog}
    </div>
  );
}
