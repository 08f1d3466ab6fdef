/*
 * Lists the filing work of the office's clients by due date, with its stage, approval and filing
 * record. The two date fields are kept among the page's filters and make up one input, which both
 * the table's query and the calendar export use. The answer also brings candidates, calendar lines
 * that have no work yet; a button creates work from them and a foldable list names them
 * beforehand. Forms and status changes go through the object that useOfis returns.
 */
import { DateField } from '#kit/fields/typed-fields.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import type { Addition } from '#kit/record/record-section.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { MOST_WORK_ITEMS_AT_ONCE } from '#shared/contracts/takvim/ofis-records.ts';
import type { DonemIsleriView } from '#shared/contracts/takvim/ofis-views.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import {
  OFIS_APPROVAL_LABELS,
  OFIS_FILING_STATE_LABELS,
  OFIS_PATHS,
  OFIS_PHASE_LABELS,
  OFIS_WORK_STAGE_LABELS,
} from '#shared/takvim/ofis/vocabulary.ts';
import { isOverUnmarked } from '#shared/takvim/ofis/work.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useGorevDurumu } from '../../nakit/gorev/gorev-durumu.ts';
import { GoreveDonusturDugmesi } from '../../nakit/gorev/goreve-donustur-dugmesi.tsx';
import { useIcsAktar } from '../takvim/use-ics-aktar.tsx';
import { filingForm, workForm } from './forms.ts';
import { IssueList, OfisPage, useOfis } from './frame.tsx';
import { noClientReason, OfisSection } from './section.tsx';

type Row = DonemIsleriView['items'][number];

/** Each drawn row asks for its own task: the list holds thousands, of many companies. */
function GorevHucresi({ row: { id, companyId, companyName, work, phase, responsibleName } }: { row: Row }) {
  // The same key names the task when it is created and finds its state again, so both uses must
  // stay alike. Work with id "7" gives "ofis:7".
  const anahtar = `ofis:${id}`;
  const states = useGorevDurumu('ofis-is', companyId, [anahtar]);
  // Overdue work is passed on with high priority; any other phase leaves the priority null.
  return (
    <GoreveDonusturDugmesi
      kaynak="ofis-is"
      companyId={companyId}
      adim={{
        anahtar,
        baslik: `${companyName}: ${work.title}`,
        vade: work.dueDate,
        sorumluRol: responsibleName,
        oncelik: phase === 'gecikmis' ? 'yuksek' : null,
      }}
      kaynakBaglantisi={OFIS_PATHS.donemIsleri}
      durum={states.get(anahtar)}
    />
  );
}

/**
 * The shared rule takes isSettled together with the work's own fields, but the row keeps it
 * outside `work`, so the two are merged here.
 */
const isOver = ({ work, isSettled }: Row) => isOverUnmarked({ ...work, isSettled });

const column = columnsOf<Row>();
/**
 * The "Süre" column takes the first that applies: the phase, the archive, work that is over, and
 * last the plain stage. With phase null, an active status and isOver true it shows "Gereği
 * yapıldı" in the success tone, and "Aşama" then stays empty. In "Beyan" a filing record wins over
 * a bare declaration date.
 */
const COLUMNS: readonly DataColumn<Row>[] = [
  column.date('Vade', ({ work }) => work.dueDate),
  column.text('Mükellef', (row) => row.companyName),
  {
    ...column.text('İş', ({ work }) => work.title, { wrap: true, maxWidth: '28rem' }),
    // Issue messages open with the work's title, which already stands above them, so the title,
    // colon and space are cut by length. For the title "KDV" that is 5 characters, and "KDV: vade
    // geçti" becomes "vade geçti". The cut does not check the prefix, so the wording of the
    // messages has to keep it.
    cell: ({ work: { title }, issues }) => (
      <div className="grid min-w-52 gap-1">
        {title}
        <IssueList
          issues={issues.map((issue) => ({ ...issue, message: issue.message.slice(`${title}: `.length) }))}
        />
      </div>
    ),
  },
  column.status(
    { ...OFIS_WORK_STAGE_LABELS, ...OFIS_PHASE_LABELS, arsiv: 'Arşivde', bitti: 'Gereği yapıldı' },
    (row) => row.phase ?? (row.work.status === 'arsiv' ? 'arsiv' : isOver(row) ? 'bitti' : row.work.stage),
    'Süre',
    { gecikmis: 'danger', yaklasiyor: 'warning', tamamlandi: 'success', bitti: 'success' },
  ),
  column.text('Aşama', (row) => (isOver(row) ? null : OFIS_WORK_STAGE_LABELS[row.work.stage])),
  column.text('Beyan', ({ filing, declaredOn }) =>
    filing ? OFIS_FILING_STATE_LABELS[filing.state] : declaredOn && `Verildi: ${formatDate(declaredOn)}`,
  ),
  column.money('Tahakkuk', ({ filing }) => filing?.accrualMinor, { givesWay: true }),
  column.money('Ödenecek', (row) => row.openMinor, { givesWay: true }),
  column.text('Sorumlu', (row) => row.assigneeName ?? 'Atanmadı'),
  column.text('Kontrol eden', (row) => row.reviewerName ?? 'Atanmadı'),
  column.text('Müşteri onayı', ({ work }) => OFIS_APPROVAL_LABELS[work.clientApproval]),
  {
    id: 'gorev',
    header: 'Görev',
    // A row without a phase gets no cell component and so does not ask for a task state.
    cell: (row) => row.phase && <GorevHucresi row={row} />,
    meta: { exportable: false },
  },
];

