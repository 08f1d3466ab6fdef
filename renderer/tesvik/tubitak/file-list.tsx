import { EskiOzetBloku } from '#kit/ozet/eski-ozet-bloku.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { TkdKart } from '#shared/contracts/tesvik/tkd-gorunum.ts';
import { tkdDurumDegistir } from '#shared/contracts/tesvik/tkd-kayitlar.ts';
import { TUBITAK_KOSGEB_REPORT_CODE } from '#shared/tesvik/dosya/report-code.ts';
import { TKD_STAGE_LABELS, type TkdStage, type TkdTarget } from '#shared/tesvik/tubitak/codes.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { fileForm } from './forms.ts';

export const TITLE = 'TÜBİTAK Projeleri ve Destek Talepleri';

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
const COMPANY = ofFile.text('Şirket', ({ companyName }) => companyName, { givesWay: true });

export function FileList() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const includeArchived = filters.arsiv === true;
  const query = useApiQuery('tkd.dosyalar', { companyId, includeArchived });
  const cards = useApiQuery('destekKatalog.kartlar', { includeArchived: false, institutionGroup: 'TUBITAK' });
  const actions = useRecordActions<TkdTarget>('tesvik', tkdDurumDegistir);
  const view = query.data;
  const programs = cards.data?.cards ?? [];
  const open = ({ id, companyId: dosyaSirket }: TkdKart) =>
    setFilters({ ...filters, dosya: id, dosyaSirket });
  const noProject =
    view && !view.availableProjects.some((project) => project.companyId === companyId)
      ? 'Dosya açılacak etkin proje yok. Önce Destek Projeleri ekranında projeyi ekleyin.'
      : null;
  const params = { sirket: companyId ?? null };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title={TITLE}
        description="Her destek projesinin başvurusu, destek oranı, bütçesi, dönem raporları, talepleri ve ödemeleri."
        actions={
          <>
            <ArchiveToggle
              checked={includeArchived}
              onChange={(arsiv) => setFilters({ ...filters, arsiv })}
            />
            <RaporAlDugmesi
              code={TUBITAK_KOSGEB_REPORT_CODE}
              params={params}
              disabledReason={companyReason}
            />
          </>
        }
      />
      <GenelDegerlendirmeNotu
        code={TUBITAK_KOSGEB_REPORT_CODE}
        params={params}
        enabled={companyId !== undefined}
      />
      {!query.isError && (
        <EskiOzetBloku
          eski={{ headline: view?.headline, attention: view?.attention ?? [], next: view?.next ?? [] }}
          onek="tubitak"
          kimlik="dosyalar"
        />
      )}
      <RecordSection
        module="tesvik"
        query={query}
        title="Dosyalar"
        storageKey="tesvik.tubitak-dosyalari"
        data={view?.files}
        columns={companyId ? COLUMNS : [COMPANY, ...COLUMNS]}
        recordOf={(file) => file}
        add={{
          label: 'Dosya aç',
          disabledReason: companyReason ?? noProject,
          run: () => view && actions.open(fileForm(view, programs, companyId)),
        }}
        empty="Bir destek projesi için TÜBİTAK dosyası açın."
        onRowOpen={open}
        rowActions={(file) => [
          { label: 'Aç', onSelect: () => open(file) },
          ...(view
            ? [actions.formAction<TkdKart>('Düzenle', file, () => fileForm(view, programs, companyId, file))]
            : []),
          actions.statusAction(file, 'dosya', `${file.projectCode} dosyası`),
        ]}
      />
      {actions.dialogs}
    </div>
  );
}
