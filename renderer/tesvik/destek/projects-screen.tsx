/*
 * Lists support projects and workplaces in two tabs, or shows a single project's detail in their
 * place. The URL holds the state: one filter names the open project, another switches archived
 * records on, and a parameter picks the tab, so a link or reload restores the same view. A single
 * query feeds both tables and the open project's card, and the catalogue query supplies the
 * choices of the project form. One set of record actions opens the forms and status changes of
 * both tabs and is also handed to the detail, so its dialogs are rendered once, outside either
 * view.
 */
import { BriefcaseIcon } from 'lucide-react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { destekDurumDegistir } from '#shared/contracts/tesvik/destek/allocations.ts';
import type { DestekProjeKarti } from '#shared/contracts/tesvik/destek/projects.ts';
import {
  type DestekTarget,
  PROJECT_PHASE_LABELS,
  WORKPLACE_KIND_LABELS,
} from '#shared/tesvik/destek/projects.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { DestekHeader, NO_COMPANY, PHASE_TONE } from './frame.tsx';
import { ProjectDetail } from './project-detail.tsx';
import { projectForm, type WorkplaceRow, workplaceForm } from './project-forms.ts';

/**
 * The const assertion keeps the literal values, so the comparisons with the tab below are checked
 * by the compiler. The tuple type demands at least one tab.
 */
