/*
 * Renders the list page of KOSGEB files for the company in scope. One query loads the files and a
 * second loads the programme cards that the file form offers as choices. The tone and column
 * tables sit at module level, so they are built once, and FileListPage receives them together with
 * the query, the status actions and a function that builds the form for a new or an existing file.
 */
import type { Tone } from '#kit/page/tones.ts';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { kosDurumDegistir } from '#shared/contracts/tesvik/kosgeb/records.ts';
import type { KosKart } from '#shared/contracts/tesvik/kosgeb/views.ts';
import {
  KOS_OUTCOME_LABELS,
  KOS_STAGE_LABELS,
  KOS_SUBPROGRAM_LABELS,
  type KosStage,
  type KosTarget,
} from '#shared/tesvik/kosgeb/codes.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { FileListPage } from '../dosya/file-list-page.tsx';
import { useTesvikScope } from '../kit/scope.ts';
import { fileForm } from './forms.ts';

export const TITLE = 'KOSGEB Destekleri';

/**
 * The Record over KosStage makes the compiler ask for a tone as soon as a stage is added.
 */
export const STAGE_TONES: Readonly<Record<KosStage, Tone>> = {
  basvuru: 'info',
  degerlendirme: 'warning',
  reddedildi: 'danger',
  taahhut: 'success',
  izleme: 'success',
  odeme: 'success',
  kapanis: 'neutral',
  sonlandirildi: 'danger',
};
const OUTCOME_TONES: Readonly<Record<KosKart['assessment'], Tone>> = {
  on_degerlendirme_olumlu: 'success',
  belirsiz: 'warning',
  olumsuz: 'danger',
};

const ofFile = columnsOf<KosKart>();
const COLUMNS = [
  ofFile.text('Dosya', ({ title }) => title),
  ofFile.text('Program', ({ programCode }) => programCode),
  ofFile.text('Alt program', ({ subprogram }) => KOS_SUBPROGRAM_LABELS[subprogram], { givesWay: true }),
  ofFile.status(KOS_STAGE_LABELS, ({ stage }) => stage, 'Aşama', STAGE_TONES),
  ofFile.status(KOS_OUTCOME_LABELS, ({ assessment }) => assessment, 'Ön değerlendirme', OUTCOME_TONES),
  ofFile.date('Başvuru', ({ appliedOn }) => appliedOn),
  ofFile.count('Açık satır', ({ openLineCount }) => openLineCount),
  ofFile.count('Uyarı', ({ attentionCount }) => attentionCount),
];

export function FileList() {
  const { companyId } = useTesvikScope();
  const [filters] = useUrlFilters();
  // The filter has to be exactly true; a missing value or a string leaves archived files out.
  const query = useApiQuery('kos.dosyalar', { companyId, includeArchived: filters.arsiv === true });
  // Only current programmes are offered. Until this query answers, the form gets an empty list,
  // and fileForm then still keeps the programme of the edited row selectable.
  const cards = useApiQuery('destekKatalog.kartlar', { includeArchived: false, institutionGroup: 'KOSGEB' });
  return (
    <FileListPage
      title={TITLE}
      description="Her başvurunun ölçütleri, kredisi, destek kolları ve ödemeleri."
      prefix="kosgeb"
      query={query}
      actions={useRecordActions<KosTarget>('tesvik', kosDurumDegistir)}
      columns={COLUMNS}
      empty="Başvurduğunuz ya da başvuracağınız program için dosya açın."
      nameOf={({ title }) => `"${title}"`}
      form={(file) => fileForm(cards.data?.cards ?? [], companyId, file)}
    />
  );
}
