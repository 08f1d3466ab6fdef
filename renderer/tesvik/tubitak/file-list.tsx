/*
 * Lists the TÜBİTAK files within the current company scope and lets the user open a new one. The
 * file query follows the scope and the archive filter in the URL, and a second query brings the
 * programme cards the form needs. The shared FileListPage puts these together. The title and stage
 * tones are exported because the detail page uses them too.
 */
import type { Tone } from '#kit/page/tones.ts';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { tkdDurumDegistir } from '#shared/contracts/tesvik/tubitak/records.ts';
import type { TkdKart } from '#shared/contracts/tesvik/tubitak/views.ts';
import { TKD_STAGE_LABELS, type TkdStage, type TkdTarget } from '#shared/tesvik/tubitak/codes.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { FileListPage } from '../dosya/file-list-page.tsx';
import { useTesvikScope } from '../kit/scope.ts';
import { fileForm } from './forms.ts';

export const TITLE = 'TÜBİTAK Projeleri ve Destek Talepleri';

/**
 * Covers every stage of TkdStage, so a new stage won't compile without a tone. Contract and
 * execution both count as success, while rejection and termination both show danger.
 */
export const STAGE_TONES: Readonly<Record<TkdStage, Tone>> = {
  basvuru: 'info',
  degerlendirme: 'warning',
  reddedildi: 'danger',
  sozlesme: 'success',
  yurutme: 'success',
  kapanis: 'info',
  tamamlandi: 'neutral',
  sonlandirildi: 'danger',
};

const ofFile = columnsOf<TkdKart>();
const COLUMNS = [
  ofFile.text('Proje', ({ projectCode, projectTitle }) => `${projectCode} · ${projectTitle}`),
  ofFile.text('Program', ({ programCode }) => programCode),
  ofFile.text('Çağrı', ({ callTitle }) => callTitle, { givesWay: true }),
  ofFile.status(TKD_STAGE_LABELS, ({ stage }) => stage, 'Aşama', STAGE_TONES),
  ofFile.percent('Destek oranı', ({ rateText }) => rateText),
  ofFile.count('Açık talep', ({ openClaimCount }) => openClaimCount),
  ofFile.count('Uyarı', ({ attentionCount }) => attentionCount),
];

export function FileList() {
  const { companyId } = useTesvikScope();
  const [filters] = useUrlFilters();
  const query = useApiQuery('tkd.dosyalar', { companyId, includeArchived: filters.arsiv === true });
  const cards = useApiQuery('destekKatalog.kartlar', { includeArchived: false, institutionGroup: 'TUBITAK' });
  const view = query.data;
  // Stays null while the list is loading, so no reason is shown before the projects are known.
  // Once loaded, a reason appears if no available project belongs to the company in scope. The
  // form itself is also withheld until the view exists, because it is built from the view's
  // projects.
  const noProject =
    view && !view.availableProjects.some((project) => project.companyId === companyId)
      ? 'Dosya açılacak etkin proje yok. Önce Projeler ekranında projeyi ekleyin.'
      : null;
  return (
    <FileListPage
      title={TITLE}
      description="Her destek projesinin başvurusu, destek oranı, bütçesi, dönem raporları, talepleri ve ödemeleri."
      prefix="tubitak"
      query={query}
      actions={useRecordActions<TkdTarget>('tesvik', tkdDurumDegistir)}
      columns={COLUMNS}
      empty="Bir destek projesi için TÜBİTAK dosyası açın."
      nameOf={({ projectCode }) => projectCode}
      form={view && ((file) => fileForm(view, cards.data?.cards ?? [], companyId, file))}
      addReason={noProject}
    />
  );
}
