// The registered projects with their events, approved activities and rights.
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { usedValueText } from '#shared/parametre/uses.ts';
import {
  TGB_ACTIVITY_LABELS,
  TGB_EVENT_LABELS,
  TGB_IP_STATUS_LABELS,
  TGB_IP_TYPE_LABELS,
  TGB_REFEREE_LABELS,
  TGB_STAGE_LABELS,
  TGB_TERMINAL_STAGES,
  type TgbStage,
} from '#shared/tesvik/teknokent/records.ts';
import {
  type ActivityRow,
  activityForm,
  eventForm,
  type IpRow,
  ipForm,
  type ProjectRow,
  registrationForm,
} from './project-forms.ts';
import type { PartProps } from './projects-screen.tsx';

/**
 * The Record type demands a tone for every stage, so a new stage won't compile until it gets one
 * here.
 */
const STAGE_TONE: Readonly<Record<TgbStage, Tone>> = {
  taslak: 'neutral',
  basvuruldu: 'info',
  degerlendirildi: 'info',
  kabul_edildi: 'success',
  tamamlandi: 'neutral',
  cikti: 'neutral',
  iptal_edildi: 'danger',
};

const ofProject = columnsOf<ProjectRow>();
/**
 * Start and end come from the project's `window`, not from the dates typed into the registration.
 * The record behind a row is the registration, while code and title belong to the support project.
 */
const PROJECT_COLUMNS = [
  ofProject.text('Proje', ({ code, title }) => `${code} · ${title}`),
  ofProject.text('Bölge', ({ registration }) => registration.zoneName),
  ofProject.status(TGB_STAGE_LABELS, ({ registration }) => registration.stage, 'Aşama', STAGE_TONE),
  ofProject.text('Onay no', ({ registration }) => registration.acceptanceRef),
  ofProject.date('Başlangıç', ({ window }) => window.from),
  ofProject.date('Bitiş', ({ window }) => window.to),
  ofProject.text('Yönetici şirket', ({ registration }) => registration.managerCompany, { givesWay: true }),
  ofProject.text('İşyeri', ({ workplaceName }) => workplaceName, { givesWay: true }),
];

/**
 * What only the project list needs on top of PartProps: a new registration has no row yet to take
 * its company from. A non-null reason disables the add button and is shown as the explanation.
 */
interface Scope {
  companyId: string | undefined;
  companyReason: string | null;
}

/**
 * Used by the event, activity and right lists when there is no project to add to. Once a project
 * exists, their empty texts point to its row instead.
 */
const registeredOnly = 'Önce Projeler sekmesinde projeye TGB kaydı açın.';

export function Projects({ view, query, actions, companyId, companyReason }: PartProps & Scope) {
  // Applies the same company test as the project select in registrationForm, so the button is
  // enabled only when that select has something to offer. It is undefined while the view is
  // missing, and `view && !open` below keeps the 'no project' reason from showing during that
  // time. A reason from the company choice takes precedence.
  const open = view?.unregistered.some((project) => project.companyId === companyId);
  return (
    <RecordSection
      module="tesvik"
      query={query}
      title="Bölgeye kayıtlı projeler"
      storageKey="tesvik.teknokent-projeler"
      data={view?.projects}
      columns={PROJECT_COLUMNS}
      recordOf={({ registration }) => registration}
      add={{
        label: 'TGB kaydı aç',
        disabledReason:
          companyReason ?? (view && !open ? 'TGB kaydı olmayan etkin bir destek projesi yok.' : null),
        // Does nothing until the view has arrived, because the form takes its projects and
        // workplaces from it.
        run: () => view && actions.open(registrationForm(view, companyId)),
      }}
      empty="Bölgede yürüttüğünüz destek projesine TGB kaydı açın."
      rowActions={(project) => {
        const { registration } = project;
        // Built ahead of the list so that a terminal stage can copy it and add a reason. The
        // action then stays visible but disabled, with an explanation, instead of vanishing. For
        // 'cikti', if that is among the terminal stages, the spread keeps the label and the later
        // `disabledReason` wins.
        const event = actions.formAction<ProjectRow>('Olay ekle', registration, () => eventForm(project));
        return view
          ? [
              TGB_TERMINAL_STAGES.includes(registration.stage)
                ? { ...event, disabledReason: 'Bölgeden çıkılan ya da iptal edilen projeye olay eklenemez.' }
                : event,
              actions.formAction('Kaydı düzenle', registration, () =>
                registrationForm(view, companyId, project),
              ),
              actions.formAction('Onaylı faaliyet ekle', registration, () => activityForm(project)),
              actions.formAction('Fikrî hak ekle', registration, () => ipForm(project)),
              actions.statusAction(
                registration,
                'kabul',
                `${project.code} TGB kaydı`,
                '',
                'Yeni bir bölge kaydı açılana kadar projenin geliri istisnaya girmez. Proje bittiyse arşive almayın, kapanış olayını ekleyin.',
              ),
            ]
          : [];
      }}
    />
  );
}

/**
 * An event, activity or right together with its project, because the tables show the project's
 * code and the edit forms need the whole project.
 */
interface OfProject<Item> {
  project: ProjectRow;
  item: Item;
}
/**
 * Flattens the projects into one row per item, in the order of the projects. With two events in A,
 * none in B and one in C the result is A, A, C. A missing view stays undefined rather than
 * becoming an empty list, so not loaded and nothing there remain distinct. The comma in `<Item,>`
 * is needed in a .tsx file, where a bare `<Item>` would be read as a JSX tag.
 */
