/*
 * Shows the clients of the office and their tax obligations as two lists fed by a single query.
 * The choice of company and archive comes from useOfis, goes into the query as input, and the
 * returned view feeds the lists, the forms and the reasons for a disabled add button. A company
 * may appear without a client record, and most of the branches here deal with that case.
 * Obligations have no query of their own: they are nested in the client rows and flattened for the
 * second list.
 */
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { PortfoyView } from '#shared/contracts/takvim/ofis-views.ts';
import { OUTSIDE_PORTFOLIO } from '#shared/takvim/ofis/summary.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { clientForm, obligationForm } from './forms.ts';
import { IssueList, OfisPage, useOfis } from './frame.tsx';
import { OfisSection } from './section.tsx';

type Row = PortfoyView['rows'][number];
/**
 * The company's name sits on the client row, not on the obligation, so it is copied in when the
 * rows are flattened.
 */
type Obligation = Row['obligations'][number] & { companyName: string };

const SHOWN_ISSUES = 3;

const column = columnsOf<Row>();
/**
 * A null client means that the company is not in the portfolio, which the Sorumlu column tells
 * apart from a client with nobody assigned. Yükümlülükler names only obligations whose status is
 * aktif: flatMap drops the others by returning an empty array.
 */
const COLUMNS: readonly DataColumn<Row>[] = [
  column.text('Şirket', (row) => row.companyName),
  column.text('Sorumlu', (row) => (row.client ? (row.responsibleName ?? 'Atanmadı') : 'Portföyde değil')),
  column.count('Açık iş', (row) => row.openWork),
  column.count('Geciken', (row) => row.overdueWork),
  {
    ...column.text('Dikkat', ({ issues }) => issues.map(({ message }) => message).join(' '), {
      wrap: true,
      maxWidth: '26rem',
      givesWay: false,
    }),
    // Has to stand after the spread to take precedence over a cell from column.text. The cell is
    // cut to SHOWN_ISSUES, while the column's text value still joins the messages of all issues.
    cell: ({ issues }) => (
      <div className="min-w-72">
        <IssueList issues={issues.slice(0, SHOWN_ISSUES)} />
      </div>
    ),
  },
  column.count('Tamamlanan', (row) => row.completedWork, { givesWay: true }),
  column.text('Yükümlülükler', (row) =>
    row.obligations.flatMap(({ status, taxType }) => (status === 'aktif' ? taxType : [])).join(', '),
  ),
  column.text('Kontrol eden', (row) => row.reviewerName),
  column.text('İlgili kişi', (row) => row.client?.contactName),
  column.date('Başlangıç', (row) => row.client?.startedOn, { givesWay: true }),
  column.date('Bitiş', (row) => row.client?.endedOn, { givesWay: true }),
];

const duty = columnsOf<Obligation>();
const OBLIGATION_COLUMNS = [
  duty.text('Mükellef', (row) => row.companyName),
  duty.text('Vergi türü', (row) => row.taxType),
  duty.text('Not', (row) => row.note),
];

/**
 * Adding a client is blocked once every row has one, which also holds for an empty list of rows.
 * Adding an obligation needs at least one client whose status is aktif.
 */
export function PortfoyPage() {
  const ofis = useOfis();
  const query = useApiQuery('ofis.portfoy', ofis.input);
  const view = query.data;
  return (
    <OfisPage
      ofis={ofis}
      query={query}
      kimlik="portfoy"
      title="Mükellef Portföyü"
      description="Ofisin izlediği mükellefler, sorumluları ve vergi yükümlülükleri."
    >
      <OfisSection
        title="Mükellefler"
        toolbar={<ArchiveSwitch />}
        storageKey="uyum.ofis-mukellefler"
        query={query}
        data={view?.rows}
        columns={COLUMNS}
        recordOf={({ client, companyId }) => client ?? { id: companyId, companyId }}
        add={{
          label: 'Mükellef ekle',
          disabledReason:
            view?.rows.every(({ client }) => client) &&
            'Portföye eklenecek şirket yok; üst çubuktan başka bir şirket seçin ya da Veri > Şirketler ekranından ekleyin.',
          run: () => view && ofis.open(clientForm(view, null)),
        }}
        empty="Portföye bir mükellef ekleyerek başlayın."
        rowActions={({ client, companyId, companyName }) => {
          // The forms are built from the loaded view, so there are no actions before it arrives.
          if (!view) return [];
          // Without a client there is nothing to edit or archive. The one action opens a new
          // client form with the row's companyId passed along.
          if (!client)
            return [ofis.formAction('Portföye ekle', null, () => clientForm(view, null, companyId))];
          return [
            ofis.formAction('Düzenle', client, () => clientForm(view, client)),
            ofis.formAction('Yükümlülük ekle', client, () => obligationForm(view, null, client.id)),
            ofis.statusAction(client, 'mukellef', companyName),
          ];
        }}
      />
      <OfisSection
        title="Yükümlülükler"
        storageKey="uyum.ofis-yukumlulukler"
        query={query}
        data={view?.rows.flatMap(({ obligations, companyName }) =>
          obligations.map((obligation) => ({ ...obligation, companyName })),
        )}
        columns={OBLIGATION_COLUMNS}
        recordOf={(row) => row}
        add={{
          label: 'Yükümlülük ekle',
          disabledReason:
            !view?.rows.some(({ client }) => client?.status === 'aktif') &&
            (view?.outsidePortfolio ? OUTSIDE_PORTFOLIO : 'Önce bir mükellef ekleyin.'),
          // No client id is passed here, unlike in the row action of the first list, which hands
          // over the id of its own client.
          run: () => view && ofis.open(obligationForm(view, null)),
        }}
        empty="Mükellefin vergi türlerini ekleyin; dönem işleri bunlara göre takvimden oluşturulur."
        rowActions={(row) =>
          view
            ? [
                ofis.formAction('Düzenle', row, () => obligationForm(view, row)),
                ofis.statusAction(row, 'yukumluluk', row.taxType),
              ]
            : []
        }
      />
    </OfisPage>
  );
}