function CreateFromCalendar({ candidates }: Pick<DonemIsleriView, 'candidates'>) {
  // Work that already existed is mentioned only when there was some: 5 created and 2 skipped read
  // "5 dönem işi oluşturuldu, 2 iş zaten vardı.", while 0 skipped ends after the first part.
  const create = useApiMutation('ofis.takvimdenIsOlustur', {
    onSuccess: ({ created, skipped }) =>
      notifySuccess(`${created} dönem işi oluşturuldu${skipped ? `, ${skipped} iş zaten vardı` : ''}.`),
    onError: notifyError,
  });
  // The number on the button counts all candidates, but one click sends no more than
  // MOST_WORK_ITEMS_AT_ONCE of them, from the front of the list.
  return (
    <ActionButton
      permission="create"
      module="uyum"
      disabled={create.isPending}
      disabledReason={
        candidates.length
          ? null
          : 'Bu aralıkta mükelleflerin yükümlülüklerine uyan, işi açılmamış takvim satırı yok.'
      }
      onClick={() => create.mutate({ items: candidates.slice(0, MOST_WORK_ITEMS_AT_ONCE) })}
    >
      Takvimden iş oluştur ({candidates.length})
    </ActionButton>
  );
}

export function DonemIsleriPage() {
  const ofis = useOfis();
  const { filters, setFilters } = ofis;
  // A value that is not a full ISO date counts as no bound, so an empty field does not reach the
  // query.
  const dateOf = (value: unknown) => (isIsoDate(value) ? value : undefined);
  // The bounds come after the spread and so win over fields of the same name in the shared input.
  const input = { ...ofis.input, from: dateOf(filters.baslangic), to: dateOf(filters.bitis) };
  const query = useApiQuery('ofis.donemIsleri', input);
  const ics = useIcsAktar({ kaynak: 'donem-isleri', ...input });
  const view = query.data;
  const candidates = view?.candidates ?? [];
  // The other filters are spread back in, since setFilters receives the whole set; without that,
  // setting one date would drop the other.
  const dateField = (key: string, label: string) => (
    <DateField
      label={label}
      value={String(filters[key] ?? '')}
      onChange={(value) => setFilters({ ...filters, [key]: value })}
    />
  );
  const add: Addition = {
    label: 'Elle iş ekle',
    disabledReason: noClientReason(view),
    // workForm needs the clients and users of the view, so nothing opens before it has loaded.
    run: () => view && ofis.open(workForm(view)),
  };
  // The note on the default range is shown only while no first due date is set. The list of
  // candidates is cut at the same limit as the button's request, so it names what a click would
  // send. Its key joins client and calendar line, because one calendar line can concern several
  // clients.
  return (
    <OfisPage
      ofis={ofis}
      add={add}
      query={query}
      kimlik="donem-isleri"
      title="Dönem İş Listesi"
      description="Mükelleflerin beyan işleri; vadesi, aşaması, müşteri onayı ve beyan kaydıyla."
    >
      <div className="flex flex-wrap items-end gap-3">
        {dateField('baslangic', 'İlk vade')}
        {dateField('bitis', 'Son vade')}
        <div className="ml-auto">{ics.dugme}</div>
      </div>
      {ics.sonuc}
      <OfisSection
        title="Dönem işleri"
        toolbar={<ArchiveSwitch />}
        storageKey="uyum.ofis-isler"
        query={query}
        data={view?.items}
        columns={COLUMNS}
        recordOf={({ work }) => work}
        actions={<CreateFromCalendar candidates={candidates} />}
        add={add}
        addInHead
        empty="Takvimden iş oluşturun ya da elle bir iş ekleyin."
        rowActions={(row) => {
          const { work, filing, archivedFilings } = row;
          // The work form is built from the view, so a row offers nothing without it.
          if (!view) return [];
          // A filing record gets its own status action beside that of the work. If there is no
          // current one, the last archived record takes its place, and with none at all slice(-1)
          // gives an empty list and the action is left out. Two archived records and no current
          // one thus offer the second.
          return [
            ofis.formAction('Düzenle', work, () => workForm(view, work)),
            ofis.formAction(filing ? 'Beyan kaydını düzenle' : 'Beyan kaydı gir', work, () =>
              filingForm(row),
            ),
            ...(filing ? [filing] : archivedFilings.slice(-1)).map((one) =>
              ofis.statusAction<Row>(one, 'beyan', `${work.title} beyan kaydı`, 'Beyan kaydı: '),
            ),
            ofis.statusAction(work, 'is', work.title),
          ];
        }}
      />
      {view && !input.from && (
        <p className="text-muted text-sm">
          Liste, bitmemiş bütün işleri ve vadesi {formatDate(view.range.from)} – {formatDate(view.range.to)}{' '}
          arasında olanları gösterir. Daha eski işler için ilk vadeyi seçin.
        </p>
      )}
      {view?.leftOut.map(
        eachText((text, key) => (
          <p key={key} className="text-muted text-sm">
            {text}
          </p>
        )),
      )}
      {candidates.length > 0 && (
        <Ayrinti baslik="Takvimden oluşturulacak işler">
          <ul className="text-sm">
            {candidates
              .slice(0, MOST_WORK_ITEMS_AT_ONCE)
              .map(({ clientId, calendarId, dueDate, companyName, title }) => (
                <li key={clientId + calendarId}>
                  {formatDate(dueDate)} · {companyName}: {title}
                </li>
              ))}
          </ul>
        </Ayrinti>
      )}
    </OfisPage>
  );
}
