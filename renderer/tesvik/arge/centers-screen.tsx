/*
 * Lists R&D and design centres, projects, order contracts, centre staff and file entries on five
 * tabs, each with a table and its own row actions. One view query feeds all tables; staff and file
 * entries lie inside the centres and are flattened into rows that keep their centre. The add
 * button and the row actions build forms from the view and pass them to the shared record actions,
 * whose dialogs are rendered once below the tabs. One write goes past those: linking a centre to
 * the workplace that was just added for it.
 */
import { FactList } from '#kit/fields/fact-list.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import type { Tab } from '#kit/page/tab-bar.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { argeIndDurumDegistir } from '#shared/contracts/tesvik/arge/centers.ts';
import { destekIsyeriSchema } from '#shared/contracts/tesvik/destek/projects.ts';
import { usedValueText } from '#shared/parametre/uses.ts';
import {
  ARGE_IND_ACTIVITY_LABELS,
  ARGE_IND_CENTER_KIND_LABELS,
  ARGE_IND_EDUCATION_LABELS,
  ARGE_IND_EVENT_KIND_LABELS,
  ARGE_IND_FILE_PHASE_LABELS,
  ARGE_IND_NOTIFICATION_LABELS,
  ARGE_IND_OUTCOME_LABELS,
  ARGE_IND_PATH_LABELS,
  ARGE_IND_REPORT_CODE,
  ARGE_IND_STAFF_ROLE_LABELS,
  type ArgeFilePhase,
  type ArgeTarget,
} from '#shared/tesvik/arge/records.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { workplaceForm } from '../destek/project-forms.ts';
import { CompanyHeader } from '../kit/company-header.tsx';
import { useTesvikScope } from '../kit/scope.ts';
import {
  type CenterRow,
  centerForm,
  eventForm,
  knownStaffForm,
  linkForm,
  type OrderRow,
  orderForm,
  type ProjectRow,
  placesOf,
  staffForm,
} from './center-forms.ts';

/**
 * The key type makes the compiler ask for a tone as soon as a phase is added. Suspended and
 * cancelled share the danger tone, so only the label tells them apart.
 */
const PHASE_TONE: Readonly<Record<ArgeFilePhase, Tone>> = {
  hazirlaniyor: 'neutral',
  basvuruldu: 'warning',
  eksiklik_giderme: 'warning',
  belgelendi: 'success',
  denetimde: 'info',
  askida: 'danger',
  iptal: 'danger',
  yenileme_bekliyor: 'warning',
};
/**
 * The keys are the outcomes of the staff check in the centre's assessment. A check that could not
 * be made has its own outcome and does not count as a failed one.
 */
const STAFF_CHECK_LABELS = {
  yeterli: 'Yeterli',
  yetersiz: 'Yetersiz',
  degerlendirilemedi: 'Değerlendirilemedi',
} as const;
/**
 * Keyed by the labels above, so an outcome cannot have a label without a tone. The unjudged
 * outcome is neutral, because it says nothing against the centre.
 */
const STAFF_CHECK_TONE: Readonly<Record<keyof typeof STAFF_CHECK_LABELS, Tone>> = {
  yeterli: 'success',
  yetersiz: 'danger',
  degerlendirilemedi: 'neutral',
};

/**
 * The values go into the tab state under 'sekme' and are compared again in the page below, so a
 * renamed value has to change in both places or its table no longer appears. The satisfies clause
 * keeps the literal values as types and demands at least one tab.
 */
