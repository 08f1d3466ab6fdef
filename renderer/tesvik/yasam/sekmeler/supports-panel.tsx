/*
 * Shows the supports of a certificate with their amounts from estimate to collection, their sum,
 * their warnings and their links to payrolls and cash plans. The linkable records are fetched once
 * and used twice: as the choices in the link form and to find the page behind a link already
 * recorded. Supports and links are cancelled through separate writes, so each has its own dialog,
 * rendered at the end beside the shared form drawer.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { PATH_OF_KIND } from '#shared/bordro/kinds.ts';
import {
  type YasamBaglantisi,
  type YasamDestegi,
  yasamLinkStatus,
  yasamSupportStatus,
} from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { SUPPORT_AMOUNT_LABELS } from '#shared/tesvik/veri/support-amounts.ts';
import { SUPPORT_TYPE_BY_CODE } from '#shared/tesvik/yatirim/yasam/support-types.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { ArrowLink } from '../../../app/links/arrow-link.tsx';
import { CLOSED_CERTIFICATE, type LinkSources, linkForm, linkLabelOf, supportForm } from '../forms.ts';
import { CANCELLABLE_LABELS, useCancelling } from '../use-cancelling.ts';
import { MemberTable } from './member-table.tsx';

/**
 * A code that the map doesn't know is shown as it is, so such a record still has a name in the
 * table and in the link form.
 */
const nameOf = ({ supportType }: YasamDestegi) => SUPPORT_TYPE_BY_CODE.get(supportType)?.name ?? supportType;

const of = columnsOf<YasamDestegi>();
const COLUMNS = [
  of.text('Destek', nameOf, { wrap: true }),
  of.money('Üst sınır', ({ limitMinor }) => limitMinor, { givesWay: true }),
  of.money(SUPPORT_AMOUNT_LABELS.tahmin, ({ estimatedMinor }) => estimatedMinor),
  of.money(SUPPORT_AMOUNT_LABELS.onaylanan, ({ approvedMinor }) => approvedMinor),
  of.money(SUPPORT_AMOUNT_LABELS.hak_edilen, ({ earnedMinor }) => earnedMinor),
  of.money(SUPPORT_AMOUNT_LABELS.kullanilan, ({ usedMinor }) => usedMinor),
  of.money(SUPPORT_AMOUNT_LABELS.tahsil_edilen, ({ collectedMinor }) => collectedMinor),
  of.status(CANCELLABLE_LABELS, ({ status }) => status, 'Kayıt'),
];

/** In the order of their labels. */
const AMOUNTS = ['estimated', 'approved', 'earned', 'used', 'collected'] as const;

/**
 * A recorded link with two values added for display. The path is undefined when the record behind
 * the link isn't among the sources.
 */
type Link = YasamBaglantisi & { supportName: string; path: string | undefined };
const ofLink = columnsOf<Link>();
const LINK_COLUMNS = [
  ofLink.text('Destek', ({ supportName }) => supportName),
  ofLink.text('Nerede', ({ kind }) => linkLabelOf(kind)),
  {
    ...ofLink.text('Kaynak', ({ refLabel }) => refLabel, { wrap: true }),
    // Must come after the spread to replace the cell of the text column; the rest of that column
    // still works on the plain refLabel. Without a path the label stands as text and leads
    // nowhere.
    cell: ({ refLabel, path }: Link) => (path ? <ArrowLink link={{ path }}>{refLabel}</ArrowLink> : refLabel),
  },
  ofLink.money('Tutar', ({ amountMinor }) => amountMinor),
  ofLink.status(CANCELLABLE_LABELS, ({ status }) => status, 'Kayıt'),
];

/**
 * Cash plans share one page, so their links all lead there, while the page of a payroll depends on
 * its kind.
 */
const CASH_PLAN = '/nakit/nakit-plani';

/** What a support can be linked to, as far as the user may see it. */
function useLinkSources(companyId: string): LinkSources {
  // A null from reasonFor means that the user has the right.
  const { reasonFor } = usePermission();
  // Without the right to read, the query isn't sent at all. Only active payrolls are asked for, so
  // a link to one that is no longer active keeps its label but gets no path.
  const payrolls = useApiQuery(
    'bordro.liste',
    { companyId, status: 'aktif' },
    { enabled: reasonFor('read', 'uyum') === null },
  );
  // Hangs on a different right than the payrolls, so a user may be offered one kind of source and
  // not the other.
  const plans = useApiQuery(
    'cashPlans.list',
    { companyId },
    { enabled: reasonFor('read', 'analiz') === null },
  );
  // The keys must equal the kinds of a link, since the panel looks them up with link.kind. A
  // source that is loading, failed or not permitted counts as empty.
  return {
    bordro: (payrolls.data ?? []).map(({ id, title, kind }) => ({ id, title, path: PATH_OF_KIND[kind] })),
    nakit: (plans.data ?? []).map(({ id, title }) => ({ id, title, path: CASH_PLAN })),
  };
}