const under = <Item,>(
  view: PartProps['view'],
  items: (project: ProjectRow) => readonly Item[],
): OfProject<Item>[] | undefined =>
  view?.projects.flatMap((project) => items(project).map((item) => ({ project, item })));

const ofEvent = columnsOf<OfProject<ProjectRow['events'][number]>>();
/**
 * The result and the new end date belong to certain kinds of event. An event without a referee
 * result skips the label lookup.
 */
const EVENT_COLUMNS = [
  ofEvent.date('Tarih', ({ item }) => item.eventDate),
  ofEvent.text('Proje', ({ project }) => project.code),
  ofEvent.text('Olay', ({ item }) => TGB_EVENT_LABELS[item.kind]),
  ofEvent.text('Belge / onay no', ({ item }) => item.ref),
  ofEvent.text('Sonuç', ({ item }) => item.refereeResult && TGB_REFEREE_LABELS[item.refereeResult]),
  ofEvent.date('Yeni bitiş', ({ item }) => item.newEndDate),
  ofEvent.text('Açıklama', ({ item }) => item.note, { wrap: true, maxWidth: '26rem' }),
];

/**
 * The list has no row actions: events are added from the project's row, and this table only shows
 * them.
 */
export const Events = ({ view, query }: PartProps) => (
  <RecordSection
    module="tesvik"
    query={query}
    title="Yaşam döngüsü olayları"
    storageKey="tesvik.teknokent-olaylar"
    data={under(view, ({ events }) => events)}
    columns={EVENT_COLUMNS}
    recordOf={({ item }) => item}
    empty={view?.projects.length ? 'Projeler sekmesinde projenin satırından olay ekleyin.' : registeredOnly}
  />
);

const ofActivity = columnsOf<OfProject<ActivityRow>>();
/**
 * The dates may be empty, since the activity form requires none of them.
 */
const ACTIVITY_COLUMNS = [
  ofActivity.text('Proje', ({ project }) => project.code),
  ofActivity.text('Ad', ({ item }) => item.name),
  ofActivity.text('Tür', ({ item }) => TGB_ACTIVITY_LABELS[item.kind]),
  ofActivity.text('Dayanak', ({ item }) => item.basisRef),
  ofActivity.date('Onay', ({ item }) => item.approvedOn),
  ofActivity.date('Geçerlilik başı', ({ item }) => item.validFrom),
  ofActivity.date('Geçerlilik sonu', ({ item }) => item.validTo),
];

const ofRight = columnsOf<OfProject<IpRow>>();
/**
 * Tones are named for four statuses only. 'basvurulmadi', the status a new right starts with, is
 * not among them.
 */
const RIGHT_COLUMNS = [
  ofRight.text('Proje', ({ project }) => project.code),
  ofRight.text('Hak', ({ item }) => item.title),
  ofRight.text('Tür', ({ item }) => TGB_IP_TYPE_LABELS[item.rightType]),
  ofRight.status(TGB_IP_STATUS_LABELS, ({ item }) => item.ipStatus, 'Durum', {
    tescilli: 'success',
    basvuruldu: 'info',
    reddedildi: 'danger',
    sona_erdi: 'danger',
  }),
  ofRight.text('Tescil no', ({ item }) => item.registrationNo),
  ofRight.text(
    'Nitelikli harcama oranı',
    ({ item }) => {
      // Tested first, so a right that needs no ratio shows 'Aranmıyor' even if a ratio was stored.
      // 'Eksik' is therefore left for a right that needs one and has none.
      if (!item.ratioRequired) return 'Aranmıyor';
      return item.ratio ? usedValueText(item.ratio) : 'Eksik';
    },
    { align: 'right' },
  ),
];

/**
 * Two lists from one view, each with its own `storageKey` so that their table settings don't mix.
 * Passing the item makes these forms edit; the project list calls the same functions without an
 * item to add. The status actions differ in their target, 'faaliyet' or 'fikri-hak', and the two
 * must not be swapped.
 */
export const Approvals = ({ view, query, actions }: PartProps) => (
  <div className="grid grid-cols-1 gap-6">
    <RecordSection
      module="tesvik"
      query={query}
      title="Onaylı faaliyetler ve ürünler"
      storageKey="tesvik.teknokent-faaliyetler"
      data={under(view, ({ activities }) => activities)}
      columns={ACTIVITY_COLUMNS}
      recordOf={({ item }) => item}
      empty={
        view?.projects.length ? 'Projeler sekmesinde projenin satırından faaliyet ekleyin.' : registeredOnly
      }
      rowActions={({ project, item }) => [
        actions.formAction('Düzenle', item, () => activityForm(project, item)),
        actions.statusAction(item, 'faaliyet', item.name),
      ]}
    />
    <RecordSection
      module="tesvik"
      query={query}
      title="Fikrî haklar"
      storageKey="tesvik.teknokent-haklar"
      data={under(view, ({ ipRights }) => ipRights)}
      columns={RIGHT_COLUMNS}
      recordOf={({ item }) => item}
      empty={
        view?.projects.length ? 'Projeler sekmesinde projenin satırından fikrî hak ekleyin.' : registeredOnly
      }
      rowActions={({ project, item }) => [
        actions.formAction('Düzenle', item, () => ipForm(project, item)),
        actions.statusAction(item, 'fikri-hak', item.title),
      ]}
    />
  </div>
);