const TABS = [
  { value: 'projeler', label: 'Projeler' },
  { value: 'isyerleri', label: 'İşyerleri ve şubeler' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * The row type is bound once here, so each accessor below is checked against the project card.
 */
const ofProject = columnsOf<DestekProjeKarti>();
/**
 * The columns don't depend on props or state, so they are built once and keep their identity
 * between renders. The page adds the company column in front when it is needed.
 */
const PROJECT_COLUMNS = [
  ofProject.text('Kod', ({ code }) => code),
  ofProject.text('Proje', ({ title }) => title),
  ofProject.status(PROJECT_PHASE_LABELS, ({ phase }) => phase, 'Aşama', PHASE_TONE),
  ofProject.text('Program', ({ programCode }) => programCode, { givesWay: true }),
  ofProject.money('Bütçe', ({ budgetMinor }) => budgetMinor),
  ofProject.figure('Gider', ({ expenses }) => expenses),
  ofProject.figure('Personel', ({ timeCost }) => timeCost, { givesWay: true }),
  ofProject.figure('Kalan bütçe', ({ remaining }) => remaining),
  ofProject.count('Destek', ({ supportCount }) => supportCount, { givesWay: true }),
  ofProject.text('İşyeri', ({ workplaceName }) => workplaceName, { givesWay: true }),
];

const ofWorkplace = columnsOf<WorkplaceRow>();
/**
 * The kind is stored as a code and turned into its label here, as the plain text column would
 * otherwise show the code.
 */
const WORKPLACE_COLUMNS = [
  ofWorkplace.text('Ad', ({ name }) => name),
  ofWorkplace.text('Tür', ({ kind }) => WORKPLACE_KIND_LABELS[kind]),
  ofWorkplace.text('Bölge / merkez', ({ zoneName }) => zoneName),
  ofWorkplace.text('Belge no', ({ documentRef }) => documentRef),
  ofWorkplace.date('Belge tarihi', ({ documentDate }) => documentDate, { givesWay: true }),
  ofWorkplace.date('Geçerlilik başlangıcı', ({ validFrom }) => validFrom),
  ofWorkplace.date('Geçerlilik bitişi', ({ validTo }) => validTo),
];

export function ProjelerPage() {
  const { companyId, companyLabel, allCompanies } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const actions = useRecordActions<DestekTarget>('tesvik', destekDurumDegistir);
  // The strict comparison turns a missing filter into false, so the query always gets a real
  // boolean.
  const includeArchived = filters.arsiv === true;
  const query = useApiQuery('destek.projeler', { companyId, includeArchived });
  // Only the project form needs the catalogue. Until it arrives the table can already be shown,
  // but adding a project isn't ready and the rows have no edit action.
  const catalogue = useApiQuery('destek.katalog', {}).data;
  const view = query.data;
  // The empty id stands for no chosen company. It doesn't reach a new record, because adding is
  // disabled without a company, and an edit takes the company from its row.
  const company = { id: companyId ?? '', label: companyLabel };
  // Both tables spread this object, so they follow the loading and error state of the same query.
  const section = { module: 'tesvik', query } as const;
  // The open project is looked up in the loaded list. While that list loads, or when the id isn't
  // in it, for instance an archived project with the archive switched off, the result is undefined
  // and the tabs are shown.
  const openProject = view?.projects.find(({ id }) => id === filters.proje);
  // The column is typed on the company name alone, so it fits both row types. An empty array
  // spreads to nothing, which leaves the tables of a single company without it.
  const ofCompany = allCompanies
    ? [columnsOf<{ companyName: string }>().text('Şirket', ({ companyName }) => companyName)]
    : [];
  // The other filters are copied, so the archive switch survives opening a project. Passing
  // replace: false asks for a new history entry, so that the back button can return to the list.
  const open = ({ id }: DestekProjeKarti) => setFilters({ ...filters, proje: id }, { replace: false });

  // Leaving a project clears the two finer filters along with the project id, since they would
  // otherwise linger in the URL of the list. The key on the detail remounts it for another
  // project, so local state of one project doesn't carry over to the next.
  return (
    <div className="grid grid-cols-1 gap-4">
      <DestekHeader
        title="Projeler"
        description="Destek projeleri; tarafları, iş paketleri, personel-zamanı, giderleri ve gelirleri."
        actions={
          openProject && (
            <ActionButton
              variant="outline"
              onClick={() => setFilters({ ...filters, proje: undefined, kayit: undefined, atla: undefined })}
            >
              <BriefcaseIcon />
              Bütün projeler
            </ActionButton>
          )
        }
      />
      {openProject ? (
        <ProjectDetail
          key={openProject.id}
          card={openProject}
          includeArchived={includeArchived}
          actions={actions}
        />
      ) : (
        <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
          {tab === 'projeler' && (
            <RecordSection
              {...section}
              title="Projeler"
              storageKey="tesvik.destek-projeler"
              data={view?.projects}
              columns={[...ofCompany, ...PROJECT_COLUMNS]}
              recordOf={(project) => project}
              add={{
                label: 'Proje ekle',
                disabledReason: !companyId && NO_COMPANY,
                ready: Boolean(catalogue),
                // The ready flag covers the catalogue only, so the view is tested here as well;
                // the checks also narrow both values for the compiler. If either is absent,
                // nothing opens.
                run: () => view && catalogue && actions.open(projectForm(company, view, catalogue)),
              }}
              empty="Destek alan ya da başvuran projenizi ekleyin; giderler ve personel-zamanı projenin içine yazılır."
              onRowOpen={open}
              rowActions={(project) => [
                { label: 'Kayıtlarını aç', onSelect: () => open(project) },
                ...(view && catalogue
                  ? [
                      actions.formAction<DestekProjeKarti>('Düzenle', project, () =>
                        projectForm(company, view, catalogue, project),
                      ),
                    ]
                  : []),
                actions.statusAction(
                  project,
                  'proje',
                  project.code,
                  '',
                  `Arşivdeki projenin gideri, geliri ve çalışması hiçbir indirimde, istisnada ve teşvikte sayılmaz. Biten projeyi arşive almayın, aşamasını “${PROJECT_PHASE_LABELS.tamamlandi}” yapın.`,
                ),
              ]}
            />
          )}
          {tab === 'isyerleri' && (
            <RecordSection
              {...section}
              title="İşyerleri ve şubeler"
              storageKey="tesvik.destek-isyerleri"
              data={view?.workplaces}
              columns={[...ofCompany, ...WORKPLACE_COLUMNS]}
              recordOf={(workplace) => workplace}
              add={{
                label: 'İşyeri ekle',
                disabledReason: !companyId && NO_COMPANY,
                // The workplace form reads neither the view nor the catalogue, so this button
                // needs no ready flag.
                run: () => actions.open(workplaceForm(company)),
              }}
              empty="Teknokent şubesi, Ar-Ge merkezi ya da başka bir işyerinde yürüyen projeleriniz için işyerini ekleyin."
              rowActions={(workplace) => [
                actions.formAction('Düzenle', workplace, () => workplaceForm(company, workplace)),
                actions.statusAction(workplace, 'isyeri', workplace.name),
              ]}
            />
          )}
        </TabBar>
      )}
      {actions.dialogs}
    </div>
  );
}
