import { EskiOzetBloku } from '#kit/ozet/eski-ozet-bloku.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { KosKart } from '#shared/contracts/tesvik/kos-gorunum.ts';
import { kosDurumDegistir } from '#shared/contracts/tesvik/kos-kayitlar.ts';
import { TUBITAK_KOSGEB_REPORT_CODE } from '#shared/tesvik/dosya/report-code.ts';
import {
  KOS_OUTCOME_LABELS,
  KOS_STAGE_LABELS,
  KOS_SUBPROGRAM_LABELS,
  type KosStage,
  type KosTarget,
} from '#shared/tesvik/kosgeb/codes.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { fileForm } from './forms.ts';

export const TITLE = 'KOSGEB Destekleri';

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
const COMPANY = ofFile.text('Şirket', ({ companyName }) => companyName, { givesWay: true });

export function FileList() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const includeArchived = filters.arsiv === true;
  const query = useApiQuery('kos.dosyalar', { companyId, includeArchived });
  const cards = useApiQuery('destekKatalog.kartlar', { includeArchived: false, institutionGroup: 'KOSGEB' });
  const actions = useRecordActions<KosTarget>('tesvik', kosDurumDegistir);
  const view = query.data;
  const programs = cards.data?.cards ?? [];
  const open = ({ id, companyId: dosyaSirket }: KosKart) =>
    setFilters({ ...filters, dosya: id, dosyaSirket });
  const params = { sirket: companyId ?? null };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title={TITLE}
        description="Her başvurunun ölçütleri, kredisi, destek kolları ve ödemeleri."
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
          onek="kosgeb"
          kimlik="dosyalar"
        />
      )}
      <RecordSection
        module="tesvik"
        query={query}
        title="Dosyalar"
        storageKey="tesvik.kosgeb-dosyalari"
        data={view?.files}
        columns={companyId ? COLUMNS : [COMPANY, ...COLUMNS]}
        recordOf={(file) => file}
        add={{
          label: 'Dosya aç',
          disabledReason: companyReason,
          run: () => actions.open(fileForm(programs, companyId)),
        }}
        empty="Başvurduğunuz ya da başvuracağınız program için dosya açın."
        onRowOpen={open}
        rowActions={(file) => [
          { label: 'Aç', onSelect: () => open(file) },
          actions.formAction<KosKart>('Düzenle', file, () => fileForm(programs, companyId, file)),
          actions.statusAction(file, 'dosya', `"${file.title}" dosyası`),
        ]}
      />
      {actions.dialogs}
    </div>
  );
}