const TABS = [
  { value: 'merkezler', label: 'Merkezler' },
  { value: 'projeler', label: 'Projeler' },
  { value: 'siparisler', label: 'Siparişler' },
  { value: 'personel', label: 'Merkez personeli' },
  { value: 'dosya', label: 'Dosya geçmişi' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * A missing share passes through as null, so its cell stays empty instead of showing a lone
 * percent sign. The text '0' is truthy and still gets its sign, which keeps a share of zero apart
 * from a missing one.
 */
const percentText = (share: string | null) => share && `%${usedValueText(share)}`;

const ofCenter = columnsOf<CenterRow>();
/**
 * The staff total, the number asked for and the verdict are all read from the assessment in the
 * view; nothing is worked out again here, so the three columns cannot contradict the view.
 */
const CENTER_COLUMNS = [
  ofCenter.text('Merkez', ({ name }) => name),
  ofCenter.text('Tür', ({ centerKind }) => ARGE_IND_CENTER_KIND_LABELS[centerKind]),
  ofCenter.status(ARGE_IND_FILE_PHASE_LABELS, ({ filePhase }) => filePhase, 'Aşama', PHASE_TONE),
  ofCenter.text('Belge no', ({ certificateRef }) => certificateRef),
  ofCenter.figure('Personel (TZE)', ({ assessment }) => assessment.fteTotal, { exportType: 'sayi' }),
  ofCenter.figure('Aranan', ({ assessment }) => assessment.requiredStaff, { givesWay: true }),
  ofCenter.status(
    STAFF_CHECK_LABELS,
    ({ assessment }) => assessment.staffCheck,
    'Personel şartı',
    STAFF_CHECK_TONE,
  ),
  ofCenter.count('Proje', ({ projectCount }) => projectCount, { givesWay: true }),
  ofCenter.text('İşyeri', ({ workplaceName }) => workplaceName, { givesWay: true }),
];

const ofProject = columnsOf<ProjectRow>();
/**
 * A project may have no link yet. The path, activity and outcome columns then pass the null on and
 * stay empty, instead of looking up a label for it.
 */
const PROJECT_COLUMNS = [
  ofProject.text('Proje', ({ code, title }) => `${code} · ${title}`),
  ofProject.text('Yararlanıcı yolu', ({ link }) => link && ARGE_IND_PATH_LABELS[link.beneficiaryPath]),
  ofProject.text('Merkez', ({ centerName }) => centerName, { givesWay: true }),
  ofProject.text('Faaliyet', ({ link }) => link && ARGE_IND_ACTIVITY_LABELS[link.activityKind]),
  ofProject.text('Sonuç', ({ link }) => link && ARGE_IND_OUTCOME_LABELS[link.outcome], { givesWay: true }),
  ofProject.count('Gider', ({ expenseCount }) => expenseCount),
  ofProject.count('Sınıflandırılan', ({ classifiedCount }) => classifiedCount),
];

const ofOrder = columnsOf<OrderRow>();
/**
 * The issue messages name their order, which the row already shows, so that beginning is cut off.
 * For the label S1, 'Sipariş "S1": Pay yok.' becomes 'Pay yok.', and several messages are joined
 * by a space. The cut needs the exact wording, quotes included; a message that begins differently
 * is shown whole.
 */
const ORDER_COLUMNS = [
  ofOrder.text('Proje', ({ projectCode }) => projectCode),
  ofOrder.text('Sözleşme', ({ contractRef }) => contractRef),
  ofOrder.date('Tarih', ({ contractDate }) => contractDate),
  ofOrder.text('Sipariş verenin payı', ({ ordererSharePercent }) => percentText(ordererSharePercent)),
  ofOrder.text('Yapanın payı', ({ performerSharePercent }) => percentText(performerSharePercent)),
  ofOrder.text('Bildirim', ({ notification }) => ARGE_IND_NOTIFICATION_LABELS[notification]),
  ofOrder.text(
    'Eksikler',
    ({ issues, label }) => issues.map(({ message }) => message.replace(`Sipariş "${label}": `, '')).join(' '),
    {
      wrap: true,
      maxWidth: '26rem',
    },
  ),
];

/**
 * Pairs a nested record with its centre. Staff and file entries are listed outside their centre's
 * row, yet their tables show its name and their edit forms take its ids.
 */
interface OfCenter<Item> {
  center: CenterRow;
  item: Item;
}
type StaffItem = OfCenter<CenterRow['staff'][number]>;
type EventItem = OfCenter<CenterRow['events'][number]>;

const ofStaff = columnsOf<StaffItem>();
/**
 * A null full-time equivalent is passed on and leaves the cell empty, since it means unknown and
 * must not read as zero.
 */
const STAFF_COLUMNS = [
  ofStaff.text('Merkez', ({ center }) => center.name),
  ofStaff.text('Personel kodu', ({ item }) => item.personRef),
  ofStaff.text('Rol', ({ item }) => ARGE_IND_STAFF_ROLE_LABELS[item.staffRole]),
  ofStaff.text('Eğitim', ({ item }) => ARGE_IND_EDUCATION_LABELS[item.education]),
  ofStaff.text('Tam zaman eşdeğer', ({ item }) => item.fte && usedValueText(item.fte), { align: 'right' }),
  ofStaff.date('Başlangıç', ({ item }) => item.validFrom),
  ofStaff.date('Bitiş', ({ item }) => item.validTo),
];

const ofEvent = columnsOf<EventItem>();
/**
 * The status column finds label and tone by key, so the boolean is turned into 'evet' or 'hayir'
 * first. Both maps need these same two keys.
 */
const EVENT_COLUMNS = [
  ofEvent.text('Merkez', ({ center }) => center.name),
  ofEvent.text('Kayıt', ({ item }) => ARGE_IND_EVENT_KIND_LABELS[item.eventKind]),
  ofEvent.date('Tarih', ({ item }) => item.eventDate),
  ofEvent.date('Son tarih', ({ item }) => item.dueDate),
  ofEvent.status(
    { evet: 'Tamamlandı', hayir: 'Sürüyor' },
    ({ item }) => (item.completed ? 'evet' : 'hayir'),
    'Durum',
    {
      evet: 'success',
      hayir: 'warning',
    },
  ),
  ofEvent.text('Evrak', ({ item }) => item.reference, { givesWay: true }),
  ofEvent.text('Özet', ({ item }) => item.summary, { wrap: true, maxWidth: '26rem' }),
];

/** The centre's file holds what the workplace is asked for; saved, the workplace becomes the centre's. */
const workplaceOf = (center: CenterRow, onSaved: (workplaceId: string) => void) => ({
  ...workplaceForm({ id: center.companyId, label: center.companyName }),
  known: {
    name: center.name,
    kind: center.centerKind,
    zoneName: center.name,
    documentRef: center.certificateRef,
    documentDate: center.certificateDate,
  },
  // The answer arrives as unknown, so the schema checks it before its id is used. An answer of
  // another shape throws here, and no centre is written with a wrong workplace.
  onSaved: (answer: unknown) => onSaved(destekIsyeriSchema.parse(answer).id),
});

/**
 * Used by the staff and file tabs, where nothing can be added before there is an active centre.
 */
const NO_CENTER = 'Önce bir merkez ekleyin.';

export function ArgeIndMerkeziPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  // Opens the forms and changes the status of five kinds of record on this page. The target given
  // to statusAction, such as 'merkez' or 'siparis', has to fit the row it is called with, because
  // the id alone does not tell the kind.
  const actions = useRecordActions<ArgeTarget>('tesvik', argeIndDurumDegistir);
  // Runs after a workplace has been saved for a centre and writes its id into that centre. The
  // call gets the whole row with only the id replaced, so the centre's other values go along
  // unchanged. The form for the workplace is already done by then, so a failure here is reported
  // on its own.
  const { mutate: write } = useApiMutation('argeInd.merkezKaydet', { onError: notifyError });
  // The archive switch is part of the query's input, so archived records come with a new answer
  // and are not filtered in the page.
  const query = useApiQuery('argeInd.merkezler', { companyId, includeArchived: filters.arsiv === true });
  // Undefined until the first answer. The tables are given undefined data for that time, and forms
  // that need the view are not opened.
  const view = query.data;
  // With the archive shown the view also holds archived centres, so they are left out here. The
  // list only decides which hint the empty staff and file tabs give.
  const centers = view?.centers.filter(({ status }) => status === 'aktif') ?? [];
  const section = { module: 'tesvik', query } as const;
  // Makes one flat list out of the centres' inner lists: centres with three, none and two entries
  // give five rows, in the order of the centres. While the view loads the result is undefined and
  // not an empty list, so loading is not taken for having no entries. The comma after Item makes a
  // .tsx file read it as a type parameter and not as a tag.
  const under = <Item,>(items: (center: CenterRow) => readonly Item[]): OfCenter<Item>[] | undefined =>
    view?.centers.flatMap((center) => items(center).map((item) => ({ center, item })));
  const projectOf = ({ projectId }: OrderRow) =>
    view?.projects.find((project) => project.projectId === projectId);

  // Only the chosen tab's table is rendered, and each has a storage key of its own, so what is
  // kept for one table does not reach another. In the centres table the action that adds a
  // workplace appears only when the centre neither names one nor shares a certificate with one;
  // otherwise the same place would be entered twice.
  return (
    <div className="grid grid-cols-1 gap-4">
      <CompanyHeader
        title="Ar-Ge / Tasarım Merkezi ve Projeler"
        description="Merkez dosyaları, sayılan personel, projelerin yararlanıcı yolları ve sipariş sözleşmeleri."
        code={ARGE_IND_REPORT_CODE}
      />
      <OkunanOzet query={query} onek="arge" kimlik="merkezler" />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
        {tab === 'merkezler' && (
          <RecordSection
            {...section}
            title="Merkezler"
            storageKey="tesvik.arge-merkezler"
            data={view?.centers}
            columns={CENTER_COLUMNS}
            recordOf={(center) => center}
            add={{
              label: 'Merkez ekle',
              disabledReason: companyReason,
              // Does nothing before the view is there, because the form takes its workplace
              // choices and its prefill from it.
              run: () => view && actions.open(centerForm(view, companyId)),
            }}
            empty="Ar-Ge ya da tasarım merkezinizin dosyasını ekleyin. Merkeziniz yoksa projeler sekmesinden devam edin."
            rowActions={(center) =>
              view
                ? [
                    actions.formAction('Düzenle', center, () => centerForm(view, companyId, center)),
                    actions.formAction('Personel ekle', center, () => staffForm(center)),
                    ...(center.knownStaff.length
                      ? [
                          actions.formAction<CenterRow>(
                            `Ar-Ge personelinden al (${center.knownStaff.length})`,
                            center,
                            () => knownStaffForm(center),
                          ),
                        ]
                      : []),
                    ...(center.workplaceId || placesOf(center, view.workplaces).length
                      ? []
                      : [
                          actions.formAction<CenterRow>('İşyeri olarak ekle', center, () =>
                            workplaceOf(center, (workplaceId) => write({ ...center, workplaceId })),
                          ),
                        ]),
                    actions.formAction('Dosyaya kayıt ekle', center, () => eventForm(center)),
                    actions.statusAction(center, 'merkez', center.name),
                  ]
                : []
            }
          />
        )}
        {tab === 'projeler' && (
          <div className="grid gap-3">
            <RecordSection
              {...section}
              title="Projeler"
              storageKey="tesvik.arge-projeler"
              data={view?.projects}
              columns={PROJECT_COLUMNS}
              recordOf={({ projectId, companyId: owner, projectStatus }) => ({
                id: projectId,
                companyId: owner,
                status: projectStatus,
              })}
              empty="Projeler ekranında eklediğiniz projeler burada görünür."
              rowActions={(project) => {
                // A project keeps its status under another name, so it is put into the shape that
                // the form actions take.
                const record = { status: project.projectStatus };
                const { link } = project;
                // The status action gets the link and not the project, so it is offered only when
                // there is a link. The two forms need the project alone and come in either case.
                return view
                  ? [
                      actions.formAction('Yararlanıcı yolunu belirle', record, () => linkForm(view, project)),
                      actions.formAction('Sipariş sözleşmesi ekle', record, () => orderForm(project)),
                      ...(link
                        ? [actions.statusAction<ProjectRow>(link, 'proje-bagi', 'Yararlanıcı yolu', 'Yolu: ')]
                        : []),
                    ]
                  : [];
              }}
            />
            <FactList
              items={Object.fromEntries((view?.projects ?? []).map(({ code, note }) => [code, note]))}
            />
          </div>
        )}
        {tab === 'siparisler' && (
          <RecordSection
            {...section}
            title="Sipariş sözleşmeleri"
            storageKey="tesvik.arge-siparisler"
            data={view?.orders}
            columns={ORDER_COLUMNS}
            recordOf={(order) => order}
            empty="Siparişe dayalı bir projenin sözleşmesini Projeler sekmesinden ekleyin."
            rowActions={(order) => {
              // The order form cannot be built without the project's parties and ids. If the view
              // does not hold the project, editing is left out, while the status can still be
              // changed.
              const project = projectOf(order);
              return [
                ...(project
                  ? [actions.formAction<OrderRow>('Düzenle', order, () => orderForm(project, order))]
                  : []),
                actions.statusAction(order, 'siparis', 'Sipariş'),
              ];
            }}
          />
        )}
        {tab === 'personel' && (
          <RecordSection
            {...section}
            title="Merkez personeli"
            storageKey="tesvik.arge-merkez-personeli"
            data={under(({ staff }) => staff)}
            columns={STAFF_COLUMNS}
            recordOf={({ item }) => item}
            empty={centers.length ? 'Merkezler sekmesinde merkezin satırından personel ekleyin.' : NO_CENTER}
            rowActions={({ center, item }) => [
              actions.formAction('Düzenle', item, () => staffForm(center, item)),
              actions.statusAction(item, 'merkez-personel', item.personRef),
            ]}
          />
        )}
        {tab === 'dosya' && (
          <RecordSection
            {...section}
            title="Dosya geçmişi"
            storageKey="tesvik.arge-merkez-dosyasi"
            data={under(({ events }) => events)}
            columns={EVENT_COLUMNS}
            recordOf={({ item }) => item}
            empty={centers.length ? 'Merkezler sekmesinde merkezin satırından kayıt ekleyin.' : NO_CENTER}
            rowActions={({ center, item }) => [
              actions.formAction('Düzenle', item, () => eventForm(center, item)),
              actions.statusAction(item, 'merkez-olay', ARGE_IND_EVENT_KIND_LABELS[item.eventKind]),
            ]}
          />
        )}
      </TabBar>
      {actions.dialogs}
    </div>
  );
}
