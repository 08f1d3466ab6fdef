/*
 * Renders the zone reporting page with one query behind two tabs, one for report records and one
 * for report templates. Choosing a report writes its id to the URL filters, the query sends that
 * id along, and the answer's selected part feeds the card under the report table. Preparing a
 * draft is a mutation that selects its report when it succeeds, so the draft comes into view
 * through the same path. Record forms and status changes go through one shared actions object
 * whose dialogs are rendered beside the tabs. Nothing here sends a report: the user uploads the
 * saved file and then records it.
 */
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { teknokentDurumDegistir } from '#shared/contracts/tesvik/teknokent/projects.ts';
import type { TeknokentRaporlarView } from '#shared/contracts/tesvik/teknokent/views.ts';
import { TEKNOKENT_RAPOR_REPORT_CODE, type TgbTarget } from '#shared/tesvik/teknokent/records.ts';
import {
  TGB_DUE_STATE_LABELS,
  TGB_PERIODICITY_LABELS,
  TGB_REPORT_EVENT_LABELS,
  TGB_REPORT_STATUS_LABELS,
  type TgbDraft,
  type TgbDueState,
  type TgbReportStatus,
} from '#shared/tesvik/teknokent/zone-report.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { portalForm, type ReportRow, reportForm, type TemplateRow, templateForm } from './report-forms.ts';

/**
 * The literal values are kept by "as const", so the comparisons with 'raporlar' and 'sablonlar'
 * below are type checked, while "satisfies" demands at least one tab.
 */
