/*
 * Puts one KOSGEB file on the shared file page. The detail query supplies the header, the edit
 * button and all the tabs, and one set of record actions serves the whole page. The programme
 * cards are queried separately, because only the edit form uses them here.
 */
import { ActionButton } from '#kit/page/action-button.tsx';
import type { Tab } from '#kit/page/tab-bar.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { kosDurumDegistir } from '#shared/contracts/tesvik/kosgeb/records.ts';
import type { KosDetay } from '#shared/contracts/tesvik/kosgeb/views.ts';
import { KOS_STAGE_LABELS, type KosTarget } from '#shared/tesvik/kosgeb/codes.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { FilePage } from '../dosya/file-page.tsx';
import { ProgramBaglamiKarti } from '../dosya/program-card.tsx';
import { AssessmentTab } from './assessment-tab.tsx';
import { CreditsTab } from './credits-tab.tsx';
import { STAGE_TONES, TITLE } from './file-list.tsx';
import { fileForm } from './forms.ts';
import { SupportsTab } from './supports-tab.tsx';
import type { TabProps } from './tab.ts';

/**
 * The tuple type demands at least one tab. Each `value` has to have its counterpart in CONTENT.
 */
const TABS = [
  { value: 'ozet', label: 'Ön değerlendirme' },
  { value: 'kredi', label: 'Kredi: KOSGEB kabulü ve banka' },
  { value: 'destek', label: 'Destek kolları (ayrı hesap)' },
  { value: 'program', label: 'Program kartı' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * Keyed by the tab values above; a new tab needs an entry in both places.
 */
const CONTENT = {
  ozet: AssessmentTab,
  kredi: CreditsTab,
  destek: SupportsTab,
  // The programme card takes only the programme, so this wrapper picks it from the props shared by
  // the tabs.
  program: ({ view }: TabProps) => <ProgramBaglamiKarti program={view.program} />,
};

interface Props {
  companyId: string;
  fileId: string;
}

export function FileDetail({ companyId, fileId }: Props) {
  const query = useApiQuery('kos.dosyaDetay', { companyId, fileId });
  // Leaves out archived cards. Until the answer arrives, or if it fails, the edit form opens with
  // an empty list of cards.
  const cards = useApiQuery('destekKatalog.kartlar', { includeArchived: false, institutionGroup: 'KOSGEB' });
  const actions = useRecordActions<KosTarget>('tesvik', kosDurumDegistir);
  return (
    <FilePage
      title={TITLE}
      prefix="kosgeb"
      query={query}
      actions={actions}
      describe={describe}
      buttons={({ file }, frozen) => (
        <ActionButton
          variant="outline"
          size="sm"
          permission="edit"
          module="tesvik"
          disabledReason={frozen}
          onClick={() => actions.open(fileForm(cards.data?.cards ?? [], companyId, file))}
        >
          Düzenle
        </ActionButton>
      )}
      tabs={TABS}
      content={CONTENT}
    />
  );
}

/**
 * Declared below the component that uses it, which works because it is read only when FileDetail
 * renders, after the module has run. In the 'basvuru' stage the headline is that of the
 * assessment. In later stages it names the stage and the open support lines: an openLineCount of 2
 * reads "2 destek satırında", and 0 is printed as well.
 */
const describe = ({ file: { title, stage, openLineCount }, assessment }: KosDetay) => ({
  name: title,
  stage: KOS_STAGE_LABELS[stage],
  tone: STAGE_TONES[stage],
  headline:
    stage === 'basvuru'
      ? assessment.headline
      : `${KOS_STAGE_LABELS[stage]} aşamasında; ${openLineCount} destek satırında beklenen ödeme ya da iade var.`,
});
