import { ActionButton } from '#kit/page/action-button.tsx';
import type { Tab } from '#kit/page/tab-bar.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import type { KosDetay } from '#shared/contracts/tesvik/kos-gorunum.ts';
import { kosDurumDegistir } from '#shared/contracts/tesvik/kos-kayitlar.ts';
import { KOS_STAGE_LABELS, type KosTarget } from '#shared/tesvik/kosgeb/codes.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { FileFrame } from '../dosya/file-frame.tsx';
import { ProgramBaglamiKarti } from '../dosya/program-card.tsx';
import { ARCHIVED_FILE } from '../dosya/tab.ts';
import { AssessmentTab } from './assessment-tab.tsx';
import { CreditsTab } from './credits-tab.tsx';
import { STAGE_TONES, TITLE } from './file-list.tsx';
import { fileForm } from './forms.ts';
import { SupportsTab } from './supports-tab.tsx';
import type { TabProps } from './tab.ts';

const TABS = [
  { value: 'ozet', label: 'Ön değerlendirme' },
  { value: 'kredi', label: 'Kredi: KOSGEB kabulü ve banka' },
  { value: 'destek', label: 'Destek kolları (ayrı hesap)' },
  { value: 'program', label: 'Program kartı' },
] as const satisfies readonly [Tab, ...Tab[]];

const CONTENT = {
  ozet: AssessmentTab,
  kredi: CreditsTab,
  destek: SupportsTab,
  program: ({ view }: TabProps) => <ProgramBaglamiKarti program={view.program} />,
};

interface Props {
  companyId: string;
  fileId: string;
}

export function FileDetail({ companyId, fileId }: Props) {
  const [filters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const query = useApiQuery('kos.dosyaDetay', { companyId, fileId });
  const cards = useApiQuery('destekKatalog.kartlar', { includeArchived: false, institutionGroup: 'KOSGEB' });
  const actions = useRecordActions<KosTarget>('tesvik', kosDurumDegistir);
  const { data: view } = query;
  const frozen = view?.file.status === 'arsiv' ? ARCHIVED_FILE : null;
  const Content = CONTENT[tab];
  return (
    <div className="grid grid-cols-1 gap-4">
      <FileFrame
        title={TITLE}
        prefix="kosgeb"
        query={query}
        subject={view && subjectOf(view)}
        summary={view && { headline: headlineOf(view), attention: view.attention, next: view.next }}
        actions={
          view && (
            <ActionButton
              variant="outline"
              size="sm"
              permission="edit"
              module="tesvik"
              disabledReason={frozen}
              onClick={() => actions.open(fileForm(cards.data?.cards ?? [], companyId, view.file))}
            >
              Düzenle
            </ActionButton>
          )
        }
        tabs={TABS}
        tab={tab}
        onTab={setTab}
      >
        {view && (
          <Content
            view={view}
            query={query}
            actions={actions}
            frozen={frozen}
            includeArchived={filters.arsiv === true}
          />
        )}
      </FileFrame>
      {actions.dialogs}
    </div>
  );
}

const subjectOf = ({ file: { title, stage, status } }: KosDetay) => ({
  name: title,
  stage: KOS_STAGE_LABELS[stage],
  tone: STAGE_TONES[stage],
  archived: status === 'arsiv',
});

const headlineOf = ({ file, assessment }: KosDetay) =>
  file.stage === 'basvuru'
    ? assessment.headline
    : `${KOS_STAGE_LABELS[file.stage]} aşamasında; ${file.openLineCount} destek satırında beklenen ödeme ya da iade var.`;