const TABS = [
  { value: 'raporlar', label: 'Raporlar' },
  { value: 'sablonlar', label: 'Şablonlar' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * Keyed by the whole status type, so a status added to TgbReportStatus fails to compile until it
 * gets a tone. Sent and accepted share the success tone; a rejected report is set apart from one
 * returned for correction.
 */
const STATUS_TONE: Readonly<Record<TgbReportStatus, Tone>> = {
  hazirlaniyor: 'neutral',
  taslak_uretildi: 'info',
  gonderildi: 'success',
  kabul_edildi: 'success',
  reddedildi: 'danger',
  duzeltme_istendi: 'warning',
};
/**
 * An unknown due state warns just as an approaching one does, so a report whose deadline can't be
 * told doesn't look like one that is on time.
 */
const DUE_TONE: Readonly<Record<TgbDueState, Tone>> = {
  zamaninda: 'neutral',
  yaklasiyor: 'warning',
  gecti: 'danger',
  bilinmiyor: 'warning',
  tamam: 'success',
};

/**
 * Shared by the period column and the title of the selected card, so both write a period in the
 * same way.
 */
const periodOf = ({ periodFrom, periodTo }: ReportRow) =>
  `${formatDate(periodFrom)} – ${formatDate(periodTo)}`;

const ofReport = columnsOf<ReportRow>();
const REPORT_COLUMNS = [
  ofReport.text('Şirket', ({ companyName }) => companyName, { givesWay: true }),
  ofReport.text('Rapor', ({ templateName }) => templateName),
  ofReport.text('Bölge', ({ zoneName }) => zoneName, { givesWay: true }),
  ofReport.text('Dönem', periodOf, { givesWay: false }),
  ofReport.status(TGB_REPORT_STATUS_LABELS, ({ reportStatus }) => reportStatus, 'Durum', STATUS_TONE),
  ofReport.date('Son teslim', ({ dueDate }) => dueDate),
  ofReport.status(TGB_DUE_STATE_LABELS, ({ dueState }) => dueState, 'Süre', DUE_TONE),
];

const ofTemplate = columnsOf<TemplateRow>();
/**
 * Periodicity is stored as a code and turned into its label here. The due day is a plain count,
 * whereas the two validity bounds are dates.
 */
const TEMPLATE_COLUMNS = [
  ofTemplate.text('Bölge', ({ zoneName }) => zoneName),
  ofTemplate.text('Rapor', ({ name }) => name),
  ofTemplate.text('Sürüm', ({ versionLabel }) => versionLabel),
  ofTemplate.text('Sıklık', ({ periodicity }) => TGB_PERIODICITY_LABELS[periodicity]),
  ofTemplate.count('Son teslim günü', ({ dueDay }) => dueDay),
  ofTemplate.date('Geçerlilik başı', ({ validFrom }) => validFrom),
  ofTemplate.date('Geçerlilik sonu', ({ validTo }) => validTo),
  ofTemplate.text('Kaynak', ({ sourceRef }) => sourceRef, { givesWay: true }),
];

/**
 * Both tabs read the same query result, so the page fetches once and "view" is undefined until the
 * first answer. Code that needs the view has to allow for that, as the tables do by passing
 * "view?.reports" and "view?.templates".
 */
export function TeknokentRaporPage() {
  const { companyId, companyReason, companyLabel } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const actions = useRecordActions<TgbTarget>('tesvik', teknokentDurumDegistir);
  // Compared with true because a filter value can also be text, as "rapor" is; anything but a real
  // true leaves archived records out.
  const includeArchived = filters.arsiv === true;
  // Spreads the current filters first, so choosing a report keeps the archive switch and whatever
  // else the URL holds. Passing the id alone would drop them.
  const select = (id: string) => setFilters({ ...filters, rapor: id });
  // The chosen report is part of the query's input, so a new choice asks for that report's events
  // and draft. A filter that isn't text is sent as undefined, which means no particular report was
  // asked for.
  const query = useApiQuery('teknokent.raporlar', {
    companyId,
    includeArchived,
    reportId: typeof filters.rapor === 'string' ? filters.rapor : undefined,
  });
  // Selecting the report on success opens the card that shows its draft, even when the action was
  // started from the row of another report. The message says outright that the report has not been
  // sent.
  const draft = useApiMutation('teknokent.raporTaslak', {
    onSuccess({ report }) {
      notifySuccess('Taslak hazırlandı; rapor gönderilmedi.');
      select(report.id);
    },
    onError: notifyError,
  });
  const view = query.data;
  // Follows the id in the answer, not the one in the URL, so the row and its details come from the
  // same response. Before loading, or when nothing is selected, the id is undefined and no row
  // matches. The card below needs both the row and the details, so it stays hidden if either is
  // missing.
  const selected = view?.reports.find(({ id }) => id === view.selected?.reportId);
  // The report button and the assessment note take the same parameters. A missing company becomes
  // an explicit null.
  const params = { sirket: companyId ?? null };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Bölge Raporlaması"
        description="Yönetici şirkete verilecek raporların kayıtları, taslakları ve portal kayıtları. Program rapor göndermez."
        actions={<RaporAlDugmesi code={TEKNOKENT_RAPOR_REPORT_CODE} params={params} />}
      />
      <GenelDegerlendirmeNotu code={TEKNOKENT_RAPOR_REPORT_CODE} params={params} />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
        {tab === 'raporlar' && (
          <div className="grid grid-cols-1 gap-4">
            <RecordSection
              module="tesvik"
              query={query}
              title="Raporlar"
              storageKey="tesvik.teknokent-raporlar"
              data={view?.reports}
              columns={REPORT_COLUMNS}
              recordOf={(report) => report}
              add={{
                label: 'Rapor kaydı aç',
                disabledReason:
                  companyReason ??
                  (view && !view.templates.some(({ status }) => status === 'aktif')
                    ? 'Önce Şablonlar sekmesinde yönetici şirketin rapor şablonunu ekleyin.'
                    : null),
                // The disabled reason is null while the view is still loading and a company is
                // chosen, so the button alone doesn't guarantee the data. These checks make a
                // click do nothing until both the view and the company exist. The current year is
                // read at the click, not at render.
                run: () =>
                  view &&
                  companyId &&
                  actions.open(reportForm(view, companyId, companyLabel, new Date().getFullYear())),
              }}
              empty="Dönemin rapor kaydını açın; son teslim günü şablondan gelir."
              onRowOpen={({ id }) => select(id)}
              rowActions={(report) => {
                // The company is taken from the report and renamed, because "companyId" already
                // means the page's scope, which may be undefined. The mutation must carry the
                // company that owns the record.
                const { id: reportId, companyId: owner, version } = report;
                // The first action borrows the shape that formAction gives a row action, then
                // replaces its onSelect. Since the later property wins, choosing it runs the
                // mutation and opens no form. Moving the spread below onSelect would bring the
                // form back.
                return [
                  {
                    ...actions.formAction<ReportRow>('Taslak hazırla', report, () => portalForm(report)),
                    // Sends the version of the row as it was loaded, together with the owner and
                    // the report id.
                    onSelect: () => draft.mutate({ companyId: owner, reportId, version }),
                  },
                  actions.formAction('Portal kaydı ekle', report, () => portalForm(report)),
                  actions.statusAction(report, 'rapor', 'Rapor kaydı'),
                ];
              }}
            />
            {selected && view?.selected && <Selected report={selected} {...view.selected} />}
          </div>
        )}
        {tab === 'sablonlar' && (
          <RecordSection
            module="tesvik"
            query={query}
            title="Rapor şablonları"
            storageKey="tesvik.teknokent-sablonlar"
            data={view?.templates}
            columns={TEMPLATE_COLUMNS}
            recordOf={(template) => ({ ...template, companyId: '' })}
            add={{ label: 'Şablon ekle', run: () => actions.open(templateForm()) }}
            empty="Bölgenizin yönetici şirketinin istediği raporu, son teslim günüyle ekleyin."
            rowActions={(template) => [actions.formAction('Düzenle', null, () => templateForm(template))]}
          />
        )}
      </TabBar>
      {actions.dialogs}
    </div>
  );
}

/**
 * The selected part may be null in the view; the page checks it before rendering, so the
 * components below can take it as present.
 */
type Selection = NonNullable<TeknokentRaporlarView['selected']>;

const ofEvent = columnsOf<Selection['events'][number]>();
const EVENT_COLUMNS = [
  ofEvent.date('Tarih', ({ eventDate }) => eventDate),
  ofEvent.text('Kayıt', ({ kind }) => TGB_REPORT_EVENT_LABELS[kind]),
  ofEvent.text('Portal referansı', ({ portalRef }) => portalRef),
  ofEvent.text('Ek belge', ({ docRef }) => docRef),
  ofEvent.text('Açıklama', ({ note }) => note, { wrap: true, maxWidth: '30rem' }),
];

/**
 * Takes the row for names and period, and the selection for events and draft. The event table is
 * left out when there are no events, while a missing draft is replaced by a hint that names the
 * row action which makes one.
 */
function Selected({ report, events, draft }: { report: ReportRow } & Selection) {
  return (
    <Card title={`${report.templateName}, ${periodOf(report)}`} description={report.companyName}>
      {events.length > 0 && (
        <section className="grid gap-2">
          <h3 className="font-semibold">Portal kayıtları</h3>
          <DataTable
            data={events}
            columns={EVENT_COLUMNS}
            getRowId={({ id }) => id}
            storageKey="tesvik.teknokent-portal"
            exportTitle="Portal kayıtları"
            exportCompanyIds={[report.companyId]}
          />
        </section>
      )}
      {draft ? (
        <Draft report={report} draft={draft} />
      ) : (
        <p className="text-muted text-sm">Taslak yok. Raporun satırından "Taslak hazırla"yı seçin.</p>
      )}
    </Card>
  );
}

/**
 * Draft rows are plain text cells without an id of their own, so a rowId is added for the table.
 * It is the row's position as text: the third row gets "2". It is spread in last, so a draft
 * column with the key "rowId" would be overwritten.
 */
type DraftRow = Record<string, string> & { rowId: string };

function Draft({ report, draft }: { report: ReportRow; draft: TgbDraft }) {
  // The two answers are independent: a file name confirms the save, and "outdated" carries a text
  // to show. Either, both or neither may arrive, so each has its own check.
  const save = useApiMutation('teknokent.taslakIndir', {
    onSuccess({ fileName, outdated }) {
      if (fileName) notifySuccess(`Taslak ${fileName} adıyla kaydedildi.`);
      if (outdated) notifyInfo(outdated);
    },
    onError: notifyError,
  });
  // Built inside the component because the columns aren't known beforehand: each section of the
  // draft brings its own list, and every listed column becomes a text column reading the cell
  // under its key. The section key also goes into the storage key, which keeps the tables of
  // different sections apart.
  const ofDraft = columnsOf<DraftRow>();
  return (
    <div className="grid grid-cols-1 gap-4">
      <Notice tone="warning">
        Bu bir taslaktır: yönetici şirketin portalına gönderilmiş sayılmaz. Dosyayı kaydedip portala kendiniz
        yükleyin, sonra gönderim kaydını girin.
      </Notice>
      {report.draftOutdated && <Notice tone="warning">{report.draftOutdated}</Notice>}
      {draft.warnings.length > 0 && (
        <Notice tone="warning">
          <ul className="grid gap-1">
            {draft.warnings.map(eachText((text, key) => <li key={key}>{text}</li>))}
          </ul>
        </Notice>
      )}
      {draft.sections.map(({ key, title, columns, rows }) => (
        <section key={key} className="grid grid-cols-1 gap-2">
          <h3 className="font-semibold">{title}</h3>
          {rows.length ? (
            <DataTable
              data={rows.map((row, index): DraftRow => ({ ...row, rowId: String(index) }))}
              columns={columns.map((column) => ofDraft.text(column.label, (row) => row[column.key]))}
              getRowId={({ rowId }) => rowId}
              storageKey={`tesvik.teknokent-taslak-${key}`}
              exportTitle={title}
              exportCompanyIds={[report.companyId]}
            />
          ) : (
            <p className="text-muted text-sm">Bu dönemde kayıt yok.</p>
          )}
        </section>
      ))}
      <div>
        <ActionButton
          variant="outline"
          permission="export"
          module="tesvik"
          onClick={() => save.mutate({ companyId: report.companyId, reportId: report.id })}
        >
          Taslağı CSV olarak kaydet
        </ActionButton>
      </div>
    </div>
  );
}