export function SupportsPanel({ view }: { view: YasamDongusu }) {
  const { certificate, supports, cancelledSupports, supportTotals: totals, combinations } = view;
  const { companyId } = certificate;
  const { reasonFor } = usePermission();
  const form = useContractForm();
  // Works on the support records, while the hook below works on links, with a different write and
  // noun.
  const status = useCancelling<YasamDestegi>(yasamSupportStatus, 'Destek iş akışı');
  const linkStatus = useCancelling<Link>(yasamLinkStatus, 'Bağlantı');
  const sources = useLinkSources(companyId);
  const closed = certificate.status === 'iptal' ? CLOSED_CERTIFICATE : null;
  // Makes one row for each link: a support with two links gives two rows, one without links gives
  // none. The name of the support is copied in because a link alone doesn't carry it.
  const links = supports.flatMap((support) =>
    support.links.map((link) => ({
      ...link,
      supportName: support.name,
      path: sources[link.kind]?.find(({ id }) => id === link.refId)?.path,
    })),
  );
  // The sum is shown from two supports on, as for a single one it would repeat its row. Headings
  // come from SUPPORT_AMOUNT_LABELS and cells from AMOUNTS, so a change of order in just one of
  // them would put sums under the wrong heading. Among the notes, each combination whose verdict
  // isn't 'evet' adds its message.
  return (
    <div className="grid grid-cols-1 gap-4">
      {supports.length > 1 && (
        <PlainTable caption="Desteklerin toplamı" headers={['', ...Object.values(SUPPORT_AMOUNT_LABELS)]}>
          <tr>
            <th scope="row">Toplam</th>
            {AMOUNTS.map((amount) => (
              <td key={amount}>
                <Figure value={totals[amount]} align="left" />
              </td>
            ))}
          </tr>
        </PlainTable>
      )}
      <NoteList
        tone="warning"
        notes={[
          ...supports.flatMap(({ name, warnings }) => warnings.map((warning) => `${name}: ${warning}`)),
          ...combinations.filter(({ verdict }) => verdict !== 'evet').map(({ message }) => message),
        ]}
      />
      <MemberTable
        title={`${certificate.certificateNo} destekleri`}
        storageKey="tesvik.yasam-destekler"
        companyId={companyId}
        data={[...supports.map(({ record }) => record), ...cancelledSupports]}
        columns={COLUMNS}
        empty="Belgedeki her destek için bir kayıt açın; tahminden tahsile kadar tutarlarını izleyin."
        add={{
          label: 'Destek ekle',
          disabledReason: closed,
          // Tells the form which types are in use. Those in cancelledSupports are left out, so a
          // cancelled support doesn't count as taking its type.
          run: () =>
            form.open(supportForm(certificate, { taken: supports.map(({ record }) => record.supportType) })),
        }}
        rowActions={(row) => {
          // Shared by both entries below: a cancelled support can be neither edited nor linked
          // until it is active again.
          const cancelled =
            row.status === 'iptal' ? 'İptal edilmiş destek önce yeniden etkinleştirilmelidir.' : null;
          return [
            {
              label: 'Düzenle',
              disabledReason: reasonFor('edit', 'tesvik') ?? closed ?? cancelled,
              onSelect: () => form.open(supportForm(certificate, { row })),
            },
            {
              label: 'Bağlantı ekle',
              disabledReason: reasonFor('create', 'tesvik') ?? cancelled,
              // The form gets the sources fetched above, so the choice is limited to records the
              // user may read.
              onSelect: () => form.open(linkForm(row, nameOf(row), sources)),
            },
            ...status.actionsOf(row),
          ];
        }}
      />
      {links.length > 0 && (
        <DataTable
          caption="Bağlantılar"
          storageKey="tesvik.yasam-baglantilar"
          data={links}
          columns={LINK_COLUMNS}
          getRowId={({ id }) => id}
          exportable
          exportTitle={`${certificate.certificateNo} destek bağlantıları`}
          exportCompanyIds={[companyId]}
          rowActions={linkStatus.actionsOf}
        />
      )}
      {form.drawer}
      {status.dialog}
      {linkStatus.dialog}
    </div>
  );
}
